#include "ui/progress/EventScreen.h"

#include "meta/messages/ProgressionMessages.h"
#include "meta/server/Progress.h"
#include "progression/schedule/ScheduleConfig.h"
#include "ui/ServedMenus.h"
#include "ui/progress/RatingTablesScreen.h"

using Game::QuestCounter;
using Game::UI::EventScreen;
using testing::Contains;
using testing::Not;

namespace {

// On the first day of Lantern Night, which lasts from Monday to Sunday.
struct EventScreenTest : ServedMenus {
    EventScreenTest() {
        constexpr int day = 86'400;
        const auto bounds = Game::ScheduleConfig::Instance()->GetCurrentTimeBounds<Game::EventData>();
        Advance(bounds.endTimestamp - server.Now() + 60);
        EXPECT_LT(server.Now() -
                      Game::ScheduleConfig::Instance()->GetCurrentTimeBounds<Game::EventData>().startTimestamp,
                  day);
        Progress::Refresh(server.Player());
        Tell();
    }
};

TEST_F(EventScreenTest, EachDayOpensItsQuests) {
    Open<EventScreen>();
    EXPECT_THAT(Texts("Quest"), Contains("0 / 10"));
    EXPECT_THAT(Texts("Days/1"), Contains("0/2"));
    Click("Days/2");
    EXPECT_THAT(Texts("Quest"), Not(Contains("0 / 15")));

    Advance(86'400);
    ASSERT_TRUE(RunUntil([&] { return Texts("Days/2") == std::vector<std::string>{"Day 02", "0/3"}; }, 20));
    EXPECT_THAT(Texts("Quest"), Contains("0 / 15"));
    Progress::Count(server.Player(), QuestCounter::Type::Kill, 15);
    Tell();
    const std::int64_t before = Served().softCurrency;
    Click("Claim");
    EXPECT_EQ(Served().softCurrency, before + 600);
    SeeRewards();
    EXPECT_EQ(Screen(), "EventScreen");
}

TEST_F(EventScreenTest, TheBoardAndTheRules) {
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 120);
    Open<EventScreen>();
    EXPECT_THAT(Texts("Place"), Contains("Place 1"));
    Click("Tabs/Leaderboard");
    EXPECT_THAT(Texts("Table"), Contains("120"));
    EXPECT_THAT(Texts("Milestone"), Contains("Next milestone"));
    Click("Tabs/Rules");
    EXPECT_THAT(Texts("Collect"), Contains("Collect lanterns"));
}

TEST_F(EventScreenTest, WhoeverStaysToItsEndIsLedBack) {
    Open<EventScreen>();
    for (Game::Schedule::Entry& entry : Game::ScheduleConfig::Instance()->schedule)
        if (dynamic_cast<const Game::EventData*>(entry.schedulable))
            entry.schedulable = nullptr;
    Game::ScheduleConfig::Instance()->ClearCaches();
    ASSERT_TRUE(RunUntil([] { return Screen() == "StartScreen"; }));
}

TEST_F(EventScreenTest, ItIsAnnouncedOnce) {
    LetPopupsCome();
    ASSERT_TRUE(RunUntil([] { return Popup() == "LanternNightWelcome"; }));
    Settle();
    Click("LanternNightWelcome/Next");
    EXPECT_EQ(Screen(), "RatingTablesScreen");
    Click("Home");
    ASSERT_TRUE(RunUntil([] { return !Popup().empty(); }));
    EXPECT_NE(Popup(), "LanternNightWelcome");
}

} // namespace
