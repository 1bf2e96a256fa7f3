#pragma once

#include "characters/Health.h"

namespace Utils::Analitycs {

// Turns deaths into the statistics of those who caused them. Runs where the match is decided.
class BattleStatHelper {
public:
    static void TrackKillStats(const Game::Health::DeathInfo& info, Game::Character& victim);
};

} // namespace Utils::Analitycs
