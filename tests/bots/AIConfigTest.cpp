/*
 * Checks the settings of bots: how the list of names is read, which aim belongs to a rating, what
 * a generated bot player carries and how the tables are exported as JSON. Several tests change the
 * shared AIConfig instance, after a TestWorld or TestMatch has been set up. The aim and the export
 * are tested on objects of their own.
 */
#include "bots/AIConfig.h"

#include "battle/TestMatch.h"
#include "engine/TestWorld.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/ProgressionConfigs.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;

namespace {

TEST(AIConfigTest, NamesAreTrimmedShortEnoughAndUnique) {
    TestWorld world;
    AccountLimitationsConfig::Instance().maximumNameLength = 5;
    AIConfig& config = AIConfig::Instance();
    // With a limit of 5, "Étoil" stays although its É takes two bytes in UTF-8, so characters are
    // counted. The second Amber is a duplicate, Basil2 has six characters, and the blank lines
    // count as no names.
    config.botNames = "  Amber \r\n\r\nÉtoil\r\nAmber\nBasil2\n   \nEcho";
    EXPECT_THAT(config.BotNames(), ElementsAre("Amber", "Étoil", "Echo"));
}

TEST(AIConfigTest, NoBotIsCalledAsThePlayerIs) {
    TestMatch match(4);
    // Ten names for nine bots: without Juno just enough are left, and a Juno that is not barred
    // would hardly go undealt.
    AIConfig::Instance().botNames = "Amber\nBasil\nCinder\nDrake\nEcho\nFlint\nGale\nHazel\nIris\nJuno";
    const auto player = BattleManager::Player::CreateLocalPlayer(TeamId::SWAT, {});
    // Written in capitals, unlike in the list, so the comparison has to ignore case. It also keeps
    // the player himself out of the count of "Juno" below.
    player->name = "JUNO"; // as it stands over a bot's head
    for (auto& preset : player->presets)
        preset.name = player->name;
    const MatchInfo info = MatchInfo::GenerateFakeMatchInfo(Data::LevelId(1), {player});
    EXPECT_EQ(info.Players.size(), 10u);
    EXPECT_EQ(std::ranges::count(info.Players, "Juno", &PlayerData::Name), 0);

    // Nor in the match itself, to which the player is told without his name.
    Account::Instance().Init({.playerId = "1", .name = player->name}, true);
    ASSERT_TRUE(match.Start());
    for (const auto& other : match.Battle().GetPlayers())
        EXPECT_NE(other->name, "Juno");
}

TEST(AIConfigTest, AimFollowsTheRatingBand) {
    AIConfig::UtilityAISettings settings;
    settings.aimSettings = {{.minRating = 0, .maxRating = 999, .worstTargetPositionAccuracy = 5},
                            {.minRating = 1000, .maxRating = 1999, .worstTargetPositionAccuracy = 2}};
    // Both ends of a band belong to it, so 999 still gets 5 and 1000 already 2. A rating of 5000
    // lies above all bands and gets settings with an error of 0.
    const std::pair<int, float> cases[] = {{999, 5}, {1000, 2}, {5000, 0}};
    for (const auto& [rating, error] : cases)
        EXPECT_EQ(settings.GetAimSettings(rating).worstTargetPositionAccuracy, error) << rating;
}

TEST(AIConfigTest, GeneratedBotsCarryTheirPreset) {
    TestWorld world;
    const AIConfig& config = AIConfig::Instance();
    // A copy, so the shared table keeps its own ratings.
    AIConfig::BotData bot = config.bots.front();
    bot.minRating = 100;
    bot.maxRating = 102;
    for (int i = 0; i < 20; ++i) {
        const auto player = config.GenerateRandomBotPlayer(bot, {"Flint"}, TeamId::SWAT);
        EXPECT_EQ(player->id, "Flint");
        EXPECT_EQ(player->teamId, TeamId::SWAT);
        EXPECT_TRUE(player->isBot && player->aiControlled);
        // The upper end is left out: 100 to 102 gives 100 or 101.
        EXPECT_TRUE(player->rating == 100 || player->rating == 101) << player->rating;
        EXPECT_EQ(player->presets.at(0).hero.id, bot.hero.id);
        EXPECT_EQ(player->metaPresets.size(), 1u);
    }
    // An empty list of names gives a bot without a name instead of failing.
    EXPECT_EQ(config.GenerateRandomBotPlayer(bot, {}, TeamId::GANG)->name, "");
}

TEST(AIConfigTest, TablesOfBotsAreExportedForTheServer) {
    TestWorld world;
    AIConfig config;
    AIConfig::BotData& bot = config.bots.emplace_back();
    bot.weight = 3;
    bot.maxRating = 500;
    bot.primaryWeapon.id = Data::WeaponId(1); // a rifle
    const Engine::Json entry = config.ExportBotsData()[0];
    EXPECT_EQ(entry["weight"].AsInt(), 3);
    EXPECT_EQ(entry["max_rating"].AsInt(), 500);
    // The test sets only the weapon's id, so the export has to look up the class.
    EXPECT_EQ(entry["primary_weapon_class"].AsInt(), 3);
    EXPECT_EQ(entry["preset"]["primary_weapon"]["id"].AsInt(), 1);

    // The whole text is compared, so the order of the keys, the rarity in lower case and the
    // ratings left at 0 all count.
    config.botWeaponSkinRarities = {{.defaultSkinProbability = 40, .values = {Meta::ItemRarity::Epic}}};
    EXPECT_EQ(config.ExportBotWeaponSkinRaritiesData().ToText(),
              R"([{"default_skin_probability":40,"rarities":["epic"],"min_rating":0,"max_rating":0}])");
}

} // namespace
