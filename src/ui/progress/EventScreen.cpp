#include "ui/progress/EventScreen.h"

#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/ui/Selectable.h"
#include "meta/ServerTime.h"
#include "ui/framework/AlertBadges.h"
#include "ui/framework/AlertManager.h"
#include "ui/framework/NavigationGraph.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <algorithm>

namespace Game::UI {

REFLECT(AbstractEventScreenView, CanvasGroupScreenView, FIELD(_navigationNodeId))
REFLECT(EventScreenViewRoot, AbstractScreenView)
REFLECT(EventScreen, AbstractScreen)
REFLECT(EventScreenHeader, AbstractScreenView, FIELD(_eventTitle), FIELD(_eventEndTimer))
REFLECT(EventTabSwitcherButton, Engine::Component, FIELD(button), FIELD(_toggle), FIELD(_nodeWatcher))
REFLECT(MainEventScreenView, EventScreenViewRoot, FIELD(_buttons))

void AbstractEventScreenView::OnParentEnable(const EnableSate& state) {
    CanvasGroupScreenView::OnParentEnable(state);
    if (IsEnabled() && _navigationNodeId.IsValidValue() &&
        NavigationGraph::CurrentState().NavigationNodeId != _navigationNodeId)
        NavigationGraph::TransitTo(_navigationNodeId, false, state.isReturn);
}

const std::vector<AbstractEventScreenView*>& EventScreenViewRoot::Views() {
    if (_views.empty())
        _views = GetSceneObject().GetComponentsInChildren<AbstractEventScreenView>(true);
    return _views;
}

void EventScreenViewRoot::SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) {
    _eventData = &event;
    for (AbstractEventScreenView* view : Views())
        view->SetData(event, bounds);
}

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

void EventScreenHeader::OnDataChanged() {
    const Game::EventData& event = *Game::EventData::CurrentInstance();
    _eventTitle->SetText(event.IsValid() ? Utils::StringUtils::ToUpper(TextsManager::GetText(event.EventName())) : "");
    _eventTitle->SetColor(event.GeneralColor());
}

void EventScreenHeader::OnParentUpdate() {
    _eventEndTimer->SetData(Meta::ServerTime::GetRemainingSeconds(Game::EventData::CurrentEndTimestamp()));
}

void EventTabSwitcherButton::SetData(Data::UINavigationNodeId node) {
    _nodeWatcher->OverrideWatchedNodeId(node);
}

void EventTabSwitcherButton::SetSelected(bool isSelected) {
    _toggle->SetActive(isSelected, false, false);
}

void MainEventScreenView::OnInit(IViewRoot* topParent) {
    EventScreenViewRoot::OnInit(topParent);
    for (std::size_t i = 0; i < _buttons.size() && i < Views().size(); ++i) {
        const Data::UINavigationNodeId node = Views()[i]->NavigationNodeId();
        _buttons[i]->SetData(node);
        _buttons[i]->button->onClick.Add(this, [this, node] { SelectNode(node); });
    }
}

void MainEventScreenView::SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) {
    EventScreenViewRoot::SetData(event, bounds);
    if (!_selectedNode.IsValidValue() && !Views().empty())
        SelectNode(Views().front()->NavigationNodeId());
}

void MainEventScreenView::OnParentEnable(const EnableSate& state) {
    EventScreenViewRoot::OnParentEnable(state);
    if (state.isReturn)
        return;
    const auto isWanted = [&](Data::UINavigationNodeId node) {
        return state.childNodeIdValue > 0 ? node.Value() == state.childNodeIdValue
                                          : std::ranges::any_of(AlertManager::Sections(), [node](const auto* section) {
                                                return section->HasAlert(node);
                                            });
    };
    for (const AbstractEventScreenView* view : Views())
        if (isWanted(view->NavigationNodeId()))
            return SelectNode(view->NavigationNodeId());
}

void MainEventScreenView::SelectNode(Data::UINavigationNodeId node) {
    _selectedNode = node;
    for (std::size_t i = 0; i < Views().size(); ++i) {
        const bool isSelected = Views()[i]->NavigationNodeId() == node;
        Views()[i]->SetActive(isSelected);
        if (i < _buttons.size())
            _buttons[i]->SetSelected(isSelected);
    }
}

} // namespace Game::UI
