#include "battle/BattleManager.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/input/MappedInputManager.h"
#include "characters/visual/GameCamera.h"
#include "content/battle/GameplayConfig.h"
#include "core/settings/LocalSettings.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/ScreenJoystick.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/battle/buttons/ActionButtonsComponent.h"
#include "ui/framework/UIManager.h"

#include <cmath>

namespace Game {

using Input = StandaloneInputManager;
namespace Action = MappedConstants::Action;

PlayerInput UIManager::GetPlayerInput() {
    PlayerInput input;
    if (!_gameScreen)
        return input;
    UI::GameScreenComponents::ScreenJoystick& stick = *_gameScreen->MovementStick();
    const MappedInputManager& keys = *MappedInputManager::Instance();
    if (stick.IsPressed()) {
        const float angle = stick.Direction * Engine::Mathf::DegToRad;
        input.speed = std::sin(angle);
        input.strafe = std::cos(angle);
    } else if (!keys.GetButton(Action::SendEmoji)) {
        input.speed = Input::GetValue(keys, Action::MoveForward, Action::MoveBackward, Action::Move);
        input.strafe = Input::GetValue(keys, Action::StrafeRight, Action::StrafeLeft, Action::Strafe);
        const float length = std::hypot(input.speed, input.strafe);
        if (length > 0.01f)
            stick.Hide();
        // Below that a gamepad's stick decides how fast.
        if (length > 0.3f) {
            input.speed /= length;
            input.strafe /= length;
        }
    }
    const LocalSettings& settings = LocalSettings::Instance();
    const BattleManager* battle = BattleManager::Instance();
    Character* spectated = battle ? battle->SpectatorTarget.Get() : nullptr;
    if (Character* character = settings.IsSpectator ? spectated : Input::TryGetCharacter()) {
        const StickState cameraState = _gameScreen->CameraStick()->State(), movementState = stick.State();
        character->input->ModifyInput(input, &cameraState, &movementState,
                                      keys.GetAxis(Action::Direction) * settings.Sensititvity() *
                                          GameplayConfig::Instance()->GamepadCameraStickSensitivity());
    }
    return input;
}

PlayerActionInput UIManager::GetPlayerActionInput() {
    return _gameScreen ? _gameScreen->ActionButtons()->PollActionInput() : PlayerActionInput();
}

void UIManager::ProcessMatchDoneEvent(const Meta::MatchDoneEvent& match) {
    if (_gameScreen)
        _gameScreen->ProcessMatchDoneEvent(match);
}

void UIManager::PrepareForBattle() {
    if (_gameScreen)
        _gameScreen->PrepareForBattle();
}

} // namespace Game
