#pragma once

#include "engine/physics/CollisionShape.h"

namespace Engine {

// A convex form: all points within a radius of a box, of a line, of a point or of a triangle.
struct Convex {
    Vector3 center;
    Vector3 reach[3]; // from the centre to the middle of each side; zero where the core is flat
    float radius = 0;
    const CollisionMesh::Triangle* triangle = nullptr; // instead of the box

    Convex(const CollisionShape& shape, const Frame& frame);
    explicit Convex(const CollisionMesh::Triangle& triangle);
};

struct Gap {
    float width = 0;
    Vector3 normal; // from the second form to the first
    Vector3 point;  // on the second form
};

// Finds the gap between two forms once the first one has moved. False when they overlap.
bool FindGap(const Convex& a, const Vector3& moved, const Convex& b, Gap& gap);

} // namespace Engine
