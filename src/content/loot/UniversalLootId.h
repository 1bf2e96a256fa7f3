#pragma once

#include "battle_net/WireRecord.h"
#include "config/ids/Ids.h"

#include <cstdint>
#include <functional>
#include <string>

namespace Game {

// Names loot that a character can pick up: a record of the configuration, or an item that was made for this match.
struct UniversalLootId : Vexnet::WireRecord<UniversalLootId> {
    enum class Type : std::int32_t {
        Fixed = 0,    // a record's id
        MatchInfo = 1 // a place in the loot of the match
    };

    static const UniversalLootId InvalidId;

    UniversalLootId() = default;
    explicit UniversalLootId(int lootId) : type(Type::MatchInfo), id(lootId) {}
    explicit UniversalLootId(Data::LootId lootId) : id(lootId.Value()) {}

    bool IsValidValue() const { return type == Type::MatchInfo || (type == Type::Fixed && id != 0); }
    // For logs.
    std::string Name() const;

    void Fields(Vexnet::Wire& wire) {
        wire.Bits(type, 8);
        wire.Bits(id, 32);
    }
    bool operator==(const UniversalLootId&) const = default;

    Type type = Type::Fixed;
    std::int32_t id = 0;
};

} // namespace Game

template <>
struct std::hash<Game::UniversalLootId> {
    std::size_t operator()(const Game::UniversalLootId& loot) const noexcept {
        return static_cast<std::size_t>(loot.id) * 2 + static_cast<std::size_t>(loot.type);
    }
};
