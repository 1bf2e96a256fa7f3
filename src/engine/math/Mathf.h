#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Engine::Mathf {

inline constexpr float Pi = std::numbers::pi_v<float>;
inline constexpr float DegToRad = Pi / 180.0f;
inline constexpr float RadToDeg = 180.0f / Pi;

inline float Clamp01(float value) {
    return std::clamp(value, 0.0f, 1.0f);
}

// The share is held between 0 and 1.
inline float Lerp(float from, float to, float share) {
    return from + (to - from) * Clamp01(share);
}

inline float LerpUnclamped(float from, float to, float share) {
    return from + (to - from) * share;
}

inline float InverseLerp(float from, float to, float value) {
    return from == to ? 0.0f : Clamp01((value - from) / (to - from));
}

inline float MoveTowards(float current, float target, float step) {
    return std::abs(target - current) <= step ? target : current + std::copysign(step, target - current);
}

// The value within [0, length).
inline float Repeat(float value, float length) {
    return std::clamp(value - std::floor(value / length) * length, 0.0f, length);
}

// The shortest way from one angle to another, in degrees within (-180, 180].
inline float DeltaAngle(float from, float to) {
    const float delta = Repeat(to - from, 360.0f);
    return delta > 180.0f ? delta - 360.0f : delta;
}

inline float LerpAngle(float from, float to, float share) {
    return from + DeltaAngle(from, to) * Clamp01(share);
}

inline float MoveTowardsAngle(float current, float target, float step) {
    const float delta = DeltaAngle(current, target);
    return std::abs(delta) <= step ? target : MoveTowards(current, current + delta, step);
}

inline float SmoothStep(float from, float to, float share) {
    const float t = Clamp01(share);
    return from + (to - from) * (t * t * (3.0f - 2.0f * t));
}

// Follows a target like a damped spring without overshoot; velocity is kept by the caller between calls.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed, float deltaTime);
// The shorter way round.
inline float SmoothDampAngle(float current, float target, float& velocity, float smoothTime, float maxSpeed,
                             float deltaTime) {
    return SmoothDamp(current, current + DeltaAngle(current, target), velocity, smoothTime, maxSpeed, deltaTime);
}

// Equal but for rounding errors.
inline bool Approximately(float a, float b) {
    return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 1.1754944e-38f * 8.0f);
}

} // namespace Engine::Mathf
