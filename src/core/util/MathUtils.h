#pragma once

#include "engine/math/Vector.h"

#include <cstdint>
#include <limits>

namespace Utils {

class VectorUtils {
public:
    // A point just beside the given one.
    static Engine::Vector3 Near(const Engine::Vector3& v) { return {v.x + 0.0001f, v.y + 0.0001f, v.z + 0.0001f}; }
    static Engine::Vector2 Near(Engine::Vector2 v) { return {v.x + 0.0001f, v.y + 0.0001f}; }

    // Counter-clockwise when y points up.
    static Engine::Vector2 Rotate(Engine::Vector2 v, float degrees) {
        const float radians = degrees * Engine::Mathf::DegToRad;
        const float sin = std::sin(radians), cos = std::cos(radians);
        return {v.x * cos - v.y * sin, v.x * sin + v.y * cos};
    }
};

class MathUtils {
public:
    // Whatever a server sends: what is out of reach becomes the nearest whole number that T has.
    template <class T>
    static T Whole(double value) {
        constexpr T least = std::numeric_limits<T>::min(), most = std::numeric_limits<T>::max();
        if (value >= static_cast<double>(most))
            return most;
        return value > static_cast<double>(least) ? static_cast<T>(value) : least;
    }

    // The sign follows the arguments': no absolute value is taken.
    static int GreatestCommonDivisor(int a, int b) {
        std::int64_t x = a, y = b;
        while (y != 0) {
            const std::int64_t rest = x % y;
            x = y;
            y = rest;
        }
        return static_cast<int>(x);
    }

    static int LeastCommonMultiple(int a, int b) {
        const std::int64_t divisor = GreatestCommonDivisor(a, b);
        return divisor == 0 ? 0 : static_cast<int>(a / divisor * b);
    }
};

} // namespace Utils
