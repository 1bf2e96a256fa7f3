#pragma once

#include "engine/math/Vector.h"

namespace Engine {

// A rectangle by its lower left corner and its size; y points up.
struct Rect {
    REFLECTED_RECORD(Rect)

    float x = 0, y = 0, width = 0, height = 0;

    constexpr bool operator==(const Rect&) const = default;
    constexpr Vector2 Min() const { return {x, y}; }
    constexpr Vector2 Max() const { return {x + width, y + height}; }
    constexpr Vector2 Size() const { return {width, height}; }
    constexpr Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    constexpr bool Contains(Vector2 point) const {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }

    static constexpr Rect FromCorners(Vector2 min, Vector2 max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }
    // What both have in common; without any area when they lie apart.
    Rect Intersect(const Rect& other) const {
        const Vector2 min{std::max(x, other.x), std::max(y, other.y)};
        const Vector2 max{std::min(x + width, other.x + other.width), std::min(y + height, other.y + other.height)};
        return FromCorners(min, {std::max(min.x, max.x), std::max(min.y, max.y)});
    }
};

} // namespace Engine
