/*
 * Builds the matrices that place, view and project points, and multiplies them. Vectors count as
 * columns, so in a product the right matrix acts first: projection * view * placement.
 */
#include "engine/math/Matrix.h"

#include <cmath>

namespace Engine {

Matrix4 Matrix4::Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    const Vector3 x = rotation * Vector3::Right() * scale.x;
    const Vector3 y = rotation * Vector3::Up() * scale.y;
    const Vector3 z = rotation * Vector3::Forward() * scale.z;
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

Matrix4 Matrix4::View(const Vector3& position, const Quaternion& rotation) {
    const Quaternion back = rotation.Inverse();
    // Undoes a placement at this position and rotation, so the viewer lands on the origin. Inverse
    // only flips signs, so the rotation must have length 1.
    return Place(back * -position, back, Vector3::One());
}

// The world is left-handed: what lies ahead has a positive z.
Matrix4 Matrix4::Perspective(float verticalDegrees, float aspect, float nearPlane, float farPlane) {
    const float scale = 1 / std::tan(verticalDegrees * Mathf::DegToRad / 2);
    const float depth = farPlane - nearPlane;
    // The lone 1 copies z into w for the later divide. With near 1 and far 3, z = 1 gives (2 - 3)
    // / 1 = -1 and z = 3 gives (6 - 3) / 3 = 1.
    return {{scale / aspect, 0, 0, 0, 0, scale, 0, 0, 0, 0, (farPlane + nearPlane) / depth, 1, 0, 0,
             -2 * farPlane * nearPlane / depth, 0}};
}

Matrix4 Matrix4::Orthographic(float height, float aspect, float nearPlane, float farPlane) {
    // Near and far must differ, as depth is a divisor.
    const float depth = farPlane - nearPlane;
    return {{2 / (height * aspect), 0, 0, 0, 0, 2 / height, 0, 0, 0, 0, 2 / depth, 0, 0, 0,
             -(farPlane + nearPlane) / depth, 1}};
}

Matrix4 Matrix4::operator*(const Matrix4& right) const {
    Matrix4 product;
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 4; ++row) {
            float sum = 0;
            for (int i = 0; i < 4; ++i)
                sum += m[i * 4 + row] * right.m[column * 4 + i];
            product.m[column * 4 + row] = sum;
        }
    return product;
}

} // namespace Engine
