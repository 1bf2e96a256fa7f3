#pragma once

#include "engine/physics/Body.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

namespace Engine {

// Puts its scene object, with the colliders on it and below it, in the hands of the simulation.
class Rigidbody : public Component, public Body, private TransformWatcher {
    REFLECTED(Rigidbody)

public:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class PhysicsWorld;

    void OnTransformChanged() override;
    void RefreshCollidersBelow();
    static void RefreshColliders(const SceneObject& object);

    bool _isListed = false;  // among those whose transform was moved
    bool _isDragged = false; // by the simulation, with a body above it
};

} // namespace Engine
