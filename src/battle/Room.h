#pragma once

#include "engine/math/Vector.h"

#include <cstdint>
#include <optional>
#include <span>

namespace Engine {
class Collider;
class SceneObject;
} // namespace Engine

namespace Game {

// The room that a body needs where it is set down: ground below it, nothing in its place, and nothing solid on the way
// there. Whoever sets somebody or something down asks here. The body is a capsule, given as it is around its place on
// the ground.
struct Room {
    static Room Upright(float radius, float height, float aboveGround = 0.05f);
    static Room OfPerson(const Engine::SceneObject* self = nullptr);

    // The first of these places that will do, or else the nearest one to the first of them. They are looked for at the
    // height of where the body comes from.
    std::optional<Engine::Vector3> Find(const Engine::Vector3& from, std::span<const Engine::Vector3> wishes) const;
    std::optional<Engine::Vector3> Find(const Engine::Vector3& from, const Engine::Vector3& wish) const {
        return Find(from, std::span(&wish, 1));
    }
    // Whether nothing that stays where it is stands between two places on the ground.
    bool IsWayFree(const Engine::Vector3& from, const Engine::Vector3& to) const;
    // What is in the way at this place; null where there is room.
    const Engine::Collider* WhatIsAt(const Engine::Vector3& place) const;
    std::optional<Engine::Vector3> GroundBelow(const Engine::Vector3& place) const;

    Engine::Vector3 end, otherEnd;
    float radius = 0;
    std::uint32_t solidLayers = 1;             // of the level and what stands in it
    const Engine::SceneObject* self = nullptr; // it and all below it is never in the way
    const Engine::SceneObject* left = nullptr; // nor is this on the way, which it leaves: a car
    float reach = 3;                           // metres around the first place
    float climb = 0.5f;                        // metres by which the ground may be higher
    float drop = 2.5f;                         // or lower
    bool passesWalls = false;                  // only the level's border holds it back
    bool needsStillGround = false;             // it will stay there when the ground moves off
    bool fallsOverEdges = false;               // it needn't come straight: from a roof it may fall

private:
    std::optional<Engine::Vector3> At(const Engine::Vector3& from, const Engine::Vector3& place) const;
};

} // namespace Game
