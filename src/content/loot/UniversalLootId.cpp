/*
 * Resolves a loot id to its data and its name. The type of the id picks the source, the running
 * match's storage or the configuration, and an id without a source gives null data.
 */
#include "content/loot/UniversalLootId.h"

#include "config/model/AbstractDataCollection.h"
#include "engine/world/World.h"

namespace Game {

namespace {

// Being constinit, it is ready before any dynamic initializer runs, so other statics may reach it.
constinit const Engine::WorldLocal<BattleRoyale::BattleRoyaleLootDataStorage*> lootStorage;

} // namespace

const UniversalLootId UniversalLootId::InvalidId;

BattleRoyale::BattleRoyaleLootDataStorage*& UniversalLootId::BattleRoyaleLootStorage() {
    return *lootStorage;
}

Loot::ILootData* UniversalLootId::GetData() const {
    if (type == Type::MatchInfo)
        return BattleRoyaleLootStorage() ? BattleRoyaleLootStorage()->GetLootData(id) : nullptr;
    // The cast gives null both for a missing source and for one that isn't loot.
    return type == Type::Fixed ? dynamic_cast<Loot::ILootData*>(Data::LootId(id).GetSource()) : nullptr;
}

std::string UniversalLootId::Name() const {
    // Match loot goes by its number: id 7 is named "7".
    if (type != Type::Fixed)
        return std::to_string(id);
    if (id == 0)
        return "NONE";
    const Data::AbstractDataCollection* loot = Data::LootId::DataCollection();
    return loot ? loot->GetElementNameByValue(id, false) : std::string();
}

} // namespace Game
