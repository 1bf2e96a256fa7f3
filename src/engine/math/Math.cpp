/*
 * Lists the fields of the math types for reflection and holds their longer functions: damping,
 * vector angles and projections, and rotations made from angles, axes or directions and turned
 * back into angles. Callers give and get degrees; radians stay inside. Lengths near zero are
 * caught before a division and give a zero vector, the identity or an angle of 0. EulerAngles
 * takes its yaw from Yaw, so the two agree.
 */
#include "engine/math/Color.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Rect.h"
#include "engine/math/Vector.h"

#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

namespace Engine {

REFLECT(Vector2, NoBase, FIELD(x), FIELD(y))
REFLECT(Rect, NoBase, FIELD(x), FIELD(y), FIELD(width), FIELD(height))
REFLECT(Vector3, NoBase, FIELD(x), FIELD(y), FIELD(z))
REFLECT(Quaternion, NoBase, FIELD(x), FIELD(y), FIELD(z), FIELD(w))
REFLECT(Color, NoBase, FIELD(r), FIELD(g), FIELD(b), FIELD(a))

float Mathf::SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed,
                        float deltaTime) {
    if (deltaTime <= 0)
        return current;
    // Keeps omega finite when the caller passes a time of 0.
    smoothTime = std::max(0.0001f, smoothTime);
    const float omega = 2.0f / smoothTime;
    const float x = omega * deltaTime;
    // Approximates exp(-x) without calling it: for x = 1 it gives 1 / 2.715, about 0.368.
    const float decay = 1.0f / (1.0f + x + 0.48f * x * x + 0.235f * x * x * x);
    const float reach = maxSpeed * smoothTime;
    // Only this much of the gap is chased, which limits the speed; the rest stays in held and is
    // added back below.
    const float change = std::clamp(current - target, -reach, reach);
    const float held = current - change;
    const float drive = (velocity + omega * change) * deltaTime;
    velocity = (velocity - omega * drive) * decay;
    float result = held + (change + drive) * decay;
    // True when the result has reached or passed the target from either side. Stopping there and
    // dropping the velocity prevents overshoot.
    if ((target - current > 0) == (result > target)) {
        result = target;
        velocity = 0;
    }
    return result;
}

std::string Vector2::ToString() const {
    return Format("({0:0.00}, {1:0.00})", x, y);
}

std::string Vector3::ToString() const {
    return Format("({0:0.00}, {1:0.00}, {2:0.00})", x, y, z);
}

float Vector3::Angle(const Vector3& a, const Vector3& b) {
    const float lengths = std::sqrt(a.SqrMagnitude() * b.SqrMagnitude());
    if (lengths < 1e-15f)
        return 0;
    // Rounding can push the quotient slightly past 1, where acos would give NaN.
    return std::acos(std::clamp(Dot(a, b) / lengths, -1.0f, 1.0f)) * Mathf::RadToDeg;
}

float Vector3::SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis) {
    return Dot(axis, Cross(from, to)) < 0 ? -Angle(from, to) : Angle(from, to);
}

Vector3 Vector3::MoveTowards(const Vector3& current, const Vector3& target, float step) {
    const Vector3 way = target - current;
    const float distance = way.Magnitude();
    // The test for 0 matters with a negative step, which moves away from the target and would
    // otherwise divide by zero when already there.
    return distance <= step || distance == 0 ? target : current + way * (step / distance);
}

Vector3 Vector3::Project(const Vector3& vector, const Vector3& onNormal) {
    const float square = onNormal.SqrMagnitude();
    // Dividing by the squared length lets the normal have any length: (3, 4, 0) onto (2, 0, 0) is
    // 2 * 6 / 4 along x, so (3, 0, 0).
    return square < 1e-15f ? Vector3() : onNormal * (Dot(vector, onNormal) / square);
}

Vector3 Vector3::ProjectOnPlane(const Vector3& vector, const Vector3& planeNormal) {
    return vector - Project(vector, planeNormal);
}

Vector3 Vector3::ClampMagnitude(const Vector3& vector, float length) {
    return vector.SqrMagnitude() > length * length ? vector.Normalized() * length : vector;
}

namespace {

// About an axis of length 1. Most angles of people and things are 0.
Quaternion Turn(float angle, const Vector3& axis) {
    // A quaternion stores half the angle: 90 degrees about up gives y and w of about 0.7071.
    const float half = angle * Mathf::DegToRad * 0.5f;
    const Vector3 v = axis * (half == 0 ? half : std::sin(half));
    return {v.x, v.y, v.z, half == 0 ? 1 : std::cos(half)};
}

} // namespace

Quaternion Quaternion::Euler(float pitch, float yaw, float roll) {
    // The rightmost factor acts first, so reordering these changes the result.
    return Turn(yaw, Vector3::Up()) * Turn(pitch, Vector3::Right()) * Turn(roll, Vector3::Forward());
}

Quaternion Quaternion::AngleAxis(float angle, const Vector3& axis) {
    const Vector3 unit = axis.Normalized();
    return unit == Vector3() ? Quaternion() : Turn(angle, unit);
}

Quaternion Quaternion::LookRotation(const Vector3& forward, const Vector3& up) {
    const Vector3 z = forward.Normalized();
    if (z == Vector3())
        return {};
    Vector3 x = Vector3::Cross(up, z).Normalized();
    // Up is parallel to forward or zero, so it can't fix the roll; the shortest turn from the
    // forward axis is taken instead.
    if (x == Vector3())
        return FromToRotation(Vector3::Forward(), z);
    const Vector3 y = Vector3::Cross(z, x);
    // The rotation whose axes are x, y and z, by its largest component.
    const float trace = x.x + y.y + z.z;
    // The trace is 4 * w * w - 1, so here w is above one half and is a good divisor. Otherwise the
    // largest diagonal entry picks x, y or z, which keeps the root away from 0.
    if (trace > 0) {
        const float s = 0.5f / std::sqrt(trace + 1.0f);
        return Quaternion{(y.z - z.y) * s, (z.x - x.z) * s, (x.y - y.x) * s, 0.25f / s};
    }
    if (x.x > y.y && x.x > z.z) {
        const float s = 2.0f * std::sqrt(1.0f + x.x - y.y - z.z);
        return Quaternion{0.25f * s, (y.x + x.y) / s, (z.x + x.z) / s, (y.z - z.y) / s};
    }
    if (y.y > z.z) {
        const float s = 2.0f * std::sqrt(1.0f + y.y - x.x - z.z);
        return Quaternion{(y.x + x.y) / s, 0.25f * s, (z.y + y.z) / s, (z.x - x.z) / s};
    }
    const float s = 2.0f * std::sqrt(1.0f + z.z - x.x - y.y);
    return Quaternion{(z.x + x.z) / s, (z.y + y.z) / s, 0.25f * s, (x.y - y.x) / s};
}

Quaternion Quaternion::FromToRotation(const Vector3& from, const Vector3& to) {
    const Vector3 a = from.Normalized(), b = to.Normalized();
    const float dot = Vector3::Dot(a, b);
    // For opposite directions the cross product vanishes and 1 + dot is near 0. Any perpendicular
    // axis serves for the half turn; Up steps in when the direction lies along Right.
    if (dot < -0.999999f) {
        Vector3 axis = Vector3::Cross(Vector3::Right(), a);
        if (axis.SqrMagnitude() < 1e-6f)
            axis = Vector3::Cross(Vector3::Up(), a);
        return AngleAxis(180, axis);
    }
    const Vector3 axis = Vector3::Cross(a, b);
    // Adding 1 to w halves the angle once normalized: at 90 degrees the axis part and w are both 1
    // and become 0.7071 each.
    return Quaternion{axis.x, axis.y, axis.z, 1.0f + dot}.Normalized();
}

Quaternion Quaternion::Slerp(const Quaternion& a, const Quaternion& b, float share) {
    share = Mathf::Clamp01(share);
    float dot = Dot(a, b);
    // A quaternion and its negative are the same rotation. Flipping one when the dot is negative
    // takes the shorter way.
    const float sign = dot < 0 ? -1.0f : 1.0f;
    dot *= sign;
    float fromShare = 1.0f - share, toShare = share;
    // For nearly equal rotations the sine would be close to 0, so the linear shares are kept and
    // Normalized corrects the length.
    if (dot < 0.9995f) {
        const float angle = std::acos(dot);
        const float sine = std::sin(angle);
        fromShare = std::sin(fromShare * angle) / sine;
        toShare = std::sin(toShare * angle) / sine;
    }
    toShare *= sign;
    return Quaternion{a.x * fromShare + b.x * toShare, a.y * fromShare + b.y * toShare, a.z * fromShare + b.z * toShare,
                      a.w * fromShare + b.w * toShare}
        .Normalized();
}

Quaternion Quaternion::RotateTowards(const Quaternion& from, const Quaternion& to, float maxDegrees) {
    const float angle = Angle(from, to);
    // With 90 degrees between them and a limit of 30, the share is one third. An angle of 0 must
    // not reach the division.
    return angle == 0 ? to : Slerp(from, to, std::min(1.0f, maxDegrees / angle));
}

float Quaternion::Angle(const Quaternion& a, const Quaternion& b) {
    const float dot = std::min(std::abs(Dot(a, b)), 1.0f);
    return dot > 0.999999f ? 0.0f : std::acos(dot) * 2.0f * Mathf::RadToDeg;
}

Quaternion Quaternion::Normalized() const {
    const float length = std::sqrt(Dot(*this, *this));
    return length < 1e-12f ? Quaternion() : Quaternion{x / length, y / length, z / length, w / length};
}

namespace {

float SineOfPitch(const Quaternion& q) {
    return std::clamp(2.0f * (q.w * q.x - q.y * q.z), -1.0f, 1.0f);
}

// Looking straight up or down, yaw and roll turn about one axis: all of it counts as yaw.
bool IsUpright(float sineOfPitch) {
    return !(std::abs(sineOfPitch) > 0.99999f);
}

float WholeTurn(float angle) {
    const float turned = Mathf::Repeat(angle, 360.0f);
    // Repeat can return 360 itself: a tiny negative angle plus 360 rounds to it. This keeps the
    // range below 360.
    return turned >= 360.0f ? 0.0f : turned;
}

} // namespace

Vector3 Quaternion::EulerAngles() const {
    const float sine = SineOfPitch(*this);
    if (!IsUpright(sine))
        return {WholeTurn(std::copysign(90.0f, sine)), Yaw(), 0};
    return {WholeTurn(std::asin(sine) * Mathf::RadToDeg), Yaw(),
            WholeTurn(std::atan2(2.0f * (w * z + x * y), 1.0f - 2.0f * (x * x + z * z)) * Mathf::RadToDeg)};
}

float Quaternion::Yaw() const {
    // Near the vertical, y and w are the cosine and sine parts of half the combined turn up to a
    // common factor, so twice their atan2 gives it whole.
    return WholeTurn((IsUpright(SineOfPitch(*this)) ? std::atan2(2.0f * (w * y + x * z), 1.0f - 2.0f * (x * x + y * y))
                                                    : 2.0f * std::atan2(y, w)) *
                     Mathf::RadToDeg);
}

std::string Quaternion::ToString() const {
    return Format("({0:0.00000}, {1:0.00000}, {2:0.00000}, {3:0.00000})", x, y, z, w);
}

} // namespace Engine
