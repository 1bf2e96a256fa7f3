#pragma once

#include "core/frame/Singletons.h"
#include "engine/base/Event.h"
#include "engine/input/Cursor.h"
#include "ui/battle/ScreenInput.h"

#include <optional>

namespace Engine {
enum class ControllerType : std::int32_t;
}

namespace Game {

// Through which others ask for the mouse pointer for a while.
class StandaloneInputMessenger {
public:
    static StandaloneInputMessenger& Instance();

    void RequestCursorStateChange(bool isVisible, Engine::CursorLockMode state) {
        onCursorStateChangeRequest.Raise(isVisible, state);
    }
    void RequestCursorStateRestore() { onCursorStateRestoreRequest.Raise(); }

    Engine::Event<bool, Engine::CursorLockMode> onCursorStateChangeRequest;
    Engine::Event<> onCursorStateRestoreRequest;
};

// The player's input at a desk: keyboard, mouse and gamepad. The mouse turns the character while the game owns it, and
// moves the pointer while there is something to choose.
class StandaloneInputManager : public Utils::SingletonCrossSceneAutoCreate<StandaloneInputManager>, public ScreenInput {
    REFLECTED(StandaloneInputManager)

public:
    bool IsMouseInputAvailable() const { return _isMouseInputAvailable; }
    void SetIsMouseInputAvailable(bool value);
    Engine::CursorLockMode CursorLockMode() const { return _cursorLockMode; }
    void SetCursorLockMode(Engine::CursorLockMode value);
    static void UpdateCursorStatus(bool visible, Engine::CursorLockMode state);
    void SaveCursorState();
    void SaveAndUpdateCursorState(bool isVisible, Engine::CursorLockMode state);
    void RestoreCursorState();

    PlayerInput GetPlayerInput() override;

    void Start() override;
    void Update() override;

private:
    struct SavedCursorState {
        bool isVisible = true;
        Engine::CursorLockMode lockState = Engine::CursorLockMode::None;
    };

    void OnSessionStateChanged();
    void OnControllerConnected(Engine::ControllerType type, int id);
    void SetMouseEmotionWheelLayout(bool value);

    bool _isMouseInputAvailable = true; // the pointer belongs to the interface
    Engine::CursorLockMode _cursorLockMode = Engine::CursorLockMode::None;
    std::optional<SavedCursorState> _savedCursorState;
    bool _mouseSelectLayout = false; // the mouse drives the emotion wheel
};

} // namespace Game
