/*
 * Connects the widgets of the cheat panel to their commands. Each view holds a shared command,
 * shows itself only while that is available, and sends it on a click, a change or an entered
 * value. Category views and category buttons each share an event per world, by which opening or
 * pressing one resets the others. The command has to be set before a view's Awake, since some
 * views read it there.
 */
#include "devtools/cheats/CheatViews.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/World.h"
#include "ui/widgets/input/CustomInputField.h"

namespace Game::UI {

REFLECT(AbstractCheatView, Engine::Component, FIELD(_label, Engine::MayBeMissing))
REFLECT(CheatButton, AbstractCheatView, FIELD(_button))
REFLECT(CheatToggle, AbstractCheatView, FIELD(_toggle))
REFLECT(CheatInputField, AbstractCheatView, FIELD(_inputField), FIELD(_sendButton))
REFLECT(CheatCategoryView, AbstractCheatView, FIELD(_cheatButton), FIELD(_valuesPanel), FIELD(_valuesPanelLabel),
        FIELD(_valuesPanelInputField))
REFLECT(CheatCustomButton, ScalableButton, FIELD(_buttonBorder), FIELD(_buttonLabel), FIELD(_isCategoryButton))

void AbstractCheatView::UpdateCheat() {
    // A view without a command is hidden as well.
    SetObjectActive(Cheat && Cheat->IsAvailable());
}

void AbstractCheatView::SendCheat() {
    if (Cheat)
        Cheat->Send();
}

void CheatButton::Awake() {
    _button->onClick.Add(this, &CheatButton::SendCheat);
}

void CheatToggle::SetIsOn(bool value) {
    _toggle->SetIsOn(value);
}

void CheatToggle::Awake() {
    _toggle->onValueChanged.Add(this, [this](bool) { SendCheat(); });
}

void CheatInputField::Awake() {
    const bool takesText = Cheat && Cheat->AllowEnterTextValues();
    // Chosen once, so the command must be known by now; a later one would not change what can be
    // typed.
    _inputField->SetContentType(takesText ? CustomInputField::ContentType::Standard
                                          : CustomInputField::ContentType::IntegerNumber);
    _sendButton->onClick.Add(this, &CheatInputField::TrySendCheat);
}

void CheatInputField::TrySendCheat() {
    // SetValue stores the text in the command, so it has to succeed before sending; otherwise an
    // old value would go out.
    if (Cheat && Cheat->SetValue(_inputField->Text()))
        SendCheat();
    else
        Engine::Log::Info("The cheat value cannot be set.");
    // Emptied after a refusal, too.
    _inputField->SetText("");
}

Engine::Event<>& CheatCategoryView::OnEnableValuesPanel() {
    // One event for all category views of a world, not one for each view.
    static constinit const Engine::WorldLocal<Engine::Event<>> event;
    return *event;
}

void CheatCategoryView::Awake() {
    _valuesPanelLabel->SetText(_label->GetText());
    // Handed on here because the field's own Awake picks its content type by the command.
    _valuesPanelInputField->Cheat = Cheat;
    _cheatButton->onClick.Add(this, &CheatCategoryView::OnClick);
    OnEnableValuesPanel().Add(this, &CheatCategoryView::DisableValuesPanel);
    InitValuesPanel();
}

// Beside the panel with the commands, whatever this view's own place there.
void CheatCategoryView::InitValuesPanel() {
    constexpr float distance = 10;
    // Closed from the start; OnClick opens it.
    DisableValuesPanel();
    Engine::Transform& panel = _valuesPanel->GetTransform();
    const Engine::Transform& commands = CheatsPanel->GetTransform();
    panel.SetParent(commands.GetParent(), false);
    // With the commands at x 20 and 300 wide, the values stand at 20 + 300 + 10 = 330.
    _valuesPanel->GetComponent<Engine::RectTransform>()->SetAnchoredPosition(
        {commands.LocalPosition().x + CheatsPanel->Size().x + distance, 0});
}

void CheatCategoryView::UpdateCheat() {
    // The values panel hangs beside the commands, not below this view, so hiding the view alone
    // would leave it open.
    DisableValuesPanel();
    AbstractCheatView::UpdateCheat();
}

void CheatCategoryView::DisableValuesPanel() {
    _valuesPanel->SetActive(false);
}

void CheatCategoryView::OnClick() {
    if (_valuesPanel->IsActiveSelf())
        return DisableValuesPanel();
    // Raised before opening: this view listens as well and would otherwise close its own panel
    // again.
    OnEnableValuesPanel().Raise();
    _valuesPanel->SetActive(true);
}

Engine::Event<>& CheatCustomButton::OnPress() {
    static constinit const Engine::WorldLocal<Engine::Event<>> event;
    return *event;
}

void CheatCustomButton::Start() {
    OnPress().Add(this, &CheatCustomButton::ResetPressing);
}

void CheatCustomButton::OnEnable() {
    ScalableButton::OnEnable();
    ResetPressing();
}

void CheatCustomButton::ResetPressing() {
    // Only a button that was pressed gets recoloured, so the event leaves the colours of the
    // others alone.
    if (std::exchange(_isPressed, false))
        SetButtonColor(Colors().normalColor);
}

void CheatCustomButton::OnPointerEnter(Engine::PointerEventData& pointer) {
    ScalableButton::OnPointerEnter(pointer);
    SetButtonColor(Colors().highlightedColor);
}

void CheatCustomButton::OnPointerExit(Engine::PointerEventData& pointer) {
    ScalableButton::OnPointerExit(pointer);
    // A pressed category does not fall back to the normal colour when the pointer leaves.
    if (!_isPressed)
        SetButtonColor(Colors().normalColor);
}

void CheatCustomButton::OnPointerClick(Engine::PointerEventData& pointer) {
    // A second click on a pressed category releases it, just as OnClick of the category view
    // closes the panel.
    if (_isCategoryButton && _isPressed) {
        ResetPressing();
    } else if (_isCategoryButton) {
        // The event resets every listening button, this one included, so the pressed state is set
        // only afterwards.
        OnPress().Raise();
        _isPressed = true;
        SetButtonColor(Colors().pressedColor);
    }
    ScalableButton::OnPointerClick(pointer);
}

void CheatCustomButton::SetButtonColor(const Engine::Color& color) {
    _buttonBorder->SetColor(color);
    _buttonLabel->SetColor(color);
}

} // namespace Game::UI
