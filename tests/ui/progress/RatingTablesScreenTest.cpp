#include "ui/progress/RatingTablesScreen.h"

#include "ui/ServedMenus.h"
#include "ui/progress/MenuPopups.h"

using Game::UI::DailyRewardMessage;
using Game::UI::RatingTablesScreen;
using testing::Contains;
using testing::Not;

namespace {

struct RatingTablesScreenTest : ServedMenus {};

TEST_F(RatingTablesScreenTest, TheRoadGivesWhatWasReached) {
    Served().rating = 120;
    Tell();
    Open<RatingTablesScreen>();
    EXPECT_THAT(Texts("Here"), Contains("120"));
    EXPECT_THAT(Texts("Road/Division"), Contains("180 to Docker"));

    Click("Road/Claim");
    SeeRewards();
    EXPECT_EQ(Served().maxClaimedRatingReward, 50u);
    Click("Road/Claim");
    SeeRewards();
    EXPECT_EQ(Served().maxClaimedRatingReward, 100u);
    EXPECT_EQ(Screen(), "RatingTablesScreen");
    EXPECT_THAT(Texts("Road"), Not(Contains("CLAIM")));
}

TEST_F(RatingTablesScreenTest, TablesOfTheWorldAndOfACountry) {
    Served().rating = 300;
    Served().countryCode = "DE";
    server.AddPlayer("Grete").account.rating = 500;
    server.Player("Grete").account.countryCode = "DE";
    server.AddPlayer("Otis").account.rating = 400;
    server.Player("Otis").account.countryCode = "FR";
    Tell();
    Open<RatingTablesScreen>();
    Click("Tabs/World");
    EXPECT_THAT(Texts("World"), Contains("Otis"));
    Click("Tabs/Country");
    EXPECT_THAT(Texts("Country"), Contains("Grete"));
    EXPECT_THAT(Texts("Country"), Not(Contains("Otis")));
    Click("Tabs/Fame");
    EXPECT_THAT(Texts("Fame"), Contains("Harbour regatta"));
}

TEST_F(RatingTablesScreenTest, ADailyRewardOpensByItself) {
    LetPopupsCome();
    const std::int64_t before = Served().hardCurrency;
    // The event, a competition and the zombies are announced first.
    for (const std::string other : {"LanternNightWelcome", "CompetitionPopup", "ZombieWelcomePopup"}) {
        ASSERT_TRUE(RunUntil([&] { return Popup() == other; })) << other;
        Settle();
        Click(other + "/Close");
        if (Screen() == "KitOpeningScreen")
            SeeRewards();
    }
    ASSERT_TRUE(RunUntil([] { return Popup() == "DailyRewardMessage"; }));
    Settle();
    EXPECT_THAT(Texts("DailyRewardMessage/1"), Contains("Today"));
    Click("DailyRewardMessage/Claim");
    SeeRewards();
    EXPECT_EQ(Served().hardCurrency, before + 4);
    world.Run(5);
    EXPECT_EQ(Popup(), "");
}

TEST(DailyRewardMessageTest, TheCurrentDayStandsInTheMiddle) {
    const auto start = [](int claimed) {
        return DailyRewardMessage::FindStart(claimed, 7, 28);
    };
    EXPECT_EQ(start(2), 1);
    EXPECT_EQ(start(10), 8);
    EXPECT_EQ(start(26), 22);
}

} // namespace
