/*
 * Holds abilities that act on their own user: plain buffs, a timed change of weapon with a faster
 * variant, and a healing pack. The timed ones keep their state in syncData, and a second Use ends
 * what the first began. UpdateLogic ends them when their time is up, on the host for the weapon
 * change, and Interrupt cuts them short without booking a use. The healing pack has one more
 * phase, _isFinishingHealing, between the end of the pose and the return of the weapon.
 */
#include "abilities/concrete/SelfAbilities.h"

#include "abilities/concrete/AbilityUtils.h"
#include "abilities/concrete/FadeAbility.h"
#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "bots/utility/CharacterExtensions.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <utility>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(RocketBuffAbility, AbstractAbility, FIELD(_useIcon), FIELD(_buffs))
REFLECT(LimitedTimeWeaponSwitchAbility, AbstractAbility, FIELD(_useIcon), FIELD(_activeIcon), FIELD(_duration),
        FIELD(_buffToApply))
REFLECT(QuickDrawAbility, LimitedTimeWeaponSwitchAbility, FIELD(_weaponChangeSpeedMult))
REFLECT(MedPackAbility, AbstractAbility, FIELD(_useIcon), FIELD(_cancelIcon), FIELD(_healPrepareTime),
        FIELD(_healPercent), FIELD(_healTime), FIELD(_healingProggressVisualsTemplate, Engine::MayBeMissing),
        FIELD(_controllableType), FIELD(_delayAfterUse), FIELD(_aiUseDistance),
        FIELD(_cancelActivationHealthPercentThreshold), FIELD(_noCancelHealingPercent), FIELD(_tryToHealHealthPercent))

void RocketBuffAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    AbstractAbility::Use(owner, cooldownMult, input);
    AbilityUtils::ApplyBuffs(owner.buffLogic, _buffs);
}

static void TakeOtherWeapon(const Character& owner, bool playSwitchAnimation) {
    // Goes by the weapon in hand, not by the ability's state, so the same call serves the start
    // and the end.
    if (owner.weapon->IsPrimaryWeaponActive())
        owner.weapon->SwitchToSecondary(playSwitchAnimation);
    else
        owner.weapon->SwitchToPrimary(playSwitchAnimation);
}

void LimitedTimeWeaponSwitchAbility::Use(Character& owner, float cooldownMult,
                                         const AbilityParamsInputModifier& input) {
    if (!owner.weapon->CanSwitchWeapons())
        return;
    if (IsActive()) {
        // The base Use, which books the cost, is called only on this branch; the start is free.
        syncData.abilityState = 0;
        AbstractAbility::Use(owner, cooldownMult, input);
    } else {
        _timer = 0;
        syncData.abilityState = 1;
        AbilityUtils::ApplyBuffs(owner.buffLogic, {_buffToApply});
        FadeAbility::EndFor(owner);
    }
    TakeOtherWeapon(owner, true);
}

void LimitedTimeWeaponSwitchAbility::Interrupt(Character& owner) {
    if (!NetworkEnviroment::IsHost() || !IsActive())
        return;
    syncData.abilityState = 0;
    AbilityUtils::RemoveBuffs(owner.buffLogic, {_buffToApply});
    // Unlike a regular end, this takes the buff away and skips the switch animation.
    TakeOtherWeapon(owner, false);
}

void LimitedTimeWeaponSwitchAbility::UpdateLogic(Character& owner) {
    AbstractAbility::UpdateLogic(owner);
    if (!NetworkEnviroment::IsHost() || !IsActive())
        return;
    _timer += Engine::Time::FixedDeltaTime();
    // Use may refuse while weapons can't be switched. The timer then stays past _duration, so each
    // further tick tries again until it succeeds. The call is virtual, so a derived Use runs too.
    if (_timer >= _duration)
        Use(owner, 1, {});
}

// Before it ends by itself: the first weapon comes back as fast.
void QuickDrawAbility::UpdateLogic(Character& owner) {
    KeepPace(owner);
    LimitedTimeWeaponSwitchAbility::UpdateLogic(owner);
}

void QuickDrawAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    LimitedTimeWeaponSwitchAbility::Use(owner, cooldownMult, input);
    // Only the start is handled at once. After an end, the pace stays until the next UpdateLogic,
    // so the switch back begins at the faster speed.
    if (IsActive())
        KeepPace(owner);
}

void QuickDrawAbility::Interrupt(Character& owner) {
    LimitedTimeWeaponSwitchAbility::Interrupt(owner);
    KeepPace(owner);
}

void QuickDrawAbility::KeepPace(const Character& owner) {
    // The exchange stores the new state and compares the old one with it, so the factor is applied
    // once per change. It comes last in the condition: without modificators the state stays as it
    // was and the change is made up for later. With a factor of 2, a speed of 1.5 becomes 3 and
    // then 1.5 again, which leaves other factors intact. The factor must not be 0.
    if (NetworkEnviroment::IsHost() && owner.modificators && std::exchange(_isHurrying, IsActive()) != IsActive())
        owner.modificators->weaponChangeSpeedMult *= _isHurrying ? _weaponChangeSpeedMult : 1 / _weaponChangeSpeedMult;
}

void MedPackAbility::OnSpawn(Character&, int&) {
    // Without a visual, UpdateVisual returns at once.
    if (NetworkEnviroment::IsServer() || !_healingProggressVisualsTemplate)
        return;
    _healingProgressVisual = &Engine::Instantiate(*_healingProggressVisualsTemplate);
    _healingProgressVisual->SetActive(false);
}

void MedPackAbility::OnDisable() {
    AbstractAbility::OnDisable();
    if (_healingProgressVisual)
        _healingProgressVisual->SetActive(false);
}

// Nothing heals a second breath, and nobody needs it in full health.
bool MedPackAbility::CanUse(const Character& owner) const {
    const Health& health = *owner.Health();
    // Full health does not stop a running use, as this second use is the way to break it off.
    return AbstractAbility::CanUse(owner) && !health.IsSecondBreathActive() &&
           (syncData.isActive || health.GetValue() < health.GetMaxValue());
}

void MedPackAbility::Use(Character& owner, float, const AbilityParamsInputModifier&) {
    // Neither a new start nor a break-off is possible until the weapon is back.
    if (_isFinishingHealing)
        return;
    if (syncData.isActive) {
        syncData.isActive = false;
        // Breaking off skips the base Use, so nothing is booked.
        syncData.waitCooldown.Reset();
        LeavePose(owner);
        return;
    }
    if (owner.Health()->GetValue() == owner.Health()->GetMaxValue())
        return;
    owner.aim->ClearAimTarget();
    owner.reload->FinishReload();
    // This true is answered by the false in TakeWeaponBack; every way out of the pose must reach
    // that call.
    owner.weapon->SetCanUseWeapon(true);
    // The cooldown timer doubles as the clock of the preparation, and the progress display and the
    // bots read it too.
    syncData.waitCooldown.SetCooldown(_healPrepareTime);
    syncData.isActive = true;
    owner.Animator()->SetBool(owner.animatorLogic->isMountedParam.Id(), true);
    owner.Animator()->SetInteger(owner.animatorLogic->controllableTypeParam.Id(), _controllableType);
    owner.weapon->SetWeapondDisplay(true, false);
}

void MedPackAbility::UpdateLogic(Character& owner) {
    const bool isInVain = owner.Health()->IsInjured || owner.Health()->IsSecondBreathActive();
    if (NetworkEnviroment::IsHost() && syncData.isActive && isInVain)
        Use(owner, 1, {}); // which breaks it off
    // The base ends the wait as soon as it is over.
    const bool isReady = syncData.isActive && syncData.waitCooldown.IsOver();
    AbstractAbility::UpdateLogic(owner);
    if (!isReady)
        return;
    // Named explicitly: the ability's own Use would see isActive and break off instead of booking.
    AbstractAbility::Use(owner, 1, {});
    LeavePose(owner);
    if (owner.healthRegeneration)
        owner.healthRegeneration->StartForcedRegenerationForPercent(_healPercent, _healTime);
    syncData.isActive = false;
}

void MedPackAbility::LeavePose(Character& owner) {
    owner.Animator()->SetBool(owner.animatorLogic->isMountedParam.Id(), false);
    owner.TriggerAnimator()->SetTrigger(owner.animatorLogic->unmountParam.Name());
    // On the character, which may outlive the ability.
    _exitHealRoutine = owner.StartRoutine(ExitHeal(this, &owner));
}

Engine::Routine MedPackAbility::ExitHeal(Engine::Ref<MedPackAbility> ability, Engine::Ref<Character> owner) {
    ability->_isFinishingHealing = true;
    co_await Engine::Seconds(ability->_delayAfterUse);
    // Owner and ability may each vanish during the wait and are tested separately. The character
    // gets the weapon back even when the ability is gone.
    if (owner)
        TakeWeaponBack(*owner);
    if (ability)
        ability->_isFinishingHealing = false;
}

void MedPackAbility::TakeWeaponBack(Character& owner) {
    owner.Animator()->SetInteger(owner.animatorLogic->controllableTypeParam.Id(), 0);
    owner.weapon->ShowSelectedWeapon();
    owner.weapon->SetCanUseWeapon(false);
}

// A new life starts upright, however the last one ended.
void MedPackAbility::ResetAmmo(Character& owner) {
    Interrupt(owner);
    AbstractAbility::ResetAmmo(owner);
}

void MedPackAbility::Interrupt(Character& owner) {
    // Also covers the phase after the healing, when isActive is already false but the weapon is
    // not back yet.
    if (!NetworkEnviroment::IsHost() || (!syncData.isActive && !_isFinishingHealing))
        return;
    // Stopped first, or the old routine could later clear the flag of a newer use.
    _exitHealRoutine.Stop();
    owner.Animator()->SetBool(owner.animatorLogic->isMountedParam.Id(), false);
    TakeWeaponBack(owner);
    _isFinishingHealing = syncData.isActive = false;
}

void MedPackAbility::UpdateVisual(Character& owner) {
    if (!_healingProgressVisual)
        return;
    // The dead show no progress, even if the mark is still set.
    const bool isShown = syncData.isActive && !owner.Health()->IsDead;
    if (_healingProgressVisual->IsActiveSelf() != isShown)
        _healingProgressVisual->SetActive(isShown);
    if (!isShown)
        return;
    _healingProgressVisual->GetTransform().SetPosition(owner.WorldPosition() + Engine::Vector3{0, 0.1f, 0});
    AbilityUtils::ShowProgress(*_healingProgressVisual, syncData.waitCooldown.Progress());
}

bool MedPackAbility::ShouldBeUsedByAI(const Character& owner, const Character* target) const {
    if (_isFinishingHealing)
        return false;
    const auto& all = BattleManager::Instance()->Characters();
    // A given target counts as close at any distance; otherwise one character of another team
    // within _aiUseDistance is enough.
    const bool isEnemyClose = target || std::ranges::any_of(all, [&](const Character* other) {
                                  return other && other->Team() != owner.Team() &&
                                         AI::CharacterExtensions::DistanceTo(owner, other) < _aiUseDistance;
                              });
    if (syncData.isActive) {
        const float progress = syncData.waitCooldown.Progress();
        // True means break off here. With the defaults and an enemy close, progress of 0.5 does
        // so, while 0.05 and 0.95 let the pack go on.
        return isEnemyClose && progress > _noCancelHealingPercent && progress < _cancelActivationHealthPercentThreshold;
    }
    // Both are cast, since whole numbers could cut the share down to 0. At 40 of 100 it is 0.4,
    // below the default 0.5, so a bot with no enemy close begins.
    const float health =
        static_cast<float>(owner.Health()->GetValue()) / static_cast<float>(owner.Health()->GetMaxValue());
    return !isEnemyClose && health < _tryToHealHealthPercent;
}

} // namespace Game
