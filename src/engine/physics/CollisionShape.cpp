/*
 * Turns loose triangles into a mesh that can be searched, and gives the world bounds of the four
 * forms of collider. The constructor numbers the triangles in the tree as they stand in the list,
 * so that a find in the tree leads back to its corners. The makers fill just the fields of their
 * kind, and InnerRadius counts on a mesh keeping its default radius of 0.
 */
#include "engine/physics/CollisionShape.h"

#include <algorithm>
#include <cassert>
#include <cmath>

namespace Engine {

CollisionMesh::CollisionMesh(std::span<const Vector3> vertices, std::span<const uint32_t> indices) {
    assert(indices.size() % 3 == 0);
    _triangles.reserve(indices.size() / 3);
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const Triangle triangle = {vertices[indices[i]], vertices[indices[i + 1]], vertices[indices[i + 2]]};
        const Bounds bounds =
            Bounds{triangle[0], triangle[0]}.Merged({triangle[1], triangle[1]}).Merged({triangle[2], triangle[2]});
        // The first triangle replaces the bounds, so that what _bounds held before is not merged
        // in.
        _bounds = _triangles.empty() ? bounds : _bounds.Merged(bounds);
        _tree.Insert(bounds, static_cast<uint32_t>(_triangles.size()));
        _triangles.push_back(triangle);
    }
}

CollisionShape CollisionShape::Box(const Vector3& halfSize) {
    CollisionShape shape;
    shape.kind = Kind::Box;
    shape.halfSize = halfSize;
    return shape;
}

CollisionShape CollisionShape::Sphere(float radius) {
    CollisionShape shape;
    shape.radius = radius;
    return shape;
}

CollisionShape CollisionShape::Capsule(float radius, float halfLength) {
    CollisionShape shape;
    shape.kind = Kind::Capsule;
    shape.radius = radius;
    shape.halfLength = halfLength;
    return shape;
}

CollisionShape CollisionShape::Mesh(std::shared_ptr<const CollisionMesh> mesh) {
    CollisionShape shape;
    shape.kind = Kind::Mesh;
    shape.mesh = std::move(mesh);
    return shape;
}

Bounds CollisionShape::BoundsAt(const Frame& frame) const {
    Vector3 center = frame.position;
    Vector3 reach(radius, radius, radius);
    if (kind == Kind::Capsule) {
        const Vector3 axis = frame.y * halfLength;
        // A capsule of radius 0.5 and half length 1 lying along world x reaches 1 + 0.5 = 1.5 that
        // way and 0.5 the others.
        reach += Vector3(std::abs(axis.x), std::abs(axis.y), std::abs(axis.z));
    } else if (kind != Kind::Sphere) {
        const Bounds local = kind == Kind::Mesh ? mesh->GetBounds() : Bounds{-halfSize, halfSize};
        const Vector3 half = (local.max - local.min) * 0.5f;
        center = frame.ToWorld((local.min + local.max) * 0.5f);
        // Each half side adds what it spans along a world axis, whichever way it points: a cube of
        // half size 1 turned 45 degrees about y reaches 0.71 + 0.71 = 1.41 along x and z.
        reach = {std::abs(frame.x.x) * half.x + std::abs(frame.y.x) * half.y + std::abs(frame.z.x) * half.z,
                 std::abs(frame.x.y) * half.x + std::abs(frame.y.y) * half.y + std::abs(frame.z.y) * half.z,
                 std::abs(frame.x.z) * half.x + std::abs(frame.y.z) * half.y + std::abs(frame.z.z) * half.z};
    }
    return {center - reach, center + reach};
}

float CollisionShape::InnerRadius() const {
    return kind == Kind::Box ? std::min({halfSize.x, halfSize.y, halfSize.z}) : radius;
}

} // namespace Engine
