#pragma once

#include "engine/math/Vector.h"

namespace Utils {

class Math3D {
public:
    // Where two lines meet, each given by a point and a direction. False, with a zero point, when they are parallel or
    // pass each other.
    static bool LineLineIntersection(Engine::Vector3& intersection, const Engine::Vector3& linePoint1,
                                     const Engine::Vector3& lineVec1, const Engine::Vector3& linePoint2,
                                     const Engine::Vector3& lineVec2) {
        using Engine::Vector3;
        const Vector3 between = linePoint2 - linePoint1;
        const Vector3 normal = Vector3::Cross(lineVec1, lineVec2);
        const bool meet = std::abs(Vector3::Dot(between, normal)) < 0.0001f && normal.SqrMagnitude() > 0.0001f;
        intersection = meet ? linePoint1 + lineVec1 * (Vector3::Dot(Vector3::Cross(between, lineVec2), normal) /
                                                       normal.SqrMagnitude())
                            : Vector3();
        return meet;
    }
};

} // namespace Utils
