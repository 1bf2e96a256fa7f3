/*
 * Runs whole matches between a server and its clients in one process and checks the events the
 * server reports about them. Each test hands ServerAnalytics a function that stores the events,
 * and does so on the server's side before the match starts, so that the first event is caught too.
 * The match is then played for some seconds and ended with FinishBattle, after which the stored
 * events are compared with what happened.
 */
#include "analytics/ServerAnalytics.h"
#include "battle/BattlePlayer.h"
#include "characters/Character.h"
#include "characters/Health.h"
#include "engine/json/Json.h"
#include "session/OnlineMatch.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <map>

using namespace Game;
using Utils::Analitycs::ServerAnalytics;

TEST(ServerAnalyticsTest, ABattleServerTellsHowItsMatchWent) {
    // Filled by reference from inside the match, so it is declared before it and outlives it.
    std::vector<std::pair<std::string, Engine::Json>> events;
    OnlineMatch match(Data::LevelId(1));
    match.server->On([&](BattleManager*) {
        ServerAnalytics::Init(
            [&](std::string_view name, const Engine::Json& event) { events.emplace_back(std::string(name), event); });
    });
    match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.Run(3);
    match.server->On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });

    std::vector<std::string> names;
    for (const auto& [name, event] : events)
        names.push_back(name);
    ASSERT_THAT(names, testing::IsSupersetOf({"MatchStarted", "MatchStats", "MatchFinished", "PresetConfiguration"}));
    // The check above ignores the order, but the indices here rely on it: the start, then the only
    // human's stats, then the end. It also makes sure that these entries exist.
    const Engine::Json& start = events[0].second;
    EXPECT_EQ(start["playersCount"].AsInt(), 1);
    EXPECT_EQ(start["botsCount"].AsInt(), static_cast<int>(match.document.Players.size()) - 1);
    EXPECT_TRUE(start["againstBots"].AsBool());
    const Engine::Json& stats = events[1].second;
    EXPECT_EQ(stats["playerId"].AsString(), "Kim");
    // The default is the wrong answer, so a missing field fails the test as well. The same goes
    // for the -1 below.
    EXPECT_FALSE(stats["isGone"].AsBool(true));
    EXPECT_NEAR(stats["inGameDuration"].AsDouble(), 3, 0.5);
    EXPECT_EQ(stats["primaryWeapon"].AsString(), "Rifle");
    EXPECT_EQ(stats["winnerTeam"].AsString(), "GANG");
    const Engine::Json& end = events[2].second;
    EXPECT_EQ(end["goneCount"].AsInt(-1), 0);
    EXPECT_GT(end["fps9999"].AsInt(), 0);
    EXPECT_EQ(end["timeSinceLeaderChange"].IsNumber(), false); // there is no money case in this mode
    // The shares of the presets must add up to the whole, give or take rounding.
    double used = 0;
    for (const auto& [name, event] : events)
        if (name == "PresetConfiguration")
            used += event["usagePerc"].AsDouble();
    EXPECT_NEAR(used, 100, 1);
}

TEST(ServerAnalyticsTest, WhoHasLeftIsToldWithWhatHeDidUntilThen) {
    // Stats by player; a later event of the same player replaces the earlier one.
    std::map<std::string, Engine::Json> told;
    OnlineMatch match(Data::LevelId(1), {"Kim", "Lee"});
    match.server->On([&](BattleManager*) {
        ServerAnalytics::Init([&](std::string_view name, const Engine::Json& event) {
            if (name == "MatchStats")
                told[event["playerId"].AsString()] = event;
        });
    });
    OnlineMatch::Client& kim = match.Join("Kim");
    match.Join("Lee");
    ASSERT_TRUE(match.Start());
    // Kills one living opponent in the name of the first player that isn't a bot. The return ends
    // the search after the first victim.
    const auto win = [&] {
        match.server->On([](BattleManager* battle) {
            Character& own = *(*std::ranges::find_if(battle->GetPlayers(), [](const auto& player) {
                                  return !player->isBot;
                              }))->ActiveAvatar();
            for (Character* other : battle->Characters())
                if (other->Team() != own.Team() && !other->Health()->IsDead)
                    return other->Health()->SetValue(0, {&own, DamageType::Pistol});
        });
    };
    win();
    kim.On([](auto&) { ClientManager::Instance()->LeaveMatch(); });
    match.Run(1);
    win(); // the bot in his place
    match.server->On([](BattleManager* battle) { battle->GetCharacter("Lee")->Health()->SetValue(0, {}); });
    match.Run(4); // he waits for his next life
    match.server->On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    // The kill made after he left must not count for him, so it stays at 1. His hero must still be
    // known.
    const Engine::Json& stats = told["Kim"];
    EXPECT_TRUE(stats["isGone"].AsBool());
    EXPECT_EQ(stats["kills"].AsInt(), 1);
    EXPECT_NE(stats["hero"].AsString(), "NONE");
    EXPECT_FALSE(told["Lee"]["isGone"].AsBool(true));
    EXPECT_GE(told["Lee"]["deaths"].AsInt(), 1);
}
