#pragma once

#include "config/ids/Ids.h"
#include "ui/popups/PopupMessage.h"
#include "ui/widgets/layout/RootUIElement.h"

namespace Game {
class EventData;
}

namespace Game::UI {

class CustomText;
class FormattedTimer;
class KitRewardScrollItemView;
class StaticRenderView;

// A day of the calendar.
class DailyRewardView : public Engine::Component {
    REFLECTED(DailyRewardView)

public:
    // From 1 on.
    void SetDay(int day);

private:
    CustomText* _dayName = nullptr;
    Engine::SceneObject* _claimedMark = nullptr;
    Engine::SceneObject* _todayGroup = nullptr;
    KitRewardScrollItemView* _reward = nullptr;
    float _currentDayScale = 1.2f;
};

// The rewards for coming back each day. It opens by itself when one waits.
class DailyRewardMessage : public SimplePopupMessage {
    REFLECTED(DailyRewardMessage)

public:
    // So that the current day stands in the middle, as far as the calendar goes on around it.
    static int FindStart(int claimed, int shown, int all);

    bool CanShow() const override;
    void Awake() override;

protected:
    void OnDataSet() override;

private:
    void Claim();

    std::vector<DailyRewardView*> _days;
    DailyRewardView* _lastDay = nullptr; // shown apart until the days reach it
    CustomText* _actionButtonLabel = nullptr;
    Engine::Button* _actionButton = nullptr;
};

// Once in each season: it ends soon.
class SeasonEndingMessage : public SimplePopupMessage {
    REFLECTED(SeasonEndingMessage)

public:
    bool CanShow() const override;
    void Show(bool immediately) override;
    void Update() override;

private:
    CustomText* _timerLabel = nullptr;
    int _lastDays = 7; // of the season, in which it is told
};

// Greets the player at the beginning of an event, and leads to its leaderboard.
class EventWelcomeMessage : public ParallaxPopup {
    REFLECTED(EventWelcomeMessage)

public:
    void Awake() override;

protected:
    void OnCloseButtonClick() override;

private:
    bool _markAsShown = true; // to close it is to be done with it
    Engine::Button* _toLeaderboardButton = nullptr;
};

// Comes once the player has won the event's hat, and lets his hero wear it at once.
class RaduzevivWelcomePopup : public EventWelcomeMessage {
    REFLECTED(RaduzevivWelcomePopup)

public:
    bool CanShow() const override;

protected:
    void OnDataSet() override;
    void OnButtonClick() override { TryToEquipHat(); }
    void OnHideRoutineFinish() override;

private:
    void TryToEquipHat();

    StaticRenderView* _hatView = nullptr;
    Data::HatId _hatId;
};

// How long one event still goes on, on a popup that has to do with it. Hidden at other times.
class PopupEventTimerGroup : public Engine::Component, public IEnablable {
    REFLECTED(PopupEventTimerGroup)

public:
    void Awake() override;
    void OnEnable() override;
    void Update() override;
    void OnDestroy() override;

private:
    Data::EventId _eventId;
    Engine::SceneObject* _group = nullptr;
    CustomText* _timerLabel = nullptr;

    std::int32_t _endTimestamp = 0;
};

// Opens what there is to tell while the player is at the start, one after the other.
class MenuPopups : public Engine::Component {
    REFLECTED(MenuPopups)

public:
    void Awake() override;
    void Update() override;

private:
    void ShowNext();
    void ShowCompetitionResult() const;
    void ShowCompetitionWelcome() const;
    void ShowNews();

    AbstractPopupMessage* _competitionWelcome = nullptr;
    AbstractPopupMessage* _competitionResult = nullptr;
    std::vector<AbstractPopupMessage*> _popups; // which know themselves when it is time

    double _nextLook = 0;     // game time
    bool _isNewsTold = false; // one thing a run is enough
    int _marathonDay = -1;    // of which it was told
};

} // namespace Game::UI
