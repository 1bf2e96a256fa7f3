/*
 * Decides whether a close strike would land, and lands it after a delay. CheckCanAttack looks for
 * one enemy or target in the cone with a clear line to it. MakeAttack starts Strike as a routine
 * of the battle, which waits, checks weapon and owner again, moves the cone to where the owner
 * looks now and calls Hit. Hit works on whoever is in the cone at that moment, not on whom the
 * check had found.
 */
#include "weapons/MeleeWeapon.h"

#include "abilities/AbstractAbility.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/vehicles/RollingBall.h"
#include "characters/weapon/AimLogic.h"
#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "engine/world/Time.h"
#include "weapons/damage/ImpactDealer.h"

#include <algorithm>

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(MeleeWeapon, AbstractWeapon, FIELD(_damageSettings), FIELD(_causedBuffs), FIELD(_damageDelay))

void MeleeWeapon::OnSpawn(const Order& order, const Game::WeaponData& data) {
    _damageSettings.ApplyUpgrades(data, order.weapon.level, order.attached);
    if (!order.abilityOwner)
        return;
    // Upgrades of buffs are kept by buff id, and Hit looks them up when it applies the buff. A
    // weapon without an ability keeps none.
    for (const AbilityData::UpgradeModifier* modifier : order.abilityOwner->UpgradeModifiers())
        if (modifier->type == AbilityData::UpgradeModifier::Type::BuffUpgrade)
            _buffUpgrades.Add(modifier->buffId, modifier->buffUpgrades);
}

void MeleeWeapon::ResetModifiedValues() {
    AbstractWeapon::ResetModifiedValues();
    _causedBuffs.Reset();
}

// The cone stands at the owner's point of view, not at the weapon. Strike calls this once more
// before the blow, since the place may be out of date by then.
void MeleeWeapon::UpdateViewCones(const Character& owner, AbstractWeaponSettings& settings) {
    AbstractWeapon::UpdateViewCones(owner, settings);
    static_cast<MeleeWeaponSettings&>(settings).viewCone->GetTransform().SetPositionAndRotation(
        owner.aim->GetPointOfViewPosition(), owner.aim->GetPointOfViewRotation());
}

// The modificators stretch the cone for this test alone and leave the cone itself as it is. The
// target's radius goes in as well, so the point needn't be inside by itself.
bool MeleeWeapon::IsInside(const Utils::EllipticCone& viewCone, const BattleEntityBase& target,
                           const Vector3& point) const {
    const WeaponModificators::Values& values = Modificators().values;
    return viewCone.IsInside(point, target.MeleeTargetRadius(), values.MeleeAngleMult, values.MeleeAngleMult,
                             values.MeleeRangeMult);
}

// Stricter than Hit: the target's point must be in the cone, and nothing on the aim layer may
// stand between. Triggers don't block the line. A target without a melee point can't be reached.
bool MeleeWeapon::CanReach(const Character& owner, const Utils::EllipticCone& viewCone,
                           const BattleEntityBase& target) const {
    if (!target.meleeTarget)
        return false;
    const Vector3& point = target.meleeTarget->Position();
    return IsInside(viewCone, target, point) &&
           !Engine::Physics::Linecast(
               viewCone.WorldPosition(), point,
               {static_cast<std::uint32_t>(owner.aim->AimLayer()), Engine::TriggerQuery::Ignore});
}

// Refuses without settings for the owner, inside a controllable, while a fall forbids attacks, or
// while one of the two abilities blocks melee. Otherwise one enemy or one enemy target within
// reach is enough. The cone is read where it stands, so UpdateViewCones has to come first.
bool MeleeWeapon::CheckCanAttack(const Character* owner) {
    const auto* settings = static_cast<const MeleeWeaponSettings*>(GetSettings(owner));
    const auto blocks = [](const CharacterLogic::AbilityLogic* slot) {
        return slot && slot->Ability() && slot->Ability()->BlockMeleeWeaponUsage();
    };
    if (!settings || owner->InsideControllable() || (owner->fallLogic && !owner->fallLogic->CanAttack()) ||
        blocks(owner->firstAbility) || blocks(owner->secondAbility))
        return false;
    const BattleManager& battle = *BattleManager::Instance();
    const TeamId team = owner->Team();
    const auto isInReach = [&](const BattleEntityBase* target) {
        return CanReach(*owner, *settings->viewCone, *target);
    };
    return std::ranges::any_of(*battle.GetBEnemies(team),
                               [&](const BattleEntity* enemy) {
                                   return enemy->IsActiveAndEnabled() && enemy->CanBeAttacked() && isInReach(enemy);
                               }) ||
           std::ranges::any_of(*battle.GetEnemyTargets(team), isInReach);
}

// Clients start no strike, so the damage is worked out once, where the battle is decided.
void MeleeWeapon::MakeAttack(Character* owner, GameTime) {
    // There it goes on while the weapon is put away.
    if (!NetworkEnviroment::IsClient())
        BattleManager::Instance()->StartRoutine(Strike(this, owner));
}

Engine::Routine MeleeWeapon::Strike(Engine::Ref<MeleeWeapon> weapon, Engine::Ref<Character> owner) {
    // Picked once, before the delay: what the owner does meanwhile moves the cone but doesn't
    // exchange it for another.
    auto* settings = static_cast<MeleeWeaponSettings*>(weapon->GetSettings(owner.Get()));
    if (!settings)
        co_return;
    // Counts down in physics steps and may overshoot by part of one. With a delay of 0.05 and
    // steps of 0.02, what is left goes 0.05, 0.03, 0.01, so it waits three steps. A delay of 0
    // strikes at once.
    for (float delay = weapon->_damageDelay; delay > 0; delay -= Engine::Time::FixedDeltaTime())
        co_await Engine::FixedStep();
    // Weapon and owner may both have gone during the wait, which is why they are held as Ref and
    // tested before use. An owner who can no longer fight loses the strike, unless it is his last
    // breath.
    if (!weapon || !owner || !owner->battleLogic->sync.isActiveAvatar ||
        (!owner->Health()->IsCapable() && !owner->IsLastBreath()))
        co_return;
    weapon->UpdateViewCones(*owner, *settings); // he has gone on since he began
    weapon->Hit(*owner, *settings->viewCone);
}

namespace {

// Hit walks over such a copy, because a death during the loop would change the list under its
// iterator.
template <class T>
Engine::BriefList<T> Copy(const std::vector<T>& list) {
    return {list.begin(), list.end()};
}

} // namespace

void MeleeWeapon::Hit(Character& owner, const Utils::EllipticCone& viewCone) {
    const BattleManager& battle = *BattleManager::Instance();
    const TeamId team = owner.Team();
    Engine::BriefList<const Health*> struck;
    // Takes from each health at most once per strike, even if several bodies lead to the same one.
    // The product of base damage, the weapon's modificator and the target's own factor is cut to a
    // whole number: 24.9 takes 24.
    const auto hurt = [&](Health& health, float mult, const ImpactDealer& dealer) {
        if (std::ranges::find(struck, &health) != struck.end())
            return;
        struck.push_back(&health);
        const float damage = _damageSettings.GetDamage(health) * Modificators().values.MeleeWeaponDamageMult * mult;
        health.SetValue(health.GetValue() - static_cast<int>(damage), dealer);
    };
    // Whoever dies leaves the battle's own lists.
    for (const BattleEntity* enemy : Copy(*battle.GetBEnemies(team))) {
        // A character that stands isn't struck where its body lay before.
        const Character* character = enemy->IsActiveAndEnabled() ? battle.GetCharacter(enemy) : nullptr;
        if (!character || !character->battleLogic->sync.isActiveAvatar || character->Health()->IsDead ||
            (character->fallLogic && !character->fallLogic->IsValidAttackTarget()))
            continue;
        // One aim point inside the cone is enough, and the search stops there.
        bool isReached = false;
        for (int i = 0; i < enemy->GetAimTargetsCount() && !isReached; ++i)
            isReached = IsInside(viewCone, *enemy, enemy->GetAimTarget(i)->Position());
        const CharacterLogic::ModificatorsLogic* protection = character->modificators;
        const float avoidance = protection ? protection->avoidMeleeDamageChance : 0;
        // The test for a chance above 0 comes first: a draw of exactly 0 would otherwise count as
        // avoided for somebody without any chance. It also spares the draw. Who avoids the blow
        // gets no buffs either.
        if (!isReached || (avoidance > 0 && Engine::Random::Rules().Value() <= avoidance))
            continue;
        // The health that pays is the one ArmourOf names, which needn't be the character's own.
        // The buffs below go to the character in either case, even if that health has already been
        // struck.
        hurt(RollingBallControllable::ArmourOf(*character), protection ? protection->meleeIncomeDamageMult : 1,
             {&owner, DamageType()});
        // A buff without upgrades is applied with an empty list.
        for (const Data::BuffId id : CausedBuffs())
            if (const BuffUpgrades::List* upgrades = _buffUpgrades.Get(id); character->buffLogic)
                character->buffLogic->ApplyBuff(id, {&owner, DamageType()},
                                                upgrades ? *upgrades : BuffUpgrades::List());
    }
    // Targets that aren't characters have a single melee point, no protection and no buffs, and
    // the damage is credited to nobody.
    for (const BattleTarget* target : Copy(*battle.GetEnemyTargets(team)))
        if (!target->Health()->IsDead && target->meleeTarget &&
            IsInside(viewCone, *target, target->meleeTarget->Position()))
            hurt(*target->Health(), 1, ImpactDealer::empty);
}

} // namespace Game
