#pragma once

#include "weapons/missiles/AbstractMissile.h"

namespace Engine {
class ParticleSystem;
}

namespace Game {

// Explodes after a time, or as soon as it touches something.
class Grenade : public AbstractMissile {
    REFLECTED(Grenade)

public:
    void OnSpawn(Character* owner) override;
    void ApplyOwner(Character* owner) override;
    void Init() override;
    void Awake() override;
    void OnFixedUpdateEvent() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;
    void OnCollisionEnterEvent(const Engine::Collision& collision) override;

private:
    void ShowSide();

    float _activationTime = 3; // seconds
    bool _useRandomActivationTime = false;
    float _minActivationTime = 3;
    float _maxActivationTime = 3;
    bool _isExplodeByCollision = false;
    bool _waitsForLanding = false; // a cloud in the air would open too early and above everybody
    Engine::SceneObject* _grenadeTrail = nullptr;
    Engine::SceneObject* _friendlyGrenadeTrail = nullptr; // in its place for the own side
    Engine::ParticleSystem* _visualPS = nullptr;          // burns as long as the fuse

    float _currentActivationTime = 0;
    bool _hasLanded = false;
};

// Scatters further missiles around it when it explodes.
class ClusterGrenade : public AbstractMissile {
    REFLECTED(ClusterGrenade)

public:
    void OnSpawn(Character* owner) override;
    // What makes it stronger counts for what it scatters, too.
    void SetAbilityOwner(const AbstractAbility* abilityOwner) override;
    void ApplyWeaponModificators(const WeaponModificators& modificators) override;
    void ApplyOwner(Character* owner) override;
    void Awake() override;
    void OnFixedUpdateEvent() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;

private:
    void ClusterExplode();

    float _activationTime = 3; // seconds
    bool _isExplodeByCollision = false;
    AbstractMissile* _childMissileTemplate = nullptr;
    float _childForce = 1000;
    Engine::Vector3 _childForceDirection = {0, 1, 1}; // in the grenade's space, as the offset
    Engine::Vector3 _childOffset = {0, 0, 0.15f};

    std::vector<Engine::Ref<AbstractMissile>> _childMissiles;
};

} // namespace Game
