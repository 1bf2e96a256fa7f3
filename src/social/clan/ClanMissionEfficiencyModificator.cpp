/*
 * Puts a talent's bonus for clan missions into words and exports it; GetHeroProgressPower in
 * ClanMissionData is where the bonus counts.
 */
#include "social/clan/ClanMissionEfficiencyModificator.h"

#include "config/model/Export.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(ClanMissionEfficiencyModificator, AbstractModificator, FIELD(_mult), FIELD(_valueDescriptionType))

std::string ClanMissionEfficiencyModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    // Only index 0 has a value, in line with ValuesCount(); others give an empty text.
    return valueIndex == 0 ? ModificatorFormatter::FormatValue(_mult, _valueDescriptionType) : std::string();
}

Engine::Json ClanMissionEfficiencyModificator::ExportData() const {
    return Data::ExportRecord({{"type", "clan_mission_efficiency_modificator"}, {"multiplicator", _mult}});
}

} // namespace Game
