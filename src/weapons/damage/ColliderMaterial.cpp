/*
 * Decides what happens to a thing whose collider is hit by a bullet, an explosion or a collision:
 * damage to its health, a push to its body, effects at the spot, or a bullet thrown back. Awake
 * enters the object's colliders in a shared table, through which GetMaterial finds the material,
 * and among the health's DamageReceivers; OnDestroy undoes both. Bullet and explosion damage
 * passes through FilterDamage, while collisions have their own formula. Explosions carry an
 * ExplosionUsed from material to material, so a health or a body with several of them is affected
 * once.
 */
#include "weapons/damage/ColliderMaterial.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/IncomingLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "content/battle/BattleSettings.h"
#include "content/battle/ZombieModeConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Collision.h"
#include "engine/physics/Joint.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/Explodable.h"
#include "weapons/damage/RigidbodyMaterial.h"

#include <algorithm>
#include <unordered_map>

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(ColliderMaterialPreset::BulletHitEffect, Engine::NoBase, FIELD(overrideWeaponId), FIELD(effectTemplate),
        FIELD(particlesCount), FIELD(audioPlayer))
REFLECT(ColliderMaterialPreset, Engine::ConfigAsset, FIELD(bulletHitEffects))
REFLECT(ColliderMaterial, Utils::FastBehaviour, FIELD(_preset, Engine::MayBeMissing),
        FIELD(_health, Engine::MayBeMissing), FIELD(character, Engine::MayBeMissing), FIELD(_canAffectOthers),
        FIELD(_receiveBulletDamage), FIELD(_bulletForceMult), FIELD(_ignoreBulletImpulse),
        FIELD(_damageMultiplicationSourceMask), FIELD(_receiveCollisionDamage),
        FIELD(_collisionRigidbody, Engine::MayBeMissing), FIELD(_collisionListener, Engine::MayBeMissing),
        FIELD(_collisionOutputDamageMult), FIELD(_characterCollisionOutputDamageMult), FIELD(_canCollisionDamageAllies),
        FIELD(_forceKnockWhenDealingDamage), FIELD(_hasKnockTime), FIELD(_knockTime), FIELD(_explosionDamageMultiplier),
        FIELD(_explosionForceMultiplier), FIELD(_upwardsModifier), FIELD(_ignoreOwnExplosions),
        FIELD(_explodable, Engine::MayBeMissing))

namespace {

// Holds plain pointers, so each material has to take its entries out before it goes.
const Engine::WorldLocal<std::unordered_map<const Engine::Collider*, ColliderMaterial*>> materials;
const Engine::WorldLocal<Engine::Event<ColliderMaterial*, bool>> activeStateChange;

// One particle system for each template, as long as the scene lasts.
struct SharedEffects {
    Engine::Ref<Engine::SceneObject> root;
    std::unordered_map<const Engine::ParticleSystem*, Engine::Ref<Engine::ParticleSystem>> instances;
};
const Engine::WorldLocal<SharedEffects> effects;

// Explosions' forces are made for characters, who weigh 1 here. Things fly as fast, and heavy ones more slowly.
float ThrownMass(const Engine::Rigidbody& thing) {
    // An impulse changes speed by force * thrown mass / mass: a mass of 20 gets force * 20 / 20,
    // the full force as speed, while 150 gets force * 75 / 150, half of it.
    constexpr float person = 75;
    return std::min(thing.mass, person);
}

} // namespace

// Null for a collider without a material. Using find rather than [] keeps such lookups from adding
// empty entries.
ColliderMaterial* ColliderExtensions::GetMaterial(const Engine::Collider* collider) {
    const auto found = materials->find(collider);
    return found == materials->end() ? nullptr : found->second;
}

ImpactDealer ColliderExtensions::GetImpactDealer(const Engine::Collider& collider) {
    return RigidbodyExtensions::GetImpactDealer(collider.GetRigidbody());
}

DamageType ColliderExtensions::GetDamageType(const Engine::Collider& collider) {
    return RigidbodyExtensions::GetDamageType(collider.GetRigidbody());
}

// One event for all materials: it passes on which one changed and whether it is now enabled.
Engine::Event<ColliderMaterial*, bool>& ColliderMaterial::OnActiveStateChange() {
    return *activeStateChange;
}

// The old health has to be left while _health still points to it, otherwise it would keep
// receivers that no longer belong to it. Before Awake there are no colliders yet, so both steps
// change nothing and Awake joins the new one.
void ColliderMaterial::SetHealth(Game::Health* value) {
    LeaveHealth();
    _health = value;
    JoinHealth();
}

void ColliderMaterial::JoinHealth() {
    if (_health)
        _health->DamageReceivers.insert(_health->DamageReceivers.end(), _colliders.begin(), _colliders.end());
}

void ColliderMaterial::LeaveHealth() {
    if (_health)
        std::erase_if(_health->DamageReceivers, [this](const Engine::Collider* collider) {
            return std::find(_colliders.begin(), _colliders.end(), collider) != _colliders.end();
        });
}

void ColliderMaterial::Awake() {
    _colliders = GetSceneObject().GetComponents<Engine::Collider>();
    for (const Engine::Collider* collider : _colliders)
        (*materials)[collider] = this;
    JoinHealth();
    _rigidbody = _colliders.empty() ? nullptr : _colliders[0]->GetRigidbody();
    if (_rigidbody)
        _rigidbodyMaterial = _rigidbody->GetComponent<RigidbodyMaterial>();
    if (_rigidbodyMaterial)
        _rigidbodyMaterial->Init();
    // Only the host listens, which is why HandleCollision doesn't ask again.
    if (_collisionRigidbody && NetworkEnviroment::IsHost())
        _collisionRigidbody->AssignOnCollisionEnter({this, &ColliderMaterial::OnCollision});
    if (_preset && !NetworkEnviroment::IsServer())
        for (ColliderMaterialPreset::BulletHitEffect& effect : _preset->bulletHitEffects)
            SpawnEffects(effect);
}

void ColliderMaterial::OnEnable() {
    FastBehaviour::OnEnable();
    OnActiveStateChange().Raise(this, true);
}

void ColliderMaterial::OnDisable() {
    FastBehaviour::OnDisable();
    OnActiveStateChange().Raise(this, false);
}

void ColliderMaterial::OnDestroy() {
    // Matched by value: a collider that another material has taken over since keeps its entry.
    std::erase_if(*materials, [this](const auto& entry) { return entry.second == this; });
    LeaveHealth();
}

// Health and _receiveBulletDamage are asked first and overrule the rest. After that a teammate's
// rifle is refused while friendly fire is off, but a stationary machine gun, a shot without an
// owner, or a target that is no character lets the damage through.
bool ColliderMaterial::CanReceivesDamageFrom(const Character* owner, DamageType damageType) const {
    if (!_health || !_receiveBulletDamage)
        return false;
    return !character || damageType == DamageType::StationaryMachineGun || !owner ||
           character->Team() != owner->Team() || BattleSettings::Instance().isFriendlyFireEnabled;
}

// Each factor is applied and cut to a whole number by itself, so the order matters: 11 halved is
// 5, and that times 1.5 is 7, where one product would give 8. Things without a character, or a
// character without modificators, take the damage as it comes.
int ColliderMaterial::FilterDamage(int damage, const Game::ImpactDealer& dealer, DamageMethod method,
                                   const Vector3& place) const {
    const CharacterLogic::ModificatorsLogic* modificators = character ? character->modificators : nullptr;
    if (!modificators)
        return damage;
    damage = static_cast<int>(modificators->IncomingShareOf(dealer.damageType) * static_cast<float>(damage));
    damage = static_cast<int>((method == DamageMethod::Explosion ? modificators->explosionIncomingDamageMult
                                                                 : modificators->bulletIncomingDamageMult) *
                              static_cast<float>(damage));
    damage = static_cast<int>(modificators->IncomingShareFrom(place) * static_cast<float>(damage));
    if (dealer.damageType == DamageType::ZombieBoss && character->animatorLogic->Body() == BodyType::Boss)
        damage = static_cast<int>(ZombieModeConfig::Instance().BossToBossDamageMul * static_cast<float>(damage));
    return damage;
}

// With 40 damage that FilterDamage brings down to 30 and a multiplier of 1.5, health goes from 100
// to 55. Teams aren't compared here; that is CanReceivesDamageFrom's part.
void ColliderMaterial::HandleBulletHitDamage(const Vector3& origin, int bulletDamage,
                                             const Game::ImpactDealer& dealer) {
    if (!NetworkEnviroment::IsHost() || !_health || !_receiveBulletDamage)
        return;
    const int damage = FilterDamage(bulletDamage, dealer, DamageMethod::Bullet, origin);
    const float mult = BattleManager::Instance()->GetDamageMultiplier(character, dealer.character.Get());
    _health->SetValue(_health->GetValue() - static_cast<int>(mult * static_cast<float>(damage)), dealer);
}

void ColliderMaterial::HandleBulletHitForce(const Engine::RaycastHit& hit, const AbstractWeapon* weapon,
                                            const Vector3& force, const Character*, bool playSound) {
    if (!_ignoreBulletImpulse && hit.rigidbody)
        hit.rigidbody->AddForceAtPosition(force * _bulletForceMult, hit.point, Engine::ForceMode::Impulse);
    // Effects for the weapon's own id come first; only when the preset has no entry for it are
    // those with an unset id played. The weapon must not be null here.
    if (_preset && !NetworkEnviroment::IsServer() && !StartEffects(hit, playSound, weapon->Id))
        StartEffects(hit, playSound, {});
}

bool ColliderMaterial::StartEffects(const Engine::RaycastHit& hit, bool playSound, Data::WeaponId weaponId) const {
    bool isPlayed = false;
    for (const ColliderMaterialPreset::BulletHitEffect& effect : _preset->bulletHitEffects) {
        if (effect.overrideWeaponId != weaponId)
            continue;
        // An entry counts as played even when it has no instance, so an empty one for a weapon
        // silences the common effects.
        isPlayed = true;
        StartEffects(hit.point, hit.normal, playSound, effect);
    }
    return isPlayed;
}

void ColliderMaterial::StartEffects(const Vector3& hitPosition, const Vector3& hitNormal, bool playSound,
                                    const ColliderMaterialPreset::BulletHitEffect& hitEffect) {
    if (hitEffect.effectInstance)
        hitEffect.effectInstance->Emit(
            {.position = hitPosition, .rotation = Engine::Quaternion::LookRotation(hitNormal)},
            hitEffect.particlesCount);
    // Every particle is heard.
    if (playSound && hitEffect.audioPlayer)
        for (int i = 0; i < hitEffect.particlesCount; ++i)
            hitEffect.audioPlayer->Play(0, 0, true, hitPosition);
}

void ColliderMaterial::SpawnEffects(ColliderMaterialPreset::BulletHitEffect& hitEffect) {
    // The instance is written into the preset, so further materials with the same preset stop
    // here.
    if (hitEffect.IsEmpty() || hitEffect.effectInstance)
        return;
    if (!effects->root) {
        effects->root = &Engine::SceneObject::Create("ColliderMaterialEffects");
        effects->instances.clear();
    }
    Engine::Ref<Engine::ParticleSystem>& instance = effects->instances[hitEffect.effectTemplate];
    if (!instance) {
        instance = &Engine::Instantiate(*hitEffect.effectTemplate, &effects->root->GetTransform());
        instance->SetEmitting(false); // only where something is hit
        instance->Clear();
    }
    hitEffect.effectInstance = instance;
}

void ColliderMaterial::HandleExplosionDamage(const Vector3& position, int damage, bool useDamageCurve, float radius,
                                             ExplosionUsed& used, const Game::ImpactDealer& dealer) {
    // Entering the health comes before any reckoning, so the first of its materials counts, with
    // its own _explosionDamageMultiplier, and the rest return.
    if (!_health || !used.healths.insert(_health.Get()).second)
        return;
    damage = FilterDamage(damage, dealer, DamageMethod::Explosion, position);
    float distance = Vector3::Distance(_health->WorldPosition(), position);
    for (const Engine::Collider* receiver : _health->DamageReceivers)
        if (receiver->IsActiveAndEnabled()) // not where he stood before he fell or got into a seat
            distance = std::min(distance, Vector3::Distance(position, receiver->ClosestPoint(position)));
    // With a radius of 4 and a distance of 1 this is 0.75, and it is 0 from the edge outwards.
    // Without the curve the share is 1 at any distance. 100 damage with a share of 0.5, an
    // _explosionDamageMultiplier of 0.5 and a mult of 1 takes 25.
    const float closeness = std::max(0.0f, 1 - distance / radius);
    const float share = useDamageCurve ? BattleSettings::Instance().explosionsDamageCurve.Evaluate(closeness) : 1;
    const float mult = BattleManager::Instance()->GetDamageMultiplier(character, dealer.character.Get());
    const int amount = static_cast<int>(mult * static_cast<float>(damage) * share * _explosionDamageMultiplier);
    _health->SetValue(_health->GetValue() - amount, dealer);
}

void ColliderMaterial::HandleExplosionForce(const Vector3& position, float force, float radius, float upwardsModifier,
                                            bool canFall, bool forceFall, float fallDuration, ExplosionUsed& used,
                                            const Game::ImpactDealer& dealer) {
    // Raised on every call, even when the body is missing, kinematic or already pushed.
    onForceDealed.Raise();
    if (!_rigidbody || _rigidbody->isKinematic || !used.bodies.insert(_rigidbody).second)
        return;
    // Doors and their like break loose.
    for (Engine::HingeJoint* hinge : _rigidbody->GetSceneObject().GetComponents<Engine::HingeJoint>())
        Engine::Destroy(hinge);
    // A character's body gets the plain force; _explosionForceMultiplier and _upwardsModifier only
    // count in Throw.
    if (auto* body = _rigidbody->GetComponent<PhysicsBasedCharacterController>())
        body->AddExplosionForce(fallDuration, force, position, radius, upwardsModifier, Engine::ForceMode::Impulse,
                                canFall, forceFall);
    else
        Throw(position, force, radius, upwardsModifier, Engine::ForceMode::Impulse);
    if (_rigidbodyMaterial)
        _rigidbodyMaterial->SetImpactDealer(dealer);
}

void ColliderMaterial::Throw(const Vector3& position, float force, float radius, float upwardsModifier,
                             Engine::ForceMode mode) const {
    _rigidbody->AddExplosionForce(force * ThrownMass(*_rigidbody) * _explosionForceMultiplier, position, radius,
                                  _upwardsModifier + upwardsModifier, mode);
}

bool ColliderMaterial::IsBulletReflected(const Character*, DamageType damageType) const {
    constexpr float least = 0.001f;
    const CharacterLogic::IncomingLogic* incoming = character ? character->incomingLogic : nullptr;
    // The floor keeps a chance of 0 from succeeding on a draw of exactly 0, since the comparison
    // includes equality. The draw comes last, so it is made only where it can decide.
    return damageType != DamageType::StationaryMachineGun && incoming && incoming->BulletReflectChance > least &&
           Engine::Random::Rules().Value() <= incoming->BulletReflectChance;
}

float ColliderMaterial::GetBulletReflectAngle() const {
    if (!character || !character->incomingLogic)
        return 0;
    const BuffsLogic* buffs = character->buffLogic;
    // A character without buffLogic gets the shield's angle, like one with an active shield buff.
    return !buffs || buffs->HasActiveBuff(BuffData::Family::Shield) ? character->incomingLogic->BulletShieldReflectAngle
                                                                    : character->incomingLogic->BulletReflectAngle;
}

float ColliderMaterial::GetBulletReflectRangeMult() const {
    return character && character->incomingLogic ? character->incomingLogic->BulletReflectRangeMult : 1;
}

// Unlike in IsBulletReflected, no chance is drawn: the shield has to be active and enabled, and
// the damage must be of a kind and from a dealer that count. It takes the hit only after all tests
// have passed; false means that nothing was done.
bool ColliderMaterial::HandleBulletReflection(const Engine::RaycastHit&, int damage, const Game::ImpactDealer& dealer) {
    CharacterLogic::IncomingLogic* incoming = character ? character->incomingLogic : nullptr;
    if (!incoming || !incoming->IsBulletShieldActive() || !incoming->IsBulletShieldEnabled ||
        !incoming->CanReflectDamage(dealer.damageType) ||
        !CanReceivesDamageFrom(dealer.character.Get(), dealer.damageType))
        return false;
    incoming->HandleBulletHit(damage);
    return true;
}

void ColliderMaterial::OnCollision(const Engine::Collision& collision) {
    // The callback belongs to a whole rigidbody, so hits on colliders that aren't this object's
    // are left out.
    if (std::find(_colliders.begin(), _colliders.end(), &collision.ownCollider) == _colliders.end())
        return;
    // Passes the collision on from listener to listener, each with its own health and body, until
    // there is none or the way leads back here.
    ColliderMaterial* listener = this;
    do {
        listener->HandleCollision(collision);
        listener = listener->_collisionListener;
    } while (listener && listener != this);
}

void ColliderMaterial::HandleCollision(const Engine::Collision& collision) {
    const BattleSettings::CollisionDamageSettings& settings = BattleSettings::Instance().collisionDamageSettings;
    const Engine::Rigidbody* other = collision.rigidbody;
    const auto* otherMaterial = collision.collider.GetComponent<ColliderMaterial>();
    // What has no rigidbody, such as a wall, counts with staticObjectMass.
    const float byMass = settings.massDamageCurve.Evaluate(other ? other->mass : settings.staticObjectMass);
    const float bySpeed = settings.velocityMultCurve.Evaluate(collision.relativeVelocity.Magnitude());
    const float byImpulse = settings.impulseMultCurve.Evaluate(collision.impulse.Magnitude());
    const float output = otherMaterial ? otherMaterial->_collisionOutputDamageMult : 1;
    // Curve values of 20, 1.5 and 1 with an output of 2 make 60; a negative product becomes 0.
    const int damage = static_cast<int>(std::max(0.0f, byMass * bySpeed * byImpulse * output));
    if (settings.printDebugLogs)
        Engine::Log::Info("{0} * {1} * {2} * {3} = {4}", byMass, bySpeed, byImpulse, output, damage);

    // Whoever is answerable for what struck it, not for what it strikes.
    const Game::ImpactDealer dealer = ColliderExtensions::GetImpactDealer(collision.collider);
    // The impulse is taken back out to get the velocity before the blow: 3 after an impulse of 20
    // on a mass of 10 was 1. Adding a relative velocity of 4 the same way gives the other's, 5, so
    // this body was the slower one and was struck. At equal speeds it counts as struck too.
    const Vector3 before = _rigidbody ? _rigidbody->velocity - collision.impulse / _rigidbody->mass : Vector3();
    const bool isStruck = before.Magnitude() <= (before + collision.relativeVelocity).Magnitude();
    if (dealer.character && _rigidbodyMaterial && isStruck)
        _rigidbodyMaterial->SetImpactDealer(dealer);
    // Damage equal to minCollisionDamage does nothing yet. The dealer handed to the health names
    // nobody, only the type of damage.
    if (_health && _receiveCollisionDamage && damage > settings.minCollisionDamage)
        _health->SetValue(_health->GetValue() - damage,
                          {nullptr, ColliderExtensions::GetDamageType(collision.collider)});
}

} // namespace Game
