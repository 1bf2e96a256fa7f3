/*
 * Gives the object's rigidbodies the drag of an area whose trigger they enter, and their starting
 * drag back when they leave. Only the host subscribes to the trigger events and resets drag on
 * enabling.
 */
#include "weapons/damage/DragAreaReceiver.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "weapons/damage/RigidbodyMaterial.h"

#include <utility>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(DragAreaReceiver, Utils::FastBehaviour)

void DragAreaReceiver::Awake() {
    if (NetworkEnviroment::IsHost()) {
        AddEvent(EventType::OnTriggerEnter);
        AddEvent(EventType::OnTriggerExit);
    }
    Init();
}

void DragAreaReceiver::Init() {
    // A second pass would append every body again and could record an area's drag as the starting
    // one.
    if (std::exchange(_isInited, true))
        return;
    _rigidbodies = GetSceneObject().GetComponents<Engine::Rigidbody>();
    for (const Engine::Rigidbody* body : _rigidbodies)
        _initialDragValues.push_back(body->drag);
}

void DragAreaReceiver::OnEnable() {
    FastBehaviour::OnEnable();
    if (NetworkEnviroment::IsHost())
        ResetDrag();
}

// Both vectors are filled together in Init, so one index means the same body in each.
void DragAreaReceiver::ResetDrag() {
    for (std::size_t i = 0; i < _rigidbodies.size(); ++i)
        _rigidbodies[i]->drag = _initialDragValues[i];
}

void DragAreaReceiver::OnTriggerEnterEvent(Engine::Collider& other) {
    if (const auto* area = other.GetComponent<DragArea>())
        for (Engine::Rigidbody* body : _rigidbodies)
            body->drag = area->targetDrag;
}

void DragAreaReceiver::OnTriggerExitEvent(Engine::Collider& other) {
    if (other.GetComponent<DragArea>())
        ResetDrag();
}

} // namespace Game
