/*
 * Gives a tab its shared opening, updating and closing steps, with the concrete tab's hooks called
 * from within them. SetUp has to run before the rest, since it stores the parent screen and finds
 * the canvas that the others use unchecked. Opening and closing both pass through SetActive, which
 * switches what is visible and clickable and then runs one update.
 */
#include "ui/framework/AbstractScreenTab.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/controls/FadeGroup.h"

namespace Game::UI {

REFLECT(AbstractScreenTab, Engine::Component, FIELD(_navigationNodeId), FIELD(_canvas, Engine::MayBeMissing),
        FIELD(_toggle, Engine::MayBeMissing), FIELD(_activeStateIndication, Engine::MayBeMissing), FIELD(_showTime))

const TabData& AbstractScreenTab::Data() const {
    static const TabData plain;
    const auto* data = NavigationNode::GetUIData<TabData>(_navigationNodeId);
    return data ? *data : plain;
}

bool AbstractScreenTab::IsEnabled() const {
    return _canvas && _canvas->IsEnabled();
}

void AbstractScreenTab::SetUp(AbstractScreen& parentScreen) {
    _parentScreen = &parentScreen;
    // The canvas must be settled first, as the raycaster is looked up on the canvas's object.
    if (!_canvas)
        _canvas = GetComponent<Engine::Canvas>();
    _raycaster = _canvas->GetComponent<Engine::GraphicRaycaster>();
    Init(parentScreen);
}

void AbstractScreenTab::SetActive(bool isOpen) {
    _enabled = isOpen;
    _canvas->SetEnabled(isOpen);
    if (_raycaster)
        _raycaster->SetEnabled(isOpen);
    if (_activeStateIndication)
        _activeStateIndication->SetShown(isOpen);
    HandleUpdate();
}

void AbstractScreenTab::HandleEnable(const EnableSate& state) {
    SetActive(true);
    // Listeners get a copy with this tab's index and no child node, while the Enable hook below
    // gets the state as it came.
    EnableSate own = state;
    own.tabIndex = _parentScreen->CurrentTabIndex();
    own.childNodeIdValue = 0;
    OnEnableEvent.Raise(own);
    Enable(state);
}

void AbstractScreenTab::HandleUpdate() {
    OnUpdateEvent.Raise();
    UpdateTab();
}

void AbstractScreenTab::HandleDisable() {
    // Read before SetActive clears it. A tab that was already closed still raises OnDisableEvent,
    // but skips the Disable hook.
    const bool wasOpen = _enabled;
    SetActive(false);
    OnDisableEvent.Raise();
    if (wasOpen)
        Disable();
}

void AbstractScreenTab::HandleDataChanged() {
    OnDataChanged();
    OnDataChangedEvent.Raise();
}

Engine::Routine AbstractScreenTab::Show() {
    _isBusy = true;
    if (_showTime > 0)
        co_await Engine::Seconds(_showTime);
    _isBusy = false;
}

} // namespace Game::UI
