#include "content/loot/UniversalLootId.h"

#include "config/model/AbstractDataCollection.h"

namespace Game {

const UniversalLootId UniversalLootId::InvalidId;

std::string UniversalLootId::Name() const {
    if (type != Type::Fixed)
        return std::to_string(id);
    if (id == 0)
        return "NONE";
    const Data::AbstractDataCollection* collection = Data::LootId::DataCollection();
    return collection ? collection->GetElementNameByValue(id, false) : std::string();
}

} // namespace Game
