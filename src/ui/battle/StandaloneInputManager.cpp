/*
 * Settles whether the mouse belongs to the character or to the pointer, and keeps the cursor's
 * lock and visibility in step. The session state chooses the lock mode that a free pointer gets,
 * and each Update asks whether there is something to choose. Others borrow the cursor through the
 * messenger's events, which save one state; a real change of owner or lock mode drops it. While
 * the emotion wheel is open, the mouse works through another set of control maps.
 */
#include "ui/battle/StandaloneInputManager.h"

#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "core/settings/Switches.h"
#include "engine/reflect/Reflect.h"
#include "session/ClientManager.h"

#include <algorithm>
#include <iterator>

namespace Game {

using Engine::ControllerType, Engine::Cursor;
namespace Action = MappedConstants::Action;
namespace Category = MappedConstants::Category;
namespace MouseLayout = MappedConstants::Layout::Mouse;

REFLECT(StandaloneInputManager, Engine::Component)

namespace {

// Whoever picks an emotion holds the wheel open, and may walk on.
bool GoesOnWithWheel(const Engine::ActionElementMap& element) {
    return element.actionId == Action::SendEmoji || element.actionId == Action::MoveForward ||
           element.actionId == Action::MoveBackward || element.actionId == Action::StrafeLeft ||
           element.actionId == Action::StrafeRight;
}

} // namespace

StandaloneInputMessenger& StandaloneInputMessenger::Instance() {
    static constinit const Engine::WorldLocal<StandaloneInputMessenger> instance;
    return *instance;
}

void StandaloneInputManager::Start() {
    ClientManager::Instance()->OnStateChanged.Add({this, &StandaloneInputManager::OnSessionStateChanged});
    MappedInputManager& manager = *MappedInputManager::Instance();
    manager.onControllerConnected.Add({this, &StandaloneInputManager::OnControllerConnected});
    if (Engine::InputMapper* player = manager.Player()) {
        // Maps of other layouts have to go, because SetMouseEmotionWheelLayout enables mouse maps
        // by category alone and would switch them on as well.
        std::erase_if(player->Maps(), [](const Engine::ControllerMap& map) {
            return map.type == ControllerType::Mouse && map.layout != MouseLayout::Standalone;
        });
        // Those that the player changed are there already.
        for (const int category : {Category::EmotionWheel, Category::Game})
            if (!player->GetMap(ControllerType::Mouse, category, MouseLayout::Standalone))
                player->LoadMap(ControllerType::Mouse, category, MouseLayout::Standalone, false);
        manager.SavePlayerMaps();
        // Only the Game map is switched on here; the one for the wheel waits for
        // SetMouseEmotionWheelLayout.
        player->GetMap(ControllerType::Mouse, Category::Game, MouseLayout::Standalone)->isEnabled = true;
        // The event tells only of controllers that connect from now on, so those already there are
        // passed to the handler by hand.
        for (const auto& controller : player->Controllers())
            OnControllerConnected(controller.type, controller.id);
    }
    Switches::CarButtons.Set(false);
    StandaloneInputMessenger& messenger = StandaloneInputMessenger::Instance();
    messenger.onCursorStateChangeRequest.Add({this, &StandaloneInputManager::SaveAndUpdateCursorState});
    messenger.onCursorStateRestoreRequest.Add({this, &StandaloneInputManager::RestoreCursorState});
    OnSessionStateChanged();
}

void StandaloneInputManager::OnControllerConnected(ControllerType type, int) {
    if (type == ControllerType::Gamepad)
        MappedInputManager::Instance()->Player()->LoadMap(type, Category::UI, 0, true);
}

// From the defaults, a free pointer and no lock, the start of play first sets Confined and then
// hides and locks the cursor. Confined is remembered for the next time that Update finds something
// to choose.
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
    // Update calls this every frame. Without the early return, a borrowed cursor would be taken
    // back in the next frame.
    if (value == _isMouseInputAvailable)
        return;
    _isMouseInputAvailable = value;
    // The saved state belongs to the former owner of the mouse. Restoring it later could show the
    // pointer in the middle of a fight, so RestoreCursorState then finds nothing to do.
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
    // The first request wins. A second one would save the borrowed state over the original, and
    // the restore would then bring back the wrong cursor. One restore ends the loan, however many
    // have asked.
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

void StandaloneInputManager::Update() {
    SetIsMouseInputAvailable(HasSomethingToChoose());
    const MappedInputManager& manager = *MappedInputManager::Instance();
    // The release is tested first and without conditions, so the wheel closes even if the mouse
    // was unplugged or firing began meanwhile.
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
    Engine::InputMapper& player = *MappedInputManager::Instance()->Player();
    const auto* game = player.GetMap(ControllerType::Mouse, Category::Game, MouseLayout::Standalone);
    auto* wheel = player.GetMap(ControllerType::Mouse, Category::EmotionWheel, MouseLayout::Standalone);
    if (game && wheel) {
        // Copies from the last opening are removed first, or they would pile up; fresh ones also
        // follow a changed binding.
        std::erase_if(wheel->elements, GoesOnWithWheel);
        if (value)
            std::ranges::copy_if(game->elements, std::back_inserter(wheel->elements), GoesOnWithWheel);
    }
    // With true, only the wheel's mouse map is on; with false, every mouse map but that one.
    // Keyboard and gamepad maps stay as they are.
    for (Engine::ControllerMap& map : player.Maps())
        if (map.type == ControllerType::Mouse)
            map.isEnabled = (map.category == Category::EmotionWheel) == value;
}

PlayerInput StandaloneInputManager::GetPlayerInput() {
    if (!_isMouseInputAvailable)
        return ScreenInput::GetPlayerInput();
    PlayerInput input;
    // While the pointer is in use, nothing but the present direction is passed on, so that a
    // default one does not turn the character.
    if (const Character* character = TryGetCharacter())
        input.direction = character->input->Direction();
    return input;
}

} // namespace Game
