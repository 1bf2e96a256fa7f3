/*
 * Turns the synced state of one ability into the look of its button, and lets that ability decide
 * whether it is pressed or aimed by dragging. UpdateState first ends a drag that no longer fits,
 * then works out the readiness from timers, charges and ultimate, and hands it to Show last, which
 * leads to UpdateColor. The helpers rely on that order: ShowCount reads what was switched on
 * before it, and ShowUsable needs the result of ShowCooldown.
 */
#include "ui/battle/buttons/AbilityButton.h"

#include "abilities/AbstractAbility.h"
#include "abilities/buffs/BuffsLogic.h"
#include "abilities/concrete/SelfAbilities.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/controllable/Controllable.h"
#include "characters/controllable/PoseControllables.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/TextsManager.h"
#include "engine/animation/Animator.h"
#include "engine/base/Format.h"
#include "engine/graphics/Sprite.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"

#include <cmath>
#include <utility>

namespace Game::UI {

REFLECT(AbilityButton, ActionButton, FIELD(_stackCount), FIELD(_cooldownImage),
        FIELD(_abilityCounterLabel, Engine::MayBeMissing), FIELD(_abilityCounterRoot, Engine::MayBeMissing),
        FIELD(_activeEffectAnimator), FIELD(_activeTriggerParam), FIELD(_readySound, Engine::MayBeMissing),
        FIELD(_ultimateReadySound, Engine::MayBeMissing), FIELD(_ultimateProgress), FIELD(_readyUltimateColor),
        FIELD(_unreadyUltimateColor), FIELD(_cooldownText), FIELD(_preparation))

AbilityButton::InputType AbilityButton::ActionInputMode() const {
    return Ability && Ability->HasDraggableActivation() ? InputType::OnPointerDrag : InputType::OnButtonPress;
}

bool AbilityButton::BlockRotationDuringDrag() const {
    return Ability && Ability->HasDraggableActivation();
}

void AbilityButton::UpdateState(Character& target) {
    // Compared before _shownAbility is overwritten below; afterwards a change could no longer be
    // noticed.
    const bool isOther = _shownAbility.Get() != Ability.Get();
    // Another one was aimed, or the same when there still was something to aim.
    if (isOther || ActionInputMode() != InputType::OnPointerDrag)
        StopDragging();
    _isAwaited &= !isOther; // that was another one, perhaps in the match before
    _shownAbility = Ability;
    // Off by default; only ShowBuffTime switches it on again, so a buff that ran out or an ability
    // that went away leaves no filling behind.
    _background->SetEnabled(false);
    if (!Ability) {
        SetActive(false, true);
        return;
    }
    const AbstractAbility& ability = *Ability;
    const bool hasCharges = ability.StackCount() >= 2;
    const bool areCounted = dynamic_cast<const MedPackAbility*>(&ability); // beside it, with how many there may be
    _stackCount->SetEnabled(hasCharges);
    _stackCount->SetText(Engine::Format("{0}", ability.syncData.currentCount));
    _cooldownImage->GetTransform().GetParent()->SetObjectActive(hasCharges && !areCounted);

    const Controllable* seat = target.CurrentControllable();
    const bool isAllowed = !seat || seat->AllowCharacterAbilitiesUsage();
    // A progress of 0.9995 already counts as full, and an ability without an ultimate is ready as
    // far as this goes.
    const bool isReady = !ability.HasUltimateProgress() || ability.syncData.ultimateProgress >= 0.999f;
    Readiness readiness;
    if (isAllowed) {
        readiness = ShowCooldown(ability, target, isReady);
        // Gets the result of timers, charges and ultimate alone. A CanUse that fails for another
        // reason is added further down, so it can put the signal off but doesn't arm a new one.
        ShowUsable(ability, target, readiness.isDisabled);
        const Cooldown& charging = ability.syncData.stackCooldown;
        if (hasCharges)
            _cooldownImage->SetFillAmount(charging.hasCooldown ? charging.Progress() : 0);
        ShowCount(ability);
    } else {
        _cooldownText->SetEnabled(false);
    }
    const bool isDancing = dynamic_cast<const EmotionControllable*>(seat) != nullptr; // until the press
    readiness.isDisabled |= ability.DisableIfCannotUse() && !isDancing && !ability.CanUse(target);

    Engine::Sprite* icon = ability.GetActionButtonIcon();
    _icon->SetSprite(icon);
    _icon->SetEnabled(icon && forcedIconEnabledState);
    _ultimateProgress->SetEnabled(ability.HasUltimateProgress());
    _ultimateProgress->SetFillAmount(ability.syncData.ultimateProgress);
    _ultimateProgress->SetColor(isReady ? _readyUltimateColor : _unreadyUltimateColor);
    ShowBuffTime(ability, target);
    ShowPreparation(ability);
    constexpr int withoutButton = 7;
    const TutorialLogic* tutorial = TutorialLogic::Current();
    Show(isAllowed && ability.Id().Value() != withoutButton && (!tutorial || tutorial->CanUseAbility()),
         readiness.isDisabled, readiness.hasCooldown);
}

// With a single charge both timers block the button, and the later end is shown: 12 for the use
// and 20 for the charge give a countdown to 20. With two or more charges only the pause after a
// use counts here; the recharge fills _cooldownImage instead.
AbilityButton::Readiness AbilityButton::ShowCooldown(const AbstractAbility& ability, const Character& target,
                                                     bool isReady) const {
    const AbstractAbility::SyncData& state = ability.syncData;
    const bool hasCharges = ability.StackCount() >= 2;
    const Cooldown* running = state.useCooldown.hasCooldown ? &state.useCooldown : nullptr;
    // The next one may take longer than the pause after a use.
    if (!hasCharges && state.stackCooldown.hasCooldown && (!running || running->endTime < state.stackCooldown.endTime))
        running = &state.stackCooldown;
    // What was laid waits for the second press.
    const bool isAwaited = running && ability.CanUse(target);
    if (!running || isAwaited) {
        _cooldownText->SetEnabled(false);
        // Without a timer an unfinished ultimate or zero charges still disable it; when it is
        // usable in spite of a timer, neither is asked.
        return {!isAwaited && (!isReady || state.currentCount == 0), false};
    }
    const float seconds = (running->endTime - Vexnet::NetworkEnviroment::Now()).InSeconds();
    _cooldownText->SetEnabled(seconds > 0);
    // Rounded up, so 4.2 shows as 5 and exactly 1 as 1; below one second a decimal is shown, such
    // as 0.3.
    _cooldownText->SetText(seconds < 1 ? TextsManager::Format("{0:0.0}", seconds)
                                       : Engine::Format("{0}", static_cast<int>(std::ceil(seconds))));
    // Stays disabled even when the end has passed, until hasCooldown is cleared; only the text
    // disappears at zero.
    return {true, !hasCharges || state.currentCount > 0};
}

void AbilityButton::ShowUsable(const AbstractAbility& ability, const Character& target, bool isDisabled) {
    _isAwaited |= isDisabled;
    // The exchange has to stay last: it uses up _isAwaited, which must happen only when the signal
    // is really given. While the button is hidden or CanUse fails the flag survives, and the
    // signal comes later, once.
    if (isDisabled || !Enabled() || !ability.CanUse(target) || !std::exchange(_isAwaited, false))
        return;
    if (_activeEffectAnimator)
        _activeEffectAnimator->SetTrigger(_activeTriggerParam);
    Utils::AudioClipPlayer::PlayAny(ability.HasUltimateProgress() ? _ultimateReadySound : _readySound);
}

// Charges have a badge of their own: how many mines lie somewhere would contradict it.
void AbilityButton::ShowCount(const AbstractAbility& ability) const {
    if (!_abilityCounterRoot)
        return;
    const bool isShown =
        ability.HasAbilityCounter() && !_cooldownImage->GetTransform().GetParent()->GetSceneObject().IsActiveSelf();
    _abilityCounterRoot->SetActive(isShown);
    if (isShown)
        _abilityCounterLabel->SetText(Engine::Format("{0}/{1}", ability.AbilityCount(), ability.AbilityCountMax()));
}

void AbilityButton::ShowBuffTime(const AbstractAbility& ability, const Character& target) const {
    const Data::BuffId id = ability.GetBuff();
    if (!id.IsValidValue() || !target.buffLogic)
        return;
    for (std::size_t family = 0; family < BuffsLogic::FamiliesCount; ++family) {
        const BuffsLogic::Buff* buff = target.buffLogic->GetBuff(static_cast<BuffData::Family>(family));
        if (!buff || buff->id != id)
            continue;
        const GameTime passed = Vexnet::NetworkEnviroment::Now() - buff->lastApplyTime;
        _background->SetEnabled(true);
        // Empties as the buff runs: applied at 10 and ending at 18, it is 0.75 full at 12.
        _background->SetFillAmount(1 - passed / (buff->endTime - buff->lastApplyTime));
        return;
    }
}

void AbilityButton::ShowPreparation(const AbstractAbility& ability) const {
    const Cooldown& preparation = ability.syncData.waitCooldown;
    const bool isShown = ability.syncData.isActive && preparation.hasCooldown;
    _preparation->SetEnabled(isShown);
    if (isShown)
        _preparation->SetFillAmount(preparation.Progress());
}

// Replaces the base version without calling it, so the background keeps its colour and alpha, and
// hasCooldown has no influence. An ultimate's icon has the ready colour even while it charges;
// only the progress image changes between the two.
void AbilityButton::UpdateColor(bool disable, bool, float iconAlphaMult) {
    _icon->SetColor(Ability && Ability->HasUltimateProgress() ? _readyUltimateColor : Engine::Color::White());
    _icon->SetAlpha((disable ? _disabledAlpha : 1) * iconAlphaMult);
}

} // namespace Game::UI
