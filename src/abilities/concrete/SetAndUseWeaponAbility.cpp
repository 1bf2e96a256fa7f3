/*
 * Lends the owner a second weapon for a limited time, as one coroutine started by Use: Mount hands
 * the weapon over, Fire counts down the firing window, Unmount takes it back. Time is counted in
 * fixed steps, not read from a clock. syncData.isActive links this coroutine to UpdateVisual,
 * which places the weapon in the owner's hands while the flag is set and on a spine bone
 * otherwise. ResetAmmo is the one way out that skips Unmount, so it repeats the cleanup that
 * matters.
 */
#include "abilities/concrete/SetAndUseWeaponAbility.h"

#include "abilities/concrete/AbilityUtils.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/geometry/EllipticCone.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/MountableWeapon.h"
#include "weapons/ProjectileWeapon.h"
#include "weapons/special/GravitronWeapon.h"

#include <cmath>

namespace Game {

using Restrictions = BuffData::Restrictions;

// The configured values are listed; the base time, the spawned weapon and the routine handle are
// runtime state and stay out.
REFLECT(SetAndUseWeaponAbility, AbstractAbility, FIELD(_weaponId), FIELD(_shotsCount), FIELD(_useIcon),
        FIELD(_fireTime), FIELD(_mountPreparationTime), FIELD(_activationDelay), FIELD(_unmountPreparationTime),
        FIELD(_deactivationDelay), FIELD(_isMountedSetDelay), FIELD(_takeWeaponDelay), FIELD(_spineWeaponHolderIndex),
        FIELD(_useWeaponSwitchAnimation))
REFLECT(GravitronAbility, SetAndUseWeaponAbility)

namespace {

// An owner without buff logic has no restrictions.
bool IsForbidden(const Character& owner, int restriction) {
    return owner.buffLogic && owner.buffLogic->HasRestriciton(restriction);
}

// Rounds up to whole steps, after taking off a thousandth of a step so that float error can't add
// one. With a step of 0.02 s, 0.05 s gives 2.499 and so 3 steps, while 0.1 s stays at 5 even if
// the division yields 5.0001. Zero seconds give 0.
int StepsIn(float seconds) {
    constexpr float rounding = 0.001f;
    return static_cast<int>(std::ceil(seconds / Engine::Time::FixedDeltaTime() - rounding));
}

// The first step of a phase belongs to what was before it.
Engine::Routine WaitPhase(float seconds) {
    // Waits one step less than the phase has: 5 steps mean 4 waits. Phases of zero or one step
    // don't wait at all.
    for (int steps = StepsIn(seconds) - 1; steps > 0; --steps)
        co_await Engine::FixedStep();
}

} // namespace

// Read from the template, so it works before a weapon is spawned. A weapon that fires no
// projectiles has range 0.
float SetAndUseWeaponAbility::WeaponRange() const {
    const auto* gun = dynamic_cast<const ProjectileWeapon*>(WeaponTemplate());
    return gun ? gun->FireCone()->Height() : 0;
}

void SetAndUseWeaponAbility::SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) {
    _weaponInstance = SpawnWeapon(_weaponId, owner, spawner, networkId);
    // Stays null for a weapon that isn't mountable; SetMounted then does nothing.
    _commandoWeapon = dynamic_cast<MountableWeapon*>(_weaponInstance.Get());
    if (_activationDelay >= _mountPreparationTime)
        Engine::Log::Error("_activationDelay >= _mountPreparationTime");
}

void SetAndUseWeaponAbility::InitializeBaseModifiableData() {
    AbstractAbility::InitializeBaseModifiableData();
    _mountPreparationTimeBase = _mountPreparationTime;
}

// Modify multiplies the time in place, so without this return to the base every new round of
// upgrades would stack on the last.
void SetAndUseWeaponAbility::ResetModifiers() {
    AbstractAbility::ResetModifiers();
    _mountPreparationTime = _mountPreparationTimeBase;
}

void SetAndUseWeaponAbility::Modify(const Modifiers& modifiers) {
    AbstractAbility::Modify(modifiers);
    // Several multipliers compound: 0.5 s with 0.8 and 0.5 becomes 0.2 s.
    for (const UpgradeModifier* modifier : modifiers)
        if (modifier->type == UpgradeModifier::Type::WeaponPreparationTimeMult)
            _mountPreparationTime *= modifier->mult;
}

void SetAndUseWeaponAbility::SetMounted(bool value) {
    // The raw pointer can't tell whether its weapon still exists, so the reference is tested too.
    if (_weaponInstance && _commandoWeapon)
        _commandoWeapon->SetMounted(value);
}

void SetAndUseWeaponAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    AbstractAbility::Use(owner, cooldownMult, input);
    // The handle is kept so that ResetAmmo can stop the use midway.
    _fireRoutine = owner.StartRoutine(Fire(&owner));
}

// The window closes when its steps run out, the ability is no longer active, or a buff forbids
// weapons or abilities. Each case falls through to Unmount, so the weapon is put away however the
// window ends.
Engine::Routine SetAndUseWeaponAbility::Fire(Character* owner) {
    co_await Mount(owner);
    SetMounted(true);
    // Whoever takes another ability puts the weapon away.
    for (int steps = StepsIn(_fireTime);
         steps > 0 && IsActiveSelf() && !IsForbidden(*owner, Restrictions::UseWeapons) &&
         !IsForbidden(*owner, Restrictions::Abilities);
         --steps)
        co_await Engine::FixedStep();
    co_await Unmount(owner);
}

Engine::Routine SetAndUseWeaponAbility::Mount(Character* owner) {
    Engine::Animator& animator = *owner->Animator();
    const CharacterLogic::AnimatorLogic& params = *owner->animatorLogic;
    owner->weapon->SetMustUseWeapon(_weaponInstance.Get(), false, _shotsCount, _useWeaponSwitchAnimation);
    owner->weapon->SetCanUseWeapon(true);
    if (!_useWeaponSwitchAnimation) {
        owner->TriggerAnimator()->SetTrigger(params.takeWeaponParam.Name());
        animator.SetBool(params.takeWeaponPreparationParam.Id(), true);
    }
    const int activation = StepsIn(_activationDelay);
    // With 0.02 s steps, a preparation of 0.5 s and an activation delay of 0.2 s are 25 and 10
    // steps: the loop waits 24 times and the flag goes up at step 10, after 9 waits.
    for (int step = 1; step < StepsIn(_mountPreparationTime); ++step) {
        syncData.isActive |= step >= activation;
        co_await Engine::FixedStep();
    }
    // Needed when the loop ended before the activation step, or never ran because the preparation
    // is a single step or less.
    syncData.isActive = true;
    if (!_useWeaponSwitchAnimation)
        animator.SetBool(params.takeWeaponPreparationParam.Id(), false);
    for (int steps = StepsIn(_isMountedSetDelay); steps > 0; --steps)
        co_await Engine::FixedStep();
    animator.SetBool(params.isWeaponTaken.Id(), true);
    owner->weapon->SetCanUseWeapon(false);
}

Engine::Routine SetAndUseWeaponAbility::Unmount(Character* owner) {
    Engine::Animator& animator = *owner->Animator();
    const CharacterLogic::AnimatorLogic& params = *owner->animatorLogic;
    SetMounted(false);
    // Under a ban on weapons the shots are set to 0 at once, but the putting away waits until the
    // ban is lifted.
    if (IsForbidden(*owner, Restrictions::UseWeapons)) {
        owner->weapon->SetMustUseWeapon(_weaponInstance.Get(), false, 0, false);
        while (IsForbidden(*owner, Restrictions::UseWeapons))
            co_await Engine::FixedStep();
    }
    animator.SetBool(params.isWeaponTaken.Id(), false);
    if (!_useWeaponSwitchAnimation) {
        owner->TriggerAnimator()->SetTrigger(params.untakeWeaponParam.Name());
        // The same animator flag serves taking and putting away; the trigger before it tells
        // which.
        animator.SetBool(params.takeWeaponPreparationParam.Id(), true);
        co_await WaitPhase(_unmountPreparationTime);
        animator.SetBool(params.takeWeaponPreparationParam.Id(), false);
    }
    co_await WaitPhase(_deactivationDelay);
    // From here UpdateVisual shows the weapon on the back again, so the flag may only drop after
    // the deactivation delay.
    syncData.isActive = false;
    co_await WaitPhase(_takeWeaponDelay);
    // Spent, it makes room for the owner's own weapon.
    owner->weapon->SetMustUseWeapon(_useWeaponSwitchAnimation ? nullptr : _weaponInstance.Get(), true, 0,
                                    _useWeaponSwitchAnimation);
}

// A new life begins with empty hands, wherever the last one ended.
void SetAndUseWeaponAbility::ResetAmmo(Character& owner) {
    // Stopped first, or the routine could resume and set the animator flags again after they are
    // cleared below.
    _fireRoutine.Stop();
    SetMounted(false);
    owner.Animator()->SetBool(owner.animatorLogic->takeWeaponPreparationParam.Id(), false);
    owner.Animator()->SetBool(owner.animatorLogic->isWeaponTaken.Id(), false);
    AbstractAbility::ResetAmmo(owner);
}

void SetAndUseWeaponAbility::UpdateVisual(Character& owner) {
    if (!_weaponInstance)
        return;
    const Engine::Transform* back = AbilityUtils::SpineBone(owner, _spineWeaponHolderIndex);
    // An active weapon is shown even without a spine bone; a resting one needs a bone to hang on.
    const bool isShown = AbilityUtils::ShowsAssets(owner) && (syncData.isActive || back);
    _weaponInstance->SetObjectActive(isShown);
    if (syncData.isActive)
        owner.weapon->UpdateWeaponTransform(_weaponInstance.Get());
    else if (back)
        _weaponInstance->GetTransform().SetPositionAndRotation(back->Position(), back->Rotation());
}

// Width and distance come from the x and z of the template's selector size, and are 0 if the
// template isn't a gravitron.
float GravitronAbility::RangeWidthMultiplier() const {
    const auto* gravitron = dynamic_cast<const GravitronWeapon*>(WeaponTemplate());
    return gravitron ? gravitron->TargetsSelectorSize().x : 0;
}

float GravitronAbility::RangeDistanceMultiplier() const {
    const auto* gravitron = dynamic_cast<const GravitronWeapon*>(WeaponTemplate());
    return gravitron ? gravitron->TargetsSelectorSize().z : 0;
}

} // namespace Game
