#include "core/frame/FastBehaviour.h"

#include "core/frame/EventForwarders.h"
#include "core/frame/UpdateManager.h"

namespace Utils {

REFLECT(FastBehaviour, Engine::Component)

namespace {

// Once the application quits there may be no dispatcher any more.
void Register(FastBehaviour& behaviour, void (UpdateManager::*add)(FastBehaviour&)) {
    if (UpdateManager* manager = UpdateManager::Instance())
        (manager->*add)(behaviour);
}

} // namespace

void FastBehaviour::OnEnable() {
    shouldBeUpdated = true;
    if (_isUpdate)
        Register(*this, &UpdateManager::AddUpdate);
    if (_isFixedUpdate)
        Register(*this, &UpdateManager::AddFixedUpdate);
    if (_isLateUpdate)
        Register(*this, &UpdateManager::AddLateUpdate);
}

void FastBehaviour::OnDisable() {
    shouldBeUpdated = false;
    if (!UpdateManager::Exists())
        return;
    if (_isUpdate)
        UpdateManager::Instance()->RemoveUpdate(*this);
    if (_isFixedUpdate)
        UpdateManager::Instance()->RemoveFixedUpdate(*this);
    if (_isLateUpdate)
        UpdateManager::Instance()->RemoveLateUpdate(*this);
}

void FastBehaviour::AddEvent(EventType kind) {
    Engine::SceneObject& object = GetSceneObject();
    switch (kind) {
    case EventType::OnUpdate:
        _isUpdate = true;
        if (shouldBeUpdated)
            Register(*this, &UpdateManager::AddUpdate);
        break;
    case EventType::OnFixedUpdate:
        _isFixedUpdate = true;
        if (shouldBeUpdated)
            Register(*this, &UpdateManager::AddFixedUpdate);
        break;
    case EventType::OnLateUpdate:
        _isLateUpdate = true;
        if (shouldBeUpdated)
            Register(*this, &UpdateManager::AddLateUpdate);
        break;
    case EventType::OnAnimatorIK:
        object.AddComponent<Utils::OnAnimatorIKEvent>().callback = {this, &FastBehaviour::OnAnimatorIKEvent};
        break;
    case EventType::OnAnimatorMove:
        object.AddComponent<Utils::OnAnimatorMoveEvent>().callback = {this, &FastBehaviour::OnAnimatorMoveEvent};
        break;
    case EventType::OnCollisionEnter:
        object.AddComponent<Utils::OnCollisionEnterEvent>().callback = {this, &FastBehaviour::OnCollisionEnterEvent};
        break;
    case EventType::OnCollisionStay:
        object.AddComponent<Utils::OnCollisionStayEvent>().callback = {this, &FastBehaviour::OnCollisionStayEvent};
        break;
    case EventType::OnTriggerEnter:
        object.AddComponent<Utils::OnTriggerEnterEvent>().callback = {this, &FastBehaviour::OnTriggerEnterEvent};
        break;
    case EventType::OnTriggerStay:
        object.AddComponent<Utils::OnTriggerStayEvent>().callback = {this, &FastBehaviour::OnTriggerStayEvent};
        break;
    case EventType::OnTriggerExit:
        object.AddComponent<Utils::OnTriggerExitEvent>().callback = {this, &FastBehaviour::OnTriggerExitEvent};
        break;
    }
}

void FastBehaviour::RemoveEvent(EventType kind) {
    UpdateManager* manager = shouldBeUpdated && UpdateManager::Exists() ? UpdateManager::Instance() : nullptr;
    if (kind == EventType::OnUpdate) {
        _isUpdate = false;
        if (manager)
            manager->RemoveUpdate(*this);
    } else if (kind == EventType::OnFixedUpdate) {
        _isFixedUpdate = false;
        if (manager)
            manager->RemoveFixedUpdate(*this);
    } else if (kind == EventType::OnLateUpdate) {
        _isLateUpdate = false;
        if (manager)
            manager->RemoveLateUpdate(*this);
    }
}

} // namespace Utils
