#pragma once

#include "engine/math/Vector.h"

namespace Engine {

// A rotation. Angles are degrees; a positive yaw turns clockwise seen from above.
struct Quaternion {
    REFLECTED_RECORD(Quaternion)

    float x = 0, y = 0, z = 0, w = 1;

    static constexpr Quaternion Identity() { return {}; }
    // Roll about z, then pitch about x, then yaw about y.
    static Quaternion Euler(float pitch, float yaw, float roll);
    static Quaternion Euler(const Vector3& angles) { return Euler(angles.x, angles.y, angles.z); }
    static Quaternion AngleAxis(float angle, const Vector3& axis);
    // Forward along the direction, up as near to the given up as it can be. Identity for a zero direction.
    static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::Up());
    static Quaternion FromToRotation(const Vector3& from, const Vector3& to);
    static Quaternion Slerp(const Quaternion& a, const Quaternion& b, float share);
    static Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float maxDegrees);
    static float Angle(const Quaternion& a, const Quaternion& b);
    static constexpr float Dot(const Quaternion& a, const Quaternion& b) {
        return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    }

    constexpr bool operator==(const Quaternion&) const = default;
    // Applies the right one first.
    constexpr Quaternion operator*(const Quaternion& o) const {
        return {w * o.x + x * o.w + y * o.z - z * o.y, w * o.y + y * o.w + z * o.x - x * o.z,
                w * o.z + z * o.w + x * o.y - y * o.x, w * o.w - x * o.x - y * o.y - z * o.z};
    }
    constexpr Vector3 operator*(const Vector3& v) const {
        const Vector3 u{x, y, z};
        const Vector3 t = Vector3::Cross(u, v) * 2.0f;
        return v + t * w + Vector3::Cross(u, t);
    }

    constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; }
    Quaternion Normalized() const;
    // Pitch, yaw and roll, each within [0, 360).
    Vector3 EulerAngles() const;
    // The second of these angles alone, which costs a third.
    float Yaw() const;

    std::string ToString() const;
};

} // namespace Engine
