#pragma once

#include "characters/Health.h"
#include "core/frame/FastBehaviour.h"
#include "engine/physics/Physics.h"
#include "weapons/damage/RigidbodyMaterial.h"

#include <optional>

namespace Engine {
class SphereCollider;
}

namespace Utils {
class AudioClipPlayer;
}

namespace Vexnet {
class AbstractTriggerMessage;
class SyncTransformComponent;
} // namespace Vexnet

namespace Game {

class AbstractAbility;
class BuffsLogic;
class DelayedExplosionEffect;
class Explodable;
class GasCloud;
class MissileTrail;
class WeaponModificators;

// What is thrown, fired or planted and lives until it explodes or is taken away. It is made once, sleeps while nobody
// needs it and is used again and again. Where the match is decided it counts its time and explodes; clients are told.
class AbstractMissile : public Utils::FastBehaviour {
    REFLECTED(AbstractMissile)

public:
    // A missile for later use, asleep. It takes the object id and the ones behind it that its template reserves.
    static AbstractMissile& Make(const AbstractMissile& missileTemplate, Engine::Transform* root, Character* owner,
                                 const AbstractAbility* abilityOwner, int objectId,
                                 const Vexnet::NetworkIdentity* recordedMaker = nullptr);

    // Once, when it was made.
    virtual void OnSpawn(Character* owner);
    virtual void SetAbilityOwner(const AbstractAbility* abilityOwner);
    virtual void ApplyWeaponModificators(const WeaponModificators& modificators);
    virtual void ApplyOwner(Character* owner);
    // Before each use.
    virtual void Init();

    // Now or after its delay, where it is unless told otherwise.
    void Explode(const std::optional<Engine::Vector3>& position = {},
                 const std::optional<Engine::Quaternion>& rotation = {});
    // Goes without an explosion.
    void Destroy();
    // How it is held from now on, if it can be held.
    void SetupPhysics(RigidbodyConnectionMode mode);
    // Thrown back it hurts whose it was. The next time it is his again.
    void BeCaught(Character& holder);
    // Sticks to a moving thing until that is gone, or pulls harder than this (newtons).
    void HoldOnto(Engine::Rigidbody& holder, float breakForce = Engine::Physics::Endless);
    void IgnoreCollider(const Engine::Collider& collider) const;
    // Is used from here, also when its last use isn't over.
    void Launch();
    // Clients see it jump here instead of sliding.
    void Teleport();
    void ApplyExplosionRadiusMult(float mult);

    virtual float ActivationRadius() const;
    virtual float ExplodableLogicRadius() const;
    virtual float ExplodableLogicDuration() const;
    virtual float GasCloudDuration() const;
    virtual float GasCloudRadius() const;
    virtual float LiveDuration() const { return 0; }
    virtual int ShotsCount() const { return 1; }

    Game::Explodable* Explodable() const { return _explodable; }
    Character* Owner() const { return _owner.Get(); }
    bool NeedPhisycsSetup() const { return _needPhisicsSetup; }
    bool CanBeCaptured() const { return _canBeCaptured; }
    bool CanBeDetectedByMissileDefense() const { return _canBeDetectedByMissileDefense; }
    bool HasMissileDefenseExplosionDelay() const { return _hasMissileDefenseExplosionDelay; }
    float MissileDefenseExplosionDelay() const { return _missileDefenseExplosionDelay; }
    bool CanBeDeactivatedByTargetMarking() const { return _canBeDeactivatedByTargetMarking; }
    float ExplosionDelay() const { return _explosionDelay; }
    bool HasExplosionDelay() const { return _explosionDelay > 0; }
    Vexnet::NetworkIdentity* NetworkIdentity() const;
    Game::Health* Health() const;
    Engine::Rigidbody* Rigidbody() const;
    std::vector<Engine::Collider*> Colliders() const;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdateEvent() override;
    void OnFixedUpdateEvent() override;

protected:
    virtual void OnSetupPhysics(RigidbodyConnectionMode mode);

    bool IsClientBehaviour() const;
    // It wakes for the first time, but nobody has thrown it.
    bool IsBeingMade() const { return _isBeingMade; }
    // Whether a touch of this collider sets off what explodes on contact.
    static bool IsSolidForMissiles(const Engine::Collider& collider);
    bool IsOfOwner(const Engine::Collider& collider) const;

    float _liveTime = 0; // seconds since it was last used
    Engine::Ref<Character> _owner;

private:
    struct ExplosionParams {
        std::optional<Engine::Vector3> position;
        std::optional<Engine::Quaternion> rotation;
    };

    // A component of the same object, looked up once.
    template <class T>
    T* Find(T*& component) const;
    void OnDeath(const Health::DeathInfo& info) { Explode(); }
    void ExplodeNow(const ExplosionParams& params);
    void ShowDelayedExplosionEffect(bool isShown);
    void WakeAnew();
    void FollowHolder();
    void LetGo();
    void OnTrigger(Vexnet::AbstractTriggerMessage& message);
    void OnDestroyTrigger(Vexnet::AbstractTriggerMessage& message);
    void InitVisualLogic();

    Vexnet::SyncTransformComponent* _syncTransformComponent = nullptr;
    BuffsLogic* _buffsLogic = nullptr;
    Game::Explodable* _explodable = nullptr;
    GasCloud* _gasCloudTemplate = nullptr; // left behind where it explodes
    Engine::Vector3 _gasCloudOffset;
    Game::Explodable* _destroyEffectExplodable = nullptr; // when it goes without an explosion
    MissileTrail* _trailTemplate = nullptr;
    Engine::SphereCollider* _activationCollider = nullptr;
    Utils::AudioClipPlayer* _onEnablePlayer = nullptr;
    bool _needPhisicsSetup = false;
    bool _canBeCaptured = true;
    bool _canBeDetectedByMissileDefense = false;
    bool _hasMissileDefenseExplosionDelay = false;
    float _missileDefenseExplosionDelay = 0;
    bool _canBeDeactivatedByTargetMarking = false;
    float _explosionDelay = 0; // seconds
    DelayedExplosionEffect* _delayedExplosionEffectInstance = nullptr;

    Engine::Ref<Character> _thrower; // while somebody else has it
    mutable Vexnet::NetworkIdentity* _networkIdentity = nullptr;
    mutable Game::Health* _health = nullptr;
    mutable Engine::Rigidbody* _rigidbody = nullptr;
    Engine::Ref<MissileTrail> _trailInstance;
    Engine::Ref<GasCloud> _gasCloudInstance;
    bool _isSubscribed = false;
    bool _isBeingMade = false;
    std::optional<GameTime> _delayedExplosionTriggerTime; // while it is due
    ExplosionParams _explosionParams;

    struct Hold {
        Engine::Ref<Engine::Rigidbody> holder;
        Engine::Vector3 position; // in the holder's space
        Engine::Quaternion rotation;
        float breakForce;
        Engine::Vector3 velocity; // of the place in the last step
    };
    std::optional<Hold> _hold;
};

} // namespace Game
