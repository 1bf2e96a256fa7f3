#include "characters/weapon/WeaponLogic.h"

#include "analytics/PresetData.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/InputLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/MovementLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "core/util/AngleUtils.h"
#include "engine/graphics/Display.h"
#include "engine/physics/SeenMovement.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/WeaponGeometry.h"

#include <algorithm>
#include <cmath>

namespace Game::CharacterLogic {

using Engine::Time;
using Vexnet::NetworkEnviroment;

REFLECT(WeaponLogic, AbstractLogic, FIELD(_rightArmWeaponRoot), FIELD(_shieldAttachmentRoot), FIELD(_weaponSpineBones))

namespace {

void ShowModel(AbstractWeapon* weapon, bool isShown) {
    if (weapon && weapon->IsActiveSelf() != isShown)
        weapon->SetObjectActive(isShown);
}

} // namespace

void WeaponLogic::SyncData::Fields(Vexnet::Wire& wire) {
    const auto weapon = [&](AbstractWeapon*& value) {
        bool isThere = value != nullptr;
        wire.Bool(isThere);
        if (!isThere) {
            value = nullptr;
            return;
        }
        int id = wire.IsWriting() ? value->NetworkIdentity()->objectId : 0;
        wire.ObjectId(id);
        if (wire.IsReading())
            value = NetworkEnviroment::World().GetObject<AbstractWeapon>(id);
    };
    weapon(currentMainWeapon);
    weapon(primaryWeapon);
    weapon(secondaryWeapon);
    wire.Bool(isSecondaryWeaponSelected);
    wire.Bool(isMainWeaponSpined);
}

float WeaponLogic::Param(int id) const {
    return _c->Animator()->GetFloat(id);
}

AbstractWeapon* WeaponLogic::GetWeapon(Slot slot) const {
    return slot == Slot::Primary ? _primaryWeapon : slot == Slot::Secondary ? _secondaryWeapon : nullptr;
}

AbstractWeapon* WeaponLogic::SpinedWeapon() const {
    return sync.isMainWeaponSpined ? _primaryWeapon : _bothWeaponsArePrimary ? _secondaryWeapon : nullptr;
}

bool WeaponLogic::IsPrimaryWeaponActive() const {
    return !sync.isSecondaryWeaponSelected && _primaryWeapon &&
           (!_forced.Current() || _forced.Current() == _primaryWeapon);
}

bool WeaponLogic::IsSecondaryWeaponActive() const {
    return sync.isSecondaryWeaponSelected && _secondaryWeapon &&
           (!_forced.Current() || _forced.Current() == _secondaryWeapon);
}

bool WeaponLogic::CanAutoReload() const {
    return !_manual.isCurrentWeaponManual ||
           (_weaponLockTime <= 0 && _manual.manualShotsCount == 0 && !MustUseWeapon());
}

bool WeaponLogic::CanSwitchWeapons() const {
    const Engine::Animator& animator = *_c->Animator();
    return _primaryWeapon && _secondaryWeapon && _c->Health()->IsCapable() &&
           !(_c->fallLogic && _c->fallLogic->IsFell()) && !_c->CurrentControllable() &&
           !(_c->buffLogic && _c->buffLogic->HasRestriciton(BuffData::Restrictions::SwitchWeapons)) &&
           animator.GetBool(_c->animatorLogic->canChangeWeaponParam.Id()) &&
           animator.GetBool(_c->animatorLogic->canUseWeaponParam.Id());
}

bool WeaponLogic::IsChangingWeapon() const {
    return _shouldChangeWeapon || _c->Animator()->GetBool(_c->animatorLogic->isChangingWeaponParam.Id());
}

void WeaponLogic::SwitchTo(bool secondary, bool playSwitchAnimation) {
    if (sync.isSecondaryWeaponSelected == secondary || _forced.Current() ||
        (playSwitchAnimation && !CanSwitchWeapons()))
        return;
    _shouldChangeWeapon = true;
    _playSwitchAnimation = playSwitchAnimation;
}

void WeaponLogic::SetMustUseWeapon(AbstractWeapon* weapon, bool resetAfterUsage, int shotsCount, bool useSwitchAnim) {
    _forced.Set(weapon, resetAfterUsage, shotsCount, useSwitchAnim);
}

void WeaponLogic::FinishWeaponLock(const AbstractWeapon* weapon) {
    if (_weaponLockTime <= 0 || weapon != _currentFireWeapon)
        return;
    _weaponLockTime = 0;
    _c->Animator()->SetBool(_c->animatorLogic->canChangeWeaponParam.Id(), true);
}

void WeaponLogic::SetCanUseWeapon(bool enter) {
    _canUseWeaponCounter = std::max(0, _canUseWeaponCounter + (enter ? 1 : -1));
    _c->Animator()->SetBool(_c->animatorLogic->canUseWeaponParam.Id(), _canUseWeaponCounter == 0);
}

void WeaponLogic::ToggleManualAimMode(bool state) {
    if (!state) {
        _manual.isInManualAimMode = false;
        return;
    }
    const AbstractWeapon* active = ActiveWeapon();
    if (_manual.manualShotsCount == 0 && active && active->CanEnterManualAimMode() && !_forced.Current())
        _manual.isInManualAimMode = true;
}

void WeaponLogic::PickUpWeapon(AbstractWeapon* weapon, bool isPrimary) {
    AbstractWeapon*& slot = isPrimary ? _primaryWeapon : _secondaryWeapon;
    ShowModel(slot, false);
    weapon->ApplyModificatorsOnLoot(_c->modificators);
    weapon->ResetAmmo(_c);
    const bool isFirst = isPrimary && !slot;
    slot = weapon;
    if (NetworkEnviroment::IsHost()) {
        (isPrimary ? sync.primaryWeapon : sync.secondaryWeapon) = weapon;
        _shouldChangeWeapon |= isFirst;
    } else if (_c->battleLogic->isLocal) {
        Utils::Analitycs::PresetData::TrackWeaponPickup(isPrimary, weapon->Id);
    }
    for (AbstractWeapon* owned : {weapon, weapon->MeleeWeapon})
        if (owned)
            owned->ApplyOwner(_c, false);
}

void WeaponLogic::SetWeapondDisplay(bool isPrimaryWeaponSpined, bool isSecondaryWeaponVisible) {
    SetMainWeaponSpined(isPrimaryWeaponSpined);
    SetSecondaryWeaponEnabled(isSecondaryWeaponVisible);
}

void WeaponLogic::SetMainWeaponSpined(bool value) {
    if (!_c->IsClientBehaviour())
        sync.isMainWeaponSpined = value;
}

void WeaponLogic::SetSecondaryWeaponEnabled(bool value) {
    if (!_c->IsClientBehaviour() && !(_forced.Current() && _currentFireWeapon == _forced.Current()))
        _isSecondaryWeaponEnabled = value;
}

void WeaponLogic::UpdateWeaponTransform(AbstractWeapon* weapon) {
    if (!weapon || !weapon->IsActiveInHierarchy())
        return;
    const Engine::Transform* place = _rightArmWeaponRoot;
    if (weapon == SpinedWeapon() && !_weaponSpineBones.empty()) {
        const auto bone = static_cast<std::size_t>(weapon->SpineBoneIndex());
        place = _weaponSpineBones[std::min(bone, _weaponSpineBones.size() - 1)];
    }
    if (!place)
        return;
    weapon->GetTransform().SetPositionAndRotation(place->Position(), place->Rotation());
    Engine::SeenMovement::Current().Carry(weapon->GetTransform(), *place);
    if (WeaponGeometry* model = Engine::Display::Current().isWatched ? weapon->Geometry() : nullptr)
        model->Place(*weapon, {}, place == _rightArmWeaponRoot ? HeldTilt() : Engine::Quaternion());
}

Engine::Quaternion WeaponLogic::HeldTilt() const {
    const AnimatorLogic& params = *_c->animatorLogic;
    const float raised = std::max(0.0f, Param(params.aimingParam.Id()));
    return Engine::Quaternion::Euler(-raised * Param(params.verticalAimParam.Id()),
                                     raised * Param(params.horizontalAimParam.Id()), 0);
}

void WeaponLogic::OnStart(int& freeNetworkId) {
    const CharacterSpawnData& data = _c->battleLogic->spawnData;
    const auto spawn = [&](const CharacterSpawnData::Weapon& weapon) {
        return AbstractWeapon::Spawn({.owner = _c, .spawningIdentity = _c->NetworkIdentity(), .weapon = weapon},
                                     freeNetworkId);
    };
    _primaryWeapon = sync.primaryWeapon = spawn(data.primaryWeapon);
    _secondaryWeapon = sync.secondaryWeapon = spawn(data.secondaryWeapon);
    ShowModel(_secondaryWeapon, false);
    _isSecondaryWeaponEnabled = sync.isSecondaryWeaponSelected = sync.isMainWeaponSpined = !_primaryWeapon;
    _bothWeaponsArePrimary = _primaryWeapon && _secondaryWeapon && _primaryWeapon->WeaponData->IsPrimary() &&
                             _secondaryWeapon->WeaponData->IsPrimary();
    if (!_c->IsClientBehaviour())
        SwitchIfForced();
}

void WeaponLogic::SwitchIfForced() {
    if (!sync.isSecondaryWeaponSelected && _secondaryWeapon && _secondaryWeapon->ForceUseOnRevive())
        _shouldChangeWeapon = true;
}

void WeaponLogic::OnRevive() {
    if (!NetworkEnviroment::IsHost())
        return;
    sync = {.primaryWeapon = _primaryWeapon, .secondaryWeapon = _secondaryWeapon};
    _isSecondaryWeaponEnabled = sync.isSecondaryWeaponSelected = sync.isMainWeaponSpined = !_primaryWeapon;
    SetMustUseWeapon(nullptr, false, 0, false);
    _forced.ForgetSpent();
    _manual.Drop();
    _manual.isCurrentWeaponManual = false;
    _currentFireWeapon = nullptr;
    _currentFireWeaponSettings = _currentMainWeaponSettings = _selectedWeaponSettings = nullptr;
    _weaponLockTime = _withoutTargetTime = _cantStopFireTime = 0;
    _canUseWeaponCounter = 0;
    Engine::Animator& animator = *_c->Animator();
    animator.SetBool(_c->animatorLogic->canUseWeaponParam.Id(), true);
    animator.SetBool(_c->animatorLogic->canChangeWeaponParam.Id(), true);
    for (AbstractWeapon* weapon : {_secondaryWeapon, _primaryWeapon})
        if (weapon)
            weapon->ResetAmmo(_c);
    SwitchIfForced();
}

void WeaponLogic::SetActive(bool isActive) {
    if (!isActive) {
        ShowModel(_secondaryWeapon, false);
        _isSecondaryWeaponEnabled = false;
    }
    ShowModel(_primaryWeapon, isActive);
    _canMeleeWeaponAttack = false;
}

void WeaponLogic::ServerUpdate(bool fullUpdate) {
    SwitchByMovement();
    UpdateWeapon(fullUpdate);
    UpdateWeaponBlendSettings();
    UpdateWeaponLogic(fullUpdate);
    UpdateWeaponEnabled();
}

void WeaponLogic::SwitchByMovement() {
    if (!_primaryWeapon || _primaryWeapon->CanBeUsedDuringMovement())
        return;
    const PlayerInput& input = _c->input->input;
    if (std::abs(input.speed) > 0.01f || std::abs(input.strafe) > 0.01f)
        SwitchToSecondary(true);
    else
        SwitchToPrimary(true);
}

void WeaponLogic::UpdateWeapon(bool fullUpdate) {
    Engine::Animator& animator = *_c->Animator();
    const AnimatorLogic& params = *_c->animatorLogic;
    if (!params.allwaysIdle || !sync.currentMainWeapon) {
        if (_weaponLockTime > 0 && (_weaponLockTime -= Time::FixedDeltaTime()) <= 0)
            animator.SetBool(params.canChangeWeaponParam.Id(), true);
        if (animator.GetBool(params.canChangeWeaponParam.Id()))
            ChooseWeapons(fullUpdate);
        animator.SetInteger(params.currentWeaponTypeParam.Id(),
                            _currentFireWeapon ? _currentFireWeapon->Type().Value() : 0);
        UpdateFireSettingsPower();
    }
    const Controllable* seat = _c->CurrentControllable();
    if (!seat || !seat->HasProperty(Controllable::Property::SavesWeaponChange))
        _shouldChangeWeapon = false;
}

void WeaponLogic::ChooseWeapons(bool fullUpdate) {
    AbstractWeapon* previous = _currentFireWeapon;
    sync.currentMainWeapon = _currentFireWeapon = nullptr;
    _currentFireWeaponSettings = _currentMainWeaponSettings = _selectedWeaponSettings = nullptr;
    _isCurrentWeaponMelee = false;
    // Getting in or out takes both hands.
    if (_c->CurrentControllable() && !_c->InsideControllable()) {
        if (previous)
            OnFireWeaponChanged(previous);
        return;
    }

    _shouldChangeWeapon &= InactiveWeapon() != nullptr; // nobody puts his only weapon away
    AbstractWeapon* selected = _shouldChangeWeapon ? InactiveWeapon() : ActiveWeapon();
    if (AbstractWeaponSettings* settings = selected ? selected->GetSettings(_c) : nullptr) {
        sync.currentMainWeapon = _currentFireWeapon = selected;
        _currentMainWeaponSettings = _currentFireWeaponSettings = _selectedWeaponSettings = settings;
    }
    if (AbstractWeaponSettings* settings = _forced.Current() ? _forced.Current()->GetSettings(_c) : nullptr) {
        _currentFireWeapon = _forced.Current();
        _currentFireWeaponSettings = settings;
        if (_forced.Current()->IsMainWeapon()) {
            sync.currentMainWeapon = _forced.Current();
            _currentMainWeaponSettings = settings;
        }
    }
    ChooseMeleeWeapon(fullUpdate);
    if (_currentFireWeapon != previous)
        OnFireWeaponChanged(previous);
    if (_currentFireWeapon && !_isCurrentWeaponMelee)
        _currentFireWeapon->UpdateViewCones(*_c, *_currentFireWeaponSettings);
}

void WeaponLogic::ChooseMeleeWeapon(bool fullUpdate) {
    AbstractWeapon* melee = nullptr;
    if (_currentFireWeapon && _currentFireWeapon->MeleeWeapon) {
        const bool isAimedByHand =
            _currentFireWeapon->IsManualShooting() && (_manual.isInManualAimMode || _c->aim->sync.aimProgress >= 0.5f);
        melee = isAimedByHand ? nullptr : _currentFireWeapon->MeleeWeapon;
    } else if (_currentFireWeapon && _currentFireWeapon->CanUseAsMeleeWeapon()) {
        melee = _currentFireWeapon;
        _isCurrentWeaponMelee = true;
    }
    if (!fullUpdate && !_canMeleeWeaponAttack)
        return;
    AbstractWeaponSettings* settings = melee ? melee->GetSettings(_c) : nullptr;
    if (!settings || !_c->Animator()->GetBool(_c->animatorLogic->canUseWeaponParam.Id())) {
        _canMeleeWeaponAttack = false;
        return;
    }
    if (fullUpdate) {
        melee->UpdateViewCones(*_c, *settings);
        _canMeleeWeaponAttack = melee->CanAttack(_c);
    }
    if (!_canMeleeWeaponAttack)
        return;
    _currentFireWeapon = melee;
    _currentFireWeaponSettings = settings;
    _isCurrentWeaponMelee = true;
}

void WeaponLogic::OnFireWeaponChanged(AbstractWeapon* previous) {
    Engine::Animator& animator = *_c->Animator();
    const AnimatorLogic& params = *_c->animatorLogic;
    for (const auto* param : {&params.aimingParam, &params.horizontalAimParam, &params.verticalAimParam})
        animator.SetFloat(param->Id(), 0);
    _c->aim->OverrideAimLayer(_currentFireWeapon ? _currentFireWeapon->AimLayerMask() : 0);
    if (previous) {
        _c->movement->sync.runPower = 1;
        _c->movement->sync.stayPower = _c->movement->sync.crouchPower = 0;
        previous->syncData.manualFireForce = 0;
    }
    bool isForMustUseWeapon = false;
    if (_forced.TakeChange()) {
        isForMustUseWeapon = previous != ActiveWeapon() || _currentFireWeapon == _forced.Current();
        _shouldChangeWeapon |= isForMustUseWeapon;
    }
    _c->reload->FinishReload();
    if (_shouldChangeWeapon) {
        if (!isForMustUseWeapon)
            sync.isSecondaryWeaponSelected = !sync.isSecondaryWeaponSelected;
        if (_playSwitchAnimation && _c->TriggerAnimator()) {
            _c->TriggerAnimator()->SetTrigger(params.changeWeaponParam.Name());
            animator.SetFloat(params.weaponChangeSpeedMultiplier.Id(),
                              _c->modificators ? _c->modificators->weaponChangeSpeedMult : 1);
            animator.SetBool(params.isChangingWeaponParam.Id(), true);
        } else {
            ShowSelectedWeapon();
            _playSwitchAnimation = true;
        }
    }
    _forced.ForgetSpent();
    _withoutTargetTime = _cantStopFireTime = 0;
}

void WeaponLogic::UpdateWeaponBlendSettings() {
    if (_c->animatorLogic->allwaysIdle || _c->Team() == TeamId::ZOMBIE)
        return;
    constexpr int toolWeaponType = 11; // the one weapon of an ability that is carried like the others
    const AbstractWeapon* weapon = ActiveWeapon();
    if (_currentFireWeapon && _currentFireWeapon != _primaryWeapon && _currentFireWeapon != _secondaryWeapon) {
        weapon = _currentFireWeapon;
        if (weapon->Type().Value() != toolWeaponType)
            return;
    }
    MovementLogic::SyncData& pose = _c->movement->sync;
    const PlayerInput& input = _c->input->input;
    const bool isStanding = std::abs(input.speed) <= 0.01f && std::abs(input.strafe) <= 0.01f;
    float *target = &pose.runPower, *first = &pose.stayPower, *second = &pose.crouchPower;
    if (pose.isCrouching)
        std::swap(target, second);
    else if (isStanding)
        std::swap(target, first);
    float time = 1;
    if (weapon) {
        const WeaponModificators::Values& mults = weapon->Modificators().values;
        time = pose.isCrouching ? weapon->CrouchSettingsdEnableTime() * mults.CrouchSettingsEnableTimeMult
               : isStanding     ? weapon->StaySettingsEnableTime() * mults.StaySettingsEnableTimeMult
                                : weapon->RunSettingsEnableTime() * mults.RunSettingsEnableTimeMult;
    }
    const float step = time > 0 ? std::min(Time::FixedDeltaTime() / time, 1 - *target) : 1 - *target;
    const float others = *first + *second;
    if (others > 0.01f) {
        *first -= step * *first / others;
        *second -= step * *second / others;
    }
    *target += step;
}

void WeaponLogic::UpdateWeaponEnabled() {
    const Controllable* seat = _c->CurrentControllable();
    const bool mayShow = !_c->Health()->IsDead && !(_c->fallLogic && _c->fallLogic->IsFell()) &&
                         (!seat || seat->CanUseWeapon() || seat->HasProperty(Controllable::Property::ShowWeaponAssets));
    const bool isOwnInHand = sync.currentMainWeapon &&
                             (sync.currentMainWeapon == _primaryWeapon || sync.currentMainWeapon == _secondaryWeapon);
    const AbstractWeapon* spined = SpinedWeapon();
    ShowModel(_primaryWeapon, mayShow && (spined == _primaryWeapon ||
                                          (isOwnInHand && (!_bothWeaponsArePrimary || !_isSecondaryWeaponEnabled))));
    ShowModel(_secondaryWeapon, mayShow && (spined == _secondaryWeapon || (isOwnInHand && _isSecondaryWeaponEnabled)));
}

void WeaponLogic::ClientUpdate() {
    UpdateWeaponTransform(_primaryWeapon);
    if (sync.isSecondaryWeaponSelected || _bothWeaponsArePrimary)
        UpdateWeaponTransform(_secondaryWeapon);
}

void WeaponLogic::OnAnimationEvent(const Engine::AnimationEvent& event) {
    if (event.functionName == "OnMainWeaponSpine")
        SetMainWeaponSpined(sync.isSecondaryWeaponSelected);
    else if (event.functionName == "OnReserveWeaponSetActive")
        SetSecondaryWeaponEnabled(sync.isSecondaryWeaponSelected);
}

} // namespace Game::CharacterLogic
