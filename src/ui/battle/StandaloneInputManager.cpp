#include "ui/battle/StandaloneInputManager.h"

#include "battle/BattlePlayer.h"
#include "battle/BattleUIHelper.h"
#include "battle/loot/LootBoxes.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/input/MappedInputManager.h"
#include "content/battle/GameplayConfig.h"
#include "core/settings/LocalSettings.h"
#include "engine/reflect/Reflect.h"
#include "session/ClientManager.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/ScreenJoystick.h"
#include "ui/battle/buttons/ActionButtonsComponent.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"

#include <cmath>

namespace Game {

using Engine::ControllerType, Engine::Cursor;
namespace Action = MappedConstants::Action;
namespace Category = MappedConstants::Category;
namespace MouseLayout = MappedConstants::Layout::Mouse;

REFLECT(StandaloneInputManager, Engine::Component)

StandaloneInputMessenger& StandaloneInputMessenger::Instance() {
    static constinit const Engine::WorldLocal<StandaloneInputMessenger> instance;
    return *instance;
}

void StandaloneInputManager::Start() {
    ClientManager::Instance()->OnStateChanged.Add({this, &StandaloneInputManager::OnSessionStateChanged});
    MappedInputManager& manager = *MappedInputManager::Instance();
    manager.onControllerConnected.Add({this, &StandaloneInputManager::OnControllerConnected});
    if (Engine::InputMapper* player = manager.Player()) {
        if (!player->GetMap(ControllerType::Mouse, Category::Game, MouseLayout::Standalone)) {
            player->ClearMaps(ControllerType::Mouse);
            player->LoadMap(ControllerType::Mouse, Category::EmotionWheel, MouseLayout::Standalone, false);
            player->LoadMap(ControllerType::Mouse, Category::Game, MouseLayout::Standalone, true);
            manager.SavePlayerMaps();
        }
        player->GetMap(ControllerType::Mouse, Category::Game, MouseLayout::Standalone)->isEnabled = true;
        for (const auto& controller : player->Controllers())
            OnControllerConnected(controller.type, controller.id);
    }
    LocalSettings::Instance().SetAlternativeCarControls(false);
    StandaloneInputMessenger& messenger = StandaloneInputMessenger::Instance();
    messenger.onCursorStateChangeRequest.Add({this, &StandaloneInputManager::SaveAndUpdateCursorState});
    messenger.onCursorStateRestoreRequest.Add({this, &StandaloneInputManager::RestoreCursorState});
    OnSessionStateChanged();
}

void StandaloneInputManager::OnControllerConnected(ControllerType type, int) {
    if (type == ControllerType::Gamepad)
        MappedInputManager::Instance()->Player()->LoadMap(type, Category::UI, 0, true);
}

void StandaloneInputManager::OnSessionStateChanged() {
    const bool isPlaying = ClientManager::Instance()->State() == ClientManager::ClientState::Playing;
    SetCursorLockMode(isPlaying ? Engine::CursorLockMode::Confined : Engine::CursorLockMode::None);
    SetIsMouseInputAvailable(!isPlaying);
}

void StandaloneInputManager::UpdateCursorStatus(bool visible, Engine::CursorLockMode state) {
    Cursor::SetLockState(state);
    Cursor::SetVisible(visible);
}

void StandaloneInputManager::SetIsMouseInputAvailable(bool value) {
    if (value == _isMouseInputAvailable)
        return;
    _isMouseInputAvailable = value;
    _savedCursorState.reset();
    UpdateCursorStatus(value, value ? _cursorLockMode : Engine::CursorLockMode::Locked);
}

void StandaloneInputManager::SetCursorLockMode(Engine::CursorLockMode value) {
    if (value == _cursorLockMode)
        return;
    _savedCursorState.reset();
    _cursorLockMode = value;
    UpdateCursorStatus(_isMouseInputAvailable, value);
}

void StandaloneInputManager::SaveCursorState() {
    _savedCursorState = {Cursor::Visible(), Cursor::LockState()};
}

void StandaloneInputManager::SaveAndUpdateCursorState(bool isVisible, Engine::CursorLockMode state) {
    if (_savedCursorState)
        return;
    SaveCursorState();
    UpdateCursorStatus(isVisible, state);
}

void StandaloneInputManager::RestoreCursorState() {
    if (!_savedCursorState)
        return;
    UpdateCursorStatus(_savedCursorState->isVisible, _savedCursorState->lockState);
    _savedCursorState.reset();
}

bool StandaloneInputManager::HasSomethingToChoose() {
    const BattleManager* battle = BattleManager::Instance();
    const bool isChoosingHero = battle && !battle->IsLocalPlayerAlive() && battle->BattleUIHelper().IsSelectingPreset();
    const Character* character = battle ? battle->LocalCharacter() : nullptr;
    const bool isInBox = character && dynamic_cast<const AbstractBox*>(character->CurrentControllable());
    const UIManager* screens = UIManager::Instance();
    const UI::GameScreen* screen = UI::GameScreen::Instance();
    return isChoosingHero || isInBox || (screen && screen->NeedsPointer()) ||
           (screens && screens->PopupMessages().VisiblePopup()) ||
           ClientManager::Instance()->State() != ClientManager::ClientState::Playing ||
           MappedInputManager::Instance()->GetButton(Action::EnterExitVoice);
}

void StandaloneInputManager::Update() {
    SetIsMouseInputAvailable(HasSomethingToChoose());
    const MappedInputManager& manager = *MappedInputManager::Instance();
    if (manager.GetButtonUp(Action::SendEmoji))
        SetMouseEmotionWheelLayout(false);
    else if (manager.GetButtonDown(Action::SendEmoji) && !manager.GetButton(Action::FireWeapon) &&
             manager.IsMouseConnected())
        SetMouseEmotionWheelLayout(true);
}

void StandaloneInputManager::SetMouseEmotionWheelLayout(bool value) {
    if (value == _mouseSelectLayout)
        return;
    _mouseSelectLayout = value;
    for (Engine::ControllerMap& map : MappedInputManager::Instance()->Player()->Maps())
        if (map.type == ControllerType::Mouse)
            map.isEnabled = (map.category == Category::EmotionWheel) == value;
}

Character* StandaloneInputManager::TryGetCharacter() {
    const BattleManager* battle = BattleManager::Instance();
    if (battle && LocalSettings::Instance().IsSpectator)
        return battle->SpectatorTarget.Get();
    return battle && battle->IsLocalPlayerAlive() ? battle->LocalCharacter() : nullptr;
}

float StandaloneInputManager::GetValue(const MappedInputManager& manager, int positiveButton, int negativeButton,
                                       int axis) {
    if (manager.ControllerType == ControllerType::Gamepad)
        return manager.GetAxis(positiveButton) - manager.GetAxis(negativeButton);
    const int forward = manager.GetButton(positiveButton), back = manager.GetButton(negativeButton);
    return forward || back ? static_cast<float>(forward - back) : manager.GetAxis(axis);
}

namespace {

// Degrees in this frame. The right stick may be needed to pick an emotion.
float TurnOf(const MappedInputManager& manager) {
    const bool isGamepad = manager.ControllerType == ControllerType::Gamepad;
    if (isGamepad && manager.GetButton(Action::SendEmoji))
        return 0;
    return manager.GetAxisStep(Action::Direction) * LocalSettings::Instance().Sensititvity() *
           (isGamepad ? GameplayConfig::Instance().GamepadCameraStickSensitivity() : 1);
}

} // namespace

PlayerInput StandaloneInputManager::ReadInput(const UI::GameScreen* screen) {
    PlayerInput input;
    UI::GameScreenComponents::ScreenJoystick* stick = screen ? screen->MovementStick() : nullptr;
    const MappedInputManager& keys = *MappedInputManager::Instance();
    if (stick && stick->IsPressed()) {
        const float angle = stick->Direction * Engine::Mathf::DegToRad;
        input.speed = std::sin(angle);
        input.strafe = std::cos(angle);
    } else if (!keys.GetButton(Action::SendEmoji) || // which takes the free axes, but no keys
               keys.GetButton(Action::MoveForward) || keys.GetButton(Action::MoveBackward) ||
               keys.GetButton(Action::StrafeLeft) || keys.GetButton(Action::StrafeRight)) {
        input.speed = GetValue(keys, Action::MoveForward, Action::MoveBackward, Action::Move);
        input.strafe = GetValue(keys, Action::StrafeRight, Action::StrafeLeft, Action::Strafe);
        const float length = std::hypot(input.speed, input.strafe);
        if (stick && length > 0.01f)
            stick->Hide();
        // Below that a gamepad's stick decides how fast.
        if (length > 0.3f) {
            input.speed /= length;
            input.strafe /= length;
        }
    }
    if (Character* character = TryGetCharacter()) {
        const StickState camera = screen ? screen->CameraStick()->State() : StickState();
        const StickState movement = stick ? stick->State() : StickState();
        character->input->ModifyInput(input, &camera, &movement, TurnOf(keys),
                                      screen ? screen->ActionButtons()->Steering() : std::nullopt);
    }
    return input;
}

PlayerActionInput StandaloneInputManager::ReadActionInput(const UI::GameScreen* screen) {
    if (!screen)
        return {};
    PlayerActionInput input = screen->ActionButtons()->PollActionInput();
    // What was pressed meanwhile was meant for something else.
    if (HasSomethingToChoose())
        return {};
    // These two have no visible buttons.
    const MappedInputManager& manager = *MappedInputManager::Instance();
    input.crouchButton |= manager.GetButtonDown(Action::Crouch);
    input.switchWeapon |= manager.GetButtonDown(Action::SwitchWeapon);
    return input;
}

PlayerInput StandaloneInputManager::GetPlayerInput() {
    if (!_isMouseInputAvailable)
        return ReadInput(UI::GameScreen::Instance());
    PlayerInput input;
    if (const Character* character = TryGetCharacter())
        input.direction = character->input->Direction();
    return input;
}

PlayerActionInput StandaloneInputManager::GetPlayerActionInput() {
    return ReadActionInput(UI::GameScreen::Instance());
}

} // namespace Game
