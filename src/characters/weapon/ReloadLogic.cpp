#include "characters/weapon/ReloadLogic.h"

#include "abilities/AbstractAbility.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <cmath>

namespace Game::CharacterLogic {

namespace Mathf = Engine::Mathf;
using Vexnet::NetworkEnviroment;

REFLECT(ReloadLogic, AbstractLogic, FIELD(_minReloadTime), FIELD(_autoReloadTickDefaultDuration))

namespace {

GameTime After(GameTime start, float seconds) {
    return NetworkEnviroment::TimeManager().ConvertToGameTime(start, seconds);
}

bool BlocksReload(const AbilityLogic* slot) {
    return slot && slot->Ability() && slot->Ability()->BlockReload();
}

float Share(GameTime from, GameTime to, GameTime now) {
    return to == from ? 1 : (now - from) / (to - from);
}

// Where magazines are counted, none comes from nowhere.
bool FillsOnTheBack(const AbstractWeapon* weapon) {
    return weapon && weapon->CanBeAutoReloaded() && weapon->syncData.reloadCount == -1;
}

} // namespace

void ReloadLogic::SyncData::Fields(Vexnet::Wire& wire) {
    if (wire.IsReading())
        *this = {};
    wire.Bool(isReloading);
    if (isReloading) {
        wire.GameTime(reloadStartTime);
        wire.GameTime(reloadEndTime);
    }
    wire.Bool(isAutoReloading);
    if (isAutoReloading) {
        wire.ObjectId(_autoReloadWeaponId);
        wire.GameTime(autoReloadTickStartTime);
        wire.GameTime(autoReloadTickFinishTime);
        wire.Int(autoReloadTickStartAmmo, 0, 255);
        wire.Int(autoReloadTickFinishAmmo, 0, 255);
    }
}

void ReloadLogic::OnRevive() {
    if (!NetworkEnviroment::IsHost())
        return;
    CancelReload();
    sync = {};
}

float ReloadLogic::Progress() const {
    return Mathf::Clamp01(Share(sync.reloadStartTime, sync.reloadEndTime, NetworkEnviroment::Now()));
}

AbstractWeapon* ReloadLogic::AutoReloadWeapon() const {
    return sync.isAutoReloading && sync._autoReloadWeaponId >= 0
               ? NetworkEnviroment::World().GetObject<AbstractWeapon>(sync._autoReloadWeaponId)
               : nullptr;
}

float ReloadLogic::AutoReloadProgress() const {
    const AbstractWeapon* weapon = AutoReloadWeapon();
    if (!weapon)
        return 0;
    const float share = Share(sync.autoReloadTickStartTime, sync.autoReloadTickFinishTime, NetworkEnviroment::Now());
    return Mathf::Clamp01(Mathf::LerpUnclamped(static_cast<float>(sync.autoReloadTickStartAmmo),
                                               static_cast<float>(sync.autoReloadTickFinishAmmo), share) /
                          static_cast<float>(weapon->ClipCapacity()));
}

bool ReloadLogic::IsReloadWanted(const AbstractWeapon& weapon) const {
    const bool isOwn = &weapon == _c->weapon->PrimaryWeapon() || &weapon == _c->weapon->SecondaryWeapon();
    return (isOwn && weapon.syncData.ammoAmount == 0) ||
           (weapon.IsManualShooting() && !weapon.HasFullClip() && _c->weapon->CanAutoReload());
}

void ReloadLogic::ServerUpdate(bool) {
    const AbstractWeapon* weapon = _c->weapon->CurrentFireWeapon();
    if (!weapon)
        FinishReload();
    else if (!sync.isReloading && IsReloadWanted(*weapon) && !BlocksReload(_c->firstAbility) &&
             !BlocksReload(_c->secondAbility))
        StartReload(false);
    else if (sync.isReloading && NetworkEnviroment::Now() >= sync.reloadEndTime)
        FinishReload();
    UpdateAutoReload();
    ShowTimeLeft();
}

void ReloadLogic::ShowTimeLeft() {
    const GameTime left = sync.isReloading ? sync.reloadEndTime - NetworkEnviroment::Now() : GameTime();
    _c->Animator()->SetFloat(_c->animatorLogic->reloadTimeLeft.Id(), left.InSeconds());
}

void ReloadLogic::StartReload(bool manual) {
    AbstractWeapon* weapon = _c->weapon->CurrentFireWeapon();
    const AnimatorLogic& params = *_c->animatorLogic;
    if (!weapon || weapon->HasFullClip() || _reloadWeapon ||
        _c->Animator()->GetBool(params.isChangingWeaponParam.Id()) ||
        (_c->dash && _c->dash->Ability() && _c->dash->Ability()->IsActive()))
        return;
    if (weapon->syncData.reloadCount != -1 && weapon->syncData.reloadCount <= 0) {
        if (weapon == _c->weapon->PrimaryWeapon() &&
            (weapon->IsManualShooting() ? !weapon->HasFullClip() : weapon->syncData.ammoAmount == 0))
            _c->weapon->SetShouldChangeWeapon(true);
        return;
    }
    _reloadWeapon = weapon;
    sync.isReloading = true;
    sync.reloadStartTime = NetworkEnviroment::Now();
    sync.reloadEndTime =
        After(sync.reloadStartTime, std::max(weapon->GetActualReloadTime(manual, false), _minReloadTime));
    if (weapon->ShouldReloadAnimationBeIgnored() || _c->CurrentControllable())
        return;
    _c->Animator()->SetBool(params.isReloadingParam.Id(), true);
    if (_c->TriggerAnimator())
        _c->TriggerAnimator()->SetTrigger(params.reloadTriggerParam.Name());
}

void ReloadLogic::FinishReload() {
    if (_reloadWeapon && sync.isReloading && NetworkEnviroment::Now() >= sync.reloadEndTime) {
        _reloadWeapon->syncData.ammoAmount = _reloadWeapon->ClipCapacity();
        if (_reloadWeapon->syncData.reloadCount != -1)
            --_reloadWeapon->syncData.reloadCount;
    }
    if (std::exchange(_reloadWeapon, nullptr))
        _c->Animator()->SetBool(_c->animatorLogic->isReloadingParam.Id(), false);
    sync.isReloading = false;
}

void ReloadLogic::CancelReload() {
    if (!_reloadWeapon || !sync.isReloading)
        return;
    _reloadWeapon = nullptr;
    sync.isReloading = false;
    _c->Animator()->SetBool(_c->animatorLogic->isReloadingParam.Id(), false);
}

void ReloadLogic::UpdateAutoReload() {
    AbstractWeapon* inactive = _c->weapon->InactiveWeapon();
    const AbstractWeapon* current = AutoReloadWeapon();
    if (current != inactive || !FillsOnTheBack(current))
        RestartAutoReload(FillsOnTheBack(inactive) ? inactive : nullptr);
    if (sync.isAutoReloading)
        ApplyAutoReload(*inactive);
}

void ReloadLogic::RestartAutoReload(AbstractWeapon* weapon) {
    sync.isAutoReloading = weapon && !weapon->HasFullClip();
    if (!sync.isAutoReloading)
        return;
    const bool isManual = weapon->IsManualShooting();
    const float duration =
        std::max(weapon->GetActualReloadTime(false, !isManual) / weapon->AutoReloadProgressSpeed(), _minReloadTime);
    const auto capacity = static_cast<float>(weapon->ClipCapacity());
    _autoReloadTickDuration = duration;
    _autoReloadTickAmmoGain = weapon->ClipCapacity();
    if (!isManual) {
        const int gain = static_cast<int>(std::floor(_autoReloadTickDefaultDuration * capacity / duration));
        _autoReloadTickAmmoGain = std::max(1, gain);
        _autoReloadTickDuration = gain < 1 ? duration / capacity : _autoReloadTickDefaultDuration;
    }
    sync._autoReloadWeaponId = weapon->NetworkIdentity()->objectId;
    BeginTick(*weapon, NetworkEnviroment::Now());
}

void ReloadLogic::BeginTick(const AbstractWeapon& weapon, GameTime startTime) {
    sync.autoReloadTickStartTime = startTime;
    sync.autoReloadTickFinishTime = After(startTime, _autoReloadTickDuration);
    sync.autoReloadTickStartAmmo = weapon.syncData.ammoAmount;
    sync.autoReloadTickFinishAmmo =
        std::min(weapon.syncData.ammoAmount + _autoReloadTickAmmoGain, weapon.ClipCapacity());
}

void ReloadLogic::ApplyAutoReload(AbstractWeapon& weapon) {
    int& ammo = weapon.syncData.ammoAmount;
    if (ammo != sync.autoReloadTickStartAmmo) {
        sync.autoReloadTickStartAmmo = ammo;
        sync.autoReloadTickFinishAmmo = std::min(ammo + _autoReloadTickAmmoGain, weapon.ClipCapacity());
    }
    if (NetworkEnviroment::Now() < sync.autoReloadTickFinishTime)
        return;
    ammo = std::min(ammo + _autoReloadTickAmmoGain, weapon.ClipCapacity());
    if (weapon.HasFullClip())
        sync.isAutoReloading = false;
    else
        BeginTick(weapon, sync.autoReloadTickFinishTime);
}

} // namespace Game::CharacterLogic
