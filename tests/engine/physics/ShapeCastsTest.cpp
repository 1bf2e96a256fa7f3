/*
 * Checks casts against collision shapes in two ways. A table of rays, which are spheres of radius
 * 0, has distances and normals worked out by hand. Random pairs of shapes are then cast at each
 * other and compared with Overlap(), which has to begin where the cast stops. Both tests put the
 * shapes in turned and shifted frames, so a slip between world and local space shows as well.
 */
#include "engine/physics/CollisionShape.h"

#include <gtest/gtest.h>

#include <random>

using namespace Engine;

namespace {

CollisionShape Tent() {
    // Two faces that meet in a ridge along z, open below.
    const Vector3 vertices[] = {{-1, 0, -2}, {-1, 0, 2}, {0, 1, -2}, {0, 1, 2}, {1, 0, -2}, {1, 0, 2}};
    // The order of the corners decides which side is the outer one: for 0, 1, 2 the cross product
    // of the two edges from the first corner is (-4, 4, 0), up and outward. With an order turned
    // round, rays would hit from within.
    const uint32_t indices[] = {0, 1, 2, 1, 3, 2, 2, 3, 4, 3, 5, 4};
    return CollisionShape::Mesh(std::make_shared<CollisionMesh>(vertices, indices));
}

TEST(ShapeCastsTest, RayHitsTheOuterSideOnly) {
    struct Case {
        const char* what;
        CollisionShape shape;
        Vector3 from, direction;
        float distance; // below 0: no hit
        Vector3 normal;
    };
    const float slope = std::sqrt(0.5f);
    // Boxes take half their size and capsules half the length of their straight part: the top of
    // Capsule(0.5, 1) is at 1.5, so a ray from 4 runs 2.5. The ray past the round end stays
    // sqrt(0.45² + 0.4²), about 0.6, away from the end's centre and misses the radius of 0.5.
    const Case cases[] = {
        {"box from above", CollisionShape::Box({1, 2, 3}), {0.5f, 5, 0}, {0, -1, 0}, 3, {0, 1, 0}},
        {"box from inside", CollisionShape::Box({1, 2, 3}), {0, 0, 0}, {0, -1, 0}, -1, {}},
        {"box behind", CollisionShape::Box({1, 2, 3}), {0, 5, 0}, {0, 1, 0}, -1, {}},
        {"box along its side", CollisionShape::Box({1, 2, 3}), {1.001f, 5, 0}, {0, -1, 0}, -1, {}},
        {"ball", CollisionShape::Sphere(2), {0, 0, -90}, {0, 0, 1}, 88, {0, 0, -1}},
        {"ball from inside", CollisionShape::Sphere(2), {1, 0, 0}, {0, 0, 1}, -1, {}},
        {"capsule's side", CollisionShape::Capsule(0.5f, 1), {-3, 0.9f, 0}, {1, 0, 0}, 2.5f, {-1, 0, 0}},
        {"capsule's top", CollisionShape::Capsule(0.5f, 1), {0, 4, 0}, {0, -1, 0}, 2.5f, {0, 1, 0}},
        {"past a capsule's round end", CollisionShape::Capsule(0.5f, 1), {-3, 1.45f, 0.4f}, {1, 0, 0}, -1, {}},
        {"tent from above", Tent(), {0.5f, 3, 1}, {0, -1, 0}, 2.5f, {slope, slope, 0}},
        {"tent from within", Tent(), {0.5f, 0, 1}, {0, 1, 0}, -1, {}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        const Pose pose = {{10, 20, 30}, Quaternion::Euler(20, 130, 50)};
        const Frame at(pose);
        ShapeHit hit;
        const bool isHit = CastSphere(at.ToWorld(c.from), 0, at.ToWorldDirection(c.direction), 100, c.shape, at, hit);
        ASSERT_EQ(isHit, c.distance >= 0);
        if (!isHit)
            continue;
        EXPECT_NEAR(hit.distance, c.distance, 1e-4f);
        EXPECT_LT(Vector3::Distance(hit.normal, at.ToWorldDirection(c.normal)), 1e-4f);
        EXPECT_LT(Vector3::Distance(at.ToLocal(hit.point), c.from + c.direction * c.distance), 1e-4f);
        // The length is a limit: a cast that ends 0.01 before the surface has to find nothing.
        EXPECT_FALSE(
            CastSphere(at.ToWorld(c.from), 0, at.ToWorldDirection(c.direction), c.distance - 0.01f, c.shape, at, hit));
    }
}

// Casts and overlaps are worked out in different ways, so each can tell whether the other is right.
TEST(ShapeCastsTest, CastsStopWhereOverlapsBegin) {
    std::mt19937 random(7);
    const auto number = [&](float from, float to) {
        return std::uniform_real_distribution(from, to)(random);
    };
    const auto vector = [&](float size) {
        return Vector3{number(-size, size), number(-size, size), number(-size, size)};
    };
    const auto shape = [&]() {
        switch (random() % 3) {
        case 0:
            return CollisionShape::Box({number(0.2f, 2), number(0.2f, 2), number(0.2f, 2)});
        case 1:
            return CollisionShape::Capsule(number(0.1f, 1), number(0, 1.5f));
        default:
            return CollisionShape::Sphere(number(0.1f, 1));
        }
    };
    constexpr float slack = 0.01f;
    int hits = 0;
    for (int i = 0; i < 20000; ++i) {
        SCOPED_TRACE(i);
        const CollisionShape moving = shape();
        const CollisionShape target = i % 4 == 0 ? Tent() : shape();
        const Frame at(Pose{vector(50), Quaternion::Euler(vector(180))});
        const Frame from(Pose{at.position + vector(6), Quaternion::Euler(vector(180))});
        // Aims near the target rather than at its middle, so that glancing hits and misses come up
        // too.
        const Vector3 direction = (at.position + vector(2) - from.position).Normalized();
        const auto overlapsAt = [&](float distance) {
            Frame moved = from;
            moved.position += direction * distance;
            return Overlap(moving, moved, target, at);
        };
        if (overlapsAt(0))
            continue;
        ShapeHit hit;
        if (CastShape(moving, from, direction, 12, target, at, hit)) {
            ++hits;
            ASSERT_GE(hit.distance, 0);
            const float approach = -Vector3::Dot(hit.normal, direction);
            ASSERT_GT(approach, 0);
            // A cast passes through the back of a mesh's face, so only the closed shapes are held
            // to having no overlap before the hit.
            if (target.kind != CollisionShape::Kind::Mesh) {
                ASSERT_LT(Vector3::Distance(ClosestPoint(target, at, hit.point), hit.point), slack);
                ASSERT_FALSE(overlapsAt(std::max(0.0f, hit.distance - slack)));
            }
            // Going on by d leads d * approach deep along the normal, so 0.002 / approach ends
            // 0.002 deep: at an approach of 0.5 that is 0.004 further. Flat hits are left out, as
            // the way would grow long and could leave the shape again.
            if (approach > 0.2f)
                ASSERT_TRUE(overlapsAt(hit.distance + 0.002f / approach));
        } else if (target.kind != CollisionShape::Kind::Mesh) {
            for (float distance = 0; distance < 12; distance += 0.5f)
                ASSERT_FALSE(overlapsAt(distance));
        }
    }
    // Keeps the test from passing because hardly anything met.
    EXPECT_GT(hits, 1000);
}

} // namespace
