/*
 * Turns a level into a number through a table with one entry per level. The table is either read
 * with the other fields or filled once from a formula, which is then dropped, so lookups need only
 * the table. Multipliers pair such a number with the way it stacks, and the accuracy modificator
 * applies one to a character's accuracy.
 */
#include "abilities/UpgradeableFloat.h"

#include "account/Account.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/ModificatorsLogic.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Calculator = UpgradeableFloatCalculator;

REFLECT(Calculator::AbstractFunction, Engine::Reflected)
REFLECT(Calculator::PolynomialFunction, Calculator::AbstractFunction, FIELD(_a), FIELD(_b), FIELD(_c), FIELD(_d))
REFLECT(Calculator::PolynomialFunctionWithRoundToMultiple, Calculator::PolynomialFunction, FIELD(_mult), FIELD(digits))
REFLECT(Calculator::ExponentialFunction, Calculator::AbstractFunction, FIELD(_a), FIELD(_b), FIELD(_c))
REFLECT(UpgradeableFloatCalculator, Engine::NoBase, FIELD(levelsCount), FIELD(function))
REFLECT(UpgradeableFloat::Multiplier, Engine::NoBase, FIELD(level, Engine::NoPatch), FIELD(value))
REFLECT(UpgradeableFloat, Engine::NoBase, FIELD(_values), FIELD(_calculator, Engine::NoPatch))
REFLECT(UpgradeableFloatMultiplier, Engine::NoBase, FIELD(_type), FIELD(_values))
REFLECT(UpgradeableMultAccuracyModificator, AbstractModificator, FIELD(_upgradeableMultiplier), FIELD(_class))

float Calculator::PolynomialFunction::Calculate(int level) const {
    const double l = level;
    return static_cast<float>(_a * l * l * l + _b * l * l + _c * l + _d);
}

// Rounds down to a step of _mult, which digits makes finer. With _mult 5, a polynomial value of
// 23.7 gives 4.74, which becomes 4 and then 20 for digits 0, or 4.7 and then 23.5 for digits 1.
float Calculator::PolynomialFunctionWithRoundToMultiple::Calculate(int level) const {
    const auto mult = static_cast<float>(_mult);
    return Floor(PolynomialFunction::Calculate(level) / mult, digits) * mult;
}

// Writes the message only on failure.
bool Calculator::PolynomialFunctionWithRoundToMultiple::ValidateMult(int mult, std::string& message) {
    if (mult == 0)
        message = "can't be 0";
    return mult != 0;
}

void Calculator::PolynomialFunctionWithRoundToMultiple::AfterFieldsRead() {
    if (std::string message; !ValidateMult(_mult, message))
        Engine::Log::Error("_mult {0}", message);
}

float Calculator::ExponentialFunction::Calculate(int level) const {
    return static_cast<float>(_a * std::exp(_b * level) + _c);
}

// Rounds toward minus infinity, so -1.25 with one digit becomes -1.3, not -1.2.
float Calculator::Floor(float value, int digits) {
    const auto power = static_cast<float>(std::pow(10.0, digits));
    return std::floor(power * value) / power;
}

std::string UpgradeableFloat::Multiplier::ValueLabel() const {
    return Engine::Format("Level {0}", level);
}

float UpgradeableFloat::GetValue(int level) const {
    if (_values.empty())
        return 1;
    // Level 1 sits at index 0. In a table of three, level 0 gives the first entry and level 7 the
    // last. The check for an empty table must come first, as the clamp needs an upper bound of at
    // least 0.
    return _values[std::clamp(level - 1, 0, static_cast<int>(_values.size()) - 1)].value;
}

float UpgradeableFloat::GetValueByCharacterLevel(const Character* character) const {
    if (character && character->battleLogic)
        return GetValue(character->battleLogic->HeroLevel());
    Engine::Log::Warning("Couldn't get character level to choose value! Using level 1.");
    return GetValue(1);
}

// Without a function the old table stays. New entries carry level 0 until UpdateLevels numbers
// them.
void UpgradeableFloat::RecalculateValues() {
    if (!_calculator.function) {
        Engine::Log::Error("No function is chosen - can't calculate values!");
        return;
    }
    _values.clear();
    for (int level = 1; level <= _calculator.levelsCount; ++level)
        _values.push_back({0, _calculator.function->Calculate(level)});
}

void UpgradeableFloat::UpdateLevels() {
    for (std::size_t i = 0; i < _values.size(); ++i)
        _values[i].level = static_cast<int>(i) + 1;
}

// A table that was read wins over the formula. Once the calculator is gone, another call returns
// at once, so a table emptied later stays empty and GetValue gives 1.
void UpgradeableFloat::AfterFieldsRead() {
    if (!_calculator.function)
        return;
    if (_values.empty()) {
        RecalculateValues();
        UpdateLevels();
    }
    _calculator = {}; // a patch may empty the table
}

FloatMultiplier UpgradeableFloatMultiplier::GetMultiplierByHeroLevel(Data::HeroId hero) const {
    return GetMultiplier(Account::Instance().GetHeroLevel(hero));
}

void UpgradeableMultAccuracyModificator::Modify(Character& character, int&) const {
    CharacterLogic::ModificatorsLogic& values = *character.modificators;
    const FloatMultiplier multiplier = _upgradeableMultiplier.GetMultiplierByCharacterLevel(&character);
    if (!_class.IsValidValue()) {
        values.accuracyMult = multiplier.Multiply(1, values.accuracyMult);
        return;
    }
    // The first modificator for a class starts from the general accuracy of that moment, later
    // ones from the class's own value. With a general 1.2, a new class starts at 1.2, but one
    // already at 1.5 goes on from 1.5.
    float& ofClass = values.accuracyMults.try_emplace(_class, values.accuracyMult).first->second;
    ofClass = multiplier.Multiply(1, ofClass);
}

} // namespace Game
