/*
 * Registers the fields of both multipliers and applies a float factor by its stack type.
 */
#include "config/settings/Multipliers.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(PercentMultiplier, Engine::NoBase, FIELD(_hundredths))
REFLECT(FloatMultiplier, Engine::NoBase, FIELD(_value), FIELD(_stackType))

float FloatMultiplier::Multiply(float baseValue, float actualValue) const {
    if (_stackType == MultiplierStackType::Multiply)
        return _value * actualValue;
    // For 1.5, base 100 and 120 so far, AddUp gives 170, Multiply 180.
    return _stackType == MultiplierStackType::AddUp ? (_value - 1) * baseValue + actualValue : actualValue;
}

} // namespace Game
