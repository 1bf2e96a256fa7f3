#pragma once

#include "engine/scene/Component.h"

#include <string>

namespace Engine {
class CanvasGroup;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

// What a hint can stand for.
enum class HintAction : std::int32_t {
    None = 0,
    MoveForward = 1,
    MoveBackward = 2,
    StrafeLeft = 3,
    StrafeRight = 4,
    FirstAbility = 5,
    SecondAbility = 6,
    SingleAbility = 7,
    ContextAction = 8,
    Crouch = 9,
    Dash = 10,
    ReloadWeapon = 11,
    SwitchWeapon = 12,
    ControllableAbility = 13,
    EmotionWheel = 14,
    Home = 15,
    FireButton = 16,
    MuteMicrophone = 31,
    ShowTeamVoice = 32,
    ActionWheel1 = 100,
    ActionWheel2 = 101,
    ActionWheel3 = 102,
    ActionWheel4 = 103,
    ActionWheel5 = 104,
    ActionWheel6 = 105,
    ActionWheel7 = 106,
    ActionWheel8 = 107,
    ActionWheel9 = 108,
    ActionWheel10 = 109
};

class HintActionExt {
public:
    // The mapped action (MappedConstants::Action); -1 for none.
    static int ToActionId(HintAction action);
};

// Shows beside a button what presses it on the keyboard or the gamepad, whichever was used last, as faintly as the
// player wants it. Without a mouse nobody has keys, and the hint goes away.
class ButtonHint : public Engine::Component {
    REFLECTED(ButtonHint)

public:
    std::string GetTipText() const;
    void ChangeHintAction(HintAction action);

    void Awake() override;

private:
    // Of the gamepad that is in use; null while none is, or when the button has no picture.
    Engine::Sprite* GamepadPicture() const;
    void UpdateView();
    void UpdateOpacity();

    HintAction _hintAction = HintAction::None;
    Engine::SceneObject* _keyboardText = nullptr;
    Engine::UIText* _uiText = nullptr; // within it
    Engine::UIImage* _gamepadIcon = nullptr;
    Engine::CanvasGroup* _canvasGroup = nullptr;
};

} // namespace Game::UI
