/*
 * Provides vectors of two and three floats, with operators, lengths, products and blends built
 * from one another. Plain operators return new values, and the compound ones assign the result of
 * the plain ones. Lengths start from SqrMagnitude, which avoids the root where only a comparison
 * is needed. Short methods are inline here, while text output and the longer vector functions are
 * only declared.
 */
#pragma once

#include "engine/math/Mathf.h"
#include "engine/reflect/Reflected.h"

#include <string>

namespace Engine {

struct Vector2 {
    REFLECTED_RECORD(Vector2)

    float x = 0, y = 0;

    // Exact comparison without tolerance, so results that differ only by rounding are unequal.
    constexpr bool operator==(const Vector2&) const = default;
    constexpr Vector2 operator+(Vector2 o) const { return {x + o.x, y + o.y}; }
    constexpr Vector2 operator-(Vector2 o) const { return {x - o.x, y - o.y}; }
    constexpr Vector2 operator-() const { return {-x, -y}; }
    constexpr Vector2 operator*(float s) const { return {x * s, y * s}; }
    // Division by 0 gives infinities or NaN, which is why Normalized tests the length first.
    constexpr Vector2 operator/(float s) const { return {x / s, y / s}; }
    constexpr Vector2& operator+=(Vector2 o) { return *this = *this + o; }
    constexpr Vector2& operator-=(Vector2 o) { return *this = *this - o; }
    constexpr Vector2& operator*=(float s) { return *this = *this * s; }

    constexpr float SqrMagnitude() const { return x * x + y * y; }
    float Magnitude() const { return std::sqrt(SqrMagnitude()); }
    Vector2 Normalized() const {
        const float length = Magnitude();
        // (3, 4) has length 5 and becomes (0.6, 0.8); at 0.00001 or shorter the result is zero.
        return length > 1e-5f ? *this / length : Vector2();
    }
    static constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
    static float Distance(Vector2 a, Vector2 b) { return (a - b).Magnitude(); }
    static Vector2 Lerp(Vector2 a, Vector2 b, float share) { return a + (b - a) * Mathf::Clamp01(share); }

    std::string ToString() const;
};

// Left-handed: x to the right, y up, z forward. Metres where it is a position.
struct Vector3 {
    REFLECTED_RECORD(Vector3)

    float x = 0, y = 0, z = 0;

    static constexpr Vector3 One() { return {1, 1, 1}; }
    static constexpr Vector3 Up() { return {0, 1, 0}; }
    static constexpr Vector3 Forward() { return {0, 0, 1}; }
    static constexpr Vector3 Right() { return {1, 0, 0}; }

    // Exact as well. Comparing with Vector3() still works as a test after Normalized, since that
    // returns exact zeros for short vectors.
    constexpr bool operator==(const Vector3&) const = default;
    constexpr Vector3 operator+(const Vector3& o) const { return {x + o.x, y + o.y, z + o.z}; }
    constexpr Vector3 operator-(const Vector3& o) const { return {x - o.x, y - o.y, z - o.z}; }
    constexpr Vector3 operator-() const { return {-x, -y, -z}; }
    constexpr Vector3 operator*(float s) const { return {x * s, y * s, z * s}; }
    constexpr Vector3 operator/(float s) const { return {x / s, y / s, z / s}; }
    // The sum is complete before it is assigned, so a vector can be added to itself.
    constexpr Vector3& operator+=(const Vector3& o) { return *this = *this + o; }
    constexpr Vector3& operator-=(const Vector3& o) { return *this = *this - o; }
    constexpr Vector3& operator*=(float s) { return *this = *this * s; }

    constexpr float SqrMagnitude() const { return x * x + y * y + z * z; }
    float Magnitude() const { return std::sqrt(SqrMagnitude()); }
    // Zero for a vector too short to have a direction.
    Vector3 Normalized() const {
        const float length = Magnitude();
        return length > 1e-5f ? *this / length : Vector3();
    }

    static constexpr float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    // The order counts: Right() with Up() gives Forward(), and swapping them gives its negative.
    // Parallel vectors give zero.
    static constexpr Vector3 Cross(const Vector3& a, const Vector3& b) {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }
    // Multiplies component by component and stays a vector, unlike Dot.
    static constexpr Vector3 Scale(const Vector3& a, const Vector3& b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
    static float Distance(const Vector3& a, const Vector3& b) { return (a - b).Magnitude(); }
    // Degrees between the two, 0 to 180.
    static float Angle(const Vector3& a, const Vector3& b);
    // Positive when the axis points to the same side as Cross(from, to): from Right() to Up()
    // about Forward() is +90. An axis square to that product also counts as positive.
    static float SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis);
    static Vector3 Lerp(const Vector3& a, const Vector3& b, float share) { return a + (b - a) * Mathf::Clamp01(share); }
    // Lands exactly on the target once it is within the step.
    static Vector3 MoveTowards(const Vector3& current, const Vector3& target, float step);
    static Vector3 Project(const Vector3& vector, const Vector3& onNormal);
    // What is left of the vector after taking away its Project part; a normal near zero leaves it
    // unchanged.
    static Vector3 ProjectOnPlane(const Vector3& vector, const Vector3& planeNormal);
    static Vector3 ClampMagnitude(const Vector3& vector, float length);

    std::string ToString() const;
};

// Lets the factor stand on the left as well.
constexpr Vector3 operator*(float s, const Vector3& v) {
    return v * s;
}

} // namespace Engine
