#pragma once

#include "content/events/GameplayEventDanceFloorData.h"
#include "ui/progress/EventScreen.h"

namespace Engine {
class UIImage;
}

namespace Game::UI {

class ShopScrollItemView;

// One taunt of a row. The player may have to find out which.
class DanceBattleTableTauntElement : public Engine::Component {
    REFLECTED(DanceBattleTableTauntElement)

public:
    void SetData(Data::HeroEmotionId taunt, bool isHidden, bool isDanced);

    void Awake() override;

private:
    void OnClick();

    Engine::Button* _button = nullptr;
    Engine::SceneObject* _unknownTauntGroup = nullptr;
    Engine::UIImage* _tauntPreviewImage = nullptr;
    Engine::SceneObject* _completedMark = nullptr;
    Engine::SceneObject* _lockedMark = nullptr; // he doesn't own it yet

    Data::HeroEmotionId _taunt;
    bool _isHidden = false;
};

// A row of taunts with what it brings.
class DanceBattleTableElement : public Engine::Component {
    REFLECTED(DanceBattleTableElement)

public:
    void SetData(const Game::EventData& event, const GameplayEventDanceFloorData::DanceCombo& combo);

    void Awake() override;

private:
    void Claim();

    std::vector<DanceBattleTableTauntElement*> _tauntElements;
    Engine::Button* _takeRewardButton = nullptr;
    Engine::SceneObject* _takenGroup = nullptr;
    CustomText* _rewardValueLabel = nullptr;

    const GameplayEventDanceFloorData* _floor = nullptr;
    int _comboId = 0;
};

// Each day of the event has other rows of taunts to be danced in matches.
class DanceBattleEventScreenView : public AbstractEventScreenView {
    REFLECTED(DanceBattleEventScreenView)

public:
    void SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) override;

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override;

private:
    int Today() const; // from 0 on
    int FirstDayWithReward() const;
    bool HasReward(int fromDay, int toDay) const;
    void ShowDay(int day);
    // Each day may have something for sale.
    void ShowProduct(const std::vector<Data::PPID>& products);

    Engine::Button* _previousDayButton = nullptr;
    Engine::Button* _nextDayButton = nullptr;
    Engine::SceneObject* _previousDayAlert = nullptr; // a reward waits on that side
    Engine::SceneObject* _nextDayAlert = nullptr;
    CustomText* _dayLabel = nullptr;
    CustomText* _completedTasksLabel = nullptr;
    CustomText* _dayTimerLabel = nullptr;
    std::vector<DanceBattleTableElement*> _tableElements;
    ShopScrollItemView* _shopCardView = nullptr;
    Engine::SceneObject* _boughtGroup = nullptr; // over a card that sells no more
    Engine::Button* _goToEmotionsScreenButton = nullptr;

    const Game::EventData* _event = nullptr;
    const GameplayEventDanceFloorData* _floor = nullptr;
    std::int32_t _startTimestamp = 0;
    int _day = 0;
    bool _hasProduct = false;
};

} // namespace Game::UI
