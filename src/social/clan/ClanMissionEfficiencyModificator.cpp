#include "social/clan/ClanMissionEfficiencyModificator.h"

#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(ClanMissionEfficiencyModificator, AbstractModificator, FIELD(_mult), FIELD(_valueDescriptionType))

std::string ClanMissionEfficiencyModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return valueIndex == 0 ? ModificatorFormatter::FormatValue(_mult, _valueDescriptionType) : std::string();
}

} // namespace Game
