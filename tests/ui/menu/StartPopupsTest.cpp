#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "analytics/EventLog.h"
#include "battle/BattleManager.h"
#include "battle/tutorial/TutorialLogic.h"
#include "characters/Character.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "content/cosmetics/AvatarData.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/ui/VideoPlayer.h"
#include "engine/world/Application.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/LoadoutMessages.h"
#include "session/ClientManager.h"
#include "ui/Menus.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/battle/TutorialUI.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/menu/BurgerMenu.h"
#include "ui/menu/ChangeAvatarPopup.h"
#include "ui/options/OptionsActions.h"
#include "ui/options/OptionsScreen.h"
#include "ui/popups/PopupMessageManager.h"

using namespace Game;
using testing::Contains, testing::HasSubstr, testing::Not;

namespace {

struct StartPopupsTest : OfflineMenus {
    ~StartPopupsTest() override { EXPECT_THAT(world.Errors(), testing::IsEmpty()); }
};

} // namespace

TEST_F(StartPopupsTest, TheTutorialIsReadPageByPage) {
    Click("Tutorial");
    EXPECT_THAT(Texts("TutorialPopup"), Contains("MOVE AND LOOK"));
    for (int page = 0; page < 3; ++page)
        Click("Next");
    EXPECT_THAT(Texts("TutorialPopup"), Contains("WIN AS A TEAM"));
    Click("Done");
    Click("StartScreen/Play");
    EXPECT_EQ(Screen(), "IntelScreen");
}

TEST_F(StartPopupsTest, TheTutorialNamesTheKeysThatThePlayerHasChosen) {
    Engine::ControllerMap& map = *MappedInputManager::Instance()->GetControllerMap(Engine::ControllerType::Keyboard,
                                                                                   MappedConstants::Category::Game, 0);
    const Engine::ControllerMap before = map;
    std::ranges::find(map.elements, "R", &Engine::ActionElementMap::element)->element = "K";
    std::ranges::find(map.elements, "A", &Engine::ActionElementMap::element)->element = "Right Mouse Button";
    Click("Tutorial");
    EXPECT_THAT(Texts("TutorialPopup"), Contains(HasSubstr("W, Right Mouse Button, S, D move you")));
    Click("Next");
    EXPECT_THAT(Texts("TutorialPopup"), Contains(HasSubstr("K reloads")));
    Engine::Input::TellGamepad(1, "Pad");
    Press(Engine::GamepadButton::DpadUp);
    EXPECT_THAT(Texts("TutorialPopup"), Contains(HasSubstr("X reloads"))) << "also while he reads";
    Press(Engine::Key::Escape);
    Press(Engine::GamepadButton::DpadUp);
    Click("Tutorial");
    EXPECT_THAT(Texts("TutorialPopup"),
                Contains("The left stick moves you. The right stick turns you. LT gets you away fast."));
    map = before;
}

TEST_F(StartPopupsTest, TheTutorialNamesNoKeysToFingers) {
    Engine::Device::Info().platform = Engine::Platform::Android;
    Click("Tutorial");
    for (int page = 0; page < 3; ++page) {
        EXPECT_THAT(Texts("TutorialPopup"), Not(Contains(testing::ContainsRegex("W, A|mouse|R \\(|Q and"))));
        Click("Next");
    }
}

// Also by whoever has said that he needs none.
TEST_F(StartPopupsTest, TheTrainingIsFoundAgain) {
    Click("Tutorial");
    Click("TutorialPopup/Training");
    EXPECT_TRUE(RunUntil([] { return TutorialLogic::Current(); }, 20));
}

TEST_F(StartPopupsTest, WhoeverFallsInTheTrainingIsTaughtAgain) {
    ClientManager::Instance()->SetInputHandler(StandaloneInputManager::Instance());
    Click("Tutorial");
    Click("TutorialPopup/Training");
    const auto reads = [](const char* tip) {
        return [tip] {
            return testing::Value(Texts("Tutorial"), Contains(tip));
        };
    };
    ASSERT_TRUE(RunUntil(reads("Move with W, A, S, D"), 20));
    world.Run(1);
    BattleManager::Instance()->LocalCharacter()->Health()->SetValue(0, {});
    ASSERT_TRUE(RunUntil([] { return Texts("Tutorial").empty(); }));
    ASSERT_TRUE(RunUntil(reads("Move with W, A, S, D")));
    // It names what he has in his hands.
    Engine::Input::TellGamepad(1, "Pad");
    Engine::Input::TellAxis(Engine::GamepadAxis::RightX, 1);
    EXPECT_TRUE(RunUntil(reads("Move with the left stick"), 1));
    Engine::Input::TellAxis(Engine::GamepadAxis::RightX, 0);
    Engine::Input::TellKey(Engine::Key::W, true);
    EXPECT_TRUE(RunUntil(reads("Turn with the mouse and go to the arrow"), 3));
}

TEST_F(StartPopupsTest, ANewcomerIsOfferedTheTrainingOnce) {
    const auto setOutAnew = [this] {
        PlayerPrefs::DeleteKey(LocalSettings::PREF_TUTORIAL_PASSED);
        UIManager::Instance()->ActivateStartScreen();
        Settle();
        Click("StartScreen/Play");
        EXPECT_THAT(Dialog(), HasSubstr("New here?"));
    };
    setOutAnew();
    Click("Cancel");
    EXPECT_EQ(Screen(), "StartScreen");
    Click("StartScreen/Play");
    Click("To the match");
    EXPECT_EQ(Screen(), "IntelScreen");
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    Click("StartScreen/Play");
    EXPECT_EQ(Screen(), "IntelScreen");
}

TEST_F(StartPopupsTest, WhoeverBeginsWithBotsIsWelcomedToo) {
    PlayerPrefs::DeleteKey(LocalSettings::PREF_TUTORIAL_PASSED);
    UIManager::Instance()->ActivateIntelScreen();
    Settle();
    Click("IntelScreen/Play");
    EXPECT_THAT(Dialog(), HasSubstr("New here?"));
    Click("To the match");
    EXPECT_TRUE(RunUntil([] { return BattleManager::HasInstance(); }, 20));
}

TEST_F(StartPopupsTest, NothingIsForgottenWithoutAQuestion) {
    Engine::Preferences::SetInt("kept", 1);
    UI::OptionsActions::ClearLocalPrefs();
    Settle();
    Click("Cancel");
    EXPECT_TRUE(Engine::Preferences::HasKey("kept"));
    UI::OptionsActions::ClearLocalPrefs();
    Settle();
    Click("Forget all");
    EXPECT_FALSE(Engine::Preferences::HasKey("kept"));
    EXPECT_TRUE(Engine::Application::IsAskedToQuit());
}

TEST_F(StartPopupsTest, AFilmLeadsBackWhenItIsOver) {
    UIManager::Instance()->ActivateVideoPlayer("videos/Move");
    EXPECT_TRUE(RunUntil([] { return Screen() == "VideoPlayerScreen"; }));
    Settle();
    const auto* film =
        UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentInChildren<Engine::VideoPlayer>();
    EXPECT_TRUE(film->IsPlaying());
    EXPECT_TRUE(RunUntil([] { return Screen() == "StartScreen"; }));
    EXPECT_FALSE(film->IsPlaying());

    UIManager::Instance()->ActivateVideoPlayer("videos/Move");
    Settle();
    Click("Skip");
    EXPECT_EQ(Screen(), "StartScreen");
}

// Most languages stand below those that are seen.
TEST_F(StartPopupsTest, WhoDoesNotScrollIsShownThatHeCan) {
    const auto& options = Open<UI::OptionsScreen>();
    const auto isPointing = [&] {
        return options.GetSceneObject().GetComponentInChildren<UI::TutorialButtonIndicator>()->Enabled();
    };
    EXPECT_FALSE(isPointing());
    EXPECT_TRUE(RunUntil(isPointing, 8));
    Settle();
    Engine::Input::TellMouse({900, 400});
    for (int i = 0; i < 40 && isPointing(); ++i) {
        Engine::Input::TellScroll({0, -1});
        world.Run(0.1);
    }
    EXPECT_FALSE(isPointing());
    Click("AUDIO");
    Click("LANGUAGE");
    EXPECT_FALSE(RunUntil(isPointing, 8));
}

TEST_F(StartPopupsTest, TheSideMenuLeadsEverywhere) {
    static EventLog log;
    log.Listen();
    Click("Navigation/Menu/Open");
    world.Run(1);
    Click("Buttons/Options");
    EXPECT_EQ(Screen(), "OptionsScreen");
    EXPECT_EQ(log.Values("ScreenVisited", {"screenId", "navigationSourceId"}), R"("options" "Menu")");
}

TEST_F(StartPopupsTest, TheSideMenuIsReadFromTheRightInArabic) {
    Click("Navigation/Menu/Open");
    const auto signIsRight = [] {
        const auto& menu = *UIManager::Instance()->GetSceneObject().GetComponentInChildren<UI::BurgerMenu>();
        const Engine::Transform& button = *menu.GetTransform().Find("Buttons/Options");
        return button.Find("Sign")->Position().x > button.Find("Label")->Position().x;
    };
    EXPECT_FALSE(signIsRight());
    TextsManager::SetLanguage(Meta::Language::Arabic);
    Settle();
    EXPECT_TRUE(signIsRight());
    TextsManager::SetLanguage(Meta::Language::English);
    EXPECT_FALSE(signIsRight());
}

TEST_F(Menus, ThePlayerChoosesAPictureThatHeHas) {
    account.avatars.push_back({.id = 2, .shards = 20});
    account.avatars.push_back({.id = 5, .shards = 10});
    SendAccount();
    Click("Player/Avatar");
    for (const auto* view : UIManager::Instance()->GetSceneObject().GetComponentsInChildren<UI::AvatarScrollItemView>())
        if (const auto* avatar = view->Data().As<const AvatarData>(); avatar && avatar->id == 2) {
            const Engine::Vector3 point = view->WorldPosition();
            Engine::Input::TellMouse({point.x, point.y});
            for (const bool isDown : {true, false}) {
                Engine::Input::TellMouseButton(0, isDown);
                world.Step();
            }
        }
    const auto request = server.Answer<Meta::ChangeAvatarRequest>([this](auto& response) {
        account.avatarId = Data::AvatarId(2);
        ++account.version;
        response.account = account;
    });
    ASSERT_TRUE(request);
    EXPECT_EQ(request->avatarId, Data::AvatarId(2));
    EXPECT_EQ(Account::Instance().AvatarCurrent(), Data::AvatarId(2));

    Settle();
    Click("Player/Avatar");
    Click("10/50" + UIConfig::Instance().gearCurrencySign);
    EXPECT_EQ(Dialog(), "You need 40 more shards for this avatar. They come from crates.");
}
