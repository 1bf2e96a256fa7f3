#include "ui/progress/EventScreen.h"

#include "config/ids/IdExtensions.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "guide/AlertManager.h"
#include "guide/NavigationGraph.h"
#include "meta/ServerTime.h"
#include "progression/schedule/SchedulableAction.h"
#include "ui/framework/AlertBadges.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/NavigationButtons.h"
#include "ui/progress/EventViews.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(AbstractEventScreenView, CanvasGroupScreenView, FIELD(_navigationNodeId))
REFLECT(EventScreenViewRoot, AbstractScreenView)
REFLECT(EventScreen, AbstractScreen)
REFLECT(EventScreenHeader, AbstractScreenView, FIELD(_eventTitle), FIELD(_eventEndTimer),
        FIELD(_overrideEventTitleColor), FIELD(_overrideColor))
REFLECT(EventTabSwitcherButton, Engine::Component, FIELD(button), FIELD(_toggle), FIELD(_nodeWatcher))
REFLECT(EventTabSwitcher, AbstractScreenView, FIELD(_views), FIELD(_buttons), FIELD(_fullFadeGroup))
REFLECT(MainEventScreenView, EventScreenViewRoot, FIELD(_tabSwitcher),
        FIELD(_enableScreenSchedulableAction, Engine::MayBeMissing))

void AbstractEventScreenView::OnParentEnable(const EnableSate& state) {
    if (IsEnabled() && _navigationNodeId.IsValidValue() &&
        NavigationGraph::CurrentState().NavigationNodeId != _navigationNodeId)
        NavigationGraph::TransitTo(_navigationNodeId, false, state.isReturn);
}

void EventScreenViewRoot::SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) {
    _eventData = &event;
    if (!event.IsValid())
        return Engine::Log::Error("Event data is null.");
    if (_views.empty())
        _views = GetSceneObject().GetComponentsInChildren<AbstractEventScreenView>(true);
    for (AbstractEventScreenView* view : _views)
        view->SetData(event, bounds);
    if (_views.size() == 1)
        _views.front()->SetActive(true);
}

bool EventScreen::ActualizeEventData() {
    const auto* event = Game::EventData::CurrentInstance();
    const auto* view = event->IsValid() ? dynamic_cast<EventScreenViewRoot*>(event->EventViewTemplate()) : nullptr;
    if (_eventView && (!view || _eventView->EventData() != event)) {
        _eventView->SetObjectActive(false);
        Engine::Destroy(&_eventView->GetSceneObject());
        _eventView = nullptr;
    }
    if (!view) {
        if (event->IsValid())
            Engine::Log::Error("Event screen view is null");
        return false;
    }
    const bool isNew = !_eventView;
    if (isNew)
        _eventView = &Utils::SceneObjectUtils::Instantiate(*view, &GetTransform());
    _eventView->SetData(*event, ScheduleConfig::Instance().GetCurrentTimeBounds<Game::EventData>());
    if (isNew && IsEnabled()) { // it came too late for the screen's own
        event->MarkAsFound();
        OnEnableEvent.Raise({});
    }
    return true;
}

void EventScreen::BeforeEnable(EnableSate& state) {
    if (ActualizeEventData())
        _eventView->EventData()->MarkAsFound();
    if (const QuestId quest = std::exchange(_sought, 0))
        state.dataId = quest;
}

void EventScreen::UpdateScreen() {
    if (!UIManager::Instance()->IsBusy() &&
        (!_eventView || _eventView->EventData() != Game::EventData::CurrentInstance()))
        ActualizeEventData();
}

void EventScreen::OnDataChanged() {
    ActualizeEventData();
}

std::vector<CustomToggle*> EventScreen::PageToggles() const {
    std::vector<CustomToggle*> toggles;
    if (_eventView)
        for (const auto* button : _eventView->GetSceneObject().GetComponentsInChildren<EventTabSwitcherButton>())
            toggles.push_back(button->Toggle());
    return toggles;
}

void EventScreenHeader::OnDataChanged() {
    const Game::EventData& event = *Game::EventData::CurrentInstance();
    _eventTitle->SetText(event.IsValid() ? Utils::StringUtils::ToUpper(TextsManager::GetText(event.EventName())) : "");
    _eventTitle->SetColor(_overrideEventTitleColor ? _overrideColor : event.GeneralColor());
}

void EventScreenHeader::OnParentUpdate() {
    _eventEndTimer->SetData(Meta::ServerTime::GetRemainingSeconds(Game::EventData::CurrentEndTimestamp()));
}

void EventTabSwitcherButton::SetData(Data::UINavigationNodeId node) {
    if (!UINavigationNodeIdExtensions::GetData(node))
        return Engine::Log::Error("Navigation node data is null. id={0}", node.Value());
    _nodeWatcher->OverrideWatchedNodeId(node);
}

void EventTabSwitcherButton::SetSelected(bool isSelected) {
    _toggle->SetIsOnWithoutNotify(isSelected);
}

void EventTabSwitcher::OnInit(IViewRoot* topParent) {
    if (_views.empty())
        return Engine::Log::Error("No views are set in inspector.");
    for (std::size_t i = 0; i < _buttons.size(); ++i) {
        const Data::UINavigationNodeId node = _views[i]->NavigationNodeId();
        _buttons[i]->SetData(node);
        _buttons[i]->button->onClick.Add(this, [this, node] {
            if (node != _selectedNode && !_fading.IsRunning())
                _fading = StartRoutine(SelectNodeFullFade(node));
        });
    }
    _selectedNode = _views.front()->NavigationNodeId();
    // Whoever is led home from a board that is over finds another page the next time.
    for (const AbstractEventScreenView* view : _views)
        if (auto* board = view->GetSceneObject().GetComponentInChildren<EventLeaderbordView>(true))
            board->onFailureAction = [this] {
                _selectedNode = _views.front()->NavigationNodeId();
                UIManager::Instance()->ActivateHomeScreen();
            };
}

std::vector<Data::UINavigationNodeId> EventTabSwitcher::Nodes() const {
    std::vector<Data::UINavigationNodeId> nodes;
    for (const AbstractEventScreenView* view : _views)
        nodes.push_back(view->NavigationNodeId());
    return nodes;
}

Engine::Button* EventTabSwitcher::NextWithNews() const {
    for (std::size_t i = 0; i < _views.size(); ++i)
        if (const auto node = _views[i]->NavigationNodeId(); node != _selectedNode && NavigationGraph::IsPainted(node))
            return _buttons[i]->button;
    return nullptr;
}

void EventTabSwitcher::OnParentEnable(const EnableSate& state) {
    SelectNode(_selectedNode);
}

void EventTabSwitcher::OnParentDisable() {
    _fading.Stop();
    _fullFadeGroup->Hide(Fade::None);
}

void EventTabSwitcher::SelectNode(Data::UINavigationNodeId node) {
    if (node != _selectedNode)
        UIEventObserver::LogTabVisitsToAnalytics(node, _selectedNode);
    _selectedNode = node;
    for (AbstractEventScreenView* view : _views)
        view->SetActive(view->NavigationNodeId() == node);
    ShowTab(node);
}

void EventTabSwitcher::ShowTab(Data::UINavigationNodeId node) {
    for (std::size_t i = 0; i < _views.size(); ++i)
        _buttons[i]->SetSelected(_views[i]->NavigationNodeId() == node);
}

Engine::Routine EventTabSwitcher::SelectNodeFullFade(Data::UINavigationNodeId node) {
    ShowTab(node);
    _fullFadeGroup->Show();
    co_await Engine::UnscaledSeconds(_fullFadeGroup->FadeTime());
    SelectNode(node);
    _fullFadeGroup->Hide();
    // A button that is on a page itself has gone with it. And where a reward waits, he goes on with that.
    const auto hasButtons = [this](const AbstractEventScreenView* page) {
        return _buttons.front()->GetTransform().IsChildOf(page->GetTransform());
    };
    if (Engine::EventSystem* events = Engine::EventSystem::Current();
        events && (NavigationGraph::IsPainted(node) || std::ranges::any_of(_views, hasButtons)))
        events->BeginAnew();
}

void MainEventScreenView::OnParentEnable(const EnableSate& state) {
    if (state.isReturn)
        return;
    if (_enableScreenSchedulableAction)
        _enableScreenSchedulableAction->MarkAsExecuted();
    const auto isWanted = [&](Data::UINavigationNodeId node) {
        return state.childNodeIdValue > 0 ? node.Value() == state.childNodeIdValue
                                          : std::ranges::any_of(AlertManager::Sections(), [node](const auto* section) {
                                                return section->HasAlert(node);
                                            });
    };
    const std::vector<Data::UINavigationNodeId> nodes = _tabSwitcher->Nodes();
    if (const auto wanted = std::ranges::find_if(nodes, isWanted); wanted != nodes.end())
        _tabSwitcher->SetSelectedNode(*wanted);
}

} // namespace Game::UI
