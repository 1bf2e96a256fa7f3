#include "session/ClientManager.h"
#include "ui/ServedMenus.h"
#include "ui/battle/MatchmakingScreen.h"

using namespace Game;
using testing::Contains;
using testing::Not;

TEST_F(OfflineMenus, WhoWaitsSeesHowLongItTakesAndAHint) {
    UIManager::Instance()->ActivateMatchmakingScreen(
        {.matchType = Meta::MatchType::Rating, .elapsedSeconds = 75, .estimatedWaitSeconds = 30});
    Settle();
    ASSERT_EQ(Screen(), "MatchmakingScreen");
    const auto* screen = static_cast<const UI::MatchmakingScreen*>(UIManager::Instance()->CurrentScreen());
    const int waited = static_cast<int>(screen->Timer());
    EXPECT_THAT(Texts(), Contains("01:" + std::to_string(waited - 60)));
    EXPECT_THAT(Texts(), Contains("00:30"));
    const std::vector<std::string> hint = Texts("Say");
    ASSERT_EQ(hint.size(), 1u);
    EXPECT_TRUE(RunUntil([&] { return Texts("Say") != hint && Texts("Say").size() == 1; }, 60)) << "another one";

    UIManager::Instance()->ActivateMatchmakingScreen({.matchType = Meta::MatchType::Rating});
    world.Step();
    EXPECT_THAT(Texts(), Not(Contains("00:30")));
    Click("Cancel");
    Settle();
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}
