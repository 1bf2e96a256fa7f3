/*
 * Puts the client in front of a matchmaking screen and checks what the waiting player reads, sees
 * and can press. The first two tests run offline: they hand the screen its queue data directly
 * through UIManager and step the world to let it draw. The last two press the play button against
 * a scripted server, whose handlers are set, replaced or dropped before the step that needs them.
 * Waiting time is read from the screen itself, because settling lets some of it pass.
 */
#include "characters/visual/CharacterHeroSkin.h"
#include "content/ReadRecord.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Scene.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "progression/HintsConfig.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/operations/Squads.h"
#include "session/ClientManager.h"
#include "ui/ServedMenus.h"
#include "ui/battle/MatchmakingScreen.h"

using namespace Game;
using testing::AllOf;
using testing::Contains;
using testing::Not;

TEST_F(OfflineMenus, WhoWaitsSeesHowLongItTakesAndAHint) {
    UIManager::Instance()->ActivateMatchmakingScreen(
        {.matchType = Meta::MatchType::Rating, .elapsedSeconds = 75, .estimatedWaitSeconds = 30});
    Settle();
    ASSERT_EQ(Screen(), "MatchmakingScreen");
    const auto* screen = static_cast<const UI::MatchmakingScreen*>(UIManager::Instance()->CurrentScreen());
    // The expected text is built from the screen's own count, as the 75 seconds handed in have
    // grown while the world settled. With 77 seconds waited, 77 - 60 gives "01:17".
    EXPECT_THAT(Texts(), Contains("01:" + std::to_string(screen->SecondsWaited() - 60)));
    // The clock jumps a whole minute with a single step after it, so a display that added up
    // frames would fall behind. From 77 seconds it must come to 137, which is "02:17".
    world.world.clock.unscaledTime += 60; // the window is put away
    world.Step();
    EXPECT_THAT(Texts(), Contains("02:" + std::to_string(screen->SecondsWaited() - 120)));
    EXPECT_THAT(Texts(), AllOf(Contains("00:30"), Contains("Usually takes")));
    const std::vector<std::string> hint = Texts("Say");
    ASSERT_EQ(hint.size(), 1u);
    EXPECT_TRUE(RunUntil([&] { return Texts("Say") != hint && Texts("Say").size() == 1; }, 60)) << "another one";

    UIManager::Instance()->ActivateMatchmakingScreen({.matchType = Meta::MatchType::Custom, .estimatedWaitSeconds = 9});
    world.Step();
    EXPECT_THAT(Texts(), AllOf(Contains("00:09"), Contains("At most"))) << "then it begins without more friends";
    const auto hasNoRoom = Contains("All servers are busy. Your match begins as soon as there is room.");
    EXPECT_THAT(Texts(), Not(hasNoRoom));
    // Two ways to have no room: the wait has reached its estimate, 9 of 9 seconds, or no estimate
    // was given at all. The search just before, with 9 seconds estimated and none elapsed, must
    // not say so.
    for (const Meta::QueueInfo& told :
         {Meta::QueueInfo{.matchType = Meta::MatchType::Custom, .elapsedSeconds = 9, .estimatedWaitSeconds = 9},
          Meta::QueueInfo{.matchType = Meta::MatchType::Zombie, .elapsedSeconds = 3}}) {
        UIManager::Instance()->ActivateMatchmakingScreen(told);
        world.Step();
        EXPECT_THAT(Texts(), hasNoRoom);
    }
    UIManager::Instance()->ActivateMatchmakingScreen({.matchType = Meta::MatchType::Rating});
    world.Step();
    EXPECT_THAT(Texts(), Not(Contains("00:09")));
    // The start screen and the search are asked for without a step between them, so the second
    // request meets a change of screens that is still under way and has to win.
    UIManager::Instance()->ActivateStartScreen();
    UIManager::Instance()->ActivateMatchmakingScreen({.matchType = Meta::MatchType::Rating});
    Settle();
    EXPECT_EQ(Screen(), "MatchmakingScreen") << "the search has begun anew while he was on his way out";
    Click("Cancel");
    Settle();
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

// Beside a hint that another one gives.
TEST_F(OfflineMenus, WhoWaitsSeesTheHeroWithWhomHeWillPlay) {
    ScheduleConfig::Instance().schedule.clear(); // events have hints of their own
    ScheduleConfig::Instance().AfterFieldsRead();
    // With a single hint in the list the choice among hints is settled, and so is the hero it
    // names.
    ReadInto(HintsConfig::Instance(), R"({ "ratingMode": { "hints": [{ "key": "hint_abilities", "heroId": 3 }] } })");
    UIManager::Instance()->ActivateMatchmakingScreen({.matchType = Meta::MatchType::Rating});
    Settle();
    const auto heroes = [] {
        std::set<std::string> names;
        for (const CharacterHeroSkin* skin : Engine::Scenes::FindObjects<CharacterHeroSkin>(true))
            names.insert(skin->mesh->GetSceneObject().name);
        return names;
    };
    EXPECT_THAT(heroes(), testing::ElementsAre("Castor"));
    Click("Cancel");
    Account::Instance().SetActivePreset(1);
    UIManager::Instance()->ActivateMatchmakingScreen({.matchType = Meta::MatchType::Zombie});
    Settle();
    EXPECT_THAT(heroes(), testing::ElementsAre("Castor")) << "the season's";
}

TEST_F(ServedMenus, WhoseModeEndsWhileTheLineIsBrokenWaitsForNoMatch) {
    server.searchSeconds = 1000;
    server.openBattle = [](const auto&) {
        return Meta::MatchSession();
    };
    Served().rating = 500;
    Tell();
    Click("PlayButton");
    ASSERT_EQ(Screen(), "MatchmakingScreen");
    ASSERT_TRUE(Engine::EventSystem::IsYetToRead());
    // The mouse stays where the play button was and clicks again before the new screen has
    // settled. The click must not count for what lies there now.
    for (const bool isDown : {true, false}) { // once more
        Engine::Input::TellMouseButton(0, isDown);
        world.Step();
    }
    Settle();
    EXPECT_EQ(Dialog(), "") << "where the way back is now";
    // The refusal is installed after the first search was accepted. It meets the search that the
    // client sends again by itself after the disconnect.
    server.On<Meta::StartMatchmakingRequest>([&](ServedPlayer& searching, const auto&, auto& response) {
        Squads::EndSearch(searching);
        response.body.state = Meta::MatchmakingInfo::ResponseType::MatchTypeNotAvailable;
    });
    server.Disconnect(*player);
    EXPECT_TRUE(RunUntil([] { return Dialog() == "This mode isn’t available now."; }, 20));
    Settle();
    EXPECT_EQ(Screen(), "StartScreen");
}

TEST_F(ServedMenus, WhoseSearchIsNeverAnsweredWaitsUntilHeIsToldSo) {
    server.Drop<Meta::StartMatchmakingRequest>();
    Served().rating = 500;
    Tell();
    Click("PlayButton");
    world.Run(2);
    EXPECT_EQ(Dialog(), "Starting the search…") << "otherwise he would press again, and nothing happened";
    EXPECT_TRUE(RunUntil([] { return Dialog() == "The connection to the server was lost."; }, 20));
}
