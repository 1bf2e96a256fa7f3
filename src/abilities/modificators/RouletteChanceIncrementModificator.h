#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "content/abilities/ModificatorFormatter.h"

namespace Game {

// Raises the chances of one roulette. The server applies it; here it is only described.
class RouletteChanceIncrementModificator : public AbstractModificator {
    REFLECTED(RouletteChanceIncrementModificator)

public:
    enum class RouletteType : std::int32_t { COMMON = 0, UNCOMMON = 1, RARE = 2 };

    ModificatorApplicability Applicability() const override { return ModificatorApplicability::OnMeta; }
    int ValuesCount() const override { return 1; }
    RouletteType Roulette() const { return _rouletteType; }
    float Value() const { return _mult; }
    void Modify(Character&, int&) const override {}
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    Engine::Json ExportData() const override;

private:
    RouletteType _rouletteType = RouletteType::COMMON;
    float _mult = 0;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

} // namespace Game
