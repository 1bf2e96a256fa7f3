/*
 * Translates a bot's view of the match into numbers that considerations can score. Each property
 * is a small class that computes one value from the context, mostly a share between 0 and 1 or a
 * yes/no as 1 or 0. The factory creates them by type, and the container owns one of each requested
 * type and evaluates them together. Several expressions dereference the context's owner without a
 * check, so it has to be set before EvaluateProperties runs. Actions then read the results through
 * GetAIProperty.
 */
#include "abilities/AbstractAbility.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "bots/utility/AIContext.h"
#include "bots/utility/AIProperty.h"
#include "bots/utility/CharacterExtensions.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Format.h"
#include "weapons/AbstractWeapon.h"

namespace Game::AI {

using Engine::Mathf::Clamp01;
using Extensions = CharacterExtensions;

// The line about the bag on the ground prints objectiveIsActive, so it follows whatever set that
// flag. Characters that are null appear as NONE.
std::string AIContext::DebugInfo() const {
    const auto nameOf = [](const Character* character) {
        return character ? character->battleLogic->playerName : std::string("NONE");
    };
    return Engine::Format("Attack Target: {0}\nSelected Enemy: {1}\nPotential Enemy: {2}\nBag is on ground: {3}\n"
                          "Bot have bag: {4}\nAggression: {5}",
                          nameOf(attackTarget), nameOf(selectedEnemy), nameOf(potentialEnemy), objectiveIsActive,
                          HasBag(), aggression);
}

namespace {

// Gives how full the clip is: 15 rounds in a clip of 30 make 0.5. No weapon, or one with a
// capacity of 0, gives 0, which also avoids a division by zero.
float LoadedShare(const AbstractWeapon* weapon) {
    return weapon && weapon->ClipCapacity() != 0
               ? static_cast<float>(weapon->syncData.ammoAmount) / static_cast<float>(weapon->ClipCapacity())
               : 0;
}

// A character without a dash slot, or with a slot that holds no ability, simply can't dash;
// otherwise the ability itself decides.
bool CanDash(const Character& character) {
    const AbstractAbility* dash = character.dash ? character.dash->Ability() : nullptr;
    return dash && dash->CanUse(character);
}

// Distance relative to the scan radius, cut off at 1: with a radius of 50, an enemy 20 away gives
// 0.4 and one 80 away gives 1. An invalid target also gives 1, so it looks as far off as possible
// instead of close. The radius must be above 0, since it is the divisor.
float DistanceShare(const AIContext& context, const Character* enemy) {
    return Extensions::IsValidTarget(enemy)
               ? Clamp01(Extensions::DistanceTo(*context.owner, enemy) / context.scanRadius)
               : 1;
}

// The same scale for places. A missing place counts as 1, so a bot without a destination doesn't
// seem to have arrived.
float DistanceShare(const AIContext& context, const std::optional<Engine::Vector3>& place) {
    return place ? Clamp01(Extensions::DistanceTo(*context.owner, *place) / context.scanRadius) : 1;
}

} // namespace

// Defines a property class whose whole evaluation is one expression over the context. The cast
// lets booleans, counts and shares all come out as float, with true as 1 and false as 0.
// Properties that keep state between evaluations, or need several statements, are written out as
// classes instead.
#define PROPERTY(Class, expression)                                                                                    \
    class Class : public AIProperty {                                                                                  \
        float EvaluateNormalizedValue(const AIContext& context) override {                                             \
            return static_cast<float>(expression);                                                                     \
        }                                                                                                              \
    };

// The weapon and reload properties here test the owner first and give 0 without one.
PROPERTY(AttackTargetHealthAIProperty, Extensions::HealthNormalized(context.attackTarget))
PROPERTY(HasAttackTargetAIProperty, context.attackTarget != nullptr)

PROPERTY(PrimaryWeaponEquippedAIProperty, context.owner && !context.owner->weapon->sync.isSecondaryWeaponSelected)
PROPERTY(PrimaryWeaponAmmoAIProperty, context.owner ? LoadedShare(context.owner->weapon->PrimaryWeapon()) : 0)
PROPERTY(SecondaryWeaponEquippedAIProperty, context.owner&& context.owner->weapon->sync.isSecondaryWeaponSelected)
PROPERTY(SecondaryWeaponAmmoAIProperty, context.owner ? LoadedShare(context.owner->weapon->SecondaryWeapon()) : 0)
PROPERTY(ReloadingAIProperty, context.owner&& context.owner->reload->sync.isReloading)

class CurrentWeaponAmmoAIProperty : public AIProperty {
    float EvaluateNormalizedValue(const AIContext& context) override {
        const AbstractWeapon* weapon = context.owner ? context.owner->weapon->CurrentFireWeapon() : nullptr;
        // An amount of -1 marks endless ammunition. It has to be caught before LoadedShare, which
        // would turn it into a small negative share and make the weapon look worse than empty;
        // here it counts as a full clip.
        const bool isEndless = weapon && weapon->syncData.ammoAmount == -1;
        return isEndless ? 1 : LoadedShare(weapon);
    }
};

// From here on most expressions expect an owner. The ones about who has the bag test the carrier
// first, because with no carrier and no enemy the two null pointers would compare equal and report
// a bag that nobody holds. A bot that carries the bag itself isn't counted as having a friendly
// carrier, so that property and CharacterHasMoneyBag are never both 1.
PROPERTY(CharacterHealthAIProperty, Extensions::HealthNormalized(context.owner))
PROPERTY(AggressionAIProperty, context.aggression)
PROPERTY(CanDashAIProperty, CanDash(*context.owner))

PROPERTY(DistanceToSelectedEnemyAIProperty, DistanceShare(context, context.selectedEnemy))
PROPERTY(SelectedEnemyIsVisibleAIProperty, Extensions::CanSee(*context.owner, context.selectedEnemy))
PROPERTY(SelectedEnemyHealthAIProperty, Extensions::HealthNormalized(context.selectedEnemy))
PROPERTY(SelectedEnemyInEffectiveWeaponRangeAIProperty,
         Extensions::WeaponEffectivness(*context.owner, context.selectedEnemy))
PROPERTY(DistanceToPotentialEnemyAIProperty, DistanceShare(context, context.potentialEnemy))
PROPERTY(PotentialEnemyIsVisibleAIProperty, Extensions::CanSee(*context.owner, context.potentialEnemy))
PROPERTY(PotentialEnemyHealthAIProperty, Extensions::HealthNormalized(context.potentialEnemy))
PROPERTY(PotentialEnemyInEffectiveWeaponRangeAIProperty,
         Extensions::WeaponEffectivness(*context.owner, context.potentialEnemy))
PROPERTY(SelectedEnemyisAliveAIProperty, Extensions::IsValidTarget(context.selectedEnemy))
PROPERTY(PotentialEnemyHasBagAiProprety, context.bagCarier&& context.bagCarier == context.potentialEnemy)
PROPERTY(SelectedEnemyHasBagAIProperty, context.bagCarier&& context.bagCarier == context.selectedEnemy)

PROPERTY(ObjectiveIsActiveAIProperty, context.objectiveIsActive)
PROPERTY(DistanceToObjectiveAIProperty, DistanceShare(context, std::optional(context.objectivePosition)))
PROPERTY(CharacterHasMoneyBagAIProperty, context.HasBag())
PROPERTY(DistanceToFriendlyRespawnAIProperty, DistanceShare(context, std::optional(context.respawnPosition)))
PROPERTY(DistanceToDestintionAIProperty, DistanceShare(context, context.destination))
PROPERTY(FriendlyCharacterHasBagAIProperty,
         context.bagCarier && !context.HasBag() && context.bagCarier->Team() == context.owner->Team())
PROPERTY(HavePathToObjectiveAIProperty, context.objectiveIsReachable)
PROPERTY(DistanceToSecondaryObjective, DistanceShare(context, context.secondaryObjectivePosition))

#undef PROPERTY

class RelativeWinAIProperty : public AIProperty {
    float EvaluateNormalizedValue(const AIContext& context) override {
        const TeamId team = context.owner->Team();
        const int lead = context.swatScore - context.gangScore;
        // Shifts the lead as seen by the bot's team so that a tie lands at 0.5. With SWAT at 30
        // and GANG at 10, a SWAT bot gets (20 + 100) / 200 = 0.6 and a GANG bot 0.4; other teams
        // get 0.5. Nothing clamps the result, so it stays within 0 to 1 only while the lead is at
        // most 100 either way.
        return static_cast<float>((team == TeamId::SWAT ? lead : team == TeamId::GANG ? -lead : 0) + 100) / 200;
    }
};

// Keeps its number for a while.
class RandomNumberAIProperty : public AIProperty {
    float EvaluateNormalizedValue(const AIContext& context) override {
        const GameTime now = Vexnet::NetworkEnviroment::Now();
        // The number is drawn again only once the time is up, so choices based on it don't flicker
        // between evaluations. With a checkRandomTime of 0 the deadline is the present moment, and
        // each evaluation draws anew.
        if (now >= _timeout) {
            _timeout = now + GameTime::Seconds(context.checkRandomTime);
            _result = Utils::RandomUtils::Next(1.0f);
        }
        return _result;
    }

    // Both live in the property object, so they last as long as the container that owns it, and
    // separate containers draw separately.
    GameTime _timeout;
    float _result = 0;
};

// A new property type needs a class above, a case here and an enumerator.
// DistanceToSecondaryObjective is both an enumerator and a class, hence the qualified names in its
// case: after the using enum, the bare name means the enumerator and couldn't serve as the class.
std::unique_ptr<AIProperty> AIPropertyFactory::CreateProperty(AIPropertyType type) {
    using enum AIPropertyType;
    switch (type) {
#define CASE(value, Class)                                                                                             \
    case value:                                                                                                        \
        return std::make_unique<Class>();
        CASE(AttackTargetHealth, AttackTargetHealthAIProperty)
        CASE(HasAttackTarget, HasAttackTargetAIProperty)
        CASE(PrimaryWeaponEquipped, PrimaryWeaponEquippedAIProperty)
        CASE(PrimaryWeaponAmmo, PrimaryWeaponAmmoAIProperty)
        CASE(SecondaryWeaponEquipped, SecondaryWeaponEquippedAIProperty)
        CASE(SecondaryWeaponAmmo, SecondaryWeaponAmmoAIProperty)
        CASE(Reloading, ReloadingAIProperty)
        CASE(CurrentWeaponAmmo, CurrentWeaponAmmoAIProperty)
        CASE(CharacterHealth, CharacterHealthAIProperty)
        CASE(Aggression, AggressionAIProperty)
        CASE(CanDash, CanDashAIProperty)
        CASE(DistanceToSelectedEnemy, DistanceToSelectedEnemyAIProperty)
        CASE(SelectedEnemyIsVisible, SelectedEnemyIsVisibleAIProperty)
        CASE(SelectedEnemyHealth, SelectedEnemyHealthAIProperty)
        CASE(SelectedEnemyInEffectiveWeaponRange, SelectedEnemyInEffectiveWeaponRangeAIProperty)
        CASE(DistanceToPotentialEnemy, DistanceToPotentialEnemyAIProperty)
        CASE(PotentialEnemyIsVisible, PotentialEnemyIsVisibleAIProperty)
        CASE(PotentialEnemyHealth, PotentialEnemyHealthAIProperty)
        CASE(PotentialEnemyInEffectiveWeaponRange, PotentialEnemyInEffectiveWeaponRangeAIProperty)
        CASE(SelectedEnemyIsAlive, SelectedEnemyisAliveAIProperty)
        CASE(PotentialEnemyHasBag, PotentialEnemyHasBagAiProprety)
        CASE(SelectedEnemyHasBag, SelectedEnemyHasBagAIProperty)
        CASE(ObjectiveIsActive, ObjectiveIsActiveAIProperty)
        CASE(DistanceToObjective, DistanceToObjectiveAIProperty)
        CASE(CharacterHasMoneyBag, CharacterHasMoneyBagAIProperty)
        CASE(DistanceToFriendlyRespawn, DistanceToFriendlyRespawnAIProperty)
        CASE(DistanceToDestintion, DistanceToDestintionAIProperty)
        CASE(FriendlyCharacterHasBag, FriendlyCharacterHasBagAIProperty)
        CASE(RelativeWin, RelativeWinAIProperty)
        CASE(HavePathToObjective, HavePathToObjectiveAIProperty)
        CASE(AIPropertyType::DistanceToSecondaryObjective, AI::DistanceToSecondaryObjective)
        CASE(RandomNumber, RandomNumberAIProperty)
#undef CASE
    default:
        // Types without a case get no object. AddAIProperty then stores nothing, and
        // considerations that ask for such a type read 0.
        return nullptr;
    }
}

// Considerations of several actions and agents may ask for the same type. Adding it once lets them
// share a single value and keeps a stateful property, such as the random number, the same for all
// of them.
void AIPropertiesContainer::AddAIProperty(AIPropertyType type) {
    if (GetAIProperty(type))
        return;
    if (auto property = AIPropertyFactory::CreateProperty(type))
        _propeties.emplace_back(type, std::move(property));
}

// A linear search by type; null means that the type was never added or that the factory has no
// class for it, so callers have to check. The container keeps ownership of what it returns.
const AIProperty* AIPropertiesContainer::GetAIProperty(AIPropertyType type) const {
    for (const auto& [known, property] : _propeties)
        if (known == type)
            return property.get();
    return nullptr;
}

// Refreshes the properties in the order in which they were added. Call it with the current context
// before the agents choose, since scoring only reads the stored values and doesn't recompute them.
void AIPropertiesContainer::EvaluateProperties(const AIContext& context) {
    for (const auto& [type, property] : _propeties)
        property->Evaluate(context);
}

} // namespace Game::AI
