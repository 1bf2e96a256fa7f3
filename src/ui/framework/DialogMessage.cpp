/*
 * Fills one dialog from a Content value and carries the player's answer back to the actions in it.
 * SetContent stores the content and sets up buttons, message, text entry and toggles; Show then
 * brings the dialog up. Clicks on the three main buttons go through OnConfirm or Press, which
 * share _isActionPerformed so that one content is answered once, until SetContent clears the flag.
 * Actions may call SetContent themselves, which is why they are copied out of _content before they
 * run.
 */
#include "ui/framework/DialogMessage.h"

#include "content/look/UIConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/TextsManager.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/graphics/Sprite.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/input/CustomInputField.h"

#include <algorithm>

namespace Game::UI {

REFLECT(DialogToggleElement, Engine::Component, FIELD(_customToggle), FIELD(_defaultSprite), FIELD(_defaultEnableColor),
        FIELD(_defaultDisableColor), FIELD(_enableIcon), FIELD(_disableIcon), FIELD(_textLabel))
REFLECT(DialogMessage::ButtonView, Engine::NoBase, FIELD(button), FIELD(label))
REFLECT(DialogMessage, AbstractPopupMessage, FIELD(_hideButton, Engine::MayBeMissing), FIELD(_leftButton),
        FIELD(_middleButton), FIELD(_rightButton), FIELD(_textButton), FIELD(_waitingGroup), FIELD(_waitingGroupText),
        FIELD(_messageLabel), FIELD(_entryGroup), FIELD(_enterMessageLabel), FIELD(_inputField),
        FIELD(_enterMessageTipLabel), FIELD(_scrollRect), FIELD(_scrollTextLabel), FIELD(_background),
        FIELD(_activePostEffectFade), FIELD(_leftButtonAudioPlayer, Engine::MayBeMissing), FIELD(_toggleGroup),
        FIELD(_toggleElementPrefab), FIELD(_togglesRoot))

void DialogToggleElement::SetData(const ElementData& data) {
    _textLabel->SetText(data.text);
    _enableIcon->SetSprite(data.sprite ? data.sprite : _defaultSprite);
    _disableIcon->SetSprite(data.sprite ? data.sprite : _defaultSprite);
    // The colours in the data count only together with a sprite of its own; otherwise the
    // template's colours go with its sprite.
    _enableIcon->SetColor(data.sprite ? data.enableIconColor : _defaultEnableColor);
    _disableIcon->SetColor(data.sprite ? data.disableIconColor : _defaultDisableColor);
    // Rows are reused, so without this a choice would begin with the state that the last dialog
    // left.
    _customToggle->SetActive(false, true, true);
}

void DialogMessage::ButtonView::Set(const std::optional<Button>& shown, std::string_view usualKey) const {
    button->GetSceneObject().SetActive(shown.has_value());
    if (shown)
        label->SetText(shown->label.empty() ? TextsManager::GetText(usualKey) : shown->label);
    // CheckCanClickOnConfirmButton may have locked the button for an earlier content. SetContent
    // calls this before ShowToggles, which locks it again where needed.
    button->SetInteractable(true);
}

bool DialogMessage::ButtonView::IsShown() const {
    return button->GetSceneObject().IsActiveSelf();
}

void DialogMessage::Awake() {
    AbstractPopupMessage::Awake();
    _leftButton.button->onClick.Add(this, &DialogMessage::OnConfirm);
    _middleButton.button->onClick.Add(this, &DialogMessage::OnOk);
    _rightButton.button->onClick.Add(this, &DialogMessage::OnCancel);
    if (_textButton)
        _textButton->onClick.Add(this, &DialogMessage::OnText);
    if (_hideButton)
        _hideButton->onClick.Add(this, &DialogMessage::OnHideButton);
}

void DialogMessage::SetContent(Content content) {
    _content = std::move(content);
    _isActionPerformed = false;
    // No button at all means waiting: the waiting group then takes the place of the whole scalable
    // root.
    const bool isWaiting = !_content.confirm && !_content.ok && !_content.cancel;
    const bool isScrolled = _content.scrollableMessage && _scrollRect;
    _leftButton.Set(_content.confirm, "game_confirm");
    _middleButton.Set(_content.ok, "game_ok");
    _rightButton.Set(_content.cancel, "game_cancel");
    _waitingGroup->SetActive(isWaiting);
    _scalableRoot->GetSceneObject().SetActive(!isWaiting);
    _waitingGroupText->SetText(_content.message);
    _messageLabel->GetSceneObject().SetActive(!isScrolled && !_content.entry);
    _messageLabel->SetText(_content.message);
    if (_scrollRect) {
        _scrollRect->GetSceneObject().SetActive(isScrolled);
        _scrollTextLabel->SetText(_content.message);
        // The scroll area is reused and would otherwise keep the place where the last message was
        // left.
        _scrollRect->SetNormalizedPosition(1, Engine::Axis::Vertical);
    }
    if (_background)
        _background->SetAlpha(_content.opaque ? 1 : _activePostEffectFade);
    if (_entryGroup)
        ShowEntry();
    if (_toggleGroup)
        ShowToggles();
}

void DialogMessage::ShowEntry() {
    _entryGroup->SetActive(_content.entry.has_value());
    if (!_content.entry)
        return;
    _enterMessageLabel->SetText(_content.message);
    _enterMessageTipLabel->SetText(_content.entry->tip);
    _inputField->SetCharacterLimit(_content.entry->charsLimit);
    _inputField->SetText(_content.entry->defaultText);
    _inputField->ActivateInputField();
}

void DialogMessage::ShowToggles() {
    _toggleGroup->SetActive(!_content.toggles.empty());
    // The pool only grows, and each row gets its listener once, when it is made. After 3 choices a
    // dialog with 2 hides the third row and keeps it for later; one with 4 makes a single new row.
    while (_togglesPool.size() < _content.toggles.size()) {
        auto& row = Utils::SceneObjectUtils::Instantiate(*_toggleElementPrefab, &_togglesRoot->GetTransform());
        row.CustomToggle().onValueChanged.Add(this, [this](bool) { CheckCanClickOnConfirmButton(); });
        _togglesPool.push_back(&row);
    }
    for (std::size_t i = 0; i < _togglesPool.size(); ++i) {
        const bool isUsed = i < _content.toggles.size();
        _togglesPool[i]->GetSceneObject().SetActive(isUsed);
        if (isUsed)
            _togglesPool[i]->SetData(_content.toggles[i]);
    }
    // Comes last because it reads the toggles that were just reset.
    CheckCanClickOnConfirmButton();
}

// One flag for each choice, in the order of the content. Spare rows in the pool are left out, and
// the pool must already hold a row for every choice.
std::vector<bool> DialogMessage::ToggleStates() const {
    std::vector<bool> states;
    for (std::size_t i = 0; i < _content.toggles.size(); ++i)
        states.push_back(_togglesPool[i]->CustomToggle().IsOn());
    return states;
}

void DialogMessage::CheckCanClickOnConfirmButton() {
    const std::vector<bool> states = ToggleStates();
    // Without toggles nothing has to be chosen, so the button stays usable.
    _leftButton.button->SetInteractable(states.empty() || std::ranges::count(states, true) > 0);
}

// With toggles the flags go to onToggles, and the confirm button's own actions aren't called.
// Without them it works like the other buttons, except that a missing action leaves the dialog
// open.
void DialogMessage::OnConfirm() {
    if (_content.toggles.empty()) {
        if (_leftButtonAudioPlayer)
            _leftButtonAudioPlayer->Play();
        Press(_content.confirm, false);
        return;
    }
    const std::vector<bool> states = ToggleStates();
    const Engine::Action<const std::vector<bool>&> action = _content.onToggles;
    if (std::ranges::count(states, true) == 0 || _isActionPerformed || IsBusy())
        return;
    _isActionPerformed = true;
    if (_leftButtonAudioPlayer)
        _leftButtonAudioPlayer->Play();
    if (action)
        action(states);
}

void DialogMessage::Press(const std::optional<Button>& button, bool hidesWithoutAction) {
    if (_isActionPerformed || IsBusy() || !button)
        return;
    // Set before the action runs: if the action fills the dialog anew, SetContent clears the flag,
    // and setting it afterwards would block the new buttons.
    _isActionPerformed = true;
    // The action may fill the dialog anew.
    const Button pressed = *button;
    // The entered text goes to onEntered if there is one; a button with only onClick still works
    // in a dialog with an entry.
    if (_content.entry && pressed.onEntered)
        pressed.onEntered(_inputField->Text());
    else if (pressed.onClick)
        pressed.onClick();
    else if (hidesWithoutAction)
        Hide(false);
}

void DialogMessage::OnText() {
    // The click doesn't count as the answer, so it may come repeatedly and the buttons stay
    // usable.
    if (const Engine::Action<> action = _content.onTextClick)
        action();
}

void DialogMessage::OnHideButton() {
    if (IsBusy() || !_content.canBeHided)
        return;
    const auto actionOf = [](const std::optional<Button>& button) {
        return button ? button->onClick : Engine::Action<>();
    };
    // What counts below is whether a button has an onClick, not whether it is shown. The copies
    // are taken before hiding, so they don't depend on _content any more.
    const Engine::Action<> confirm = actionOf(_content.confirm), ok = actionOf(_content.ok),
                           cancel = actionOf(_content.cancel);
    Hide(false);
    // Cancel runs alone, beside confirm, or with all three; OK runs only when it is the sole
    // action. For OK with cancel, or confirm with OK, it isn't clear which one is meant, so the
    // dialog just hides.
    if (cancel && (!ok || confirm))
        cancel();
    else if (ok && !cancel && !confirm)
        ok();
}

// Goes through the same path as a click, so an answer already given isn't given twice. A dialog
// that shows neither cancel nor OK stays open, which includes a waiting one.
void DialogMessage::Close(bool) {
    if (!IsVisible() || IsBusy())
        return;
    if (_rightButton.IsShown())
        OnCancel();
    else if (_middleButton.IsShown())
        OnOk();
}

void DialogMessage::Show(bool immediately) {
    // A dialog that is already visible is shown at once when it is filled anew.
    AbstractPopupMessage::Show(immediately || IsVisible());
    // A battle keeps the pointer for itself.
    StandaloneInputMessenger::Instance().RequestCursorStateChange(true, Engine::CursorLockMode::None);
}

void DialogMessage::OnHideRoutineFinish() {
    AbstractPopupMessage::OnHideRoutineFinish();
    // Pairs with the request in Show, and waits until hiding is over so that the pointer stays
    // free up to then.
    StandaloneInputMessenger::Instance().RequestCursorStateRestore();
}

void DialogMessage::ShowWithTimeout(std::string message, const Engine::Action<>& timeoutCallback, bool useOnShowAudio) {
    // Without buttons this is the waiting look, and canBeHided keeps the hide button from ending
    // it.
    SetContent({.message = std::move(message), .useOnShowAudio = useOnShowAudio, .canBeHided = false});
    Show(false);
    StartRoutine(WaitForTimeout(timeoutCallback));
}

// The callback is taken by value because the routine outlives the call that started it, and a
// reference could dangle by then.
Engine::Routine DialogMessage::WaitForTimeout(Engine::Action<> callback) {
    // Unscaled time, so a paused or slowed game doesn't stretch the wait.
    co_await Engine::UnscaledSeconds(UIConfig::Instance()->showPerformingOperationDialogTimeout);
    if (callback)
        callback();
}

} // namespace Game::UI
