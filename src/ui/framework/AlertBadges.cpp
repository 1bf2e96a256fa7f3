/*
 * Lights or clears a badge by passing the answer of EnableAlert to the behaviour found on the
 * configured component's object. The question is asked when a watcher is enabled and when the
 * navigation graph changes. One kind of watcher asks for alerts of a type, the other whether its
 * node is painted.
 */
#include "ui/framework/AlertBadges.h"

#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "guide/AlertManager.h"
#include "guide/NavigationGraph.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

REFLECT(NavigationWatcher, Engine::Component, FIELD(_alertBehaviourComponent, Engine::MayBeMissing))
REFLECT(AlertWatcher, NavigationWatcher, FIELD(_alertType))
REFLECT(UINodeWatcher, NavigationWatcher, FIELD(_watchedNodeId))
REFLECT(CanvasGroupAlertBehaviour, Engine::Component, FIELD(_alertCanvasGroup, Engine::MayBeMissing))

void NavigationWatcher::Awake() {
    if (_alertBehaviourComponent)
        _alertBehaviour = _alertBehaviourComponent->GetComponent<INavigationAlertBehaviour>();
    // Without a behaviour there is nothing to light, so no registration is made.
    if (!_alertBehaviour)
        return;
    RootUIElement::RegisterEnablableComponent(this);
    NavigationGraph::OnChanged().Add(this, &NavigationWatcher::OnNavigationChanged);
}

void NavigationWatcher::OnDestroy() {
    RootUIElement::DelistEnablableComponent(this);
    NavigationGraph::OnChanged().Remove(this, &NavigationWatcher::OnNavigationChanged);
}

void NavigationWatcher::OnNavigationChanged(Data::UINavigationNodeId) {
    // A disabled watcher lets the change pass, because OnEnable asks afresh.
    if (IsEnabled())
        UpdateAlert();
}

void NavigationWatcher::UpdateAlert() const {
    if (_alertBehaviour)
        _alertBehaviour->SetAlertActive(EnableAlert());
}

bool AlertWatcher::EnableAlert() const {
    // A wrapper that yields no type counts as no alert.
    const Engine::Type* kind = _alertType.AlertType();
    return kind && AlertManager::HasAlertsOfType(*kind);
}

void UINodeWatcher::OverrideWatchedNodeId(Data::UINavigationNodeId id) {
    // The badge still shows the answer for the former node, so it is asked again at once.
    _watchedNodeId = id;
    UpdateAlert();
}

bool UINodeWatcher::EnableAlert() const {
    return NavigationGraph::IsPainted(_watchedNodeId);
}

void CanvasGroupAlertBehaviour::SetAlertActive(bool enable) {
    if (_alertCanvasGroup)
        _alertCanvasGroup->SetShown(enable);
}

} // namespace Game::UI
