#pragma once

#include "progression/EventData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/ScreenViewBases.h"

namespace Engine {
class Button;
} // namespace Engine

namespace Game {
class SchedulableAction;
}

namespace Game::UI {

class CustomCanvasGroup;
class CustomText;
class CustomToggle;
class FormattedTimer;
class UINodeWatcher;

// A page of what an event shows of itself, with a place in the menus of its own.
class AbstractEventScreenView : public CanvasGroupScreenView {
    REFLECTED(AbstractEventScreenView)

public:
    Data::UINavigationNodeId NavigationNodeId() const { return _navigationNodeId; }
    virtual void SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds) = 0;

protected:
    AbstractEventScreenView() = default;

    // The player is there now.
    void OnParentEnable(const EnableSate& state) override;

private:
    Data::UINavigationNodeId _navigationNodeId;
};

// The root of what an event shows of itself. The event names its template. A single page is always there.
class EventScreenViewRoot : public AbstractScreenView {
    REFLECTED(EventScreenViewRoot)

public:
    virtual void SetData(const Game::EventData& event, const ScheduleConfig::TimeBounds& bounds);
    const Game::EventData* EventData() const { return _eventData; }

private:
    const Game::EventData* _eventData = nullptr;
    std::vector<AbstractEventScreenView*> _views; // all below it
};

// Shows the event that is on, and leaves with it.
class EventScreen : public AbstractScreen {
    REFLECTED(EventScreen)

public:
    // It opens next with the day of that quest.
    void LeadTo(QuestId quest) { _sought = quest; }

    void BeforeEnable(EnableSate& state) override;
    void UpdateScreen() override;
    bool HasEnded() const override { return !_eventView; }
    void OnDataChanged() override;
    std::vector<CustomToggle*> PageToggles() const override;

private:
    // False when there is nothing to show.
    bool ActualizeEventData();

    Engine::Ref<EventScreenViewRoot> _eventView;
    QuestId _sought = 0;
};

// Its name and how long it goes on.
class EventScreenHeader : public AbstractScreenView {
    REFLECTED(EventScreenHeader)

protected:
    void OnParentEnable(const EnableSate& state) override { OnDataChanged(); }
    void OnParentUpdate() override;
    void OnDataChanged() override;

private:
    CustomText* _eventTitle = nullptr;
    FormattedTimer* _eventEndTimer = nullptr;
    bool _overrideEventTitleColor = false; // or it has that of the event
    Engine::Color _overrideColor = Engine::Color::White();
};

class EventTabSwitcherButton : public Engine::Component {
    REFLECTED(EventTabSwitcherButton)

public:
    void SetData(Data::UINavigationNodeId node);
    void SetSelected(bool isSelected);

    CustomToggle* Toggle() const { return _toggle; }

    Engine::Button* button = nullptr;

private:
    CustomToggle* _toggle = nullptr;
    UINodeWatcher* _nodeWatcher = nullptr;
};

// Turns the pages of an event. Between two of them the screen is dark for a moment.
class EventTabSwitcher : public AbstractScreenView {
    REFLECTED(EventTabSwitcher)

public:
    // At once.
    void SetSelectedNode(Data::UINavigationNodeId node) { SelectNode(node); }
    std::vector<Data::UINavigationNodeId> Nodes() const; // in the order of the pages
    // Of another page where something waits; null when there is none.
    Engine::Button* NextWithNews() const;

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override;

private:
    void SelectNode(Data::UINavigationNodeId node);
    void ShowTab(Data::UINavigationNodeId node);
    Engine::Routine SelectNodeFullFade(Data::UINavigationNodeId node);

    std::vector<AbstractEventScreenView*> _views;
    std::vector<EventTabSwitcherButton*> _buttons; // one for each page
    CustomCanvasGroup* _fullFadeGroup = nullptr;

    Data::UINavigationNodeId _selectedNode;
    Engine::RoutineHandle _fading;
};

// An event with pages.
class MainEventScreenView : public EventScreenViewRoot {
    REFLECTED(MainEventScreenView)

public:
    const EventTabSwitcher& Tabs() const { return *_tabSwitcher; }

protected:
    // On the page that was asked for, or else on the first one with news.
    void OnParentEnable(const EnableSate& state) override;

private:
    EventTabSwitcher* _tabSwitcher = nullptr;
    SchedulableAction* _enableScreenSchedulableAction = nullptr; // that would open the screen by itself
};

} // namespace Game::UI
