/*
 * Connects a behaviour to the events it asks for, in two ways. The three update kinds are flags:
 * while the behaviour is enabled, the flagged ones are registered with the UpdateManager, and
 * OnEnable, OnDisable, AddEvent and RemoveEvent keep flags and registrations in step. Physics and
 * animator kinds get a forwarding component on the same object instead, which calls the matching
 * virtual method.
 */
#include "core/frame/FastBehaviour.h"

#include "core/frame/EventForwarders.h"
#include "core/frame/UpdateManager.h"
#include "engine/object/Ref.h"

namespace Utils {

REFLECT(FastBehaviour, Engine::Component)

namespace {

// Once the application quits there may be no dispatcher any more.
void Register(FastBehaviour& behaviour, void (UpdateManager::*add)(FastBehaviour&)) {
    if (UpdateManager* manager = UpdateManager::Instance())
        (manager->*add)(behaviour);
}

// The forwarder stays on the object when the behaviour is destroyed alone.
template <class Forwarder, class... Args>
void Forward(FastBehaviour& behaviour, void (FastBehaviour::*event)(Args...)) {
    // The call through the member pointer is virtual, so it reaches the derived class's override.
    // The reference tells only whether the behaviour still exists: these events also arrive while
    // it is disabled.
    behaviour.GetSceneObject().AddComponent<Forwarder>().callback = [target = Engine::Ref(&behaviour),
                                                                     event](Args... args) {
        if (FastBehaviour* alive = target.Get())
            (alive->*event)(args...);
    };
}

} // namespace

void FastBehaviour::OnEnable() {
    // From here on AddEvent registers directly; kinds asked for earlier, as in Awake, are
    // registered below.
    shouldBeUpdated = true;
    if (_isUpdate)
        Register(*this, &UpdateManager::AddUpdate);
    if (_isFixedUpdate)
        Register(*this, &UpdateManager::AddFixedUpdate);
    if (_isLateUpdate)
        Register(*this, &UpdateManager::AddLateUpdate);
}

void FastBehaviour::OnDisable() {
    // Cleared before the early return, so that a later AddEvent only sets its flag, even without a
    // manager.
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
    switch (kind) {
    case EventType::OnUpdate:
        _isUpdate = true;
        // While disabled the flag is enough, as the next OnEnable registers it.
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
        // The class needs its namespace here, since the plain name would find the method of the
        // same name.
        Forward<Utils::OnAnimatorIKEvent>(*this, &FastBehaviour::OnAnimatorIKEvent);
        break;
    case EventType::OnAnimatorMove:
        Forward<Utils::OnAnimatorMoveEvent>(*this, &FastBehaviour::OnAnimatorMoveEvent);
        break;
    case EventType::OnCollisionEnter:
        Forward<Utils::OnCollisionEnterEvent>(*this, &FastBehaviour::OnCollisionEnterEvent);
        break;
    case EventType::OnCollisionStay:
        Forward<Utils::OnCollisionStayEvent>(*this, &FastBehaviour::OnCollisionStayEvent);
        break;
    case EventType::OnTriggerEnter:
        Forward<Utils::OnTriggerEnterEvent>(*this, &FastBehaviour::OnTriggerEnterEvent);
        break;
    case EventType::OnTriggerStay:
        Forward<Utils::OnTriggerStayEvent>(*this, &FastBehaviour::OnTriggerStayEvent);
        break;
    case EventType::OnTriggerExit:
        Forward<Utils::OnTriggerExitEvent>(*this, &FastBehaviour::OnTriggerExitEvent);
        break;
    }
}

// The flag is cleared even when there is nothing to unregister, or the next OnEnable would bring
// the event back. A disabled behaviour has already left the manager's lists in OnDisable. Physics
// and animator kinds match no branch and change nothing.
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
