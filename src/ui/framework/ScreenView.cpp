#include "ui/framework/ScreenView.h"

#include "engine/base/Log.h"
#include "engine/reflect/RemoteReference.h"
#include "engine/scene/SceneObject.h"

DEFINE_REMOTE_REFERENCE(Game::UI::AbstractScreenView)

namespace Game::UI {

REFLECT(EnableSate, Engine::NoBase, FIELD(tabIndex), FIELD(dataId), FIELD(isReturn), FIELD(activeDataId),
        FIELD(showActiveItem), FIELD(childNodeIdValue))
REFLECT(AbstractScreenView, Engine::Component)

void AbstractScreenView::Awake() {
    if (_isInited)
        return;
    _isInited = true;
    const Engine::Transform* above = GetTransform().GetParent();
    _parentView = above ? above->GetSceneObject().GetComponentInParent<IViewRoot>() : nullptr;
    if (!_parentView) {
        Engine::Log::Error("Can't find parent view. {0}", *this);
        return;
    }
    _parentView->OnEnableEvent.Add(this, &AbstractScreenView::HandleParentEnable);
    _parentView->OnDisableEvent.Add(this, &AbstractScreenView::HandleParentDisable);
    _parentView->OnUpdateEvent.Add(this, &AbstractScreenView::HandleParentUpdate);
    _parentView->OnDataChangedEvent.Add(this, &AbstractScreenView::HandleDataChanged);
    OnInit(_parentView->GetTopParent());
}

void AbstractScreenView::OnDestroy() {
    if (!_parentView) {
        Engine::Log::Error("RemoveCallbacks. ParentView is null. go: {0}", GetSceneObject().name);
        return;
    }
    _parentView->OnEnableEvent.Remove(this, &AbstractScreenView::HandleParentEnable);
    _parentView->OnDisableEvent.Remove(this, &AbstractScreenView::HandleParentDisable);
    _parentView->OnUpdateEvent.Remove(this, &AbstractScreenView::HandleParentUpdate);
    _parentView->OnDataChangedEvent.Remove(this, &AbstractScreenView::HandleDataChanged);
}

bool AbstractScreenView::IsEnabled() const {
    return IsActiveInHierarchy();
}

bool AbstractScreenView::ParentIsEnabled() const {
    return !_parentView || (_parentView->IsEnabled() && _parentView->ParentIsEnabled());
}

IViewRoot* AbstractScreenView::GetTopParent() {
    IViewRoot* top = _parentView ? _parentView->GetTopParent() : nullptr;
    return top ? top : static_cast<IViewRoot*>(this);
}

void AbstractScreenView::HandleParentEnable(const EnableSate& state) {
    OnParentEnable(state);
    if (IsEnabled())
        OnEnableEvent.Raise(state);
}

void AbstractScreenView::HandleParentDisable() {
    OnDisableEvent.Raise();
    if (IsEnabled())
        OnParentDisable();
}

void AbstractScreenView::HandleParentUpdate() {
    if (!IsEnabled())
        return;
    OnParentUpdate();
    OnUpdateEvent.Raise();
}

void AbstractScreenView::HandleDataChanged() {
    if (!IsEnabled())
        return;
    OnDataChanged();
    OnDataChangedEvent.Raise();
}

} // namespace Game::UI
