/*
 * Finds what a moving or resting shape meets. Each question first takes candidates whose bounds
 * come near, then applies the filter and the exact test of the two shapes. Casts go through
 * another Cast that calls back with each candidate and the distance still of interest, and takes
 * the returned value as the new one. Results are put in order by distance or by age, so that they
 * don't depend on the order in which candidates turn up.
 */
#include "engine/physics/PhysicsSpace.h"

#include <algorithm>

namespace Engine {

namespace {

// A shape to be cast, with the box around it at its start. The box's middle is kept apart from the
// pose, because a shape needn't lie evenly around its own origin. The shape is only referred to
// and must outlive this.
struct Sweep {
    const CollisionShape& shape;
    Frame from;
    Vector3 center;
    Vector3 halfSize;

    Sweep(const CollisionShape& shape, const Pose& pose) : shape(shape), from(pose) {
        const Bounds bounds = shape.BoundsAt(from);
        center = (bounds.min + bounds.max) * 0.5f;
        halfSize = (bounds.max - bounds.min) * 0.5f;
    }
};

} // namespace

// The last test drops a collider as soon as one of the asked layers passes through it: with layers
// 1 and 2 in solidFor, one that excludes layer 2 isn't found.
bool PhysicsSpace::Passes(const Collider& collider, const ColliderFilter& filter) {
    return (filter.layers >> collider.state.layer & 1) != 0 && (filter.triggers || !collider.state.isTrigger) &&
           (collider.state.excludedLayers & filter.solidFor) == 0;
}

std::optional<ColliderHit> PhysicsSpace::Cast(const CollisionShape& shape, const Pose& from, const Vector3& direction,
                                              float maxDistance, const ColliderFilter& filter) const {
    const Sweep sweep(shape, from);
    std::optional<ColliderHit> nearest;
    Cast(sweep.center, direction, sweep.halfSize, maxDistance, filter, [&](ColliderId id, float max) {
        const Collider& collider = _colliders[id];
        ShapeHit hit;
        if (!Passes(collider, filter) ||
            !CastShape(shape, sweep.from, direction, max, collider.state.shape, collider.frame, hit))
            return max;
        // Of two at the same distance the older one counts, whichever is found first.
        if (nearest && hit.distance == nearest->at.distance && collider.order > _colliders[nearest->collider].order)
            return max;
        // The returned distance shortens the rest of the search, so what lies farther away needn't
        // be tested.
        nearest = {id, hit};
        return hit.distance;
    });
    return nearest;
}

void PhysicsSpace::CastAll(const CollisionShape& shape, const Pose& from, const Vector3& direction, float maxDistance,
                           const ColliderFilter& filter, std::vector<ColliderHit>& hits) const {
    const Sweep sweep(shape, from);
    hits.clear();
    Cast(sweep.center, direction, sweep.halfSize, maxDistance, filter, [&](ColliderId id, float max) {
        const Collider& collider = _colliders[id];
        ShapeHit hit;
        if (Passes(collider, filter) &&
            CastShape(shape, sweep.from, direction, max, collider.state.shape, collider.frame, hit))
            hits.push_back({id, hit});
        // The reach stays as it was, since farther hits are wanted too.
        return max;
    });
    std::ranges::sort(hits, [this](const ColliderHit& a, const ColliderHit& b) {
        return a.at.distance != b.at.distance ? a.at.distance < b.at.distance
                                              : _colliders[a.collider].order < _colliders[b.collider].order;
    });
}

void PhysicsSpace::Overlap(const CollisionShape& shape, const Pose& at, const ColliderFilter& filter,
                           std::vector<ColliderId>& found) const {
    const Frame frame(at);
    found.clear();
    Query(shape.BoundsAt(frame), filter, [&](ColliderId id) {
        const Collider& collider = _colliders[id];
        if (Passes(collider, filter) && Engine::Overlap(shape, frame, collider.state.shape, collider.frame))
            found.push_back(id);
    });
    std::ranges::sort(found, {}, [this](ColliderId id) { return _colliders[id].order; });
}

bool PhysicsSpace::IsAnyOverlapping(const CollisionShape& shape, const Pose& at, const ColliderFilter& filter) const {
    const Frame frame(at);
    bool found = false;
    // The search goes on after the first find, but the exact test is skipped from then on.
    Query(shape.BoundsAt(frame), filter, [&](ColliderId id) {
        const Collider& collider = _colliders[id];
        found =
            found || (Passes(collider, filter) && Engine::Overlap(shape, frame, collider.state.shape, collider.frame));
    });
    return found;
}

Vector3 PhysicsSpace::ClosestPoint(ColliderId id, const Vector3& point) const {
    // Uses the frame from the collider's last refresh. The function outside the class has to be
    // named in full, as the method hides it.
    return Engine::ClosestPoint(_colliders[id].state.shape, _colliders[id].frame, point);
}

} // namespace Engine
