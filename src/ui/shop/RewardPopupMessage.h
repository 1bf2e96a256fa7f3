#pragma once

#include "ui/popups/PopupMessage.h"

namespace Game::UI {

class LocalizationText;
class PriceLabel;
class RewardView;
class RewardsHighlighter;

// Shows rewards, and sells the kit that has them.
class RewardPopupMessage : public SimplePopupMessage {
    REFLECTED(RewardPopupMessage)

public:
    // The one that the schedule puts up now, to who never bought its kit.
    static bool TryToShow();

    void OnInit() override;

protected:
    void OnDataSet() override;
    void OnHideRoutineFinish() override;
    bool IsOver() const override;

private:
    void Buy();

    LocalizationText* _nameLabel = nullptr;        // of the kit
    Engine::RectTransform* _rewardsRoot = nullptr; // has room for three as large as they are
    RewardView* _rewardViewPrefab = nullptr;
    RewardsHighlighter* _highlighter = nullptr;
    Engine::Button* _button = nullptr;
    PriceLabel* _price = nullptr; // the button's

    std::vector<RewardView*> _rewardViews; // as many as it ever needed
};

} // namespace Game::UI
