#pragma once

#include "engine/input/InputMapper.h"
#include "ui/options/OptionsTabs.h"

#include <span>
#include <utility>

namespace Engine {
class ScrollRect;
}

namespace Game::UI {

// Where the player changes the key of an action: the key's name, "none", or that a key is awaited.
class ControlMappingBindElement : public Engine::Component {
    REFLECTED(ControlMappingBindElement)

public:
    // An empty name is shown as none.
    void Show(const std::string& buttonIdentifier);
    void PressButtonLayout(const std::string& wayBack);
    void SetInteractable(bool value);
    void Select();

    void Awake() override;

    Engine::Event<ControlMappingBindElement*> OnClick;

private:
    Engine::Button* _button = nullptr;
    Engine::UIText* _actionButtonIdentifier = nullptr;
    Engine::SceneObject* _defaultLayout = nullptr;
    Engine::SceneObject* _notAssignedLayout = nullptr;
    Engine::SceneObject* _pressButtonLayout = nullptr;
    Engine::UIText* _wayBackLabel = nullptr; // while a key is awaited

    double _clickableFrom = 0; // the press that was awaited must not count as a click
};

// Gives the next key or button that the player presses to some actions. Who had it gets what they had before.
class KeyboardMouseInputMapper {
public:
    using Devices = std::span<const Engine::ControllerType>;
    enum class Result { None, Rebound, Canceled };

    void StartPolling(Devices devices, std::vector<int> actionIds);
    void StopPoling() { _devices = {}; }
    bool IsIdle() const { return _devices.empty(); }
    // In each frame.
    Result Poll();

    // The map of a kind of controller in which actions of the battle stand; null while there is none.
    static Engine::ControllerMap* MapOf(Engine::ControllerType type);

private:
    void Rebind(Engine::ControllerType device, const Engine::ActionElementMap& pressed) const;

    Devices _devices;
    std::vector<int> _actionIds;
    bool _isWaiting = false; // for the press that has opened this to end, and for a stick that is held
};

// An action with its key and its button of the gamepad.
class ControlMappingActionRow : public Engine::Component {
    REFLECTED(ControlMappingActionRow)

public:
    void UpdateView(const std::string& caption, const std::string& key, const std::string& button, bool hasBackground,
                    bool isGamepadReadonly);

    ControlMappingBindElement* KeyboardBindElement() const { return _keyboardBindElement; }
    ControlMappingBindElement* GamepadBindElement() const { return _gamepadBindElement; }

private:
    Engine::SceneObject* _background = nullptr;
    Engine::UIText* _text = nullptr;
    ControlMappingBindElement* _keyboardBindElement = nullptr;
    ControlMappingBindElement* _gamepadBindElement = nullptr;
};

// Lets the player choose the keys and buttons of the battle.
class ControlMappingScreenTab : public OptionsEditorTab {
    REFLECTED(ControlMappingScreenTab)

public:
    // What each of them does now, as two columns of lines: the keys with the mouse's buttons, or those of a gamepad.
    static std::pair<std::string, std::string> ListButtons(bool areOfGamepad);

    // The actions of a button of the gamepad, or of all ways of a stick or the D-pad.
    static std::string NameActionsOf(std::string_view group);

    bool IsBusy() const override { return !_inputMapper.IsIdle() || _hasJustPolled; }
    void MandatoryInit() override;
    void Enable(const EnableSate& state) override;
    // What isn't saved when a match begins is forgotten.
    void Disable() override;
    void UpdateTab() override;

private:
    // For a popup or an invitation that has come above the page.
    bool IsPressMeantForOthers() const;
    bool IsPressedTwice() const;
    void UpdateScreenStatus();
    void OnRowBindClick(std::size_t row, bool isGamepad);
    void OnRestoreDefaultButtonClick();
    bool HasChanged() const override { return _isChanged; }
    void Store() override;
    void Discard() override;
    void Save(const Engine::Action<>& then) override; // asks first if an action has no key
    static bool IsAllActionAssignment();

    Engine::ScrollRect* _scrollRect = nullptr;
    ControlMappingActionRow* _standaloneActionRowTemplate = nullptr;
    Engine::Button* _discardButton = nullptr;
    Engine::Button* _restoreDefaultButton = nullptr;
    Engine::Button* _confirmButton = nullptr;
    Engine::SceneObject* _blockInputPanel = nullptr; // over everything while a key is awaited

    KeyboardMouseInputMapper _inputMapper;
    bool _hasJustPolled = false; // in this frame: its key does nothing else
    bool _isChanged = false;     // and not saved
    double _rowPressTime = 0;    // since when the key is awaited
    std::vector<ControlMappingActionRow*> _rows;
};

} // namespace Game::UI
