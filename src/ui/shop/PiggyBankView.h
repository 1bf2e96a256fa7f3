#pragma once

#include "meta/MatchType.h"
#include "meta/messages/Rewards.h"
#include "ui/framework/ScreenView.h"
#include "ui/popups/PopupMessage.h"

namespace Engine {
class Button;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class PiggyBankData;
}

namespace Game::UI {

class AsynchronousImage;
class CustomCanvasGroup;
class CustomText;
class FormattedTimer;
class PriceLabel;
class SaleIndicator;

// How a match filled the player's piggy bank. A full one can be bought here.
class PiggyBankView : public AbstractScreenView {
    REFLECTED(PiggyBankView)

public:
    void SetData(const std::vector<Meta::PatchReward>& patchRewards, Meta::MatchType matchType);
    void Animate();
    void SkipAnimation();
    // And the player has seen it fill.
    bool IsReadyToBuy() const;

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override { UpdateTimer(); }
    void OnDataChanged() override;

private:
    bool ActualizePiggyBank();
    void SetProgress(int value);
    void UpdateState(bool instant);
    void Describe(bool isReady);
    void UpdateTimer();
    void Buy();
    Engine::Routine ShowProgress();

    CustomText* _descriptionLabel = nullptr;
    AsynchronousImage* _asynchronousImage = nullptr;
    Engine::Button* _infoButton = nullptr;
    Engine::Button* _buyButton = nullptr;
    PriceLabel* _buyButtonLabel = nullptr;
    Engine::UIText* _progressLabel = nullptr;
    Engine::UIImage* _progressBarImage = nullptr;
    SaleIndicator* _saleIndicator = nullptr;
    FormattedTimer* _formattedTimer = nullptr;
    float _animationTime = 0, _delay = 0;             // seconds
    std::vector<Meta::MatchType> _matchTypeWhiteList; // that fill it
    CustomCanvasGroup* _progressBarCanvasGroup = nullptr;
    CustomCanvasGroup* _descriptionCanvasGroup = nullptr;
    CustomCanvasGroup* _buyButtonCanvasGroup = nullptr;
    CustomCanvasGroup* _saleCanvasGroup = nullptr;

    PiggyBankData* _piggyBank = nullptr; // null where there is nothing to show
    Meta::MatchType _matchType = Meta::MatchType::Training;
    int _startValue = 0;    // before the match
    int _lastProgress = -1; // that was shown in full; -1 for none
    bool _lastState = false;
};

// What a piggy bank is.
class PiggyBankInfoMessage : public SimplePopupMessage {
    REFLECTED(PiggyBankInfoMessage)

public:
    // Of the bank that the player has now.
    static void TryToShow();

    bool HasOccasion() const override;

protected:
    void OnDataSet() override;
    void UpdatePopup() override { OnDataSet(); } // he may empty it on another device
    bool IsOver() const override { return !HasOccasion(); }

private:
    SaleIndicator* _saleIndicator = nullptr;
    Engine::UIText* _progressLabel = nullptr;
};

} // namespace Game::UI
