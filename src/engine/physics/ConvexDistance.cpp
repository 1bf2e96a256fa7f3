/*
 * Measures the gap between two convex forms, each taken as a core (a point, line, box or triangle)
 * with a radius around it. FindGap looks at all differences between points of the two cores and
 * closes in on the one nearest the origin, whose length is the distance between the cores. In each
 * round Farthest supplies a corner that lies further towards the origin, and Simplex finds the
 * nearest point among the corners and drops those it doesn't need. The radii are taken off at the
 * end.
 */
#include "engine/physics/ConvexDistance.h"

#include <cassert>
#include <cmath>
#include <limits>

namespace Engine {

namespace {

// The search below ends reliably only with more digits than a Vector3 has.
struct Exact {
    double x = 0, y = 0, z = 0;

    Exact() = default;
    Exact(double x, double y, double z) : x(x), y(y), z(z) {}
    explicit Exact(const Vector3& v) : x(v.x), y(v.y), z(v.z) {}
    explicit operator Vector3() const { return {static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)}; }
    Exact operator+(const Exact& o) const { return {x + o.x, y + o.y, z + o.z}; }
    Exact operator-(const Exact& o) const { return {x - o.x, y - o.y, z - o.z}; }
    Exact operator-() const { return {-x, -y, -z}; }
    Exact operator*(double s) const { return {x * s, y * s, z * s}; }
};

double Dot(const Exact& a, const Exact& b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

Exact Cross(const Exact& a, const Exact& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// The point of the core that lies farthest along a direction.
Exact Farthest(const Convex& form, const Exact& direction) {
    if (form.triangle) {
        Exact farthest((*form.triangle)[0]);
        for (int i = 1; i < 3; ++i) {
            const Exact corner((*form.triangle)[i]);
            if (Dot(corner, direction) > Dot(farthest, direction))
                farthest = corner;
        }
        return farthest;
    }
    Exact point(form.center);
    for (const Vector3& reach : form.reach) {
        const Exact side(reach);
        // Each half side is taken with the sign that leads farther along the direction. Half sides
        // 1, 2 and 3 along the axes and the direction (1, -1, 0) give the corner (1, -2, 3); on a
        // tie the side is added.
        point = Dot(side, direction) < 0 ? point - side : point + side;
    }
    return point;
}

// One to four points of the difference of two forms, and where among them the origin is nearest.
struct Simplex {
    // A point of the first form less one of the second. The second's point is kept so that the
    // final weights, which add up to 1, also give the place on the second form.
    struct Corner {
        Exact difference;
        Exact onSecond;
        double weight = 1;
    };

    // A Reduce that returns true leaves three corners at most, so there is room for the next one.
    Corner corners[4];
    int size = 0;

    Exact Nearest() const {
        Exact point;
        for (int i = 0; i < size; ++i)
            point = point + corners[i].difference * corners[i].weight;
        return point;
    }

    // Drops the corners that the nearest point does not need. False when the origin lies inside.
    bool Reduce() {
        switch (size) {
        case 1:
            corners[0].weight = 1;
            return true;
        case 2:
            return ReduceLine();
        case 3:
            return ReduceTriangle();
        default:
            return ReduceSolid();
        }
    }

private:
    void Keep(const Corner& a, double weight) {
        corners[0] = a;
        corners[0].weight = weight;
        size = 1;
    }
    void Keep(Corner a, Corner b, double shareOfB) {
        Keep(a, 1 - shareOfB);
        corners[1] = b;
        corners[1].weight = shareOfB;
        size = 2;
    }

    bool ReduceLine() {
        // Copies, since Keep writes over the corners.
        const Corner a = corners[0], b = corners[1];
        const Exact ab = b.difference - a.difference;
        // From (-1, 1, 0) to (3, 1, 0), along is 4 and length 16, so b gets a share of 0.25 and
        // the nearest point is (0, 1, 0). Two equal corners give 0 for both and end in the first
        // case, before the division.
        const double along = -Dot(a.difference, ab), length = Dot(ab, ab);
        if (along <= 0)
            Keep(a, 1);
        else if (along >= length)
            Keep(b, 1);
        else
            Keep(a, b, along / length);
        return true;
    }

    bool ReduceTriangle() {
        const Corner a = corners[0], b = corners[1], c = corners[2];
        const Exact ab = b.difference - a.difference, ac = c.difference - a.difference;
        // How far the origin lies along the two sides, seen from a, then from b, then from c. From
        // these, va, vb and vc are the weights of the corners before scaling; one that is negative
        // puts the origin beyond the opposite side. Corners (-1, -1, 0), (3, -1, 0) and (-1, 3, 0)
        // give 128, 64 and 64, so weights of 0.5, 0.25 and 0.25.
        const double d1 = -Dot(ab, a.difference), d2 = -Dot(ac, a.difference);
        const double d3 = -Dot(ab, b.difference), d4 = -Dot(ac, b.difference);
        const double d5 = -Dot(ab, c.difference), d6 = -Dot(ac, c.difference);
        const double va = d3 * d6 - d5 * d4, vb = d5 * d2 - d1 * d6, vc = d1 * d4 - d3 * d2;
        if (d1 <= 0 && d2 <= 0) {
            Keep(a, 1);
        } else if (d3 >= 0 && d4 <= d3) {
            Keep(b, 1);
        } else if (vc <= 0 && d1 >= 0 && d3 <= 0) {
            Keep(a, b, d1 / (d1 - d3));
        } else if (d6 >= 0 && d5 <= d6) {
            Keep(c, 1);
        } else if (vb <= 0 && d2 >= 0 && d6 <= 0) {
            Keep(a, c, d2 / (d2 - d6));
        } else if (va <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0) {
            Keep(b, c, (d4 - d3) / ((d4 - d3) + (d5 - d6)));
        } else {
            const double scale = 1 / (va + vb + vc);
            corners[0].weight = va * scale;
            corners[1].weight = vb * scale;
            corners[2].weight = vc * scale;
        }
        return true;
    }

    bool ReduceSolid() {
        // The faces are read from this copy, because the loop writes the best one so far over the
        // simplex itself.
        const Simplex solid = *this;
        double nearest = std::numeric_limits<double>::infinity();
        for (int left = 0; left < 4; ++left) {
            Simplex face;
            for (int i = 0; i < 4; ++i)
                if (i != left)
                    face.corners[face.size++] = solid.corners[i];
            const Exact& a = face.corners[0].difference;
            // Its direction may be either way, so the test below compares the origin's side with
            // that of the corner left out. A flat solid gives 0 there, and its faces are all
            // tried.
            const Exact normal = Cross(face.corners[1].difference - a, face.corners[2].difference - a);
            // Only a face with the origin on its outer side can be the nearest one.
            if (-Dot(a, normal) * Dot(solid.corners[left].difference - a, normal) > 0)
                continue;
            face.ReduceTriangle();
            const Exact point = face.Nearest();
            if (Dot(point, point) < nearest) {
                nearest = Dot(point, point);
                *this = face;
            }
        }
        // Still infinite when no face had the origin on its outer side, which means it lies
        // inside.
        return nearest < std::numeric_limits<double>::infinity();
    }
};

} // namespace

Convex::Convex(const CollisionShape& shape, const Frame& frame) : center(frame.position), radius(shape.radius) {
    assert(shape.kind != CollisionShape::Kind::Mesh);
    if (shape.kind == CollisionShape::Kind::Box) {
        reach[0] = frame.x * shape.halfSize.x;
        reach[1] = frame.y * shape.halfSize.y;
        reach[2] = frame.z * shape.halfSize.z;
    } else {
        // The core of a capsule is the line between the centres of its round ends. With a half
        // length of 0 it shrinks to the centre of a ball.
        reach[0] = frame.y * shape.halfLength;
    }
}

// Keeps a pointer to the triangle, which has to outlive this form.
Convex::Convex(const CollisionMesh::Triangle& triangle) : center(triangle[0]), triangle(&triangle) {}

// The algorithm of Gilbert, Johnson and Keerthi.
bool FindGap(const Convex& a, const Vector3& moved, const Convex& b, Gap& gap) {
    constexpr int MaxRounds = 64;
    constexpr double Touching = 1e-12;
    const Exact offset(moved);
    Simplex simplex;
    // A first guess at the direction, with the first form shifted by moved.
    Exact nearest = Exact(a.center) + offset - Exact(b.center);
    double distance = 0; // certainly free between the cores
    for (int round = 0; round < MaxRounds; ++round) {
        // Centres that coincide give no direction to begin with, so any will do. In later rounds
        // it means that the cores touch.
        if (Dot(nearest, nearest) < Touching) {
            if (round > 0)
                return false;
            nearest = {0, 1, 0};
        }
        Simplex::Corner corner;
        corner.onSecond = Farthest(b, nearest);
        corner.difference = Farthest(a, -nearest) + offset - corner.onSecond;
        const double length = std::sqrt(Dot(nearest, nearest));
        // No point of the difference lies nearer than the plane through this corner, so distance
        // is a lower bound while length is an upper one. The search ends when the two nearly meet;
        // the first round can't end it, since there are no corners yet.
        distance = Dot(nearest, corner.difference) / length;
        if (round > 0 && length - distance <= 1e-7 * length)
            break;
        simplex.corners[simplex.size++] = corner;
        if (!simplex.Reduce())
            return false;
        nearest = simplex.Nearest();
    }
    // Cores 2 apart with radii of 0.5 and 1 leave a width of 0.5. If the rounds run out, distance
    // is still a lower bound, so the gap comes out too small rather than too large.
    const double width = distance - a.radius - b.radius;
    if (width <= 0)
        return false;
    // Points from the second form to the first. Going one radius along it from the weighted core
    // point reaches the surface of the second.
    const Exact normal = nearest * (1 / std::sqrt(Dot(nearest, nearest)));
    Exact onSecond = normal * b.radius;
    for (int i = 0; i < simplex.size; ++i)
        onSecond = onSecond + simplex.corners[i].onSecond * simplex.corners[i].weight;
    gap = {static_cast<float>(width), Vector3(normal), Vector3(onSecond)};
    return true;
}

} // namespace Engine
