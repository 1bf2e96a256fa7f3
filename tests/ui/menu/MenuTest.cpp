#include "engine/TestWorld.h"
#include "engine/input/Input.h"
#include "engine/ui/UIText.h"
#include "session/ClientManager.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/ScreenJoystick.h"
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
    for (int i = 0; i < 400 && Screen() != "GameScreen"; ++i)
        world.Step();
    Settle();
    EXPECT_EQ(Screen(), "GameScreen");
    EXPECT_EQ(Dialog(), "");
    PressEscape();
    EXPECT_EQ(Dialog(), "Leave the match?");
    Click("Popups/DialogMessage/Body/Confirm");
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_EQ(BattleManager::Instance(), nullptr);

    MatchResultsData result;
    result.Winners = TeamId::SWAT;
    result.GangScore = 3;
    result.SwatScore = 9;
    ClientManager::Instance()->OnTrainingFinished.Raise(result);
    EXPECT_EQ(Dialog(), "Your team lost 3 : 9.");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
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
