/*
 * Plays a match on one control point to see how it is captured, how it scores for its holders and
 * when the winning score is held back. The fixture replaces the settings with short ones, moves
 * characters on or off the point, lets time pass with Run and reads the synced data and team
 * scores. A score comes either from the point's own ticks during Run or from calling
 * ProcessObjectiveTickScore for exactly one tick. Bots then play whole matches under the level's
 * normal rules.
 */
#include "abilities/buffs/BuffsLogic.h"
#include "battle/StillMatch.h"
#include "battle/points/ScorebringerControlPoint.h"
#include "battle/rules/PointControlScoringGameLogic.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/HealthLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/GameplayConfig.h"

using namespace Game;
using Engine::Vector3;
using State = AbstractActivationPoint::State;

namespace {

// One point that scores once a second for those who hold it.
struct PointControlTest : StillMatch {
    // The base class builds the match first, so Rules() already has a game logic to ask when the
    // point is bound.
    PointControlTest() : StillMatch("HarborPoint"), point(*Rules().ControlPoints().at(0)) {
        Set(GameplayConfig::Instance(), R"({"singlePointControlSettings": {"winScore": 10}})");
        Set(point, R"({"_captureBasicSpeed": 0.2, "_capturePerPlayerSpeed": 0, "_uncaptureBasicSpeed": 0.4,
                       "_uncapturePerPlayerSpeed": 0, "_uncaptureAutoSpeed": 0.1, "_scoreInterval": 1, "_overtime": 2,
                       "_overtimeEnableThreshold": 1, "_speedups": [[3, 4]], "_firstCaptureSpeedups": []})");
        // Assigning the whole record also clears progress, overtime and the counts of people
        // inside. Tests start with an open point that nobody holds.
        point.syncData = {.state = State::Activated, .contestingTeam = TeamId::NONE};
    }

    // The cast is unchecked, so the level given to the base must be one played by these rules.
    PointControlScoringGameLogic& Rules() {
        return static_cast<PointControlScoringGameLogic&>(*match.Battle().GameLogic());
    }
    void Enter(Character& character, float beside = 0) {
        character.GetTransform().SetPosition(point.WorldPosition() + Vector3(beside, 0, 0));
    }
    void Leave(Character& character) { character.GetTransform().SetPosition({-28, 0, 20}); }
    // Slot 0 holds the gang's score and slot 1 the SWAT's.
    void SetScores(int gangScore, int swatScore) {
        auto& scores = *Rules().GetComponent<Vexnet::SyncIntVarComponent>();
        scores.SetValue(0, gangScore);
        scores.SetValue(1, swatScore);
    }

    ScorebringerControlPoint& point;
};

} // namespace

TEST_F(PointControlTest, APointOpensIsTakenAndScores) {
    point.syncData = {.state = State::Inactive,
                      .activationTime = Vexnet::NetworkEnviroment::Now() + GameTime::Seconds(1)};
    Enter(*gang[0]);
    Run(0.9);
    EXPECT_EQ(point.syncData.state, State::Inactive);
    Run(0.2);
    EXPECT_EQ(point.syncData.state, State::Activated);
    EXPECT_EQ(point.syncData.attackersInside, 1);
    // He has stood on the open point for about 0.1 s already, so 2.6 s at 0.2 a second make 0.52.
    Run(2.5);
    EXPECT_NEAR(point.syncData.captureProgress, 0.5f, 0.05f);
    // The others wear down what is there before they make their own.
    Leave(*gang[0]);
    Enter(*others[0]);
    // One second at the uncapture speed of 0.4 leaves 0.5 - 0.4 = 0.1, which still belongs to the
    // gang.
    Run(1);
    EXPECT_EQ(point.syncData.contestingTeam, TeamId::GANG);
    EXPECT_NEAR(point.syncData.captureProgress, 0.1f, 0.06f);
    // The remaining 0.1 goes in 0.25 s and a capture from nothing takes 1 / 0.2 = 5 s, so 6 s are
    // enough.
    match.RunUntil([&] { return point.syncData.state == State::CapturedByDefenders; }, 6);
    EXPECT_EQ(point.syncData.contestingTeam, TeamId::SWAT);
    Leave(*others[0]);
    Run(3.1);
    EXPECT_EQ(Rules().SwatScore(), 3) << "also while nobody is there";
    EXPECT_EQ(Rules().GangScore(), 0);
    Enter(*gang[0]);
    match.RunUntil([&] { return point.syncData.state == State::CapturedByAttackers; }, 6);
    // The holders go on scoring while they lose the point: five seconds of capture add five ticks
    // to the three they had.
    EXPECT_EQ(Rules().SwatScore(), 8);
    Run(2.1);
    EXPECT_EQ(Rules().GangScore(), 2);
    EXPECT_EQ(gang[0]->Player->Score, 2) << "his share of it";
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST_F(PointControlTest, WhoCannotBeSeenHasNoShareInTheScore) {
    BuffIdExtensions::GetData(Data::BuffId(3))->family = BuffData::Family::Invisibility;
    Enter(*gang[0]);
    Enter(*gang[1], 2);
    gang[0]->buffLogic->ApplyBuff(Data::BuffId(3), {});
    // The point has to take a turn to notice who is inside before a tick can share out the score.
    Run(0.1);
    Rules().ProcessObjectiveTickScore(TeamId::GANG, point);
    EXPECT_EQ(gang[0]->Player->Score, 0);
    EXPECT_EQ(gang[1]->Player->Score, 1);
}

TEST_F(PointControlTest, WhoeverIsAboutToWinWaitsUntilNobodyDisputesThePoint) {
    // With 10 needed to win, the gang's next tick would end the match.
    SetScores(9, 4);
    point.syncData.state = State::CapturedByAttackers;
    Enter(*gang[0]);
    Enter(*others[0], 2);
    Run(5);
    EXPECT_TRUE(point.syncData.isOvertime);
    EXPECT_GT(point.syncData.overtimeValue, 0.9f);
    EXPECT_EQ(Rules().GangScore(), 9);
    Leave(*others[0]);
    // The overtime has lasted long, so it goes by four times as fast.
    Run(0.4);
    // Overtime lasts 2 s, so 0.4 s at four times the speed use up 0.4 x 4 / 2 = 0.8 of it and
    // leave 0.2. Another 0.1 s empties it, and the score that was held back is given.
    EXPECT_NEAR(point.syncData.overtimeValue, 0.2f, 0.08f);
    Run(0.2);
    EXPECT_EQ(Rules().GangScore(), 10);
    EXPECT_EQ(match.Battle().WinnerTeam, TeamId::GANG);
    EXPECT_TRUE(match.Battle().IsGameFinished);
    Run(1.5);
    EXPECT_EQ(Rules().GangScore(), 10) << "it is over";
}

TEST_F(PointControlTest, TheLastScoreNeedsAQuietPoint) {
    // From 8 a tick only leads to 9, so an enemy inside and a half-made capture do not matter.
    // From 9 it would win, and then either an enemy or the slightest progress blocks it.
    const struct {
        int before;
        bool isEnemyInside;
        float progress;
        int after;
    } cases[] = {{8, true, 0.5f, 9}, {9, true, 0, 9}, {9, false, 0.01f, 9}, {9, false, 0, 10}};
    for (const auto& [before, isEnemyInside, progress, after] : cases) {
        isEnemyInside ? Enter(*gang[0]) : Leave(*gang[0]);
        // Time passes before the scores and progress are set, because the point would change them
        // again during the run.
        Run(0.1);
        SetScores(0, before);
        point.syncData.captureProgress = progress;
        Rules().ProcessObjectiveTickScore(TeamId::SWAT, point);
        EXPECT_EQ(Rules().GetTeamScore(TeamId::SWAT), after) << before << isEnemyInside << progress;
    }
}

TEST(PointControlMatch, BotsPlayItToAnEnd) {
    int losersPoints = 0; // one match alone may be lost to nil
    for (const int seed : {1, 2, 3}) {
        TestMatch match(static_cast<std::uint64_t>(seed), true, "HarborPoint");
        ASSERT_TRUE(match.RunUntil([&] { return match.result.has_value(); }, 900));
        EXPECT_EQ(std::max(match.result->GangScore, match.result->SwatScore), 100);
        losersPoints += std::min(match.result->GangScore, match.result->SwatScore);
        EXPECT_THAT(match.complaints, testing::IsEmpty());
    }
    EXPECT_GT(losersPoints, 0);
}

TEST_F(PointControlTest, WhoDiesInAPointThatOthersHoldWasAttackingIt) {
    for (const auto& [holder, expected] : {std::pair(State::CapturedByAttackers, 1), std::pair(State::Inactive, 0)}) {
        // The first victim is dead by the second round, so the index goes from 0 to 1 to pick
        // another one.
        Character& victim = *others[holder == State::Inactive];
        Enter(victim);
        Run(0.1);
        // The holder is set right before the kill, with no run between them in which the point
        // could change it.
        point.syncData.state = holder;
        gang[0]->Player->CurrentStats()->KillsDuringControlPointDefense = 0;
        Kill(victim, gang[0]);
        EXPECT_EQ(gang[0]->Player->CurrentStats()->KillsDuringControlPointDefense, expected);
    }
}
