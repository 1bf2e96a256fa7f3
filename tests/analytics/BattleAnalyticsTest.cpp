/*
 * Plays matches through the battle analytics and checks the events that are sent. Begin()
 * describes a match and starts it, the tests then track kills, deaths, loadouts and frame rates,
 * and MatchFinished turns these and the server's results into one event. The counters and the
 * match details are static and outlive a call, so a match has to be started anew before its
 * numbers mean anything. The last test gets the same counts from a real training match instead of
 * direct calls.
 */
#include "analytics/BattleAnalytics.h"

#include "account/Account.h"
#include "analytics/EventLog.h"
#include "analytics/GameEventHelper.h"
#include "analytics/PresetData.h"
#include "analytics/RecordName.h"
#include "battle/BattleEntity.h"
#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "content/battle/PatchData.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"

#include <gmock/gmock.h>

using namespace Game;
using namespace Utils::Analitycs;

namespace {

struct BattleAnalyticsTest : testing::Test {
    // Runs after all members are built, so events from setting up the world and the account aren't
    // recorded.
    BattleAnalyticsTest() { events.Listen(); }

    // The player and a friend against another human and a bot.
    void Begin(Meta::MatchType type) {
        MatchInfo match;
        match.matchType = type;
        match.MatchId = "m1";
        const auto add = [&match](TeamId team, const PlayerCard& card) {
            // Assigns only the card part of the new player; the rest keeps its defaults, and the
            // team is set separately.
            static_cast<PlayerCard&>(match.Players.emplace_back()) = card;
            match.Players.back().Team = team;
        };
        add(TeamId::SWAT, {.PlayerId = account.PlayerId(), .Rating = 300});
        add(TeamId::SWAT, {.PlayerId = "friend", .Rating = 200});
        add(TeamId::GANG, {.PlayerId = "enemy", .Rating = 600});
        add(TeamId::GANG, {.PlayerId = "bot", .IsBot = true, .Rating = 999});
        // The loadouts are copied here, so a test has to fill them before it calls Begin().
        match.Players.front().Presets = loadouts;
        // The time and the match are set before Reset(), and MatchStarted still reports them, so
        // Reset() has to leave both alone.
        BattleAnalytics::SetMatchmakingTime(12.7f);
        BattleAnalytics::SetMatchInfo(match);
        BattleAnalytics::Reset();
        BattleAnalytics::MatchStarted(nullptr, false, 1, {});
    }
    std::string Hero(int preset) const { return RecordName(account.GetPresetHero(preset)); }

    // Declared before the world and so destroyed after it, which lets the log hear the world out.
    EventLog events;
    TestWorld world;
    Account& account = Account::Instance();
    std::vector<PlayerData::Preset> loadouts; // of the player in the match
};

} // namespace

TEST_F(BattleAnalyticsTest, AMatchIsReportedWithItsResult) {
    Begin(Meta::MatchType::Rating);
    // The bot is left out of the quantity and of the ratings: 300 + 200 - 600 = -100. The 12.7
    // seconds are cut to 12. The space at the end of "withFriends " is part of the key.
    EXPECT_EQ(events.Values("MatchStarted", {"matchId", "matchType", "playerQuantity", "deltaTeamMMR", "againstBots",
                                             "matchmakingTime", "withFriends ", "modificator"}),
              R"("m1" "Rating" 3 -100 false 12 1 "None")");

    PresetData::ClearPresetStats();
    // The kill and the first 1.5 seconds belong to loadout 0, the death and the next 4.5 seconds
    // to loadout 1. Of 6 seconds in all this makes 25 and 75 percent.
    PresetData::ChangedLoadout(0);
    PresetData::TrackLife(true);
    BattleAnalytics::TrackKill();
    world.Run(1.5);
    PresetData::ChangedLoadout(1);
    BattleAnalytics::TrackDeath();
    world.Run(4.5);
    // The two middle samples, 30.4 and 30.5, both give 30 once the fraction is dropped, and this
    // is the value expected for "fps50".
    for (const float fps : {20.0f, 30.4f, 30.5f, 60.0f})
        BattleAnalytics::SetFPS(fps);

    Meta::MatchDoneEvent done;
    done.matchType = Meta::MatchType::Rating;
    done.account->playerId = "mara";
    Meta::RatingMatchResults& results = done.ratingMatchResults;
    results.team = results.winners = Meta::TeamId::Swat;
    results.gangScore = 30;
    results.swatScore = 45;
    // The player's row comes second, so it has to be found by its id. Its 7 kills and 2 deaths
    // differ from the one of each tracked above, which shows that the server's figures are the
    // ones reported.
    results.players = {{.playerId = "other", .kills = 1}, {.playerId = "mara", .kills = 7, .deaths = 2, .assists = 3}};
    results.leaders = {{.playerId = account.PlayerId(), .metric = Meta::LeaderMetric::Mvp}};
    done.ratingMatchRewards.ratingDelta = -12;
    BattleAnalytics::MatchFinished(done, true, true, 1, {});
    // The score difference is 45 - 30 = 15.
    EXPECT_EQ(events.Values("MatchFinished", {"kills", "deaths", "assists", "deltaTeamMMR", "win", "winnerTeam",
                                              "deltaScore", "deltaMMR", "leader", "proxy", "fps50"}),
              R"(7 2 3 -100 true "Swat" 15 -12 "Mvp" true 30)");
    const Engine::Json finished = events.Last("MatchFinished");
    EXPECT_EQ(finished["MostUsedHero"].AsString(), Hero(1));
    EXPECT_NEAR(finished[Hero(0) + "UsagePerc"].AsDouble(), 25, 0.5);
    EXPECT_NEAR(finished[Hero(1) + "UsagePerc"].AsDouble(), 75, 0.5);
    EXPECT_EQ(finished[Hero(0) + "Starts"].AsInt(), 1);
    EXPECT_EQ(finished[Hero(0) + "Kills"].AsInt(), 1);
    EXPECT_EQ(finished[Hero(1) + "Deaths"].AsInt(), 1);

    done.matchType = Meta::MatchType::Custom;
    // The result of a custom match adds no event to the one already sent.
    BattleAnalytics::MatchFinished(done, false, true, 0, {});
    EXPECT_EQ(events.Count("MatchFinished"), 1);
}

// Also when the battle server has gone before the result comes.
TEST_F(BattleAnalyticsTest, AfterAnOnlineMatchThePlayersOwnChoiceCounts) {
    using Vexnet::NetworkEnviroment;
    NetworkEnviroment::Init(Vexnet::NetworkType::Client, Vexnet::NetworkConfig::Instance());
    // Puts the hero of preset 2 first and that of preset 1 second, so index 0 means different
    // heroes in the match and in the account.
    for (const int preset : {2, 1})
        loadouts.emplace_back().Hero.Id = account.GetPresetHero(preset).Value();
    Begin(Meta::MatchType::Rating);
    PresetData::ChangedLoadout(1);
    EXPECT_EQ(PresetData::Hero(), Hero(1)) << "the match has them in an order of its own";
    // The connection goes before the result arrives, yet the report must still name the heroes of
    // the match.
    NetworkEnviroment::Shutdown();
    Meta::MatchDoneEvent done;
    done.matchType = Meta::MatchType::Rating;
    BattleAnalytics::MatchFinished(done, false, true, 0, {});
    // No time has passed, so no loadout is ahead. Hero(2) is the first in the match's list, not in
    // the account's.
    EXPECT_EQ(events.Last("MatchFinished")["MostUsedHero"].AsString(), Hero(2));
    // After the match the account's active preset decides again.
    account.SetActivePreset(1);
    PresetData::UpdateFirstOrderPresetData(false);
    EXPECT_EQ(PresetData::Hero(), Hero(1));
}

TEST_F(BattleAnalyticsTest, AFightAgainstZombiesHasResultsOfItsOwn) {
    Begin(Meta::MatchType::Zombie);
    const Data::WeaponId found(account.GetPresetPrimaryWeapon(1));
    // The weapon that is picked up is expected in the report as a primary weapon of the first
    // preset.
    PresetData::TrackWeaponPickup(true, found);
    BattleAnalytics::TrackBattleAttributes(0, 0, true);
    Meta::MatchDoneEvent done;
    done.matchType = Meta::MatchType::Zombie;
    done.account->playerId = "mara";
    done.zombieMatchResults.completedWaves = 4;
    done.zombieMatchResults.players = {{.playerId = "mara", .lootCount = 3, .killsByZombieType = {{1, 300}, {2, 5}}}};
    BattleAnalytics::MatchFinished(done, false, true, 0, {});
    // The kills of both zombie types add up to 300 + 5 = 305. The usual kills don't exist in this
    // kind of match, so the key gives null and not 0.
    EXPECT_EQ(events.Values("MatchFinished", {"completedWaves", "lootCount", "zombieKills", "kills"}), "4 3 305 null");
    EXPECT_EQ(events.Last("MatchFinished")["Preset1primaryWeapon"].AsString(), RecordName(found));
}

TEST_F(BattleAnalyticsTest, BadgesOfTheDanceFloorAreSummedUpByRarity) {
    const std::vector<PatchData*>& patches = PatchesDataCollection::Instance().GetItems();
    ASSERT_GE(patches.size(), 2u);
    // Two different badges get the same rarity, so their counts must be added: 2 + 3 = 5. The
    // other rarities are reported as 0.
    patches[0]->counterId = patches[1]->counterId = PatchCounterId::DancerRare;
    GameEventHelper::CreateDanceMatchFinished({{patches[0]->PatchId(), 2}, {patches[1]->PatchId(), 3}}).Send();
    EXPECT_EQ(events.Values("DanceMatchFinished", {"uncommonPatches", "rarePatches", "epicPatches"}), "0 5 0");
}

TEST(TrainingAnalyticsTest, TheLocalPlayersDeedsAreCounted) {
    EventLog events;
    TestMatch match(1, false);
    // Listening begins before Start(), or the "MatchStarted" event would be missed.
    events.Listen();
    ASSERT_TRUE(match.Start());
    Character& local = *match.Battle().LocalCharacter();
    std::vector<Character*> enemies;
    // Takes only living opponents, since setting the health of a dead one to 0 would be no kill.
    for (Character* character : match.Battle().Characters())
        if (character->Team() != local.Team() && !character->Health()->IsDead)
            enemies.push_back(character);
    ASSERT_GE(enemies.size(), 2u);
    // The first argument is the new health and the second names who caused it, which decides
    // whether the local player gets a kill or a death.
    enemies[0]->Health()->SetValue(0, {&local, DamageType::Pistol});
    local.Health()->SetValue(0, {enemies[1], DamageType::Pistol});
    EXPECT_EQ(BattleAnalytics::KillsCount(), 1);
    EXPECT_EQ(BattleAnalytics::DeathsCount(), 1);
    match.Battle().FinishBattle(TeamId::GANG);
    // The second enemy is still alive here, so this would be a real kill if the battle weren't
    // over.
    enemies[1]->Health()->SetValue(0, {&local, DamageType::Pistol});
    EXPECT_EQ(BattleAnalytics::KillsCount(), 1) << "after the end nothing counts";
    // Only the local player is human, so the quantity is 1 and the match counts as one against
    // bots.
    EXPECT_EQ(events.Values("MatchStarted", {"matchType", "playerQuantity", "againstBots", "isOnline"}),
              R"("Training" 1 true false)");
    EXPECT_EQ(events.Values("MatchFinished", {"matchType", "isOnline"}), R"("Training" false)");
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}
