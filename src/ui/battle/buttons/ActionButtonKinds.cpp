#include "ui/battle/buttons/ActionButtonKinds.h"

#include "abilities/AbstractAbility.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/MovementLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/GameplayConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "engine/graphics/Sprite.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/UIImage.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/ScreenJoystick.h"
#include "weapons/AbstractWeapon.h"

namespace Game::UI {

using Engine::PointerEventData;

REFLECT(FireButton, ActionButton)
REFLECT(ReloadButton, ActionButton)
REFLECT(SwitchWeaponButton, ActionButton, FIELD(_weaponIconAddAlpha))
REFLECT(CrouchButton, ActionButton, FIELD(_crouchSprite), FIELD(_unCrouchSprite))
REFLECT(DashButton, ActionButton)
REFLECT(ContextButton, ActionButton, FIELD(_enterControllableSprite), FIELD(_isAlternativeControllableExit))
REFLECT(ControllableAbilityButton, ActionButton, FIELD(_iconRoot), FIELD(_machinegunIconWidthAndHeight),
        FIELD(_capacityCounterRoot, Engine::MayBeMissing))
REFLECT(ControllableSteerButton, ActionButton)

namespace {

const AbstractWeapon* ActiveWeaponOf(const Character& character) {
    return character.weapon ? character.weapon->ActiveWeapon() : nullptr;
}

bool IsReloading(const Character& character) {
    return character.reload && character.reload->sync.isReloading;
}

} // namespace

void FireButton::Init() {
    ActionButton::Init();
    _cameraStick = GetSceneObject().GetComponentInParent<GameScreen>()->CameraStick();
}

void FireButton::OnPointerDown(PointerEventData& pointer) {
    ActionButton::OnPointerDown(pointer);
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
    _isPressed = false;
    if (_cameraStick)
        _cameraStick->OnPointerUp(pointer);
}

void FireButton::UpdateState(Character& target, bool immediately) {
    ActionButton::UpdateState(target, immediately);
    const AbstractWeapon* weapon = ActiveWeaponOf(target);
    const bool isShown = !target.CurrentControllable() && weapon && weapon->IsManualShooting();
    if (!isShown || !Enabled())
        _isPressed = false;
    const bool isReloading = IsReloading(target);
    _background->SetFillAmount(isReloading ? target.reload->Progress() : 1);
    Show(isShown, _isPressed || IsActionRestricted, isReloading);
}

void ReloadButton::UpdateState(Character& target, bool immediately) {
    ActionButton::UpdateState(target, immediately);
    const AbstractWeapon* weapon = ActiveWeaponOf(target);
    const Controllable* seat = target.CurrentControllable();
    const bool isShown = weapon && weapon->ClipCapacity() != -1 && !weapon->IsManualShooting() &&
                         !LocalSettings::Instance().IsSpectator &&
                         (!seat || seat->CanUseWeapon() || seat->IsActionAvailable(Controllable::ActionName::Reload));
    const bool isReloading = IsReloading(target);
    _background->SetFillAmount(isReloading ? target.reload->Progress() : 1);
    Show(isShown, isReloading || IsActionRestricted || (weapon && weapon->HasFullClip()), isReloading);
}

void SwitchWeaponButton::UpdateState(Character& target, bool immediately) {
    ActionButton::UpdateState(target, immediately);
    SetActive(false, false);
    UpdateColor(true, false, _weaponIconAddAlpha);
}

void CrouchButton::UpdateState(Character& target, bool immediately) {
    ActionButton::UpdateState(target, immediately);
    _icon->SetSprite(target.movement->sync.isCrouching ? _unCrouchSprite : _crouchSprite);
    SetActive(false, false);
}

void DashButton::UpdateState(Character& target, bool immediately) {
    ActionButton::UpdateState(target, immediately);
    const Controllable* seat = target.CurrentControllable();
    const AbstractAbility* ability = target.dash ? target.dash->Ability() : nullptr;
    const bool hasCooldown = ability && ability->syncData.useCooldown.hasCooldown;
    _background->SetFillAmount(hasCooldown ? ability->CurrentCooldown() : 1);
    Show(!seat || seat->IsActionAvailable(Controllable::ActionName::Dash), hasCooldown || IsActionRestricted,
         hasCooldown);
}

void ContextButton::UpdateState(Character& target, bool immediately) {
    ActionButton::UpdateState(target, immediately);
    Engine::Sprite* icon = _enterControllableSprite;
    bool isHidden = IsActionRestricted || LocalSettings::Instance().IsSpectator;
    if (const Controllable* controllable = target.CurrentControllable()) {
        if (controllable->ContextButtonIcon())
            icon = controllable->ContextButtonIcon();
        isHidden |= IsHiddenInside(*controllable);
    } else {
        isHidden |= _isAlternativeControllableExit || !target.controllable || !target.controllable->sync.canEnter;
    }
    _icon->SetSprite(icon);
    SetActive(!isHidden, false);
}

bool ContextButton::IsHiddenInside(const Controllable& controllable) const {
    if (controllable.HasProperty(Controllable::Property::HideContextButton))
        return true;
    const bool usesAlternative = LocalSettings::Instance().AlternativeCarControls() && !LaunchParams::IsPCVersion &&
                                 GameplayConfig::Instance()->IsControllableDriverSeat(controllable.Type());
    return usesAlternative != _isAlternativeControllableExit;
}

void ControllableAbilityButton::UpdateState(Character& target, bool immediately) {
    ActionButton::UpdateState(target, immediately);
    const Controllable* seat = target.CurrentControllable();
    const bool replacesAbility = seat && !seat->AllowCharacterAbilitiesUsage();
    const float progress = replacesAbility ? seat->GetActionButtonProgress() : 1;
    Engine::Sprite* icon = replacesAbility ? seat->ActionButtonIcon() : nullptr;
    _background->SetFillAmount(progress);
    if (icon) {
        _icon->SetSprite(icon);
        _iconRoot->SetSizeDelta(_machinegunIconWidthAndHeight);
    }
    if (_capacityCounterRoot)
        _capacityCounterRoot->SetActive(false);
    const bool isBusy = progress < 0.99f;
    Show(icon != nullptr, isBusy || IsActionRestricted, isBusy);
}

void ControllableSteerButton::UpdateState(Character& target, bool immediately) {
    ActionButton::UpdateState(target, immediately);
    const Controllable* seat = target.InsideControllable();
    SetActive(seat && LocalSettings::Instance().AlternativeCarControls() &&
                  GameplayConfig::Instance()->IsControllableDriverSeat(seat->Type()),
              false);
}

} // namespace Game::UI
