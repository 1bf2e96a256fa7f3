#pragma once

#include "abilities/AbstractAbility.h"
#include "characters/Health.h"
#include "core/audio/AudioManager.h"
#include "weapons/special/GravityGrip.h"

class GravityGunFx;

namespace Game {

class ColliderMaterial;
class HeavyLifterGrabTargetSelector;
class ThrowTargetsSelector;

// Lifts a loose thing into the air with the first use and throws it with the second one: at the nearest enemy, or where
// the button is dragged. Only the throw costs something.
class HeavyLifterAbility : public AbstractAbility {
    REFLECTED(HeavyLifterAbility)

public:
    enum class GrabState : std::int32_t { Idle = 0, Lifting = 1, Grabbed = 2 };

    // While nothing is held the target is what a use would lift.
    struct GravitySyncData : GravityTarget {
        bool IsDifferent(const GravitySyncData& other) const { return state != other.state || !IsSameTarget(other); }
        void Fields(Vexnet::Wire& wire);

        GrabState state = GrabState::Idle;
    };

    // Whether it belongs to what somebody has picked: that doesn't stay in anybody's way.
    static bool IsGrabbed(const Engine::Component& part);

    Engine::Vector3 GrabbedObjectPosition() const;
    Engine::Vector3 GrabbingPoint() const; // where it holds things
    Engine::Vector3 GrabCenter() const { return gravityData.Center(); }
    float ForceMultiplier() const;

    bool HasDraggableActivation() const override {
        return syncData.isActive && AbstractAbility::HasDraggableActivation();
    }
    bool IsToggleable() const override { return true; }
    bool BlockReload() const override { return false; }
    bool BlockProjectileWeaponUsage() const override { return false; }
    Engine::Sprite* GetActionButtonIcon() const override { return syncData.isActive ? _throwIcon : _grabIcon; }
    bool ShouldBeUsedByAI(const Character& owner, const Character* target) const override;
    void Disable() override;
    void Interrupt(Character& owner) override;
    void UpdateLogic(Character& owner) override;
    void UpdateVisual(Character& owner) override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void OnDestroy() override;

    GravitySyncData gravityData;

protected:
    void SetOwner(Character& owner) override;
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;

private:
    void SelectTarget(Vexnet::NetworkIdentity* target, Engine::Rigidbody* body);
    void FindGrabbableObject(const Character& owner);
    bool TryGrabObject(Character& owner);
    void CaptureGrabbableObject(Character& owner);
    void CarryGrabbedObject(const Character& owner);
    void ThrowGrabbedObject(Character& owner, const AbilityParamsInputModifier& input);
    Engine::Vector3 ThrowDirection(const Character& owner, const AbilityParamsInputModifier& input) const;
    void ReleaseGrabbedObject(bool resetAnimation);
    void ProcessOwnerDeath(const Health::DeathInfo&) { ReleaseGrabbedObject(true); }
    void ProcessOwnerFall() { ReleaseGrabbedObject(true); }
    void UpdateSound(bool isHolding);

    Engine::Sprite* _grabIcon = nullptr;
    Engine::Sprite* _throwIcon = nullptr;
    float _throwVelocity = 15;
    float _maxAcceleration = 100;
    float _slowingFactor = 0;
    float _verticalOffset = 0;         // of the held thing above the owner's feet
    float _defaultForceMultiplier = 2; // of what has no material
    float _grabbingForce = 0;
    float _minDesiredDistance = 5;
    float _maxDesiredDistance = 8;
    Engine::AnimationCurve _angularVelocityMultCurve; // by the share of half a turn that is missing
    HeavyLifterGrabTargetSelector* _grabTargetsSelector = nullptr;
    ThrowTargetsSelector* _charactersTargetSelector = nullptr;
    // Bots: how often they think about it, and when they throw.
    float _aiCheckCooldown = 0.5f;
    float _usePropabilityWithoutObject = 0;
    float _usePropabilityWithObject = 0;
    float _activationAngle = 0;
    float _minUseRadius = 0;
    float _maxUseDistance = 0;
    GravityGunFx* _fxTemplate = nullptr;
    GravityGunFx* _fxTargetingTemplate = nullptr;
    Engine::Vector3 _handOffset; // of the beams, in the left hand's space
    Utils::AudioClipPlayer* _loopActiveSound = nullptr;

    mutable double _aiCheckTime = 0;
    GravityGrip _grip;
    Engine::Ref<Character> _owner;
    Engine::Ref<Engine::Rigidbody> _grabbableRigidbody;
    Engine::Ref<ColliderMaterial> _grabbableColliderMaterial;
    Engine::Ref<GravityGunFx> _fx;
    Engine::Ref<GravityGunFx> _fxTargeting;
    Utils::AudioManager::Source* _loopSource = nullptr;
};

class SyncHeavyLifterAbilityComponent
    : public LogicSyncComponent<SyncHeavyLifterAbilityComponent, HeavyLifterAbility::GravitySyncData,
                                HeavyLifterAbility> {
    REFLECTED(SyncHeavyLifterAbilityComponent)

public:
    static int Number();
    HeavyLifterAbility::GravitySyncData& Record() const { return _syncable->gravityData; }
};

} // namespace Game
