#pragma once

#include "battle_net/WireRecord.h"
#include "config/ids/Ids.h"
#include "content/loot/ILootData.h"

#include <string>

namespace Game {

// Names loot of either source: a record of the configuration, or what the running match brought along.
struct UniversalLootId : Vexnet::WireRecord<UniversalLootId> {
    enum class Type : std::int32_t { Fixed = 0, MatchInfo = 1 };

    constexpr UniversalLootId() = default;
    constexpr explicit UniversalLootId(int lootId) : type(Type::MatchInfo), id(lootId) {}
    constexpr explicit UniversalLootId(Data::LootId lootId) : id(lootId.Value()) {}

    static const UniversalLootId InvalidId;

    // The running match's loot, set by the mode that has it; it must outlive the match.
    static BattleRoyale::BattleRoyaleLootDataStorage*& BattleRoyaleLootStorage();

    constexpr bool IsValidValue() const { return type == Type::MatchInfo || (type == Type::Fixed && id != 0); }
    // None when the source doesn't know it.
    Loot::ILootData* GetData() const;
    std::string Name() const;

    void Fields(Vexnet::Wire& wire) {
        wire.Bits(type, 8);
        wire.Bits(id, 32);
    }

    bool operator==(const UniversalLootId&) const = default;

    Type type = Type::Fixed;
    int id = 0;
};

} // namespace Game

template <>
struct std::hash<Game::UniversalLootId> {
    std::size_t operator()(const Game::UniversalLootId& loot) const noexcept {
        return std::hash<std::int64_t>()(static_cast<std::int64_t>(loot.type) << 32 ^ loot.id);
    }
};
