#pragma once

#include "config/ids/Ids.h"
#include "progression/QuestId.h"
#include "ui/popups/PopupMessage.h"
#include "ui/widgets/layout/RootUIElement.h"

#include <optional>

namespace Engine {
class RectTransform;
}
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
    void Release() const; // its picture

private:
    CustomText* _dayName = nullptr;
    Engine::SceneObject* _claimedMark = nullptr;
    Engine::SceneObject* _todayGroup = nullptr;
    KitRewardScrollItemView* _reward = nullptr;
    CustomText* _moneyLabel = nullptr; // what comes with a hero
    float _currentDayScale = 1.2f;
};

// The rewards for coming back each day. It opens by itself when one waits, and goes once that is claimed.
class DailyRewardMessage : public SimplePopupMessage {
    REFLECTED(DailyRewardMessage)

public:
    // So that the current day stands in the middle, as far as the calendar goes on around it.
    static int FindStart(int claimed, int shown, int all);

    bool HasOccasion() const override;
    void Close(bool immediately) override;
    void GoBack() override { Claim(); } // there is nothing else to do here
    void OnInit() override;

protected:
    void OnDataSet() override;
    void OnHideRoutineFinish() override;
    bool IsOver() const override;

private:
    void Claim();

    std::vector<DailyRewardView*> _days;
    Engine::RectTransform* _strip = nullptr; // of the days
    float _stripPlace = 0;                   // beside the last day; without it they are in the middle
    DailyRewardView* _lastDay = nullptr;     // shown apart until the days reach it
    int _claimed = 0;                        // before the one that it offers
    CustomText* _actionButtonLabel = nullptr;
    Engine::Button* _actionButton = nullptr;
};

// Once in each season: it ends soon.
class SeasonEndingMessage : public SimplePopupMessage {
    REFLECTED(SeasonEndingMessage)

public:
    bool HasOccasion() const override;
    void Enable() override;
    void UpdatePopup() override;

private:
    CustomText* _timerLabel = nullptr;
    std::int32_t _endTimestamp = 0; // of the season that it tells of; the next one begins at once
};

// Greets the player at the beginning of an event, and leads to its leaderboard.
class EventWelcomeMessage : public ParallaxPopup {
    REFLECTED(EventWelcomeMessage)

public:
    void OnInit() override;
    bool HasOccasion() const override;
    void Close(bool immediately) override;

protected:
    void OnCloseButtonClick() override { Close(false); }

private:
    bool _markAsShown = true; // to close it is to be done with it
    Engine::Button* _toLeaderboardButton = nullptr;
};

// Comes once the player has won the event's hat, and lets his hero wear it at once.
class RaduzevivWelcomePopup : public EventWelcomeMessage {
    REFLECTED(RaduzevivWelcomePopup)

public:
    bool HasOccasion() const override;

protected:
    void OnDataSet() override;
    void OnButtonClick() override { TryToEquipHat(); }
    void OnHideRoutineFinish() override;

private:
    void TryToEquipHat();

    StaticRenderView* _hatView = nullptr;
    Data::HatId _hatId;
    QuestId _questId = 0; // that it was won for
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

// What there is to tell while the player is at the start: rewards as they come, and news.
class MenuPopups : public Engine::Component {
    REFLECTED(MenuPopups)

public:
    void Awake() override;

private:
    bool ShowCompetitionResult();
    bool ShowCompetitionWelcome() const;
    static bool ShowTeaser();

    AbstractPopupMessage* _competitionWelcome = nullptr;
    AbstractPopupMessage* _competitionResult = nullptr;
    AbstractPopupMessage* _dailyReward = nullptr;
    std::vector<AbstractPopupMessage*> _news; // which know themselves when it is time

    std::optional<std::pair<Data::CompetitionDataId, double>> _toldResult; // the last one, and the game time then
};

} // namespace Game::UI
