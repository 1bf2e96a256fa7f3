#pragma once

#include "abilities/AbstractAbility.h"

namespace Engine {
class Collider;
class SceneObject;
} // namespace Engine

namespace Vexnet {
class AbstractTriggerMessage;
class TriggerEmptyComponent;
} // namespace Vexnet

namespace Game {

// A detector that marks everything around its owner now and then, all by itself. It may destroy the missiles of others
// that it finds.
class MarkTargetAbillity : public AbstractAbility {
    REFLECTED(MarkTargetAbillity)

public:
    enum class Overlap : std::int32_t { Sphere = 0, Capsule = 1 };

    float DetectRadius() const { return _detectRadius; }

    bool IsUsableInControllables() const override { return true; }
    bool WorksByItself() const override { return true; }
    Engine::Sprite* GetActionButtonIcon() const override { return _useIcon; }
    void UpdateLogic(Character& owner) override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;

protected:
    void SetOwner(Character& owner) override;
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    void Modify(const Modifiers& modifiers) override;

private:
    Engine::BriefList<Engine::Collider*> GetOverlappedColliders() const;
    void Mark(const Engine::Collider& collider, Character& owner) const;
    void OnTrigger(Vexnet::AbstractTriggerMessage& message) { EnableVisualEffect(); }
    void EnableVisualEffect();

    Data::BuffId _markTargetBuffId;
    int _layerMask = 0;
    Overlap _overlapMethod = Overlap::Sphere;
    float _detectionHeight = 0; // how far a capsule reaches down
    float _detectRadius = 0;
    float _impulseTime = 0; // seconds
    Engine::Sprite* _useIcon = nullptr;
    Engine::SceneObject* _activationEffectTemplate = nullptr; // with a radius of one metre; for the player's own eyes
    bool _isEffectFollow = false;
    bool _deactivationEnabled = false;    // an upgrade lets it destroy missiles
    bool _deactivateOnlyUnmarked = false; // only as it finds them
    float _deactivationProbability = 0;

    Vexnet::TriggerEmptyComponent* _trigger = nullptr;
    Engine::Ref<Engine::SceneObject> _effectInstance;
    GameTime _impulseTimeout;
};

} // namespace Game
