#pragma once

#include "battle/loot/LootSpawner.h"
#include "content/loot/ILootData.h"
#include "content/loot/UniversalLootId.h"

namespace Game::Loot {

// Something that one player can find. Weapons and abilities are there, hidden, from the beginning of the match.
class LootItem {
public:
    explicit LootItem(const ILootData& data);

    UniversalLootId LootId() const { return _lootData.UniversalId(); }
    std::string Name() const { return LootId().Name(); }
    bool Consumable() const { return _lootData.Consumable(); }
    Loot::LootType LootType() const { return _lootData.Type(); }
    // None for other things.
    CharacterSpawnData::Weapon Weapon() const { return _lootData.Weapon(); }

    void GiveLoot(Character& character);
    // He has it already, or can carry no more of it.
    bool IsInVainFor(const Character& character) const;

    bool HasLoot = true; // nobody has taken it, or there is always more

private:
    const ILootData& _lootData;
    Engine::Ref<Game::LootSpawner> _lootSpawner; // none for what is no object of the battle
};

} // namespace Game::Loot
