#include "ui/progress/EventScreen.h"

#include "account/Account.h"
#include "core/text/TextsManager.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/base/Format.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "meta/ServerTime.h"
#include "progression/quests/QuestsPoolData.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <algorithm>

namespace Game::UI {

REFLECT(EventScreenViewRoot, AbstractScreenView)
REFLECT(EventScreen, AbstractScreen)
REFLECT(EventDayView, Engine::Component, FIELD(button), FIELD(_dayLabel), FIELD(_completionLabel), FIELD(_lock),
        FIELD(_selected), FIELD(_alert), FIELD(_background), FIELD(_activeBgColor), FIELD(_inactiveBgColor))
REFLECT(MainEventScreenView, EventScreenViewRoot, FIELD(_eventTitle), FIELD(_eventEndTimer), FIELD(_days),
        FIELD(_quests))

bool EventScreen::ActualizeEventData() {
    const auto* event = Game::EventData::CurrentInstance();
    const auto* view = event->IsValid() ? dynamic_cast<EventScreenViewRoot*>(event->EventViewTemplate()) : nullptr;
    if (_eventView && (!view || _eventView->EventData() != event)) {
        Engine::Destroy(&_eventView->GetSceneObject());
        _eventView = nullptr;
    }
    if (!view) {
        if (event->IsValid())
            Engine::Log::Error("Event screen view is null");
        if (Initialized() && IsEnabled())
            UIManager::Instance()->ActivateStartScreen();
        return false;
    }
    if (!_eventView)
        _eventView = &Utils::SceneObjectUtils::Instantiate(*view, &GetTransform());
    _eventView->SetData(*event, ScheduleConfig::Instance()->GetCurrentTimeBounds<Game::EventData>());
    return true;
}

void EventScreen::Enable(const EnableSate& state) {
    ActualizeEventData();
    AbstractScreen::Enable(state);
}

void EventScreen::UpdateScreen() {
    AbstractScreen::UpdateScreen();
    if (!UIManager::Instance()->IsBusy() &&
        (!_eventView || _eventView->EventData() != Game::EventData::CurrentInstance()))
        ActualizeEventData();
}

void EventScreen::OnDataChanged() {
    if (IsEnabled() && ActualizeEventData())
        AbstractScreen::OnDataChanged();
}

void EventDayView::SetData(int day, int currentDay, const QuestsPoolData* pool) {
    const Account& account = Account::Instance();
    const bool isActive = currentDay >= day && pool;
    _dayLabel->SetText(TextsManager::GetTextFormat("event_day", day));
    _lock->SetActive(!isActive);
    _completionLabel->GetSceneObject().SetActive(isActive);
    _background->SetColor(isActive ? _activeBgColor : _inactiveBgColor);
    _alert->SetActive(isActive && std::ranges::any_of(pool->Quests(), [&](const QuestData& quest) {
                          return account.IsReadyQuest(quest.id);
                      }));
    if (isActive)
        _completionLabel->SetText(Engine::Format(
            "{0}/{1}",
            std::ranges::count_if(pool->Quests(),
                                  [&](const QuestData& quest) { return account.IsQuestCompleted(quest.id); }),
            pool->Quests().size()));
}

void EventDayView::SetSelected(bool isSelected) {
    _selected->SetActive(isSelected);
}

void MainEventScreenView::OnInit(IViewRoot* topParent) {
    EventScreenViewRoot::OnInit(topParent);
    for (std::size_t i = 0; i < _days.size(); ++i)
        _days[i]->button->onClick.Add(this, [this, i] { SelectDay(static_cast<int>(i) + 1); });
}

QuestsPoolData* MainEventScreenView::PoolOf(int day) const {
    for (const QuestPoolDataContainer& container : EventData()->QuestPoolContainers())
        if (container.DayOfAcces() == day)
            return QuestsPoolsDataCollection::Instance()->GetItem(container.QuestsPoolId());
    return nullptr;
}

int MainEventScreenView::FirstDayWithReward() const {
    for (int day = 1; day <= std::ssize(_days); ++day)
        if (const QuestsPoolData* pool = PoolOf(day))
            for (const QuestData& quest : pool->Quests())
                if (Account::Instance().IsReadyQuest(quest.id))
                    return day;
    return _selectedDay;
}

void MainEventScreenView::SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) {
    EventScreenViewRoot::SetData(event, bounds);
    _endTimestamp = bounds.endTimestamp;
    _eventTitle->SetText(TextsManager::GetText(event.EventName()));
    _eventTitle->SetColor(event.GeneralColor());
    const int today = Account::Instance().GetEvent(event.EventId()).day;
    for (int day = 1; day <= std::ssize(_days); ++day)
        _days[static_cast<std::size_t>(day - 1)]->SetData(day, today, PoolOf(day));
    SelectDay(_selectedDay);
}

void MainEventScreenView::OnParentEnable(const EnableSate& state) {
    EventScreenViewRoot::OnParentEnable(state);
    if (!state.isReturn)
        SelectDay(FirstDayWithReward());
}

void MainEventScreenView::OnParentUpdate() {
    _eventEndTimer->SetData(Meta::ServerTime::GetRemainingSeconds(_endTimestamp));
    _quests->UpdateContent();
}

void MainEventScreenView::SelectDay(int day) {
    _selectedDay = day;
    for (int i = 1; i <= std::ssize(_days); ++i)
        _days[static_cast<std::size_t>(i - 1)]->SetSelected(i == day);
    std::vector<QuestData*> quests;
    if (QuestsPoolData* pool = PoolOf(day))
        for (QuestData& quest : pool->Quests())
            quests.push_back(&quest);
    _quests->SetData(quests);
    _quests->FullUpdate(0, true, false);
}

} // namespace Game::UI
