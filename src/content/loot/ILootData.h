#pragma once

#include "content/loadout/CharacterSpawnData.h"
#include "engine/assets/AssetReference.h"
#include "engine/math/Color.h"

namespace Engine {
class Sprite;
}

namespace Game {

struct UniversalLootId;

namespace Loot {

enum class LootType : std::int32_t {
    Ability = 0,
    PrimaryWeapon = 1,
    SecondaryWeapon = 2,
    Perk = 3,
    WeaponModificators = 4,
    Ammo = 5,
    Medpack = 6,
    Count = 7
};

// What a character can pick up in battle, whatever tells of it.
class ILootData {
public:
    virtual ~ILootData() = default;

    virtual UniversalLootId UniversalId() const = 0;
    virtual LootType Type() const = 0;
    virtual CharacterSpawnData::Ability Ability() const = 0;
    virtual CharacterSpawnData::Weapon Weapon() const = 0;
    virtual bool Consumable() const = 0;  // it can be found again
    virtual bool NeedSpawner() const = 0; // it is an object of the battle
    virtual Engine::Color BackColor() const = 0;
    virtual bool UseAssetReference() const = 0; // in place of the sprite
    virtual Engine::AssetReferenceAtlasedSprite SpriteReference() const = 0;
    virtual Engine::Sprite* Sprite() const = 0;
    virtual std::string NameLocKey() const = 0;
};

enum class EntryType : std::int32_t { Loot = 0, List = 1, SmartList = 2 };

class ILootDropList;

// An entry of a list: a thing, or a list that is drawn from in its turn.
class ILootDropListEntry {
public:
    virtual ~ILootDropListEntry() = default;

    virtual EntryType Type() const = 0;
    virtual UniversalLootId LootId() const = 0;
    virtual const ILootDropList* LootDropListData() const = 0;
    virtual int Weight() const = 0;
    virtual bool UseParameterTable() const = 0; // in place of the weight
    virtual const std::vector<int>& WeightTable() const = 0;
};

// What loot is drawn from, whatever tells of it.
class ILootDropList {
public:
    virtual ~ILootDropList() = default;

    virtual std::vector<const ILootDropListEntry*> DropList() const = 0;
    virtual std::string Name() const = 0;
    virtual bool Smart() const = 0; // it gives its entries one after another
};

} // namespace Loot

namespace BattleRoyale {

// The loot that the document of the running match brought along, by index.
class BattleRoyaleLootDataStorage {
public:
    virtual ~BattleRoyaleLootDataStorage() = default;

    virtual Loot::ILootData* GetLootData(int index) const = 0;
};

} // namespace BattleRoyale
} // namespace Game
