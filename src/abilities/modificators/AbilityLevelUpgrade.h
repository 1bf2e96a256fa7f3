#pragma once

#include "abilities/UpgradeableFloat.h"
#include "content/abilities/AbilityData.h"

namespace Game {

// What a level of the hero adds to an ability; level 0 stands for every level.
class AbilityLevelUpgrade {
public:
    REFLECTED_RECORD(AbilityLevelUpgrade)

    using UpgradeModifier = AbilityData::UpgradeModifier;
    using Functions = std::vector<std::unique_ptr<UpgradeableFloatCalculator::AbstractFunction>>;

    AbilityLevelUpgrade() = default;
    AbilityLevelUpgrade(int operatorLevel, std::vector<std::unique_ptr<UpgradeModifier>> modificators)
        : _operatorLevel(operatorLevel), _modificators(std::move(modificators)) {}

    int OperatorLevel() const { return _operatorLevel; }
    const std::vector<std::unique_ptr<UpgradeModifier>>& Modificators() const { return _modificators; }
    // For authors: one function for each modifier.
    void Calculate(int level, const Functions& calculateFunctions);

private:
    int _operatorLevel = 1;
    std::vector<std::unique_ptr<UpgradeModifier>> _modificators;
};

} // namespace Game
