/*
 * Carries out an explosion at a point: it damages and pushes the colliders in reach, places an
 * effect that takes part in the game and, except on a server, shows and sounds the blast. Upgrades
 * come in first and change the object's own fields; the first Explode then builds hidden effects
 * from these, and later ones reuse them. Damage and force are dealt only where IsDecidedHere
 * holds, and both pick their targets through TargetsInRadius and IsSpared. BlindingFlashExplosion
 * adds a buff for the targets that its processor finds.
 */
#include "weapons/Explodable.h"

#include "abilities/AbstractAbility.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/CatchUp.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/visual/BattleSounds.h"
#include "characters/visual/GameCamera.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/BattleSettings.h"
#include "content/battle/LevelData.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/effects/LifetimeTimers.h"
#include "core/effects/ParticlesEmitter.h"
#include "core/effects/SurfaceMark.h"
#include "engine/physics/Collider.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/HapticsConfig.h"
#include "weapons/damage/ColliderMaterial.h"

#include <array>
#include <cfloat>
#include <cmath>

namespace Game {

using Engine::Quaternion;
using Engine::SceneObject;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;
using Modifier = AbilityData::UpgradeModifier;

// The fields marked MayBeMissing can be null, so the code checks each of them before use.
REFLECT(Explodable, Engine::Component, FIELD(_damageType), FIELD(_damage), FIELD(_useDamageCurve), FIELD(_canKnock),
        FIELD(_forceKnock), FIELD(_knockDuration), FIELD(_damageAllies), FIELD(_fallAllies), FIELD(_forceForAllies),
        FIELD(_force), FIELD(_upwardsModifier), FIELD(_explosionCenter), FIELD(_radius), FIELD(_mask),
        FIELD(_explosionEffectTemplate, Engine::MayBeMissing), FIELD(_explosionDecalTemplate, Engine::MayBeMissing),
        FIELD(_decalsLayerMask), FIELD(_rayStartOffset), FIELD(_rayLength), FIELD(_customGrassDeform),
        FIELD(_lockRotation), FIELD(_logicEffectTemplate, Engine::MayBeMissing), FIELD(_cameraShakePower),
        FIELD(_audioPlayer, Engine::MayBeMissing), FIELD(_castCenter), FIELD(_castRadius), FIELD(_canAffectOwner),
        FIELD(_constantForceInRadius), FIELD(_triggerTargetTypesMask))
REFLECT(BlindingFlashExplosion, Explodable, FIELD(_blindingFlashProcessor))

namespace {

// Bends the grass for all explosions.
struct GrassEmitters : ParticleEmittersCache {
    GrassEmitters() : ParticleEmittersCache("Explodable.Effects") {}
};
const Engine::WorldLocal<GrassEmitters> grassEmitters;

template <class Call>
void ForEachModifier(const AbstractAbility* ability, Call call) {
    if (ability)
        for (const Modifier* modifier : ability->UpgradeModifiers())
            call(*modifier);
}

// Makes the effect switched off, to be prepared once and shown by ShowAt at each explosion. No
// template gives null, which callers take as having no such effect.
SceneObject* MakeHidden(const SceneObject* effectTemplate) {
    if (!effectTemplate)
        return nullptr;
    SceneObject& instance = Engine::Instantiate(*effectTemplate);
    instance.SetActive(false);
    return &instance;
}

void ShowAt(SceneObject& effect, const Vector3& position, const Quaternion& rotation) {
    effect.GetTransform().SetPositionAndRotation(position, rotation);
    effect.SetActive(true);
}

// Without a target or an owner there is no ally. An owner caught in its own explosion shares its
// own team and so counts as one.
bool IsAlly(const Character* target, const Character* owner) {
    return target && owner && target->Team() == owner->Team();
}

bool Has(Explodable::TriggerTargetType mask, Explodable::TriggerTargetType type) {
    return (static_cast<int>(mask) & static_cast<int>(type)) != 0;
}

// What is added to an ability's own explosion. Its upgrades may change in the middle of a match.
float UpgradeOf(const AbstractAbility* ability, Modifier::Type type) {
    // Modifiers of one type multiply each other: 1.5 and 1.2 give 1.8. With none, or with a null
    // ability, the result stays 1.
    float mult = 1;
    ForEachModifier(ability, [&](const Modifier& modifier) {
        if (modifier.type == type)
            mult *= modifier.mult;
    });
    return mult;
}

// The emitters stop as long before the effect is hidden as they did.
void MultiplyDuration(SceneObject& effect, float mult) {
    auto* hide = effect.GetComponentInChildren<Utils::DisableOnFinish>(true);
    if (!hide)
        return;
    // The old time is kept because the gap between the timers is measured from it. With 5 seconds
    // to hiding, 3 to stopping and a mult of 2, hiding moves to 10 and stopping to 10 - (5 - 3) =
    // 8.
    const float before = hide->LifeTime();
    hide->SetLifeTime(before * mult);
    if (auto* stop = effect.GetComponentInChildren<Utils::StopEmitterOnFinish>(true))
        stop->SetLifeTime(hide->LifeTime() - (before - stop->LifeTime()));
}

} // namespace

// Damage, force and the flash's buff depend on this answer, so that a client doesn't deal them for
// itself. An explosion without an owner is decided wherever the code isn't running as a client.
bool Explodable::IsDecidedHere(const Character* owner) {
    return !NetworkEnviroment::IsClient() && !(owner && owner->IsClientBehaviour());
}

// Reads the template and not the instance, so it works before Init and leaves out the upgrades
// that MakeLogicEffect applies. It is 0 if there is no template or no sphere in it.
float Explodable::LogicEffectRadius() const {
    const auto* sphere =
        _logicEffectTemplate ? _logicEffectTemplate->GetComponentInChildren<Engine::SphereCollider>(true) : nullptr;
    return sphere ? sphere->Radius() : 0;
}

float Explodable::LogicEffectDuration() const {
    const auto* timer =
        _logicEffectTemplate ? _logicEffectTemplate->GetComponentInChildren<Utils::DisableOnFinish>(true) : nullptr;
    return timer ? timer->LifeTime() : 0;
}

void Explodable::Init() {
    // The flag is read and set in one step. A repeated call only hides what the last explosion
    // left, so that ShowAt can switch it on anew.
    if (std::exchange(_isInited, true)) {
        for (const auto& effect : {_visualEffectInstance, _decalInsntance, _logicEffectInstance})
            if (effect)
                effect->SetActive(false);
        return;
    }
    if (!NetworkEnviroment::IsServer()) {
        MakeVisualEffect();
        _decalInsntance = MakeHidden(_explosionDecalTemplate ? &_explosionDecalTemplate->GetSceneObject() : nullptr);
        const BattleManager* battle = BattleManager::Instance();
        const LevelData* level = battle ? battle->Level() : nullptr;
        // Show uses the grass template without a check of its own and relies on this flag for its
        // presence.
        _deformsGrass = !_customGrassDeform && level && level->needFxTextureEmitters &&
                        BattleSettings::Instance().explosionGrassDeformEmitterTemplate;
    }
    MakeLogicEffect();
}

void Explodable::MakeVisualEffect() {
    _visualEffectInstance = MakeHidden(_explosionEffectTemplate);
    if (_visualEffectInstance)
        ForEachModifier(_abilityOwner, [this](const Modifier& modifier) {
            if (modifier.type == Modifier::Type::MissileExplodableVisualDurationMult)
                MultiplyDuration(*_visualEffectInstance, modifier.mult);
        });
}

void Explodable::MakeLogicEffect() {
    _logicEffectInstance = MakeHidden(_logicEffectTemplate);
    if (!_logicEffectInstance)
        return;
    auto* sphere = _logicEffectInstance->GetComponentInChildren<Engine::SphereCollider>(true);
    auto* timer = _logicEffectInstance->GetComponentInChildren<Utils::DisableOnFinish>(true);
    auto* buff = _logicEffectInstance->GetComponent<BuffCollider>();
    // Modifiers build up on the instance while the template keeps its values: a radius of 2 with
    // 1.5 and 2 ends at 6. For BuffIdSet the last one wins.
    ForEachModifier(_abilityOwner, [&](const Modifier& modifier) {
        if (modifier.type == Modifier::Type::MissileExplodableLogicRadiusMult && sphere)
            sphere->SetRadius(sphere->Radius() * modifier.mult);
        else if (modifier.type == Modifier::Type::MissileExplodableLogicDurationMult && timer)
            timer->SetLifeTime(timer->LifeTime() * modifier.mult);
        else if (modifier.type == Modifier::Type::BuffIdSet && buff)
            buff->SetBuffId(modifier.buffId);
    });
}

// Must run before the first Explode, because Init builds the effects once, from the template and
// the owner stored here. The fields are multiplied in place, so calling it again with the same
// ability applies its upgrades a second time.
void Explodable::SetAbilityOwner(const AbstractAbility* abilityOwner, bool isMissile) {
    using enum Modifier::Type;
    // Damage is an integer and loses its fraction at each modifier: 25 with 1.5 twice becomes 37
    // and then 55.
    ForEachModifier(abilityOwner, [&](const Modifier& modifier) {
        if (modifier.type == (isMissile ? MissileExplodableRadiusMult : WeaponExplodableRadiusMult))
            ApplyRadiusModificator(modifier.mult);
        else if (modifier.type == (isMissile ? MissileExplodableForceMult : WeaponExplodableForceMult))
            _force *= modifier.mult;
        else if (modifier.type == (isMissile ? MissileExplodableDamageMult : WeaponExplodableDamageMult))
            _damage = static_cast<int>(modifier.mult * static_cast<float>(_damage));
        else if (isMissile && modifier.type == MissileExplodableVisualSet)
            _explosionEffectTemplate = modifier.setGO;
    });
    _abilityOwner = abilityOwner;
}

// The cast's centre moves out along with the radius, so the sphere keeps its proportions: with a
// mult of 2, an offset of 0.5 and a radius of 2 become 1 and 4.
void Explodable::ApplyRadiusModificator(float mult) {
    _radius *= mult;
    _castRadius *= mult;
    _castCenter *= mult;
}

void Explodable::ApplyWeaponModificators(const WeaponModificators& modificators) {
    ApplyRadiusModificator(modificators.values.MissileExplosionRadiusMult);
    _damage =
        static_cast<int>(std::nearbyint(modificators.values.MissileExplosionDamageMult * static_cast<float>(_damage)));
}

void Explodable::Explode(const Vector3& position, const Quaternion& rotation, Character* owner) {
    Init();
    if (Vexnet::CatchUp::IsRunning())
        return;
    // The object has to be moved before the steps below, since the target search, the centre of
    // damage and force and the decal's ray all start from its transform.
    GetTransform().SetPosition(position);
    if (!_lockRotation)
        GetTransform().SetRotation(rotation);
    if (IsDecidedHere(owner)) {
        // That of a weapon or a missile has grown already.
        const auto* ability = _abilityOwner ? nullptr : GetSceneObject().GetComponentInParent<AbstractAbility>();
        // Multiplied and not assigned, so a value already in RadiusMult still counts. It must come
        // before DealDamage and DealForce, which both read it.
        RadiusMult *= UpgradeOf(ability, Modifier::Type::MissileExplodableRadiusMult);
        DealDamage(owner, UpgradeOf(ability, Modifier::Type::MissileExplodableDamageMult));
        DealForce(owner);
    }
    PlaceLogicEffect(owner);
    if (!NetworkEnviroment::IsServer())
        Show(position, rotation);
    // Without this an upgrade of 1.5 would grow to 2.25 at the second explosion.
    RadiusMult = 1;
}

bool Explodable::IsSpared(const ColliderMaterial& material, TriggerTargetType targetTypesMask) const {
    const Explodable* other = material.Explodable();
    // Null owners match nothing, so two explosives that both lack one don't count as belonging
    // together.
    const bool isOwnExplosive = other && ((_weaponOwner && other->_weaponOwner == _weaponOwner) ||
                                          (_abilityOwner && other->_abilityOwner == _abilityOwner));
    if (isOwnExplosive && (material.IgnoreOwnExplosions() || !_canAffectOwner))
        return true;
    const Character* character = material.character;
    if (!character)
        return !Has(targetTypesMask, TriggerTargetType::DynamicObject);
    if (_canAffectOwner)
        return false;
    // The owner isn't passed in but recognised: it is the character who holds this explosion's
    // ability in either slot, or whose current fire weapon is the one it came from.
    const auto holds = [this](const CharacterLogic::AbilityLogic* logic) {
        return logic && logic->Ability() == _abilityOwner;
    };
    return !Has(targetTypesMask, TriggerTargetType::Character) ||
           (_abilityOwner && (holds(character->firstAbility) || holds(character->secondAbility))) ||
           (_weaponOwner && character->weapon && character->weapon->CurrentFireWeapon() == _weaponOwner);
}

// Empty where the explosion isn't decided, which keeps both damage and force from being dealt
// there. Each collider returned has a material, so the callers can dereference it without a check.
Engine::BriefList<Engine::Collider*> Explodable::TargetsInRadius(const Character* owner,
                                                                 TriggerTargetType targetTypesMask, bool extras) const {
    if (!IsDecidedHere(owner))
        return {};
    std::array<Engine::Collider*, MAX_COLLIDERS_COUNT> found;
    const std::size_t count =
        Engine::Physics::OverlapSphere(GetTransform().TransformPoint(_castCenter), ExplosionRadius(), found,
                                       {.layers = static_cast<std::uint32_t>(_mask), .extras = extras});
    Engine::BriefList<Engine::Collider*> targets;
    // Only the first count entries were written by the overlap; the rest of the array is
    // uninitialised.
    for (Engine::Collider* collider : std::span(found).first(count)) {
        const ColliderMaterial* material = ColliderExtensions::GetMaterial(collider);
        if (material && !IsSpared(*material, targetTypesMask))
            targets.push_back(collider);
    }
    return targets;
}

// Allies are healed and only hurt when that is wanted; everybody else is never healed.
int Explodable::DamageFor(const Character* target, const Character* owner) const {
    // Negative damage heals. With 30 an enemy takes 30 and an ally 0, unless _damageAllies is set;
    // with -20 an ally gets -20 and an enemy 0. A target that is no character gets the value as it
    // is.
    if (!target)
        return _damage;
    if (IsAlly(target, owner))
        return _damageAllies ? _damage : std::min(0, _damage);
    return std::max(0, _damage);
}

void Explodable::DealDamage(Character* owner, float upgrade) const {
    ExplosionUsed used;
    const Vector3 center = GetTransform().TransformPoint(_explosionCenter);
    for (const Engine::Collider* target : TargetsInRadius(owner, _triggerTargetTypesMask, false)) {
        ColliderMaterial& material = *ColliderExtensions::GetMaterial(target);
        const Health* health = material.Health();
        const auto* character = health ? health->GetComponent<Character>() : nullptr;
        const auto damage = static_cast<float>(DamageFor(character ? character : material.character, owner));
        // The upgrade is applied to the chosen value and not to _damage, which stays as it was for
        // the next explosion. Here the result is rounded to the nearest integer, so 20 with 1.33
        // gives 27.
        material.HandleExplosionDamage(center, static_cast<int>(std::nearbyint(upgrade * damage)), _useDamageCurve,
                                       _radius * RadiusMult, used, {owner, _damageType});
    }
}

void Explodable::DealForce(Character* owner) const {
    const bool pushes = _force != 0 || _forceForAllies != 0;
    ExplosionUsed used;
    const Vector3 center = GetTransform().TransformPoint(_explosionCenter);
    // FLT_MAX makes a target's distance negligible beside the radius, so a falloff by distance has
    // no effect. Who is reached is still bounded by the search in TargetsInRadius.
    const float radius = _constantForceInRadius ? FLT_MAX : _radius * RadiusMult;
    for (const Engine::Collider* target : TargetsInRadius(owner, _triggerTargetTypesMask, true)) {
        ColliderMaterial& material = *ColliderExtensions::GetMaterial(target);
        if (!pushes) { // smoke disperses gas, but breaks no door loose
            material.DealZeroForce();
            continue;
        }
        // Such an ally gets the force for allies and no knock, whatever _canKnock says.
        const bool isSparedAlly = !_fallAllies && IsAlly(material.GetComponent<Character>(), owner);
        material.HandleExplosionForce(center, isSparedAlly ? _forceForAllies : _force, radius, _upwardsModifier,
                                      _canKnock && !isSparedAlly, _forceKnock, _knockDuration, used,
                                      {owner, _damageType});
    }
}

void Explodable::PlaceLogicEffect(Character* owner) const {
    if (!_logicEffectInstance)
        return;
    // The owner is set before the effect is switched on, so that the buff doesn't start with that
    // of the previous explosion.
    if (auto* buff = _logicEffectInstance->GetComponent<BuffCollider>())
        buff->Owner = owner;
    ShowAt(*_logicEffectInstance, WorldPosition(), {});
}

void Explodable::Show(const Vector3& position, const Quaternion& rotation) const {
    if (_visualEffectInstance) {
        // A reach of 0 would shrink the effect to nothing, so the scale is then left alone.
        if (const float reach = ExplosionRadius(); reach > 0) // it is made for one metre
            _visualEffectInstance->GetTransform().SetLocalScale(Vector3::One() * reach);
        ShowAt(*_visualEffectInstance, position, _lockRotation ? Quaternion() : rotation);
    }
    PlaceDecal();
    if (_deformsGrass)
        for (ParticlesEmitter* emitter :
             grassEmitters->GetParticalEmmiters(*BattleSettings::Instance().explosionGrassDeformEmitterTemplate))
            emitter->Emit({.position = GetTransform().TransformPoint(_castCenter), .startSize = _radius});
    if (GameCamera* camera = GameCamera::Current())
        camera->Shake(position, _cameraShakePower, 1);
    if (_audioPlayer) {
        _audioPlayer->Play();
        BattleSounds::PlayFarExplosion(position);
    }
    HapticsConfig::Instance().PlayExplosionHapticEffect(position);
}

void Explodable::PlaceDecal() const {
    if (!_decalInsntance)
        return;
    // The ray starts off the object along its own up axis, so that a surface level with the
    // explosion isn't missed. With an offset of 0.5 and a length of 2 it reaches 1.5 below.
    const Vector3 up = GetTransform().Up();
    const auto hit = Engine::Physics::Raycast(WorldPosition() + up * _rayStartOffset, -up, _rayLength,
                                              {.layers = static_cast<std::uint32_t>(_decalsLayerMask)});
    // On a miss the decal stays hidden, as Init left it.
    if (hit)
        _decalInsntance->GetComponent<Utils::SurfaceMark>()->LieOn(*hit, 0, Quaternion::LookRotation(hit->normal));
}

void BlindingFlashExplosion::Init() {
    // Asked before the base Init, which sets the flag, so that InitUpgrades runs once and not at
    // each explosion.
    if (!IsInited())
        _blindingFlashProcessor.InitUpgrades();
    Explodable::Init();
}

void BlindingFlashExplosion::Explode(const Vector3& position, const Quaternion& rotation, Character* owner) {
    Explodable::Explode(position, rotation, owner);
    // The same condition guards damage and force, so the buff is applied where those are decided.
    if (IsDecidedHere(owner))
        _blindingFlashProcessor.FindTargetsAndApplyBuff(owner);
}

void BlindingFlashExplosion::SetAbilityOwner(const AbstractAbility* abilityOwner, bool isMissile) {
    Explodable::SetAbilityOwner(abilityOwner, isMissile);
    // A second pass over the same list takes the modifiers meant for the buff. Unlike those in the
    // base, they count for missiles and weapons alike.
    ForEachModifier(abilityOwner, [this](const Modifier& modifier) {
        if (modifier.type == Modifier::Type::BuffUpgrade)
            _blindingFlashProcessor.ApplyBuffUpgrade(modifier.buffId, modifier.buffUpgrades);
        else if (modifier.type == Modifier::Type::AllyBuffDurationMult)
            _blindingFlashProcessor.ApplyAllyMult(modifier.mult);
    });
}

// The processor is scaled by the same mult, so that the flash keeps step with the blast.
void BlindingFlashExplosion::ApplyRadiusModificator(float mult) {
    Explodable::ApplyRadiusModificator(mult);
    _blindingFlashProcessor.ApplyRadiusModificator(mult);
}

} // namespace Game
