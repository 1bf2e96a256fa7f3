// The time in which an input field is edited.

#include "characters/input/MappedInputManager.h"
#include "engine/base/Bytes.h"
#include "engine/device/Device.h"
#include "engine/device/SystemServices.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/widgets/input/CustomInputField.h"

#include <cmath>

namespace Game::UI {

void CustomInputField::Awake() {
    // Text that was set before waking stays; `text` only fills a field that is still empty.
    if (_text.empty())
        _text = Engine::ToUtf16(text);
    EnforceTextHOverflow();
}

void CustomInputField::OnEnable() {
    Selectable::OnEnable();
    _drawRange.start = 0;
    // The whole text to begin with; UpdateLabel narrows it to what fits around the caret.
    _drawRange.end = Length();
    ListenToLabel(true);
    UpdateLabel();
}

// Editing ends first, while the label is still listened to, so the handlers of onEndEdit run
// before Selectable is disabled.
void CustomInputField::OnDisable() {
    DeactivateInputField();
    ListenToLabel(false);
    if (_caret)
        _caret->Clear();
    Selectable::OnDisable();
}

bool CustomInputField::ShouldHideMobileInput() const {
    return Engine::Device::Info().platform == Engine::Platform::Desktop || shouldHideMobileInput;
}

void CustomInputField::OnSelect() {
    Selectable::OnSelect();
    // Arrows and gamepads pass by on their way.
    const Engine::EventSystem* events = Engine::EventSystem::Current();
    if (!events || events->IsPointing())
        ActivateInputField();
}

void CustomInputField::OnDeselect() {
    DeactivateInputField();
    Selectable::OnDeselect();
}

// Both flags wait for LateUpdate, where _isSubmitted lets even a gamepad open the field instead of
// only selecting it.
void CustomInputField::OnSubmit() {
    if (IsActiveAndEnabled() && IsInteractable() && !_allowInput)
        _shouldActivateNextUpdate = _isSubmitted = true;
}

// The first Pressed is shown as it is. From then on each state is shown as Highlighted, until
// DeactivateInputField takes the flag back.
void CustomInputField::DoStateTransition(SelectionState state, bool instant) {
    if (_hasDoneFocusTransition)
        state = SelectionState::Highlighted;
    else if (state == SelectionState::Pressed)
        _hasDoneFocusTransition = true;
    Selectable::DoStateTransition(state, instant);
}

bool CustomInputField::IsGamepadUsed() {
    const Engine::EventSystem* events = Engine::EventSystem::Current();
    return events && !events->IsPointing() &&
           MappedInputManager::Instance()->ControllerType == Engine::ControllerType::Gamepad;
}

// Only asks for editing: LateUpdate begins it, or drops the request if the field is being edited
// already. The one thing done at once is to bring back a hidden system keyboard with the current
// text.
void CustomInputField::ActivateInputField() {
    if (!textComponent || !IsActiveAndEnabled() || !IsInteractable())
        return;
    if (_allowInput && _keyboard && !_keyboard->IsActive()) {
        _keyboard->SetActive(true);
        _keyboard->SetText(Text());
    }
    _shouldActivateNextUpdate = true;
}

void CustomInputField::ActivateInputFieldInternal() {
    Engine::EventSystem* events = Engine::EventSystem::Current();
    if (!events)
        return;
    events->SetSelected(&GetSceneObject());
    if (InPlaceEditing()) {
        Engine::Input::SetIsTyping(true);
        // A gamepad turns the last letter over, so that one is marked. With everything marked, the
        // first key typed replaces the old text.
        IsGamepadUsed() ? MarkLastLetter() : SelectAll();
    } else {
        const bool isSecret = inputType == InputType::Password;
        // If no keyboard comes of this, the next LateUpdate ends editing through OnDeselect.
        _keyboard = Engine::SystemServices::Current().OpenTouchKeyboard(
            {Text(), keyboardType, inputType == InputType::AutoCorrect, MultiLine(), isSecret, shouldHideMobileInput});
        MoveTextEnd(false);
    }
    // Has to be set before SetCaretVisible and UpdateLabel, which treat the field as idle without
    // it.
    _allowInput = true;
    // Escape brings this text back, and Return compares with it to see whether anything was
    // written.
    _originalText = _text;
    _activationTime = Engine::Time::UnscaledTime();
    _wasCanceled = _wasSubmitted = false;
    SetCaretVisible();
    UpdateLabel();
}

// _allowInput falls before any handler runs, so a call from within one returns at the top.
// onEndEdit comes first, then onSubmit or onCancel. A submit goes before a cancel, and a cancel is
// only announced when editing in place.
void CustomInputField::DeactivateInputField() {
    if (!_allowInput)
        return;
    _hasDoneFocusTransition = false;
    _allowInput = false;
    if (placeholder)
        placeholder->SetEnabled(_text.empty());
    // Without a label, or when not interactable, the text is neither put back nor completed, and
    // none of the closing events is raised.
    const bool counts = textComponent && IsInteractable();
    if (counts && _wasCanceled)
        SetUnits(_originalText);
    else if (counts) // as he sees it, also what is still composed
        Append(Engine::Input::CompositionText());
    if (_keyboard)
        _keyboard->SetActive(false);
    _keyboard.reset();
    Engine::Input::SetIsTyping(false);
    if (counts) {
        Select(0, 0);
        onEndEdit.Raise(Text());
    }
    // From its start again.
    UpdateLabel();
    if (std::exchange(_wasSubmitted, false) && counts)
        onSubmit.Raise();
    else if (_wasCanceled && counts && InPlaceEditing())
        onCancel.Raise();
}

// Turns a waiting request into editing, and afterwards polls the system's keyboard. Letters edited
// in place come through OnUpdateSelected instead.
void CustomInputField::LateUpdate() {
    // A dialog may have to wait for another one.
    if (_shouldActivateNextUpdate && !_allowInput && !Engine::Canvas::IsShown(GetTransform()))
        return;
    if (std::exchange(_shouldActivateNextUpdate, false) && !_allowInput) {
        // The exchange stands first so that the flag is used up whatever the device is. A gamepad
        // that merely arrives gets the selection and needs OnSubmit to write.
        if (std::exchange(_isSubmitted, false) || !IsGamepadUsed())
            ActivateInputFieldInternal();
        else
            Selectable::Select();
        // Being selected asks for it again.
        _shouldActivateNextUpdate = false;
        return;
    }
    if (InPlaceEditing() || !_allowInput)
        return;
    AssignPositioningIfNeeded();
    if (_keyboard)
        ReadKeyboard();
    else
        OnDeselect();
}

void CustomInputField::ReadKeyboard() {
    const std::string typed = _keyboard->Text();
    if (_keyboard->IsDone()) {
        if (!readOnly)
            SetText(typed);
        // On a cancel the typed text may have been taken just above; DeactivateInputField then
        // puts _originalText back.
        _wasCanceled |= _keyboard->WasCanceled();
        _wasSubmitted = !_wasCanceled && lineType != LineType::MultiLineNewline;
        OnDeselect();
    } else if (typed == Text()) {
        UpdateCaretFromKeyboard();
    } else if (readOnly) {
        // The system's keyboard lets him type all the same, so the unchanged text is written over
        // it.
        _keyboard->SetText(Text());
    } else {
        TakeKeyboardText(typed);
    }
}

// Builds the text anew, letter by letter, because Validate judges each letter by the text in front
// of it.
void CustomInputField::TakeKeyboardText(const std::string& typed) {
    std::u16string value = Engine::ToUtf16(typed);
    for (char16_t& letter : value)
        if (constexpr char16_t endOfText = 3; letter == u'\r' || letter == endOfText)
            letter = u'\n';
    Sanitize(value);
    _text.clear();
    bool isSubmitted = false;
    for (char16_t letter : value) {
        if (Validates())
            letter = Validate(_text, Length(), letter);
        isSubmitted = lineType == LineType::MultiLineSubmit && letter == u'\n';
        // With a limit of 3, "abcd" stops at "abc"; a limit of 0 or less doesn't count. The
        // newline that submits is not kept.
        if (isSubmitted || (characterLimit > 0 && Length() >= characterLimit))
            break;
        if (letter != 0)
            _text += letter;
    }
    // The keyboard must hold what the field has kept, or ReadKeyboard would find a difference
    // again in the next frame.
    if (Text() != typed)
        _keyboard->SetText(Text());
    if (isSubmitted) {
        _wasSubmitted = true;
        return OnDeselect();
    }
    if (const auto selection = _keyboard->GetSelection())
        Select(selection->start, selection->start + selection->length);
    else
        Select(Length(), Length());
    SendOnValueChangedAndUpdateLabel();
}

void CustomInputField::UpdateCaretFromKeyboard() {
    const auto selection = _keyboard->GetSelection();
    if (!selection)
        return;
    const TextSelection before = _selection;
    Select(selection->start, selection->start + selection->length);
    // A caret that hasn't moved neither restarts the blinking nor costs a new label.
    if (before.anchor == _selection.anchor && before.focus == _selection.focus)
        return;
    _blinkStartTime = Engine::Time::UnscaledTime();
    UpdateLabel();
}

void CustomInputField::SetCaretBlinkRate(float value) {
    if (std::exchange(caretBlinkRate, value) != value)
        SetCaretActive();
}

void CustomInputField::SetCaretVisible() {
    if (!_allowInput)
        return;
    _caretVisible = true;
    _blinkStartTime = Engine::Time::UnscaledTime();
    SetCaretActive();
}

// At a rate of 0 or less the caret stays on, and a running CaretBlink ends by its own condition.
// Otherwise one routine is enough, since it reads the rate anew in each frame.
void CustomInputField::SetCaretActive() {
    if (!_allowInput)
        return;
    if (caretBlinkRate <= 0)
        _caretVisible = true;
    else if (!_blinking)
        _blinking = StartRoutine(CaretBlink());
}

Engine::Routine CustomInputField::CaretBlink() {
    _caretVisible = true;
    co_await Engine::NextFrame();
    while (_allowInput && caretBlinkRate > 0) {
        // A rate of 2 gives a period of 0.5 seconds: on for the first 0.25, off for the rest.
        // Setting _blinkStartTime to now therefore shows the caret at once.
        const double period = 1 / static_cast<double>(caretBlinkRate);
        const bool isOn = std::fmod(Engine::Time::UnscaledTime() - _blinkStartTime, period) < period / 2;
        if (isOn != _caretVisible) {
            _caretVisible = isOn;
            // While a selection is drawn instead, blinking changes nothing that is seen.
            if (ShowsCaret())
                MarkGeometryAsDirty();
        }
        co_await Engine::NextFrame();
    }
}

} // namespace Game::UI
