/*
 * Use leads to StartPlanting, which forces the owner's next shot from one of two missile weapons,
 * either at once or through the Plant routine when he has come to rest. The weapon reports back
 * through OnThrow or OnThrowFail, and these handlers end the planting. _planting bridges the time
 * before a weapon is forced, and UpdateLogic derives syncData.isActive from both on the host.
 * ExplosivePacketAbility adds two states: it keeps the thrown packet, and the next use hands it to
 * the detonator.
 */
#include "abilities/concrete/MineAbility.h"

#include "abilities/concrete/AbilityUtils.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/util/RandomUtils.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/missiles/AbstractMissile.h"
#include "weapons/missiles/PlantingWeapons.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(MineAbility, AbstractAbility, FIELD(_shouldPlant), FIELD(_downWeaponId), FIELD(_frontWeaponId),
        FIELD(_useIcon, Engine::MayBeMissing), FIELD(_plantPropability), FIELD(_plantDistance))
REFLECT(ExplosivePacketAbility, MineAbility, FIELD(_detonatorWeaponId), FIELD(_missileIcon, Engine::MayBeMissing),
        FIELD(_detonatorIcon, Engine::MayBeMissing), FIELD(_explodeOnDeath), FIELD(_delayAfterDeath))

MissileWeapon* MineAbility::SpawnMissileWeapon(Data::WeaponId id, Character* owner, Vexnet::NetworkIdentity& spawner,
                                               int& networkId) {
    // The result is null when the id yields no missile weapon, so callers have to check it.
    auto* weapon = dynamic_cast<MissileWeapon*>(SpawnWeapon(id, owner, spawner, networkId));
    if (weapon) {
        // The handlers are virtual, so ExplosivePacketAbility's own versions are called through
        // these pointers as well.
        weapon->OnThrow.Add(this, &MineAbility::HandleOnThrow);
        weapon->OnThrowFail.Add(this, &MineAbility::HandleOnThrowFail);
    }
    return weapon;
}

void MineAbility::SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) {
    _downWeapon = SpawnMissileWeapon(_downWeaponId, owner, spawner, networkId);
    _frontWeapon = SpawnMissileWeapon(_frontWeaponId, owner, spawner, networkId);
    // The down weapon's missiles set the limit for both weapons; without that weapon it is 0.
    _maxMissilesCount = _downWeapon ? static_cast<int>(_downWeapon->Missiles().size()) : 0;
}

void MineAbility::SetOwner(Character&) {
    _plantedMissiles.clear();
}

int MineAbility::AbilityCount() const {
    int count = _maxMissilesCount;
    // Both weapons draw on one limit: with 3 at most, one active missile from each leaves 1.
    for (const auto& weapon : {_downWeapon, _frontWeapon})
        count -= weapon ? weapon->ActiveMissilesLength() : 0;
    return count;
}

bool MineAbility::ShouldBeUsedByAI(const Character& owner, const Character*) const {
    // The chance is drawn anew at each call, so how often a bot plants also depends on how often
    // it is asked. The distance is measured only after the draw succeeds.
    return syncData.currentCount != 0 && !syncData.useCooldown.hasCooldown &&
           Utils::RandomUtils::Next(1.0f) < _plantPropability &&
           AbilityUtils::DistanceToEnemy(owner, false) > _plantDistance;
}

bool MineAbility::CanUse(const Character& owner) const {
    // Which weapon fires is decided later, in Plant, so a front weapon that exists must be ready
    // too.
    return AbstractAbility::CanUse(owner) && _downWeapon && _downWeapon->CanAttack(&owner) &&
           _downWeapon->HasRoom(owner) && (!_frontWeapon || _frontWeapon->CanAttack(&owner));
}

void MineAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    AbstractAbility::Use(owner, cooldownMult, input);
    StartPlanting(owner, input);
}

void MineAbility::ForceShot(Character& owner, AbstractWeapon* weapon) {
    owner.weapon->SetMustUseWeapon(weapon, true, 1, false);
}

void MineAbility::StartPlanting(Character& owner, const AbilityParamsInputModifier& input) {
    if (_shouldPlant) {
        // The flag is needed from here on: while the owner is still walking no weapon is forced
        // yet, and UpdateLogic would otherwise mark the ability as inactive.
        syncData.isActive = _planting = true;
        StartRoutine(Plant(&owner));
        return;
    }
    _usedWeapon = _frontWeapon.Get();
    if (!_usedWeapon)
        return;
    // This has to come before the shot is forced, since it changes the next attack. When the power
    // doesn't depend on the drag, it is 1.
    if (input.isActive && HasDraggableActivation())
        _usedWeapon->ModifyPowerAndDirectionForNextAttack(input.direction,
                                                          _powerDependsOnDragStrength ? input.power : 1);
    ForceShot(owner, _usedWeapon);
}

// Not before its owner stands still.
Engine::Routine MineAbility::Plant(Engine::Ref<Character> owner) {
    constexpr float standing = 0.01f;
    const auto isMoving = [&](const Utils::AnimatorParameter& param) {
        return std::abs(owner->Animator()->GetFloat(param.Id())) > standing;
    };
    // The owner may vanish between two frames, so the reference is tested before each look at his
    // animator. Values count by size: a strafe of -0.5 is movement as well.
    while (owner && (isMoving(owner->animatorLogic->speedParam) || isMoving(owner->animatorLogic->strafeParam)))
        co_await Engine::NextFrame();
    if (!owner)
        co_return;
    const auto* plantable = dynamic_cast<const PlantableWeapon*>(_frontWeapon.Get());
    // The front weapon is taken if it can attach its missile here, otherwise the down weapon.
    // Without a down weapon the front one is used without that test.
    const bool usesFront = !_downWeapon || (plantable && plantable->CanAttachMissile(*owner));
    _usedWeapon = usesFront ? _frontWeapon.Get() : _downWeapon.Get();
    ForceShot(*owner, _usedWeapon);
}

void MineAbility::EndPlanting(Character* owner) {
    _planting = false;
    // Without an owner only the planting ends, and the weapon lock is left as it is.
    if (owner && _usedWeapon)
        owner->weapon->FinishWeaponLock(_usedWeapon);
}

void MineAbility::HandleOnThrow(Character*, AbstractMissile* missile) {
    _planting = false;
    MissileWeapon::HandlePlantedMissilesOnThrow(*missile, _plantedMissiles, _maxMissilesCount);
}

// It costs nothing then.
void MineAbility::HandleOnThrowFail(Character* owner) {
    // The charge is returned only up to the larger of the two stack limits: with limits of 3 and
    // 1, a count of 2 becomes 3 and a count of 3 stays.
    syncData.useCooldown.Reset();
    syncData.stackCooldown.Reset();
    // Another charge may have come back meanwhile.
    if (syncData.currentCount < std::max(_stackCount, _initalStackCount))
        ++syncData.currentCount;
    EndPlanting(owner);
}

void MineAbility::UpdateLogic(Character& owner) {
    AbstractAbility::UpdateLogic(owner);
    if (!NetworkEnviroment::IsHost())
        return;
    const AbstractWeapon* used = owner.weapon->MustUseWeapon();
    // The test for null matters: without it, a missing front weapon would equal the absent forced
    // weapon, and the ability would stay active while idle.
    syncData.isActive = _planting || (used && (used == _downWeapon.Get() || used == _frontWeapon.Get()));
}

void MineAbility::ResetAmmo(Character& owner) {
    AbstractAbility::ResetAmmo(owner);
    _planting = false;
    _usedWeapon = nullptr;
}

void MineAbility::OnDisable() {
    AbstractAbility::OnDisable();
    // A planting cut off here would otherwise still count as active once the ability is enabled
    // again.
    _planting = false;
}

void ExplosivePacketAbility::SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) {
    MineAbility::SpawnParts(owner, spawner, networkId);
    _detonatorWeapon = dynamic_cast<DetonatorWeapon*>(SpawnWeapon(_detonatorWeaponId, owner, spawner, networkId));
}

bool ExplosivePacketAbility::HasDraggableActivation() const {
    // Dragging aims a throw, and setting off a laid packet needs no aim.
    return MineAbility::HasDraggableActivation() && !IsLaid();
}

void ExplosivePacketAbility::InitializeBaseModifiableData() {
    MineAbility::InitializeBaseModifiableData();
    _delayAfterDeathBase = _delayAfterDeath;
}

void ExplosivePacketAbility::ResetModifiers() {
    MineAbility::ResetModifiers();
    // Going back to the saved delay keeps multipliers from piling up when modifiers are applied
    // again. A delay of 5 s with two multipliers of 0.5 gives 1.25 s, each time.
    _delayAfterDeath = _delayAfterDeathBase;
}

void ExplosivePacketAbility::Modify(const Modifiers& modifiers) {
    MineAbility::Modify(modifiers);
    for (const UpgradeModifier* modifier : modifiers)
        if (modifier->type == UpgradeModifier::Type::AfterDeathExplosionDelayMult)
            _delayAfterDeath *= modifier->mult;
}

void ExplosivePacketAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    // Setting off the packet skips the cooldown and charge bookkeeping, which belongs to the
    // planting branch. The detonator gets its target before Forget drops the packet here.
    if (IsLaid() && _activePacket && _detonatorWeapon) {
        _detonatorWeapon->DetonationTarget = _activePacket;
        ForceShot(owner, _detonatorWeapon.Get());
        Forget();
    } else if (!IsPlanting()) {
        UpdateLastUseTime();
        // The state changes before anything is thrown, so for a while the ability counts as laid
        // with no packet. A further use during the planting then matches neither branch.
        syncData.abilityState = DETONATOR_STATE;
        UpdateSyncData(owner, cooldownMult);
        syncData.stackCooldown.SetCooldown(StackCooldown() * cooldownMult);
        StartPlanting(owner, input);
    }
    syncData.isActive = true;
}

void ExplosivePacketAbility::Forget() {
    _activePacket = nullptr;
    syncData.abilityState = EXPLOSIVE_STATE;
}

void ExplosivePacketAbility::HandleOnThrow(Character*, AbstractMissile* missile) {
    // One packet is tracked instead of the base's list of mines. The state is set again so that a
    // held packet and the detonator state go together.
    EndPlanting(nullptr);
    _activePacket = missile;
    syncData.abilityState = DETONATOR_STATE;
}

void ExplosivePacketAbility::HandleOnThrowFail(Character* owner) {
    // The use had already switched to the detonator state; without this, the icon and CanUse would
    // go on as if a packet lay there.
    Forget();
    EndPlanting(owner);
}

void ExplosivePacketAbility::UpdateLogic(Character& owner) {
    MineAbility::UpdateLogic(owner);
    owner.weapon->UpdateWeaponTransform(_detonatorWeapon.Get());
    const bool isThere = _activePacket && _activePacket->IsActiveAndEnabled();
    // The base update has just refreshed isActive on the host. It holds this back during planting,
    // when the state says laid but no packet exists yet; afterwards a packet that is gone or
    // inactive makes the next use plant again.
    if (NetworkEnviroment::IsHost() && IsLaid() && !syncData.isActive && !isThere)
        Forget();
}

void ExplosivePacketAbility::OnDisable() {
    MineAbility::OnDisable();
    BattleManager* battle = BattleManager::Instance();
    // The battle manager runs the routine because the wait has to outlast this ability. If the
    // manager is gone or inactive, the packet doesn't explode.
    if (_explodeOnDeath && _activePacket && battle && battle->IsActiveAndEnabled() && NetworkEnviroment::IsHost())
        battle->StartRoutine(ExplodeLater(_activePacket, _delayAfterDeath));
}

Engine::Routine ExplosivePacketAbility::ExplodeLater(Engine::Ref<AbstractMissile> packet, float delay) {
    co_await Engine::Seconds(delay);
    // The packet may have been destroyed or switched off during the wait, so it is checked only
    // now.
    if (packet && packet->IsActiveAndEnabled())
        packet->Explode();
}

} // namespace Game
