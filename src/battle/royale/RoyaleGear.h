#pragma once

#include "content/battle/BattleRoyaleData.h"
#include "session/MatchInfo.h"

#include <map>

namespace Game::BattleRoyale {

// With what everybody comes into a match that no meta server arranged: all have the same loadout.
PlayerData::Preset GetPlayerPreset(const BattleRoyaleData& data);
// What one player can find in it.
std::vector<PlayerData::Ability> RollAbilities(const BattleRoyaleData& data);
std::vector<PlayerData::Weapon> RollWeaponsForFakeMatchInfo(const BattleRoyaleData& data, Meta::ItemRarity heroRarity);

// How good the weapons of each grade are, from 0.
std::map<int, int> GetGradeToTierMap(const BattleRoyaleData& data, Meta::ItemRarity heroRarity);

} // namespace Game::BattleRoyale
