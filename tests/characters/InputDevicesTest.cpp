/*
 * Tells the engine's input about keys, mouse, gamepads and touches and checks what the game makes
 * of them. The first fixture steps a bare world frame by frame and reads named actions,
 * controllers, touches and saved key maps. The second runs a match with the standalone input
 * manager as its handler and watches the character, the pointer and the camera. Events are told
 * between frames and take effect as frames are stepped, so the usual order is tell, step, read;
 * several events told before one step stand for a slow frame.
 */
#include "battle/TestMatch.h"
#include "characters/InputLogic.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "characters/visual/GameCamera.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/graphics/SceneView.h"
#include "engine/input/Input.h"
#include "ui/battle/StandaloneInputManager.h"

#include <gtest/gtest.h>

using namespace Game;
using Engine::ControllerType, Engine::Input, Engine::Key;
namespace Action = MappedConstants::Action;
namespace Category = MappedConstants::Category;

namespace {

struct InputDevicesTest : testing::Test {
    void Step(int frames = 1) {
        for (int i = 0; i < frames; ++i)
            test.world.Step(Engine::World::FixedDeltaTime);
    }

    // Declared before the manager, as members are built in this order and the manager is fetched
    // from a world that already stands.
    TestWorld test;
    MappedInputManager& manager = *MappedInputManager::Instance();
};

// The player's own hands in a match.
struct PlayedMatch : testing::Test {
    // The handler is installed before the match starts, and the local character is fetched after
    // that, when there is one. Half a second then lets him settle at his new place.
    PlayedMatch() {
        ClientManager::Instance()->SetInputHandler(StandaloneInputManager::Instance());
        match.Start();
        own = match.Battle().LocalCharacter();
        own->GetTransform().SetPosition({-28, 0, -18});
        Run(0.5);
    }
    void Run(double seconds) {
        // The condition is never met, so this runs for the whole time given.
        match.RunUntil([] { return false; }, seconds);
    }

    TestMatch match{5, false};
    Character* own = nullptr;
};

} // namespace

TEST_F(InputDevicesTest, AKeyThatIsTappedAndHeldWhileAFrameTakesLongIsHeld) {
    // Down, up and down again arrive before a single frame is stepped. Were the last press lost,
    // the key would read as released although the finger is still on it.
    for (const bool isDown : {true, false, true})
        Input::TellKey(Key::W, isDown);
    Step(3);
    EXPECT_TRUE(Input::GetKey(Key::W));
}

TEST_F(InputDevicesTest, KeysAndButtonsAreReadByWhatTheyAreFor) {
    Step();
    Input::TellKey(Key::R, true);
    Step();
    EXPECT_TRUE(manager.GetButtonDown(Action::ReloadWeapon));
    Step();
    // One frame after the press the button is still held but no longer newly down.
    EXPECT_TRUE(manager.GetButton(Action::ReloadWeapon));
    EXPECT_FALSE(manager.GetButtonDown(Action::ReloadWeapon));
    Step(28);
    Input::TellKey(Key::R, false);
    Step();
    EXPECT_TRUE(manager.GetButtonUp(Action::ReloadWeapon));
    // From the frame that saw the press to the one that sees the release it is 1 + 28 + 1 = 30
    // frames, which must come to between 0.4 and 0.5 seconds. The window from 0.5 to 1 must
    // therefore refuse it.
    EXPECT_TRUE(manager.GetButtonTimedPressUp(Action::ReloadWeapon, 0.4f, 0.5f));
    EXPECT_FALSE(manager.GetButtonTimedPressUp(Action::ReloadWeapon, 0.5f, 1));
    EXPECT_EQ(manager.GetButtonIdentifier(Action::ReloadWeapon), "R");
    EXPECT_EQ(manager.GetButtonIdentifier(Action::Move), "");

    // One stick axis feeds two actions by its sign: -0.75 becomes 0 for forward and 0.75 for
    // backward, so the backward action reads a positive amount.
    Input::TellAxis(Engine::GamepadAxis::LeftY, -0.75f);
    Step();
    EXPECT_EQ(manager.GetAxis(Action::MoveForward), 0);
    EXPECT_EQ(manager.GetAxis(Action::MoveBackward), 0.75f);
}

TEST_F(InputDevicesTest, AButtonThatIsHeldWhileTheEmotionsCloseDoesNothingElse) {
    // Called for its effect alone: the manager has to exist for the emotions to be handled.
    StandaloneInputManager::Instance();
    Step(2);
    // Watches four frames and remembers if crouching was asked for in one of them, be it as a new
    // press or as a repeated one.
    const auto crouches = [&] {
        bool isAsked = false;
        for (int i = 0; i < 4; ++i) {
            Step();
            isAsked |= manager.GetButtonDown(Action::Crouch) || manager.GetButtonRepeating(Action::Crouch);
        }
        return isAsked;
    };
    // The emotions are open while X is held. The mouse button goes down meanwhile and is still
    // down when they close: neither holding it on nor letting it go may make him crouch, but a new
    // press must.
    Input::TellKey(Key::X, true);
    Step(2);
    Input::TellMouseButton(1, true);
    Step(2);
    Input::TellKey(Key::X, false);
    EXPECT_FALSE(crouches());
    Input::TellMouseButton(1, false);
    EXPECT_FALSE(crouches());
    Input::TellMouseButton(1, true);
    EXPECT_TRUE(crouches());
}

TEST_F(InputDevicesTest, TellsWhichControllerIsThereAndInUse) {
    Step();
    std::vector<int> counts;
    std::vector<std::string> used;
    // Both events are written down, so the test sees how often something was announced and not
    // just the final state.
    manager.connectedGamepadCountChange.Add([&](int count) { counts.push_back(count); });
    manager.currentControllerChange.Add([&](ControllerType, const std::string& name) { used.push_back(name); });
    // Announced like a gamepad but not taken for one: the count goes to 1, not 2, and the first
    // joystick is the other device.
    Input::TellGamepad(3, "uinput-fpc");
    Input::TellGamepad(4, "Pad");
    Step();
    EXPECT_EQ(manager.GetFirstJoystickName(), "Pad");
    Input::TellButton(Engine::GamepadButton::South, true);
    Step();
    Input::TellButton(Engine::GamepadButton::South, false);
    // Moving the mouse and then pressing a key amount to one change of controller, which is why
    // two names are noted in all: one for the pad and one for this.
    Input::TellMouse({5, 5}, {5, 5});
    Step();
    Input::TellKey(Key::A, true);
    Step();
    Input::TellGamepadGone(4);
    Step();
    EXPECT_EQ(counts, (std::vector{1, 0}));
    EXPECT_EQ(used.size(), 2u);
    EXPECT_EQ(used.back(), "Keyboard");
    EXPECT_FALSE(manager.IsGamepadConnected());

    // Twins, of which one goes, and one of another kind.
    Input::TellKey(Key::A, false);
    Input::TellGamepadGone(3);
    // The twins share a name and differ by id. When 5 goes, 6 must still answer as a pad, and
    // after 6 has gone as well the next press belongs to 7.
    for (const auto& [id, name] : {std::pair(5, "Pad"), std::pair(6, "Pad"), std::pair(7, "Other pad")})
        Input::TellGamepad(id, name);
    Input::TellGamepadGone(5);
    // Pushes and releases the button, a frame for each, so that the next call is a new press.
    // Returns the controller announced last.
    const auto press = [&] {
        for (const bool isDown : {true, false}) {
            Input::TellButton(Engine::GamepadButton::South, isDown);
            Step();
        }
        return used.back();
    };
    EXPECT_EQ(press(), "Pad");
    Input::TellGamepadGone(6);
    EXPECT_EQ(press(), "Other pad");
    EXPECT_TRUE(manager.IsGamepadConnected());

    EXPECT_FALSE(manager.IsTouchUsed());
    Input::TellTouch(1, {10, 10}, Engine::TouchPhase::Began);
    Step(2);
    EXPECT_TRUE(manager.IsTouchUsed());
    Input::TellTouch(1, {10, 10}, Engine::TouchPhase::Ended);
    Step(2);
    // Lifting the finger does not end the use of touch; a press on another device does, as the
    // next lines show.
    EXPECT_TRUE(manager.IsTouchUsed());
    press();
    EXPECT_FALSE(manager.IsTouchUsed());
    Engine::Device::Info().platform = Engine::Platform::Android;
    Input::TellGamepadGone(7);
    Step(2);
    EXPECT_TRUE(manager.IsTouchUsed()) << "a phone has nothing else";
    EXPECT_EQ(used.back(), "Keyboard") << "no signs of a gamepad";
}

TEST_F(InputDevicesTest, FingersThatTapWhileAFrameTakesLongAllCount) {
    using enum Engine::TouchPhase;
    Input::TellTouch(7, {10, 10}, Began); // from the match, and still there in the menu
    Step();
    // From here one touch at a time is let through. Finger 7 is still down and must not keep the
    // others from being seen.
    Input::SetMultiTouchEnabled(false);
    Step(2);
    for (const auto& [finger, phase] :
         {std::pair(1, Began), std::pair(1, Ended), std::pair(1, Began), std::pair(1, Ended), std::pair(2, Began)})
        Input::TellTouch(finger, {10, 10}, phase);
    std::vector<std::pair<int, Engine::TouchPhase>> seen;
    // Six frames for five events leave room for one event per frame. Just beginnings and ends are
    // collected, as it does not matter how many frames a finger rests in between.
    for (int i = 0; i < 6; ++i) {
        Step();
        for (const Engine::Touch& touch : Input::Touches())
            if (touch.phase == Began || touch.phase == Ended)
                seen.emplace_back(touch.fingerId, touch.phase);
    }
    EXPECT_EQ(seen, (std::vector{std::pair(1, Began), std::pair(1, Ended), std::pair(1, Began), std::pair(1, Ended),
                                 std::pair(2, Began)}));
}

TEST_F(InputDevicesTest, InAMenuAThumbThatRestsGivesWayToTheOneThatTaps) {
    using enum Engine::TouchPhase;
    Input::SetMultiTouchEnabled(false);
    for (const bool isResting : {false, true}) {
        Input::TellTouch(1, {10, 10}, Began);
        // Three frames are a fresh touch, which keeps its place when a second finger comes. Sixty
        // are a resting thumb, which has to give way, and its tremble of one unit must not count
        // as use.
        Step(isResting ? 60 : 3);
        Input::TellTouch(1, {11, 10}, Moved); // it trembles
        Input::TellTouch(2, {90, 90}, Began);
        Step(2);
        ASSERT_EQ(Input::Touches().size(), 1u);
        EXPECT_EQ(Input::Touches().front().fingerId, isResting ? 2 : 1);
        // Lifts both fingers, also the one that was not let through, so the next round begins
        // without touches.
        for (const int finger : {1, 2})
            Input::TellTouch(finger, {90, 90}, Ended);
        Step(2);
        EXPECT_TRUE(Input::Touches().empty());
    }
}

TEST_F(InputDevicesTest, ChangedKeysAreRemembered) {
    const auto rebind = [&](const char* key) {
        for (auto& element : manager.GetControllerMap(ControllerType::Keyboard, Category::Game, 0)->elements)
            if (element.actionId == Action::Crouch)
                element.element = key;
    };
    Step();
    // Z is saved and X is not, so loading has to bring Z back over X.
    rebind("Z");
    manager.SavePlayerMaps();
    rebind("X");
    manager.LoadSavedMaps();
    EXPECT_EQ(manager.GetButtonIdentifier(Action::Crouch), "Z");
    int changes = 0;
    // Added after loading, so that the one change counted is that of restoring the defaults.
    manager.controlMappingChange.Add([&] { ++changes; });
    manager.RestoreDefaultMapping();
    EXPECT_EQ(manager.GetButtonIdentifier(Action::Crouch), "C");
    EXPECT_EQ(changes, 1);
}

TEST_F(InputDevicesTest, ActionsThatComeLaterHaveTheirKeysInAChangedMap) {
    Step();
    Engine::ControllerMap& map = *manager.GetControllerMap(ControllerType::Keyboard, Category::Game, 0);
    // Taking the entry out and saving stands for a player who wants no key for it. Loading must
    // respect that and not fill in the default.
    std::erase_if(map.elements, [](const auto& element) { return element.actionId == Action::Crouch; });
    manager.SavePlayerMaps();
    manager.LoadSavedMaps();
    EXPECT_EQ(manager.GetButtonIdentifier(Action::Crouch), "") << "the player wants none";
    // As a version that had no crouching would have saved it.
    std::string saved = Engine::Preferences::GetString("ControllerMaps");
    const std::string number = std::to_string(Action::Crouch);
    // The search for the number begins at the list of known actions, because the same digits may
    // occur earlier in the text. With -1 in its place crouching counts as new, and its default key
    // C returns.
    const std::size_t known = saved.find("known"), at = saved.find(number, known);
    ASSERT_NE(at, std::string::npos);
    Engine::Preferences::SetString("ControllerMaps", saved.replace(at, number.size(), "-1"));
    manager.LoadSavedMaps();
    EXPECT_EQ(manager.GetButtonIdentifier(Action::Crouch), "C");
}

// One trembles on the shelf, as sticks do, and is unplugged.
TEST_F(InputDevicesTest, AGamepadThatRestsHoldsNobodyUp) {
    using Engine::GamepadAxis, Engine::GamepadButton;
    Input::TellGamepad(1, "PS5 Controller");
    Input::TellGamepad(2, "Other pad");
    // Pad 2 holds the stick and a button, then pad 1 reports zero and released. If the latest
    // report simply won, the axis would read 0 here instead of 1.
    Input::TellAxis(GamepadAxis::LeftX, 1, 2);
    Input::TellButton(GamepadButton::South, true, 2);
    Input::TellAxis(GamepadAxis::LeftX, 0, 1);
    Input::TellButton(GamepadButton::South, false, 1);
    Step(2);
    EXPECT_EQ(manager.ControllerName, "Other pad");
    // Checked with the resting pad still plugged in and again after it has gone: its departure
    // must not wipe what the other one holds.
    for (const bool isGone : {false, true}) {
        if (isGone)
            Input::TellGamepadGone(1);
        Step(2);
        EXPECT_EQ(Input::GetAxis(GamepadAxis::LeftX), 1);
        EXPECT_TRUE(Input::GetButton(GamepadButton::South));
    }
    Input::TellGamepadGone(2);
    Step(2);
    EXPECT_EQ(Input::GetAxis(GamepadAxis::LeftX), 0);
    EXPECT_FALSE(Input::GetButton(GamepadButton::South));
}

TEST_F(InputDevicesTest, KeysAreCalledAsThePlayersKeyboardHasThem) {
    Step();
    int changes = 0;
    manager.controlMappingChange.Add([&] { ++changes; });
    // The key is still addressed as W and merely shown as Z. Space was given no label and keeps
    // its own name.
    Input::TellKeyLabel(Key::W, "Z");
    EXPECT_EQ(MappedInputManager::NameOf("W"), "Z");
    Step(2);
    EXPECT_EQ(changes, 1) << "what names them does so anew";
    EXPECT_EQ(MappedInputManager::NameOf("Space"), "Space");
    EXPECT_EQ(MappedInputManager::NameOf("Mouse Button 5"), "Thumb Button 2");
}

TEST_F(PlayedMatch, KeyboardAndMouseMoveTheCharacter) {
    EXPECT_EQ(Engine::Cursor::LockState(), Engine::CursorLockMode::Locked);
    const float start = own->input->Direction();
    Input::TellMouse({0, 0}, {100, 0});
    Run(0.05);
    const float turned = own->input->Direction() - start;
    EXPECT_GT(turned, 5);
    // Half a second without mouse movement must add no turn, so the movement is used once and not
    // carried over.
    Run(0.5);
    EXPECT_NEAR(own->input->Direction() - start, turned, 0.01f);

    const Engine::Vector3 place = own->WorldPosition();
    // His direction as a vector. Measuring the way along it makes the result independent of where
    // the mouse has turned him.
    const Engine::Vector3 ahead = Engine::Quaternion::Euler(0, own->input->Direction(), 0) * Engine::Vector3::Forward();
    Input::TellKey(Key::W, true);
    Run(1);
    EXPECT_GT(Engine::Vector3::Dot(own->WorldPosition() - place, ahead), 2);
    Input::TellKey(Key::S, true); // both cancel out
    Run(0.5);
    // Taken half a second after both keys are down, so slowing down does not count as walking.
    const Engine::Vector3 stopped = own->WorldPosition();
    Run(0.5);
    EXPECT_LT(Engine::Vector3::Distance(own->WorldPosition(), stopped), 0.2f);
}

TEST_F(PlayedMatch, ThePointerIsFreeWhileThePlayerIsOut) {
    // Being out frees the pointer and living again takes it back; each time 0.1 seconds pass for
    // the input manager to notice.
    own->Health()->SetValue(0, {});
    Run(0.1);
    EXPECT_TRUE(StandaloneInputManager::Instance()->IsMouseInputAvailable());
    EXPECT_TRUE(Engine::Cursor::Visible());
    EXPECT_TRUE(match.RunUntil([&] { return match.Battle().IsLocalPlayerAlive(); }, 20));
    Run(0.1);
    EXPECT_FALSE(Engine::Cursor::Visible());
}

TEST_F(PlayedMatch, TheCameraStaysBehindTheCharacterAndShakesForAMoment) {
    GameCamera& camera =
        *Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/BattleCamera")).GetComponent<GameCamera>();
    // Steps the match first and then moves the camera after the character. The first call is
    // immediate, which gives a rest position free of delay.
    const auto update = [&](bool immediately = false) {
        match.Step();
        camera.UpdateCamera(own, immediately, false, false, false, 0);
    };
    // Where the character is, as the camera sees it: right, up, ahead.
    const auto seen = [&] {
        const Engine::Transform& eye = camera.Camera()->GetTransform();
        // The inverse of the camera's rotation brings the offset into its own axes, so rest stays
        // comparable after the view has turned.
        return eye.Rotation().Inverse() * (own->WorldPosition() - eye.Position());
    };
    update(true);
    const Engine::Vector3 rest = seen();
    EXPECT_NEAR(rest.x, 0, 0.01f);
    EXPECT_GT(rest.z, 8);
    Input::TellMouse({0, 0}, {400, 0});
    const auto behind = [&] {
        // DeltaAngle takes the short way round: 359 and 1 differ by 2 and not by 358.
        return std::abs(Engine::Mathf::DeltaAngle(camera.Camera()->GetTransform().Rotation().EulerAngles().y,
                                                  own->input->Direction()));
    };
    update();
    update();
    EXPECT_GT(behind(), 5); // it turns with some delay
    for (int i = 0; i < 100; ++i)
        update();
    EXPECT_LT(behind(), 0.1f);

    camera.Shake(camera.FollowedPoint(), 1, 1);
    float most = 0;
    for (int i = 0; i < 100; ++i) {
        update();
        // Keeps the largest departure from rest over 100 frames. It must pass 0.05 at some moment
        // and be below that again at the end.
        most = std::max(most, Engine::Vector3::Distance(seen(), rest));
    }
    EXPECT_GT(most, 0.05f);
    EXPECT_LT(Engine::Vector3::Distance(seen(), rest), 0.05f);
}
