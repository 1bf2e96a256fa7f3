/*
 * Turns keys, mouse, gamepad and the sticks on the screen into the hero's movement, turn and
 * actions for one frame. Movement and actions are asked for separately, and both use
 * HasSomethingToChoose to learn whether the keys are meant for something else. A pushed stick on
 * the screen goes before the keys and isn't held back by that. The character's own input logic
 * then adjusts the movement in ModifyInput. What is kept here from frame to frame is the flag of
 * IsStickPointing.
 */
#include "ui/battle/ScreenInput.h"

#include "battle/BattlePlayer.h"
#include "battle/BattleUIHelper.h"
#include "battle/loot/LootBoxes.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "characters/input/PlayerActionInput.h"
#include "content/battle/BattleSettings.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "core/startup/LaunchParams.h"
#include "engine/input/Input.h"
#include "session/ClientManager.h"
#include "social/NotificationManager.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/HeroEmotionsWheelComponent.h"
#include "ui/battle/ScreenJoystick.h"
#include "ui/battle/buttons/ActionButtonsComponent.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

#include <cmath>

namespace Game {

using Engine::ControllerType;
namespace Action = MappedConstants::Action;

namespace {

bool IsPickingEmotion() {
    const UI::GameScreen* screen = UI::GameScreen::Instance();
    return screen && screen->Emotions()->IsPicking();
}

// The right stick, at an emotion or where an ability is aimed.
bool& IsStickPointing() {
    // TurnOf reads what the last frame left here before it writes its own answer, so the flag has
    // to outlast the call.
    static constinit const Engine::WorldLocal<bool> isPointing;
    return *isPointing;
}

// Degrees in this frame. Whoever has pointed with the stick still holds it when he lets go of the button: it turns his
// hero again once it has come back.
float TurnOf(const MappedInputManager& manager, const Character& character) {
    // Whoever moves the mouse still sees the gamepad's signs.
    const auto* used = manager.Player() ? manager.Player()->LastActiveController() : nullptr;
    // Without a player, used is null and the manager's type alone decides. A mouse moved last
    // makes this false, so picking an emotion doesn't stop the mouse from turning the hero.
    const bool isGamepad =
        manager.ControllerType == ControllerType::Gamepad && (!used || used->type != ControllerType::Mouse);
    const float step = manager.GetAxisStep(Action::Direction);
    const bool isPicking = manager.GetButton(Action::SendEmoji) || IsPickingEmotion();
    bool& isPointing = IsStickPointing();
    // The last part holds the flag after the button is up: with the stick at 0.8 it stays true and
    // the turn is 0, until a frame reads exactly 0 and clears it. A stick pushed without having
    // pointed before turns the hero at once.
    isPointing = isGamepad && (isPicking || character.input->RotationFreezes() > 0 || (isPointing && step != 0));
    if (isPointing)
        return 0;
    return step * LocalSettings::Instance().Sensititvity() *
           (isGamepad ? BattleSettings::Instance().GamepadCameraStickSensitivity() : 1);
}

// One part of the movement.
float ValueOf(const MappedInputManager& manager, int positiveButton, int negativeButton, int axis) {
    if (manager.ControllerType == ControllerType::Gamepad)
        return manager.GetAxis(positiveButton) - manager.GetAxis(negativeButton);
    // Both keys at once give 1 - 1 = 0, and the hero stands still. The free axis is read when
    // neither is down.
    const int forward = manager.GetButton(positiveButton), back = manager.GetButton(negativeButton);
    return forward || back ? static_cast<float>(forward - back) : manager.GetAxis(axis);
}

// Lets go of the mouse, so that the figures' panel can be used in the middle of a fight.
bool IsDeveloperKeyHeld() {
    return !LaunchParams::ReleaseVersion && Switches::DebugInfo.IsOn() &&
           Engine::Input::GetKey(Engine::Key::RightBracket);
}

} // namespace

bool ScreenInput::HasSomethingToChoose() {
    const BattleManager* battle = BattleManager::Instance();
    const bool isChoosingHero = battle && !battle->IsLocalPlayerAlive() && battle->BattleUIHelper().IsSelectingPreset();
    const Character* character = battle ? battle->LocalCharacter() : nullptr;
    const bool isInBox = character && dynamic_cast<const AbstractBox*>(character->CurrentControllable());
    const UIManager* screens = UIManager::Instance();
    const UI::GameScreen* screen = UI::GameScreen::Instance();
    return isChoosingHero || isInBox || (screen && screen->NeedsPointer()) ||
           (screens && screens->PopupMessages().VisiblePopup()) || NotificationManager::IsMessageOpen() ||
           ClientManager::Instance()->State() != ClientManager::ClientState::Playing ||
           MappedInputManager::Instance()->GetButton(Action::EnterExitVoice) || IsDeveloperKeyHeld();
}

bool ScreenInput::IsPressed(int actionId) {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    if (!keys.GetButtonDown(actionId) || !IsPickingEmotion())
        return keys.GetButtonDown(actionId);
    const std::string element = keys.GetGamepadButtonIdentifier(actionId);
    // Actions are compared by the element they are bound to, as the stick that picks an emotion
    // may carry another action too.
    const bool isStick = keys.ControllerType == ControllerType::Gamepad &&
                         (element == keys.GetGamepadButtonIdentifier(Action::SelectEmotionX) ||
                          element == keys.GetGamepadButtonIdentifier(Action::SelectEmotionY));
    // While he picks, a press of Close swallows the other presses of that frame, and itself too.
    return !isStick && !keys.GetButtonDown(Action::Close);
}

Character* ScreenInput::TryGetCharacter() {
    const BattleManager* battle = BattleManager::Instance();
    if (battle && LocalSettings::Instance().IsSpectator)
        return battle->SpectatorTarget.Get();
    return battle && battle->IsLocalPlayerAlive() ? battle->LocalCharacter() : nullptr;
}

Engine::Vector2 ScreenInput::WalkByKeys() {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    // Two keys at once give a vector of length 1.41. GetPlayerInput shortens it; other callers get
    // it as it is.
    return {ValueOf(keys, Action::StrafeRight, Action::StrafeLeft, Action::Strafe),
            ValueOf(keys, Action::MoveForward, Action::MoveBackward, Action::Move)};
}

PlayerInput ScreenInput::GetPlayerInput() {
    const UI::GameScreen* screen = UI::GameScreen::Instance();
    PlayerInput input;
    UI::GameScreenComponents::ScreenJoystick* stick = screen ? screen->MovementStick() : nullptr;
    const MappedInputManager& keys = *MappedInputManager::Instance();
    const bool areKeysMeant = !HasSomethingToChoose();
    if (stick && stick->IsPressed()) {
        // Direction counts from the right, so 90 degrees give speed 1 and strafe 0. The length is
        // 1 however far the stick is pushed; how far reaches ModifyInput by the stick's state.
        const float angle = stick->Direction * Engine::Mathf::DegToRad;
        input.speed = std::sin(angle);
        input.strafe = std::cos(angle);
    } else if (areKeysMeant && (!keys.GetButton(Action::SendEmoji) || // which takes the free axes, but no keys
                                keys.GetButton(Action::MoveForward) || keys.GetButton(Action::MoveBackward) ||
                                keys.GetButton(Action::StrafeLeft) || keys.GetButton(Action::StrafeRight))) {
        const Engine::Vector2 walk = WalkByKeys();
        input.speed = walk.y;
        input.strafe = walk.x;
        const float length = std::hypot(input.speed, input.strafe);
        // Below that a gamepad's stick decides how fast.
        if (length > 0.3f) {
            // Ahead and right together have length 1.41 and become 0.71 each, so that a diagonal
            // isn't faster. A stick at 0.5 becomes 1, one at 0.2 stays 0.2.
            input.speed /= length;
            input.strafe /= length;
        }
    }
    if (Character* character = TryGetCharacter()) {
        const StickState camera = screen ? screen->CameraStick()->State() : StickState();
        const StickState movement = stick ? stick->State() : StickState();
        // Both states are locals, so these pointers hold for this call alone. When the keys are
        // meant for something else TurnOf isn't asked, and its flag stays as it was.
        character->input->ModifyInput(input, &camera, &movement, areKeysMeant ? TurnOf(keys, *character) : 0,
                                      screen ? screen->ActionButtons()->Steering() : std::nullopt);
    }
    return input;
}

PlayerActionInput ScreenInput::GetPlayerActionInput() {
    const UI::GameScreen* screen = UI::GameScreen::Instance();
    // Polled before the question below, as the release of the fire button has to get through even
    // when the rest is dropped.
    const PlayerActionInput input = screen ? screen->ActionButtons()->PollActionInput() : PlayerActionInput();
    // What was pressed meanwhile was meant for something else. What he lets go of is still his hero's.
    return HasSomethingToChoose() ? PlayerActionInput{.fireButtonRelease = input.fireButtonRelease} : input;
}

} // namespace Game
