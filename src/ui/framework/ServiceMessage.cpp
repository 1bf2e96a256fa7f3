#include "ui/framework/ServiceMessage.h"

#include "core/startup/MaintenanceManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"

namespace Game::UI {

REFLECT(ServiceMessage, Engine::Component, FIELD(_canvas), FIELD(_raycaster), FIELD(_buttonShow), FIELD(_buttonHide),
        FIELD(_body))

void ServiceMessage::Init() {
    _buttonShow->onClick.Add(this, [this] {
        SetCurrentState(State::Maximized);
        Engine::EventSystem::LeadOn({_buttonHide});
    });
    _buttonHide->onClick.Add(this, [this] { SetCurrentState(State::Minimized); });
    UpdateState(true);
}

void ServiceMessage::UpdateState(bool maximize) {
    if (!MaintenanceManager::Instance()->HasMaintenance())
        SetCurrentState(State::Hided);
    else
        SetCurrentState(maximize ? State::Maximized : State::Minimized);
}

bool ServiceMessage::PutAside() {
    const bool isOpen = _canvas->IsEnabled() && _body->IsActiveInHierarchy();
    if (isOpen)
        SetCurrentState(State::Minimized);
    return isOpen;
}

void ServiceMessage::SetCurrentState(State value) {
    _canvas->SetEnabled(value != State::Hided);
    _raycaster->SetEnabled(value != State::Hided);
    _buttonShow->SetObjectActive(value == State::Minimized);
    _body->SetActive(value == State::Maximized);
}

} // namespace Game::UI
