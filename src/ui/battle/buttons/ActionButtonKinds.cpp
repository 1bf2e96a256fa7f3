/*
 * Turns the state of the watched character into the look of the battle buttons: whether each one
 * is there, how far its background is filled, and which icon or counter it carries. Each
 * UpdateState reads the character's weapon, reload, dash or controllable and ends in Show or
 * SetActive. Nothing here carries out an action; presses are kept by the buttons and collected
 * elsewhere. The buttons that depend on a tutorial lesson share one check for it, and those for
 * fire and reload share a counter of reloads.
 */
#include "ui/battle/buttons/ActionButtonKinds.h"

#include "abilities/AbstractAbility.h"
#include "battle/tutorial/TutorialLogic.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/MovementLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/MappedInputManager.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/vehicles/RemoteControllable.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/BattleSettings.h"
#include "content/look/UIConfig.h"
#include "content/look/UIConfigSets.h"
#include "content/weapons/WeaponData.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "core/startup/LaunchParams.h"
#include "engine/animation/Animator.h"
#include "engine/base/Format.h"
#include "engine/graphics/Sprite.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/ScreenJoystick.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <initializer_list>

namespace Game::UI {

using Engine::PointerEventData;

// The pointers listed in these macros are assigned nowhere in the classes themselves. What the
// classes set on their own, such as _cameraStick or _prevReloads, is left out of the lists.
REFLECT(ReloadCountIndicator, Engine::Component, FIELD(_reloadCountLabel))
REFLECT(FireButton, ActionButton, FIELD(_reloadCountIndicator))
REFLECT(ReloadButton, ActionButton, FIELD(_reloadCountIndicator))
REFLECT(SwitchWeaponButton, ActionButton)
REFLECT(ShownSwitchWeaponButton, SwitchWeaponButton)
REFLECT(CrouchButton, ActionButton, FIELD(_crouchSprite), FIELD(_unCrouchSprite), FIELD(_keySign))
REFLECT(DashButton, ActionButton)
REFLECT(ContextButton, ActionButton, FIELD(_enterControllableSprite), FIELD(_leaveControllableSprite),
        FIELD(_isAlternativeControllableExit))
REFLECT(ControllableAbilityButton, ActionButton, FIELD(_iconRoot), FIELD(_machinegunIconWidthAndHeight),
        FIELD(_remoteControllableIconWidthAndHeight), FIELD(_capacityCounterRoot), FIELD(_capacityCount),
        FIELD(_activeEffectAnimator), FIELD(_activeTriggerParam))
REFLECT(ControllableSteerButton, ActionButton)

namespace {

// Null stands both for a character without weapon logic and for one with nothing active, so
// callers have a single pointer to check.
const AbstractWeapon* ActiveWeaponOf(const Character& character) {
    return character.weapon ? character.weapon->ActiveWeapon() : nullptr;
}

// True only if reload exists, which is why callers may use target.reload->Progress() behind it
// without another check.
bool IsReloading(const Character& character) {
    return character.reload && character.reload->sync.isReloading;
}

// The tutorial shows a button only in the lessons about it.
bool IsTaught(std::initializer_list<TutorialState> lessons) {
    // Without a tutorial everything passes. With one, the current state has to be in the list, so
    // an empty list, IsTaught({}), hides a button throughout the tutorial.
    const TutorialLogic* tutorial = TutorialLogic::Current();
    return !tutorial || std::ranges::find(lessons, tutorial->State()) != lessons.end();
}

} // namespace

void ReloadCountIndicator::UpdateIndicator(const Character& target) {
    const AbstractWeapon* weapon = ActiveWeaponOf(target);
    // A reloadCount of -1 means that reloads aren't counted, and a maximum of 0 leaves nothing to
    // show. In both cases the whole indicator is switched off.
    const bool isCounted = target.reload && weapon && weapon->syncData.reloadCount != -1 && weapon->ReloadCountMax > 0;
    SetObjectActive(isCounted);
    // The label is written only when a number has changed. Both remembered values start at -1,
    // which a counted weapon never has, so the first one always gets its text: 2 of 5 becomes
    // "2/5". The weapon is touched only after isCounted has proved it isn't null.
    if (!isCounted || (weapon->ReloadCountMax == _prevMax && weapon->syncData.reloadCount == _prevReloads))
        return;
    _prevMax = weapon->ReloadCountMax;
    _prevReloads = weapon->syncData.reloadCount;
    _reloadCountLabel->SetText(Engine::Format("{0}/{1}", _prevReloads, _prevMax));
}

void FireButton::Init() {
    ActionButton::Init();
    // The button has to sit somewhere below a GameScreen, since the result of the search is used
    // unchecked. The stick itself may be missing, so each handler tests it.
    _cameraStick = GetSceneObject().GetComponentInParent<GameScreen>()->CameraStick();
}

void FireButton::OnPointerDown(PointerEventData& pointer) {
    ActionButton::OnPointerDown(pointer);
    // A stick that another finger already holds isn't pressed a second time.
    if (_cameraStick && !_cameraStick->IsPressed())
        _cameraStick->OnPointerDown(pointer);
}

void FireButton::OnPointerUp(PointerEventData& pointer) {
    ActionButton::OnPointerUp(pointer);
    _isPressed = false;
    if (_cameraStick)
        _cameraStick->OnPointerUp(pointer);
}

void FireButton::OnDrag(PointerEventData& pointer) {
    ActionButton::OnDrag(pointer);
    if (_cameraStick)
        _cameraStick->OnDrag(pointer);
}

void FireButton::OnEndDrag(PointerEventData& pointer) {
    ActionButton::OnEndDrag(pointer);
    // The end of a drag counts as letting go: the flag is cleared and the stick gets the same call
    // as when the finger lifts.
    _isPressed = false;
    if (_cameraStick)
        _cameraStick->OnPointerUp(pointer);
}

void FireButton::UpdateState(Character& target) {
    const AbstractWeapon* weapon = ActiveWeaponOf(target);
    // Only on foot, with a weapon that is fired by hand, and outside the tutorial.
    const bool isShown = !target.CurrentControllable() && weapon && weapon->IsManualShooting() && IsTaught({});
    // A button that is switched off can't stay held, so the flag is dropped before Show receives
    // it.
    if (!Enabled())
        _isPressed = false;
    const bool isReloading = IsReloading(target);
    _background->SetFillAmount(isReloading ? target.reload->Progress() : 1);
    Show(isShown, _isPressed || IsActionRestricted, isReloading);
    _reloadCountIndicator->UpdateIndicator(target);
}

void ReloadButton::UpdateState(Character& target) {
    const AbstractWeapon* weapon = ActiveWeaponOf(target);
    const Controllable* seat = target.CurrentControllable();
    // Weapons fired by hand are left out because FireButton shows their reload progress and count
    // itself, so the two are never shown for the same weapon. A clip capacity of -1 also rules the
    // button out. Someone in a seat sees it only if the seat lets him use his weapon or offers
    // reloading.
    const bool isShown = weapon && weapon->ClipCapacity() != -1 && !weapon->IsManualShooting() &&
                         !LocalSettings::Instance().IsSpectator && IsTaught({}) &&
                         (!seat || seat->CanUseWeapon() || seat->IsActionAvailable(Controllable::ActionName::Reload));
    const bool isReloading = IsReloading(target);
    _background->SetFillAmount(isReloading ? target.reload->Progress() : 1);
    // The weapon is checked again because this line also runs when the button isn't shown. A full
    // clip is treated like a restriction, but not like a running reload.
    Show(isShown, isReloading || IsActionRestricted || (weapon && weapon->HasFullClip()), isReloading);
    _reloadCountIndicator->UpdateIndicator(target);
}

// Needs a character with weapon logic, since target.weapon is used unchecked.
void SwitchWeaponButton::ShowOther(const Character& target) const {
    const AbstractWeapon* other = target.weapon->InactiveWeapon();
    const auto* images = other ? UIConfig::Instance().GetWeaponHUDImages(other->WeaponData->classType) : nullptr;
    // Without a second weapon, or without a picture for its class, the icon keeps its last sprite.
    if (images && images->weaponSprite)
        _icon->SetSprite(images->weaponSprite);
}

void SwitchWeaponButton::UpdateState(Character& target) {
    ShowOther(target);
    SetActive(false, false);
}

void ShownSwitchWeaponButton::UpdateState(Character& target) {
    ShowOther(target);
    const AbstractWeapon* primary = target.weapon->PrimaryWeapon();
    // Asks for a second weapon to change to, and for a primary one that can be used while moving.
    // The rest limits it to touch, on foot, outside the tutorial.
    Show(primary && primary->CanBeUsedDuringMovement() && target.weapon->InactiveWeapon() &&
             MappedInputManager::Instance()->IsTouchUsed() && !target.CurrentControllable() && IsTaught({}),
         IsActionRestricted, false);
}

void CrouchButton::UpdateState(Character& target) {
    _icon->SetSprite(target.movement->sync.isCrouching ? _unCrouchSprite : _crouchSprite);
    // The button itself is hidden below, so the sign is what dims when crouching is restricted.
    if (_keySign)
        _keySign->SetAlpha(IsActionRestricted ? _disabledAlpha : 1);
    SetActive(false, false);
}

void DashButton::UpdateState(Character& target) {
    const Controllable* seat = target.CurrentControllable();
    const AbstractAbility* ability = target.dash ? target.dash->Ability() : nullptr;
    // Without a dash or an ability there is no cooldown, and the background is full.
    const bool hasCooldown = ability && ability->syncData.useCooldown.hasCooldown;
    _background->SetFillAmount(hasCooldown ? ability->CurrentCooldown() : 1);
    Show(IsTaught({}) && (!seat || seat->IsActionAvailable(Controllable::ActionName::Dash)),
         hasCooldown || IsActionRestricted, hasCooldown);
}

// Works in two modes: inside a controllable it offers the way out, otherwise the way into the one
// within reach. Reasons to hide add up in isHidden, so a later step can't bring back a button that
// an earlier one has hidden.
void ContextButton::UpdateState(Character& target) {
    Engine::Sprite* icon = _enterControllableSprite;
    bool isHidden = IsActionRestricted || LocalSettings::Instance().IsSpectator;
    if (const Controllable* controllable = target.CurrentControllable()) {
        icon = controllable->ContextButtonIcon() ? controllable->ContextButtonIcon() : _leaveControllableSprite;
        isHidden |= !IsTaught({TutorialState::ExitCar}) || IsHiddenInside(*controllable);
    } else {
        // The alternative button only lets the player out, so it never shows here. The test for
        // target.controllable has to stand before the one that reads canEnter.
        isHidden |= !IsTaught({TutorialState::EnterCar, TutorialState::EnterMachineGun}) ||
                    _isAlternativeControllableExit || !target.controllable || !target.controllable->sync.canEnter;
    }
    _icon->SetSprite(icon);
    SetActive(!isHidden, false);
}

bool ContextButton::IsHiddenInside(const Controllable& controllable) const {
    if (controllable.HasProperty(Controllable::Property::HideContextButton))
        return true;
    // Two buttons of this class can exist, and for a given seat exactly one of them shows unless
    // the property above hides both. On the driver's seat, with CarButtons on and not on PC,
    // usesAlternative is true: the alternative button compares true with true and shows, the
    // ordinary one compares true with false and hides.
    const bool usesAlternative = Switches::CarButtons.IsOn() && !LaunchParams::IsPCVersion &&
                                 BattleSettings::Instance().IsControllableDriverSeat(controllable.Type());
    return usesAlternative != _isAlternativeControllableExit;
}

void ControllableAbilityButton::UpdateState(Character& target) {
    const Controllable* seat = target.CurrentControllable();
    // A seat that leaves the character his own abilities gives this button no icon, which hides it
    // further down.
    const bool replacesAbility = seat && !seat->AllowCharacterAbilitiesUsage();
    const auto* remote = replacesAbility ? dynamic_cast<const RemoteControllable*>(seat) : nullptr;
    const DrivenObject* driven = remote ? remote->DrivenObject() : nullptr;
    // The cooldown of a remotely driven object goes before the seat's own progress; with neither,
    // the background is full.
    const float progress = driven            ? driven->GetCooldownProgress()
                           : replacesAbility ? seat->GetActionButtonProgress()
                                             : 1;
    Engine::Sprite* icon = replacesAbility ? seat->ActionButtonIcon() : nullptr;
    _background->SetFillAmount(progress);
    if (icon) {
        _icon->SetSprite(icon);
        _iconRoot->SetSizeDelta(remote ? _remoteControllableIconWidthAndHeight : _machinegunIconWidthAndHeight);
    }
    // Off by default. Only ShowRemoteWeapon turns it on again, so other seats never show a count.
    _capacityCounterRoot->SetActive(false);
    const TutorialLogic* tutorial = TutorialLogic::Current();
    const bool isStillTaught = !tutorial || tutorial->State() < TutorialState::KillAllFromMachineGun;
    // Where a mounted gun has it stand the cards of those who can be watched.
    const bool hasPlace = remote || !LocalSettings::Instance().IsSpectator;
    // ShowRemoteWeapon also sets the counter and starts the effect, so it stands last: it runs
    // only if everything before it holds.
    const bool isShown = icon && isStillTaught && hasPlace && (!driven || ShowRemoteWeapon(*driven, progress >= 1));
    // Slightly below 1, unlike the readiness passed above: at 0.995 the button is no longer busy,
    // but the effect still waits for 1.
    const bool isBusy = progress < 0.99f;
    Show(isShown, isBusy || IsActionRestricted, isBusy);
}

bool ControllableAbilityButton::ShowRemoteWeapon(const DrivenObject& driven, bool isReady) {
    // Fires on the change from not ready to ready. With progress 0.6, 1, 1 in successive calls,
    // only the second sets the trigger, and only if the button is enabled.
    if (isReady && !_prevCanUse && Enabled())
        _activeEffectAnimator->SetTrigger(_activeTriggerParam);
    _prevCanUse = isReady;
    // No weapon counts as 0 shots and hides the button. A negative amount keeps the button but
    // hides the counter, and 3 shows both.
    const int shots = driven.Weapon() ? driven.Weapon()->syncData.ammoAmount : 0;
    _capacityCounterRoot->SetActive(shots >= 0); // some never run out
    _capacityCount->SetText(Engine::Format("{0}", shots));
    return shots != 0;
}

// Serves the left and the right button alike, so both appear and vanish together.
void ControllableSteerButton::UpdateState(Character& target) {
    const Controllable* seat = target.InsideControllable();
    SetActive(seat && Switches::CarButtons.IsOn() && BattleSettings::Instance().IsControllableDriverSeat(seat->Type()),
              false);
}

} // namespace Game::UI
