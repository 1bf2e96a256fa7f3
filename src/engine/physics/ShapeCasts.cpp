/*
 * Finds where a moving shape first touches another, whether two shapes overlap, and which point of
 * a shape is closest to a given one. A moving ball is treated as a ray against a target grown by
 * its radius; other convex pairs are brought together step by step along the gap that FindGap
 * measures. Meshes are searched through their tree in their own space, and the hits are turned
 * back to the world's. A cast that starts overlapping a convex target finds nothing, and a hit's
 * normal points from the target towards the moving shape.
 */
#include "engine/physics/CollisionShape.h"
#include "engine/physics/ConvexDistance.h"

#include <algorithm>
#include <cassert>
#include <cmath>

namespace Engine {

namespace {

using Triangle = CollisionMesh::Triangle;

// Below this a path counts as parallel to an axis or a pair of faces, which avoids dividing by
// almost nothing.
constexpr float Tiny = 1e-12f;

Vector3 Clamped(const Vector3& v, const Vector3& limit) {
    return {std::clamp(v.x, -limit.x, limit.x), std::clamp(v.y, -limit.y, limit.y), std::clamp(v.z, -limit.z, limit.z)};
}

// A ray through the world, as long as it is still of interest.
struct Path {
    Vector3 origin;
    // Of length one; EnterBall and the distances in the hits rely on it.
    Vector3 direction;
    float maxDistance;

    Vector3 At(float distance) const { return origin + direction * distance; }
};

// All points within a radius of a piece of a line; a ball when the piece has no length.
struct Rounded {
    Vector3 center;
    Vector3 axis;
    float halfLength;
    float radius;

    Vector3 OnAxis(const Vector3& point) const {
        return center + axis * std::clamp(Vector3::Dot(point - center, axis), -halfLength, halfLength);
    }
};

Rounded Edge(const Vector3& a, const Vector3& b, float radius) {
    const Vector3 half = (b - a) * 0.5f;
    const float length = half.Magnitude();
    // An edge without length gets an arbitrary axis instead of a division by zero. OnAxis then
    // yields its center whatever the axis is.
    return {a + half, length > 0 ? half * (1 / length) : Vector3(0, 1, 0), length, radius};
}

bool EnterBall(const Path& path, const Vector3& center, float radius, float& distance) {
    const Vector3 toCenter = center - path.origin;
    const float along = Vector3::Dot(toCenter, path.direction);
    // The distance from the line, taken first, keeps its digits on long rays.
    const float depth = radius * radius - (toCenter - path.direction * along).SqrMagnitude();
    // With the center behind the origin, the ball is either left behind or already around it.
    if (along < 0 || depth < 0)
        return false;
    distance = along - std::sqrt(depth);
    return distance >= 0 && distance <= path.maxDistance;
}

// Nothing is entered from inside.
bool EnterRounded(const Path& path, const Rounded& body, float& distance) {
    const Vector3 fromCenter = path.origin - body.center;
    if ((path.origin - body.OnAxis(path.origin)).SqrMagnitude() < body.radius * body.radius)
        return false;
    const float height = Vector3::Dot(fromCenter, body.axis);
    const float climb = Vector3::Dot(path.direction, body.axis);
    // The movement is split into a part along the axis and one across it. Seen along the axis, the
    // round side is a circle, and only the part across can enter it.
    const Vector3 across = path.direction - body.axis * climb;
    const float speed = across.SqrMagnitude();
    float entryHeight = height;
    // A path along the axis can't come in through the round side, so it goes straight to the ball
    // at the end on its side.
    if (speed > Tiny) {
        const Vector3 offset = fromCenter - body.axis * height;
        // Divided by the squared speed, this is a distance along the path itself. With direction
        // (0.6, 0.8, 0), a y axis through zero, radius 3 and a start at x = -9, nearest is 5.4 /
        // 0.36 = 15, and the entry lies sqrt(9 / 0.36) = 5 before it, at 10. The height there is 8
        // above the start: with a start at height 0 and a half length of 10 that is the round
        // side, with 4 it is left to the upper ball.
        const float nearest = -Vector3::Dot(offset, across) / speed;
        const float depth = body.radius * body.radius - (offset + across * nearest).SqrMagnitude();
        if (depth < 0)
            return false;
        const float entry = nearest - std::sqrt(depth / speed);
        if (entry >= 0) {
            entryHeight = height + climb * entry;
            if (std::abs(entryHeight) <= body.halfLength) {
                distance = entry;
                return distance <= path.maxDistance;
            }
        } else if (std::abs(height) <= body.halfLength) {
            return false; // beside the round side and leaving it
        }
    }
    // The side is passed above or below the piece of line, so only the ball at that end can still
    // be hit.
    return EnterBall(path, body.center + body.axis * std::copysign(body.halfLength, entryHeight), body.radius,
                     distance);
}

bool HitRounded(const Path& path, const Rounded& target, float radius, ShapeHit& hit) {
    float distance;
    // The ball shrinks to its center and the target grows by its radius, which leaves the distance
    // the same.
    if (!EnterRounded(path, {target.center, target.axis, target.halfLength, target.radius + radius}, distance))
        return false;
    const Vector3 at = path.At(distance);
    const Vector3 normal = (at - target.OnAxis(at)).Normalized();
    // The path ends at the ball's center; one radius back along the normal lies the point on the
    // target.
    hit = {distance, at - normal * radius, normal};
    return true;
}

// In the box's own space.
bool HitBox(const Path& path, const Vector3& half, float radius, ShapeHit& hit) {
    const float origin[3] = {path.origin.x, path.origin.y, path.origin.z};
    const float direction[3] = {path.direction.x, path.direction.y, path.direction.z};
    const float reach[3] = {half.x + radius, half.y + radius, half.z + radius};
    // Negative until a front face is found ahead, which later tells a start within the grown box
    // from one outside.
    float enter = -1;
    float leave = path.maxDistance;
    int side = -1;
    for (int axis = 0; axis < 3; ++axis) {
        // The path never crosses these two faces, so it is between them all along or not at all.
        if (std::abs(direction[axis]) < Tiny) {
            if (std::abs(origin[axis]) > reach[axis])
                return false;
            continue;
        }
        // The face through which the path leaves; it comes in through the opposite one. With reach
        // 2, a start at -5 and direction 1, it is in at 3 and out at 7.
        const float face = std::copysign(reach[axis], direction[axis]);
        const float in = (-face - origin[axis]) / direction[axis];
        if (in > enter) {
            enter = in;
            side = axis;
        }
        leave = std::min(leave, (face - origin[axis]) / direction[axis]);
    }
    // Either the path leaves one pair of faces before it is between another, or the box lies
    // behind it.
    if (enter > leave || leave < 0)
        return false;
    const bool startsWithin = side < 0 || enter < 0;
    if (radius == 0 && startsWithin)
        return false;
    // The grown box has sharp corners, while the ball's true reach is rounded there. A ball may
    // start within the one and still be clear of the box, so the true distance decides.
    if (startsWithin) {
        enter = 0;
        if ((path.origin - Clamped(path.origin, half)).SqrMagnitude() < radius * radius)
            return false;
    }

    const Vector3 at = path.At(enter);
    const Vector3 outside = at - Clamped(at, half);
    // Counts the axes on which the ball's center is outside the real box: one at most means that
    // it meets a flat side, two or three that it is beside an edge or a corner. A ray without
    // radius needs no such choice.
    const int sidesLeft = (outside.x != 0) + (outside.y != 0) + (outside.z != 0);
    if (radius == 0 || sidesLeft <= 1) {
        const float sign = -std::copysign(1.0f, direction[side]);
        hit.distance = enter;
        hit.normal = startsWithin ? outside.Normalized()
                                  : Vector3(side == 0 ? sign : 0, side == 1 ? sign : 0, side == 2 ? sign : 0);
        hit.point = at - hit.normal * radius;
        // A ball that touches a side from the start hits it only when it moves towards it.
        return Vector3::Dot(hit.normal, path.direction) < 0;
    }
    // Beside a corner the ball can only reach the rounded edges.
    bool found = false;
    // Shortened after each hit, so that a later edge can only replace it with one that isn't
    // farther. The balls at the edges' ends cover the corners.
    Path rest = path;
    for (int edge = 0; edge < 12; ++edge) {
        const float u = edge & 1 ? 1.0f : -1.0f;
        const float v = edge & 2 ? 1.0f : -1.0f;
        // Four edges run along each axis, and the two low bits choose their signs. Edge 6 runs
        // along y with u = -1 and v = 1, at (-half.x, 0, half.z).
        const int axis = edge / 4;
        const Rounded rounded = axis == 0   ? Rounded{{0, u * half.y, v * half.z}, {1, 0, 0}, half.x, 0}
                                : axis == 1 ? Rounded{{u * half.x, 0, v * half.z}, {0, 1, 0}, half.y, 0}
                                            : Rounded{{u * half.x, v * half.y, 0}, {0, 0, 1}, half.z, 0};
        if (HitRounded(rest, rounded, radius, hit)) {
            found = true;
            rest.maxDistance = hit.distance;
        }
    }
    return found;
}

Vector3 ClosestOnTriangle(const Triangle& triangle, const Vector3& point) {
    const auto& [a, b, c] = triangle;
    const Vector3 ab = b - a, ac = c - a, ap = point - a;
    const float d1 = Vector3::Dot(ab, ap), d2 = Vector3::Dot(ac, ap);
    // The plane is divided into the regions nearest to each corner, each edge and the inside, and
    // the signs of the products tell in which the point lies. Corners are tried before the edges
    // that end in them.
    if (d1 <= 0 && d2 <= 0)
        return a;
    const Vector3 bp = point - b;
    const float d3 = Vector3::Dot(ab, bp), d4 = Vector3::Dot(ac, bp);
    if (d3 >= 0 && d4 <= d3)
        return b;
    // vc, vb and va are the unscaled weights of c, b and a; one that isn't positive puts the point
    // beyond the opposite edge. For a = (0, 0, 0), b = (4, 0, 0), c = (0, 4, 0) and the point (1,
    // -2, 5), vc is 4 * -8 - (-12 * -8) = -128, and the result a + ab * (4 / 16) = (1, 0, 0).
    const float vc = d1 * d4 - d3 * d2;
    if (vc <= 0 && d1 >= 0 && d3 <= 0)
        return a + ab * (d1 / (d1 - d3));
    const Vector3 cp = point - c;
    const float d5 = Vector3::Dot(ab, cp), d6 = Vector3::Dot(ac, cp);
    if (d6 >= 0 && d5 <= d6)
        return c;
    const float vb = d5 * d2 - d1 * d6;
    if (vb <= 0 && d2 >= 0 && d6 <= 0)
        return a + ac * (d2 / (d2 - d6));
    const float va = d3 * d6 - d5 * d4;
    if (va <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0)
        return b + (c - b) * ((d4 - d3) / ((d4 - d3) + (d5 - d6)));
    // Only the inside is left. The scale makes the three weights add up to one.
    const float scale = 1 / (va + vb + vc);
    return a + ab * (vb * scale) + ac * (vc * scale);
}

Vector3 FaceNormal(const Triangle& triangle) {
    // Not of length one but twice the triangle's area long. The order of the corners decides to
    // which side it points.
    return Vector3::Cross(triangle[1] - triangle[0], triangle[2] - triangle[0]);
}

bool IsWithin(const Triangle& triangle, const Vector3& normal, const Vector3& pointInPlane) {
    for (int i = 0; i < 3; ++i) {
        const Vector3& from = triangle[i];
        // The point has to lie on the inner side of each edge; one right on an edge counts as
        // within. Only signs matter, so the normal needs no scaling.
        if (Vector3::Dot(Vector3::Cross(triangle[(i + 1) % 3] - from, pointInPlane - from), normal) < 0)
            return false;
    }
    return true;
}

bool HitTriangle(const Path& path, const Triangle& triangle, float radius, ShapeHit& hit) {
    const Vector3 scaledNormal = FaceNormal(triangle);
    const float approach = -Vector3::Dot(scaledNormal, path.direction);
    // Only the side to which the normal points can be hit. A path along the plane, or a triangle
    // without area, ends here too, before any division.
    if (approach <= 0)
        return false;
    const float length = scaledNormal.Magnitude();
    // Both height and approach carry the normal's length, which cancels out. With length 2, a ball
    // of radius 1 whose center is 5 above the plane and falls straight has height 10 - 2 = 8,
    // approach 2 and distance 4.
    const float height = Vector3::Dot(path.origin - triangle[0], scaledNormal) - radius * length;
    const float distance = height / approach;
    // The ball can't touch an edge before it touches the plane, so the edges needn't be tried.
    if (distance > path.maxDistance)
        return false;
    // Below zero, the ball already reaches through the plane or is past it, and only the edges are
    // left to hit.
    if (distance >= 0) {
        const Vector3 normal = scaledNormal * (1 / length);
        const Vector3 point = path.At(distance) - normal * radius;
        if (IsWithin(triangle, scaledNormal, point)) {
            hit = {distance, point, normal};
            return true;
        }
    }
    // A ray has no width with which to catch an edge, and a ball that already touches into the
    // triangle enters nothing.
    if (radius == 0 || (path.origin - ClosestOnTriangle(triangle, path.origin)).SqrMagnitude() < radius * radius)
        return false;
    bool found = false;
    Path rest = path;
    for (int i = 0; i < 3; ++i) {
        if (HitRounded(rest, Edge(triangle[i], triangle[(i + 1) % 3], 0), radius, hit)) {
            found = true;
            rest.maxDistance = hit.distance;
        }
    }
    return found;
}

ShapeHit ToWorld(const ShapeHit& local, const Frame& frame) {
    // The distance stays as it is, since a frame turns and moves but doesn't scale.
    return {local.distance, frame.ToWorld(local.point), frame.ToWorldDirection(local.normal)};
}

Frame Relative(const Frame& frame, const Frame& to) {
    Frame relative;
    relative.position = to.ToLocal(frame.position);
    relative.x = to.ToLocalDirection(frame.x);
    relative.y = to.ToLocalDirection(frame.y);
    relative.z = to.ToLocalDirection(frame.z);
    return relative;
}

// Moves the first form on by what certainly is free until the gap has closed.
bool HitConvex(const Convex& moving, const Vector3& direction, float maxDistance, const Convex& target, ShapeHit& hit) {
    constexpr float Closed = 1e-4f;
    constexpr int MaxSteps = 32;
    Gap gap;
    // Without a gap the two overlap from the start.
    if (!FindGap(moving, {}, target, gap))
        return false;
    float distance = 0;
    for (int step = 0; step < MaxSteps && gap.width > Closed; ++step) {
        const float approach = -Vector3::Dot(gap.normal, direction);
        // The gap's normal separates two convex shapes, so a movement that doesn't go against it
        // can never bring them together.
        if (approach <= 0)
            return false;
        // A gap of 3 approached at 0.5 per unit of path allows 6 units, and the shapes can't meet
        // earlier. When the steps run out, the place reached so far counts as the hit.
        distance += gap.width / approach;
        if (distance > maxDistance)
            return false;
        const Gap before = gap;
        // Rounding can carry the shape a little too far. An overlap has no usable point or normal,
        // so those of the last gap are kept.
        if (!FindGap(moving, direction * distance, target, gap)) {
            gap = before;
            break;
        }
    }
    hit = {distance, gap.point, gap.normal};
    return true;
}

// Follows a path in the mesh's space and keeps the nearest hit that hitTriangle(path, triangle, hit) finds.
template <typename Hit>
bool HitMesh(const CollisionMesh& mesh, const Frame& at, Path path, const Vector3& halfSize, ShapeHit& hit,
             Hit&& hitTriangle) {
    bool found = false;
    const auto visit = [&](uint32_t index, float nearest) {
        ShapeHit next;
        // What is returned becomes the limit for the rest of the search, so each hit shortens the
        // path for the triangles after it.
        path.maxDistance = nearest;
        if (!hitTriangle(path, mesh.Triangles()[index], next) || (found && next.distance >= hit.distance))
            return nearest;
        found = true;
        hit = next;
        return next.distance;
    };
    mesh.Tree().Cast(path.origin, path.direction, halfSize, path.maxDistance, BoundsTree::AnyKind, visit);
    // Only the final hit is turned to the world's space. Without one, the caller's hit is left
    // untouched.
    if (found)
        hit = ToWorld(hit, at);
    return found;
}

bool OverlapsMesh(const CollisionMesh& mesh, const Frame& at, const CollisionShape& shape, const Frame& frame) {
    // One shape is brought into the mesh's space instead of each triangle into the world's.
    const Frame local = Relative(frame, at);
    const Convex other(shape, local);
    bool found = false;
    mesh.Tree().Query(shape.BoundsAt(local), BoundsTree::AnyKind, [&](uint32_t index) {
        // The query runs on after the answer is known, so the remaining triangles are passed over
        // cheaply.
        if (found)
            return;
        const Triangle& triangle = mesh.Triangles()[index];
        if (shape.kind == CollisionShape::Kind::Sphere) {
            const Vector3 apart = local.position - ClosestOnTriangle(triangle, local.position);
            found = apart.SqrMagnitude() < shape.radius * shape.radius;
        } else {
            Gap gap;
            found = !FindGap(other, {}, Convex(triangle), gap);
        }
    });
    return found;
}

} // namespace

bool CastSphere(const Vector3& origin, float radius, const Vector3& direction, float maxDistance,
                const CollisionShape& target, const Frame& at, ShapeHit& hit) {
    const auto inTarget = [&] {
        return Path{at.ToLocal(origin), at.ToLocalDirection(direction), maxDistance};
    };
    switch (target.kind) {
    case CollisionShape::Kind::Sphere:
    case CollisionShape::Kind::Capsule:
        // A sphere goes the way of a capsule whose piece of line has no length, and needs no
        // turning into the target's space.
        return HitRounded({origin, direction, maxDistance}, {at.position, at.y, target.halfLength, target.radius},
                          radius, hit);
    case CollisionShape::Kind::Box:
        if (!HitBox(inTarget(), target.halfSize, radius, hit))
            return false;
        hit = ToWorld(hit, at);
        return true;
    case CollisionShape::Kind::Mesh:
        break;
    }
    return HitMesh(*target.mesh, at, inTarget(), {radius, radius, radius}, hit,
                   [&](const Path& path, const Triangle& triangle, ShapeHit& next) {
                       return HitTriangle(path, triangle, radius, next);
                   });
}

bool CastShape(const CollisionShape& moving, const Frame& from, const Vector3& direction, float maxDistance,
               const CollisionShape& target, const Frame& at, ShapeHit& hit) {
    assert(moving.kind != CollisionShape::Kind::Mesh);
    if (moving.kind == CollisionShape::Kind::Sphere)
        return CastSphere(from.position, moving.radius, direction, maxDistance, target, at, hit);
    if (target.kind == CollisionShape::Kind::Sphere) {
        // The same movement, seen from the other side.
        if (!CastSphere(at.position, target.radius, -direction, maxDistance, moving, from, hit))
            return false;
        // The point was found with the moving shape still at its start and has to travel along. A
        // box reaching to x = 1 that moves along x towards a ball of radius 1 at x = 5 gives
        // distance 3 and point 1, which becomes 4, the near side of the ball.
        hit.point += direction * hit.distance;
        hit.normal = -hit.normal;
        return true;
    }
    if (target.kind != CollisionShape::Kind::Mesh)
        return HitConvex(Convex(moving, from), direction, maxDistance, Convex(target, at), hit);

    const Frame local = Relative(from, at);
    const Convex shape(moving, local);
    const Bounds bounds = moving.BoundsAt(local);
    return HitMesh(*target.mesh, at, {local.position, at.ToLocalDirection(direction), maxDistance},
                   (bounds.max - bounds.min) * 0.5f, hit,
                   [&](const Path& path, const Triangle& triangle, ShapeHit& next) {
                       // Triangles seen from behind are left out, as in HitTriangle, before the
                       // costlier search for the gap.
                       return Vector3::Dot(FaceNormal(triangle), path.direction) < 0 &&
                              HitConvex(shape, path.direction, path.maxDistance, Convex(triangle), next);
                   });
}

bool Overlap(const CollisionShape& a, const Frame& atA, const CollisionShape& b, const Frame& atB) {
    using Kind = CollisionShape::Kind;
    // Two meshes are never reported as overlapping.
    if (a.kind == Kind::Mesh)
        return b.kind != Kind::Mesh && OverlapsMesh(*a.mesh, atA, b, atB);
    if (b.kind == Kind::Mesh)
        return OverlapsMesh(*b.mesh, atB, a, atA);
    // ClosestPoint gives back the center itself when it lies within the other shape, so the
    // distance is then zero.
    if (a.kind == Kind::Sphere)
        return (atA.position - ClosestPoint(b, atB, atA.position)).SqrMagnitude() < a.radius * a.radius;
    // With the two exchanged, the sphere comes first and the case above answers.
    if (b.kind == Kind::Sphere)
        return Overlap(b, atB, a, atA);
    Gap gap;
    return !FindGap(Convex(a, atA), {}, Convex(b, atB), gap);
}

Vector3 ClosestPoint(const CollisionShape& shape, const Frame& at, const Vector3& point) {
    switch (shape.kind) {
    case CollisionShape::Kind::Box: {
        const Vector3 local = at.ToLocal(point);
        const Vector3 closest = Clamped(local, shape.halfSize);
        // A point within the box comes back exactly as given, without the rounding of the way
        // there and back, so that callers can compare.
        return closest == local ? point : at.ToWorld(closest);
    }
    case CollisionShape::Kind::Sphere:
    case CollisionShape::Kind::Capsule: {
        const Vector3 inner = Rounded{at.position, at.y, shape.halfLength, shape.radius}.OnAxis(point);
        const Vector3 outward = point - inner;
        const float distance = outward.Magnitude();
        // This also keeps a point right on the axis, at distance 0, from being divided by.
        return distance <= shape.radius ? point : inner + outward * (shape.radius / distance);
    }
    case CollisionShape::Kind::Mesh:
        break;
    }
    const Vector3 local = at.ToLocal(point);
    Vector3 closest = local;
    float nearest = std::numeric_limits<float>::infinity();
    // Goes through all the triangles without the tree, so the time grows with the mesh. The answer
    // lies on the surface even for a point enclosed by it, and a mesh without triangles gives the
    // point itself.
    for (const Triangle& triangle : shape.mesh->Triangles()) {
        const Vector3 candidate = ClosestOnTriangle(triangle, local);
        const float distance = (candidate - local).SqrMagnitude();
        if (distance < nearest) {
            nearest = distance;
            closest = candidate;
        }
    }
    return at.ToWorld(closest);
}

} // namespace Engine
