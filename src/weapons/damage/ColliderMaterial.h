#pragma once

#include "config/ids/Ids.h"
#include "core/frame/FastBehaviour.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/base/Event.h"
#include "engine/object/Ref.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "weapons/damage/ImpactDealer.h"

#include <functional>
#include <set>
#include <vector>

namespace Engine {
class ParticleSystem;
}
namespace Utils {
class AudioClipPlayer;
}

namespace Game {

class AbstractWeapon;
class ColliderMaterial;
class CollisionRigidbody;
class Explodable;
class Health;
class RigidbodyMaterial;

// What a collider is in the eyes of those whom it touches.
class ColliderExtensions {
public:
    // Null for a collider without one.
    static ColliderMaterial* GetMaterial(const Engine::Collider* collider);
    // Who is answerable for what its body does.
    static ImpactDealer GetImpactDealer(const Engine::Collider& collider);
    static DamageType GetDamageType(const Engine::Collider& collider);
};

// How it looks and sounds when bullets hit.
class ColliderMaterialPreset : public Engine::ConfigAsset {
    REFLECTED(ColliderMaterialPreset)

public:
    struct BulletHitEffect {
        REFLECTED_RECORD(BulletHitEffect)
        bool IsEmpty() const { return !effectTemplate; }

        Data::WeaponId overrideWeaponId; // none: for all weapons without an effect of their own
        Engine::ParticleSystem* effectTemplate = nullptr;
        int particlesCount = 4;
        Utils::AudioClipPlayer* audioPlayer = nullptr;
        Engine::Ref<Engine::ParticleSystem> effectInstance; // shared by all presets with the template
    };

    std::vector<BulletHitEffect> bulletHitEffects;
};

// What one explosion has dealt with already.
struct ExplosionUsed {
    template <class T>
    using Set = std::set<const T*, std::less<>, Engine::RecyclingAllocator<const T*>>;

    Set<Game::Health> healths;
    Set<Engine::Rigidbody> bodies;
};

// Makes colliders something that damage and force can reach: weapons and explosions look it up and call it.
class ColliderMaterial : public Utils::FastBehaviour {
    REFLECTED(ColliderMaterial)

public:
    // Bits.
    enum class DamageMultiplicationSource : std::uint8_t { None = 0, Projectile = 1, Melee = 2 };
    enum class DamageMethod : std::uint8_t { Explosion = 0, Bullet = 1 };

    const ColliderMaterialPreset* Preset() const { return _preset; }
    Game::Health* Health() const { return _health.Get(); }
    void SetHealth(Game::Health* value);
    bool ReceiveBulletDamage() const { return _receiveBulletDamage; }
    void SetReceiveBulletDamage(bool value) { _receiveBulletDamage = value; }
    void ToggleCollisionDamage(bool isEnabled) { _receiveCollisionDamage = isEnabled; }
    bool CanAffectOthers() const { return _canAffectOthers; }
    float CollisionOutputDamageMult() const { return _collisionOutputDamageMult; }
    float CharacterCollisionOutputDamageMult() const { return _characterCollisionOutputDamageMult; }
    bool CanCollisionDamageAllies() const { return _canCollisionDamageAllies; }
    bool ForceKnockWhenDealingDamage() const { return _forceKnockWhenDealingDamage; }
    bool HasKnockTime() const { return _hasKnockTime; }
    float KnockTime() const { return _knockTime; }
    float ExplosionForceMultiplier() const { return _explosionForceMultiplier; }
    float UpwardsModifier() const { return _upwardsModifier; }
    bool IgnoreOwnExplosions() const { return _ignoreOwnExplosions; }
    const Game::Explodable* Explodable() const { return _explodable; }
    // What its collisions come from, when that is another object.
    const Game::CollisionRigidbody* CollisionRigidbody() const { return _collisionRigidbody; }
    bool CanMultiplyDamageFromSource(DamageMultiplicationSource source) const {
        return (static_cast<int>(source) & static_cast<int>(_damageMultiplicationSourceMask)) != 0;
    }

    bool CanReceivesDamageFrom(const Character* owner, DamageType damageType) const;
    // What is left after the character's protection.
    int FilterDamage(int damage, const Game::ImpactDealer& dealer, DamageMethod method,
                     const Engine::Vector3& place) const;
    void HandleBulletHitDamage(const Engine::Vector3& origin, int bulletDamage, const Game::ImpactDealer& dealer);
    void HandleBulletHitForce(const Engine::RaycastHit& hit, const AbstractWeapon* weapon, const Engine::Vector3& force,
                              const Character* dealerCharacter, bool playSound);
    void HandleExplosionDamage(const Engine::Vector3& position, int damage, bool useDamageCurve, float radius,
                               ExplosionUsed& used, const Game::ImpactDealer& dealer);
    void HandleExplosionForce(const Engine::Vector3& position, float force, float radius, float upwardsModifier,
                              bool canFall, bool forceFall, float fallDuration, ExplosionUsed& used,
                              const Game::ImpactDealer& dealer);
    // Away from there, at the speed that the force would give a character.
    void Throw(const Engine::Vector3& position, float force, float radius, float upwardsModifier,
               Engine::ForceMode mode) const;
    void DealZeroForce() { onForceDealed.Raise(); }

    bool IsBulletReflected(const Character* owner, DamageType damageType) const;
    float GetBulletReflectAngle() const;
    float GetBulletReflectRangeMult() const;
    // True when a shield took the bullet.
    bool HandleBulletReflection(const Engine::RaycastHit& hit, int damage, const Game::ImpactDealer& dealer);

    // False when no effect is for this weapon.
    bool StartEffects(const Engine::RaycastHit& hit, bool playSound, Data::WeaponId weaponId) const;
    static void StartEffects(const Engine::Vector3& hitPosition, const Engine::Vector3& hitNormal, bool playSound,
                             const ColliderMaterialPreset::BulletHitEffect& hitEffect);
    // Makes the effect ready for use in this scene.
    static void SpawnEffects(ColliderMaterialPreset::BulletHitEffect& hitEffect);

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

    Engine::Event<> onForceDealed;
    static Engine::Event<ColliderMaterial*, bool>& OnActiveStateChange();

    Game::Character* character = nullptr;

private:
    // Its colliders receive damage for the health.
    void JoinHealth();
    void LeaveHealth();
    void OnCollision(const Engine::Collision& collision);
    void HandleCollision(const Engine::Collision& collision);

    ColliderMaterialPreset* _preset = nullptr;
    Engine::Ref<Game::Health> _health;
    bool _canAffectOthers = true;
    bool _receiveBulletDamage = true;
    float _bulletForceMult = 1;
    bool _ignoreBulletImpulse = false;
    DamageMultiplicationSource _damageMultiplicationSourceMask = DamageMultiplicationSource::None;
    bool _receiveCollisionDamage = false;
    Game::CollisionRigidbody* _collisionRigidbody = nullptr;
    ColliderMaterial* _collisionListener = nullptr;
    float _collisionOutputDamageMult = 1;
    float _characterCollisionOutputDamageMult = 1;
    bool _canCollisionDamageAllies = false;
    bool _forceKnockWhenDealingDamage = false;
    bool _hasKnockTime = false;
    float _knockTime = 1;
    float _explosionDamageMultiplier = 1;
    float _explosionForceMultiplier = 1;
    float _upwardsModifier = 0;
    bool _ignoreOwnExplosions = false;
    Game::Explodable* _explodable = nullptr; // that goes off with this collider
    Engine::Rigidbody* _rigidbody = nullptr;
    RigidbodyMaterial* _rigidbodyMaterial = nullptr;
    std::vector<Engine::Collider*> _colliders;
};

} // namespace Game
