/*
 * Exercises the free-for-all rules from single kills up to whole matches. Still matches let the
 * tests place players, deal kills and set the clock by hand, to check scoring, the winner and
 * respawn places. A match of bots then runs to its result, and an online match compares what
 * clients know with what the server holds.
 */
#include "battle/BattleTriggers.h"
#include "battle/StillMatch.h"
#include "battle/rules/FFAGameLogic.h"
#include "session/OnlineMatch.h"

#include <set>

using namespace Game;

TEST(FreeForAll, WhoKillsMostWins) {
    // StillMatch is itself a test fixture, so an empty TestBody is needed before it can be created
    // as a plain local object.
    struct Match : StillMatch {
        Match() : StillMatch("IslandFreeForAll") {}
        void TestBody() override {}
    } still;
    auto& rules = static_cast<FFAGameLogic&>(*still.match.Battle().GameLogic());
    const auto& players = still.others;
    ASSERT_EQ(players.size(), 8u);
    // Moves the clock as well as asking, so the calls below must go forward in time.
    const auto winner = [&](double time) {
        still.SetTime(time);
        return rules.GetWinner(still.match.Battle().GetPlayers());
    };
    std::vector<int> streaks;
    still.match.Battle().KillTrigger()->OnTrigger.Add([&](Vexnet::AbstractTriggerMessage& message) {
        streaks.push_back(static_cast<TriggerKillComponent::TriggerMessage&>(message).payload.killstreak);
    });
    EXPECT_EQ(winner(rules.GameDuration()), TeamId::NONE);
    still.Kill(*players[2], players[1]);
    still.Kill(*players[3], players[1]);
    EXPECT_THAT(streaks, testing::ElementsAre(1, 2)) << "which the player is told";
    still.Kill(*players[4], players[5]);
    still.Kill(*players[6], nullptr);
    // A death without a killer or by one's own hand earns nothing, so his team stays at 0.
    still.Kill(*players[7], players[7]);
    EXPECT_EQ(rules.GetTeamScore(players[1]->Team()), 2);
    EXPECT_EQ(rules.GetTeamScore(players[7]->Team()), 0);
    EXPECT_EQ(players[1]->Player->Score, 2);
    EXPECT_EQ(winner(rules.GameDuration()), TeamId::NONE);
    // The match is still open at exactly its full duration and decided only past it; the remaining
    // time then stops at zero instead of going negative.
    EXPECT_EQ(winner(rules.GameDuration() + 0.015), TeamId::B);
    EXPECT_EQ(rules.GetRemainingTime(), GameTime());
    still.Kill(*players[0], players[0]); // nobody's
    still.match.Battle().GetPlayers()[5]->ActiveAvatar()->Health()->Revive();
    // This brings players[5] level at 2, but players[1] got there first and keeps the win, even
    // though he has just died.
    still.Kill(*players[1], players[5]);
    EXPECT_EQ(rules.GetTeamScore(players[5]->Team()), 2);
    EXPECT_EQ(winner(rules.GameDuration() + 0.03), TeamId::B) << "of two he who had them first";
}

TEST(FreeForAll, OneComesBackFarFromTheOthersWhereNobodyLooks) {
    struct Match : StillMatch {
        Match() : StillMatch("IslandFreeForAll") {}
        void TestBody() override {}
    } still;
    const auto& players = still.others;
    for (const Engine::Vector3 middle : {Engine::Vector3(0, 0.05f, 0), {30, 0.05f, -25}, {-25, 0.05f, 25}}) {
        // The seven others stand in a row from 1 to 7 beside the middle. The distance below is
        // taken from the middle, so a place just over 25 away may be about 18 from the last of
        // them.
        for (std::size_t i = 1; i < players.size(); ++i)
            players[i]->GetTransform().SetPosition(middle + Engine::Vector3(static_cast<float>(i), 0, 0));
        still.Run(0.05);
        std::set<const Engine::Transform*> places;
        for (int i = 0; i < 20; ++i) {
            const Engine::Transform* place = still.match.Battle().GameLogic()->GetRespawnPoint(players[0]->Team());
            places.insert(place);
            EXPECT_GT(Engine::Vector3::Distance(place->Position(), middle), 25);
        }
        // The set holds distinct places, so twenty draws that all gave the same one would leave a
        // size of 1 and fail.
        EXPECT_GT(places.size(), 1u) << "nobody waits for him there";
    }
}

TEST(FreeForAll, BotsPlayItToAnEnd) {
    TestMatch match(4, true, "IslandFreeForAll");
    // Has to be an ASSERT, because the lines below read the result, which is empty if the bots do
    // not finish within 400.
    ASSERT_TRUE(match.RunUntil([&] { return match.result.has_value(); }, 400));
    const auto& players = match.result->Rounds.at(0).Players;
    const auto best = std::ranges::max_element(players, {}, &PlayerResultData::Score);
    EXPECT_GT(best->Score, 10);
    EXPECT_EQ(match.result->Winners, best->Team);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST(FreeForAll, WhoComesLateKnowsHowEverybodyStands) {
    OnlineMatch match(Data::LevelId(4), {"Kim", "Eve"});
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    // Flattens the standings into one list, team scores first and then each character's place, so
    // that a single comparison covers both.
    const auto scores = [](const BattleManager& battle) {
        std::vector<int> all;
        for (int team = 0; team < static_cast<int>(TeamId::Count); ++team)
            all.push_back(battle.GameLogic()->GetTeamScore(static_cast<TeamId>(team)));
        for (const Character* character : battle.Characters())
            all.push_back(static_cast<const FFAGameLogic*>(battle.GameLogic())->GetPlace(character->Team()));
        return all;
    };
    const auto told = [&] {
        return match.server->On([&](const BattleManager* battle) { return scores(*battle); });
    };
    match.server->On([](const BattleManager* battle) {
        const auto& players = battle->GetPlayers();
        // Each killer gets one point, the second player before the first. Scores alone cannot tell
        // them apart, and sorting by index would put the wrong one ahead, so the client must also
        // know who scored earlier.
        for (const int killer : {1, 0})
            StillMatch::Kill(*players[killer + 2]->ActiveAvatar(), players[killer]->ActiveAvatar());
    });
    EXPECT_TRUE(match.RunUntil(
        [&] { return kim.On([&](const BattleManager& battle) { return scores(battle); }) == told(); }, 0.5))
        << "of two with the same score one is ahead";
    // Eve joins after both kills and saw neither, so her standings can match only if the server
    // passes on the current state, order of equals included.
    OnlineMatch::Client& late = match.Join("Eve");
    ASSERT_TRUE(match.Start());
    EXPECT_TRUE(match.RunUntil(
        [&] { return late.On([&](const BattleManager& battle) { return scores(battle); }) == told(); }, 2));
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}
