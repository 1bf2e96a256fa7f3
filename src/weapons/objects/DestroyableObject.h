#pragma once

#include "battle_net/sync/SyncComponent.h"

#include <array>

namespace Engine {
struct Color;
class ShapeRenderer;
class SkinnedRenderer;
} // namespace Engine

namespace Game {

// How much each part of a thing has suffered from what hit it, 0 to 1. For things that bend without breaking: the
// blend shape with a part's number bends what is seen of it, and what is painted for the part loses its colour.
class DestroyableObject : public Vexnet::SyncComponent<DestroyableObject, std::array<float, 10>> {
    REFLECTED(DestroyableObject)

public:
    static int Number();
    static constexpr std::size_t MAX_WEIGHTS_COUNT = 10; // parts beyond these stay whole

    float Weight(std::size_t part) const { return _weights[part]; }

    void Capture(State& state, Vexnet::SyncChanges& changes);
    void Fields(Vexnet::SyncWire& wire, State& state);
    void Apply(State& from, State& to, float t);

    void OnCollisionEnterEvent(const Engine::Collision& collision) override;
    void OnLateUpdateEvent() override;

protected:
    void Prepare() override;

private:
    std::size_t PartsCount() const { return std::min(_destroyableParts.size(), MAX_WEIGHTS_COUNT); }
    void Bend(Engine::SkinnedRenderer& mesh) const;
    // Its green says for which part it is, its red how damaged that is.
    void Paint(Engine::Color& painted) const;

    float _forceMultiplier = 0.1f;
    std::vector<Engine::Collider*> _destroyableParts;
    std::vector<float> _destroyablePartsWeights; // at the beginning
    std::vector<Engine::SkinnedRenderer*> _skinnedMeshesToBend;
    std::vector<Engine::ShapeRenderer*> _meshFiltersToPaint;
    std::vector<Engine::SkinnedRenderer*> _skinnedMeshesToPaint;
    float _colorComponentToPartIndexStep = 0.1f; // the green of what is painted for part 0; part 1 has twice as much
    State _weights{};
    bool _isWeightsChanged = false; // since they were last seen
};

} // namespace Game
