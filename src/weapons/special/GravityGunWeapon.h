/*
 * Declares a gun that finds a loose thing, captures it, holds it and throws it. Its progress is
 * one PullingState, kept with the target in gravityData. State() reads that record, and
 * SyncGravityWeaponComponent hands out the same one for synchronisation, so both see one truth. An
 * attack goes straight to PushPullableObject, while the other steps are private methods of the
 * weapon.
 */
#pragma once

#include "battle_net/LogicSyncComponent.h"
#include "characters/CharacterRelations.h"
#include "engine/math/AnimationCurve.h"
#include "engine/physics/Rigidbody.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/special/GravityGrip.h"

#include <optional>

class GravityGunFx;

namespace Game {

class ColliderMaterial;
class ColliderMaterialPreset;
class GravityGunWeapon;

// Picks the loose thing that is nearest before the gun.
class GravityGunTargetSelector : public AbstractTargetSelector<Vexnet::NetworkIdentity*, Character> {
    REFLECTED(GravityGunTargetSelector)

public:
    // Keeps only the address of the weapon and owns nothing. Until this is called, _weapon is
    // null.
    void Init(GravityGunWeapon& weapon) { _weapon = &weapon; }
    Engine::Vector3 Size() const override { return Engine::Vector3::One(); }
    // Null when there is none.
    Vexnet::NetworkIdentity* Select(const Character* initiator) const override;

private:
    bool IsBlocked(const Engine::Vector3& eyes, const Engine::Rigidbody& body) const;

    int _targetsSelectorLayerMask = 0;
    int _targetBlockersLayerMask = 0;
    std::vector<ColliderMaterialPreset*> _excludeMaterials; // these don't block
    int _searchedEntitiesLimit = 0;
    float _minDistance = 0;
    GravityGunWeapon* _weapon = nullptr;
};

// Catches a loose thing while it is aimed, holds it in the air before its owner and throws it with a shot.
class GravityGunWeapon : public AbstractWeapon {
    REFLECTED(GravityGunWeapon)

public:
    enum class PullingState : std::int32_t { Idle = 0, Capturing = 1, Pulling = 2 };

    struct GravitySyncData : GravityTarget {
        // Only the state and the identity of the target count. Going from Capturing to Pulling
        // with the same target is a difference, and so is another target in the same state; a
        // change of any other field is not.
        bool IsDifferent(const GravitySyncData& other) const { return state != other.state || !IsSameTarget(other); }
        void Fields(Vexnet::Wire& wire);

        PullingState state = PullingState::Idle;
    };

    PullingState State() const { return gravityData.state; }
    Engine::Vector3 PullingPoint() const; // where it holds its target
    float ForceMultiplier() const;
    bool CanUseWeapon() const;
    float PullingForce() const { return _pullingForce; }
    // The value goes through SetActualValue of the wrapper instead of replacing the wrapper
    // itself. The setters for the push energy and the distance do the same.
    void SetPullingForce(float value) { _pullingForce.SetActualValue(value); }
    float PushEnergy() const { return _pushEnergy; }
    void SetPushEnergy(float value) { _pushEnergy.SetActualValue(value); }
    float MaxPullingDistance() const { return _maxPullingDistance; }
    void SetMaxPullingDistance(float value) { _maxPullingDistance.SetActualValue(value); }

    void ResetModifiedValues() override;
    int GetManualShotsCount(float fireForce) const override;
    void ApplyOwner(Character* owner, bool onSpawn) override;
    void Awake() override;
    void Start() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnFixedUpdateEvent() override;
    void OnUpdateEvent() override;

    GravitySyncData gravityData;

protected:
    // The owner is dereferenced without a test, so he must not be null here. The time plays no
    // part in a throw.
    void MakeAttack(Character* owner, GameTime time) override { PushPullableObject(*owner); }

private:
    void FindPullableObject();
    void CapturePullableObject();
    void PullPullableObject();
    void PushPullableObject(const Character& owner);
    void ReleasePullableObject();
    void ResetPullableObject();
    Engine::Routine ReleaseAfterStep();
    void UpdateBeams();
    void StopSounds();

    GravityGunTargetSelector* _targetSelector = nullptr;
    // Of the tuning values, only this one, _pushEnergy and _maxPullingDistance are wrapped in
    // Resettable, and they are the ones with a public setter.
    Utils::Resettable<float> _pullingForce = 0;
    float _slowingFactor = 0;
    Utils::Resettable<float> _pushEnergy = 0;
    Utils::AudioClipPlayer* _captureSfx = nullptr;
    Utils::AudioClipPlayer* _cycleSfx = nullptr;
    GravityGunFx* _fxTemplate = nullptr;
    GravityGunFx* _fxTargetingTemplate = nullptr;
    float _defaultForceMultiplier = 2;                // of what has no material
    float _verticalOffset = 0;                        // of the held thing above the owner's feet
    Engine::AnimationCurve _angularVelocityMultCurve; // over the share of half a turn that is missing
    float _minDesiredDistance = 5;
    float _maxDesiredDistance = 8;
    Utils::Resettable<float> _maxPullingDistance = 0;

    Engine::Ref<GravityGunFx> _fx;
    Engine::Ref<GravityGunFx> _fxTargeting;
    Engine::Ref<Character> _owner;
    GravityGrip _grip;
    Engine::Ref<Engine::Rigidbody> _pullableRigidbody;
    Engine::Ref<ColliderMaterial> _pullableColliderMaterial;
    // Starts as Idle, just as gravityData.state does, so a new gun shows no change between the two
    // until its state first moves.
    PullingState _clientPrevState = PullingState::Idle;
    // An empty optional equals neither true nor false, so comparing it with the first real value
    // finds a change whichever that value is. A plain bool would miss one of the two.
    std::optional<bool> _prevVfxEnabled; // none before the first look
    float _cachedAimedWaitTimeMult = 1;
};

class SyncGravityWeaponComponent
    : public LogicSyncComponent<SyncGravityWeaponComponent, GravityGunWeapon::GravitySyncData, GravityGunWeapon> {
    REFLECTED(SyncGravityWeaponComponent)

public:
    static int Number();
    // Returns a reference to the weapon's own record, not a copy: what is written through it is
    // what State() reads next. _syncable has to be set before.
    GravityGunWeapon::GravitySyncData& Record() const { return _syncable->gravityData; }
};

} // namespace Game
