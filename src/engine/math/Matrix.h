#pragma once

#include "engine/math/Quaternion.h"

namespace Engine {

// Column-major, as the graphics card reads it: m[column * 4 + row].
struct Matrix4 {
    float m[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

    static Matrix4 Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
    // Looks along the rotation's forward axis; depth runs from -1 to 1.
    static Matrix4 View(const Vector3& position, const Quaternion& rotation);
    static Matrix4 Perspective(float verticalDegrees, float aspect, float nearPlane, float farPlane);
    static Matrix4 Orthographic(float height, float aspect, float nearPlane, float farPlane);

    Matrix4 operator*(const Matrix4& right) const;
};

} // namespace Engine
