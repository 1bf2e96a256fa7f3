/*
 * Toggles a shield between the owner's back and arm. Use starts Mount or Unmount as a coroutine on
 * the owner; these set animator parameters and then wait for abilityState, which UpdateLogic
 * copies from the animator on the host. A change of that state reaches ProcessState, which moves
 * the shield, switches its protection and sets the frontal damage multiplier. Two flags must be
 * kept apart: syncData.isActive says the shield is in use, _isChangingState says a coroutine is
 * still at work. Death, injury and Interrupt stop the coroutine midway and restore by hand what it
 * would have restored.
 */
#include "abilities/concrete/ShieldAbility.h"

#include "abilities/concrete/AbilityHolders.h"
#include "abilities/concrete/AbilityUtils.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/PickableLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/weapons/WeaponLooks.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "weapons/MeleeWeapon.h"
#include "weapons/WeaponGeometry.h"

#include <algorithm>

namespace Game {

using Engine::Quaternion;
using Vexnet::NetworkEnviroment;

REFLECT(ShieldAbility::AnimationTimers, Engine::NoBase, FIELD(_shieldTakeStartDuration), FIELD(_shieldTakeEndDuration))
REFLECT(ShieldAbility, AbstractAbility, FIELD(_controllableType), FIELD(_geometryId), FIELD(_weaponId),
        FIELD(_spineWeaponHolderIndex), FIELD(_activateIcon), FIELD(_deactivateIcon), FIELD(_buffsToApply),
        FIELD(_buffImmunity), FIELD(_postActivationCooldown), FIELD(_animationTimers), FIELD(_animationSpeed),
        FIELD(_damageReductionSettings), FIELD(_otherAbilityOverrideController), FIELD(_blockOtherAbilityOnActivation))

float ShieldAbility::WeaponPreparationTime() const {
    return (_animationTimers.ShieldTakeStartDuration() + _animationTimers.ShieldTakeEndDuration()) /
           std::max(_animationSpeed, 0.01f);
}

// Means that the owner is busy with the shield, not that it is raised: once it is steadily on the
// arm (ANIM_STATE_ACTIVE) and no change is running, this is false. For raised or not, use
// syncData.isActive.
bool ShieldAbility::IsActive() const {
    return _isChangingState || syncData.abilityState == ANIM_STATE_ARMED || syncData.abilityState == ANIM_STATE_SPINED;
}

// With _blockOtherAbilityOnActivation the block lasts until the shield is back in its inactive
// state, not just through the transitions. SpawnParts clears that flag when the other slot gets an
// ability of its own.
bool ShieldAbility::BlockOtherAbility() const {
    return IsActive() || (_blockOtherAbilityOnActivation && syncData.abilityState != ANIM_STATE_INACTIVE);
}

// A weapon that is one for close combat itself still works.
bool ShieldAbility::BlockMeleeWeaponUsage() const {
    // The cast also fails when there is no active weapon, so that case is blocked as well.
    return IsActive() || (syncData.abilityState == ANIM_STATE_ACTIVE && _owner &&
                          !dynamic_cast<const MeleeWeapon*>(_owner->weapon->ActiveWeapon()));
}

// A speed of 1 or more plays the animation faster. A lower one plays it at normal speed and turns
// the slowness into a wait in Mount. With durations of 0.4 s and 0.6 s, a value of 0.5 gives 2 s
// of preparation, less the 0.4 s start: 1.6 s of extra waiting.
void ShieldAbility::SetAnimationSpeed(float value) {
    _animationSpeed = value;
    _additionalShieldPreparationTime = 0;
    if (value >= 1)
        return;
    // WeaponPreparationTime reads _animationSpeed, so this must be worked out while the slow value
    // is still stored, before it is set to 1.
    _additionalShieldPreparationTime = WeaponPreparationTime() - _animationTimers.ShieldTakeStartDuration();
    _animationSpeed = 1;
}

void ShieldAbility::InitializeBaseModifiableData() {
    AbstractAbility::InitializeBaseModifiableData();
    _animationSpeedBase = _animationSpeed;
    _damageReductionSettingsBase = _damageReductionSettings;
}

void ShieldAbility::ResetModifiers() {
    AbstractAbility::ResetModifiers();
    // Goes through the setter so that the extra waiting time is reset along with the speed.
    SetAnimationSpeed(_animationSpeedBase);
    _damageReductionSettings = _damageReductionSettingsBase;
    _buffUpgrades = {};
}

void ShieldAbility::Modify(const Modifiers& modifiers) {
    AbstractAbility::Modify(modifiers);
    for (const UpgradeModifier* modifier : modifiers) {
        const ProtectiveWeapon::DamageReductionSettings& settings = _damageReductionSettings;
        if (modifier->type == UpgradeModifier::Type::IncomingDamageMult)
            _damageReductionSettings = {settings.ShouldDisableColliderOnInactiveProtection(),
                                        settings.ActiveProtectionDamageMultiplier() * modifier->mult,
                                        settings.InactiveProtectionDamageMultiplier() * modifier->mult};
        else if (modifier->type == UpgradeModifier::Type::BuffUpgrade)
            _buffUpgrades.Add(modifier->buffId, modifier->buffUpgrades);
        else if (modifier->type == UpgradeModifier::Type::WeaponPreparationTimeMult)
            SetAnimationSpeed(_animationSpeed * (2 - modifier->mult));
    }
}

void ShieldAbility::SetOwner(Character& owner) {
    // The handlers are taken off the former owner first, so that setting the same owner again
    // doesn't make them run twice.
    if (_owner) {
        _owner->Health()->onDeath.Remove(this, &ShieldAbility::OnOwnerDeath);
        _owner->Health()->onInjure.Remove(this, &ShieldAbility::OnOwnerInjured);
    }
    _owner = &owner;
    owner.Health()->onDeath.Add(this, &ShieldAbility::OnOwnerDeath);
    owner.Health()->onInjure.Add(this, &ShieldAbility::OnOwnerInjured);
    if (owner.picker)
        for (auto* event : {&owner.picker->OnItemPicked, &owner.picker->OnItemDropped}) {
            // Removed before it is added, for the same reason.
            event->Remove(this, &ShieldAbility::OnOwnerItemsChanged);
            event->Add(this, &ShieldAbility::OnOwnerItemsChanged);
        }
    // No animator state has this value, so the next UpdateLogic places the shield even if it is at
    // rest.
    _prevAbilityState = -1;
}

void ShieldAbility::SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) {
    ProcessWeaponSpawned(SpawnWeapon(_weaponId, owner, spawner, networkId));
    // The replacement ability hangs on the shield's transform, so without a shield it isn't
    // spawned.
    if (!_weaponInstance || !_otherAbilityOverrideController)
        return;
    _otherAbilityOverrideController->Spawn(_weaponInstance->GetTransform(), owner, spawner, networkId);
    _blockOtherAbilityOnActivation = false;
}

void ShieldAbility::ProcessWeaponSpawned(AbstractWeapon* weapon) {
    // A weapon of another kind leaves this null, and the code that moves or switches the shield
    // then skips it.
    _weaponInstance = dynamic_cast<ProtectiveWeapon*>(weapon);
    if (!_weaponInstance)
        return;
    _weaponInstance->OverrideDamageReductionSettings(_damageReductionSettings);
    // The shield starts on the back, where it protects nobody; ProcessState turns this on once it
    // is on the arm.
    _weaponInstance->SetProtectionEnabled(false);
}

void ShieldAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier&) {
    // A press during a change is dropped, so Mount and Unmount never overlap.
    if (_isChangingState)
        return;
    if (syncData.isActive) {
        // The cooldown multiplier matters only here, since Unmount is what applies it; raising the
        // shield ignores it.
        _routine = owner.StartRoutine(Unmount(&owner, cooldownMult));
    } else {
        UpdateLastUseTime();
        _routine = owner.StartRoutine(Mount(&owner));
    }
    owner.aim->ClearAimTarget();
    owner.reload->FinishReload();
}

Engine::Routine ShieldAbility::Mount(Character* owner) {
    Engine::Animator& animator = *owner->Animator();
    const CharacterLogic::AnimatorLogic& params = *owner->animatorLogic;
    CharacterLogic::WeaponLogic& weapons = *owner->weapon;
    animator.SetFloat(params.shieldAnimationSpeedMultiplier.Id(), _animationSpeed);
    _isChangingState = true;
    // One frame at least: who just revived may still be seen with the shield of his last life.
    do
        co_await Engine::NextFrame();
    while (weapons.IsChangingWeapon());

    // Set only after the wait above. Until then _isChangingState alone keeps further presses out.
    syncData.isActive = true;
    syncData.useCooldown.SetCooldown(_postActivationCooldown);
    if (_otherAbilityOverrideController)
        _otherAbilityOverrideController->Override(AbilityUtils::OtherSlot(*owner, *this));
    owner->reload->CancelReload();
    // Triggers left from an earlier weapon change would otherwise fire in the middle of the mount.
    animator.ResetTrigger(params.changeWeaponParam.Id());
    animator.ResetTrigger(params.untakeWeaponParam.Id());
    animator.SetInteger(params.controllableTypeParam.Id(), _controllableType.Value());
    animator.SetBool(params.isMountedParam.Id(), true);
    animator.SetBool(params.isChangingWeaponParam.Id(), true);
    owner->TriggerAnimator()->SetTrigger(params.takeWeaponParam.Name());
    animator.SetBool(params.takeWeaponPreparationParam.Id(), true);
    weapons.SetWeapondDisplay(true, false);
    ApplyBuffs(*owner);
    // The preparation flag stays up meanwhile, so a slowed owner stays in the preparation for
    // longer.
    if (_additionalShieldPreparationTime > 0)
        co_await Engine::Seconds(_additionalShieldPreparationTime);

    animator.SetBool(params.takeWeaponPreparationParam.Id(), false);
    // Immunity comes only after the preparation, whereas the buffs were applied before it.
    SetBuffImmunity(*owner, true);
    // An owner who already holds his secondary weapon is left as he is, and the flag stays false,
    // so Unmount won't give him the primary.
    if (weapons.IsPrimaryWeaponActive()) {
        while (!animator.GetBool(params.canChangeWeaponParam.Id()))
            co_await Engine::NextFrame();
        _switchToPrimaryWeaponOnDeactivation = true;
        weapons.SwitchToSecondary(false);
        weapons.ServerUpdate(true);
    }
    // UpdateLogic refreshes this state from the animator; the mount counts as done when the
    // animator says so, not after a set time.
    while (syncData.abilityState != ANIM_STATE_ACTIVE) {
        weapons.SetWeapondDisplay(true, true);
        co_await Engine::NextFrame();
    }
    animator.SetBool(params.isChangingWeaponParam.Id(), false);
    _isChangingState = false;
}

Engine::Routine ShieldAbility::Unmount(Character* owner, float cooldownMult) {
    Engine::Animator& animator = *owner->Animator();
    const CharacterLogic::AnimatorLogic& params = *owner->animatorLogic;
    CharacterLogic::WeaponLogic& weapons = *owner->weapon;
    _isChangingState = true;
    weapons.SetWeapondDisplay(true, false);
    // The other slot gets its own ability back at the start of the lowering, not at its end.
    if (_otherAbilityOverrideController)
        _otherAbilityOverrideController->ResetOverride(AbilityUtils::OtherSlot(*owner, *this));
    animator.SetBool(params.isChangingWeaponParam.Id(), true);
    animator.SetInteger(params.controllableTypeParam.Id(), 0);
    animator.SetBool(params.isMountedParam.Id(), false);
    // Buffs, immunity and syncData.isActive last until the animator has the shield on the back.
    while (syncData.abilityState != ANIM_STATE_INACTIVE)
        co_await Engine::NextFrame();

    syncData.isActive = false;
    RemoveBuffs(*owner);
    SetBuffImmunity(*owner, false);
    UpdateSyncData(*owner, cooldownMult);
    animator.SetBool(params.isChangingWeaponParam.Id(), false);
    if (!_switchToPrimaryWeaponOnDeactivation) {
        weapons.SetWeapondDisplay(true, true);
        // Cleared on both ways out; left set, it would make Use ignore every later press.
        _isChangingState = false;
        co_return;
    }
    while (!animator.GetBool(params.canChangeWeaponParam.Id()))
        co_await Engine::NextFrame();
    // Cleared before the switch, so that an injury from now on doesn't ask for the primary weapon
    // again.
    _switchToPrimaryWeaponOnDeactivation = false;
    weapons.SwitchToPrimary(false);
    weapons.ServerUpdate(true);
    weapons.ShowSelectedWeapon(); // also when it is his only one, which he never changed
    _isChangingState = false;
}

void ShieldAbility::ApplyBuffs(const Character& owner) const {
    for (const Data::BuffId id : _buffsToApply) {
        // A buff without upgrades has no entry here and is applied with an empty list.
        const BuffUpgrades::List* upgrades = _buffUpgrades.Get(id);
        owner.buffLogic->ApplyBuff(id, {}, upgrades ? *upgrades : BuffUpgrades::List());
    }
}

void ShieldAbility::RemoveBuffs(const Character& owner) const {
    AbilityUtils::RemoveBuffs(owner.buffLogic, _buffsToApply);
}

void ShieldAbility::SetBuffImmunity(const Character& owner, bool isImmune) const {
    for (const BuffData::Family family : _buffImmunity)
        owner.modificators->SetBuffImmunity(family, isImmune);
}

// Runs whether the shield was up, down or in between, so each step here must be harmless when
// there is nothing to undo.
void ShieldAbility::OnOwnerDeath(const Health::DeathInfo&) {
    // Stopped first, or the routine could resume and raise again what is being taken down.
    _routine.Stop();
    RemoveBuffs(*_owner);
    SetBuffImmunity(*_owner, false);
    Engine::Animator& animator = *_owner->Animator();
    const CharacterLogic::AnimatorLogic& params = *_owner->animatorLogic;
    animator.SetBool(params.isMountedParam.Id(), false);
    animator.SetInteger(params.controllableTypeParam.Id(), 0);
    animator.SetBool(params.isChangingWeaponParam.Id(), false);
    animator.SetBool(params.takeWeaponPreparationParam.Id(), false);
    // Written straight to the animator: UpdateLogic copies this parameter into the synced state
    // and would otherwise bring the old state back.
    animator.SetInteger(params.shieldState.Id(), ANIM_STATE_INACTIVE);
    _isChangingState = _switchToPrimaryWeaponOnDeactivation = false;
    // The synced fields are written by the host alone.
    if (NetworkEnviroment::IsHost()) {
        syncData.isActive = false;
        syncData.abilityState = ANIM_STATE_INACTIVE;
    }
    // Puts the shield on the back at once instead of at the next UpdateLogic.
    ProcessState(*_owner);
}

// No new life gives him the other ability and his weapon back.
void ShieldAbility::OnOwnerInjured(const Health::DeathInfo& info) {
    // This and the next check must come before OnOwnerDeath, which clears the flags they depend
    // on.
    if (_switchToPrimaryWeaponOnDeactivation)
        _owner->weapon->SwitchToPrimary(false);
    if (NetworkEnviroment::IsHost() && syncData.isActive && _otherAbilityOverrideController)
        _otherAbilityOverrideController->ResetOverride(AbilityUtils::OtherSlot(*_owner, *this));
    OnOwnerDeath(info);
}

void ShieldAbility::Interrupt(Character& owner) {
    // Does nothing when the shield is at rest, so the owner's weapon isn't touched needlessly.
    if (!NetworkEnviroment::IsHost() || (!_isChangingState && !syncData.isActive))
        return;
    // An empty info will do, as neither handler reads it.
    OnOwnerInjured({});
    owner.weapon->ShowSelectedWeapon();
}

void ShieldAbility::UpdateLogic(Character& owner) {
    AbstractAbility::UpdateLogic(owner);
    // On the server the shield is placed here, as part of the logic; UpdateVisual places it
    // through the same method.
    if (NetworkEnviroment::IsServer())
        UpdateWeaponInstance(owner);
    if (NetworkEnviroment::IsHost())
        syncData.abilityState = owner.Animator()->GetInteger(owner.animatorLogic->shieldState.Id());
    // Only a change of state is processed; between changes the shield just follows the target
    // already chosen.
    if (syncData.abilityState != _prevAbilityState)
        ProcessState(owner);
}

bool ShieldAbility::ShouldAttachToArm() const {
    return syncData.abilityState == ANIM_STATE_ACTIVE || syncData.abilityState == ANIM_STATE_ARMED;
}

void ShieldAbility::ProcessState(const Character& owner) {
    // Noted before the early return below, so that a missing shield doesn't bring this method back
    // on every update.
    _prevAbilityState = syncData.abilityState;
    const bool isOnArm = ShouldAttachToArm();
    ActualizeWeaponTargetTransform(owner, isOnArm);
    if (!_weaponInstance)
        return;
    _weaponInstance->SetProtectionEnabled(isOnArm);
    // Written in both cases, so that lowering the shield replaces the stronger protection it gave
    // on the arm.
    owner.modificators->frontIncomingDamageMult = isOnArm
                                                      ? _damageReductionSettings.ActiveProtectionDamageMultiplier()
                                                      : _damageReductionSettings.InactiveProtectionDamageMultiplier();
    if (WeaponGeometry* geometry = _weaponInstance->Geometry())
        geometry->SwitchVisual(isOnArm ? WeaponGeometry::VisualType::Unfolded : WeaponGeometry::VisualType::Default);
}

void ShieldAbility::ActualizeWeaponTargetTransform(const Character& owner, bool isOnArm) {
    _weaponTargetTransform =
        isOnArm ? owner.weapon->ShieldAttachmentRoot() : AbilityUtils::SpineBone(owner, _spineWeaponHolderIndex);
    ActualizeWeaponOffset(owner, isOnArm);
}

// On the back other things may be in the way.
void ShieldAbility::ActualizeWeaponOffset(const Character& owner, bool isOnArm) {
    // On the arm, or without geometry data, the shield sits exactly on its target. Also called
    // when the owner picks up or drops an item, since a money case changes the result.
    _weaponOffset = {};
    const WeaponGeometryData* data = isOnArm ? nullptr : WeaponGeometryIdExtensions::GetData(_geometryId);
    if (!data || !data->asset)
        return;
    const CharacterLogic::AbilityLogic* slot = AbilityUtils::OtherSlot(owner, *this);
    const AbstractAbility* other = slot ? slot->Ability() : nullptr;
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(owner.battleLogic->spawnData.hero.skinId);
    const bool hasBag = AbilityUtils::CarriesMoneyCase(owner) || (skin && skin->HasBag());
    // The offset depends on whether a bag is in the way and on the ability in the other slot; an
    // empty slot passes a default id.
    _weaponOffset =
        data->asset->MountOptions().GetMountTransformOffset(hasBag, {other ? other->Id() : Data::AbilityId()});
}

void ShieldAbility::UpdateWeaponInstance(const Character& owner) {
    // Without a target the shield keeps its last place and visibility.
    if (!_weaponInstance || !_weaponTargetTransform)
        return;
    _weaponInstance->SetObjectActive(AbilityUtils::ShowsAssets(owner));
    const Engine::Transform& target = *_weaponTargetTransform;
    _weaponInstance->GetTransform().SetPositionAndRotation(
        target.TransformPoint(_weaponOffset.position),
        Quaternion::Euler(target.Rotation().EulerAngles() + _weaponOffset.rotation));
}

} // namespace Game
