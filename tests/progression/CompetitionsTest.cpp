/*
 * Takes one competition through its life: states arrive, milestones are claimed, time runs out,
 * the server confirms the end, and it runs again or another account logs in. The fixture logs in
 * and plants the competition in two shared objects, the schedule and the collection, which its
 * destructor empties again. States reach CompetitionsHelper directly through OnStateChanged, or as
 * pushed events once its handlers are registered. Pushed events and requests need the server to
 * run, so those tests wait with RunUntil before they look.
 */
#include "progression/competitions/Competitions.h"
#include "config/ids/IdExtensions.h"
#include "content/ReadRecord.h"
#include "core/text/UnixTime.h"
#include "engine/json/FieldsJson.h"
#include "meta/MessageTypes.h"
#include "meta/MetaServer.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/CompetitionMessages.h"
#include "progression/schedule/LobbyTimers.h"

#include <gmock/gmock.h>

using namespace Game;
using namespace Game::Competition;
using testing::ElementsAre;

namespace {

// A player who is logged in while a competition runs for another hour.
struct CompetitionsTest : testing::Test {
    CompetitionsTest() {
        server.Connect();
        server.LogIn();
        Meta::ServerTime::Init(Utils::UnixTime::UnixTimeNow());
        // Replaces whatever the collection held by the one competition of the test. The cache has
        // to be reset afterwards, or lookups could still answer from the former elements.
        collection.elements = {&data};
        collection.ResetCache();
        config.schedule.clear();
        Schedule::Entry& entry = config.schedule.emplace_back();
        entry.schedulable = &data;
        Plan(3600);
    }
    // The schedule and the collection are shared by all tests in the process. Left as they are,
    // they would hand this competition to the next test.
    ~CompetitionsTest() override {
        collection.elements.clear();
        collection.ResetCache();
        config.schedule.clear();
        config.AfterFieldsRead();
    }
    // Moves the end of the planned run; the start lies far in the past. The range is read into the
    // existing entry, whose schedulable stays set, and -1 means that the run ended a second ago.
    // Without the last two calls the schedule would go on answering with the former end.
    void Plan(int secondsToEnd) {
        const std::int32_t now = Utils::UnixTime::UnixTimeNow();
        const std::string end = std::to_string(now + secondsToEnd);
        const std::string range =
            R"({"id": 5, "_enabledFilters": 1, "_startTimestamp": 1, "_endTimestamp": )" + end + "}";
        Engine::FromJson(Engine::Json::Parse(range), config.schedule.front());
        config.AfterFieldsRead();
        config.ClearCaches();
    }
    Meta::CompetitionState State(std::uint32_t position, std::uint32_t points, std::vector<std::uint8_t> completed = {},
                                 std::vector<std::uint8_t> claimed = {}) {
        // The state takes claimed before completed, the other way round from the parameters here.
        // Both are lists of milestone ids, so the compiler wouldn't notice an exchange.
        return {Data::CompetitionDataId(7), position, points, claimed, completed};
    }

    MetaServer server;
    ScheduleConfig& config = ScheduleConfig::Instance();
    CompetitionDataCollection& collection = CompetitionDataCollection::Instance();
    LeaderboardCompetitionData& data = Read<LeaderboardCompetitionData>(R"({"id": 7, "rewards": {
        "topPlaceRewards": [{"maxPosition": 100}, {"maxPosition": 3}, {"maxPosition": 10}],
        "milestones": [{"id": 1, "reward": {"threshold": 10}}, {"id": 2, "reward": {"threshold": 20}}]}})");
    CompetitionsHelper& helper = CompetitionsHelper::Instance();
};

} // namespace

TEST_F(CompetitionsTest, APlaceEarnsTheNarrowestReward) {
    // The rewards are stored as 100, 3, 10, so taking the first that fits would fail. Place 4 is
    // beyond 3 and gets 10 rather than 100; place 101 is beyond all of them and gives 0, which
    // stands for no reward.
    const auto place = [&](int position) {
        const auto* reward = static_cast<const TopPlaceReward*>(data.rewards.GetReward(position));
        return reward ? reward->maxPosition : 0;
    };
    EXPECT_THAT((std::vector{place(1), place(3), place(4), place(100), place(101)}), ElementsAre(3, 3, 10, 100, 0));
}

TEST_F(CompetitionsTest, StatesSayWhereThePlayerStands) {
    EXPECT_EQ(helper.TryToGetActualCompetitionInfo<LeaderboardCompetitionData>(), nullptr);
    helper.RegisterMetaServerEventHandlers();
    Meta::CompetitionStateChangedEvent event;
    event.state = State(9, 12, {1});
    server.Push(event);
    ASSERT_TRUE(server.RunUntil([&] { return CompetitionStatus<AbstractCompetitionData>().info; }));
    CompetitionInfo& info = *helper.TryToGetActualCompetitionInfo<LeaderboardCompetitionData>();
    // Besides the values this checks the address: a new state has to update the same
    // CompetitionInfo, because whoever holds a reference goes on reading it. Milestone 0 stands
    // for none being left.
    const auto check = [&](PositionStatus status, int milestone, bool isReady) {
        ASSERT_EQ(helper.TryToGetActualCompetitionInfo<LeaderboardCompetitionData>(), &info);
        EXPECT_EQ(info.positionInfo.status, status);
        ASSERT_EQ(info.CurrentMilestoneInfo().has_value(), milestone != 0);
        if (milestone != 0) {
            EXPECT_EQ(info.CurrentMilestoneInfo()->milestone.id, milestone);
            EXPECT_EQ(info.CurrentMilestoneInfo()->isReadyToClaim, isReady);
        }
    };
    // The first state has nothing to compare with, hence None. A smaller position is better, so 9
    // to 4 is a rise and 4 to 5 a fall. Milestone 1 is completed but unclaimed and thus ready;
    // once it is claimed, milestone 2 follows, not ready with 15 of 20 points.
    check(PositionStatus::None, 1, true);
    helper.OnStateChanged(State(4, 15, {1}, {1}));
    check(PositionStatus::Rise, 2, false);
    helper.OnStateChanged(State(5, 30, {1, 2}, {1, 2}));
    check(PositionStatus::Fall, 0, false);
}

TEST_F(CompetitionsTest, NobodyStandsInOneThatNewerConfigurationLacks) {
    helper.OnStateChanged(State(2, 5));
    ASSERT_TRUE(helper.TryToGetActualCompetitionInfo<AbstractCompetitionData>());
    collection.elements.clear(); // the schedule still holds it
    collection.ResetCache();
    EXPECT_FALSE(helper.TryToGetActualCompetitionInfo<AbstractCompetitionData>());
}

TEST_F(CompetitionsTest, TheServerIsAskedWhenTheCompetitionChanges) {
    helper.OnStateChanged(State(2, 5));
    CompetitionInfo* info = helper.TryToGetActualCompetitionInfo<AbstractCompetitionData>();
    ASSERT_TRUE(info);
    int ended = 0;
    std::vector<int> finished;
    helper.OnTimerEnd.Add([&](CompetitionInfo&) { ++ended; });
    helper.OnFinished.Add([&](const auto& one) { finished.push_back(one.competitionId.Value()); });

    // The info keeps an end of its own beside the one in the schedule, so both are moved into the
    // past. The helper then asks the server how the run ended.
    info->EndTimestamp = Utils::UnixTime::UnixTimeNow() - 1;
    Plan(-1);
    MetaServer::Frame frame = server.NextRequest();
    ASSERT_EQ(frame.type, static_cast<int>(Meta::RequestType::CheckCompetitionStates));
    Meta::CheckCompetitionStatesRequest::Response response;
    // The first two entries are the same event twice, and the third belongs to another schedule
    // version. Three arrive and OnFinished is raised twice, so a repetition is told by its version
    // as well as by its id.
    response.competitionFinishedEvents.resize(2, {Data::CompetitionDataId(7), "v", 2, 5});
    response.competitionFinishedEvents.push_back({Data::CompetitionDataId(7), "a week later", 3, 5});
    server.Answer(frame, response);
    EXPECT_TRUE(server.RunUntil([&] { return ended == 1; }));
    EXPECT_THAT(finished, ElementsAre(7, 7));
    // Removes one finished run per call, the earlier one first, although both have the id 7.
    helper.TryToRemoveFinishedCompetition(Data::CompetitionDataId(7));
    ASSERT_EQ(helper.FinishedCompetitions().size(), 1u);
    EXPECT_EQ(helper.FinishedCompetitions().front().scheduleVersion, "a week later");
    helper.TryToRemoveFinishedCompetition(Data::CompetitionDataId(7));
    EXPECT_TRUE(helper.FinishedCompetitions().empty());
}

TEST_F(CompetitionsTest, OneThatRunsAgainEndsAgain) {
    int ended = 0;
    helper.OnTimerEnd.Add([&](CompetitionInfo&) { ++ended; });
    for (int time = 1; time <= 2; ++time) {
        helper.OnStateChanged(State(2, 5));
        CompetitionInfo& info = *helper.TryToGetActualCompetitionInfo<AbstractCompetitionData>();
        info.EndTimestamp = Utils::UnixTime::UnixTimeNow() - 1;
        info.CheckTimeIsOver();
        // The second check finds the same end again and must not report it. The state at the top
        // of the next round makes a new end possible, so the count follows the round: 1, then 2.
        info.CheckTimeIsOver();
        EXPECT_EQ(ended, time);
    }
    // A view may have looked at the next run before.
    helper.OnStateChanged(State(2, 5));
    CompetitionInfo& info = *helper.TryToGetActualCompetitionInfo<AbstractCompetitionData>();
    info.EndTimestamp = Utils::UnixTime::UnixTimeNow() - 1;
    helper.OnStateChanged(State(2, 5));
    helper.TryToGetActualCompetitionInfo<AbstractCompetitionData>();
    // The reference was taken before the last state came and has to be valid still. Neither that
    // state nor the lookup may use up or double the end, so two checks add exactly one.
    info.CheckTimeIsOver();
    info.CheckTimeIsOver();
    EXPECT_EQ(ended, 3);
}

TEST_F(CompetitionsTest, AnotherAccountStartsWithoutStandings) {
    helper.RegisterMetaServerEventHandlers();
    helper.OnStateChanged(State(2, 5, {1}));
    Meta::CompetitionFinishedEvent event;
    event.state = {Data::CompetitionDataId(7), "v", 2, 5};
    server.Push(event);
    ASSERT_TRUE(server.RunUntil([&] { return !helper.FinishedCompetitions().empty(); }));
    Meta::Account other;
    other.playerId = "another";
    // Another player id makes the helper drop both what is running and what is finished; otherwise
    // the new player would see the standings of the former one.
    Account::Instance().Init(other, true);
    EXPECT_TRUE(helper.FinishedCompetitions().empty());
    EXPECT_EQ(helper.TryToGetActualCompetitionInfo<AbstractCompetitionData>(), nullptr);
    Plan(-1);
    EXPECT_EQ(helper.TryToGetActualCompetitionInfo(Data::CompetitionDataId(7)), nullptr) << "nor once it's over";
}

TEST_F(CompetitionsTest, ATimerRunsToTheEndOfTheCompetition) {
    auto& timer = Read<ActiveEventCompetitionTimer>("{}");
    timer.Init();
    timer.Update();
    // The timer stands about a second beyond the planned 3600. The tolerance covers the clock
    // moving on between planning and reading.
    EXPECT_NEAR(timer.TimeLeft, 3601, 1);
    EXPECT_FALSE(timer.IsReady);
}
