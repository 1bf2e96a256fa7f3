#pragma once

#include "abilities/AbstractAbility.h"
#include "characters/Health.h"
#include "characters/input/PlayerInput.h"

namespace Engine {
class Material;
class Renderer;
class Rigidbody;
} // namespace Engine

namespace Utils {
class VehicleController;
}

namespace Game {

class AbstractWeapon;
class BuffsLogic;
struct PlayerActionInput;
class VehicleEngineSound;

// A battle object that an ability sends out and its owner steers from afar. It lives on a charge, carries a weapon, and
// ends itself when it is told to, when its owner falls or when it stays where it must not be.
class DrivenObject : public Utils::FastBehaviour {
    REFLECTED(DrivenObject)

public:
    struct SyncData {
        bool IsDifferent(const SyncData& other) const;
        void Fields(Vexnet::Wire& wire);

        bool isWastingCharge = false;
        GameTime chargeStartTime;
        GameTime chargeEndTime;
        Cooldown useCooldown;
    };

    virtual float MaxXZSpeed() const { return 0; }
    virtual float DetectionRadius() const { return 0; }
    virtual void SetOwner(Character* owner, AbstractAbility& ability);
    // Makes its parts. On all devices they take the same ids.
    virtual void Init(Character* owner, AbstractAbility& ability, Vexnet::NetworkIdentity& spawner, int& networkId);
    virtual void ApplyInput(const PlayerInput& input) {}
    virtual void ApplyActionInput(const PlayerActionInput& input);
    virtual void OnEnterStarted(Character& owner);
    // Where it begins: before its owner, or beside him. None without room.
    std::optional<Engine::Vector3> FindStart(const Character& owner) const;
    virtual void OnExitStarted();
    virtual Engine::Vector3 GetDestroyEffectPosition() const { return WorldPosition(); }
    void OnCharacterDeath() { Destruct(); }

    float ChargePercentLeft() const;
    bool IsChargeLow() const { return ChargePercentLeft() <= _lowChargeThreshold; }
    // How badly its owner sees what it sees, 0 to 1: where it must not be, and when its charge ends.
    float Interference() const;
    float GetCooldownProgress() const { return syncData.useCooldown.Progress(); }
    bool IsDead() const { return _health->IsDead; }
    GameTime DealtDamageTiming() const { return _health->DealtDamageTiming; }
    Game::Health& Health() const { return *_health; }
    Data::WeaponId WeaponId() const { return _weaponId; }
    AbstractWeapon* Weapon() const { return _weapon; }
    float ChargetTime() const { return _chargeTime; }
    float DebuffKillTime() const { return _debuffKillTime; }
    Character* Owner() const { return _owner.Get(); }
    Game::BuffsLogic* BuffsLogic() const { return _buffsLogic; }

    void OnFixedUpdateEvent() override;

    SyncData syncData;

protected:
    // Gives a part its id, if it has none yet.
    static void Number(const Engine::Component& part, int& networkId);
    void Destruct() { _health->SetValue(0, ImpactDealer::empty); }

    VehicleEngineSound* _vehicleEngineSound = nullptr;
    bool _isMovementRestricted = false;

private:
    void OnDrivenObjectDeath();
    void CheckRestrictedArea();

    Engine::Vector3 _spawnControlledOffset; // as its owner sees it
    Game::Health* _health = nullptr;
    Data::WeaponId _weaponId;
    Game::BuffsLogic* _buffsLogic = nullptr;
    Engine::SceneObject* _destroyEffectTemplate = nullptr;
    float _weaponUsageCooldown = 10; // seconds
    float _chargeTime = 20;
    float _lowChargeThreshold = 0.2f; // share of the charge
    float _debuffKillTime = 4;

    Engine::Ref<Character> _owner;
    AbstractAbility* _ability = nullptr;
    AbstractWeapon* _weapon = nullptr;
    float _currentCharge = 0;
    Engine::Ref<Engine::SceneObject> _destroyEffectInstance;
};

class SyncDrivenObjectComponent
    : public LogicSyncComponent<SyncDrivenObjectComponent, DrivenObject::SyncData, DrivenObject> {
    REFLECTED(SyncDrivenObjectComponent)

public:
    static int Number();
    DrivenObject::SyncData& Record() const { return _syncable->syncData; }
};

// Drives on wheels.
class DrivenCar : public DrivenObject {
    REFLECTED(DrivenCar)

public:
    float MaxXZSpeed() const override;
    void ApplyInput(const PlayerInput& input) override;
    void OnEnterStarted(Character& owner) override;
    void OnExitStarted() override;
    void OnFixedUpdateEvent() override;

private:
    Utils::VehicleController* _controller = nullptr;
};

// Hovers over what is below it and is pushed to where its owner wants it.
class Drone : public DrivenObject {
    REFLECTED(Drone)

public:
    enum class State : std::uint8_t { Start = 0, Normal = 1 };
    enum class CastType : std::uint8_t { Box = 0, Sphere = 1 };

    State CurrentState() const { return _state; }
    // What is seen of it, which leans into its way.
    Engine::Transform& VisualInstance() const { return _visualInstance ? *_visualInstance : GetTransform(); }
    // Strafe, yaw in degrees, forward.
    const Engine::Vector3& InputDirection() const { return _inputDirection; }
    float MaxXZSpeed() const override { return _maxXZSpeed; }
    float DetectionRadius() const override;
    void SetOwner(Character* owner, AbstractAbility& ability) override;
    void Init(Character* owner, AbstractAbility& ability, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    void ApplyInput(const PlayerInput& input) override;
    void OnEnterStarted(Character& owner) override;
    void OnFixedUpdateEvent() override;

private:
    void CarryPassiveAbility();
    void Hover(float upForce);
    void Fly();
    void LimitVelocity();

    Engine::Rigidbody* _rigidbody = nullptr;
    // Metres per second, each second.
    float _addForwardSpeed = 14;
    float _addStrafeSpeed = 14;
    float _droneYRotationSpeed = 6; // share of the missing turn per second
    float _stopSpeed = 3;           // share of the speed lost per second
    float _startHoverUpForce = 120;
    float _standardHoverUpForce = 30;
    float _droneCastHeight = 4;
    float _castStartPoint = 1;          // above the drone
    CastType _castType = CastType::Box; // what feels for the ground
    Engine::Vector3 _boxCastHalfExtents{0.4f, 0.1f, 0.4f};
    float _castRadius = 1.5f;
    std::uint32_t _ignoreLayers = 0;
    float _maxXZSpeed = 8;
    float _velocityHeightMin = -7.5f;
    float _velocityHeightMax = 6;
    Data::AbilityId _passiveAbilityId;

    Engine::Transform* _visualInstance = nullptr;
    State _state = State::Start;
    Engine::Vector3 _inputDirection;
    AbstractAbility* _passiveAbility = nullptr;
};

// How a drone is seen: it leans into its way and shows whose side it is on, and its owner sees the ground below it
// marked.
class DroneVisualLogic : public Utils::FastBehaviour {
    REFLECTED(DroneVisualLogic)

public:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFixedUpdateEvent() override;
    void OnUpdateEvent() override;

private:
    void MoveTarget();

    Drone* _drone = nullptr;
    Engine::Renderer* _model = nullptr;
    Engine::Material* _allyMaterial = nullptr;
    Engine::Material* _enemyMaterial = nullptr;
    float _visualAngle = 18; // degrees at full input
    float _visualAngleChangeSpeed = 5;
    Engine::SceneObject* _targetTemplate = nullptr;
    float _targetYOffset = 0.23f;
    float _targetUpSpeed = 30;     // metres per second at most
    float _smoothTime = 0.02f;     // seconds, of its height
    float _smoothTargetSpeed = 12; // share of the way along the ground per second
    std::uint32_t _ignoreTargetLayers = 0;
    float _targetCastMaxDistance = 20;
    Engine::Ref<Engine::SceneObject> _targetInstance;
    float _targetVelocity = 0;
};

} // namespace Game
