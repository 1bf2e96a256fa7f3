#pragma once

#include "devtools/cheats/Cheat.h"
#include "engine/base/Event.h"
#include "ui/widgets/controls/ScalableButton.h"

#include <memory>

namespace Engine {
class Toggle;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomInputField;

// Base of what sends a command. It is set up when it is first shown, and knows its command by then.
class AbstractCheatView : public Engine::Component {
    REFLECTED(AbstractCheatView)

public:
    Engine::UIText* Label() const { return _label; }
    // Seen only while its command can be used.
    virtual void UpdateCheat();

    std::shared_ptr<Game::Cheat> Cheat;

protected:
    void SendCheat();

    Engine::UIText* _label = nullptr; // a field has none
};

class CheatButton : public AbstractCheatView {
    REFLECTED(CheatButton)

public:
    void Awake() override;

private:
    Engine::Button* _button = nullptr;
};

// Sends its command with every change.
class CheatToggle : public AbstractCheatView {
    REFLECTED(CheatToggle)

public:
    void SetIsOn(bool value);

    void Awake() override;

private:
    Engine::Toggle* _toggle = nullptr;
};

// Sends its command with what was typed.
class CheatInputField : public AbstractCheatView {
    REFLECTED(CheatInputField)

public:
    void Awake() override;

private:
    void TrySendCheat();

    CustomInputField* _inputField = nullptr;
    Engine::Button* _sendButton = nullptr;
};

// A command with several values. They stand in a panel beside the others; only one such panel is open.
class CheatCategoryView : public AbstractCheatView {
    REFLECTED(CheatCategoryView)

public:
    Engine::SceneObject* ValuesPanel() const { return _valuesPanel; }
    void UpdateCheat() override;

    void Awake() override;

    Engine::RectTransform* CheatsPanel = nullptr; // that holds this view

private:
    static Engine::Event<>& OnEnableValuesPanel();
    void InitValuesPanel();
    void DisableValuesPanel();
    void OnClick();

    Engine::Button* _cheatButton = nullptr;
    Engine::SceneObject* _valuesPanel = nullptr;
    Engine::UIText* _valuesPanelLabel = nullptr;
    CheatInputField* _valuesPanelInputField = nullptr;
};

// Shows its state by the colour of its border and its label. That of a category stays pressed until another one is.
class CheatCustomButton : public ScalableButton {
    REFLECTED(CheatCustomButton)

public:
    void Start() override;
    void OnEnable() override;
    void OnPointerEnter(Engine::PointerEventData& pointer) override;
    void OnPointerExit(Engine::PointerEventData& pointer) override;
    void OnPointerClick(Engine::PointerEventData& pointer) override;

private:
    static Engine::Event<>& OnPress();
    void ResetPressing();
    void SetButtonColor(const Engine::Color& color);

    Engine::UIImage* _buttonBorder = nullptr;
    Engine::UIText* _buttonLabel = nullptr;
    bool _isCategoryButton = false;
    bool _isPressed = false;
};

} // namespace Game::UI
