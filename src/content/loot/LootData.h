#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/loadout/CharacterSpawnData.h"
#include "content/loot/ILootData.h"
#include "content/loot/UniversalLootId.h"
#include "meta/ItemRarity.h"

namespace Game {

class AbstractModificator;
class Perk;

// Something that boxes in battle hold.
class LootData : public Data::AbstractData, public Loot::ILootData {
    REFLECTED(LootData)

public:
    using LootType = Loot::LootType;

    Data::LootId LootId() const { return Data::LootId(id); }
    bool IsWeapon() const { return type == LootType::PrimaryWeapon || type == LootType::SecondaryWeapon; }

    UniversalLootId UniversalId() const override { return UniversalLootId(LootId()); }
    LootType Type() const override { return type; }
    CharacterSpawnData::Ability Ability() const override { return ability; }
    CharacterSpawnData::Weapon Weapon() const override;
    bool Consumable() const override { return consumable; }
    bool NeedSpawner() const override { return type == LootType::Ability || IsWeapon(); }
    Engine::Color BackColor() const override;
    bool UseAssetReference() const override { return useAssetReference; }
    Engine::AssetReferenceAtlasedSprite SpriteReference() const override { return spriteReference; }
    Engine::Sprite* Sprite() const override { return sprite; }
    std::string NameLocKey() const override { return nameLocKey; }

    // Authoring check: what its type needs is there, and its picture once.
    bool Validate(std::string& message) const;

    LootType type = LootType::Ability;
    Meta::ItemRarity rarityGrade = Meta::ItemRarity::Common;
    bool overrideRarityColor = false;
    Engine::Color backColor = Engine::Color::White();
    bool consumable = false; // it can be found again
    std::string nameLocKey;
    std::string description;
    Data::WeaponId weaponId;
    CharacterSpawnData::Ability ability;
    Perk* perk = nullptr;
    std::vector<AbstractModificator*> weaponModificators;
    bool useAssetReference = false;
    Engine::Sprite* sprite = nullptr;
    Engine::AssetReferenceAtlasedSprite spriteReference;
};

class LootCollection : public Data::DataCollection<LootCollection> {
    REFLECTED(LootCollection)
};

// One of the things or lists that a list draws from.
struct LootDropListEntry : Loot::ILootDropListEntry {
    REFLECTED_RECORD(LootDropListEntry)

    using EntryType = Loot::EntryType;

    EntryType Type() const override { return type; }
    UniversalLootId LootId() const override { return UniversalLootId(lootId); }
    const Loot::ILootDropList* LootDropListData() const override;
    int Weight() const override { return weight; }
    bool UseParameterTable() const override { return useParameterTable; }
    const std::vector<int>& WeightTable() const override { return weightTable; }
    bool IsList() const { return type != EntryType::Loot; }

    // Authoring check: a list is there, and is smart exactly where it should be.
    bool ValidateDropList(std::string& message) const;

    EntryType type = EntryType::Loot;
    int weight = 0;
    Data::LootId lootId;
    Data::LootDropListId lootDropList;
    bool useParameterTable = false;
    std::vector<int> weightTable; // by the caller's parameter, in place of the weight
};

// A place for what the match's document brings.
struct LootDropListEntryPreset {
    REFLECTED_RECORD(LootDropListEntryPreset)

    enum class Type : std::int32_t {
        Abilities = 0,
        T1_Primary = 1,
        T1_Secondary = 2,
        T2_Primary = 3,
        T2_Secondary = 4,
        T3_Primary = 5,
        T3_Secondary = 6,
        T4_Primary = 7,
        T4_Secondary = 8,
        T5_Primary = 9,
        T5_Secondary = 10,
        T6_Primary = 11,
        T6_Secondary = 12
    };

    Type preset = Type::Abilities;
    bool useParameterTable = false;
    int weight = 0;
    std::vector<int> weightTable;
};

// What loot is drawn from. A smart list gives its entries one after another.
class LootDropListData : public Data::AbstractData, public Loot::ILootDropList {
    REFLECTED(LootDropListData)

public:
    Data::LootDropListId LootDropListId() const { return Data::LootDropListId(id); }
    std::vector<const Loot::ILootDropListEntry*> DropList() const override;
    std::string Name() const override;
    bool Smart() const override { return smart; }

    bool smart = false;
    std::vector<LootDropListEntry> dropList;
    std::vector<LootDropListEntryPreset> lootListPresets;
};

class LootDropListCollection : public Data::DataCollection<LootDropListCollection> {
    REFLECTED(LootDropListCollection)
};

namespace Loot {

class LootHelper {
public:
    // All that a list and the lists in it can give, in their order. Smart lists don't count.
    static std::vector<LootData*> GetLootFromList(Data::LootDropListId id);
};

} // namespace Loot
} // namespace Game
