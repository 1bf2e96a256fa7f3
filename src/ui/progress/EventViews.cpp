#include "ui/progress/EventViews.h"

#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/look/CompetitionUISettings.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "progression/competitions/Competitions.h"
#include "progression/quests/QuestsPoolData.h"
#include "shop/ItemsList.h"
#include "shop/RewardOperation.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/AnimatedCharacterView.h"
#include "ui/progress/CompetitionScreen.h"
#include "ui/progress/EventRewards.h"
#include "ui/progress/Leaderboard.h"
#include "ui/progress/QuestCard.h"
#include "ui/progress/RatingTablesScreen.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/Paginator.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

REFLECT(EventDayView, Engine::Component, FIELD(button), FIELD(_dayNumberLabel), FIELD(_questCompletionLabel),
        FIELD(_isLockedGroup), FIELD(_isSelectedGroup), FIELD(_timerView), FIELD(_alert), FIELD(_background),
        FIELD(_activeBgColor), FIELD(_inactiveBgColor))
REFLECT(EventQuestsEventScreenView, AbstractEventScreenView, FIELD(_days), FIELD(_daysHeight), FIELD(_quests),
        FIELD(_autoScroll), FIELD(_topQuestsScrollPosition), FIELD(_bottomQuestsScrollPosition),
        FIELD(_mainQuestNameLabel), FIELD(_mainRewardView), FIELD(_mainRewardLabel), FIELD(_mainRewardBar),
        FIELD(_claimMainRewardButton), FIELD(_rewardEmotionPreview))
REFLECT(EventLeaderbordView, AbstractScreenView, FIELD(_participantType), FIELD(_infoButton),
        FIELD(_competitionLeaderboardView), FIELD(_rightBlock), FIELD(_nameLabel), FIELD(_rewardGroup),
        FIELD(_milestoneView))
REFLECT(LeaderboardEventScreenView, AbstractEventScreenView)
REFLECT(EventRulesEventScreenView, AbstractEventScreenView)
REFLECT(EventCurrencyBonusBar, AbstractScreenView, FIELD(_content), FIELD(_slider), FIELD(_bonusValueLabel),
        FIELD(_spendCurrencyLabel), FIELD(_claimButton))

namespace {

constexpr double askingPause = 10; // seconds between two questions for the next day

// Whatever their dates, and whatever the player's rating.
constexpr std::int32_t anyDateAndRating = Schedule::EntryFilter::DateRange | Schedule::EntryFilter::MinRating;

bool HasReadyQuest(const std::vector<QuestData*>& quests) {
    return std::ranges::any_of(quests,
                               [](const QuestData* quest) { return Account::Instance().IsReadyQuest(quest->id); });
}

const Data::ContentCheck mainQuestCheck(+[](const Game::EventData& event, std::string& message) {
    const AbstractScreenView* page = event.EventViewTemplate();
    message = "its page shows the prize of a quest for the whole event: it needs a pool of quests without a day";
    return !page || event.MainQuest() ||
           !page->GetSceneObject().GetComponentInChildren<EventQuestsEventScreenView>(true);
});

} // namespace

void EventRulesEventScreenView::OnParentEnable(const EnableSate& state) {
    AbstractEventScreenView::OnParentEnable(state);
    if (IsEnabled())
        if (auto event = Utils::AnalyticsEvent::CreatePerSessionEvent("GoToInstagramButtonShow"))
            event->Send();
}

void EventDayView::SetData(int day, int currentDay, const std::vector<QuestData*>& quests) {
    const Account& account = Account::Instance();
    const bool isActive = currentDay >= day && !quests.empty();
    _dayNumberLabel->SetText(TextsManager::GetTextFormat("event_day", day));
    const bool isNext = day == currentDay + 1;
    _timerView->SetObjectActive(isNext);
    _isLockedGroup->SetActive(!isActive && !isNext);
    _questCompletionLabel->SetObjectActive(isActive);
    _background->SetColor(isActive ? _activeBgColor : _inactiveBgColor);
    _alert->SetActive(isActive && HasReadyQuest(quests));
    if (isActive)
        _questCompletionLabel->SetText(Engine::Format(
            "{0}/{1}",
            std::ranges::count_if(quests, [&](const QuestData* quest) { return account.IsQuestCompleted(quest->id); }),
            quests.size()));
}

void EventDayView::SetSelected(bool isSelected) {
    _isSelectedGroup->SetActive(isSelected);
}

void EventDayView::UpdateTimer(int secondsLeft) {
    _timerView->SetObjectActive(secondsLeft > 0);
    _isLockedGroup->SetActive(secondsLeft == 0); // until the server tells that it has begun
    _timerView->SetData(secondsLeft);
}

void EventQuestsEventScreenView::OnInit(IViewRoot* topParent) {
    for (std::size_t i = 0; i < _days.size(); ++i)
        _days[i]->button->onClick.Add(this, [this, i] {
            _isDayChosen = true;
            SelectDay(static_cast<int>(i) + 1);
            Engine::EventSystem::LeadOn({Engine::Selectable::FindNearest(_quests->GetTransform(), {})}); // to a reward
        });
    _claimMainRewardButton->onClick.Add(this, &EventQuestsEventScreenView::ClaimMainQuest);
}

std::vector<QuestData*> EventQuestsEventScreenView::QuestsOf(int day) const {
    std::vector<QuestData*> quests;
    for (const int wanted : {day, 0})
        for (const Data::QuestsPoolId id : _event->QuestsPoolIds())
            if (QuestsPoolData* pool = QuestsPoolIdExtensions::GetData(id);
                pool && _event->DayOfQuestsPool(id) == wanted)
                for (QuestData& quest : pool->Quests())
                    if (&quest != _event->MainQuest())
                        quests.push_back(&quest);
    return quests;
}

std::vector<QuestId> EventQuestsEventScreenView::ReadyQuests() const {
    std::vector<QuestId> ready;
    for (int day = 1; day <= std::ssize(_days); ++day) // a clock that was ahead may have brought those of a later one
        for (const QuestData* quest : QuestsOf(day))
            if (Account::Instance().IsReadyQuest(quest->id) && std::ranges::count(ready, quest->id) == 0)
                ready.push_back(quest->id);
    return ready;
}

int EventQuestsEventScreenView::LastDay() const {
    int day = 0;
    for (const Data::QuestsPoolId id : _event->QuestsPoolIds())
        day = std::max(day, _event->DayOfQuestsPool(id));
    return std::min(day, static_cast<int>(_days.size()));
}

int EventQuestsEventScreenView::DayToShow() const {
    for (int day = 1; day <= std::ssize(_days); ++day)
        if (day <= _currentEventDay && HasReadyQuest(QuestsOf(day)))
            return day;
    return _selectedDay;
}

int EventQuestsEventScreenView::DayOf(QuestId quest) const {
    const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(quest);
    const int day = pool ? _event->DayOfQuestsPool(pool->QuestsPoolId()) : 0;
    return day > 0 ? std::min(day, static_cast<int>(_days.size())) : _selectedDay;
}

void EventQuestsEventScreenView::SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) {
    _event = &event;
    if (std::exchange(_currentEventStartTimestamp, bounds.startTimestamp) != bounds.startTimestamp)
        _isDayChosen = false;
    const int day = Account::Instance().GetEvent(event.EventId()).day, last = LastDay();
    if (std::exchange(_currentEventDay, day) != day && !_isDayChosen) {
        _selectedDay = std::clamp(day, 1, std::max(last, 1));
        _selectedDay = DayToShow(); // whoever is about to claim isn't led away
    }
    for (int day = 1; day <= std::ssize(_days); ++day) {
        _days[day - 1]->SetData(day, _currentEventDay, QuestsOf(day));
        _days[day - 1]->SetObjectActive(
            day <= last && bounds.startTimestamp + (day - 1) * Meta::ServerTime::SecondsOfDay < bounds.endTimestamp);
    }
    if (std::exchange(_hasDays, last > 0) != (last > 0)) {
        // The quests begin where the days would stand.
        auto& list = *_autoScroll->GetComponent<Engine::RectTransform>();
        const Engine::Vector2 change{0, _hasDays ? -_daysHeight : _daysHeight};
        list.SetAnchoredPosition(list.AnchoredPosition() + change);
        list.SetSizeDelta(list.SizeDelta() + change);
    }
    SelectDay(std::clamp(_selectedDay, 1, std::max(last, 1)));
    ShowMainQuest();
    ShowRewardEmotion();
}

void EventQuestsEventScreenView::OnParentEnable(const EnableSate& state) {
    AbstractEventScreenView::OnParentEnable(state);
    if (!IsEnabled())
        return;
    CheckCompetitionStates();
    if (_event && !state.isReturn)
        SelectDay(state.dataId > 0 ? DayOf(state.dataId) : DayToShow());
}

Engine::Selectable* EventQuestsEventScreenView::OpenTab() const {
    return _days[_selectedDay - 1]->button;
}

Engine::Selectable* EventQuestsEventScreenView::NextToEmpty() const {
    if (!IsEnabled()) // the player has turned to another page
        return nullptr;
    const int day = DayToShow();
    if (day != _selectedDay)
        return _days[day - 1]->button;
    if (_claimMainRewardButton->IsActiveAndEnabled())
        return _claimMainRewardButton;
    const auto* event = GetSceneObject().GetComponentInParent<MainEventScreenView>();
    Engine::Button* next = event ? event->Tabs().NextWithNews() : nullptr;
    return next ? next : _days[day - 1]->button;
}

void EventQuestsEventScreenView::OnParentDisable() {
    _isDayChosen = false;
}

void EventQuestsEventScreenView::OnParentUpdate() {
    _quests->UpdateContent();
    if (_currentEventDay >= std::ssize(_days))
        return;
    const std::int32_t left = Meta::ServerTime::GetRemainingSeconds(_currentEventStartTimestamp +
                                                                    _currentEventDay * Meta::ServerTime::SecondsOfDay);
    _days[_currentEventDay]->UpdateTimer(left);
    if (left == 0)
        CheckCompetitionStates();
}

void EventQuestsEventScreenView::CheckCompetitionStates() {
    const double now = Engine::Time::Now();
    if (now < _nextAsking || !Meta::ServerConnection::HasInstance() || !Meta::ServerConnection::Instance()->IsAuthed())
        return;
    _nextAsking = now + askingPause;
    Competition::CompetitionsHelper::Instance().CheckCompetitionStatus();
}

void EventQuestsEventScreenView::SelectDay(int day) {
    _selectedDay = day;
    for (int i = 1; i <= std::ssize(_days); ++i)
        _days[i - 1]->SetSelected(i == day);
    const std::vector<QuestData*> quests = QuestsOf(day);
    _quests->SetData(quests);
    _quests->FullUpdate(0, true, false);
    if (day <= _currentEventDay)
        ScrollToReadyQuest(quests);
}

// To the half of the list that has the last one.
void EventQuestsEventScreenView::ScrollToReadyQuest(const std::vector<QuestData*>& quests) {
    for (std::size_t i = quests.size(); i-- > 0;)
        if (Account::Instance().IsReadyQuest(quests[i]->id))
            return _autoScroll->ForceScrollTo(i < quests.size() / 2 ? _topQuestsScrollPosition
                                                                    : _bottomQuestsScrollPosition);
}

void EventQuestsEventScreenView::ShowMainQuest() const {
    const QuestData* quest = _event->MainQuest();
    if (!quest)
        return Engine::Log::Error("Main quest is null. Event: {0}", _event->EventId().Value());
    _mainQuestNameLabel->SetText(Utils::StringUtils::ToUpper(TextsManager::GetText(quest->name)));
    const Account& account = Account::Instance();
    const bool isClaimed = account.IsQuestCompleted(quest->id);
    const bool isReady = !isClaimed && account.IsReadyQuest(quest->id);
    const int progress = isClaimed ? quest->GoalCounter() : account.GetQuestProgress(quest->id);
    _mainRewardView->SetData(quest->ListId(), quest->TemplateId(), KitOpeningOf({quest->id}));
    _claimMainRewardButton->SetObjectActive(isReady);
    _mainRewardBar->SetObjectActive(!isReady);
    _mainRewardBar->SetValue(static_cast<float>(progress), static_cast<float>(quest->GoalCounter()));
    _mainRewardLabel->SetObjectActive(!isReady);
    _mainRewardLabel->SetText(
        isClaimed ? TextsManager::GetText("str_unique_reward_claimed_desc")
                  : TextsManager::GetTextFormat("ny22_main_quest_desc",
                                                Engine::Format("{0}/{1}", progress, quest->GoalCounter())));
}

void EventQuestsEventScreenView::ShowRewardEmotion() const {
    const Account& account = Account::Instance();
    const Data::HeroId hero = account.GetPresetHero(account.ActivePreset());
    Data::HeroSkinId skin = account.GetSelectedHeroSkin(hero);
    Data::HatId hat = account.GetSelectedHeroHat(hero);
    Data::HeroEmotionId emotion;
    const QuestData* quest = _event->MainQuest();
    if (const ItemsList* prize = quest ? KitItemsListIdExtensions::GetData(quest->ListId()) : nullptr) {
        int first = 0, firstHat = 0, firstSkin = 0;
        emotion = prize->GetNextHeroEmotionId(first);
        if (const Data::HatId won = prize->GetNextHatId(firstHat); won.IsValidValue())
            hat = won;
        if (const Data::HeroSkinId won = prize->GetNextHeroSkinId(firstSkin); won.IsValidValue()) {
            skin = won;
            hat = {}; // he shows the outfit as it comes
        }
    }
    _rewardEmotionPreview->SetData(skin, emotion, hat, ERenderSceneType::Dynamic_TauntReward);
}

void EventQuestsEventScreenView::ClaimMainQuest() {
    if (const QuestData* quest = _event->MainQuest())
        ClaimQuests({quest->id});
}

const Schedule::Entry* EventLeaderbordView::GetCompetitionEntry(Meta::ParticipantType type,
                                                                std::int32_t ignoredFilters) {
    const Schedule::Entry* last = nullptr;
    const auto look = [&](const auto& entries) {
        for (const Schedule::Entry* entry : entries)
            if (const auto* data = dynamic_cast<const AbstractCompetitionData*>(entry->Schedulable());
                data && data->participantType == type && data->CompetitionDataId().GetSource()) // not taken away
                last = entry;
    };
    const ScheduleConfig& schedule = ScheduleConfig::Instance();
    if (type == Meta::ParticipantType::Clan)
        look(schedule.GetCurrentEntries<ClanLeaderboardCompetitionData>(ignoredFilters));
    else
        look(schedule.GetCurrentEntries<LeaderboardCompetitionData>(ignoredFilters));
    return last;
}

const AbstractCompetitionData* EventLeaderbordView::GetCompetition(Meta::ParticipantType type,
                                                                   std::int32_t ignoredFilters) {
    const Schedule::Entry* entry = GetCompetitionEntry(type, ignoredFilters);
    return entry ? dynamic_cast<const AbstractCompetitionData*>(entry->Schedulable()) : nullptr;
}

void EventLeaderbordView::OnInit(IViewRoot* topParent) {
    _infoButton->onClick.Add(this, [this] {
        if (_competitionData)
            Popups().ShowDialogMessage(_competitionData->Look().TipsPopupString());
    });
    // Its next run begins with an empty table. Whoever comes back to the window after that is only being connected.
    Competition::CompetitionsHelper::Instance().OnTimerEnd.Add(this, [this](Competition::CompetitionInfo& ended) {
        if (ParentIsEnabled() && ended.CompetitionData() == _competitionData)
            _competitionLeaderboardView->AwaitConnection([this] { OnParentEnable({}); });
    });
}

void EventLeaderbordView::OnParentEnable(const EnableSate& state) {
    if (!IsEnabled())
        return;
    _competitionData = GetCompetition(_participantType, anyDateAndRating);
    if (!_competitionData)
        return Fail();
    _rightBlock->SetActive(!_competitionData->rewards.IsEmpty());
    OnDataChanged();
    _competitionLeaderboardView->Actualize(_competitionData->CompetitionDataId(),
                                           Meta::GetCompetitionLeaderboardRequest::LeaderboardType::Default, {},
                                           [self = Engine::Ref(this)] {
                                               if (self && self->ParentIsEnabled()) // it goes with its event
                                                   self->Fail();
                                           });
}

void EventLeaderbordView::OnDataChanged() {
    if (!_competitionData)
        return;
    _nameLabel->SetText(_competitionData->Look().NameString());
    _milestoneView->SetData(_competitionData->CompetitionDataId());
    _rewardGroup->SetData(_competitionData->rewards.topPlaceRewards); // he may have got one of them elsewhere
}

void EventLeaderbordView::Fail() const {
    if (onFailureAction)
        onFailureAction();
    else
        UIManager::Instance()->ActivateHomeScreen();
}

void EventCurrencyBonusBar::OnInit(IViewRoot* topParent) {
    _claimButton->onClick.Add(this, &ClaimCurrencyBonus);
}

void EventCurrencyBonusBar::OnDataChanged() {
    const Game::EventData& event = *Game::EventData::CurrentInstance();
    const bool isShown = event.IsValid() && event.PurchaseBonusValue() > 0;
    _content->SetActive(isShown);
    if (!isShown)
        return;
    const auto& progress = Account::Instance().GetEvent(event.EventId());
    const std::int64_t due = progress.CurrencyBonusesToClaim();
    const bool isReady = due > 0;
    const float share = progress.PercentToNextCurrencyBonus();
    const auto left = [share](int threshold) { // whoever spends that has the bonus
        constexpr float inexact = 0.001f;
        return static_cast<std::int64_t>(std::ceil((1 - share) * static_cast<float>(threshold) - inexact));
    };
    _slider->SetValue(share, 1);
    _claimButton->SetObjectActive(isReady);
    _bonusValueLabel->SetText(Engine::Format(due > 1 ? "{1} × +{0}" : "+{0}",
                                             UIConfig::FormatEventCurrency(event.PurchaseBonusValue()), due));
    _spendCurrencyLabel->SetText(TextsManager::GetTextFormat(
        "str_ny2021_bonus_bar", UIConfig::FormatHardCurrency(left(event.HardCurrencyPurchaseBonusThreshold())),
        UIConfig::FormatSoftCurrency(left(event.SoftCurrencyPurchaseBonusThreshold()))));
}

} // namespace Game::UI
