#pragma once

#include "engine/reflect/Reflect.h"

#include <memory>
#include <vector>

namespace Game::AI {

struct AIContext;

// What a bot can ask about its situation. The round numbers are headings.
enum class AIPropertyType : std::int32_t {
    AttackTarget = 0,
    AttackTargetHealth = 1,
    HasAttackTarget = 2,
    Weapon = 100,
    PrimaryWeaponEquipped = 101,
    PrimaryWeaponAmmo = 102,
    SecondaryWeaponEquipped = 103,
    SecondaryWeaponAmmo = 104,
    Reloading = 105,
    CurrentWeaponAmmo = 106,
    CharacterState = 200,
    CharacterHealth = 201,
    Aggression = 202,
    CanDash = 203,
    Enemies = 300,
    DistanceToSelectedEnemy = 301,
    SelectedEnemyIsVisible = 302,
    SelectedEnemyHealth = 303,
    SelectedEnemyInEffectiveWeaponRange = 304,
    DistanceToPotentialEnemy = 305,
    PotentialEnemyIsVisible = 306,
    PotentialEnemyHealth = 307,
    PotentialEnemyInEffectiveWeaponRange = 308,
    SelectedEnemyIsAlive = 309,
    PotentialEnemyHasBag = 310,
    SelectedEnemyHasBag = 311,
    Objective = 400,
    ObjectiveIsActive = 401,
    DistanceToObjective = 402,
    CharacterHasMoneyBag = 403,
    DistanceToFriendlyRespawn = 404,
    DistanceToDestintion = 405,
    FriendlyCharacterHasBag = 406,
    RelativeWin = 407,
    HavePathToObjective = 408,
    DistanceToSecondaryObjective = 409,
    Misc = 500,
    RandomNumber = 501
};

// One number about a bot's situation, as a rule between 0 and 1.
class AIProperty {
public:
    virtual ~AIProperty() = default;
    void Evaluate(const AIContext& context) { NormalizedValue = EvaluateNormalizedValue(context); }

    float NormalizedValue = 0; // as last computed

private:
    virtual float EvaluateNormalizedValue(const AIContext& context) = 0;
};

struct AIPropertyFactory {
    // Null for a heading.
    static std::unique_ptr<AIProperty> CreateProperty(AIPropertyType type);
};

// The properties that a bot's considerations read, each computed once in its turn.
class AIPropertiesContainer {
public:
    void AddAIProperty(AIPropertyType type);
    // Null when it was never added.
    const AIProperty* GetAIProperty(AIPropertyType type) const;
    void EvaluateProperties(const AIContext& context);

private:
    std::vector<std::pair<AIPropertyType, std::unique_ptr<AIProperty>>> _propeties;
};

} // namespace Game::AI

template <>
inline constexpr int Engine::EnumReach<Game::AI::AIPropertyType> = 503;
