/*
 * Holds the loot that is made for a single match and the lists that offer it. MatchLoot owns the
 * items and, for each player, one list per kind. The entries of those lists carry only ids, which
 * lead back to the items through GetLootData. A CombinedLootDropList sets such lists beside the
 * configured entries and owns neither, so both have to outlive it.
 */
#pragma once

#include "content/loot/LootData.h"
#include "content/loot/LootVisualsConfig.h"
#include "session/MatchInfo.h"

#include <deque>
#include <map>

namespace Game {
class BattleRoyaleData;
}

namespace Game::Loot {

// A weapon or an ability from the match's document.
class MatchInfoLootData : public ILootData {
public:
    // The number is the item's index in MatchLoot's storage and becomes its id.
    MatchInfoLootData(const PlayerData::Ability& ability, int number);
    MatchInfoLootData(const PlayerData::Weapon& weapon, int number);

    UniversalLootId UniversalId() const override { return _id; }
    LootType Type() const override { return _type; }
    // Only the gear that matches Type() is filled from the document, so look at the type before
    // using this or Weapon().
    CharacterSpawnData::Ability Ability() const override { return _ability; }
    CharacterSpawnData::Weapon Weapon() const override { return _weapon; }
    bool Consumable() const override { return false; }
    bool NeedSpawner() const override { return true; }
    Engine::Color BackColor() const override { return Look().backColor; }
    bool UseAssetReference() const override { return Look().useAssetReference; }
    Engine::AssetReferenceAtlasedSprite SpriteReference() const override { return Look().spriteReference; }
    Engine::Sprite* Sprite() const override { return Look().icon; }
    std::string NameLocKey() const override { return Look().nameLocKey; }

private:
    const LootVisualsConfig::LootUIData& Look() const;

    UniversalLootId _id;
    LootType _type;
    CharacterSpawnData::Ability _ability;
    CharacterSpawnData::Weapon _weapon;
    // Filled by Look() at first use, and mutable because the getters that need it are const.
    mutable std::optional<LootVisualsConfig::LootUIData> _lootUIData;
};

// An entry that is made for a match.
struct MatchInfoLootDropListEntry : ILootDropListEntry {
    // A single item, with a weight of 1 and no list behind it.
    explicit MatchInfoLootDropListEntry(const UniversalLootId& loot) : lootId(loot) {}
    // A whole list as one entry. The weights are copied from the preset, but of the list only the
    // address is kept, so it has to stay alive and in place.
    MatchInfoLootDropListEntry(const LootDropListEntryPreset& preset, const ILootDropList& list)
        : list(&list), weight(preset.weight), useParameterTable(preset.useParameterTable),
          weightTable(preset.weightTable) {}

    // The pointer alone decides the kind, and lootId is set only for an entry without a list.
    EntryType Type() const override { return list ? EntryType::List : EntryType::Loot; }
    UniversalLootId LootId() const override { return lootId; }
    const ILootDropList* LootDropListData() const override { return list; }
    int Weight() const override { return weight; }
    bool UseParameterTable() const override { return useParameterTable; }
    const std::vector<int>& WeightTable() const override { return weightTable; }

    UniversalLootId lootId;
    const ILootDropList* list = nullptr;
    int weight = 1;
    bool useParameterTable = false;
    std::vector<int> weightTable;
};

// What the document has for one player of one kind.
struct MatchInfoPresetLootDropList : ILootDropList {
    std::vector<const ILootDropListEntry*> DropList() const override;
    std::string Name() const override { return std::string(Engine::EnumName(Preset)); }
    bool Smart() const override { return false; }

    LootDropListEntryPreset::Type Preset{};
    // DropList gives out pointers into this vector, so they hold only until it grows.
    std::vector<MatchInfoLootDropListEntry> entries;
};

// The configured list with the player's own ones in their places.
class CombinedLootDropList : public ILootDropList {
public:
    CombinedLootDropList(std::string name, const LootDropListData& data,
                         const std::vector<MatchInfoPresetLootDropList>& presetLists);

    std::vector<const ILootDropListEntry*> DropList() const override;
    std::string Name() const override { return _name; }
    bool Smart() const override { return false; }

private:
    std::string _name;
    const LootDropListData& _data;
    // Filled once in the constructor, with one entry for each configured preset that the player
    // has a list for.
    std::vector<MatchInfoLootDropListEntry> _generated;
};

} // namespace Game::Loot

namespace Game::BattleRoyale {

// The loot that a match's document brings, numbered. As long as it lives, loot ids lead to it.
class MatchLoot : public BattleRoyaleLootDataStorage {
public:
    using PresetLists = std::vector<Loot::MatchInfoPresetLootDropList>;

    MatchLoot(const MatchInfo& matchInfo, const BattleRoyaleData& data);
    ~MatchLoot() override;

    // The invalid id for a player without one.
    UniversalLootId GetStartingLoot(std::string_view playerId) const;
    // Throws std::out_of_range for a player who wasn't in the match.
    const PresetLists& GetPresetListsForPlayer(const PlayerData& player) const;
    // Logs an error and gives null for a number outside the storage.
    Loot::ILootData* GetLootData(int index) const override;

private:
    template <class Gear>
    UniversalLootId Add(const Gear& gear);

    // Mutable because GetLootData is const but hands out pointers to non-const items. Adding at
    // the end of a deque doesn't move what is already in it.
    mutable std::deque<Loot::MatchInfoLootData> _miLootDataStorage; // by number
    // With std::less<> the map can be searched by a string_view without making a string first.
    std::map<std::string, PresetLists, std::less<>> _generatedDropListsForPlayers;
    std::map<std::string, UniversalLootId, std::less<>> _startingEquipmentForPlayers;
};

} // namespace Game::BattleRoyale
