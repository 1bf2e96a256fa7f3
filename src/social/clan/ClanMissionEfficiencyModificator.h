#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "content/abilities/ModificatorFormatter.h"

namespace Game {

// Brings a clan more points on its missions. It changes nothing in a battle.
class ClanMissionEfficiencyModificator : public AbstractModificator {
    REFLECTED(ClanMissionEfficiencyModificator)

public:
    ModificatorApplicability Applicability() const override { return ModificatorApplicability::OnMeta; }
    int ValuesCount() const override { return 1; }
    // Added to the 1 of a hero without talents.
    float Value() const { return _mult; }
    void Modify(Character&, int&) const override {}
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    Engine::Json ExportData() const override;

private:
    float _mult = 1;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

} // namespace Game
