#include "ui/framework/ScreenViewBases.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/Canvas.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

REFLECT(AbstractScreenViewTestRoot, Engine::Component, FIELD(_testEnableSate))
REFLECT(CanvasGroupScreenView, AbstractScreenView, FIELD(_canvasGroup), FIELD(_isActive))
REFLECT(CanvasAndRaycasterControllerScreenView, AbstractScreenView, FIELD(_contentCanvas), FIELD(_cotentRaycaster))
REFLECT(AbstractHideableView, Engine::Component, FIELD(_hideableGroup))

void AbstractScreenViewTestRoot::SetActive(bool isOn) {
    if (isOn == _isEnabled)
        return;
    _isEnabled = isOn;
    if (isOn)
        OnEnableEvent.Raise(_testEnableSate);
    else
        OnDisableEvent.Raise();
}

void AbstractScreenViewTestRoot::TriggerOnDataChanged() {
    if (_isEnabled)
        OnDataChangedEvent.Raise();
}

void AbstractScreenViewTestRoot::Update() {
    if (_isEnabled)
        OnUpdateEvent.Raise();
}

bool CanvasGroupScreenView::IsEnabled() const {
    return _isActive && AbstractScreenView::IsEnabled();
}

float CanvasGroupScreenView::CanvasGroupAlpha() const {
    return _canvasGroup->Alpha();
}

void CanvasGroupScreenView::Awake() {
    _canvasGroup->SetShown(_isActive, Fade::None);
    AbstractScreenView::Awake();
}

void CanvasGroupScreenView::SetActive(bool isShown) {
    if (isShown == _isActive)
        return;
    OnSetActive(isShown);
    if (isShown) {
        _isActive = true;
        HandleParentEnable({});
    } else {
        HandleParentDisable();
        _isActive = false;
    }
    _canvasGroup->SetShown(isShown);
}

void CanvasAndRaycasterControllerScreenView::SetContentEnabled(bool isOn) {
    _contentCanvas->SetEnabled(isOn);
    _cotentRaycaster->SetEnabled(isOn);
}

void AbstractHideableView::OnPointerDown(Engine::PointerEventData&) {
    _hideableGroup->Show();
}

void AbstractHideableView::OnPointerUp(Engine::PointerEventData&) {
    _hideableGroup->Hide();
}

} // namespace Game::UI
