#include "config/settings/Multipliers.h"

#include "engine/reflect/Reflect.h"

#include <cctype>

namespace Game {

REFLECT(PercentMultiplier, Engine::NoBase, FIELD(_hundredths))
REFLECT(FloatMultiplier, Engine::NoBase, FIELD(_value), FIELD(_stackType))

float FloatMultiplier::Multiply(float baseValue, float actualValue) const {
    if (_stackType == MultiplierStackType::Multiply)
        return _value * actualValue;
    return _stackType == MultiplierStackType::AddUp ? (_value - 1) * baseValue + actualValue : actualValue;
}

std::string StringEnumLowercase::CamelToSnake(std::string_view name) {
    std::string text;
    for (std::size_t i = 0; i < name.size(); ++i) {
        const auto c = static_cast<unsigned char>(name[i]);
        if (i > 0 && i + 1 < name.size() && std::isupper(c) && std::islower(static_cast<unsigned char>(name[i + 1])))
            text += '_';
        text += static_cast<char>(std::tolower(c));
    }
    return text;
}

} // namespace Game
