#pragma once

#include "characters/Health.h"
#include "config/ids/Ids.h"

namespace Utils::Analitycs {

// Turns deaths into the statistics of those who caused them. Runs where the match is decided.
class BattleStatHelper {
public:
    static void TrackKillStats(const Game::Health::DeathInfo& info, Game::Character& victim);
    // Some zombies count for somebody even if nobody killed them.
    static void TrackZombieModeKill(Data::ZombieDataId id, const Game::Health::DeathInfo& info);
};

} // namespace Utils::Analitycs
