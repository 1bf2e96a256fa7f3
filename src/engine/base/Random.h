#pragma once

#include "engine/math/Vector.h"

#include <cstdint>
#include <string>

namespace Engine {

// A small, fast generator whose numbers depend on the seed alone.
class Random {
public:
    explicit Random(std::uint64_t seed = 1) { Seed(seed); }

    // The world's generator for everything that decides a match.
    static Random& Rules();
    // The world's generator for what is only seen or heard.
    static Random& Looks();

    void Seed(std::uint64_t seed);
    std::uint64_t Next();

    // From the first, up to but not including the second; the first when the range is empty.
    int Range(int from, int until);
    // Both ends included.
    float Range(float from, float to) { return from + (to - from) * Value(); }
    // 0 to 1.
    float Value() { return static_cast<float>(Next() >> 40) * (1.0f / 16777215.0f); }

    Vector2 InsideUnitCircle();
    Vector3 InsideUnitSphere();

private:
    std::uint64_t _state = 0;
};

// A text that no machine has made before, in the form 01234567-89ab-4cde-8f01-23456789abcd.
std::string NewGuid();

} // namespace Engine
