#pragma once

namespace Game::Loot {

// What a character can pick up in battle, whatever tells of it.
class ILootData {
public:
    virtual ~ILootData() = default;
};

} // namespace Game::Loot

namespace Game::BattleRoyale {

// The loot that the document of the running match brought along, by index.
class BattleRoyaleLootDataStorage {
public:
    virtual ~BattleRoyaleLootDataStorage() = default;

    virtual Loot::ILootData* GetLootData(int index) const = 0;
};

} // namespace Game::BattleRoyale
