#pragma once

#include "engine/animation/AnimatorController.h"
#include "engine/base/Event.h"
#include "weapons/MuzzleFlash.h"
#include "weapons/missiles/AbstractMissile.h"

namespace Engine {
class CapsuleCollider;
}

namespace Game {

class BattleTarget;
class BuffCollider;
class BulletTrailsSystem;
class ColliderMaterial;
class DrivenObject;
class TriggerWeaponShotComponent;

// Reports missiles that come near.
class MissileDefenseTrigger : public Utils::FastBehaviour {
    REFLECTED(MissileDefenseTrigger)

public:
    float DetectionRadius() const;

    void Awake() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;

    Engine::Event<AbstractMissile*> onMissileDetect;

private:
    Engine::SphereCollider* _detectionCollider = nullptr;
};

// Reports drones that come near and leave again.
class MissileDefenseDroneTrigger : public Utils::FastBehaviour {
    REFLECTED(MissileDefenseDroneTrigger)

public:
    void Awake() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;
    void OnTriggerExitEvent(Engine::Collider& other) override;

    Engine::Event<DrivenObject*> onDroneDetect;
    Engine::Event<DrivenObject*> onDroneLeave;
};

// Reports cars that run into it.
class MissileDefenseVehicleTrigger : public Utils::FastBehaviour {
    REFLECTED(MissileDefenseVehicleTrigger)

public:
    void Awake() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;

    Engine::Event<> onTriggerEnter;
};

// A small turret that is thrown. Once it lies still it sets itself up and shoots down what others throw and fly, until
// its shots or its time are over. A car breaks it.
class MissileDefense : public AbstractMissile {
    REFLECTED(MissileDefense)

public:
    enum class State : std::int32_t { Fly = 0, Mounting = 1, Mounted = 2 };

    State CurrentState() const { return _state; }
    void ResetAim();
    // Its side sees how far it reaches.
    void ToggleDetectionEffect(bool isEnabled);

    float ActivationRadius() const override { return _trigger->DetectionRadius(); }
    float LiveDuration() const override { return _liveTimeLimit; }
    int ShotsCount() const override { return _shotsCount; }
    void SetAbilityOwner(const AbstractAbility* abilityOwner) override;
    void OnSpawn(Character* owner) override;
    void ApplyOwner(Character* owner) override;
    void Init() override;
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFixedUpdateEvent() override;

private:
    struct MissileData {
        float DetonationTime; // in its own time
        Engine::Ref<AbstractMissile> Missile;
    };
    struct DroneData {
        float DestroyTime;
        Engine::Ref<DrivenObject> Drone;
    };

    void SetState(State state);
    void UpdateMounting();
    void StandUp();
    void SelfDestruct();
    void OnMissileDetect(AbstractMissile* missile);
    void OnDroneDetect(DrivenObject* drone);
    void OnDroneLeave(DrivenObject* drone);
    void OnVehicleTriggerEnter();
    void ProcessMissiles();
    void ProcessDrones();
    // False when something is in the way.
    bool Shoot(const Engine::Rigidbody& body);
    void OnTurretDeath(const Health::DeathInfo& info);
    void OnShot(Vexnet::AbstractTriggerMessage& message);
    void ShowShot(const Engine::Vector3& target);

    bool _canDetectAllyMissiles = false;
    int _shotsCount = 0;
    bool _hasLiveTimeLimit = false;
    // Seconds.
    float _liveTimeLimit = 0;
    float _reloadTime = 0;
    float _mountTime = 0;
    float _maxMountDelay = 0;
    float _selfDestructDelay = 0; // after the last shot
    float _droneDestroyDelay = 0; // after a drone came near
    int _aimLayer = 0;            // what blocks a shot
    MissileDefenseTrigger* _trigger = nullptr;
    MissileDefenseDroneTrigger* _droneTrigger = nullptr;
    MissileDefenseVehicleTrigger* _vehicleTrigger = nullptr;
    BuffCollider* _droneDestroyBuff = nullptr; // disturbs drones meanwhile
    Engine::CapsuleCollider* _droneCollider = nullptr;
    Engine::Transform* _effectStart = nullptr; // the muzzle
    Engine::Transform* _aimRoot = nullptr;
    std::vector<BulletTrailsSystem*> _trailEffectTemplates;
    Engine::SceneObject* _muzzleFlashTemplate = nullptr;
    Engine::SceneObject* _detectionRadiusEffectTemplate = nullptr; // one metre wide
    Utils::AudioClipPlayer* _shotAudioPlayer = nullptr;
    Utils::AudioClipPlayer* _mountAudioPlayer = nullptr;
    Engine::Animator* _animator = nullptr; // knows the state by the parameter "State"
    BattleTarget* _battleTarget = nullptr;
    TriggerWeaponShotComponent* _shotTrigger = nullptr;
    ColliderMaterial* _colliderMaterial = nullptr;

    bool _isInitialized = false;
    std::vector<BulletTrailsSystem*> _trailEffects;
    MuzzleFlash _muzzleFlash;
    Engine::Ref<Engine::SceneObject> _detectionRadiusEffect;
    bool _wasThereBefore = false; // when this device came
    State _state = State::Fly;
    float _nextReloadTime = 0;
    float _mountTimer = 0;
    float _selfDestructTime = 0;
    int _remainingShotsCount = 0;
    std::vector<MissileData> _detectedMissiles;
    std::vector<DroneData> _detectedDrones;
};

// Straightens the turret when its animation state begins.
class MissileDefenseAimReset : public Engine::StateMachineBehaviour {
    REFLECTED(MissileDefenseAimReset)

public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
};

// Shows the turret's reach while its animation state lasts.
class MissileDefenseToggleDetectionEffect : public Engine::StateMachineBehaviour {
    REFLECTED(MissileDefenseToggleDetectionEffect)

public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
};

} // namespace Game
