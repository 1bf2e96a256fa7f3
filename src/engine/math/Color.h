/*
 * Holds a colour as four floats and does its arithmetic channel by channel, opacity included,
 * without clamping the results.
 */
#pragma once

#include "engine/math/Mathf.h"
#include "engine/reflect/Reflected.h"

namespace Engine {

// Red, green, blue and opacity, each 0 to 1.
struct Color {
    REFLECTED_RECORD(Color)

    float r = 0, g = 0, b = 0, a = 0;

    static constexpr Color White() { return {1, 1, 1, 1}; }
    static constexpr Color Black() { return {0, 0, 0, 1}; }

    constexpr bool operator==(const Color&) const = default;
    constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    // Opacity is scaled too: White() * 0.5 gives 0.5 in all four channels.
    constexpr Color operator*(float s) const { return {r * s, g * s, b * s, a * s}; }

    static Color Lerp(const Color& from, const Color& to, float share) {
        // A share of 1.5 counts as 1, so the blend can't pass either end.
        const float t = Mathf::Clamp01(share);
        return {from.r + (to.r - from.r) * t, from.g + (to.g - from.g) * t, from.b + (to.b - from.b) * t,
                from.a + (to.a - from.a) * t};
    }
};

} // namespace Engine
