/*
 * Looks for a place where a capsule-shaped body can be set down. Find tries the wished places in
 * order and then circles around the first, handing each candidate to At. At puts it on the ground,
 * checks that the body fits there, and then that a way leads to it. A candidate that fails one
 * step is given up, and the queries change nothing in the scene.
 */
#include "battle/Room.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Game {

using Engine::Vector3;

namespace {

constexpr std::uint32_t peoplesLayer = 1 << 8, borderLayer = 1 << 12;

bool Belongs(const Engine::Collider& collider, const Engine::SceneObject* owner) {
    // Climbs from the collider to the root of its tree; without an owner nothing belongs, so no
    // hit is left out.
    const Engine::Transform* part = owner ? &collider.GetTransform() : nullptr;
    while (part && part != &owner->GetTransform())
        part = part->GetParent();
    return part != nullptr;
}

bool StaysInPlace(const Engine::Collider& collider) {
    const Engine::Rigidbody* body = collider.GetRigidbody();
    return !body || body->isKinematic;
}

} // namespace

Room Room::Upright(float radius, float height, float aboveGround) {
    const float low = aboveGround + radius;
    Room room;
    room.end = Vector3::Up() * low;
    // A body lower than its two radii becomes a ball instead of a capsule turned over. For a
    // person low is 0.66 and the other end 1.44, so he fills 0.3 to 1.8.
    room.otherEnd = Vector3::Up() * std::max(low, height - radius);
    room.radius = radius;
    return room;
}

Room Room::OfPerson(const Engine::SceneObject* self) {
    constexpr float step = 0.3f; // which is no obstacle to his feet
    Room room = Upright(0.36f, 1.8f, step);
    room.self = self;
    return room;
}

std::optional<Vector3> Room::Find(const Vector3& from, std::span<const Vector3> wishes) const {
    constexpr float spacing = 0.5f;
    constexpr int turns = 12;
    for (const Vector3& wish : wishes)
        if (const auto place = At(from, wish))
            return place;
    // The circles need a first wish, so wishes mustn't be empty. Within a centimetre of it there
    // is no direction back, and forward serves instead.
    Vector3 back = {from.x - wishes[0].x, 0, from.z - wishes[0].z};
    back = back.SqrMagnitude() > 0.0001f ? back.Normalized() : Vector3::Forward();
    for (float distance = spacing; distance <= reach; distance += spacing)
        for (int turn = 0; turn < turns; ++turn) {
            const float side = turn % 2 == 0 ? 1.0f : -1.0f; // the nearest to where it comes from first
            // Turns go 0, -30, 30, -60, 60 and so on to -180 degrees. With a reach of 3 that makes
            // six circles of twelve places.
            const float angle = side * 360 / turns * static_cast<float>((turn + 1) / 2);
            if (const auto place = At(from, wishes[0] + Engine::Quaternion::Euler(0, angle, 0) * back * distance))
                return place;
        }
    return {};
}

std::optional<Vector3> Room::At(const Vector3& from, const Vector3& place) const {
    const auto ground = GroundBelow({place.x, from.y, place.z});
    if (!ground || WhatIsAt(*ground))
        return {};
    const bool isReached = IsWayFree(from, *ground) ||
                           (fallsOverEdges && from.y > ground->y && IsWayFree(from, {ground->x, from.y, ground->z}));
    return isReached ? ground : std::nullopt;
}

std::optional<Vector3> Room::GroundBelow(const Vector3& place) const {
    constexpr float steep = 0.7f;
    Engine::RaycastHit hits[8];
    // By default this finds ground from 0.5 above the place to 2.5 below it. The first hit that
    // isn't the body's own decides, even if better ground lies beneath.
    const std::size_t count = Engine::Physics::RaycastAll(place + Vector3::Up() * climb, -Vector3::Up(), hits,
                                                          climb + drop, {solidLayers, Engine::TriggerQuery::Ignore});
    const auto* ground = std::find_if(hits, hits + count,
                                      [this](const Engine::RaycastHit& hit) { return !Belongs(*hit.collider, self); });
    if (ground == hits + count || ground->normal.y < steep || (needsStillGround && ground->rigidbody) ||
        Belongs(*ground->collider, left))
        return {};
    return ground->point;
}

const Engine::Collider* Room::WhatIsAt(const Vector3& place) const {
    Engine::Collider* found[16];
    // What the body leaves counts here, unlike on the way, so nobody is set down inside his car.
    const std::size_t count =
        Engine::Physics::OverlapCapsule(place + end, place + otherEnd, radius, found,
                                        {solidLayers | peoplesLayer | borderLayer, Engine::TriggerQuery::Ignore});
    const auto* other =
        std::find_if(found, found + count, [this](const auto* collider) { return !Belongs(*collider, self); });
    return other == found + count ? nullptr : *other;
}

bool Room::IsWayFree(const Vector3& from, const Vector3& to) const {
    // Whatever stays below 0.45 is stepped over, and bodies that physics can push don't block the
    // way.
    constexpr float thin = 0.15f, knees = 0.6f, chest = 1.2f;
    const Vector3 way = to - from;
    Engine::RaycastHit hits[16];
    const std::size_t count = Engine::Physics::CapsuleCastAll(
        from + Vector3::Up() * knees, from + Vector3::Up() * chest, thin, way, hits, way.Magnitude(),
        {passesWalls ? borderLayer : solidLayers | borderLayer, Engine::TriggerQuery::Ignore});
    return std::none_of(hits, hits + count, [this](const Engine::RaycastHit& hit) {
        return StaysInPlace(*hit.collider) && !Belongs(*hit.collider, self) && !Belongs(*hit.collider, left);
    });
}

} // namespace Game
