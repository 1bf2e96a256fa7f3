/*
 * Takes a screen and its tabs through their life: set up once, then shown, updated and hidden,
 * with changes of data, alerts and clan going to the tabs before the screen's own hook. SetUp has
 * to come first, as it finds the canvas and the data; HandleMandatoryInit then connects the
 * toggles. Whether the screen is shown is read from the canvas, not from a flag. HandleEnable and
 * OnToggle both set _currentTabIndex and bring toggles and tabs in line with it.
 */
#include "ui/framework/AbstractScreen.h"

#include "engine/base/Log.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "guide/NavigationGraph.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/framework/ListScreenTab.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

#include <algorithm>

namespace Game::UI {

REFLECT(AbstractScreen, RootUIElement, FIELD(_navigationNodeId, Engine::NoContent),
        FIELD(_canvas, Engine::MayBeMissing), FIELD(_tabs), FIELD(_asynchronousImages))

int AbstractScreen::FindTab(const Engine::Type& type) const {
    // Types are compared by address, so a tab of a derived class isn't found by its base.
    const auto found =
        std::ranges::find_if(_tabs, [&](const AbstractScreenTab* tab) { return &tab->GetType() == &type; });
    return found == _tabs.end() ? -1 : static_cast<int>(found - _tabs.begin());
}

Engine::Object* AbstractScreen::TabObject(int index) const {
    // Takes an index from FindTab and doesn't check it. It returns the engine's base type because
    // the header knows the tab class only by name.
    return _tabs[static_cast<std::size_t>(index)];
}

void AbstractScreen::TurnPage(int step) {
    std::vector<CustomToggle*> toggles = PageToggles();
    // Null and hidden toggles go first, so that a step counts only pages the player can see.
    std::erase_if(toggles, [](CustomToggle* toggle) { return !toggle || !toggle->IsActiveAndEnabled(); });
    const auto open = std::ranges::find_if(toggles, &CustomToggle::IsOn);
    const auto next = open - toggles.begin() + step;
    // There is no wrap: from the last of three, 2 + 1 = 3 is refused. The test for an open toggle
    // is needed too, since with none open a step of -1 from the end would pass as the last page.
    if (open == toggles.end() || next < 0 || next >= std::ssize(toggles))
        return;
    toggles[next]->GetButton()->OnSubmit();
}

std::vector<Engine::Selectable*> AbstractScreen::PageButtons() const {
    std::vector<Engine::Selectable*> buttons;
    for (CustomToggle* toggle : PageToggles())
        if (toggle && toggle->IsActiveAndEnabled())
            buttons.push_back(toggle->GetButton());
    return buttons;
}

Engine::Selectable* AbstractScreen::OpenTab() const {
    for (CustomToggle* toggle : PageToggles())
        if (toggle && toggle->IsActiveAndEnabled() && toggle->IsOn())
            return toggle->GetButton();
    return nullptr;
}

std::vector<CustomToggle*> AbstractScreen::PageToggles() const {
    std::vector<CustomToggle*> toggles;
    for (const AbstractScreenTab* tab : _tabs)
        toggles.push_back(tab->Toggle());
    return toggles;
}

bool AbstractScreen::IsEnabled() const {
    return _canvas && _canvas->IsEnabled();
}

bool AbstractScreen::IsBusy() const {
    return IsEnabled() && std::ranges::any_of(_tabs, [](const AbstractScreenTab* tab) { return tab->IsBusy(); });
}

bool AbstractScreen::IsWanted(bool (AbstractNodeUIData::*element)() const) const {
    // Before the first showing the index is -1, which as an unsigned number lies beyond the tabs.
    // The screen's data alone then decides.
    const auto open = static_cast<std::size_t>(_currentTabIndex);
    return (Data().*element)() && (open >= _tabs.size() || (_tabs[open]->Data().*element)());
}

void AbstractScreen::SetShown(bool isShown) {
    _canvas->SetEnabled(isShown);
    if (_raycaster)
        _raycaster->SetEnabled(isShown);
}

void AbstractScreen::SetUp(Data::UINavigationNodeId place) {
    _navigationNodeId = place;
    // Stands in when the place has no data, so that Data() has something to refer to after SetUp
    // either way.
    static const ScreenData plain;
    const auto* data = NavigationNode::GetUIData<ScreenData>(GetTransitionNodeId());
    if (!data)
        Engine::Log::Error("{0} stands at a place without data: {1}", GetSceneObject().name, GetTransitionNodeId());
    _data = data ? data : &plain;
    if (!_canvas)
        _canvas = GetComponent<Engine::Canvas>();
    _raycaster = _canvas->GetComponent<Engine::GraphicRaycaster>();
    SetShown(false);
    for (AbstractScreenTab* tab : _tabs)
        tab->SetUp(*this);
    Init();
    PostInit();
}

void AbstractScreen::HandleMandatoryInit() {
    for (AbstractScreenTab* tab : _tabs)
        tab->MandatoryInit();
    for (std::size_t i = 0; i < _tabs.size(); ++i) {
        CustomToggle* toggle = _tabs[i]->Toggle();
        if (!toggle)
            continue;
        // Each listener keeps its own i. It also hears of toggles that go off, which OnToggle
        // ignores.
        toggle->onValueChanged.Add(this, [this, i](bool value) { OnToggle(static_cast<int>(i), value, -1, false); });
        if (toggle->IsOn() && IsEnabled())
            _tabs[i]->HandleEnable({.dataId = -1, .activeDataId = -1});
        else
            _tabs[i]->HandleDisable();
    }
    // Until now HandleDataChanged and HandleAlertsChanged stopped at the tabs, without reaching
    // the screen's hooks.
    _initialized = true;
    MandatoryInit();
}

void AbstractScreen::HandlePreload(int tabIndex, int dataId) {
    for (AbstractScreenTab* tab : _tabs)
        tab->OnScreenPreload();
    Preload(tabIndex, dataId);
}

void AbstractScreen::HandleEnable(const EnableSate& asked) {
    // A copy, because BeforeEnable may choose another tab or entry.
    EnableSate state = asked;
    BeforeEnable(state);
    SetShown(true);
    for (AsynchronousImage* image : _asynchronousImages)
        image->Load();
    // The cast turns a negative index into a huge one, so -1 ends up at tab 0 like an index that
    // is too high.
    if (!_tabs.empty() && static_cast<std::size_t>(state.tabIndex) >= _tabs.size()) {
        Engine::Log::Error("Tryed to call undefined tab");
        state.tabIndex = 0;
    }
    _currentTabIndex = state.tabIndex;
    for (std::size_t i = 0; i < _tabs.size(); ++i) {
        AbstractScreenTab& tab = *_tabs[i];
        const bool isOpen = static_cast<int>(i) == state.tabIndex;
        if (CustomToggle* toggle = tab.Toggle()) {
            // Read before the toggle is set, for afterwards it would be on anyway. As the listener
            // isn't notified, OnToggle is called by hand for a newly opened tab. It passes -1; the
            // HandleEnable below brings the data id that was asked for.
            const bool isOther = isOpen && !toggle->IsOn();
            toggle->SetIsOnWithoutNotify(isOpen, Fade::None); // nobody pressed it, so it makes no sound
            if (isOther)
                OnToggle(state.tabIndex, true, -1, false);
            toggle->OnScreenEnable();
        }
        if (isOpen)
            tab.HandleEnable(state);
        else
            tab.HandleDisable();
        tab.OnScreenEnable();
    }
    if (!_tabs.empty())
        ShowElementsOf(*_tabs[state.tabIndex]);
    OnShow();
    OnEnableEvent.Raise(state);
    Enable(state);
    HandleUpdate();
}

void AbstractScreen::HandleDisable() {
    // A second call ends here, so images are unloaded and hooks called once per showing.
    if (!IsEnabled())
        return;
    SetShown(false);
    for (AsynchronousImage* image : _asynchronousImages)
        image->Unload();
    for (AbstractScreenTab* tab : _tabs) {
        tab->HandleDisable();
        if (tab->Toggle())
            tab->Toggle()->OnScreenDisable();
    }
    OnDisableEvent.Raise();
    OnHide();
    Disable();
}

void AbstractScreen::HandleUpdate() {
    for (AbstractScreenTab* tab : _tabs) {
        if (tab->Enabled())
            tab->HandleUpdate();
        if (tab->Toggle() && tab->Toggle()->IsActiveInHierarchy())
            tab->Toggle()->SetInteractable(ListScreenTab::MayLeave());
    }
    OnUpdateEvent.Raise();
    UpdateScreen();
    // Asked anew because UpdateScreen may have left the screen, as the clan shop does. While the
    // manager is busy, leaving waits for a later update.
    if (IsEnabled() && HasEnded() && !UIManager::Instance()->IsBusy())
        UIManager::Instance()->LeaveEndedPage();
}

void AbstractScreen::HandleDataChanged() {
    for (AbstractScreenTab* tab : _tabs)
        tab->HandleDataChanged();
    // The tabs hear of a change even while hidden, the screen itself only once it is initialized
    // and shown.
    if (!_initialized || !IsEnabled())
        return;
    // The subject is looked up by its id again. If its storage lacks it, the page is left and the
    // hooks below are skipped.
    if (const Data::AbstractData* subject = Subject(); subject && !subject->GetStorage()->GetItem(subject->id))
        return UIManager::Instance()->LeaveEndedPage();
    OnDataChanged();
    OnDataChangedEvent.Raise();
}

void AbstractScreen::HandleAlertsChanged() {
    // Unlike changes of data and clan, alerts reach only enabled tabs.
    for (AbstractScreenTab* tab : _tabs)
        if (tab->Enabled())
            tab->OnAlertsChanged();
    if (_initialized && IsEnabled())
        OnAlertsChanged();
}

void AbstractScreen::HandleClanChanged() {
    for (AbstractScreenTab* tab : _tabs)
        tab->OnClanChanged();
    OnClanChanged();
}

void AbstractScreen::ToggleTab(const AbstractScreenTab* tab) {
    for (std::size_t i = 0; i < _tabs.size(); ++i)
        if (_tabs[i] == tab)
            OnToggle(static_cast<int>(i), true, -1, false);
}

void AbstractScreen::ToggleTab(int tabIndex) {
    if (!IsEnabled()) // an answer may come when the player has gone on
        return;
    if (tabIndex >= 0 && static_cast<std::size_t>(tabIndex) < _tabs.size())
        OnToggle(tabIndex, true, -1, false);
    else
        Engine::Log::Error("{0}, wrong tab index {1}.", GetSceneObject().name, tabIndex);
}

void AbstractScreen::OnToggle(int tabIndex, bool value, int dataId, bool isReturn) {
    if (!value)
        return;
    AbstractScreenTab& tab = *_tabs[tabIndex];
    const EnableSate state{.tabIndex = tabIndex, .dataId = dataId, .isReturn = isReturn, .activeDataId = -1};
    // Choosing the open tab again does nothing unless a data id asks for an entry in it.
    if (tab.Enabled()) {
        if (dataId != -1)
            tab.HandleEnable(state);
        return;
    }
    if (tab.NavigationNodeId().IsValidValue())
        NavigationGraph::TransitTo(tab.NavigationNodeId(), false, isReturn);
    UIManager::Instance()->SetActiveTabIndex(tabIndex);
    _currentTabIndex = tabIndex;
    // The new tab is enabled in the course of closing the one that was open. With none open, as
    // when the screen is just being shown, the loop does nothing and HandleEnable enables the tab
    // itself.
    for (AbstractScreenTab* other : _tabs) {
        if (!other->Enabled() || other == &tab)
            continue;
        other->HandleDisable();
        if (other->Toggle())
            other->Toggle()->SetIsOn(false);
        if (tab.Toggle())
            tab.Toggle()->SetIsOn(true);
        tab.HandleEnable(state);
        StartRoutine(tab.Show());
    }
    ShowElementsOf(tab);
}

void AbstractScreen::ShowElementsOf(const AbstractScreenTab& tab) const {
    UIManager::Instance()->ActivateSafeZone(tab.Data().ShowSafeZoneGradients());
}

void AbstractScreen::ScrollToActiveItem(int activeDataIndex, bool immediately, bool enableScroll) const {
    // The cast also keeps out the -1 from before the first showing.
    if (static_cast<std::size_t>(_currentTabIndex) < _tabs.size())
        _tabs[_currentTabIndex]->ScrollToActiveItem(activeDataIndex, immediately, enableScroll, true);
}

void AbstractScreen::OnPlayButtonClicked() {
    UIManager::Instance()->PlayButtonClick(Meta::MatchType::Rating, {});
}

void AbstractScreen::OnGroupButtonClicked() {
    UIManager::Instance()->GroupButtonClick();
}

void AbstractScreen::OnHomeButtonClicked() {
    UIManager::Instance()->HomeButtonClick();
}

void AbstractScreen::OnBackButtonClicked() {
    UIManager::Instance()->GoBack();
}

} // namespace Game::UI
