/*
 * Decides whether points and spheres lie in the cone, and picks random points on its far cap.
 * World positions are first brought into the transform's space, where the apex is the origin and z
 * runs along the axis. Queries read the current values, which the setters, Lerp and Mult change
 * until ResetModifiedValues is called. Multipliers passed to a query count for that call alone.
 */
#include "characters/geometry/EllipticCone.h"

#include "engine/base/Random.h"
#include "engine/scene/Transform.h"

namespace Utils {

using namespace Engine;

REFLECT(EllipticCone, Component, FIELD(_heightResettable), FIELD(_horizontalFlatnessResettable),
        FIELD(_horizontalAngleResettable), FIELD(_verticalAngleResettable), FIELD(_alwaysCheckForMaxDistance),
        FIELD(_heightBuffsDistance), FIELD(_drawGizmos), FIELD(_gizmosRays), FIELD(_gizmosLayers), FIELD(_gizmosColor))

void EllipticCone::ResetModifiedValues() {
    _heightResettable.Reset();
    _horizontalFlatnessResettable.Reset();
    _horizontalAngleResettable.Reset();
    _verticalAngleResettable.Reset();
}

void EllipticCone::Lerp(const EllipticCone& a, const EllipticCone& b, float t) {
    SetHeight(Mathf::Lerp(a.Height(), b.Height(), t));
    SetHorizontalFlatness(Mathf::Lerp(a.HorizontalFlatness(), b.HorizontalFlatness(), t));
    SetHorizontalAngle(Mathf::Lerp(a.HorizontalAngle(), b.HorizontalAngle(), t));
    SetVerticalAngle(Mathf::Lerp(a.VerticalAngle(), b.VerticalAngle(), t));
}

// Builds on the current values, so repeated calls compound unless ResetModifiedValues comes
// between. At t 0 the factors are 1; a height of 1.5 in the other cone at t 0.5 multiplies this
// height by 1.25.
void EllipticCone::Mult(const EllipticCone& a, float t) {
    SetHeight(Height() * Mathf::Lerp(1, a.Height(), t));
    SetHorizontalFlatness(HorizontalFlatness() * Mathf::Lerp(1, a.HorizontalFlatness(), t));
    SetHorizontalAngle(HorizontalAngle() * Mathf::Lerp(1, a.HorizontalAngle(), t));
    SetVerticalAngle(VerticalAngle() * Mathf::Lerp(1, a.VerticalAngle(), t));
}

bool EllipticCone::IsInside(const Vector3& position, float horizontalAngleMult, float verticalAngleMult,
                            float heightMult) const {
    return IsInsideLocal(GetTransform().InverseTransformPoint(position), horizontalAngleMult, verticalAngleMult,
                         heightMult);
}

bool EllipticCone::IsInside(const Vector3& position, float radius, float horizontalAngleMult, float verticalAngleMult,
                            float heightMult) const {
    if (radius <= 0)
        return IsInside(position, horizontalAngleMult, verticalAngleMult, heightMult);
    const Vector3 toApex = WorldPosition() - position;
    // A sphere around the apex counts at once, which also keeps a zero vector from being
    // normalized. Otherwise the sphere's point nearest to the apex is tested.
    return toApex.Magnitude() < radius ||
           IsInside(position + toApex.Normalized() * radius, horizontalAngleMult, verticalAngleMult, heightMult);
}

bool EllipticCone::IsInsideLocal(Vector3 local, float horizontalAngleMult, float verticalAngleMult,
                                 float heightMult) const {
    float length = Height() * heightMult;
    // Must read y before it is set to 0 below. With height 10, a point 2 below the axis is reached
    // up to 12.
    if (_heightBuffsDistance && local.y < 0)
        length -= local.y;
    if (_alwaysCheckForMaxDistance)
        local.y = 0;
    if (local.z < 0 || local.Magnitude() > length ||
        Vector3::Angle(Vector3::Forward(), local) > VerticalAngle() * verticalAngleMult)
        return false;

    const float halfWidth = std::abs(length * std::sin(HorizontalAngle() * horizontalAngleMult * Mathf::DegToRad));
    if (std::abs(local.x) > halfWidth)
        return false;
    // Beyond flatFrom the width check above is enough; nearer than that, the sides form a triangle
    // from the apex. Length 10, angle 30 and flatness 0.25 give a half-width of 5, reached at z
    // 7.5.
    const float flatFrom = length * (1 - HorizontalFlatness());
    return local.z >= flatFrom ||
           IsPointInTriangle({local.x, local.z}, {}, {halfWidth, flatFrom}, {-halfWidth, flatFrom});
}

float EllipticCone::GetBaseAngle(float angle, float horizontalAngleMult, float verticalAngleMult) const {
    const float horizontal = HorizontalAngle() * horizontalAngleMult, vertical = VerticalAngle() * verticalAngleMult;
    const float radians = angle * Mathf::DegToRad;
    // The radius of an ellipse in polar form: 40 horizontal and 20 vertical give about 25.3 at 45
    // degrees. A zero width would otherwise divide by zero.
    const float width = std::hypot(horizontal * std::cos(radians), vertical * std::sin(radians));
    return width > 0 ? horizontal * vertical / width : 0;
}

Vector3 EllipticCone::GetRandomDirectionLocal(float horizontalAngleMult, float verticalAngleMult, float heightMult,
                                              bool useXDistribution, float xValue, Random& random) const {
    // The square root spreads points evenly over the disc; without it they would crowd round the
    // centre.
    const float radius = std::sqrt(random.Value());
    const float angle = random.Value() * 2 * Mathf::Pi;
    float across = radius * std::cos(angle), up = radius * std::sin(angle);
    if (useXDistribution) {
        // An xValue of 0.75 gives across 0.5, where the disc reaches 0.87 up and down. Clamping to
        // that column keeps the point within the cap.
        across = 2 * xValue - 1;
        const float column = std::sqrt(std::max(0.0f, 1 - across * across));
        up = std::clamp(up, -column, column);
    }
    const float length = Height() * heightMult;
    const float x = across * length * std::abs(std::sin(HorizontalAngle() * horizontalAngleMult * Mathf::DegToRad));
    const float y = up * length * std::abs(std::sin(VerticalAngle() * verticalAngleMult * Mathf::DegToRad));
    return {x, y, std::sqrt(std::max(0.0f, length * length - x * x - y * y))};
}

Vector3 EllipticCone::GetRandomDirection(float horizontalAngleMult, float verticalAngleMult, float heightMult,
                                         bool useXDistribution, float xValue, Random& random) const {
    return GetTransform().TransformPoint(
        GetRandomDirectionLocal(horizontalAngleMult, verticalAngleMult, heightMult, useXDistribution, xValue, random));
}

Vector3 EllipticCone::GetDirection(float heightMult) const {
    return GetTransform().TransformPoint({0, 0, Height() * heightMult});
}

void EllipticCone::LookAt(const Vector3& target) {
    GetTransform().LookAt(target);
}

bool EllipticCone::IsPointInTriangle(Vector2 point, Vector2 a, Vector2 b, Vector2 c) {
    const bool side = Sign(point, c, b) < 0;
    // The three edges must be walked the same way round for their signs to be comparable. With the
    // corners from IsInsideLocal inside is negative, so a point exactly on a slanted side is
    // outside.
    return side == (Sign(point, b, a) < 0) && side == (Sign(point, a, c) < 0);
}

float EllipticCone::Sign(Vector2 p, Vector2 q, Vector2 r) {
    return (p.x - r.x) * (q.y - r.y) - (q.x - r.x) * (p.y - r.y);
}

} // namespace Utils
