#pragma once

#include "engine/physics/BoundsTree.h"
#include "engine/physics/Pose.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Engine {

// Triangles that things can stand on and run into. A face is solid towards the side from which its corners run
// clockwise; rays and casts from behind pass.
class CollisionMesh {
public:
    using Triangle = std::array<Vector3, 3>;

    // Three indices a triangle; those that name no vertex are an error of the caller.
    CollisionMesh(std::span<const Vector3> vertices, std::span<const uint32_t> indices);

    std::span<const Triangle> Triangles() const { return _triangles; }
    const BoundsTree& Tree() const { return _tree; }
    const Bounds& GetBounds() const { return _bounds; }

private:
    std::vector<Triangle> _triangles;
    BoundsTree _tree;
    Bounds _bounds;
};

// The form of a collider, centred on its own pose.
struct CollisionShape {
    enum class Kind : uint8_t { Box, Sphere, Capsule, Mesh };

    Kind kind = Kind::Sphere;
    Vector3 halfSize;     // boxes
    float radius = 0;     // spheres and capsules
    float halfLength = 0; // capsules: from the middle to the centre of a round end, along y
    std::shared_ptr<const CollisionMesh> mesh;

    static CollisionShape Box(const Vector3& halfSize);
    static CollisionShape Sphere(float radius);
    static CollisionShape Capsule(float radius, float halfLength);
    static CollisionShape Mesh(std::shared_ptr<const CollisionMesh> mesh);

    bool operator==(const CollisionShape&) const = default;

    Bounds BoundsAt(const Frame& frame) const;
    // Of a ball that lies within the shape; 0 for a mesh.
    float InnerRadius() const;
};

struct ShapeHit {
    float distance = 0;
    Vector3 point;
    Vector3 normal; // of the shape that was hit, towards where the cast came from
};

// Where a shape moving along a unit direction first touches another one. What it overlaps at the start does not
// count; of a mesh, that is the single triangle. A ray is a sphere of radius 0.
bool CastSphere(const Vector3& origin, float radius, const Vector3& direction, float maxDistance,
                const CollisionShape& target, const Frame& at, ShapeHit& hit);
bool CastShape(const CollisionShape& moving, const Frame& from, const Vector3& direction, float maxDistance,
               const CollisionShape& target, const Frame& at, ShapeHit& hit);

// Two meshes never overlap.
bool Overlap(const CollisionShape& a, const Frame& atA, const CollisionShape& b, const Frame& atB);

// The point itself when it lies inside.
Vector3 ClosestPoint(const CollisionShape& shape, const Frame& at, const Vector3& point);

} // namespace Engine
