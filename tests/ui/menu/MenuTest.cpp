#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "characters/Character.h"
#include "content/battle/LevelData.h"
#include "engine/TestWorld.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/ui/UIText.h"
#include "session/ClientManager.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/ScreenJoystick.h"
#include "ui/battle/intel/IntelScreen.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"

#include <gmock/gmock.h>

using namespace Game;

namespace {

// The game as it is shipped, moved by clicks and keys.
struct MenuTest : testing::Test {
    MenuTest() {
        Engine::Scenes::Load("Menu");
        Settle();
    }

    void Settle() {
        for (int i = 0; i < 400 && (i < 3 || UIManager::Instance()->IsBusy()); ++i)
            world.Step();
        world.Run(0.3);
    }
    void Click(std::string_view path) {
        const auto* place = UIManager::Instance()->GetTransform().Find(path);
        ASSERT_TRUE(place) << path;
        Engine::Input::TellMouse({place->Position().x, place->Position().y});
        for (const bool isDown : {true, false}) {
            Engine::Input::TellMouseButton(0, isDown);
            world.Step();
        }
        Settle();
    }
    void PressEscape() {
        for (const bool isDown : {true, false}) {
            Engine::Input::TellKey(Engine::Key::Escape, isDown);
            world.Step();
        }
        Settle();
    }
    // Until the battle is on the screen.
    void Enter(std::string_view button) {
        Click(button);
        for (int i = 0; i < 400 && Screen() != "GameScreen"; ++i)
            world.Step();
        Settle();
        ASSERT_EQ(Screen(), "GameScreen");
    }
    static std::vector<std::string> Texts(std::string_view path) {
        std::vector<std::string> texts;
        const auto& place = UIManager::Instance()->GetTransform().Find(path)->GetSceneObject();
        for (const Engine::UIText* text : place.GetComponentsInChildren<Engine::UIText>())
            if (text->IsActiveAndEnabled())
                texts.push_back(text->GetText());
        return texts;
    }
    static std::string Screen() { return UIManager::Instance()->CurrentScreenName(); }
    static std::string Dialog() {
        const PopupMessageManager& popups = UIManager::Instance()->PopupMessages();
        return popups.IsDialogMessageShown() ? popups.VisiblePopup()
                                                   ->GetTransform()
                                                   .Find("Body/Message")
                                                   ->GetSceneObject()
                                                   .GetComponent<Engine::UIText>()
                                                   ->GetText()
                                             : "";
    }

    TestWorld world;
};

TEST_F(MenuTest, CreditsAndBack) {
    EXPECT_EQ(Screen(), "StartScreen");
    Click("Screens/StartScreen/Credits");
    EXPECT_EQ(Screen(), "CreditsScreen");
    Click("Navigation/Home");
    EXPECT_EQ(Screen(), "StartScreen");
    PressEscape();
    EXPECT_EQ(Dialog(), "Leave the game?");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(MenuTest, IntoAMatchAndOutOfIt) {
    Click("Screens/StartScreen/Play");
    EXPECT_EQ(Screen(), "IntelScreen");
    Enter("Screens/IntelScreen/Play");
    EXPECT_EQ(Engine::Scenes::Active().Name(), "Yard");
    EXPECT_EQ(Dialog(), "");
    PressEscape();
    EXPECT_EQ(Dialog(), "Leave the match?");
    Click("Popups/DialogMessage/Body/Confirm");
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_EQ(BattleManager::Instance(), nullptr);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(MenuTest, TheResultOfAMatchAndTheSameOnceMore) {
    Click("Screens/StartScreen/Play");
    Click("Screens/IntelScreen/Filters/Control");
    Click("Screens/IntelScreen/Side/Switch");
    Enter("Screens/IntelScreen/Play");
    const auto expectChosenMatch = [] {
        const BattleManager& battle = *BattleManager::Instance();
        EXPECT_EQ(battle.MissionType(), MissionType::Control);
        EXPECT_EQ(battle.LocalCharacter()->BattleEntity()->teamId, TeamId::SWAT);
    };
    expectChosenMatch();

    BattleManager::Instance()->FinishBattle(TeamId::GANG);
    world.Run(1);
    EXPECT_THAT(Texts("Screens/GameScreen/Result"), testing::Contains("DEFEAT"));
    world.Run(6);
    Settle();
    ASSERT_EQ(Screen(), "GameResultScreen");
    EXPECT_THAT(Texts("Screens/GameResultScreen"), testing::IsSupersetOf({"DEFEAT", "WINNERS", "You", "Play again"}));

    Enter("Screens/GameResultScreen/Table/PlayAgain");
    expectChosenMatch();
    BattleManager::Instance()->FinishBattle(TeamId::SWAT);
    world.Run(7);
    Settle();
    EXPECT_THAT(Texts("Screens/GameResultScreen"), testing::IsSupersetOf({"VICTORY", "WINNERS"}));
    Click("Screens/GameResultScreen/Table/Root/ResultTable/Continue");
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(MenuTest, EveryOfflineLevelCanBeChosen) {
    Click("Screens/StartScreen/Play");
    std::vector<std::string> names;
    for (const char* mode : {"TeamDeathmatch", "Control", "PointControlScoring", "Deathmatch", "Undefined"}) {
        Click(std::string("Screens/IntelScreen/Filters/") + mode);
        for (const auto* view :
             UIManager::Instance()->GetSceneObject().GetComponentsInChildren<UI::OfflineLevelScrollItemView>())
            if (view->CanvasEnabled())
                names.push_back(view->Data()->sceneName);
    }
    EXPECT_THAT(names, testing::UnorderedElementsAre("Yard", "Depot", "HarborControl", "HarborPoint", "HarborCase",
                                                     "HarborFreeForAll"));
    // Alone against all, the player still has a place.
    Enter("Screens/IntelScreen/Play");
    EXPECT_TRUE(BattleManager::Instance()->IsLocalPlayerAlive());
}

TEST_F(MenuTest, SticksAndKeysMoveThePlayer) {
    UIManager& ui = *UIManager::Instance();
    UI::GameScreenComponents::ScreenJoystick& stick = *UI::GameScreen::Instance()->MovementStick();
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
