/*
 * Ties a body to its transform while it is enabled: it watches the transform, reports moves to the
 * physics world, and has the colliders on and below its object look for their body again when it
 * comes or goes.
 */
#include "engine/physics/Rigidbody.h"

#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/reflect/Needed.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

REFLECT(Rigidbody, Component, FIELD(mass, Engine::Needed), FIELD(drag), FIELD(angularDrag), FIELD(useGravity),
        FIELD(isKinematic), FIELD(detectCollisions), FIELD(frozen), FIELD(sleepThreshold), FIELD(detectionMode))

void Rigidbody::OnEnable() {
    GetTransform().AddWatcher(*this);
    PhysicsWorld::Current().Add(*this);
}

void Rigidbody::OnDisable() {
    GetTransform().RemoveWatcher(*this);
    PhysicsWorld::Current().Remove(*this);
}

// They may belong to this body from now on, or no more.
void Rigidbody::RefreshCollidersBelow() {
    RefreshColliders(GetSceneObject());
}

void Rigidbody::RefreshColliders(const SceneObject& object) {
    for (Collider* collider : object.GetComponents<Collider>())
        collider->Changed();
    for (const Transform* child : object.GetTransform().Children())
        RefreshColliders(child->GetSceneObject());
}

void Rigidbody::OnTransformChanged() {
    // A body that already waits for the next read needs no second entry: five changes to its
    // transform before a step list it once.
    if (!_isListed)
        PhysicsWorld::Current().Refresh(*this);
}

} // namespace Engine
