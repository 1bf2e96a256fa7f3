#pragma once

#include "engine/base/Function.h"
#include "ui/popups/PopupMessage.h"

namespace Game::UI {

class CustomCanvasGroup;
class CustomInputField;
class FadedScalableButton;
class LocalizationText;

// A star that the player gives. It lights up when it was chosen.
class RateMeRatingElement : public Engine::Component {
    REFLECTED(RateMeRatingElement)

public:
    Engine::Button* UIButton() const { return _uiButton; }
    void SetOn(bool isOn);

private:
    Engine::Button* _uiButton = nullptr;
    Engine::SceneObject* _lit = nullptr;
};

// Asks for one to five stars. Who gives few is asked why; who gives many is led to the store. What comes of it is up to
// whoever opens it.
class RateMePopupMessage : public AsynchronousPopupMessage {
    REFLECTED(RateMePopupMessage)

public:
    struct Actions {
        Engine::Action<int, bool, const std::string&> onExit; // stars, whether he was asked why, what he wrote
        Engine::Action<int, bool> onConfirm;                  // stars, whether he thought of few first
        Engine::Action<int, const std::string&> onFeedback;
    };

    static void Open(Actions actions);

    void Enable() override;
    void Close(bool immediately) override;
    void OnInit() override;
    std::string BundleId() const override { return "RateMe"; }

private:
    enum class Stage : std::uint8_t { Stars, Feedback, Thanks };

    void OnStarClick(int rating);
    Engine::Routine AnimateTargets(int from);
    void OnConfirmRateButtonClick();
    void OnFeedbackButtonClick();
    void ShowStage(Stage stage, bool immediately);
    bool IsChoosedRatingBad() const;

    std::vector<RateMeRatingElement*> _ratingElements; // from the lowest
    float _betweenTargetsDelay = 0.2f;                 // seconds
    Engine::UIText* _rewardLabel = nullptr;
    FadedScalableButton* _rateButton = nullptr;
    LocalizationText* _rateButtonLocalizationText = nullptr;
    CustomCanvasGroup* _rateTargets = nullptr;
    CustomCanvasGroup* _feedbackForm = nullptr;
    CustomInputField* _feedbackInputField = nullptr;
    FadedScalableButton* _feedbackButton = nullptr;
    CustomCanvasGroup* _thanksForFeedback = nullptr;
    Engine::Button* _exitCrossButton = nullptr;
    FadedScalableButton* _exitButton = nullptr; // once he was thanked

    Actions _actions;
    int _choosedRating = 0;
    bool _isUserWantedToGiveBadRating = false;
    bool _isFromFeedback = false;
    bool _isTargetsBusy = false;
};

} // namespace Game::UI
