#pragma once

#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

#include <string>
#include <vector>

namespace Engine {
class CanvasGroup;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class GamepadSpriteCollection;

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
    Close = 33,
    Left = 34,
    Right = 35,
    TakeLoot = 36,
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

// Shows beside a button what presses it on the keyboard or the gamepad. Without a mouse nobody has keys, and the hint
// goes away.
class ButtonHint : public Engine::Component {
    REFLECTED(ButtonHint)

public:
    // When it is there: always, in ordinary matches, or in the tutorial.
    enum class TipElementMode : std::int32_t { Both = 0, Default = 1, Tutorial = 2 };

    std::string GetTipText() const;
    void ChangeHintAction(HintAction action);
    void ShowText();
    // The picture of a gamepad's button; its name where there is none.
    void ShowSprite(const GamepadSpriteCollection* collection);
    void Show(TipElementMode mode, float opacity);
    void Hide();

    void Awake() override;

private:
    HintAction _hintAction = HintAction::None;
    TipElementMode _mode = TipElementMode::Both;
    Engine::SceneObject* _keyboardText = nullptr;
    Engine::UIText* _uiText = nullptr; // within it
    Engine::UIImage* _gamepadIcon = nullptr;
    Engine::CanvasGroup* _canvasGroup = nullptr;
};

// Knows all hints. They are there while a match is played, as faintly as the player wants them, and show what he held
// in his hands last.
class ButtonHintController {
public:
    static ButtonHintController& Instance();

    void Add(ButtonHint& hint);
    void ChangeMode(ButtonHint::TipElementMode mode);

private:
    void Init();
    void UpdateShownStatus();
    void UpdateHints();
    void UpdateShownStatus(ButtonHint& hint) const;
    static void UpdateControllerTypeStatus(ButtonHint& hint);

    bool _isInitialized = false;
    std::vector<Engine::Ref<ButtonHint>> _hints; // also those that are gone, until another comes
    ButtonHint::TipElementMode _currentMode = ButtonHint::TipElementMode::Default;
};

} // namespace Game::UI
