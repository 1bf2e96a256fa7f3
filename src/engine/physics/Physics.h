#pragma once

#include "engine/math/Quaternion.h"

#include <cstddef>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>

namespace Engine {

class Body;
class Collider;
class Rigidbody;
class Surroundings;

struct RaycastHit {
    Vector3 point;
    Vector3 normal;
    float distance = 0; // how far the ray or the form had moved
    Collider* collider = nullptr;
    Rigidbody* rigidbody = nullptr; // the collider's, if it has one
};

enum class TriggerQuery : std::uint8_t { Include, Ignore };

// What a question is about: one bit for each layer, and whether triggers count.
struct PhysicsFilter {
    std::uint32_t layers = ~0u;
    TriggerQuery triggers = TriggerQuery::Include;
    bool extras = false;        // also about bodies that are only seen (Body::SetExtra)
    std::uint32_t solidFor = 0; // one bit for each layer: what lets any of them through isn't found
    // Of who asks again and again, always about the same layers and not far from where he asked last.
    Surroundings* around = nullptr;
};

// Questions about the colliders of the current world as they stand now, and its settings. Directions may have any
// length. Nothing hits a collider that it starts in.
class Physics {
public:
    static constexpr float Endless = std::numeric_limits<float>::infinity();

    static std::optional<RaycastHit> Raycast(const Vector3& origin, const Vector3& direction,
                                             float maxDistance = Endless, const PhysicsFilter& filter = {});
    static std::optional<RaycastHit> Linecast(const Vector3& from, const Vector3& to, const PhysicsFilter& filter = {});
    static std::optional<RaycastHit> SphereCast(const Vector3& center, float radius, const Vector3& direction,
                                                float maxDistance = Endless, const PhysicsFilter& filter = {});
    static std::optional<RaycastHit> BoxCast(const Vector3& center, const Vector3& halfSize, const Quaternion& rotation,
                                             const Vector3& direction, float maxDistance = Endless,
                                             const PhysicsFilter& filter = {});
    // The capsule is given by the centres of its round ends.
    static std::optional<RaycastHit> CapsuleCast(const Vector3& end, const Vector3& otherEnd, float radius,
                                                 const Vector3& direction, float maxDistance = Endless,
                                                 const PhysicsFilter& filter = {});

    // These fill the given buffer and return how many they put there: hits from near to far, overlapping colliders in
    // the order of their creation. What finds no room is left out.
    static std::size_t RaycastAll(const Vector3& origin, const Vector3& direction, std::span<RaycastHit> hits,
                                  float maxDistance = Endless, const PhysicsFilter& filter = {});
    static std::size_t SphereCastAll(const Vector3& center, float radius, const Vector3& direction,
                                     std::span<RaycastHit> hits, float maxDistance = Endless,
                                     const PhysicsFilter& filter = {});
    static std::size_t CapsuleCastAll(const Vector3& end, const Vector3& otherEnd, float radius,
                                      const Vector3& direction, std::span<RaycastHit> hits, float maxDistance = Endless,
                                      const PhysicsFilter& filter = {});
    static std::size_t OverlapSphere(const Vector3& center, float radius, std::span<Collider*> colliders,
                                     const PhysicsFilter& filter = {});
    static std::size_t OverlapBox(const Vector3& center, const Vector3& halfSize, const Quaternion& rotation,
                                  std::span<Collider*> colliders, const PhysicsFilter& filter = {});
    static std::size_t OverlapCapsule(const Vector3& end, const Vector3& otherEnd, float radius,
                                      std::span<Collider*> colliders, const PhysicsFilter& filter = {});

    // Whether the sphere overlaps anything.
    static bool CheckSphere(const Vector3& center, float radius, const PhysicsFilter& filter = {});

    static const Vector3& Gravity();
    static bool DoLayersCollide(int a, int b);
    static void SetLayersCollide(int a, int b, bool collide);
    // The two pass through each other from now on. Both must have woken.
    static void IgnoreCollision(const Collider& a, const Collider& b);
    // Extras move from now on: for a picture, and where the match itself asks for them.
    static void ShowExtras();
    // Whether fixed steps move bodies and report contacts. Questions are answered either way.
    static bool AutoSimulation();
    static void SetAutoSimulation(bool value);
};

} // namespace Engine
