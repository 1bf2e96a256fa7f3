#pragma once

#include "characters/Health.h"
#include "characters/controllable/Controllable.h"

#include <optional>

namespace Engine {
class HingeJoint;
class ParticleSystem;
class Rigidbody;
} // namespace Engine

namespace Utils {
class EllipticCone;
}

namespace Game {

class AbstractWeapon;
class Vehicle;

// A gun on a mount, standing by itself or on a car. The gunner turns it, it finds the height of its targets by itself,
// fires bursts and has to cool down after each.
class MachineGun : public Controllable {
    REFLECTED(MachineGun)

public:
    struct SyncData {
        bool IsDifferent(const SyncData& other) const;
        void Fields(Vexnet::Wire& wire);

        bool isReloading = false;
        float useProgress = 1; // what is left of the burst, or how far it has cooled down
    };

    int PropertyMask() const override { return Property::ShowAbilityAssets; }
    void ApplyInput(const PlayerInput& input) override;
    void ApplyActionInput(const PlayerActionInput& input) override;
    float GetActionButtonProgress() const override { return syncData.useProgress; }
    bool CanEnter(const Game::Character* character) const override;
    bool ShouldExit() const override;
    void OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) override;
    void OnExitFinished() override;
    void OnCharacterDeath() override;
    void OnClientCharacterEnter(Game::Character& character) override;

    void Awake() override;
    void OnUpdateEvent() override;
    void OnFixedUpdateEvent() override;

    SyncData syncData;

private:
    void AimVertically();
    // Degrees upwards to the nearest enemy in sight.
    std::optional<float> FindTargetTilt() const;
    void UpdateWeapon();
    void UpdateJoints();
    void OnDeath();
    static void ThrowOff(Engine::Rigidbody& part, float side);

    float _fireTime = 3; // seconds
    float _reloadTime = 3;
    AbstractWeapon* _machineGun = nullptr;
    Engine::HingeJoint* _horizontalJoint = nullptr;
    float _horizontalAngularSpeed = 60; // degrees per second
    std::uint32_t _aimLayer = 1;
    Engine::HingeJoint* _verticalJoint = nullptr;
    Engine::SceneObject* _stay = nullptr; // what it stands on; begins anew once the gun is there
    Engine::Transform* _verticalAimRoot = nullptr;
    float _verticalAimAngularSpeed = 0.1f; // degrees per step
    Utils::EllipticCone* _verticalAimCone = nullptr;
    float _defaultVerticalRotation = 0;
    std::vector<Engine::Rigidbody*> _breakRigidbodies;
    std::vector<Engine::Transform*> _breakRoots;
    Game::Vehicle* _vehicle = nullptr;
    float _speedEnterThreshold = 1;
    Engine::ParticleSystem* _heatSmokeTemplate = nullptr;
    Engine::Transform* _heatSmokeRoot = nullptr;

    Engine::Ref<Engine::HingeJoint> _horizontal, _vertical; // gone once they break
    Engine::Ref<Engine::ParticleSystem> _heatSmokeInstance;
    bool _isHeatEffectActive = true;
    bool _shouldCharacterExit = false;
    bool _isFiring = false;
    bool _isReloading = false;
    bool _isDead = false;
    float _time = 0; // seconds of the burst, or of the cooling
    float _verticalRotation = 0;
};

class SyncMachineGunComponent : public LogicSyncComponent<SyncMachineGunComponent, MachineGun::SyncData, MachineGun> {
    REFLECTED(SyncMachineGunComponent)

public:
    static int Number();
    MachineGun::SyncData& Record() const { return _syncable->syncData; }
    void Apply(MachineGun::SyncData& from, MachineGun::SyncData& to, float t);
};

// Belongs to nobody and fires whenever it can.
class HelicopterGun : public Utils::FastBehaviour {
    REFLECTED(HelicopterGun)

public:
    void Awake() override;
    void OnFixedUpdateEvent() override;

private:
    AbstractWeapon* _weapon = nullptr;
};

} // namespace Game
