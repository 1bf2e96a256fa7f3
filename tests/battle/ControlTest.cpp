/*
 * Checks how points are captured, contested, won back and activated by placing characters, letting
 * the match run for some seconds and reading the point's syncData. The fixture sets fixed speeds,
 * so the expected progress follows from who stood inside and for how long. Some tests write
 * syncData or the clock directly to reach a late situation without playing up to it. The last two
 * tests do without the fixture: one sends the record through a stream, the other lets bots play
 * whole matches.
 */
#include "abilities/buffs/BuffsLogic.h"
#include "battle/StillMatch.h"
#include "battle/points/ControlPoint.h"
#include "battle/points/ControlPointEntrance.h"
#include "battle/points/TriggerPoint.h"
#include "battle/rules/ControlGameLogic.h"
#include "characters/HealthLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "config/ids/IdExtensions.h"
#include "engine/physics/Collider.h"

using namespace Game;
using Engine::Vector3;
using State = AbstractActivationPoint::State;

namespace {

struct ControlTest : StillMatch {
    // The base has to be built first, since Rules() reads its match to bind both references. With
    // these speeds one attacker gains 0.1 + 0.1 = 0.2 a second and two gain 0.3, while a defender
    // takes off 0.2 a second.
    ControlTest() : StillMatch("HarborControl"), a(*Rules().ControlPoints()[0]), b(*Rules().ControlPoints()[1]) {
        // A tenth for each second and player, but for the first one two.
        for (ControlPoint* point : {&a, &b})
            Set(*point, R"({"_captureBasicSpeed": 0.1, "_capturePerPlayerSpeed": 0.1, "_uncaptureBasicSpeed": 0.2,
                            "_uncapturePerPlayerSpeed": 0, "_uncaptureAutoSpeed": 0.1, "_activationTime": 3})");
    }

    ControlGameLogic& Rules() { return static_cast<ControlGameLogic&>(*match.Battle().GameLogic()); }
    TeamId Winner() { return Rules().GetWinner(match.Battle().GetPlayers()); }
    static BattleManager::Player::Stats& StatsOf(const Character& character) {
        return *character.Player->CurrentStats();
    }
    static void PutInto(const AbstractActivationPoint& point, Character& character, float beside = 0) {
        character.GetTransform().SetPosition(point.WorldPosition() + Vector3(beside, 0, 0));
    }
    // The spot must lie outside every point used here. From the trigger point at (-20, 0, 0) with
    // radius 3 it is about 21.5 away.
    void Leave(Character& character) { character.GetTransform().SetPosition({-28, 0, 20}); }

    ControlPoint& a;
    ControlPoint& b;
};

} // namespace

TEST_F(ControlTest, AttackersTakeAPointHoldItAndWin) {
    PutInto(a, *gang[0]);
    Run(2);
    EXPECT_NEAR(a.syncData.captureProgress, 0.4f, 0.02f);
    PutInto(a, *gang[1], 1.5f);
    Run(1);
    EXPECT_NEAR(a.syncData.captureProgress, 0.7f, 0.03f);
    PutInto(a, *others[0], -1.5f);
    Run(1);
    EXPECT_NEAR(a.syncData.captureProgress, 0.7f, 0.03f) << "disputed";
    Leave(*gang[0]);
    Leave(*gang[1]);
    Run(1);
    EXPECT_NEAR(a.syncData.captureProgress, 0.5f, 0.04f) << "the defenders wear it down";
    Leave(*others[0]);
    PutInto(a, *gang[0]);
    // From 0.5 one attacker needs 2.5 seconds at 0.2 a second, so 2.6 just completes the capture.
    Run(2.6);
    EXPECT_EQ(a.syncData.state, State::CapturedByAttackers);
    EXPECT_EQ(b.syncData.state, State::Inactive);
    EXPECT_EQ(StatsOf(*gang[0]).ControlPointCapturesCount, 1);
    // Only who is inside at the moment of capture gets the count; gang[1] helped earlier but had
    // left.
    EXPECT_EQ(StatsOf(*gang[1]).ControlPointCapturesCount, 0);
    // This is 2 + 1 + 1 + 2.5 seconds, so the disputed second counts for the attacker although
    // progress stood still.
    EXPECT_NEAR(StatsOf(*gang[0]).ControlPointCaptureTime, 6.5f, 0.2f);
    EXPECT_NEAR(StatsOf(*others[0]).ControlPointCaptureTime, 1, 0.1f);

    // The countdown waits while a defender has begun to take the point back.
    Leave(*gang[0]);
    PutInto(a, *others[0]);
    // Longer than the 3 seconds of the countdown, yet short enough that the defender reaches only
    // about 0.7 and does not take the point.
    Run(3.5);
    EXPECT_EQ(a.syncData.state, State::CapturedByAttackers);
    EXPECT_EQ(Winner(), TeamId::NONE);
    Leave(*others[0]);
    PutInto(a, *gang[0]);
    // Undoing about 0.7 at 0.2 a second takes 3.5 seconds, within the limit of 5. Only then can
    // the countdown run out in the 3.1 seconds that follow.
    match.RunUntil([&] { return a.syncData.captureProgress == 0; }, 5);
    EXPECT_EQ(a.syncData.state, State::CapturedByAttackers);
    Run(3.1);
    EXPECT_EQ(a.syncData.state, State::Activated);
    EXPECT_TRUE(match.Battle().IsGameFinished);
    EXPECT_EQ(match.Battle().WinnerTeam, TeamId::GANG);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST_F(ControlTest, NobodyTakesAPointOnceTheTimeWasUp) {
    SetTime(Rules().GameDuration() + 0.1);
    ASSERT_TRUE(match.RunUntil([&] { return match.Battle().IsGameFinished; }, 1));
    PutInto(a, *gang[0]);
    // In a running game this second would bring the progress to about 0.2.
    Run(1);
    EXPECT_EQ(a.syncData, AbstractActivationPoint::SyncData()) << "behind the results it would look won";
}

TEST_F(ControlTest, DefendersTakeAPointBackAndOpenTheOtherOne) {
    // The missing 0.1 takes half a second at 0.2 a second, so one second is enough and the
    // countdown of 3 cannot end first.
    a.syncData = {.state = State::CapturedByAttackers, .captureProgress = 0.9f, .activationTime = GameTime::Seconds(3)};
    PutInto(a, *others[1]);
    Run(1);
    EXPECT_EQ(a.syncData, AbstractActivationPoint::SyncData());
    // While attackers hold the first point the second is Inactive, as the first test shows;
    // winning the first back makes it available again.
    EXPECT_EQ(b.syncData.state, State::CapturedByDefenders);
    EXPECT_EQ(StatsOf(*others[1]).ControlPointCapturesCount, 1);
    EXPECT_FALSE(a.IsCapturedByAllies(gang[0]));
    EXPECT_TRUE(a.IsCapturedByAllies(others[0]));
}

TEST_F(ControlTest, TheCountdownBeginsAnewWithEachCapture) {
    // Long enough that a countdown carried over would show: after the 10 seconds below it would
    // stand near 20, not 30.
    Set(a, R"({"_activationTime": 30})");
    const auto take = [&](Character& taker, State state) {
        PutInto(a, taker);
        // A lone taker needs 5 seconds for a full capture. A failed ASSERT leaves only this
        // lambda, so the test itself goes on. Stopping as soon as the state changes lets the last
        // check read the countdown almost untouched.
        ASSERT_TRUE(match.RunUntil([&] { return a.syncData.state == state; }, 8));
    };
    take(*gang[0], State::CapturedByAttackers);
    Run(10);
    Leave(*gang[0]);
    take(*others[0], State::CapturedByDefenders);
    Leave(*others[0]);
    take(*gang[0], State::CapturedByAttackers);
    EXPECT_NEAR(a.syncData.activationTime.InSeconds(), 30, 0.1f);
}

TEST_F(ControlTest, OnlyThoseCountWhoCanBeSeenAndAreThemselvesThere) {
    // The reference reaches the buff's own data, so the family has to be changed before the buff
    // is applied below.
    BuffData& buff = *BuffIdExtensions::GetData(Data::BuffId(3));
    buff.family = BuffData::Family::Invisibility;
    const int beside[] = {-2, 0, 2};
    for (int i = 0; i < 3; ++i)
        PutInto(a, *gang[i], static_cast<float>(beside[i]));
    Run(0.2);
    EXPECT_EQ(a.AttackersInside(), 3);
    gang[0]->buffLogic->ApplyBuff(Data::BuffId(3), {});
    gang[1]->PBController()->SetEnabled(false); // as in a vehicle
    Kill(*gang[2], nullptr);
    Run(0.1);
    EXPECT_EQ(a.AttackersInside(), 0);
    // Being inside and being counted are separate: the invisible one stays in the entrance but is
    // left out of AttackersInside(), while the other two drop out of the entrance as well.
    EXPECT_TRUE(a.Entrance()->IsInside(gang[0]));
    EXPECT_TRUE(a.Entrance()->Covers(gang[0]->WorldPosition()));
    // gang[0] stands 2 to the left of the middle, so this spot is 4 to the right of it.
    EXPECT_FALSE(a.Entrance()->Covers(gang[0]->WorldPosition() + Engine::Vector3{6, 0, 0}));
    EXPECT_FALSE(a.Entrance()->IsInside(gang[1]));
    EXPECT_FALSE(a.Entrance()->IsInside(gang[2]));
    // The buff has then run out and gang[0] counts again; the other two stay out.
    Run(buff.duration);
    EXPECT_EQ(a.AttackersInside(), 1);
}

// Only the second point's record changes between the cases, and Winner() is asked directly,
// without running the match. Both limits are inclusive: exactly at the end nothing is decided yet,
// and 0.015 later SWAT wins unless progress is under way. Exactly at the overtime limit an
// activated point still wins for GANG, but past it SWAT wins in either state.
TEST_F(ControlTest, TheClockWaitsForAPointThatIsFoughtFor) {
    const double end = Rules().GameDuration(), last = end + Rules().OvertimeLimit();
    const struct {
        double time;
        State state;
        float progress;
        TeamId winner;
    } cases[] = {
        {end, State::CapturedByDefenders, 0, TeamId::NONE},
        {end + 0.015, State::CapturedByDefenders, 0, TeamId::SWAT},
        {end + 0.015, State::CapturedByDefenders, 0.2f, TeamId::NONE},
        {last, State::CapturedByAttackers, 0, TeamId::NONE},
        {last, State::Activated, 0, TeamId::GANG},
        {last + 0.015, State::CapturedByAttackers, 0, TeamId::SWAT},
        {last + 0.015, State::Activated, 0, TeamId::SWAT},
    };
    for (const auto& [time, state, progress, winner] : cases) {
        SetTime(time);
        b.syncData = {.state = state, .captureProgress = progress};
        EXPECT_EQ(Winner(), winner) << time << " " << static_cast<int>(state) << " " << progress;
    }
    EXPECT_LT(Rules().GetRemainingTime(), GameTime());
}

TEST_F(ControlTest, ATriggerPointGoesOffForWhoeverIsAloneAndRests) {
    auto& object = Engine::SceneObject::Create("Trigger");
    object.GetTransform().SetPosition({-20, 0, 0});
    // Inactive until the collider, entrance and speeds are in place, so that the point starts work
    // with all of them set.
    object.SetActive(false);
    object.AddComponent<Engine::SphereCollider>().SetTrigger(true);
    object.GetComponent<Engine::SphereCollider>()->SetRadius(3);
    object.AddComponent<ControlPointEntrance>();
    auto& point = object.AddComponent<TriggerPoint>();
    Set(point, R"({"_captureBasicSpeed": 0.3, "_capturePerPlayerSpeed": 0.2, "_uncaptureAutoSpeed": 0.1,
                   "_activationTime": 1})");
    point.SetEntrance(object.GetComponent<ControlPointEntrance>());
    object.SetActive(true);
    int activations = 0;
    point.OnActivation.Add([&] { ++activations; });

    PutInto(point, *gang[0]);
    Run(1);
    EXPECT_NEAR(point.syncData.captureProgress, 0.5f, 0.03f);
    PutInto(point, *others[0], 1.5f);
    Run(1);
    EXPECT_NEAR(point.syncData.captureProgress, 0.5f, 0.03f);
    Leave(*gang[0]);
    // Progress belongs to no team here: the other side carries on from 0.5 at 0.3 + 0.2 a second
    // and sets the point off after one second.
    Run(1.1);
    EXPECT_EQ(activations, 1);
    EXPECT_EQ(point.syncData.state, State::Inactive);
    // About 0.9 of the one second of rest has passed by then, so others[0], still inside, has
    // gained nothing. In the next second the rest ends and progress reaches roughly 0.45, too
    // little for a second activation.
    Run(0.8);
    EXPECT_EQ(point.syncData.captureProgress, 0);
    Run(1);
    EXPECT_GT(point.syncData.captureProgress, 0.2f);
    EXPECT_EQ(activations, 1);
}

TEST(ControlPointSync, TheRecordTravelsInFewBits) {
    using Data = AbstractActivationPoint::SyncData;
    TestWorld world;
    const auto send = [](Data sent) {
        Vexnet::BinaryStream stream(64);
        EXPECT_TRUE(sent.Serialize(stream));
        const std::size_t size = stream.Offset();
        stream.Reset();
        Data read;
        read.Deserialize(stream);
        // Reading must end exactly where writing ended, or whatever follows in the stream would be
        // misread.
        EXPECT_EQ(stream.Offset(), size);
        return std::pair(read, size);
    };
    const auto [idle, least] = send({.contestingTeam = TeamId::NONE, .captureProgress = 0.001f, .attackersInside = 12});
    // Progress of 0.001 is rounded to 0, and 12 attackers arrive as 10, the most the record
    // carries.
    EXPECT_EQ(idle, (Data{.attackersInside = 10}));
    const Data busy{.state = State::Activated,
                    .contestingTeam = TeamId::SWAT,
                    .captureProgress = 0.5f,
                    .activationTime = GameTime::Milliseconds(1500),
                    .defendersInside = 2,
                    .isOvertime = true,
                    .overtimeValue = 0.25f};
    auto [read, size] = send(busy);
    EXPECT_NEAR(read.captureProgress, 0.5f, 0.001f);
    EXPECT_NEAR(read.overtimeValue, 0.25f, 0.01f);
    // Both fractions lose precision on the way, so they are compared loosely above and then
    // replaced, which lets all other fields be compared exactly.
    read.captureProgress = busy.captureProgress;
    read.overtimeValue = busy.overtimeValue;
    EXPECT_EQ(read, busy);
    // The size depends on the content: the busy record needs 18 more than the idle one.
    EXPECT_EQ(size - least, 18u);
    const Data half = Data::Interpolate({.captureProgress = 0.1f}, busy, 0.5f);
    EXPECT_FLOAT_EQ(half.captureProgress, 0.3f);
    // Only the progress is blended, 0.1 and 0.5 giving 0.3; the overtime value and the state come
    // whole from the later record.
    EXPECT_FLOAT_EQ(half.overtimeValue, 0.25f);
    EXPECT_EQ(half.state, State::Activated);
}

// Bots play it to an end, and fight for the points.
TEST(ControlMatch, BotsFightForThePoints) {
    int captures = 0; // in some match the defenders keep both
    for (const std::uint64_t seed : {1, 2, 3}) {
        TestMatch match(seed, true, "HarborControl");
        ASSERT_TRUE(match.RunUntil([&] { return match.result.has_value(); }, 400));
        // Captures are stored for each life, so a player's total is the sum over all lives of the
        // round. The sum runs across all three matches, and the check at the end asks for at least
        // two.
        for (const PlayerResultData& player : match.result->Rounds.at(0).Players)
            for (const PlayerResultData::Life& life : player.Lifes)
                captures += life.ControlPointCapturesCount;
        EXPECT_THAT(match.complaints, testing::IsEmpty());
    }
    EXPECT_GT(captures, 1);
}
