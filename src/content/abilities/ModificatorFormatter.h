#pragma once

#include <cstdint>
#include <string>

namespace Game {

// Shows how much a modificator changes: "+15%", "-2", in the interface's green.
class ModificatorFormatter {
public:
    enum class ValueType : std::uint8_t {
        MultiplicativePercent = 0, // 1.15: 15 % more
        InversePercent = 1,        // 0.8 of the time: 25 % faster
        Integer = 2,
        AdditivePercent = 3, // 0.15: 15 % more
        NegativeInteger = 4  // shown with the opposite sign
    };

    static std::string FormatValue(float value, ValueType localizationType);
    // For a modificator with a single value: empty for any other index.
    static std::string FormatOnlyValue(int valueIndex, float value, ValueType localizationType);
    static int GetBonusValueAsMultiplicativePercent(float value);
    static int GetBonusValueAsAdditivePercent(float value);
    static float GetBonusValueAsSpeed(float value);
};

} // namespace Game
