/*
 * Fills and runs one reusable dialog with up to three buttons, text entry, toggles, a rating
 * picker, a checkbox, a picture or a thing beside its text. SetContent stores the whole content,
 * and the Show methods then set up their parts from it in a fixed order. Presses go through
 * OnConfirm, OnOk and Press, where _isActionPerformed lets one answer through per content. An
 * action may fill the dialog anew, so it is copied out of _content before it runs. Close and
 * GiveWay take the dialog away without a press on its buttons.
 */
#include "ui/popups/DialogMessage.h"

#include "content/look/UIConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/base/Bytes.h"
#include "engine/base/Format.h"
#include "engine/graphics/Sprite.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/PlayerProgressionConfig.h"
#include "shop/products/ProductPlacement.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/shop/KitRewardScrollItemView.h"
#include "ui/shop/ShopCard.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/input/CustomInputField.h"

#include <algorithm>

namespace Game::UI {

REFLECT(DialogToggleElement, Engine::Component, FIELD(_customToggle), FIELD(_defaultSprite), FIELD(_defaultEnableColor),
        FIELD(_defaultDisableColor), FIELD(_enableIcon), FIELD(_disableIcon), FIELD(_textLabel))
REFLECT(DialogRatingPicker, Engine::Component, FIELD(_minRatingLabel), FIELD(_minRatingRankLabel),
        FIELD(_minRatingImage), FIELD(_minRatingImageBack), FIELD(_minRatingButtonNext),
        FIELD(_minRatingButtonPrevious))
REFLECT(DialogMessage::ButtonView, Engine::NoBase, FIELD(button), FIELD(label))
REFLECT(DialogMessage::StakeLook, Engine::NoBase, FIELD(stake), FIELD(face), FIELD(faceColor), FIELD(labelColor))
REFLECT(DialogMessage, AbstractPopupMessage, FIELD(_hideButton, Engine::MayBeMissing), FIELD(_leftButton),
        FIELD(_leftButtonFace), FIELD(_stakeLooks), FIELD(_middleButton), FIELD(_rightButton), FIELD(_textButton),
        FIELD(_waitingGroup), FIELD(_waitingGroupText), FIELD(_messageLabel), FIELD(_entryGroup),
        FIELD(_enterMessageLabel), FIELD(_inputField), FIELD(_enterMessageTipLabel), FIELD(_scrollRect),
        FIELD(_scrollTextLabel), FIELD(_background), FIELD(_activePostEffectFade),
        FIELD(_leftButtonAudioPlayer, Engine::MayBeMissing), FIELD(_refusalAudioPlayer), FIELD(_toggleGroup),
        FIELD(_toggleElementPrefab), FIELD(_togglesRoot), FIELD(_ratingPicker), FIELD(_graphicMessageBody),
        FIELD(_checkbox), FIELD(_thing))

void DialogToggleElement::SetData(const ElementData& data) {
    // Sprite and colours go together: without a sprite of its own, the element takes the default
    // one with the default colours, whatever colours the data holds. The toggle ends up off, so
    // whoever wants it on must set it after this call.
    _textLabel->SetText(data.text);
    _enableIcon->SetSprite(data.sprite ? data.sprite : _defaultSprite);
    _disableIcon->SetSprite(data.sprite ? data.sprite : _defaultSprite);
    _enableIcon->SetColor(data.sprite ? data.enableIconColor : _defaultEnableColor);
    _disableIcon->SetColor(data.sprite ? data.disableIconColor : _defaultDisableColor);
    _customToggle->SetIsOn(false, Fade::None);
}

void DialogRatingPicker::Awake() {
    // At an end the frame goes on to the arrow that leads back: one press too many accepts nothing.
    const auto lead = [this](Engine::Button& arrow, int way, Engine::Button& back) {
        // UpdateRatingLevel hides the arrow that has reached its end, which is what the check
        // below looks for. With three divisions, going from index 1 to 2 hides the next arrow and
        // selects the previous one.
        arrow.onClick.Add(this, [this, way, &arrow, &back] {
            UpdateRatingLevel(_ratingLevel + way);
            if (!arrow.IsActiveSelf())
                back.Select();
        });
    };
    lead(*_minRatingButtonNext, 1, *_minRatingButtonPrevious);
    lead(*_minRatingButtonPrevious, -1, *_minRatingButtonNext);
}

int DialogRatingPicker::Rating() const {
    // _ratingLevel is an index into the divisions, not a rating; the answer is the lowest rating
    // of the division chosen. UpdateRatingLevel keeps the index in range.
    return PlayerProgressionConfig::Instance().divisionSets[_ratingLevel].lowerRatingLevel;
}

void DialogRatingPicker::UpdateRatingLevel(int level) {
    const auto& divisions = PlayerProgressionConfig::Instance().divisionSets;
    // There must be at least one division, since the clamp needs an upper bound of 0 or more. With
    // six divisions, a level of 9 becomes 5 and -1 becomes 0.
    const int last = static_cast<int>(divisions.size()) - 1;
    _ratingLevel = std::clamp(level, 0, last);
    const auto& division = divisions[_ratingLevel];
    _minRatingImageBack->SetObjectActive(division.iconBack);
    _minRatingImageBack->SetSprite(division.iconBack);
    _minRatingImage->SetSprite(division.Icon());
    _minRatingLabel->SetText(UIConfig::FormatValueWithCurrencyDelimiter(division.lowerRatingLevel));
    _minRatingRankLabel->SetText(TextsManager::GetText(division.name));
    _minRatingButtonNext->SetObjectActive(_ratingLevel < last);
    _minRatingButtonPrevious->SetObjectActive(_ratingLevel > 0);
}

// No button hides the view, and a button with an empty label gets the usual text. It is made
// interactable each time, because the toggles or the checkbox of the dialog before may have
// switched it off.
void DialogMessage::ButtonView::Set(const std::optional<Button>& shown, std::string_view usualKey) const {
    button->SetObjectActive(shown.has_value());
    if (shown)
        label->SetText(shown->label.empty() ? TextsManager::GetText(usualKey) : shown->label);
    button->SetInteractable(true);
}

bool DialogMessage::ButtonView::IsShown() const {
    return button->IsActiveSelf();
}

void DialogMessage::OnInit() {
    _leftButton.button->onClick.Add(this, &DialogMessage::OnConfirm);
    _middleButton.button->onClick.Add(this, &DialogMessage::OnOk);
    _rightButton.button->onClick.Add(this, &DialogMessage::OnCancel);
    // The field may also change while the content has no entry, and ShowTip reads the entry
    // without a check.
    _inputField->onValueChanged.Add(this, [this](const std::string&) {
        if (_content.entry)
            ShowTip();
    });
    // Submitting presses confirm if there is one and ok otherwise. With something at stake it does
    // so just where the text is edited in place; elsewhere it merely ends the typing.
    _inputField->onSubmit.Add(this, [this] {
        // A phone's keyboard covers the price, and whoever is done with it wants to see what lies below.
        if (_content.stake == DialogStake::Nothing || _inputField->InPlaceEditing())
            _content.confirm ? OnConfirm() : OnOk();
    });
    _inputField->onCancel.Add(this, [this] { Close(false); });
    _textButton->onClick.Add(this, &DialogMessage::OnText);
    _hideButton->onClick.Add(this, &DialogMessage::OnHideButton);
    _checkbox->CustomToggle().onValueChanged.Add(this, &DialogMessage::SetButtonsInteractable);
    // Taken before any content changes the layout. ShowThing and ShowPicture reckon from these
    // values, so their changes don't add up from one dialog to the next.
    _bodyInitialSize = _scalableRoot->Size();
    _messagePlace = _messageLabel->GetRectTransform().AnchoredPosition();
    _messageSize = _messageLabel->GetRectTransform().SizeDelta();
}

void DialogMessage::SetContent(Content content) {
    SetData(nullptr); // what still fades ends first, and clears its thing
    // The timer of CloseOnceRead belongs to the content before and would otherwise close the new
    // one.
    _reading.Stop();
    _content = std::move(content);
    if (IsOver()) // from the beginning: the answer says why
        _content.isOver = {};
    _isActionPerformed = false;
    const bool isWaiting = IsWaiting();
    // A picture wins over scrolling: with both, the message goes to the plain label.
    const bool isScrolled = _content.scrollableMessage && !_content.picture;
    _leftButton.Set(_content.confirm, "game_confirm");
    _middleButton.Set(_content.ok, "game_ok");
    _rightButton.Set(_content.cancel, "game_cancel");
    if (_content.confirm)
        Engine::EventSystem::LetRead({_leftButton.button, _middleButton.button});
    _waitingGroup->SetActive(isWaiting);
    _scalableRoot->SetObjectActive(!isWaiting);
    _waitingGroupText->SetText(_content.message);
    // The message is written to several labels, but one at most is on: the scrolled one, that of
    // the entry, or this one. ShowPicture later asks whether this label is active, so it has to be
    // decided first.
    _messageLabel->SetObjectActive(!isScrolled && !_content.entry);
    _messageLabel->SetText(_content.message);
    _textButton->SetObjectActive(_content.onTextClick && !isScrolled);
    _hideButton->SetObjectActive(_content.canBeHided);
    _scrollRect->SetObjectActive(isScrolled);
    _scrollTextLabel->SetText(_content.message);
    _scrollRect->SetNormalizedPosition(1, Engine::Axis::Vertical);
    _background->SetAlpha(_content.opaque ? 1 : _activePostEffectFade);
    // The order matters further down. ShowThing sets the place and width of the message before
    // ShowPicture measures its height, and ShowCheckbox comes last because it overrules what
    // ShowToggles chose for the left button.
    ShowStake();
    ShowEntry();
    ShowToggles();
    _ratingPicker->SetObjectActive(_content.ratingLevel.has_value());
    if (_content.ratingLevel)
        _ratingPicker->UpdateRatingLevel(*_content.ratingLevel);
    ShowThing();
    ShowPicture();
    ShowCheckbox();
}

std::optional<DialogContent> DialogMessage::TakeUnread() {
    // Nothing is taken from a dialog that was answered, is over or is merely passing. One with a
    // picture is left out too: the picture is a scene object that ShowPicture destroys with the
    // next content, so a copy would point to something gone.
    if (!IsInTheWay() || IsWaiting() || _isActionPerformed || IsOver() || _content.isPassing || _content.picture)
        return {};
    // From here on a press does nothing in this dialog, since the copy stands for it. What was
    // typed so far goes along as the default text, so that showing the copy again brings it back.
    _isActionPerformed = true;
    if (_content.entry)
        _content.entry->defaultText = _inputField->Text();
    return _content;
}

void DialogMessage::ShowStake() {
    // Nobody loses anything by pressing on and on.
    const bool isSafe = _content.stake != DialogStake::Loss && !_content.isOnceMore;
    // For a loss, or when it is asked once more, cancel is the default instead of confirm. The
    // middle button is the default just when there is no confirm.
    _leftButton.button->isDefault = isSafe;
    _middleButton.button->isDefault = !_content.confirm;
    _rightButton.button->isDefault = !isSafe;
    const auto look = std::ranges::find(_stakeLooks, _content.stake, &StakeLook::stake);
    if (look == _stakeLooks.end())
        return;
    _leftButtonFace->SetSprite(look->face);
    _leftButtonFace->SetColor(look->faceColor);
    _leftButton.label->SetColor(look->labelColor);
}

void DialogMessage::ShowThing() {
    const DialogThing& thing = _content.thing;
    // A product comes before a reward, and a reward before the list. With an empty content the
    // list is empty as well, and the layout below goes by whether the thing's canvas is on.
    if (thing.product) {
        _thing->ShowProduct(
            ShopCard::Of(*ProductPlacementCollection::Instance().GetItem<ProductPlacement>(thing.product->id),
                         VisualDataType::Reward));
    } else if (thing.reward) {
        _thing->SetShown(true);
        _thing->SetData(thing.reward);
    } else {
        _thing->ShowList(thing.list, thing.look);
    }
    constexpr float gap = 20, cross = 44;
    const float left = _thing->CanvasEnabled() ? _thing->GetRectTransform().Size().x + gap : 0;
    Engine::RectTransform& text = _messageLabel->GetRectTransform();
    // With a centred pivot this moves the left edge by left and the right edge by right. A thing
    // 100 wide gives a left of 120, so place(44) shifts the centre by 82 and takes 76 off the
    // width, while place(0) shifts it by 60, takes off 120 and leaves the right edge where it was.
    const auto place = [&](float right) {
        text.SetAnchoredPosition(_messagePlace + Engine::Vector2((left + right) / 2, 0));
        text.SetSizeDelta(_messageSize + Engine::Vector2(right - left, 0));
    };
    place(_thing->CanvasEnabled() ? cross : 0);
    // Beside the middle of a thing, a few words are below the cross; more would begin beside it.
    constexpr float roomBelowCross = 68;
    // The height is measured at the wider setting. Text that is too high there gets the narrower
    // one, which ends before the cross.
    if (Engine::LayoutUtility::GetPreferredSize(text, Engine::Axis::Vertical) > roomBelowCross)
        place(0);
}

void DialogMessage::ShowPicture() {
    const Engine::Transform& place = _graphicMessageBody->GetTransform();
    // Goes backwards, so the indices still to come stay right even if a child leaves at once.
    for (int i = place.ChildCount() - 1; i >= 0; --i)
        Utils::SceneObjectUtils::Destroy(&place.GetChild(i).GetSceneObject());
    Engine::Vector2 growth{1, 1};
    if (Engine::RectTransform* picture = _content.picture) {
        picture->GetTransform().SetParent(&_graphicMessageBody->GetTransform(), false);
        picture->GetTransform().SetLocalScale(Engine::Vector3::One());
        const Engine::Vector2 size = picture->Size(), room = _graphicMessageBody->Size();
        // The body grows by the same factor as the picture exceeds its room, and doesn't shrink
        // for a small one. A picture of 600 by 300 in a room of 400 by 400 gives 1.5 and 1.
        growth = {std::max(1.f, size.x / room.x), std::max(1.f, size.y / room.y)};
    }
    _scalableRoot->SetSizeDelta({_bodyInitialSize.x * growth.x, _bodyInitialSize.y * growth.y});
    // Toggles, rating, checkbox and picture need the full height, so a dialog with one of them
    // keeps it.
    const bool isOnlyText = _messageLabel->IsActiveSelf() && !_content.picture && _content.toggles.empty() &&
                            !_content.ratingLevel && !_content.checkbox;
    if (!isOnlyText)
        return;
    // As high as what it says and shows.
    Engine::RectTransform& text = _messageLabel->GetRectTransform();
    const float said = Engine::LayoutUtility::GetPreferredSize(text, Engine::Axis::Vertical);
    const float shown = _thing->CanvasEnabled() ? _thing->GetRectTransform().Size().y : 0;
    // With a label 200 high, a thing of 90 and text of 60, 110 are spare: the body gets 110 lower
    // and the text moves by 15, half the difference, to stand beside the middle of the thing. Text
    // that is too long makes spare negative, and the body then keeps its height.
    const float spare = text.Size().y - std::max(shown, said);
    _scalableRoot->SetSizeDelta({_bodyInitialSize.x, _bodyInitialSize.y - std::max(0.f, spare)});
    text.SetAnchoredPosition(text.AnchoredPosition() - Engine::Vector2(0, std::max(0.f, shown - said) / 2));
}

void DialogMessage::ShowCheckbox() {
    _checkbox->SetObjectActive(_content.checkbox.has_value());
    if (!_content.checkbox)
        return;
    _checkbox->SetData({.text = _content.checkbox->label});
    _checkbox->CustomToggle().SetIsOn(_content.checkbox->isOn, Fade::None);
    // Sets the buttons for the initial state; later changes arrive through the listener added in
    // OnInit.
    SetButtonsInteractable(_content.checkbox->isOn);
}

void DialogMessage::SetButtonsInteractable(bool value) {
    for (const ButtonView* view : {&_leftButton, &_middleButton, &_rightButton})
        view->button->SetInteractable(value);
}

void DialogMessage::ShowEntry() {
    _entryGroup->SetActive(_content.entry.has_value());
    if (!_content.entry)
        return;
    _enterMessageLabel->SetText(_content.message);
    // The limit is in place before the text goes in, and ShowTip comes after both, as it counts
    // what the field then holds.
    _inputField->SetCharacterLimit(_content.entry->charsLimit);
    _inputField->SetText(_content.entry->defaultText);
    ShowTip();
    _inputField->ActivateInputField();
}

// How much of the room is taken, for no more letters are taken in.
void DialogMessage::ShowTip() {
    // A tip of its own replaces the counter, and without a limit there is nothing to count
    // against. The count is in UTF-16 units: four plain letters of 12 show 4 / 12, while an emoji
    // may take two or more.
    const bool isCounted = _content.entry->tip.empty() && _content.entry->charsLimit > 0;
    _enterMessageTipLabel->SetText(
        isCounted ? Engine::Format("{0} / {1}", Engine::ToUtf16(_inputField->Text()).size(), _content.entry->charsLimit)
                  : _content.entry->tip);
}

void DialogMessage::ShowToggles() {
    _toggleGroup->SetActive(!_content.toggles.empty());
    while (_togglesPool.size() < _content.toggles.size()) {
        auto& row = Utils::SceneObjectUtils::Instantiate(*_toggleElementPrefab, &_togglesRoot->GetTransform());
        // Added when a row is made and not when it is used again, so a row in the pool has this
        // listener once.
        row.CustomToggle().onValueChanged.Add(this, [this](bool) { CheckCanClickOnConfirmButton(); });
        _togglesPool.push_back(&row);
    }
    for (std::size_t i = 0; i < _togglesPool.size(); ++i) {
        const bool isUsed = i < _content.toggles.size();
        _togglesPool[i]->SetObjectActive(isUsed);
        if (isUsed)
            _togglesPool[i]->SetData(_content.toggles[i]);
    }
    CheckCanClickOnConfirmButton();
}

std::vector<bool> DialogMessage::ToggleStates() const {
    std::vector<bool> states;
    // Goes by the content and not by the pool, which may hold more rows from an earlier dialog.
    // The order is that of the toggles, so the action can match them by index.
    for (std::size_t i = 0; i < _content.toggles.size(); ++i)
        states.push_back(_togglesPool[i]->CustomToggle().IsOn());
    return states;
}

void DialogMessage::CheckCanClickOnConfirmButton() {
    const std::vector<bool> states = ToggleStates();
    // Without toggles nothing has to be chosen; with three, one that is on is enough.
    _leftButton.button->SetInteractable(states.empty() || std::ranges::count(states, true) > 0);
}

void DialogMessage::OnConfirm() {
    if (_content.ratingLevel && _content.onRating) {
        // Busy is asked first, so that a press during that time doesn't use up the one answer.
        if (!IsBusy() && !std::exchange(_isActionPerformed, true))
            // The action may fill the dialog anew.
            Engine::Action<int>(_content.onRating)(_ratingPicker->Rating());
        return;
    }
    if (_content.toggles.empty()) {
        if (_leftButtonAudioPlayer)
            _leftButtonAudioPlayer->Play();
        // With false, a confirm button that has no action of its own doesn't hide the dialog.
        Press(_content.confirm, false);
        return;
    }
    const std::vector<bool> states = ToggleStates();
    const Engine::Action<const std::vector<bool>&> action = _content.onToggles;
    // Checks the states itself, because submitting the text field calls OnConfirm without going
    // through the button.
    if (std::ranges::count(states, true) == 0 || _isActionPerformed || IsBusy())
        return;
    _isActionPerformed = true;
    if (_leftButtonAudioPlayer)
        _leftButtonAudioPlayer->Play();
    action(states);
}

void DialogMessage::OnOk() {
    // Whoever must agree first can't do so by the way back either.
    if (_middleButton.button->Interactable())
        Press(_content.ok, true);
}

void DialogMessage::Press(const std::optional<Button>& button, bool hidesWithoutAction) {
    if (_isActionPerformed || IsBusy() || !button)
        return;
    _isActionPerformed = true;
    // The action may fill the dialog anew.
    const Button pressed = *button;
    // The typed text goes to onEntered if the button has one, otherwise onClick runs. Hiding is
    // done here just for a button without either, so an action has to hide or refill the dialog
    // itself.
    if (_content.entry && pressed.onEntered)
        pressed.onEntered(Utils::StringUtils::Trim(_inputField->Text())); // blanks come along with what is pasted
    else if (pressed.onClick)
        pressed.onClick();
    else if (hidesWithoutAction)
        Hide(false);
}

void DialogMessage::OnText() {
    if (const Engine::Action<> action = _content.onTextClick)
        action();
}

void DialogMessage::OnHideButton() {
    if (IsBusy() || !_content.canBeHided)
        return;
    const auto actionOf = [](const std::optional<Button>& button) {
        return button ? button->onClick : Engine::Action<>();
    };
    // Copied before Hide, so that they can still run whatever becomes of the content.
    const Engine::Action<> confirm = actionOf(_content.confirm), ok = actionOf(_content.ok),
                           cancel = actionOf(_content.cancel);
    Hide(false);
    // Cancel and ok together without confirm are two equal choices, so hiding picks neither.
    // Cancel runs alone or beside confirm, and ok runs when it is the one action there is.
    if (cancel && (!ok || confirm))
        cancel();
    else if (ok && !cancel && !confirm)
        ok();
}

void DialogMessage::Close(bool) {
    if (!IsVisible() || IsBusy())
        return;
    // The way back prefers cancel. A dialog with nothing but confirm, or without buttons, stays
    // open, as nothing here may answer for the player.
    if (_rightButton.IsShown())
        OnCancel();
    else if (_content.entry) // nobody means what he typed until he says so
        Hide(false);
    else if (_middleButton.IsShown())
        OnOk();
}

void DialogMessage::GiveWay(bool immediately) {
    const Engine::Action<> tellAgain = _content.onUnread;
    // TakeUnread marks the dialog as answered, so it is called just when there is something to
    // tell it again. For the same reason Hide follows and not Close, whose press would no longer
    // count.
    if (!tellAgain || !TakeUnread())
        return Close(immediately);
    Hide(immediately);
    tellAgain();
}

void DialogMessage::Enable() {
    // A battle keeps the pointer for itself.
    StandaloneInputMessenger::Instance().RequestCursorStateChange(true, Engine::CursorLockMode::None);
}

void DialogMessage::OnHideRoutineFinish() {
    // Gives back the pointer state that Enable asked for. The thing is cleared here, after the
    // fading, so that it doesn't vanish while the dialog is still in sight.
    StandaloneInputMessenger::Instance().RequestCursorStateRestore();
    _thing->ShowList({}, {});
}

void DialogMessage::ShowWithTimeout(std::string message, const Engine::Action<>& timeoutCallback, bool useOnShowAudio) {
    const bool isOpen = IsVisible();
    // No button is given and hiding is off, so Close finds nothing to press; the callback has to
    // see to the end of the waiting.
    SetContent({.message = std::move(message), .useOnShowAudio = useOnShowAudio, .canBeHided = false});
    Show(isOpen);
    StartRoutine(WaitForTimeout(UIConfig::Instance().showPerformingOperationDialogTimeout, timeoutCallback));
}

void DialogMessage::CloseOnceRead() {
    constexpr float secondsToRead = 1.6f;
    // With the seconds in which it goes. A press then was for its button, and he may still be on the way there.
    constexpr double noticeTime = 0.5, wayTime = 0.8;
    _reading = StartRoutine(WaitForTimeout(secondsToRead, [this] {
        // The whole screen ignores presses for 0.5 seconds and the place of the middle button for
        // 0.8, so from 0.5 to 0.8 a press elsewhere already counts.
        Engine::EventSystem::IgnorePressesIn(*_middleButton.button->GetComponent<Engine::RectTransform>(), wayTime);
        Engine::EventSystem::IgnorePresses(noticeTime);
        Close(false);
    }));
}

// The callback is taken by value, because the routine outlives the call that starts it and a
// reference could be gone by the time it resumes.
Engine::Routine DialogMessage::WaitForTimeout(float seconds, Engine::Action<> callback) {
    co_await Engine::UnscaledSeconds(seconds);
    callback();
}

} // namespace Game::UI
