#include "engine/graphics/Meshes.h"

#include <cmath>

namespace Engine {

namespace {

// A surface that turns about the y axis, from a profile of radius, height and slope.
struct ProfilePoint {
    float radius, height, normalOut, normalUp;
};

Mesh Revolve(const std::vector<ProfilePoint>& profile, int sides) {
    Mesh mesh;
    for (const ProfilePoint& point : profile)
        for (int side = 0; side <= sides; ++side) {
            const float angle = 2 * Mathf::Pi * static_cast<float>(side) / static_cast<float>(sides);
            const float x = std::sin(angle), z = std::cos(angle);
            mesh.vertices.push_back({{x * point.radius, point.height, z * point.radius},
                                     {x * point.normalOut, point.normalUp, z * point.normalOut}});
        }
    const int row = sides + 1;
    const auto add = [&](int a, int b, int c) {
        for (const int corner : {a, b, c})
            mesh.triangles.push_back(static_cast<std::uint16_t>(corner));
    };
    constexpr float nothing = 1e-4f;
    for (int ring = 0; ring + 1 < static_cast<int>(profile.size()); ++ring) {
        const ProfilePoint &from = profile[static_cast<std::size_t>(ring)],
                           &to = profile[static_cast<std::size_t>(ring) + 1];
        if (from.radius == to.radius && from.height == to.height)
            continue; // an edge, where only the slope changes
        for (int side = 0; side < sides; ++side) {
            const int a = ring * row + side, b = a + 1, c = a + row, d = c + 1;
            if (from.radius > nothing)
                add(a, b, c);
            if (to.radius > nothing)
                add(b, d, c);
        }
    }
    return mesh;
}

std::vector<ProfilePoint> Dome(float radius, float centre, float from, float to, int rings) {
    std::vector<ProfilePoint> points;
    for (int i = 0; i <= rings; ++i) {
        const float angle = (from + (to - from) * static_cast<float>(i) / static_cast<float>(rings)) * Mathf::DegToRad;
        const float out = std::cos(angle), up = std::sin(angle);
        points.push_back({radius * out, centre + radius * up, out, up});
    }
    return points;
}

void AddFace(Mesh& mesh, const Vector3& normal, const Vector3& right) {
    const Vector3 up = Vector3::Cross(normal, right);
    const auto first = static_cast<std::uint16_t>(mesh.vertices.size());
    for (const float y : {-0.5f, 0.5f})
        for (const float x : {-0.5f, 0.5f})
            mesh.vertices.push_back({normal * 0.5f + right * x + up * y, normal});
    for (const int corner : {0, 1, 2, 1, 3, 2})
        mesh.triangles.push_back(static_cast<std::uint16_t>(first + corner));
}

// Of many squares, so that lamps light the ground between its corners.
Mesh MakePlane() {
    constexpr int Squares = 24, Row = Squares + 1;
    Mesh mesh;
    for (int z = 0; z <= Squares; ++z)
        for (int x = 0; x <= Squares; ++x)
            mesh.vertices.push_back(
                {{static_cast<float>(x) / Squares - 0.5f, 0, static_cast<float>(z) / Squares - 0.5f}, Vector3::Up()});
    for (int z = 0; z < Squares; ++z)
        for (int x = 0; x < Squares; ++x)
            for (const int corner : {0, Row, 1, 1, Row, Row + 1})
                mesh.triangles.push_back(static_cast<std::uint16_t>(z * Row + x + corner));
    return mesh;
}

} // namespace

Mesh MakeShape(Shape shape, int sides) {
    const int rings = sides * 2 / 5;
    Mesh mesh;
    switch (shape) {
    case Shape::Box:
        for (const float sign : {-1.0f, 1.0f}) {
            AddFace(mesh, Vector3::Right() * sign, Vector3::Up());
            AddFace(mesh, Vector3::Up() * sign, Vector3::Forward());
            AddFace(mesh, Vector3::Forward() * sign, Vector3::Right());
        }
        return mesh;
    case Shape::Plane:
        return MakePlane();
    case Shape::Sphere:
        return Revolve(Dome(0.5f, 0, -90, 90, rings), sides);
    case Shape::Cylinder:
        return Revolve({{0, -0.5f, 0, -1},
                        {0.5f, -0.5f, 0, -1},
                        {0.5f, -0.5f, 1, 0},
                        {0.5f, 0.5f, 1, 0},
                        {0.5f, 0.5f, 0, 1},
                        {0, 0.5f, 0, 1}},
                       sides);
    case Shape::Capsule: {
        auto profile = Dome(0.5f, -0.5f, -90, 0, rings);
        for (const ProfilePoint& point : Dome(0.5f, 0.5f, 0, 90, rings))
            profile.push_back(point);
        return Revolve(profile, sides);
    }
    }
    return mesh;
}

} // namespace Engine
