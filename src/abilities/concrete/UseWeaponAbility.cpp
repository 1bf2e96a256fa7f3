/*
 * Spawns a weapon for the ability and has the owner attack with it. Use first passes on the aim,
 * then either attacks at once, for an owner who sits in a controllable, or hands the weapon to the
 * owner's weapon logic for a number of shots. On the host UpdateLogic then derives
 * syncData.isActive from the weapon he must use. Separate checks tell bots whether a use pays off,
 * and two subclasses change the missile count and the choice of a target.
 */
#include "abilities/concrete/UseWeaponAbility.h"

#include "abilities/concrete/AbilityUtils.h"
#include "abilities/concrete/FadeAbility.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/scene/SceneObject.h"
#include "weapons/WallCheck.h"
#include "weapons/missiles/AirStrikeWeapon.h"
#include "weapons/missiles/Rockets.h"
#include "weapons/special/HookWeapon.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(UseWeaponAbility, ChanceAbility, FIELD(_weaponId), FIELD(_shotsCount), FIELD(_hasAbilityCounter),
        FIELD(_checkForControllable), FIELD(_shouldCheckOtherCharacters), FIELD(_activationAngle), FIELD(_minUseRadius),
        FIELD(_maxUseDistance), FIELD(_useOnFellCharacters), FIELD(_useOnEnemies), FIELD(_aimForHeal), FIELD(_freeWay),
        FIELD(_useCenterMapDistanceCheck), FIELD(_centerMapDistance))
REFLECT(MissileDefenseAbility, UseWeaponAbility)
REFLECT(RocketsUlt, UseWeaponAbility, FIELD(_useRadius))

int UseWeaponAbility::MissilesCount() const {
    const auto* airStrike = dynamic_cast<const AirStrikeWeapon*>(WeaponTemplate());
    return airStrike ? airStrike->MissilesPerShot() : ChanceAbility::MissilesCount();
}

float UseWeaponAbility::Duration() const {
    return WeaponTemplate() ? WeaponTemplate()->Duration() : 0;
}

void UseWeaponAbility::SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) {
    _weaponInstance = SpawnWeapon(_weaponId, owner, spawner, networkId);
}

MissileWeapon* UseWeaponAbility::WeaponOfMissiles() const {
    // The cast gives null also while _weaponInstance is still empty, so callers need one check for
    // both cases.
    return dynamic_cast<MissileWeapon*>(_weaponInstance.Get());
}

int UseWeaponAbility::AbilityCountMax() const {
    const MissileWeapon* weapon = WeaponOfMissiles();
    return weapon ? static_cast<int>(weapon->Missiles().size()) : 0;
}

int UseWeaponAbility::AbilityCount() const {
    const MissileWeapon* weapon = WeaponOfMissiles();
    // AbilityCountMax is virtual, so a subclass with another maximum gets its own remainder: 4 at
    // most with 1 active leaves 3.
    return weapon ? AbilityCountMax() - weapon->ActiveMissilesLength() : 0;
}

// Whoever sits in something has no hands for the throw.
bool UseWeaponAbility::IsAnimationless(const Character& owner) const {
    return _checkForControllable && owner.CurrentControllable();
}

bool UseWeaponAbility::CanUse(const Character& owner) const {
    return ChanceAbility::CanUse(owner) && _weaponInstance && _weaponInstance->CanAttack(&owner) &&
           _weaponInstance->HasRoom(owner);
}

void UseWeaponAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    // Has to come before the attack, since it sets up the next one. When the power doesn't depend
    // on the drag, it is a plain 1.
    if (input.isActive && HasDraggableActivation())
        _weaponInstance->ModifyPowerAndDirectionForNextAttack(input.direction,
                                                              _powerDependsOnDragStrength ? input.power : 1);
    ChanceAbility::Use(owner, cooldownMult, input);
    if (IsAnimationless(owner)) {
        _weaponInstance->Attack(&owner, NetworkEnviroment::Now());
    } else {
        owner.weapon->SetMustUseWeapon(_weaponInstance.Get(), true, _shotsCount, false);
        // Set here at once; from then on UpdateLogic recomputes it on the host.
        syncData.isActive = true;
    }
    FadeAbility::EndFor(owner);
}

void UseWeaponAbility::UpdateLogic(Character& owner) {
    ChanceAbility::UpdateLogic(owner);
    if (!NetworkEnviroment::IsHost() || !_weaponInstance)
        return;
    // A hook that is still out keeps the ability active even after the weapon is no longer the one
    // that must be used.
    const auto* hook = dynamic_cast<const HookWeapon*>(_weaponInstance.Get());
    syncData.isActive = owner.weapon->MustUseWeapon() == _weaponInstance.Get() ||
                        (hook && hook->Hook() && hook->Hook()->IsActiveSelf());
}

bool UseWeaponAbility::IsTargetForAI(const Character& owner, const Character& other) const {
    constexpr float hurtMyself = 0.5f, hurt = 0.8f;
    const auto isBelow = [&](float share) {
        return static_cast<float>(other.Health()->GetValue()) <
               share * static_cast<float>(other.Health()->GetMaxValue());
    };
    // The owner himself passes here without a test of team, sector or distance, at 499 of 1000
    // health but not at 500. The last condition below asks for less than 800 instead.
    if (&other == &owner && _aimForHeal && isBelow(hurtMyself))
        return true;
    // The comparison of two bools covers both settings: with _useOnEnemies the teams must differ,
    // without it they must be equal.
    return (other.Team() != owner.Team()) == _useOnEnemies && !other.Health()->IsDead &&
           (_useOnFellCharacters || !AbilityUtils::IsFell(other)) &&
           AbilityUtils::IsAhead(owner, other, _minUseRadius, _maxUseDistance, _activationAngle) &&
           (!_aimForHeal || isBelow(hurt));
}

bool UseWeaponAbility::HasReasonForAI(const Character& owner) const {
    const auto& all = BattleManager::Instance()->Characters();
    if (_shouldCheckOtherCharacters && std::none_of(all.begin(), all.end(), [&](const Character* other) {
            return other && IsTargetForAI(owner, *other);
        }))
        return false;
    const Vector3& place = owner.WorldPosition();
    constexpr float handHeight = 1.6f;
    if (_freeWay > 0 && Engine::Physics::Raycast(place + Vector3::Up() * handHeight, owner.GetTransform().Forward(),
                                                 _freeWay, WallFilter()))
        return false;
    // Height is left out, and the limit itself is already outside: at x 24 and z 32 the distance
    // is 40, which fails a limit of 40.
    return !_useCenterMapDistanceCheck || std::hypot(place.x, place.z) < _centerMapDistance;
}

int MissileDefenseAbility::AbilityCountMax() const {
    const MissileWeapon* weapon = WeaponOfMissiles();
    // Counts the ids reserved for the weapon instead of the entries in its missile list.
    return weapon ? weapon->NetworkIdentity()->reservedIdsCount : 0;
}

Character* RocketsUlt::FindTarget(const Character& owner) const {
    Character* nearest = nullptr;
    // Starts at the radius, so an enemy exactly at it still counts. On a tie the first one stays:
    // with a radius of 10, the distances 10, 7 and 7 pick the second character.
    float least = _useRadius;
    for (Character* other : BattleManager::Instance()->Characters()) {
        if (!other || other->Team() == owner.Team() || !other->Health()->IsCapable())
            continue;
        const float distance = Vector3::Distance(owner.WorldPosition(), other->WorldPosition());
        if (!other->battleLogic->sync.isActiveAvatar || distance > least || (nearest && distance == least))
            continue;
        nearest = other;
        least = distance;
    }
    return nearest;
}

bool RocketsUlt::CanUse(const Character& owner) const {
    Character* target = FindTarget(owner);
    if (!target)
        return false;
    // Targets are set before the base check, so the rockets get a new one even if that check then
    // refuses the use.
    if (const MissileWeapon* weapon = WeaponOfMissiles())
        for (const MissileWeapon::PriorityMissile& slot : weapon->Missiles())
            if (auto* rocket = dynamic_cast<HomingMissile*>(slot.missile.Get()))
                rocket->SetTarget(target);
    return UseWeaponAbility::CanUse(owner);
}

} // namespace Game
