#include "bots/AIConfig.h"

#include "battle/rules/AbstractGameLogic.h"
#include "bots/AbstractBehaviour.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "content/CountryCodes.h"
#include "content/battle/LevelData.h"
#include "content/cosmetics/AvatarData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/StringUtils.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "progression/KelmManProfileData.h"
#include "progression/ProgressionConfigs.h"
#include "session/DataConverters.h"

#include <algorithm>
#include <functional>

namespace Game {

REFLECT(AIConfig::BotData, Engine::NoBase, FIELD(weight), FIELD(minRating), FIELD(maxRating), FIELD(primaryWeapon),
        FIELD(secondaryWeapon), FIELD(hero), FIELD(firstAbility), FIELD(secondAbility), FIELD(ai))
REFLECT(AIConfig::BotWeaponSkinRarityData, Engine::NoBase, FIELD(defaultSkinProbability), FIELD(minRating),
        FIELD(maxRating), FIELD(values))
REFLECT(AIConfig::NavigationSettings, Engine::NoBase, FIELD(influenceDistance), FIELD(falloffCurve),
        FIELD(influenceUpdateTime), FIELD(homeBaseInfluence), FIELD(minControlUpdate), FIELD(maxControlUpdate),
        FIELD(maxNumberOfBotsOnPoints), FIELD(numberOfHighTensionPointsToSelectFrom), FIELD(checkBagTimePeriod),
        FIELD(numberOfCloseToBagPoints), FIELD(numberOfHighTensionClosestPoints))
REFLECT(AIConfig::AimSettings, Engine::NoBase, FIELD(minRating), FIELD(maxRating), FIELD(minTargetPositionLag),
        FIELD(maxTargetPositionLag), FIELD(bestTargetPositionAccuracy), FIELD(worstTargetPositionAccuracy))
REFLECT(AIConfig::UtilityAISettings, Engine::NoBase, FIELD(scanRadius), FIELD(retreatRadius), FIELD(retreatDistance),
        FIELD(minAggression), FIELD(maxAggression), FIELD(minRandomDistance), FIELD(maxRandomDistance),
        FIELD(minPointsUpdateTime), FIELD(maxPointsUpdateTime), FIELD(aimSettings), FIELD(reloadTimeout))
REFLECT(AIConfig::WeaponEffectiveCurve, Engine::NoBase, FIELD(weaponClass), FIELD(curve))
REFLECT(AIConfig, Engine::ConfigAsset, FIELD(ratingDamageMultCurve), FIELD(stupidityRatingThreshold), FIELD(bots),
        FIELD(botWeaponSkinRarities), FIELD(botNames), FIELD(botBehaviours), FIELD(_battleRoyaleBehaviour),
        FIELD(navigationSettings), FIELD(aISettings), FIELD(weaponCurves))

namespace {

std::size_t LetterCount(std::string_view text) {
    return static_cast<std::size_t>(
        std::ranges::count_if(text, [](char byte) { return (static_cast<unsigned char>(byte) & 0xC0) != 0x80; }));
}

Data::AvatarId AnyFace() {
    const std::vector<AvatarData*> avatars = AvatarsDataCollection::Instance().GetItems();
    return avatars.empty() ? Data::AvatarId() : Utils::RandomUtils::PickRandom(avatars)->AvatarId();
}

} // namespace

AIConfig::AimSettings AIConfig::UtilityAISettings::GetAimSettings(int rating) const {
    for (const AimSettings& settings : aimSettings)
        if (settings.minRating <= rating && rating <= settings.maxRating)
            return settings;
    return {};
}

std::vector<std::string> AIConfig::BotNames() const {
    const auto longest = static_cast<std::size_t>(AccountLimitationsConfig::Instance().maximumNameLength);
    std::vector<std::string> names;
    std::size_t start = 0;
    while (start < botNames.size()) {
        const std::size_t end = std::min(botNames.find_first_of("\r\n", start), botNames.size());
        std::string name = botNames.substr(start, end - start);
        name.erase(0, name.find_first_not_of(' '));
        name.erase(name.find_last_not_of(' ') + 1);
        if (!name.empty() && LetterCount(name) <= longest && std::find(names.begin(), names.end(), name) == names.end())
            names.push_back(std::move(name));
        start = end + 1;
    }
    return names;
}

void AIConfig::RemoveName(std::vector<std::string>& names, std::string_view taken) {
    using Utils::StringUtils;
    std::erase_if(names, [folded = StringUtils::Fold(taken)](const std::string& name) {
        return StringUtils::Fold(name) == folded;
    });
}

const Engine::AnimationCurve* AIConfig::GetWeaponEffectiveRangeCurve(Data::WeaponClass weaponClass) const {
    for (const WeaponEffectiveCurve& entry : weaponCurves)
        if (entry.weaponClass == weaponClass)
            return &entry.curve;
    return nullptr;
}

AI::AbstractBehaviour* AIConfig::GetAI(const BotData& bot, const AbstractGameLogic* gameLogic) const {
    return gameLogic && gameLogic->HasOneLife() ? _battleRoyaleBehaviour : bot.ai;
}

std::shared_ptr<BattleManager::Player>
AIConfig::GenerateRandomBotPlayer(const BotData& bot, const std::vector<std::string>& names, TeamId team) const {
    auto player = std::make_shared<BattleManager::Player>();
    if (!names.empty())
        player->name = Utils::RandomUtils::PickRandom(names);
    player->id = player->name;
    player->avatarId = AnyFace();
    if (const auto& countries = CountryCodes::Instance().data; !countries.empty())
        player->countryCode =
            countries[static_cast<std::size_t>(Engine::Random::Looks().Range(0, static_cast<int>(countries.size())))]
                .code;
    player->teamId = team;
    BattleManager::Player::Gear& gear = player->presets.emplace_back();
    gear.primaryWeapon = bot.primaryWeapon;
    gear.secondaryWeapon = bot.secondaryWeapon;
    gear.hero = bot.hero;
    gear.firstAbility = bot.firstAbility;
    gear.secondAbility = bot.secondAbility;
    gear.name = player->name;
    player->isPresetBlocked = {0};
    player->isBot = player->aiControlled = true;
    player->rating = Utils::RandomUtils::Next(bot.minRating, bot.maxRating);
    player->metaPresets = {std::make_shared<PlayerData::Preset>(DataConverters::ToPlayerDataPreset(gear))};
    player->patchState = PlayerPatchState(player->id, team, {});
    return player;
}

Engine::Json AIConfig::BotData::ExportData() const {
    Engine::Json preset = Engine::Json::Object();
    preset.Set("hero", hero.ExportData());
    preset.Set("primary_weapon", primaryWeapon.ExportData());
    preset.Set("secondary_weapon", secondaryWeapon.ExportData());
    preset.Set("first_ability", firstAbility.ExportData());
    preset.Set("second_ability", secondAbility.ExportData());

    const WeaponData* weapon = WeaponIdExtensions::GetData(primaryWeapon.id);
    Engine::Json json = Engine::Json::Object();
    json.Set("weight", weight);
    json.Set("min_rating", minRating);
    json.Set("max_rating", maxRating);
    json.Set("primary_weapon_class", weapon ? weapon->classType.Value() : 0);
    json.Set("preset", std::move(preset));
    return json;
}

Engine::Json AIConfig::ExportBotsData() const {
    Engine::Json list = Engine::Json::Array();
    for (const BotData& bot : bots)
        list.Add(bot.ExportData());
    return list;
}

Engine::Json AIConfig::ExportBotWeaponSkinRaritiesData() const {
    Engine::Json list = Engine::Json::Array();
    for (const BotWeaponSkinRarityData& entry : botWeaponSkinRarities) {
        Engine::Json rarities = Engine::Json::Array();
        for (const Meta::ItemRarity rarity : entry.values)
            rarities.Add(Utils::StringUtils::ToUnderscoreCase(rarity));
        Engine::Json& json = list.Add(Engine::Json::Object());
        json.Set("default_skin_probability", entry.defaultSkinProbability);
        json.Set("rarities", std::move(rarities));
        json.Set("min_rating", entry.minRating);
        json.Set("max_rating", entry.maxRating);
    }
    return list;
}

namespace {

const Data::ContentCheck heroesCheck(+[](const HeroData& hero, std::string& message) {
    if (hero.playableType != HeroData::OperatorPlayableType::Playable)
        return true;
    if (!KelmManProfilesDataCollection::Instance().GetProfileId(hero.HeroId()).IsValidValue())
        message = "he has no loadout to begin with in KelmManProfilesDataCollection";
    else if (std::ranges::none_of(AIConfig::Instance().bots,
                                  [&](const auto& bot) { return bot.hero.id == hero.HeroId(); }))
        message = "no bot of AIConfig plays him";
    return message.empty();
});

const Data::ContentCheck mindsCheck(+[](const AIConfig::BotData& bot, std::string& message) {
    message = "it has no ai, so it would only stand there";
    return bot.ai != nullptr;
});

// Online each of them brings the avatars of all, which need numbers of their own.
const Data::ContentCheck countCheck(+[](const AIConfig& config, std::string& message) {
    constexpr std::size_t most = 8;
    message = Engine::Format("{0} bots are too many for an online match, which has numbers for {1}", config.bots.size(),
                             most);
    return config.bots.size() <= most;
});

// Names are ids: those who share one would be the same player.
const Data::ContentCheck namesCheck(+[](const AIConfig& config, std::string& message) {
    std::size_t places = 0;
    for (const LevelData* level : LevelsDataCollection::Instance().GetItems())
        places = std::max(places, static_cast<std::size_t>(level->MaxPlayersCount()));
    message = Engine::Format("{0} names that fit are too few for a match of {1}", config.BotNames().size(), places);
    return config.BotNames().size() >= places;
});

const Data::ServerCopy botsCopy("bots", [] { return AIConfig::Instance().ExportBotsData(); });
const Data::ServerCopy botSkinsCopy("bot_weapon_skin_rarities",
                                    [] { return AIConfig::Instance().ExportBotWeaponSkinRaritiesData(); });

} // namespace

} // namespace Game
