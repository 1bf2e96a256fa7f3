#pragma once

#include "meta/messages/CompetitionRecords.h"
#include "progression/QuestId.h"
#include "progression/competitions/CompetitionData.h"
#include "ui/progress/EventScreen.h"

namespace Engine {
class UIImage;
}

namespace Game {
class QuestData;
} // namespace Game

namespace Game::UI {

class AnimatedCharacterView;
class AutoScroll;
class CompetitionLeaderboardView;
class CompetitionMilestoneView;
class FillBar;
class InfiniteScrollContent;
class RewardView;
class TopPlaceRewardGroup;

// A day of the event: how many of its quests are done, or when it begins.
class EventDayView : public Engine::Component {
    REFLECTED(EventDayView)

public:
    void SetData(int day, int currentDay, const std::vector<QuestData*>& quests);
    void SetSelected(bool isSelected);
    void UpdateTimer(int secondsLeft);

    Engine::Button* button = nullptr;

private:
    CustomText* _dayNumberLabel = nullptr;
    CustomText* _questCompletionLabel = nullptr;
    Engine::SceneObject* _isLockedGroup = nullptr;
    Engine::SceneObject* _isSelectedGroup = nullptr;
    FormattedTimer* _timerView = nullptr;  // of the next day
    Engine::SceneObject* _alert = nullptr; // a reward waits
    Engine::UIImage* _background = nullptr;
    Engine::Color _activeBgColor = Engine::Color::White();
    Engine::Color _inactiveBgColor = Engine::Color::White();
};

// The quests of an event, day by day, and the one for all of it.
class EventQuestsEventScreenView : public AbstractEventScreenView, public Engine::IPages, public Engine::IPagesToEmpty {
    REFLECTED(EventQuestsEventScreenView)

public:
    void SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) override;
    Engine::Selectable* OpenTab() const override; // the day's button
    Engine::Selectable* NextToEmpty() const override;
    std::vector<QuestId> ReadyQuests() const; // of all days

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;
    void OnParentUpdate() override;

private:
    void SelectDay(int day); // from 1 on
    void ScrollToReadyQuest(const std::vector<QuestData*>& quests);
    // Those of its own come first, then those that are there on each day.
    std::vector<QuestData*> QuestsOf(int day) const;
    // The last one with quests of its own: an event may go on for longer. 0 where all quests are there on each day.
    int LastDay() const;
    // The first one with a reward to claim, or else the present one.
    int DayToShow() const;
    int DayOf(QuestId quest) const;
    void ShowMainQuest() const;
    // His hero performs or wears what the main quest brings.
    void ShowRewardEmotion() const;
    void ClaimMainQuest();
    // Whether the next day has begun: the server opens its quests.
    void CheckCompetitionStates();

    std::vector<EventDayView*> _days;
    float _daysHeight = 0; // with the gap below them
    InfiniteScrollContent* _quests = nullptr;
    AutoScroll* _autoScroll = nullptr;
    float _topQuestsScrollPosition = 1, _bottomQuestsScrollPosition = 0; // 1 is the top
    CustomText* _mainQuestNameLabel = nullptr;
    RewardView* _mainRewardView = nullptr;
    CustomText* _mainRewardLabel = nullptr;
    FillBar* _mainRewardBar = nullptr;
    Engine::Button* _claimMainRewardButton = nullptr;
    AnimatedCharacterView* _rewardEmotionPreview = nullptr;

    const Game::EventData* _event = nullptr;
    std::int32_t _currentEventStartTimestamp = 0;
    int _currentEventDay = 0; // as the server counts them; a new one is shown at once
    int _selectedDay = 1;
    bool _hasDays = true;
    bool _isDayChosen = false; // by the player, who reads it until he leaves
    double _nextAsking = 0;    // game time
};

// Who has collected most, and what the first places win.
class EventLeaderbordView : public AbstractScreenView {
    REFLECTED(EventLeaderbordView)

public:
    // Of the competitions on for players or clans the last one; null without any.
    static const Schedule::Entry* GetCompetitionEntry(Meta::ParticipantType type, std::int32_t ignoredFilters);
    static const AbstractCompetitionData* GetCompetition(Meta::ParticipantType type, std::int32_t ignoredFilters);

    Meta::ParticipantType ParticipantType() const { return _participantType; }

    Engine::Action<> onFailureAction; // when there is nothing to show; the start screen comes without one

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnDataChanged() override;

private:
    void Fail() const;

    Meta::ParticipantType _participantType = Meta::ParticipantType::Player;
    Engine::Button* _infoButton = nullptr;
    CompetitionLeaderboardView* _competitionLeaderboardView = nullptr;
    Engine::SceneObject* _rightBlock = nullptr; // what there is to win
    Engine::UIText* _nameLabel = nullptr;       // the event's page has a title of its own
    TopPlaceRewardGroup* _rewardGroup = nullptr;
    CompetitionMilestoneView* _milestoneView = nullptr;

    const AbstractCompetitionData* _competitionData = nullptr;
};

class LeaderboardEventScreenView : public AbstractEventScreenView {
    REFLECTED(LeaderboardEventScreenView)

public:
    void SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) override {}
};

// What the event is about.
class EventRulesEventScreenView : public AbstractEventScreenView {
    REFLECTED(EventRulesEventScreenView)

public:
    void SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) override {}

protected:
    void OnParentEnable(const EnableSate& state) override;
};

// How much the player has yet to spend for the event's bonus; once he has, he claims it here.
class EventCurrencyBonusBar : public AbstractScreenView {
    REFLECTED(EventCurrencyBonusBar)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override { OnDataChanged(); }
    void OnDataChanged() override;

private:
    Engine::SceneObject* _content = nullptr;
    FillBar* _slider = nullptr;
    CustomText* _bonusValueLabel = nullptr;
    CustomText* _spendCurrencyLabel = nullptr;
    Engine::Button* _claimButton = nullptr;
};

} // namespace Game::UI
