#include "core/frame/FastBehaviour.h"

#include "core/frame/EventForwarders.h"
#include "core/frame/UpdateManager.h"

namespace Utils {

REFLECT(FastBehaviour, Engine::Component)

void FastBehaviour::OnEnable() {
    shouldBeUpdated = true;
    if (_isUpdate)
        UpdateManager::Instance()->AddUpdate(*this);
    if (_isFixedUpdate)
        UpdateManager::Instance()->AddFixedUpdate(*this);
    if (_isLateUpdate)
        UpdateManager::Instance()->AddLateUpdate(*this);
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
            UpdateManager::Instance()->AddUpdate(*this);
        break;
    case EventType::OnFixedUpdate:
        _isFixedUpdate = true;
        if (shouldBeUpdated)
            UpdateManager::Instance()->AddFixedUpdate(*this);
        break;
    case EventType::OnLateUpdate:
        _isLateUpdate = true;
        if (shouldBeUpdated)
            UpdateManager::Instance()->AddLateUpdate(*this);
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
