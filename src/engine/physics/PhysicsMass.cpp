/*
 * Works out where a body's centre of mass lies, along which axes it turns most simply and how hard
 * it is to turn about each. The first pass over its solid colliders finds the volume and the
 * centre, the second sums up their inertia about that centre, and the sum is then brought to its
 * main axes. The space calls this when a body gains, loses or changes a collider.
 */
#include "engine/physics/PhysicsSpace.h"

#include <LinearMath/btMatrix3x3.h>

#include <algorithm>

namespace Engine {

namespace {

using Mathf::Pi;

// The volume of a shape, and its inertia about its own axes as if it were of one kilogram for each cubic metre.
struct Solid {
    float volume;
    Vector3 inertia;
};

// A mesh counts as the box around it, since its true volume isn't worked out.
Solid SolidOf(const CollisionShape& shape) {
    const float r = shape.radius;
    const float ball = 4.0f / 3.0f * Pi * r * r * r;
    switch (shape.kind) {
    case CollisionShape::Kind::Sphere:
        return {ball, Vector3{1, 1, 1} * (ball * 0.4f * r * r)};
    case CollisionShape::Kind::Capsule: {
        const float length = 2 * shape.halfLength;
        const float tube = Pi * r * r * length;
        const float along = tube * r * r / 2 + ball * 0.4f * r * r;
        // The two half balls sit at the ends of the tube, and the last terms shift them there.
        // With a length of 0 the tube vanishes and the result is that of the sphere.
        const float across = tube * (length * length / 12 + r * r / 4) +
                             ball * (0.4f * r * r + length * length / 4 + 0.375f * length * r);
        return {tube + ball, {across, along, across}};
    }
    case CollisionShape::Kind::Box:
    case CollisionShape::Kind::Mesh:
        break;
    }
    Vector3 half = shape.halfSize;
    if (shape.mesh)
        half = (shape.mesh->GetBounds().max - shape.mesh->GetBounds().min) * 0.5f;
    // With half sizes the usual twelfth becomes a third: a cube with sides of 1 has a volume of 1
    // and an inertia of (0.25 + 0.25) / 3, a sixth.
    const float volume = 8 * half.x * half.y * half.z;
    return {volume, Vector3{half.y * half.y + half.z * half.z, half.z * half.z + half.x * half.x,
                            half.x * half.x + half.y * half.y} *
                        (volume / 3)};
}

} // namespace

// Spreads the mass evenly over the solid colliders.
void PhysicsSpace::UpdateMass(Body& body) {
    // Each centre counts by its volume: volumes of 1 and 3 at x = 0 and x = 4 meet at x = 3.
    // Triggers weigh nothing.
    float volume = 0;
    Vector3 center;
    for (const ColliderId id : body._colliders) {
        const ColliderState& state = _colliders[id].state;
        if (state.isTrigger)
            continue;
        const float part = SolidOf(state.shape).volume;
        volume += part;
        center += state.pose.position * part;
    }
    // Without a solid collider there is nothing to divide by, so the body turns alike about each
    // axis. A centre that was set by hand stays.
    if (volume <= 0) {
        body._inertia = {1, 1, 1};
        body._axes = {};
        if (!body._hasOwnCenter)
            body._center = {};
        return;
    }
    center = center * (1 / volume);

    btMatrix3x3 tensor(0, 0, 0, 0, 0, 0, 0, 0, 0);
    for (const ColliderId id : body._colliders) {
        const ColliderState& state = _colliders[id].state;
        if (state.isTrigger)
            continue;
        const Solid solid = SolidOf(state.shape);
        const Quaternion& q = state.pose.rotation;
        const btMatrix3x3 rotation(btQuaternion(q.x, q.y, q.z, q.w));
        const btMatrix3x3 own(solid.inertia.x, 0, 0, 0, solid.inertia.y, 0, 0, 0, solid.inertia.z);
        const Vector3 d = state.pose.position - center;
        const btMatrix3x3 offset(d.y * d.y + d.z * d.z, -d.x * d.y, -d.x * d.z, -d.x * d.y, d.x * d.x + d.z * d.z,
                                 -d.y * d.z, -d.x * d.z, -d.y * d.z, d.x * d.x + d.y * d.y);
        // Each inertia is turned from the collider's axes into the body's, then moved from the
        // collider's centre to the common one, which is why the centre had to be known first.
        tensor += rotation * own * rotation.transpose() + offset * solid.volume;
    }
    btMatrix3x3 axes;
    tensor.diagonalize(axes, 1e-5f, 20);
    btQuaternion rotation;
    axes.getRotation(rotation);
    body._axes = {rotation.x(), rotation.y(), rotation.z(), rotation.w()};
    // Divided by the volume, it holds for one kilogram, whatever the body's mass is.
    body._inertia = Vector3{tensor[0][0], tensor[1][1], tensor[2][2]} * (1 / volume);
    if (!body._hasOwnCenter)
        body._center = center;
}

} // namespace Engine
