/*
 * Holds two kinds of factor for game values. One counts in whole hundredths and works on integers;
 * the other is a float that carries its own rule for stacking with factors applied before it. Both
 * start out as 1, which changes nothing.
 */
#pragma once

#include "engine/reflect/Reflected.h"

#include <cmath>
#include <cstdint>

namespace Game {

// A factor that is exact in hundredths.
class PercentMultiplier {
public:
    REFLECTED_RECORD(PercentMultiplier)
    static constexpr int HUNDRED = 100;

    static PercentMultiplier FromHundreds(int hundredths) {
        PercentMultiplier multiplier;
        multiplier._hundredths = hundredths;
        return multiplier;
    }
    static PercentMultiplier FromFloatValue(float value) {
        // Rounded to the nearest hundredth: 1.256 becomes 126, where a bare cast would give 125.
        return FromHundreds(static_cast<int>(std::nearbyint(value * 100.0f)));
    }

    float FloatValue() const { return static_cast<float>(_hundredths) / 100.0f; }
    int Hundredths() const { return _hundredths; }
    // Cut towards zero.
    int Multiply(int value) const { return static_cast<int>(std::int64_t{value} * _hundredths / HUNDRED); }
    // The product is cut to hundredths again, so long chains lose a little: 1.15 times 1.15 is 115
    // * 115 / 100 = 132, not 132.25.
    PercentMultiplier operator*(PercentMultiplier other) const { return FromHundreds(Multiply(other._hundredths)); }

private:
    int _hundredths = HUNDRED;
};

enum class MultiplierStackType : std::int32_t { Multiply = 0, AddUp = 1 };

// A factor that either multiplies what others left or adds its share of the base value.
class FloatMultiplier {
public:
    REFLECTED_RECORD(FloatMultiplier)

    FloatMultiplier() = default;
    FloatMultiplier(float multiplier, MultiplierStackType stackType) : _value(multiplier), _stackType(stackType) {}

    float Value() const { return _value; }
    MultiplierStackType StackType() const { return _stackType; }
    float Multiply(float baseValue, float actualValue) const;

private:
    float _value = 1;
    MultiplierStackType _stackType = MultiplierStackType::Multiply;
};

} // namespace Game
