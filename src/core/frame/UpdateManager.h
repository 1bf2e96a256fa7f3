#pragma once

#include "core/frame/Singletons.h"

#include <memory>

namespace Utils {

class FastBehaviour;

// Forwards the engine's frame, fixed-step and late calls to the registered components. Adding and removing cost the
// same whatever the number of entries; a removed entry's place is taken by the last one.
class UpdateManager : public SingletonCrossSceneAutoCreate<UpdateManager> {
    REFLECTED(UpdateManager)

public:
    static constexpr int Capacity = 65536;

    UpdateManager();

    static bool Exists() { return HasInstance(); }

    void AddUpdate(FastBehaviour& behaviour);
    void AddFixedUpdate(FastBehaviour& behaviour);
    void AddLateUpdate(FastBehaviour& behaviour);
    void RemoveUpdate(FastBehaviour& behaviour);
    void RemoveFixedUpdate(FastBehaviour& behaviour);
    void RemoveLateUpdate(FastBehaviour& behaviour);

    void Update() override;
    void FixedUpdate() override;
    void LateUpdate() override;

private:
    using Entries = std::unique_ptr<FastBehaviour*[]>;

    template <int FastBehaviour::* Index>
    static void Add(Entries& entries, int& count, FastBehaviour& behaviour);
    template <int FastBehaviour::* Index>
    static void Remove(Entries& entries, int& count, FastBehaviour& behaviour);

    int _updatesCount = 0;
    Entries _updates;
    int _fixedUpdatesCount = 0;
    Entries _fixedUpdates;
    int _lateUpdatesCount = 0;
    Entries _lateUpdates;
};

} // namespace Utils
