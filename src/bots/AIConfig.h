#pragma once

#include "battle/BattlePlayer.h"
#include "config/model/AbstractEnum.h"
#include "content/loadout/CharacterSpawnData.h"
#include "core/frame/ConfigSingleton.h"
#include "engine/json/Json.h"
#include "engine/math/AnimationCurve.h"
#include "meta/ItemRarity.h"

namespace Game {

class AbstractGameLogic;

// Everything about bots: who they are, what they carry and how well they play.
class AIConfig : public Utils::ConfigSingleton<AIConfig> {
    REFLECTED(AIConfig)

public:
    struct BotData {
        REFLECTED_RECORD(BotData)
        int weight = 0;
        int minRating = 0; // of the player against whom it fits
        int maxRating = 0;
        CharacterSpawnData::Weapon primaryWeapon;
        CharacterSpawnData::Weapon secondaryWeapon;
        CharacterSpawnData::Hero hero;
        CharacterSpawnData::Ability firstAbility;
        CharacterSpawnData::Ability secondAbility;
        AI::AbstractBehaviour* ai = nullptr;

        Engine::Json ExportData() const;
    };

    struct BotWeaponSkinRarityData {
        REFLECTED_RECORD(BotWeaponSkinRarityData)
        int defaultSkinProbability = 0;
        int minRating = 0;
        int maxRating = 0;
        std::vector<Meta::ItemRarity> values;
    };

    struct NavigationSettings {
        REFLECTED_RECORD(NavigationSettings)
        float influenceDistance = 0;
        Engine::AnimationCurve falloffCurve;
        float influenceUpdateTime = 0;
        float homeBaseInfluence = 0;
        float minControlUpdate = 0;
        float maxControlUpdate = 0;
        int maxNumberOfBotsOnPoints = 0;
        int numberOfHighTensionPointsToSelectFrom = 0;
        float checkBagTimePeriod = 0;
        int numberOfCloseToBagPoints = 0;
        int numberOfHighTensionClosestPoints = 0;
    };

    // How well bots of these ratings aim: how late they notice where the target went, in seconds, and by how many
    // degrees they are off.
    struct AimSettings {
        REFLECTED_RECORD(AimSettings)
        int minRating = 0;
        int maxRating = 0;
        float minTargetPositionLag = 0;
        float maxTargetPositionLag = 0;
        float bestTargetPositionAccuracy = 0;
        float worstTargetPositionAccuracy = 0;
    };

    struct UtilityAISettings {
        REFLECTED_RECORD(UtilityAISettings)
        // All zero, a perfect shot, for a rating that no entry covers.
        AimSettings GetAimSettings(int rating) const;
        // What a further entry starts from in authoring tools.
        AimSettings AddAimSettings() const { return aimSettings.empty() ? AimSettings() : aimSettings.back(); }

        float scanRadius = 0;
        float retreatRadius = 0;
        float retreatDistance = 0;
        float minAggression = 0;
        float maxAggression = 0;
        float minRandomDistance = 0;
        float maxRandomDistance = 0;
        float minPointsUpdateTime = 0;
        float maxPointsUpdateTime = 0;
        std::vector<AimSettings> aimSettings;
        float reloadTimeout = 0;
    };

    // How well a weapon class does over the share of its reach.
    struct WeaponEffectiveCurve {
        REFLECTED_RECORD(WeaponEffectiveCurve)
        Data::WeaponClass weaponClass;
        Engine::AnimationCurve curve;
    };

    // Those of the list that are short enough for an account, each once.
    std::vector<std::string> BotNames() const;
    // In whatever letters: over heads all are large.
    static void RemoveName(std::vector<std::string>& names, std::string_view taken);
    const Engine::AnimationCurve* GetWeaponEffectiveRangeCurve(Data::WeaponClass weaponClass) const;
    AI::AbstractBehaviour* GetAI(const BotData& bot, const AbstractGameLogic* gameLogic) const;
    std::shared_ptr<BattleManager::Player>
    GenerateRandomBotPlayer(const BotData& bot, const std::vector<std::string>& names, TeamId team) const;

    // The server's copy of the tables.
    Engine::Json ExportBotsData() const;
    Engine::Json ExportBotWeaponSkinRaritiesData() const;

    Engine::AnimationCurve ratingDamageMultCurve = Engine::AnimationCurve::Constant(1);
    int stupidityRatingThreshold = 0;
    std::vector<BotData> bots;
    std::vector<BotWeaponSkinRarityData> botWeaponSkinRarities;
    std::string botNames; // one on each line
    std::vector<AI::AbstractBehaviour*> botBehaviours;
    NavigationSettings navigationSettings;
    UtilityAISettings aISettings;
    std::vector<WeaponEffectiveCurve> weaponCurves;

private:
    AI::AbstractBehaviour* _battleRoyaleBehaviour = nullptr;
};

} // namespace Game
