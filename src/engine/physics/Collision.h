#pragma once

#include "engine/physics/Collider.h"
#include "engine/physics/ContactSolver.h"
#include "engine/physics/Rigidbody.h"

#include <span>

namespace Engine {

// Two colliders that touch, as one of the two sides sees it. It holds for the call in which it is given.
struct Collision {
    Collider& ownCollider;
    Collider& collider;   // the other side's
    Rigidbody* rigidbody; // the other side's, if it has one
    // What pushed this side away in the last step, in newton seconds.
    Vector3 impulse;
    // None when the touch has ended.
    std::span<const ContactPoint> contacts;
    // How the other side moved as seen from this one, before the blow.
    Vector3 relativeVelocity = {};
};

} // namespace Engine
