#pragma once

#include "progression/EventData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "ui/framework/AbstractScreen.h"

namespace Engine {
class Button;
class UIImage;
} // namespace Engine

namespace Game {

class QuestsPoolData;

namespace UI {

class CustomText;
class FormattedTimer;
class InfiniteScrollContent;

// The root of what an event shows of itself. The event names its template.
class EventScreenViewRoot : public AbstractScreenView {
    REFLECTED(EventScreenViewRoot)

public:
    virtual void SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) {
        _eventData = &event;
    }
    const Game::EventData* EventData() const { return _eventData; }

private:
    const Game::EventData* _eventData = nullptr;
};

// Shows the event that is on, and leaves with it.
class EventScreen : public AbstractScreen {
    REFLECTED(EventScreen)

public:
    void Enable(const EnableSate& state) override;
    void UpdateScreen() override;
    void OnDataChanged() override;

private:
    // False when there is nothing to show; the start screen comes then.
    bool ActualizeEventData();

    Engine::Ref<EventScreenViewRoot> _eventView;
};

// A day of the event: how many of its quests are done, or when it begins.
class EventDayView : public Engine::Component {
    REFLECTED(EventDayView)

public:
    void SetData(int day, int currentDay, const QuestsPoolData* pool);
    void SetSelected(bool isSelected);

    Engine::Button* button = nullptr;

private:
    CustomText* _dayLabel = nullptr;
    CustomText* _completionLabel = nullptr;
    Engine::SceneObject* _lock = nullptr;
    Engine::SceneObject* _selected = nullptr;
    Engine::SceneObject* _alert = nullptr; // a reward waits
    Engine::UIImage* _background = nullptr;
    Engine::Color _activeBgColor = Engine::Color::White();
    Engine::Color _inactiveBgColor = Engine::Color::White();
};

// The quests of an event, day by day.
class MainEventScreenView : public EventScreenViewRoot {
    REFLECTED(MainEventScreenView)

public:
    void SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) override;

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentUpdate() override;

private:
    void SelectDay(int day); // from 1 on
    QuestsPoolData* PoolOf(int day) const;
    int FirstDayWithReward() const;

    CustomText* _eventTitle = nullptr;
    FormattedTimer* _eventEndTimer = nullptr;
    std::vector<EventDayView*> _days;
    InfiniteScrollContent* _quests = nullptr;
    std::int32_t _endTimestamp = 0;
    int _selectedDay = 1;
};

} // namespace UI
} // namespace Game
