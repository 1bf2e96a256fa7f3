// How the weapon in hand is raised, aimed and fired.
#include "characters/weapon/WeaponLogic.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/InputLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "content/buffs/BuffData.h"
#include "core/util/AngleUtils.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <cmath>

namespace Game::CharacterLogic {

namespace Mathf = Engine::Mathf;
using Engine::Time;
using Vexnet::NetworkEnviroment;

float WeaponLogic::WaitTime(const AimWeaponSettings& settings) const {
    return (settings.AimedWaitTime() + _c->aim->GetAimTimeAdd(*_currentFireWeapon)) *
           _currentFireWeapon->Modificators().values.AimedWaitTimeMult;
}

void WeaponLogic::UpdateFireSettingsPower() {
    AimLogic::SyncData& aim = _c->aim->sync;
    if (!_currentFireWeapon) {
        aim.fireSettingsPower = 0;
        return;
    }
    const AimWeaponSettings* settings = _currentFireWeaponSettings->aimSettings;
    bool isAimed = false;
    if (!_currentFireWeapon->IsManualShooting())
        isAimed = aim.aimProgress > 0.95f && settings && aim.aimedTime >= WaitTime(*settings);
    else if (_currentFireWeapon->FireMode() == AbstractWeapon::FireModeType::OnButtonHold)
        isAimed = aim.aimProgress > 0.05f && settings;
    else
        isAimed = !_manual.isInManualAimMode && _manual.manualShotsCount > 0;
    aim.fireSettingsPower += isAimed ? Time::FixedDeltaTime() / _currentFireWeapon->FireMultSettingsEnableTime()
                                     : -Time::FixedDeltaTime() / _currentFireWeapon->FireMultSettingsDisableTime();
    aim.fireSettingsPower = Mathf::Clamp01(aim.fireSettingsPower);
}

void WeaponLogic::FindTarget(const AimWeaponSettings* settings, bool fullUpdate) {
    AimLogic& aim = *_c->aim;
    if (fullUpdate) {
        aim.ClearAimTarget();
        const bool isSought = settings && _currentFireWeapon->IsAutomaticAimEnabled() &&
                              (!_manual.isCurrentWeaponManual ||
                               ((_manual.isInManualAimMode || _manual.manualShotsCount > 0) && aim.sync.aimedTime > 0));
        if (isSought) {
            aim.UpdateAimTarget(*settings->viewCone, *_currentFireWeapon, settings->ignoreRaycast);
            if (!aim.sync.aimTarget && settings->hasSecondViewCone)
                aim.UpdateAimTarget(*settings->secondViewCone, *_currentFireWeapon, settings->ignoreRaycast);
        }
    }
    if (aim.sync.aimTarget)
        aim.FollowTarget();
    else if (_manual.isInManualAimMode && _currentFireWeapon)
        aim.SetAimTarget(aim.GetManualAimTarget(*_currentFireWeapon));
}

bool WeaponLogic::CanFireAtAll() const {
    return _currentFireWeapon && _c->Animator()->GetBool(_c->animatorLogic->canUseWeaponParam.Id()) &&
           (_currentFireWeapon->ShouldReloadAnimationBeIgnored() ||
            (_currentFireWeapon->syncData.ammoAmount != 0 && !_c->reload->sync.isReloading));
}

void WeaponLogic::LowerWeapon() {
    Engine::Animator& animator = *_c->Animator();
    const AnimatorLogic& params = *_c->animatorLogic;
    const bool keepsPose = animator.GetBool(params.canUseWeaponParam.Id()) && _manual.isCurrentWeaponManual &&
                           (!_c->reload->sync.isReloading || _c->reload->Progress() <= 0.01f);
    if (!keepsPose) {
        animator.SetFloat(params.aimingParam.Id(), _currentFireWeapon ? 0.0f : -1.0f);
        animator.SetFloat(params.horizontalAimParam.Id(), 0);
        animator.SetFloat(params.verticalAimParam.Id(), 0);
        if (_currentFireWeapon)
            _currentFireWeapon->syncData.manualFireForce = 0;
        _manual.manualShotsCount = 0;
    }
    _c->aim->sync.aimedTime = 0;
}

WeaponLogic::AimState WeaponLogic::RaiseWeapon(const AimWeaponSettings& settings) {
    Engine::Animator& animator = *_c->Animator();
    const AnimatorLogic& params = *_c->animatorLogic;
    AimLogic& aim = *_c->aim;
    const bool hasTarget = static_cast<bool>(aim.sync.aimTarget);
    const bool keepsFiring = _cantStopFireTime > 0;
    const bool shootsAhead = settings.shootWithoutTargetTime > 0;
    _withoutTargetTime =
        !hasTarget && (aim.IsAiminig() || shootsAhead) ? _withoutTargetTime + Time::FixedDeltaTime() : 0;
    const bool isAiming = hasTarget || keepsFiring ||
                          (_withoutTargetTime <= settings.aimDisableDelay && aim.sync.aimedTime != 0) ||
                          (_manual.isCurrentWeaponManual && _manual.isInManualAimMode);
    const Controllable* seat = _c->CurrentControllable();
    const bool aimsFromSeat = seat && seat->CanUseWeapon();

    float raised = Param(params.aimingParam.Id());
    float horizontal = 0, vertical = 0;
    bool isAimed = false;
    const float speed = _currentFireWeapon->Modificators().values.AimTimeMult;
    if (isAiming || aimsFromSeat || (shootsAhead && (!_manual.isCurrentWeaponManual || _manual.isInManualAimMode))) {
        raised = std::min(1.0f, raised + Time::FixedDeltaTime() / (settings.aimEnableTime * speed));
        if (hasTarget || keepsFiring) {
            const Engine::Vector3 point = aim.GetAimOrigin()->InverseTransformPoint(aim.AimTarget());
            horizontal = Utils::AngleUtils::Normalize180(std::atan2(point.x, point.z) * Mathf::RadToDeg);
            vertical =
                Utils::AngleUtils::Normalize180(std::atan2(point.y, std::hypot(point.x, point.z)) * Mathf::RadToDeg);
        }
        aim.sync.aimedTime = raised == 1 && isAiming ? aim.sync.aimedTime + Time::FixedDeltaTime() : 0;
        isAimed = (hasTarget || keepsFiring) && aim.sync.aimedTime >= WaitTime(settings);
    } else {
        if (!_manual.isCurrentWeaponManual || (_weaponLockTime <= 0 && _manual.manualShotsCount == 0))
            raised = std::max(0.0f, raised - Time::FixedDeltaTime() / (settings.aimDisableTime * speed));
        aim.sync.aimedTime = 0;
    }
    if (!hasTarget && aimsFromSeat)
        horizontal = Utils::AngleUtils::Normalize180(_c->input->Direction() - seat->GetTransform().Rotation().Yaw());
    animator.SetFloat(params.aimingParam.Id(), raised);
    if (_manual.isCurrentWeaponManual && raised == 1)
        vertical += _currentFireWeapon->ManualVerticalAimAngle();

    const auto turn = [&](const Utils::AnimatorParameter& param, float angle, float angularSpeed) {
        const float turned = Mathf::MoveTowards(Param(param.Id()), angle, angularSpeed * Time::FixedDeltaTime());
        animator.SetFloat(param.Id(), turned);
        return std::abs(angle - turned);
    };
    const float horizontalLeft = turn(params.horizontalAimParam, horizontal, settings.horizontalAim.angularSpeed);
    const float verticalLeft = turn(params.verticalAimParam, vertical, settings.verticalAim.angularSpeed);
    const bool isLinedUp =
        horizontalLeft <= settings.horizontalAim.shootThreshold && verticalLeft <= settings.verticalAim.shootThreshold;
    const float range = _currentFireWeapon->Modificators().FireRangeMult(_c);
    const bool isInRange =
        !hasTarget || settings.viewCone->IsInside(aim.AimTarget(), 1, 1, range) ||
        (settings.hasSecondViewCone && settings.secondViewCone->IsInside(aim.AimTarget(), 1, 1, range));
    if (hasTarget)
        aim.sync.aimProgress = raised;
    return {isAimed && raised == 1 && isLinedUp && isInRange, hasTarget};
}

void WeaponLogic::UpdateManualShots(const AimWeaponSettings* settings, bool& isFireWanted) {
    using Mode = AbstractWeapon::FireModeType;
    AimLogic::SyncData& aim = _c->aim->sync;
    const float raised = Param(_c->animatorLogic->aimingParam.Id());
    const Mode mode = _currentFireWeapon->FireMode();
    if (!_manual.isInManualAimMode) {
        if (mode == Mode::OnButtonRelease && raised < 0.01f)
            _currentFireWeapon->syncData.manualFireForce = 0;
        return;
    }
    aim.aimProgress = raised;
    const float wait = settings ? WaitTime(*settings) : 0;
    if (mode == Mode::OnButtonHold && aim.aimedTime >= wait) {
        _manual.manualShotsCount = _currentFireWeapon->GetManualShotsCount(1);
        _manual.isInManualAimMode = false;
        isFireWanted = true;
    } else if (mode == Mode::OnButtonRelease) {
        const float force = wait > 0 ? Mathf::Clamp01(aim.aimedTime / wait) : 1;
        if (aim.aimProgress >= 1)
            _currentFireWeapon->syncData.manualFireForce = force;
        _manual.manualShotsCount = aim.aimProgress >= 1 ? _currentFireWeapon->GetManualShotsCount(force) : 0;
    }
}

void WeaponLogic::UpdateWeaponLogic(bool fullUpdate) {
    AimLogic& aim = *_c->aim;
    aim.sync.aimProgress = 0;
    if (_c->animatorLogic->allwaysIdle) {
        if (fullUpdate)
            aim.ClearAimTarget();
        return;
    }
    _cantStopFireTime = std::max(0.0f, _cantStopFireTime - Time::FixedDeltaTime());
    // A burst that can't be stopped goes on at its last aim.
    const bool isBlocked = _c->animatorLogic->InRangeAttackPose() ||
                           (_c->buffLogic && _c->buffLogic->HasRestriciton(BuffData::Restrictions::UseWeapons));
    if (isBlocked && _cantStopFireTime == 0) {
        if (_currentFireWeapon)
            _currentFireWeapon->syncData.manualFireForce = 0;
        _c->Animator()->SetFloat(_c->animatorLogic->aimingParam.Id(), _currentFireWeapon ? 0.0f : -1.0f);
        _manual.Drop();
        return;
    }
    _manual.isCurrentWeaponManual = _currentFireWeapon && _currentFireWeapon->IsManualShooting();
    if (!_manual.isCurrentWeaponManual)
        _manual.Drop();
    const AimWeaponSettings* settings = _currentFireWeaponSettings ? _currentFireWeaponSettings->aimSettings : nullptr;
    if (isBlocked)
        aim.ClearAimTarget();
    else
        FindTarget(settings, fullUpdate);
    if (!CanFireAtAll()) {
        LowerWeapon();
        return;
    }

    AimState state;
    bool isFireWanted = true;
    if (settings) {
        state = RaiseWeapon(*settings);
        isFireWanted = state.isSettled;
    } else if (!_manual.isCurrentWeaponManual || (!_manual.isInManualAimMode && _weaponLockTime <= 0)) {
        _c->Animator()->SetFloat(_c->animatorLogic->aimingParam.Id(), 0);
    }
    if (_manual.isCurrentWeaponManual)
        UpdateManualShots(settings, isFireWanted);
    if (settings && settings->shootWithoutTargetTime > 0 && !state.hasTarget)
        isFireWanted |= _withoutTargetTime > settings->shootWithoutTargetTime;

    if (_currentFireWeapon == _forced.Current() && _forced.EndIfSpent())
        return;
    if (isFireWanted && _manual.AreReleased() && _currentFireWeapon != _forced.Spent() &&
        (_isCurrentWeaponMelee ? _canMeleeWeaponAttack : _currentFireWeapon->CanAttack(_c)))
        Fire(settings, state.hasTarget);
}

void WeaponLogic::Fire(const AimWeaponSettings* settings, bool hasTarget) {
    Engine::Animator& animator = *_c->Animator();
    const AnimatorLogic& params = *_c->animatorLogic;
    _canMeleeWeaponAttack = false;
    UpdateWeaponTransform(_currentFireWeapon);
    _c->aim->Aim(_currentFireWeapon);
    _manual.manualShotsCount = std::max(0, _manual.manualShotsCount - 1);
    _currentFireWeapon->Attack(_c, NetworkEnviroment::Now());
    if (settings)
        animator.SetFloat(params.aimingParam.Id(), 1);
    if (!_currentFireWeapon->ShouldIgnoreFireAnimation())
        animator.SetTrigger(params.fireParam.Id());
    _weaponLockTime = _currentFireWeaponSettings->FireLockTime();
    if (_weaponLockTime > 0)
        animator.SetBool(params.canChangeWeaponParam.Id(), false);
    if (_currentFireWeapon == _forced.Current())
        _forced.CountShot();
    if (hasTarget)
        _cantStopFireTime = _currentFireWeapon->CantStopFireTime();
    _c->reload->FinishReload();
}

void WeaponLogic::HandleWeaponShotTrigger(AbstractWeapon* weapon, const Vexnet::AbstractTriggerMessage& message) {
    if (!weapon)
        return;
    UpdateWeaponTransform(weapon);
    _c->aim->Aim(weapon);
    if (!_c->animatorLogic->InRangeAttackPose()) { // a boss fires what its hands don't hold
        _c->Animator()->SetInteger(_c->animatorLogic->currentWeaponTypeParam.Id(), weapon->Type().Value());
        if (!weapon->ShouldIgnoreFireAnimation())
            _c->Animator()->SetTrigger(_c->animatorLogic->fireParam.Id());
    }
    weapon->Attack(_c, GameTime::Milliseconds(message.time));
}

} // namespace Game::CharacterLogic
