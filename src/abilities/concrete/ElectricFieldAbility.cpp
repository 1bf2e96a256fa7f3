/*
 * Keeps a bullet shield on the owner and, once it ends or the button is pressed, strikes the
 * enemies around him after a delay. The host starts the countdown in OnBulletShieldEnd and fires
 * the shot trigger; a client starts its own countdown when the trigger message arrives.
 * UpdateLogic runs the countdown on both and ends it in Discharge, where the host deals the strike
 * and books the use, while machines other than a server show the hits. The explosion has a
 * separate timer that UpdateVisual runs. The shield's state goes from the host to the others
 * through two synced variables.
 */
#include "abilities/concrete/ElectricFieldAbility.h"

#include "abilities/concrete/AbilityUtils.h"
#include "abilities/concrete/ElectricFieldTargets.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/Character.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/ProjectileWeapon.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/missiles/MissileVisuals.h"

#include <algorithm>
#include <array>
#include <span>

namespace Game {

using Engine::SceneObject;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(ElectricFieldAbility, ReflectingAbility, FIELD(_range), FIELD(_targetLayerMask), FIELD(_raycastLayerMask),
        FIELD(_explosionDelay), FIELD(_explosionEffectDelay), FIELD(_targetBuffs), FIELD(_shotTrigger),
        FIELD(_syncBulletShield), FIELD(_syncBulletShieldEnabled), FIELD(_bulletShieldSettings),
        FIELD(_bulletShieldReflectAngle), FIELD(_useIcon), FIELD(_effectSpineBoneIndex), FIELD(_bodyEffectTemplate),
        FIELD(_targetBodyEffectTemplate), FIELD(_explosionBodyEffectTemplate, Engine::MayBeMissing),
        FIELD(_explosionEffectTemplate), FIELD(_shotAudioPlayer, Engine::MayBeMissing))

void ElectricFieldAbility::InitializeBaseModifiableData() {
    AbstractAbility::InitializeBaseModifiableData();
    // ResetModifiers goes back to these copies, so they have to be taken while the fields still
    // hold their unmodified values.
    _rangeBase = _range;
    _shieldAmountBase = _bulletShieldSettings.ShieldAmount();
    _targetBuffsBase = _targetBuffs;
}

// Without this reset a repeated Modify would build on the previous result: a range of 3 with a
// multiplier of 1.2 would become 3.6, then 4.32.
void ElectricFieldAbility::ResetModifiers() {
    AbstractAbility::ResetModifiers();
    _range = _rangeBase;
    _bulletShieldSettings.SetShieldAmount(_shieldAmountBase);
    _targetBuffs = _targetBuffsBase;
}

// Multipliers of the same type work on each other's result: range 3 with 1.1 and 1.2 gives 3.96.
// Added buffs go behind the base ones, and an id that is already there is added again.
void ElectricFieldAbility::Modify(const Modifiers& modifiers) {
    AbstractAbility::Modify(modifiers);
    for (const UpgradeModifier* modifier : modifiers) {
        if (modifier->type == UpgradeModifier::Type::BuffAdd)
            _targetBuffs.push_back(modifier->buffId);
        else if (modifier->type == UpgradeModifier::Type::ShieldAmountMult)
            _bulletShieldSettings.SetShieldAmount(_bulletShieldSettings.ShieldAmount() * modifier->mult);
        else if (modifier->type == UpgradeModifier::Type::WeaponRangeMult)
            _range *= modifier->mult;
    }
}

void ElectricFieldAbility::SetOwner(Character& owner) {
    ReflectingAbility::SetOwner(owner);
    // Each handler is removed before it is added, so that a second call for the same owner does
    // not leave it subscribed twice.
    owner.Health()->onDeath.Remove(this, &ElectricFieldAbility::OnOwnerDeath);
    owner.Health()->onDeath.Add(this, &ElectricFieldAbility::OnOwnerDeath);
    owner.Health()->onRevive.Remove(this, &ElectricFieldAbility::OnOwnerRevive);
    owner.Health()->onRevive.Add(this, &ElectricFieldAbility::OnOwnerRevive);
    // As a child at the owner's origin the ability moves with him, and its own position can serve
    // as the centre of the strike.
    GetTransform().SetParent(&owner.GetTransform());
    GetTransform().SetLocalPosition({});

    CharacterLogic::IncomingLogic& shield = *owner.incomingLogic;
    shield.BulletShieldReflectAngle = _bulletShieldReflectAngle;
    shield.SetBulletShield(_bulletShieldSettings);
    // The removal runs on all machines, the subscription only on the host. The others learn of the
    // discharge from the shot trigger.
    shield.OnBulletShieldEnd.Remove(this, &ElectricFieldAbility::OnBulletShieldEnd);
    if (NetworkEnviroment::IsHost())
        shield.OnBulletShieldEnd.Add(this, &ElectricFieldAbility::OnBulletShieldEnd);
}

// Its owner has another ability now.
void ElectricFieldAbility::Disable() {
    AbstractAbility::Disable();
    // The shield is kept by the owner's incoming logic and not by the ability, so it has to be
    // taken off there. The owner may be gone already.
    if (_owner)
        _owner->incomingLogic->RemoveBulletShield();
    if (_bodyEffect)
        _bodyEffect->SetActive(false);
}

void ElectricFieldAbility::SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) {
    ReflectingAbility::SpawnParts(owner, spawner, networkId);
    // A server shows nothing, so it makes no effects and does not listen to the trigger. The
    // effect references stay null there, which is why their users check them.
    if (NetworkEnviroment::IsServer() || !owner)
        return;
    if (_shotTrigger)
        _shotTrigger->OnTrigger.Add(this, &ElectricFieldAbility::OnTrigger);
    MakeEffects();
}

void ElectricFieldAbility::MakeEffects() {
    // This is the size of a pool: when six targets are struck at once, the sixth is still hit but
    // shows no effect.
    constexpr int mostTargets = 5;
    // This dereferences the owner, so he must be known before the effects are made.
    Engine::Transform* back = AbilityUtils::SpineBone(*_owner, _effectSpineBoneIndex);
    _bodyEffect = AbilityUtils::MakeHidden(_bodyEffectTemplate, back);
    for (int i = 0; i < mostTargets && _targetBodyEffectTemplate; ++i)
        _targetBodyEffects.push_back(AbilityUtils::MakeHidden(_targetBodyEffectTemplate));
    _explosionBodyEffect = AbilityUtils::MakeHidden(_explosionBodyEffectTemplate, back);
    // The offset below adds what the effect lacks: with a range of 3 it is 2, on top of the one
    // metre that the effect has by itself.
    _explosionEffect = AbilityUtils::MakeHidden(_explosionEffectTemplate);
    // The effect is one metre wide in every direction.
    if (_explosionEffect)
        for (Engine::Renderer* renderer : _explosionEffect->GetComponentsInChildren<Engine::Renderer>(true))
            renderer->OwnProperties().SetFloat("_NormalOffset", _range - 1);
}

void ElectricFieldAbility::SyncShield(CharacterLogic::IncomingLogic& shield) const {
    if (!_syncBulletShield || !_syncBulletShieldEnabled)
        return;
    // The host is the only one that writes. The others overwrite their shield with what they read,
    // so a local change to these two values lasts until the next call at most.
    if (NetworkEnviroment::IsHost()) {
        _syncBulletShield->SetValue(0, shield.BulletShieldRemaining());
        _syncBulletShieldEnabled->SetValue(0, shield.IsBulletShieldEnabled);
    } else {
        shield.SetBulletShieldRemaining(_syncBulletShield->GetValue(0));
        shield.IsBulletShieldEnabled = _syncBulletShieldEnabled->GetValue(0);
    }
}

void ElectricFieldAbility::UpdateLogic(Character& owner) {
    AbstractAbility::UpdateLogic(owner);
    const bool isHost = NetworkEnviroment::IsHost();
    // The field is up just while the ability could be used, and this is worked out anew at each
    // update.
    if (isHost)
        owner.incomingLogic->IsBulletShieldEnabled = CanUse(owner);
    if (_explosionTimer > 0) {
        // The host counts in fixed steps and a client in frame time. On the host a delay of 0.5
        // with steps of 0.02 takes about 25 updates.
        _explosionTimer -= isHost ? Engine::Time::FixedDeltaTime() : Engine::Time::DeltaTime();
        if (_explosionTimer <= 0)
            Discharge();
    }
    // This comes last so that the host sends the state after a discharge in this same update, with
    // the field already down.
    SyncShield(*owner.incomingLogic);
}

// A press takes the same path as a shield that has run out. While a countdown runs it is ignored,
// as it would start the delay again and fire the trigger a second time. The use itself is booked
// later, in Discharge.
void ElectricFieldAbility::Use(Character&, float, const AbilityParamsInputModifier&) {
    if (_explosionTimer <= 0)
        OnBulletShieldEnd();
}

// What it costs is due now.
void ElectricFieldAbility::Discharge() {
    const bool isHost = NetworkEnviroment::IsHost();
    _explosionTimer = 0;
    MakeAttack(isHost, !NetworkEnviroment::IsServer());
    if (!isHost)
        return;
    // The base version is named on purpose: the override would find the timer at 0 and begin
    // another discharge instead of booking this one.
    AbstractAbility::Use(*_owner, 1, {});
    // UpdateLogic set this flag before the use was booked, so it would stay true until the next
    // update without this line.
    _owner->incomingLogic->IsBulletShieldEnabled = false;
}

// Targets without a team, zombies and the owner's own side are spared. For the rest the line from
// the owner's back to the aim point must be free of colliders on the raycast mask; triggers do not
// block it. Without the bone the line starts at the ability itself.
bool ElectricFieldAbility::CanStrike(const ElectricFieldTarget& target) const {
    const TeamId team = target.TeamId();
    if (!target.IsAlive() || team == TeamId::NONE || team == TeamId::ZOMBIE || team == _owner->Team())
        return false;
    const Engine::Transform* back = AbilityUtils::SpineBone(*_owner, _effectSpineBoneIndex);
    return !Engine::Physics::Linecast((back ? *back : GetTransform()).Position(), target.GetAimTarget().Position(),
                                      {static_cast<std::uint32_t>(_raycastLayerMask), Engine::TriggerQuery::Ignore});
}

// The logical part changes the targets, the visual part shows effects on them. Both use the same
// selection, but each machine makes it from its own positions, so a client may show a slightly
// different set than the host strikes.
void ElectricFieldAbility::MakeAttack(bool isLogical, bool isVisual) {
    // The buffer limits colliders, not targets: a body with ten colliders takes ten of the 256
    // places.
    constexpr std::size_t most = 256;
    std::array<Engine::Collider*, most> buffer;
    const std::size_t count = Engine::Physics::OverlapSphere(WorldPosition(), _range, buffer,
                                                             {.layers = static_cast<std::uint32_t>(_targetLayerMask)});
    // Several colliders can lead to one target. This list makes sure that it is attacked once per
    // discharge.
    Engine::BriefList<const ElectricFieldTarget*> struck;
    for (const Engine::Collider* collider : std::span(buffer).first(count)) {
        ElectricFieldTarget* target = ElectricFieldTarget::Of(*collider);
        // Only a target that sits on a character's object can be skipped as hidden; for the others
        // this is null.
        const auto* character = target ? target->GetComponent<Character>() : nullptr;
        if (!target || (character && AbilityUtils::IsHidden(*character)) ||
            std::ranges::find(struck, target) != struck.end() || !CanStrike(*target))
            continue;
        struck.push_back(target);
        if (isLogical)
            target->Attack(*this);
        if (isVisual && target->ShowHitEffect())
            ShowTargetBodyEffect(*target);
    }
}

void ElectricFieldAbility::ShowTargetBodyEffect(const ElectricFieldTarget& target) {
    // An effect is free again once it is inactive, be it by itself or through the target it hangs
    // on. A reference whose effect has been destroyed is passed over.
    const auto free = std::ranges::find_if(_targetBodyEffects,
                                           [](const auto& effect) { return effect && !effect->IsActiveInHierarchy(); });
    if (free == _targetBodyEffects.end())
        return;
    (*free)->GetTransform().SetParent(&target.GetAimTarget());
    (*free)->GetTransform().SetLocalPosition({});
    (*free)->SetActive(true);
}

// The effects end by themselves.
void ElectricFieldAbility::ShowExplosion() {
    if (_shotAudioPlayer)
        _shotAudioPlayer->Play();
    if (_explosionBodyEffect)
        _explosionBodyEffect->SetActive(true);
    if (!_explosionEffect)
        return;
    // The owner and the position are set while the effect is still inactive, so that it does not
    // start with those of the last explosion.
    if (auto* sides = _explosionEffect->GetComponent<DelayedExplosionEffect>())
        sides->SetOwner(_owner.Get());
    _explosionEffect->GetTransform().SetPosition(WorldPosition());
    _explosionEffect->SetActive(true);
}

// Even without a delay it takes a step.
void ElectricFieldAbility::BeginDischarge() {
    // A timer of 0 means that nothing is due, so a delay of 0 would never fire. With a step of
    // 0.02 it becomes 0.02, and the strike comes with a following update.
    _explosionTimer = std::max(_explosionDelay, Engine::Time::FixedDeltaTime());
}

void ElectricFieldAbility::OnTrigger(Vexnet::AbstractTriggerMessage&) {
    constexpr float atOnce = 0.01f;
    // The host has begun its countdown before it fired the trigger; a client has only this message
    // to start from.
    if (NetworkEnviroment::IsClient())
        BeginDischarge();
    // A delay of 0.3 is left to UpdateVisual, while one of 0.01 or less is shown right here.
    if (_explosionEffectDelay > atOnce)
        _explosionEffectTimer = _explosionEffectDelay;
    else
        ShowExplosion();
}

void ElectricFieldAbility::OnBulletShieldEnd() {
    BeginDischarge();
    if (_shotTrigger)
        _shotTrigger->Trigger();
}

void ElectricFieldAbility::UpdateVisual(Character& owner) {
    // The timer is lowered only while it is above 0, so the explosion is shown once, in the frame
    // in which it runs out.
    if (_explosionEffectTimer > 0 && (_explosionEffectTimer -= Engine::Time::DeltaTime()) <= 0)
        ShowExplosion();
    const bool isUp = AbilityUtils::ShowsAssets(owner) && owner.incomingLogic->IsBulletShieldActive() &&
                      owner.incomingLogic->IsBulletShieldEnabled;
    if (_bodyEffect && _bodyEffect->IsActiveSelf() != isUp)
        _bodyEffect->SetActive(isUp);
}

void ElectricFieldAbility::ResetAmmo(Character& owner) {
    AbstractAbility::ResetAmmo(owner);
    // A discharge that is still pending is dropped, without a strike and without its explosion.
    _explosionTimer = _explosionEffectTimer = 0;
}

void ElectricFieldAbility::OnOwnerRevive() {
    for (const auto& effect : {_explosionBodyEffect, _explosionEffect})
        if (effect)
            effect->SetActive(false);
}

// Nobody gets away by killing its owner in time.
void ElectricFieldAbility::OnOwnerDeath(const Health::DeathInfo&) {
    // A running countdown is cut short and strikes now. The explosion is shown here because its
    // own timer is cleared below.
    if (_explosionTimer > 0) {
        if (!NetworkEnviroment::IsServer())
            ShowExplosion();
        Discharge();
    }
    // Discharge has cleared only the first timer. If the second kept running, UpdateVisual would
    // show the explosion again after the death.
    _explosionTimer = _explosionEffectTimer = 0;
}

} // namespace Game
