/*
 * Runs a popup that takes a star rating and moves through three stages: stars, an optional
 * feedback form, and thanks. Star clicks raise the rating and light the stars in a routine, which
 * then brings in the rate button. Confirming picks the next stage from a flag that a single low
 * choice sets until the next Enable, and each step is passed on through the actions given to Open.
 * Closing reports the final rating and text.
 */
#include "ui/menu/RateMePopupMessage.h"

#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "progression/RateMeConfig.h"
#include "ui/popups/GetPopup.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/ScalableButton.h"
#include "ui/widgets/input/CustomInputField.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

REFLECT(RateMeRatingElement, Engine::Component, FIELD(_uiButton), FIELD(_lit))
REFLECT(RateMePopupMessage, AsynchronousPopupMessage, FIELD(_ratingElements), FIELD(_betweenTargetsDelay),
        FIELD(_rewardLabel), FIELD(_rateButton), FIELD(_rateButtonLocalizationText), FIELD(_rateTargets),
        FIELD(_feedbackForm), FIELD(_feedbackInputField), FIELD(_feedbackButton), FIELD(_thanksForFeedback),
        FIELD(_exitCrossButton), FIELD(_exitButton))

void RateMeRatingElement::SetOn(bool isOn) {
    _lit->SetActive(isOn);
}

void RateMePopupMessage::Open(Actions actions) {
    auto& popup = GetPopup<RateMePopupMessage>("templates/screens/start/RateMePopup");
    popup._actions = std::move(actions);
    popup.Show(false);
}

void RateMePopupMessage::OnInit() {
    // Ratings count from 1, so the element at index 0 gives rating 1; i is captured by value
    // because the handler outlives the loop.
    for (std::size_t i = 0; i < _ratingElements.size(); ++i)
        _ratingElements[i]->UIButton()->onClick.Add(this, [this, i] { OnStarClick(static_cast<int>(i) + 1); });
    _rateButton->onClick.Add(this, &RateMePopupMessage::OnConfirmRateButtonClick);
    _feedbackButton->onClick.Add(this, &RateMePopupMessage::OnFeedbackButtonClick);
    _feedbackInputField->onSubmit.Add(this, &RateMePopupMessage::OnFeedbackButtonClick);
    for (Engine::Button* button : {_exitCrossButton, static_cast<Engine::Button*>(_exitButton)})
        button->onClick.Add(this, [this] { Close(false); });
}

void RateMePopupMessage::Enable() {
    _choosedRating = 0;
    _isUserWantedToGiveBadRating = _isFromFeedback = _isTargetsBusy = false;
    for (RateMeRatingElement* star : _ratingElements)
        star->SetOn(false);
    _rewardLabel->SetText(TextsManager::GetTextFormat(
        "str_rateme_reward_text", UIConfig::FormatSoftCurrency(RateMeConfig::Instance().SoftRewardValue())));
    _feedbackInputField->SetText("");
    ShowStage(Stage::Stars, true);
}

void RateMePopupMessage::ShowStage(Stage stage, bool immediately) {
    _rewardLabel->SetEnabled(stage == Stage::Stars);
    _rateTargets->SetShown(stage == Stage::Stars, FadeUnless(immediately));
    // The rate button is hidden in each stage, Stars included; AnimateTargets fades it in once the
    // chosen stars are lit.
    _rateButton->SetActiveFade(false, immediately);
    _feedbackForm->SetShown(stage == Stage::Feedback, FadeUnless(immediately));
    _feedbackButton->SetActiveFade(stage == Stage::Feedback, immediately);
    _thanksForFeedback->SetShown(stage == Stage::Thanks, FadeUnless(immediately));
    _exitButton->SetActiveFade(stage == Stage::Thanks, immediately);
}

bool RateMePopupMessage::IsChoosedRatingBad() const {
    return _choosedRating < RateMeConfig::Instance().GoodRatingThreshold();
}

// One more star can be given, none taken back.
void RateMePopupMessage::OnStarClick(int rating) {
    // With 3 chosen, a click on 3 or 2 does nothing. Clicks are also ignored while stars are still
    // lighting up, so that a second routine doesn't start over the first.
    if (_isTargetsBusy || rating <= _choosedRating)
        return;
    const int before = std::exchange(_choosedRating, rating);
    // The flag sticks: if the threshold were 4, choosing 3 and then 5 would still lead to the
    // feedback form.
    _isUserWantedToGiveBadRating |= IsChoosedRatingBad();
    _rateButtonLocalizationText->SetText(_isUserWantedToGiveBadRating ? "str_rateme_feedback_text"
                                                                      : "str_rateme_gotostore_text");
    StartRoutine(AnimateTargets(before));
}

Engine::Routine RateMePopupMessage::AnimateTargets(int from) {
    _isTargetsBusy = true;
    // Going from 2 to 5 stars runs i through 2, 3 and 4, lighting only the third to fifth
    // elements.
    for (int i = from; i < _choosedRating; ++i) {
        _ratingElements[i]->SetOn(true);
        co_await Engine::UnscaledSeconds(_betweenTargetsDelay);
    }
    if (_rateTargets->Enabled()) // he may have pressed it meanwhile
        _rateButton->SetActiveFade(true);
    _isTargetsBusy = false;
}

void RateMePopupMessage::OnConfirmRateButtonClick() {
    _isFromFeedback = _isUserWantedToGiveBadRating;
    ShowStage(_isFromFeedback ? Stage::Feedback : Stage::Thanks, false);
    _hideContext = HidePopupMessageContext::Confirmed;
    _actions.onConfirm(_choosedRating, _isUserWantedToGiveBadRating);
}

void RateMePopupMessage::OnFeedbackButtonClick() {
    _actions.onFeedback(_choosedRating, _feedbackInputField->Text());
    ShowStage(Stage::Thanks, false);
}

void RateMePopupMessage::Close(bool immediately) {
    // Taken out before hiding, so that if onExit opens this popup again, the new actions aren't
    // cleared. Rating and text are read after Hide, so hiding must leave them as they are.
    const Actions actions = std::exchange(_actions, {});
    Hide(immediately);
    actions.onExit(_choosedRating, _isFromFeedback, _feedbackInputField->Text());
}

} // namespace Game::UI
