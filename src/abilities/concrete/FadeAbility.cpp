/*
 * Makes its owner invisible for a limited time, by applying a set of buffs and taking them away
 * again. Use switches between TurnOn and TurnOff, and both end in SetActive, which writes the
 * synced state. On the host UpdateLogic also turns it off when the time is up, when something has
 * asked for the end or when another condition of IsOver is met. UpdateVisual follows the synced
 * state and plays the sounds when it changes.
 */
#include "abilities/concrete/FadeAbility.h"

#include "abilities/concrete/AbilityUtils.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "config/ids/IdExtensions.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(FadeAbility, AbstractAbility, FIELD(_useIcon), FIELD(_activeIcon, Engine::MayBeMissing), FIELD(_buffsToApply),
        FIELD(_buffsToApplyOnExitInvisibility), FIELD(_enableEffectTemplate), FIELD(_disableEffectTemplate),
        FIELD(_allowUseOtherAbilities), FIELD(_objectiveDebuff), FIELD(_postActivationCooldown),
        FIELD(_deviceCooldownRatio), FIELD(_duration), FIELD(_enableSoundPlayer, Engine::MayBeMissing),
        FIELD(_disableSoundPlayer, Engine::MayBeMissing), FIELD(_markedSoundPlayerTemplate, Engine::MayBeMissing))

void FadeAbility::EndFor(const Character& owner) {
    // The slots can hold other abilities or be absent. The cast gives null for those, so only a
    // slot with this ability is ended.
    const auto end = [](const auto* logic) {
        if (auto* fade = logic ? dynamic_cast<FadeAbility*>(logic->Ability()) : nullptr)
            fade->Deactivate();
    };
    end(owner.firstAbility);
    end(owner.secondAbility);
    end(owner.dash);
}

void FadeAbility::SetOwner(Character& owner) {
    if (owner.visual)
        owner.visual->InitInvisibilityEffects(_enableEffectTemplate, _disableEffectTemplate);
    // The warning is meant for the player himself, so it is made only on his own device, and only
    // once even if the owner is set again.
    if (_markedSoundPlayerTemplate && !_markedSoundPlayer && !NetworkEnviroment::IsServer() &&
        owner.battleLogic->isLocal)
        _markedSoundPlayer = &Engine::Instantiate(*_markedSoundPlayerTemplate, &GetTransform());
}

AbstractAbility* FadeAbility::OtherAbility(const Character& owner) const {
    const CharacterLogic::AbilityLogic* slot = AbilityUtils::OtherSlot(owner, *this);
    return slot ? slot->Ability() : nullptr;
}

// The multiplier has no effect on switching on. The cooldown it belongs to is due when the
// invisibility ends.
void FadeAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier&) {
    if (IsActive())
        TurnOff(owner, cooldownMult);
    else
        TurnOn(owner);
}

void FadeAbility::TurnOn(Character& owner) {
    UpdateLastUseTime();
    // The end is kept as a moment, not as a countdown: with a duration of 8 seconds, switching on
    // at 100 ends it at 108.
    _autoDeactivationTime = NetworkEnviroment::Now() + GameTime::Seconds(_duration);
    // A request to end that is left from before would otherwise switch the ability off at the next
    // update.
    _forceDeativationRequired = false;
    AbilityUtils::ApplyBuffs(owner.buffLogic, _buffsToApply);
    if (owner.buffLogic)
        owner.buffLogic->RemoveBuff(BuffData::Family::MarkTarget);
    // This cooldown starts with the invisibility and delays the press that would end it.
    syncData.useCooldown.SetCooldown(_postActivationCooldown);
    SetActive(owner, true);
}

void FadeAbility::TurnOff(Character& owner, float cooldownMult) {
    // The old buffs go before the new ones come. The other way round, a buff that is in both lists
    // would be removed right after it was applied.
    AbilityUtils::RemoveBuffs(owner.buffLogic, _buffsToApply);
    AbilityUtils::ApplyBuffs(owner.buffLogic, _buffsToApplyOnExitInvisibility);
    UpdateSyncData(owner, cooldownMult);
    const AbilityData* own = AbilityIdExtensions::GetData(Id());
    AbstractAbility* other = OtherAbility(owner);
    const AbilityData* others = other ? AbilityIdExtensions::GetData(other->Id()) : nullptr;
    // The ability in the other slot has to wait too, if its class is the one that this ability's
    // data names as unsuitable. With a cooldown of 20 seconds and a ratio of 0.25 it waits for 5.
    if (own && own->HasNotSuitableClassType() && others && others->classType == own->notSuitableClassType)
        other->syncData.useCooldown.SetCooldown(other->Cooldown() * _deviceCooldownRatio);
    SetActive(owner, false);
}

void FadeAbility::Interrupt(Character& owner) {
    if (NetworkEnviroment::IsHost() && IsActive())
        TurnOff(owner, 1);
}

void FadeAbility::SetActive(Character& owner, bool isActive) {
    GetTransform().SetPosition(owner.WorldPosition());
    syncData.abilityState = isActive ? ACTIVE_STATE : INACTIVE_STATE;
    // The two values differ when other abilities are allowed: the state then says active while
    // this flag stays false. IsOver reads the same flag of the other ability.
    syncData.isActive = isActive && !_allowUseOtherAbilities;
    owner.aim->ClearAimTarget();
    owner.reload->FinishReload();
}

// Using the other ability ends the invisibility only where that use is allowed at all. Taking
// control of something else ends it too, as does the time, from the exact moment of its end on.
bool FadeAbility::IsOver(const Character& owner) const {
    const AbstractAbility* other = _allowUseOtherAbilities ? OtherAbility(owner) : nullptr;
    return (other && other->syncData.isActive) || owner.CurrentControllable() ||
           NetworkEnviroment::Now() >= _autoDeactivationTime;
}

void FadeAbility::UpdateLogic(Character& owner) {
    AbstractAbility::UpdateLogic(owner);
    if (!NetworkEnviroment::IsHost())
        return;
    // The request is taken and cleared even when the ability is inactive, so it cannot linger and
    // break a later use.
    const bool isBroken = std::exchange(_forceDeativationRequired, false);
    if (IsActive() && (isBroken || IsOver(owner)))
        TurnOff(owner, 1);
    // The state is asked for again because TurnOff may just have run. While it stays active, the
    // debuff is applied anew at each update to an owner who carries the money case.
    if (IsActive() && AbilityUtils::CarriesMoneyCase(owner))
        AbilityUtils::ApplyBuffs(owner.buffLogic, {_objectiveDebuff});
    _disableTarget = AbilityUtils::IsHidden(owner);
}

void FadeAbility::UpdateVisual(Character& owner) {
    if (IsActive()) {
        GetTransform().SetPosition(owner.WorldPosition());
        // Whoever found the ability with the fallen player is warned on his own device.
        if (_markedSoundPlayer && owner.battleLogic->isLocal && owner.buffLogic &&
            owner.buffLogic->HasActiveBuff(BuffData::Family::MarkTarget))
            _markedSoundPlayer->Play();
    }
    // The exchange stores the current state and returns the last one, so what follows runs only in
    // the frame of a change, in either direction.
    if (std::exchange(_prevIsActive, IsActive()) == IsActive())
        return;
    // Who died unseen comes back without a sound, and without a cooldown.
    if (IsActive() || syncData.useCooldown.hasCooldown)
        PlayActivationSound(IsActive());
}

void FadeAbility::PlayActivationSound(bool isEnabled) {
    if (Utils::AudioClipPlayer* sound = isEnabled ? _enableSoundPlayer : _disableSoundPlayer)
        sound->Play();
}

} // namespace Game
