#pragma once

#include "battle/KillerData.h"
#include "battle_net/GameTime.h"
#include "content/loot/UniversalLootId.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// What a player is asked during a match, as the interface shows it. The messages that ask him stand in GameMessages.h.
namespace Game {

// He is dead and may choose with what he comes back.
struct PresetChoice {
    KillerData killerData;
    int time = 0; // game time in ms at which the choice was offered; 0 without a message
    int activePresetIndex = 0;
    std::vector<std::uint8_t> isPresetBlocked;
};

// He has opened something and may take of it.
struct LootChoice {
    bool CanSelectMultipleLoot() const { return !lootedPlayerId.empty() && possibleLoot.size() > 1; }

    std::vector<UniversalLootId> possibleLoot;
    std::vector<UniversalLootId> currentLoot;
    GameTime lockTimestamp;
    std::string lootedPlayerId; // whose things they were, if anybody's
};

// Which hero each player of a team uses, by player id.
struct RespawnState {
    std::map<std::string, Data::HeroId> usedHeroes;
};

} // namespace Game
