#include "content/abilities/ModificatorFormatter.h"

#include "content/look/UIConfig.h"
#include "core/text/Percent.h"
#include "engine/base/Format.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace Game {

namespace {

// The value as its seven leading digits say it, in hundredths rounded down: 1.15 counts as exactly that, though its
// binary form lies below.
int Hundredths(float value, double subtracted) {
    char digits[32];
    std::snprintf(digits, sizeof digits, "%.6e", static_cast<double>(value));
    const double hundredths = (std::strtod(digits, nullptr) - subtracted) * 100;
    const double nearest = std::nearbyint(hundredths);
    return static_cast<int>(std::abs(hundredths - nearest) < 1e-6 ? nearest : std::floor(hundredths));
}

std::string Signed(int value) {
    return (value > 0 ? "+" : "") + std::to_string(value);
}

std::string Colored(const std::string& value) {
    return UIConfig::GetColorizedString(value, UIConfig::Instance().greenColor);
}

} // namespace

int ModificatorFormatter::GetBonusValueAsMultiplicativePercent(float value) {
    return Hundredths(value, 1);
}

int ModificatorFormatter::GetBonusValueAsAdditivePercent(float value) {
    return Hundredths(value, 0);
}

float ModificatorFormatter::GetBonusValueAsSpeed(float value) {
    return std::floor(100 / value - 100);
}

std::string ModificatorFormatter::FormatValue(float value, ValueType localizationType) {
    switch (localizationType) {
    case ValueType::MultiplicativePercent:
        return Colored(Percent(Signed(GetBonusValueAsMultiplicativePercent(value))));
    case ValueType::InversePercent:
        return Colored(Percent(Signed(static_cast<int>(GetBonusValueAsSpeed(value)))));
    case ValueType::Integer:
        return Colored(Signed(static_cast<int>(std::nearbyint(value))));
    case ValueType::AdditivePercent:
        return Colored(Percent(Signed(GetBonusValueAsAdditivePercent(value))));
    case ValueType::NegativeInteger:
        return Colored(Signed(static_cast<int>(std::nearbyint(-value))));
    }
    return {};
}

std::string ModificatorFormatter::FormatOnlyValue(int valueIndex, float value, ValueType localizationType) {
    return valueIndex == 0 ? FormatValue(value, localizationType) : std::string();
}

} // namespace Game
