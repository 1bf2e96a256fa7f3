#include "content/buffs/BuffData.h"

#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"

DATA_ID_SOURCE(BuffId, BuffsDataCollection)

namespace Game {

REFLECT(BuffData::Visuals, Engine::NoBase, FIELD(symbol), FIELD(color))
REFLECT(BuffRelation, Engine::NoBase, FIELD(family), FIELD(action), FIELD(buffId))
REFLECT(BuffData, Data::AbstractData, FIELD(family), FIELD(type), FIELD(duration), FIELD(needToSyncDuration),
        FIELD(priority), FIELD(description), FIELD(visuals), FIELD(applyOnlyOnEnemies), FIELD(restrictions),
        FIELD(buffRelations), FIELD(canStack), FIELD(maxStackCount), FIELD(modificationType), FIELD(mult), FIELD(add),
        FIELD(percentAdd), FIELD(set), FIELD(period), FIELD(periodicAbsoluteAdd), FIELD(periodicPercentAdd))
REFLECT(BuffsDataCollection, Data::AbstractDataCollection)
REFLECT(BuffFamilyData, Engine::NoBase, FIELD(family), FIELD(hideInUI), FIELD(deactivatedFamilies))
REFLECT(BuffsConfig, Engine::ConfigAsset, FIELD(buffFamilies))

bool BuffData::ShowMult() const {
    return modificationType == ModificationType::MultAdd || modificationType == ModificationType::MultPercentAdd;
}

bool BuffData::ShowPeriod() const {
    return modificationType == ModificationType::PeriodicAbsoluteAdd || ShowPeriodicPercent();
}

bool BuffData::ShowPeriodicPercent() const {
    return modificationType == ModificationType::PeriodicPercentAdd ||
           modificationType == ModificationType::PeriodicRelativePercentAdd;
}

const BuffFamilyData* BuffsConfig::GetBuffFamily(BuffData::Family family) const {
    if (!_isCachesInited) {
        _isCachesInited = true;
        _buffFamiliesCache.fill(nullptr);
        for (const BuffFamilyData& data : buffFamilies)
            if (const auto index = static_cast<std::size_t>(data.family); index < FamiliesCount)
                _buffFamiliesCache[index] = &data;
    }
    const auto index = static_cast<std::size_t>(family);
    return index < FamiliesCount ? _buffFamiliesCache[index] : nullptr;
}

namespace {

const Data::ContentCheck effectCheck(+[](const BuffData& buff, std::string& message) {
    message = "it never has its effect: the period or the number of stacks is missing";
    return (!buff.ShowPeriod() || buff.period > 0) && (!buff.canStack || buff.maxStackCount > 1);
});

} // namespace

} // namespace Game
