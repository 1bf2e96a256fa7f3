#pragma once

#include "engine/base/Event.h"

#include <cstdint>

namespace Engine {

enum class LoadStatus : std::uint8_t { None, Succeeded, Failed };

// One asynchronous load. It ends on the main thread, at the earliest in the frame after it began.
class LoadOperation {
public:
    // False for a load that could not even begin, as with an unusable key; such an operation never completes.
    bool IsValid() const { return _isValid; }
    LoadStatus Status() const { return _status; }
    bool IsDone() const { return _status != LoadStatus::None; }
    Object* Result() const { return _result; }

    // Raised once; whoever subscribes afterwards is called at once.
    void OnCompleted(Function<void(LoadOperation&)> handler) {
        if (IsDone())
            handler(*this);
        else
            _completed.Add(std::move(handler));
    }

    // For whoever carries the load out: ends it, with null for a failure.
    void Complete(Object* result) {
        _result = result;
        _status = result ? LoadStatus::Succeeded : LoadStatus::Failed;
        _completed.Raise(*this);
        _completed.Clear();
    }
    void Refuse() { _isValid = false; }

private:
    Event<LoadOperation&> _completed;
    Object* _result = nullptr;
    LoadStatus _status = LoadStatus::None;
    bool _isValid = true;
};

} // namespace Engine
