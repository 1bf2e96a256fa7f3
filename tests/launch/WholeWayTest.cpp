#include "account/Account.h"
#include "battle/BattleManager.h"
#include "battle/BattlePlayer.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/MemoryNetwork.h"
#include "battle_net/NetworkEnviroment.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/weapons/WeaponData.h"
#include "core/startup/LaunchConfig.h"
#include "engine/assets/Assets.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/battle/Battles.h"
#include "session/ClientManager.h"
#include "ui/Menus.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/widgets/Widgets.h"

using namespace Game;
using Engine::Key;
using State = ClientManager::ClientState;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

int& TriedGrade() {
    return WeaponIdExtensions::GetData(Data::WeaponId(1))->grade;
}

// Somebody who has just installed the game. The test does what he does: he clicks, plays, waits and reads.
struct WholeWayTest : ShippedMenu {
    WholeWayTest() {
        network.Use();
        server.Use();
        Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData()->Data().withoutMeta = false;
    }
    ~WholeWayTest() override {
        if (Vexnet::NetworkEnviroment::IsActive())
            Vexnet::NetworkEnviroment::Shutdown();
    }

    template <class Condition>
    bool WaitUntil(Condition condition, double seconds = 30) {
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime) {
            network.Advance(15);
            battles.Step();
            world.Step();
        }
        return condition();
    }
    bool Reach(std::string_view screen, double seconds = 30) {
        return WaitUntil(
            [&] { return UIManager::HasInstance() && Screen() == screen && !UIManager::Instance()->IsBusy(); },
            seconds);
    }

    // What comes by itself is looked at and closed, until he is left alone in the menu.
    void ReadWhatComes() {
        for (int i = 0, quiet = 0; i < 12 && quiet < 3; ++i) {
            Wait(5);
            quiet = Popup().empty() && Screen() == "StartScreen" ? quiet + 1 : 0;
            if (Screen() == "KitOpeningScreen")
                Click("KitOpeningScreen/Continue");
            else if (!Popup().empty())
                ClosePopup();
            else if (Screen() == "EventScreen") // the season's page opens once
                Press(Key::Escape);
        }
    }
    void ClosePopup() {
        const std::string popup = Popup();
        Click(popup + (popup == "OfferPopup" ? "/No" : popup == "DailyRewardMessage" ? "/Claim" : "/Close"));
    }
    void Wait(double seconds) {
        WaitUntil([] { return false; }, seconds);
    }

    AccountServer server;
    MemoryNetwork network{7};
    Battles battles{server, network.Choice()};
};

} // namespace

TEST_F(WholeWayTest, FromTheFirstStartToTheMenuAfterTheFirstMatch) {
    const int grade = std::exchange(TriedGrade(), 9);
    server.configuration = {.sha1 = "newest", .data = DataUpdateManager::dataPatch().Create()};
    TriedGrade() = grade;

    Engine::Scenes::Load("First");
    Wait(2);
    EXPECT_FALSE(UIManager::HasInstance());
    EXPECT_THAT(Texts(), Contains(HasSubstr("Privacy Policy")));
    Click("OK");

    ASSERT_TRUE(Reach("StartScreen"));
    ReadWhatComes();
    EXPECT_EQ(TriedGrade(), 9) << "the server's configuration came with the login";
    Wait(15);
    EXPECT_EQ(Popup() + Screen(), "StartScreen") << "nobody takes him away from there";

    Click("PlayButton");
    Wait(1);
    EXPECT_THAT(Texts("DialogMessage"), Contains("Training")) << "which is offered first";
    Click("To the match");
    ASSERT_TRUE(Reach("MatchmakingScreen"));
    ASSERT_TRUE(Reach("GameScreen"));
    Wait(1);
    EXPECT_EQ(Popup(), "TutorialPopup") << "the battle waits for nobody, but he reads how it goes";
    Engine::Input::TellKey(Key::Escape, true);
    Wait(0.1);
    Engine::Input::TellKey(Key::Escape, false);
    Wait(1);
    EXPECT_EQ(Popup(), "TutorialPopup") << "to the last page";
    for (int page = 0; page < 3; ++page)
        Click("TutorialPopup/Next");
    Click("TutorialPopup/Done");
    Wait(1);
    EXPECT_EQ(Popup(), "");
    Engine::Input::TellKey(Key::W, true);
    Wait(60);
    battles.Newest().On([](BattleManager* battle) { // the rest of five minutes would be more of the same
        SetField(*battle->GameLogic(), "_gameDuration", Vexnet::NetworkEnviroment::Now().InWholeSeconds());
    });
    ASSERT_TRUE(WaitUntil([] { return ClientManager::Instance()->State() == State::WatchingGameResult; }, 400));
    Engine::Input::TellKey(Key::W, false);
    Wait(2);
    const std::string& name = Account::Instance().Name();
    EXPECT_THAT(Texts("GameScreen"), Contains(name));
    std::vector<std::string> waiting; // for a press; the other pages go on by themselves
    while (Screen() != "StartScreen" && waiting.size() < 10) {
        const std::string page = Screen();
        if (Popup() == "LanternNightWelcome") // the event introduces itself
            Click("LanternNightWelcome/Close");
        EXPECT_EQ(Popup(), "") << "over " << page;
        if (WaitUntil([&] { return Screen() != page; }, 20))
            continue;
        waiting.push_back(page);
        EXPECT_THAT(TouchingTexts(), IsEmpty()) << page;
        Click(page + "/Continue");
    }
    std::erase(waiting, "KitOpeningScreen"); // if the wheel gives a box
    EXPECT_THAT(waiting,
                ElementsAre("GameScreen", "RatingTablesScreen", "FakeGameResultScreen", "GameResultScreen"));
    EXPECT_EQ(server.Player().account.matchesCount, 1);
    EXPECT_THAT(world.Errors(), IsEmpty());
}
