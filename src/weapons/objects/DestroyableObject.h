#pragma once

#include "battle_net/GameMessageType.h"
#include "battle_net/sync/SyncComponent.h"

#include <array>

namespace Game {

// How much each part of a thing has suffered from what hit it, 0 to 1. For things that bend without breaking.
class DestroyableObject
    : public Vexnet::SyncComponent<DestroyableObject, std::array<float, 10>, GameMessageType::SyncDestroyableObject> {
    REFLECTED(DestroyableObject)

public:
    static constexpr std::size_t MAX_WEIGHTS_COUNT = 10; // parts beyond these stay whole

    float Weight(std::size_t part) const { return _weights[part]; }

    void Capture(State& state, Vexnet::SyncChanges& changes);
    void Fields(Vexnet::SyncWire& wire, State& state);
    void Apply(State& from, State& to, float t);

    void OnCollisionEnterEvent(const Engine::Collision& collision) override;

protected:
    void Prepare() override;

private:
    std::size_t PartsCount() const { return std::min(_destroyableParts.size(), MAX_WEIGHTS_COUNT); }

    float _forceMultiplier = 0.1f;
    std::vector<Engine::Collider*> _destroyableParts;
    std::vector<float> _destroyablePartsWeights; // at the beginning
    State _weights{};
};

} // namespace Game
