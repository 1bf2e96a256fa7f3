#pragma once

#include "characters/CharacterRelations.h"
#include "engine/math/AnimationCurve.h"
#include "weapons/missiles/MissileWeapon.h"

namespace Engine {
class ParticleSystem;
}

namespace Vexnet {
class SyncFloatVarComponent;
}

namespace Game {

// Marks on the ground where a salvo will come down. It hides when it isn't told of a place any more.
class MGLTarget : public Utils::FastBehaviour {
    REFLECTED(MGLTarget)

public:
    struct TargetZoneColorSettings {
        REFLECTED_RECORD(TargetZoneColorSettings)

        struct OwnerToPlayerColorSettings {
            REFLECTED_RECORD(OwnerToPlayerColorSettings)
            CharacterRelationsType _relationsType = CharacterRelationsType::None; // bits
            Engine::Color _lineColor;
            Engine::Color _ringsColor;
        };

        const OwnerToPlayerColorSettings& GetColorSettings(CharacterRelationsType relation) const;

        OwnerToPlayerColorSettings _defaultColorSettings;
        std::vector<OwnerToPlayerColorSettings> _mglOwnerToPlayerColorSettings;
    };

    void SetEffectParameters(const Engine::Vector3& position, const Engine::Quaternion& rotation,
                             const Engine::Vector3& scale);
    void SetEffectScale(const Engine::Vector3& scale) { _targetEffect->SetLocalScale(scale); }
    void ChangeEffectColor(CharacterRelationsType relation);

    void Awake() override;
    void OnLateUpdateEvent() override;

private:
    Engine::Transform* _targetEffect = nullptr;
    Engine::ParticleSystem* _lineParticles = nullptr;
    Engine::ParticleSystem* _ringsParticles = nullptr;
    TargetZoneColorSettings _targetZoneColorSettings;

    bool _isEnabled = false;
    Engine::Vector3 _effectPosition;
    Engine::Quaternion _effectRotation;
    Engine::Vector3 _effectScale;
};

// A grenade launcher that charges while it is aimed. The longer, the more grenades it fires, and the farther.
class MGLWeapon : public MissileWeapon {
    REFLECTED(MGLWeapon)

public:
    float ManualVerticalAimAngle() const override;
    float CameraHeightMult() const override;
    float ReloadTimeMult() const override;
    int GetManualShotsCount(float fireForce) const override;
    void ResetModifiedValues() override;
    void ResetAmmo(const Character* owner) override;
    void ApplyOwner(Character* owner, bool onSpawn) override;

    void Awake() override;
    void OnDestroy() override;
    void OnUpdateEvent() override;
    void OnFixedUpdateEvent() override;
    void OnLateUpdateEvent() override;

protected:
    Engine::Vector3 GetMissileForce(const MissileWeaponSettings& settings) override;
    void SetMissileRotation(AbstractMissile& missile, const Engine::Transform& throwFrame,
                            const Engine::Vector3& force) override;

private:
    void InitShotSequence();
    void ColorTargetEffect();
    bool IsTargetShown() const;
    void ShowTarget(const MissileWeaponSettings& settings);

    Utils::EllipticCone* _fireCone = nullptr; // over which a salvo spreads
    // By the charge, 0 to 1.
    Engine::AnimationCurve _shotForceCurve;
    Engine::AnimationCurve _fireConeHorizontalAngleCurve;
    Engine::AnimationCurve _shotVerticalAngleCurve;
    Engine::AnimationCurve _shotsCountCurve; // the share of the clip
    Engine::AnimationCurve _cameraHeightCurve;
    Engine::AnimationCurve _reloadTimeCurve;
    MGLTarget* _targetEffectTemplate = nullptr;
    int _targetEffectCastMask = 0;
    int _targetEffectTriggerCastMask = 0; // triggers on these layers stop a grenade, too
    float _grenadeMass = 1;
    float _grenadeDrag = 0;
    Vexnet::SyncFloatVarComponent* _syncManualFireForce = nullptr;

    Engine::Ref<MGLTarget> _targetEffect;
    Engine::Ref<Character> _owner;
    std::vector<int> _shotSequence; // the places across the cone in the order of the shots
    float _syncedManualFireForce = 0;
};

// A launcher that stands somewhere and throws farther with every shot.
class StationaryMissileWeapon : public MissileWeapon {
    REFLECTED(StationaryMissileWeapon)

public:
    void StartReload() { _currentThrowForceIndex = -1; }
    void ResetAmmo(const Character* owner) override;
    void Start() override;

protected:
    void MakeAttack(Character* owner, GameTime time) override;
    Engine::Vector3 GetMissileForce(const MissileWeaponSettings& settings) override;

private:
    Engine::Routine MakeMissilesWithWorld();

    std::vector<Engine::Vector3> _throwForces;
    int _currentThrowForceIndex = -1;
};

} // namespace Game
