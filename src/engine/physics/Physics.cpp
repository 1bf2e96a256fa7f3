/*
 * Answers questions about the current physics world and passes its settings on. The public casts
 * and overlaps turn their arguments into a shape and a pose and go through the three helpers at
 * the top, which ask the space and turn collider ids into components. The helpers that return
 * several results first let the space fill a list that belongs to the world and then copy what
 * fits into the caller's buffer. That list is used again by the next such question.
 */
#include "engine/physics/Physics.h"

#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsWorld.h"

#include <algorithm>
#include <utility>

namespace Engine {

namespace {

ColliderFilter ToFilter(const PhysicsFilter& filter) {
    return {.layers = filter.layers,
            .triggers = filter.triggers == TriggerQuery::Include,
            .extras = filter.extras,
            .solidFor = filter.solidFor,
            .around = filter.around};
}

// The space knows colliders by id, while callers want the component, so the world looks it up. The
// rigidbody is taken from the collider as it is now, not from the time of a step.
RaycastHit ToHit(const PhysicsWorld& world, const ColliderHit& hit) {
    Collider& collider = world.Get(hit.collider);
    return {hit.at.point, hit.at.normal, hit.at.distance, &collider, collider.GetRigidbody()};
}

// The direction is brought to length 1 first, so that maxDistance and the distance of the hit are
// lengths in the world and not multiples of the direction. A direction without length or a
// distance below 0 finds nothing; a distance of 0 is still asked.
std::optional<RaycastHit> Cast(const CollisionShape& shape, const Pose& from, const Vector3& direction,
                               float maxDistance, const PhysicsFilter& filter) {
    const Vector3 way = direction.Normalized();
    if (way == Vector3() || maxDistance < 0)
        return std::nullopt;
    PhysicsWorld& world = PhysicsWorld::Current();
    const auto hit = world.Space().Cast(shape, from, way, maxDistance, ToFilter(filter));
    return hit ? std::optional(ToHit(world, *hit)) : std::nullopt;
}

// The space sorts its hits from near to far before they are copied, so a short buffer loses the
// farthest ones: with room for 4 and 6 hits, the nearest 4 are kept and 4 is returned. An empty
// buffer gives 0, even where something was hit.
std::size_t CastAll(const CollisionShape& shape, const Pose& from, const Vector3& direction, float maxDistance,
                    const PhysicsFilter& filter, std::span<RaycastHit> hits) {
    const Vector3 way = direction.Normalized();
    if (way == Vector3() || maxDistance < 0)
        return 0;
    PhysicsWorld& world = PhysicsWorld::Current();
    world.Space().CastAll(shape, from, way, maxDistance, ToFilter(filter), world.hits);
    const std::size_t count = std::min(hits.size(), world.hits.size());
    for (std::size_t i = 0; i < count; ++i)
        hits[i] = ToHit(world, world.hits[i]);
    return count;
}

// Works as CastAll does, with ids in place of hits. They come sorted by creation, so a full buffer
// holds the oldest colliders, not the nearest. A result as large as the buffer may mean that some
// were left out.
std::size_t Overlap(const CollisionShape& shape, const Pose& at, const PhysicsFilter& filter,
                    std::span<Collider*> colliders) {
    PhysicsWorld& world = PhysicsWorld::Current();
    world.Space().Overlap(shape, at, ToFilter(filter), world.found);
    const std::size_t count = std::min(colliders.size(), world.found.size());
    for (std::size_t i = 0; i < count; ++i)
        colliders[i] = &world.Get(world.found[i]);
    return count;
}

// A capsule given by the centres of its round ends, made into a shape that stands along y and a
// pose that lays it between the two. Ends at {0, 0, 0} and {0, 2, 0} with a radius of 0.5 give a
// half length of 1 and a centre at {0, 1, 0}; it is 3 high, as the radius comes on top at both
// ends.
struct PlacedCapsule {
    CollisionShape shape;
    Pose pose;

    PlacedCapsule(const Vector3& end, const Vector3& otherEnd, float radius)
        : shape(CollisionShape::Capsule(radius, Vector3::Distance(end, otherEnd) / 2)),
          pose{(end + otherEnd) * 0.5f, Quaternion::FromToRotation(Vector3::Up(), otherEnd - end)} {}
};

} // namespace

// A ray is a sphere without a radius, so rays and spheres take the same path and follow the same
// rules.
std::optional<RaycastHit> Physics::Raycast(const Vector3& origin, const Vector3& direction, float maxDistance,
                                           const PhysicsFilter& filter) {
    return SphereCast(origin, 0, direction, maxDistance, filter);
}

// The direction loses its length on the way to the space, so the length is passed on as the
// greatest distance. When both points are the same there is no direction and nothing is found,
// even within a collider.
std::optional<RaycastHit> Physics::Linecast(const Vector3& from, const Vector3& to, const PhysicsFilter& filter) {
    return Raycast(from, to - from, Vector3::Distance(from, to), filter);
}

std::optional<RaycastHit> Physics::SphereCast(const Vector3& center, float radius, const Vector3& direction,
                                              float maxDistance, const PhysicsFilter& filter) {
    return Cast(CollisionShape::Sphere(radius), {center, {}}, direction, maxDistance, filter);
}

std::optional<RaycastHit> Physics::BoxCast(const Vector3& center, const Vector3& halfSize, const Quaternion& rotation,
                                           const Vector3& direction, float maxDistance, const PhysicsFilter& filter) {
    return Cast(CollisionShape::Box(halfSize), {center, rotation}, direction, maxDistance, filter);
}

std::optional<RaycastHit> Physics::CapsuleCast(const Vector3& end, const Vector3& otherEnd, float radius,
                                               const Vector3& direction, float maxDistance,
                                               const PhysicsFilter& filter) {
    const PlacedCapsule capsule(end, otherEnd, radius);
    return Cast(capsule.shape, capsule.pose, direction, maxDistance, filter);
}

std::size_t Physics::RaycastAll(const Vector3& origin, const Vector3& direction, std::span<RaycastHit> hits,
                                float maxDistance, const PhysicsFilter& filter) {
    return SphereCastAll(origin, 0, direction, hits, maxDistance, filter);
}

std::size_t Physics::SphereCastAll(const Vector3& center, float radius, const Vector3& direction,
                                   std::span<RaycastHit> hits, float maxDistance, const PhysicsFilter& filter) {
    return CastAll(CollisionShape::Sphere(radius), {center, {}}, direction, maxDistance, filter, hits);
}

std::size_t Physics::CapsuleCastAll(const Vector3& end, const Vector3& otherEnd, float radius, const Vector3& direction,
                                    std::span<RaycastHit> hits, float maxDistance, const PhysicsFilter& filter) {
    const PlacedCapsule capsule(end, otherEnd, radius);
    return CastAll(capsule.shape, capsule.pose, direction, maxDistance, filter, hits);
}

std::size_t Physics::OverlapSphere(const Vector3& center, float radius, std::span<Collider*> colliders,
                                   const PhysicsFilter& filter) {
    return Overlap(CollisionShape::Sphere(radius), {center, {}}, filter, colliders);
}

std::size_t Physics::OverlapBox(const Vector3& center, const Vector3& halfSize, const Quaternion& rotation,
                                std::span<Collider*> colliders, const PhysicsFilter& filter) {
    return Overlap(CollisionShape::Box(halfSize), {center, rotation}, filter, colliders);
}

std::size_t Physics::OverlapCapsule(const Vector3& end, const Vector3& otherEnd, float radius,
                                    std::span<Collider*> colliders, const PhysicsFilter& filter) {
    const PlacedCapsule capsule(end, otherEnd, radius);
    return Overlap(capsule.shape, capsule.pose, filter, colliders);
}

// Needs no list, so it leaves the world's shared results as they are, unlike the Overlap
// questions.
bool Physics::CheckSphere(const Vector3& center, float radius, const PhysicsFilter& filter) {
    return PhysicsWorld::Current().Space().IsAnyOverlapping(CollisionShape::Sphere(radius), {center, {}},
                                                            ToFilter(filter));
}

// A reference into the current world's space, not a copy: it shows later changes and shouldn't be
// kept longer than that world.
const Vector3& Physics::Gravity() {
    return PhysicsWorld::Current().Space().gravity;
}

bool Physics::DoLayersCollide(int a, int b) {
    return PhysicsWorld::Current().Space().DoLayersCollide(a, b);
}

// Holds for both orders of the two layers. It wakes all bodies and makes what was learned about
// surroundings void, so it is costly in the midst of play. Layers count from 0 to 31, one bit
// each.
void Physics::SetLayersCollide(int a, int b, bool collide) {
    PhysicsWorld::Current().Space().SetLayersCollide(a, b, collide);
}

void Physics::IgnoreCollision(const Collider& a, const Collider& b) {
    PhysicsWorld::Current().IgnoreEachOther(a, b);
}

void Physics::ShowExtras() {
    PhysicsWorld::Current().ShowExtras();
}

bool Physics::AutoSimulation() {
    return PhysicsWorld::Current().autoSimulation;
}

void Physics::SetAutoSimulation(bool value) {
    PhysicsWorld::Current().autoSimulation = value;
}

} // namespace Engine
