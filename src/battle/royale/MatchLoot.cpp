/*
 * Turns the weapons and abilities that a match's document gives each player into numbered loot and
 * sorts them into drop lists by kind and tier. The constructor of MatchLoot does all of this: Add
 * stores an item under the next number, PresetFor picks the list for a weapon, AddTo files the id
 * there, and at the end the storage registers itself so that loot ids can be resolved.
 * CombinedLootDropList then joins a player's lists to the configured one.
 */
#include "battle/royale/MatchLoot.h"

#include "battle/royale/RoyaleGear.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "engine/base/Log.h"
#include "session/DataConverters.h"

#include <algorithm>

namespace Game {

using Loot::MatchInfoPresetLootDropList;
using PresetType = LootDropListEntryPreset::Type;

namespace Loot {

MatchInfoLootData::MatchInfoLootData(const PlayerData::Ability& ability, int number)
    : _id(number), _type(LootType::Ability), _ability(DataConverters::ToSpawnDataAbility(ability)) {}

MatchInfoLootData::MatchInfoLootData(const PlayerData::Weapon& weapon, int number)
    : _id(number), _type(LootType::SecondaryWeapon), _weapon(DataConverters::ToSpawnDataWeapon(weapon)) {
    // Secondary unless the data says otherwise, so a weapon without data is secondary. PresetFor
    // decides the same way, which keeps the type and the list in agreement.
    if (const WeaponData* data = WeaponIdExtensions::GetData(_weapon.id); data && data->IsPrimary())
        _type = LootType::PrimaryWeapon;
}

const LootVisualsConfig::LootUIData& MatchInfoLootData::Look() const {
    // Looked up at the first call and kept, so loot that is never shown costs no lookup.
    if (!_lootUIData)
        _lootUIData = LootVisualsConfig::Instance().GetLootVisuals(_id);
    return *_lootUIData;
}

std::vector<const ILootDropListEntry*> MatchInfoPresetLootDropList::DropList() const {
    std::vector<const ILootDropListEntry*> list;
    for (const MatchInfoLootDropListEntry& entry : entries)
        list.push_back(&entry);
    return list;
}

CombinedLootDropList::CombinedLootDropList(std::string name, const LootDropListData& data,
                                           const std::vector<MatchInfoPresetLootDropList>& presetLists)
    : _name(std::move(name)), _data(data) {
    // The configured presets give the order and the weights, and one for which the player has no
    // list is left out. An entry keeps the address of the player's list, not a copy.
    for (const LootDropListEntryPreset& preset : data.lootListPresets)
        if (const auto list = std::ranges::find(presetLists, preset.preset, &MatchInfoPresetLootDropList::Preset);
            list != presetLists.end())
            _generated.emplace_back(preset, *list);
}

std::vector<const ILootDropListEntry*> CombinedLootDropList::DropList() const {
    std::vector<const ILootDropListEntry*> list = _data.DropList();
    for (const MatchInfoLootDropListEntry& entry : _generated)
        list.push_back(&entry);
    return list;
}

} // namespace Loot

namespace BattleRoyale {

namespace {

// All are sorted by what the first one's hero is worth.
Meta::ItemRarity HeroRarity(const MatchInfo& match) {
    // An empty match, a first player without presets and an unknown hero all lead to Common.
    const HeroData* hero = match.Players.empty() || match.Players[0].Presets.empty()
                               ? nullptr
                               : HeroIdExtensions::GetData(Data::HeroId(match.Players[0].Presets[0].Hero.Id));
    return hero ? hero->rarity : Meta::ItemRarity::Common;
}

// None for a weapon that is too good for all of them.
std::optional<PresetType> PresetFor(const PlayerData::Weapon& weapon, const std::map<int, int>& tiers) {
    constexpr int tiersCount = 6;
    const WeaponData* data = WeaponIdExtensions::GetData(Data::WeaponId(weapon.Id));
    // A weapon without data, or with a grade that the map doesn't have, falls into tier 0.
    const auto known = data ? tiers.find(data->grade) : tiers.end();
    const int tier = known == tiers.end() ? 0 : known->second;
    if (tier >= tiersCount)
        return std::nullopt;
    const PresetType first = data && data->IsPrimary() ? PresetType::T1_Primary : PresetType::T1_Secondary;
    // Relies on the enum having primary and secondary side by side for each tier, so that a step
    // of 2 goes one tier up within the same kind. A primary weapon of tier 2 gets T1_Primary plus
    // 4, and tier 5, the last, gets plus 10.
    return static_cast<PresetType>(static_cast<int>(first) + 2 * tier);
}

void AddTo(MatchLoot::PresetLists& lists, PresetType preset, const UniversalLootId& loot) {
    auto list = std::ranges::find(lists, preset, &MatchInfoPresetLootDropList::Preset);
    if (list == lists.end()) {
        list = lists.emplace(lists.end());
        list->Preset = preset;
    }
    list->entries.emplace_back(loot);
}

} // namespace

MatchLoot::MatchLoot(const MatchInfo& match, const BattleRoyaleData& data) {
    const std::map<int, int> tiers = GetGradeToTierMap(data, HeroRarity(match));
    for (const PlayerData& player : match.Players) {
        // A player without presets gets no entry here, and GetStartingLoot then gives the invalid
        // id.
        if (!player.Presets.empty())
            _startingEquipmentForPlayers[player.PlayerId] = Add(player.Presets[0].SecondaryWeapon);
        // Made even for a player without drops, so that GetPresetListsForPlayer finds everybody in
        // the match. The ability list is there too, though it may be empty.
        PresetLists& lists = _generatedDropListsForPlayers[player.PlayerId];
        lists.emplace_back().Preset = PresetType::Abilities;
        for (const PlayerData::Ability& ability : player.AbilityDrop)
            AddTo(lists, PresetType::Abilities, Add(ability));
        for (const PlayerData::Weapon& weapon : player.WeaponDrop) {
            // Stored before its preset is known, so a weapon that is too good still takes a
            // number, but no drop list contains it.
            const UniversalLootId loot = Add(weapon);
            if (const std::optional<PresetType> preset = PresetFor(weapon, tiers))
                AddTo(lists, *preset, loot);
        }
    }
    UniversalLootId::BattleRoyaleLootStorage() = this;
    Engine::Log::Info("Registered {0}", _miLootDataStorage.size());
}

MatchLoot::~MatchLoot() {
    // In a second SpawnLoot the new storage registers itself before the old one is deleted, and
    // its registration must survive that.
    if (UniversalLootId::BattleRoyaleLootStorage() == this)
        UniversalLootId::BattleRoyaleLootStorage() = nullptr;
}

template <class Gear>
UniversalLootId MatchLoot::Add(const Gear& gear) {
    // The size before the insertion becomes the number, so the first item gets 0 and each number
    // is also the index that GetLootData uses.
    return _miLootDataStorage.emplace_back(gear, static_cast<int>(_miLootDataStorage.size())).UniversalId();
}

UniversalLootId MatchLoot::GetStartingLoot(std::string_view playerId) const {
    const auto found = _startingEquipmentForPlayers.find(playerId);
    return found == _startingEquipmentForPlayers.end() ? UniversalLootId::InvalidId : found->second;
}

const MatchLoot::PresetLists& MatchLoot::GetPresetListsForPlayer(const PlayerData& player) const {
    return _generatedDropListsForPlayers.at(player.PlayerId);
}

Loot::ILootData* MatchLoot::GetLootData(int index) const {
    if (index >= 0 && index < std::ssize(_miLootDataStorage))
        return &_miLootDataStorage[index];
    Engine::Log::Error("Invalid matchInfo id {0}, we've got only {1} loot!", index, _miLootDataStorage.size());
    return nullptr;
}

} // namespace BattleRoyale
} // namespace Game
