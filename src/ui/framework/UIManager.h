#pragma once

#include "core/frame/Singletons.h"
#include "engine/base/Event.h"
#include "ui/framework/ServiceMessage.h"

namespace Game {

// The screens of the scene it stands in.
class UIManager : public Utils::Singleton<UIManager> {
    REFLECTED(UIManager)

public:
    // The banner of a maintenance, small or large; without maintenance it goes.
    void UpdateServiceMessageState(bool maximize) { _serviceMessage.UpdateState(maximize); }
    const UI::ServiceMessage& ServiceMessage() const { return _serviceMessage; }

    Engine::Event<> OnScreenChangeEnd;

private:
    UI::ServiceMessage _serviceMessage;
};

} // namespace Game
