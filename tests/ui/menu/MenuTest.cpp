#include "account/Account.h"
#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/LevelData.h"
#include "core/settings/LocalSettings.h"
#include "core/text/LanguageData.h"
#include "core/text/TextsManager.h"
#include "engine/device/Device.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "meta/messages/MatchResults.h"
#include "session/ClientManager.h"
#include "ui/Menus.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/ScreenJoystick.h"
#include "ui/battle/intel/IntelScreen.h"
#include "ui/battle/intel/MapPreview.h"
#include "ui/options/OptionsScreen.h"
#include "ui/social/ProfileScreen.h"

using namespace Game;

namespace {

struct MenuTest : OfflineMenus {
    // Until the battle is on the screen.
    void Enter(std::string_view button) {
        Click(button);
        EXPECT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }));
        Settle();
    }
};

// A server can send new texts at any time.
TEST_F(MenuTest, AFaultyTextLocksNoScreen) {
    const LocalizationData text("profile_kills_total_format");
    TextsManager::LocalizationPatch(Meta::Language::English, text.keyHash, "{0} of {7}");
    Open<UI::ProfileScreen>();
    EXPECT_THAT(world.Errors(), testing::Not(testing::IsEmpty()));
    Click("Home");
    EXPECT_EQ(Screen(), "StartScreen");
    world.ForgetLog();
}

TEST_F(MenuTest, CreditsAndBack) {
    EXPECT_EQ(Screen(), "StartScreen");
    Open<UI::OptionsScreen>();
    Click("Credits");
    EXPECT_EQ(Screen(), "CreditsScreen");
    Click("Home");
    EXPECT_EQ(Screen(), "OptionsScreen");
    Click("Home");
    EXPECT_EQ(Screen(), "StartScreen");
    Press(Engine::Key::Escape);
    EXPECT_EQ(Dialog(), "Leave the game?");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

// Also where a list is longer than the screen.
TEST_F(MenuTest, ArrowsReturnAndEscapeLeadThroughIt) {
    using enum Engine::Key;
    const auto go = [&](Engine::Key arrow, std::string_view wanted) {
        std::string way;
        for (int i = 0; i < 40; ++i) {
            for (const bool isDown : {true, false}) {
                Engine::Input::TellKey(arrow, isDown);
                world.Step();
            }
            const Engine::SceneObject* selected = Engine::EventSystem::Current()->Selected();
            const auto* text = selected ? selected->GetComponentInChildren<Engine::UIText>() : nullptr;
            way += ", " + (text ? text->GetText() : selected ? selected->name : "nothing");
            if (way.ends_with(wanted))
                return;
        }
        ADD_FAILURE() << "never came to " << wanted << way;
    };
    Press(Escape);
    EXPECT_EQ(Dialog(), "Leave the game?");
    go(LeftArrow, "Yes");
    go(RightArrow, "Cancel");
    Press(Return);
    EXPECT_EQ(Dialog(), "");

    go(RightArrow, "PLAY AGAINST BOTS");
    go(UpArrow, "Open"); // the side menu
    Press(Return);
    go(DownArrow, "Quit");
    go(UpArrow, "Settings");
    Press(Return);
    EXPECT_EQ(Screen(), "OptionsScreen");
    go(RightArrow, "ENGLISH");
    go(DownArrow, "УКРАЇНСЬКА");
    Press(Return);
    EXPECT_THAT(Texts(), testing::Contains("НАЛАШТУВАННЯ"));
    Press(Escape); // to the category
    Press(Escape);
    EXPECT_EQ(Screen(), "StartScreen");
}

// Above the backdrop of the screen that is shown, and below all the rest.
TEST_F(MenuTest, SomethingMovesBehindTheScreen) {
    Open<UI::OptionsScreen>();
    Click("Credits");
    const auto& canvases = Engine::Canvas::Sorted();
    ASSERT_GT(canvases.size(), 3u);
    const auto& parent = canvases[0]->GetTransform().GetParent()->GetSceneObject();
    EXPECT_EQ(parent.name, "CreditsScreen");
    const Engine::SceneObject& moving = canvases[1]->GetSceneObject();
    EXPECT_EQ(moving.name, "Background");
    const auto isSeen = [&](std::string_view name) {
        const Engine::Transform* effect = moving.GetTransform().Find(name);
        return effect && effect->IsActiveInHierarchy();
    };
    EXPECT_TRUE(isSeen("Smoke"));
    EXPECT_FALSE(isSeen("Glitter"));
}

TEST_F(MenuTest, IntoAMatchAndOutOfIt) {
    Click("StartScreen/Play");
    EXPECT_EQ(Screen(), "IntelScreen");
    Click("Side B", 2); // to be sure
    Enter("IntelScreen/Play");
    EXPECT_EQ(Engine::Scenes::Active().Name(), "Yard");
    EXPECT_EQ(BattleManager::Instance()->LocalCharacter()->Team(), TeamId::SWAT);
    EXPECT_EQ(Dialog(), "");
    Press(Engine::Key::Escape);
    EXPECT_THAT(Dialog(), testing::HasSubstr("Leave the match?"));
    Click("Confirm");
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_EQ(BattleManager::Instance(), nullptr);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(MenuTest, TheGoalsOfAModeNameTheScoreThatWins) {
    GameplayConfig::Instance().teamDeathmatchSettings.winScoreValue = 40; // as newer configuration may say
    Click("StartScreen/Play");
    EXPECT_THAT(Texts("IntelScreen"), testing::Contains(testing::HasSubstr("40 points")));
    Click("Filters/Deathmatch");
    EXPECT_THAT(Texts("IntelScreen"), testing::Contains(testing::HasSubstr("your team stops at 75")));
}

TEST_F(MenuTest, TheTeamsNamesStandWithinTheMapInEachLanguage) {
    for (const Meta::Language language : TextsManager::Languages()) {
        SCOPED_TRACE(TextsManager::GetLanguageName(language));
        LocalSettings::Instance().SetLanguage(language);
        const auto* preview = Open<UI::IntelScreen>().GetSceneObject().GetComponentInChildren<UI::MapPreview>();
        const Engine::Rect map = preview->GetTransform().GetComponent<Engine::RectTransform>()->GetRect();
        for (const char* team : {"Swat", "Gang"}) {
            const Engine::Transform& name = *preview->GetTransform().Find(team)->Find("Label");
            const Engine::Rect place = name.GetComponent<Engine::RectTransform>()->GetRect();
            const float left = name.GetParent()->LocalPosition().x + name.LocalPosition().x + place.x;
            EXPECT_GT(left, map.x);
            EXPECT_LT(left + place.width, map.x + map.width);
        }
        Click("Home");
    }
}

TEST_F(MenuTest, TheResultOfAMatchAndTheSameOnceMore) {
    Click("StartScreen/Play");
    Click("Switch");
    Click("Filters/Control"); // the side holds there, too
    Enter("IntelScreen/Play");
    const auto expectChosenMatch = [] {
        const BattleManager& battle = *BattleManager::Instance();
        EXPECT_EQ(battle.MissionType(), MissionType::Control);
        EXPECT_EQ(battle.LocalCharacter()->Team(), TeamId::SWAT);
    };
    expectChosenMatch();

    BattleManager::Instance()->FinishBattle(TeamId::GANG);
    world.Run(1);
    EXPECT_THAT(Texts("GameScreen/Result"), testing::Contains("DEFEAT"));
    world.Run(6);
    Settle();
    ASSERT_EQ(Screen(), "GameResultScreen");
    EXPECT_THAT(Texts("GameResultScreen"), testing::IsSupersetOf({"DEFEAT", "WINNERS", "You", "PLAY AGAIN"}));
    LocalSettings::Instance().SetLanguage(Meta::Language::German); // its quests lead to the settings
    Settle();
    EXPECT_THAT(Texts("GameResultScreen"),
                testing::AllOf(testing::Contains("SIEGER"), testing::Not(testing::Contains("WINNERS"))));
    LocalSettings::Instance().SetLanguage(Meta::Language::English);

    Enter("PlayAgain");
    expectChosenMatch();
    BattleManager::Instance()->FinishBattle(TeamId::SWAT);
    world.Run(7);
    Settle();
    EXPECT_THAT(Texts("GameResultScreen"), testing::IsSupersetOf({"VICTORY", "WINNERS"}));
    Click("Continue");
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(MenuTest, WhoeverFoughtForHimselfReadsHisPlace) {
    Click("StartScreen/Play");
    Click("Filters/Undefined");
    Enter("IntelScreen/Play");
    BattleManager& battle = *BattleManager::Instance();
    Character* winner = battle.Characters().back();
    battle.LocalCharacter()->Health()->SetValue(0, {winner, DamageType::Pistol});
    battle.FinishBattle(winner->Team());
    world.Run(7);
    Settle();
    ASSERT_EQ(Screen(), "GameResultScreen");
    EXPECT_THAT(Texts("GameResultScreen"), testing::IsSupersetOf({"Place 2", "1 – 2"}));
}

TEST_F(MenuTest, AfterAMatchOnlyTheNextOneTakesASecondLook) {
    UIManager::Instance()->ActivateGameResultScreen({});
    Settle();
    Click("Continue");
    ASSERT_EQ(Screen(), "StartScreen");
    EXPECT_FALSE(Engine::EventSystem::IgnoresPresses());
    const auto corners = Engine::Selectable::FindDefault()->GetComponent<Engine::RectTransform>()->WorldCorners();
    EXPECT_TRUE(Engine::EventSystem::IgnoresPressesAt({corners[0].x + 1, corners[0].y + 1}));
}

TEST_F(MenuTest, EveryOfflineLevelCanBeChosen) {
    Click("StartScreen/Play");
    Click("IntelScreen/Next");
    Account::Instance().Update();
    Settle();
    const auto* marks = UIManager::Instance()->CurrentScreen()->GetTransform().Find("Pages");
    EXPECT_TRUE(marks->GetChild(1).GetComponent<Engine::Toggle>()->IsOn()) << "news leave him where he is";
    Click("IntelScreen/Previous");
    std::vector<std::string> names;
    for (const char* mode :
         {"TeamDeathmatch", "Control", "PointControlScoring", "Deathmatch", "Undefined", "BattleRoyale"}) {
        Click(std::string("Filters/") + mode);
        for (const auto* view :
             UIManager::Instance()->GetSceneObject().GetComponentsInChildren<UI::OfflineLevelScrollItemView>())
            if (view->CanvasEnabled())
                names.push_back(view->Data()->sceneName);
    }
    EXPECT_THAT(names, testing::IsSupersetOf({"Yard", "Depot", "HarborControl", "HarborPoint", "HarborCase",
                                              "IslandFreeForAll", "IslandRoyale"}));
    // Alone against all, the player still has a place.
    Enter("IntelScreen/Play");
    EXPECT_TRUE(BattleManager::Instance()->IsLocalPlayerAlive());
}

TEST_F(MenuTest, TheTutorialTellsWhatIsLearntThere) {
    Click("StartScreen/Play");
    Click("Filters/Tutorial");
    EXPECT_THAT(Texts("IntelScreen/List"), testing::Contains(testing::HasSubstr("One lesson after the other")));
    Enter("IntelScreen/Play");
    EXPECT_EQ(Engine::Scenes::Active().Name(), "Tutorial");
    Press(Engine::Key::Escape);
    EXPECT_EQ(Dialog(), "Leave the training?");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(MenuTest, FingersAreTaughtToMoveAndToTurn) {
    Engine::Device::Info().platform = Engine::Platform::Android;
    ClientManager::Instance()->SetInputHandler(UIManager::Instance());
    Click("StartScreen/Play");
    Click("Filters/Tutorial");
    Enter("IntelScreen/Play");
    world.Run(2);
    const auto drag = [&](Engine::Vector2 from, Engine::Vector2 way, double seconds) {
        Engine::Input::TellMouse(from);
        Engine::Input::TellMouseButton(0, true);
        world.Step();
        for (float share = 0.1f; share < 1; share += 0.1f) {
            Engine::Input::TellMouse(from + way * share, way * 0.1f);
            world.Step();
        }
        world.Run(seconds);
        Engine::Input::TellMouseButton(0, false);
        world.Step();
    };
    const Character& own = *BattleManager::Instance()->LocalCharacter();
    const Engine::Vector3 start = own.WorldPosition();
    EXPECT_THAT(Texts("Tutorial"), testing::Contains("Move with the left stick"));
    drag({200, 200}, {0, 100}, 2);
    EXPECT_GT(Engine::Vector3::Distance(own.WorldPosition(), start), 4);
    EXPECT_THAT(Texts("Tutorial"), testing::Contains("Swipe on the right to turn, and go to the arrow"));
    const float yaw = own.input->Direction();
    drag({900, 400}, {150, 0}, 0.2);
    EXPECT_GT(std::abs(Engine::Mathf::DeltaAngle(yaw, own.input->Direction())), 30);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(MenuTest, SticksAndKeysMoveThePlayer) {
    Click("StartScreen/Play");
    Enter("IntelScreen/Play");
    world.Run(2);
    UIManager& ui = *UIManager::Instance();
    UI::GameScreenComponents::ScreenJoystick& stick = *ui.GetScreenInstance<UI::GameScreen>()->MovementStick();
    const auto expect = [&](float speed, float strafe) {
        const PlayerInput input = ui.GetPlayerInput();
        EXPECT_NEAR(input.speed, speed, 0.01f);
        EXPECT_NEAR(input.strafe, strafe, 0.01f);
    };
    Engine::PointerEventData finger;
    finger.position = {200, 200};
    stick.SetIsEnabled(true);
    stick.OnPointerDown(finger);
    finger.position.y += 80;
    stick.OnDrag(finger);
    expect(1, 0);
    stick.OnPointerUp(finger);
    expect(0, 0);
    for (const Engine::Key key : {Engine::Key::W, Engine::Key::D})
        Engine::Input::TellKey(key, true);
    world.Run(0.05);
    expect(0.707f, 0.707f);
    Engine::Input::TellKey(Engine::Key::S, true);
    world.Run(0.05);
    expect(0, 1);
}

} // namespace
