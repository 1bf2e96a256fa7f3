#include "abilities/modificators/RouletteChanceIncrementModificator.h"

#include "engine/reflect/Reflect.h"

#include <cmath>

namespace Game {

REFLECT(RouletteChanceIncrementModificator, AbstractModificator, FIELD(_rouletteType), FIELD(_mult),
        FIELD(_valueDescriptionType))

std::string RouletteChanceIncrementModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return valueIndex == 0 ? ModificatorFormatter::FormatValue(_mult, _valueDescriptionType) : std::string();
}

Engine::Json RouletteChanceIncrementModificator::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("type", "roulette_chance_increment_modificator");
    json.Set("roulette_index", static_cast<int>(_rouletteType));
    json.Set("multiplicator", std::nearbyint((double{_mult} - 1) * 100) / 100);
    return json;
}

} // namespace Game
