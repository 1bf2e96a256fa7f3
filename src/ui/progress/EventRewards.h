#pragma once

#include "content/look/KitOpeningVisual.h"
#include "progression/EventData.h"
#include "ui/framework/ScreenView.h"

namespace Engine {
class Button;
}

namespace Game {
class QuestsPoolData;
}

namespace Game::UI {

class CustomText;
class FillBar;
class RewardView;

// How far the player has come with something, a button once he is there, and a mark once he has got it.
class ClaimRewardGroup : public Engine::Component {
    REFLECTED(ClaimRewardGroup)

public:
    enum class State { AlreadyClaimed, ReadyToClaim, InProgress };

    // By the owner, once.
    void InitClaimButton(Engine::Action<> onClaimButtonClicked);
    void UpdateGroup(bool isAlreadyClaimed, bool isReadyToClaim, float currentBarValue, float maxBarValue);
    State CurrentState() const { return _currentState; }

private:
    FillBar* _progressBar = nullptr;
    Engine::Button* _claimButton = nullptr;
    Engine::SceneObject* _claimedGroup = nullptr;
    bool _showFillBarWhenReadyToClaim = false;

    State _currentState = State::InProgress;
};

// Rewards for the event's currency that the player has collected: each quest of a pool is one step further.
class EventLeaderboardMilestoneView : public AbstractScreenView {
    REFLECTED(EventLeaderboardMilestoneView)

public:
    void SetData(const CurrencyVisualsData* currency, const QuestsPoolData* questPool);

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override { UpdateViews(); }
    void OnDataChanged() override { UpdateViews(); }

private:
    void UpdateViews();

    RewardView* _rewardView = nullptr;
    CustomText* _rewardLabel = nullptr;
    std::string _rewardLabelFormatLocKey; // for the name, the step and how many are left
    ClaimRewardGroup* _claimRewardGroup = nullptr;

    const CurrencyVisualsData* _currencyVisualData = nullptr;
    const QuestsPoolData* _questPool = nullptr;
    QuestId _currentQuest = 0;
};

// A bonus of the event's currency for who spends so much of another one.
class SpendRewardView : public AbstractScreenView {
    REFLECTED(SpendRewardView)

public:
    enum class SpendType : std::int32_t { Hard, Soft };

    void SetData(const EventData& event);

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override { UpdateView(); }
    void OnDataChanged() override { UpdateView(); }

private:
    void UpdateView();

    ClaimRewardGroup* _claimRewardGroup = nullptr;
    CustomText* _rewardLabel = nullptr;
    std::string _rewardLabelLocKey; // for the bonus and what it takes
    SpendType _spendType = SpendType::Hard;

    const EventData* _eventData = nullptr;
};

// How much of the event's currency the player has collected.
class EventScoresView : public AbstractScreenView {
    REFLECTED(EventScoresView)

protected:
    void OnParentEnable(const EnableSate& state) override { OnDataChanged(); }
    void OnDataChanged() override;

private:
    CustomText* _currencyValue = nullptr;
};

// The same box, with the name of the event that is on beside it.
KitOpeningVisual BoxOfEvent(const KitOpeningVisual& box);

// Claims the bonus of the event that is on.
void ClaimCurrencyBonus();

} // namespace Game::UI
