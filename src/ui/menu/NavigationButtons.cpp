/*
 * Ties buttons to navigation and reports to analytics which button led from one screen to another.
 * Two of the components just go back or open a node. For the report, a click on a
 * NavigationSourceButton, the start of a screen change and its end come in through separate
 * events, and Visit gathers them until the end, when it sends one event or none. Visits to tabs
 * skip Visit and are sent directly.
 */
#include "ui/menu/NavigationButtons.h"

#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ActivatePreviousScreenOnClick, Engine::Component, FIELD(_button))
REFLECT(ActivateNavigationNodeOnClick, Engine::Component, FIELD(_navigationNodeId), FIELD(_childNodeId),
        FIELD(_button, Engine::MayBeMissing))
REFLECT(NavigationSourceButton, Engine::Component, FIELD(_navigationSource), FIELD(isAuthoredForAnyNode),
        FIELD(_authoredTargetNodeIds))

namespace {

// A button given in the scene wins; without one, the component's own object must have a button, as
// the result is used unchecked.
Engine::Button& ButtonOf(const Engine::Component& component, Engine::Button* given) {
    return given ? *given : *component.GetComponent<Engine::Button>();
}

// What is known of the change of screen that goes on.
struct Visit {
    void OnClick(const NavigationSourceButton& button) { source = &button; }
    // Noted at the start, since at the end the current screen is already the new one.
    void OnStart() { previous = UIManager::Instance()->CurrentScreen(); }
    void OnEnd();

    const AbstractScreen* previous = nullptr;
    // Stays empty when a change comes without such a click, and then nothing is reported.
    Engine::Ref<const NavigationSourceButton> source;
    // When the last change ended, so also since when the present screen has been up.
    double lastEnd = 0;
};

// Each world has its own; const is the holder, not what it holds.
const Engine::WorldLocal<Visit> visit;
const Engine::WorldLocal<Engine::Event<const NavigationSourceButton&>> onClick;

// An unknown node gives an empty id, which OnEnd takes as a reason not to report.
std::string TargetIdOf(Data::UINavigationNodeId id) {
    const NavigationNode* node = NavigationNode::Find(id);
    return node ? node->targetId : std::string();
}

Utils::AnalyticsEvent ScreenVisited(const std::string& target, const std::string& from, int seconds,
                                    const Engine::Json& source) {
    Utils::AnalyticsEvent event = Utils::AnalyticsEvent::Create("ScreenVisited");
    event.AddParams({{"screenId", target},
                     {"navigationSourceScreenId", from},
                     {"navigationSourceScreenActiveTime", seconds},
                     {"navigationSourceId", source}});
    return event;
}

void Visit::OnEnd() {
    // Replaces the old end with the new one in the same step. With the last end at 100.0 and now
    // at 112.7 it gives 12, as the fraction is cut off. This and the two exchanges below come
    // before any return, so an unreported change also restarts the count and leaves no button or
    // screen behind for the next one.
    const int seconds = static_cast<int>(Engine::Time::Now() - std::exchange(lastEnd, Engine::Time::Now()));
    const AbstractScreen* from = std::exchange(previous, nullptr);
    const Engine::Ref<const NavigationSourceButton> button = std::exchange(source, {});
    const AbstractScreen* screen = UIManager::Instance()->CurrentScreen();
    // Sent only if a known button led to a different node, that button is meant for the node
    // reached, and the target has an id. A click that ended up somewhere else is thus not credited
    // to the button.
    if (!from || !button || !screen || screen->NavigationNodeId() == from->NavigationNodeId() ||
        !button->IsAuthoredForNode(screen->NavigationNodeId()) || TargetIdOf(screen->GetTransitionNodeId()).empty())
        return;
    Utils::AnalyticsEvent event =
        ScreenVisited(TargetIdOf(screen->GetTransitionNodeId()), TargetIdOf(from->GetTransitionNodeId()), seconds,
                      std::string(button->NavigationSource().GetName()));
    // The new screen adds its own details to the common ones.
    for (const auto& [name, value] : screen->GetAnalyticsEventParams())
        event.AddParams({{name, value}});
    event.Send();
}

} // namespace

void ActivatePreviousScreenOnClick::Awake() {
    ButtonOf(*this, _button).onClick.Add(this, &ActivatePreviousScreenOnClick::OnClick);
}

void ActivatePreviousScreenOnClick::OnClick() {
    UIManager::Instance()->GoBack(true, true);
}

void ActivateNavigationNodeOnClick::Awake() {
    ButtonOf(*this, _button).onClick.Add(this, &ActivateNavigationNodeOnClick::OnClick);
}

void ActivateNavigationNodeOnClick::Start() {
    // A button whose node isn't built would lead nowhere, so it hides itself. It asks in Start,
    // after Awake has already hooked up the click.
    if (!UIManager::Instance()->IsBuilt(_navigationNodeId))
        SetObjectActive(false);
}

void ActivateNavigationNodeOnClick::OnClick() {
    UIManager::Instance()->ActivateUINode(_navigationNodeId, false, _childNodeId);
}

// One event for all such buttons of a world, so a listener needn't know the single ones.
Engine::Event<const NavigationSourceButton&>& NavigationSourceButton::OnClick() {
    return *onClick;
}

void NavigationSourceButton::Awake() {
    ButtonOf(*this, nullptr).onClick.Add(this, &NavigationSourceButton::HandleClick);
}

bool NavigationSourceButton::IsAuthoredForNode(Data::UINavigationNodeId id) const {
    // The flag outranks the list; with neither flag nor entries a button counts for no node.
    return isAuthoredForAnyNode || std::ranges::find(_authoredTargetNodeIds, id) != _authoredTargetNodeIds.end();
}

// Needs the UIManager to exist already. The listeners look up visit when they are called, so they
// hold no pointer to it.
void UIEventObserver::Init() {
    UIManager& manager = *UIManager::Instance();
    manager.OnScreenChangeStart.Add([] { visit->OnStart(); });
    manager.OnScreenChangeEnd.Add([] { visit->OnEnd(); });
    NavigationSourceButton::OnClick().Add([](const NavigationSourceButton& button) { visit->OnClick(button); });
}

void UIEventObserver::LogTabVisitsToAnalytics(Data::UINavigationNodeId tab, Data::UINavigationNodeId before) {
    // Visit's clock isn't touched, so the time on a screen runs on while the player changes tabs.
    ScreenVisited(TargetIdOf(tab), TargetIdOf(before), -1, {}).Send();
}

} // namespace Game::UI
