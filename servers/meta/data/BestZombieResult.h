#pragma once

#include "meta/messages/LeaderboardMessages.h"

#include <utility>

// As the leaderboard shows it.
struct BestZombieResult : Meta::GetZombieModeLeaderboardRequest::ZombieModeResult {};

namespace Zombies {

using Best = Meta::GetZombieModeLeaderboardRequest::ZombieModeResult;

// Higher first, then faster.
inline bool IsBetter(const Best& one, const Best& other) {
    return std::pair(one.completedWaves, -one.completedWaveTime) >
           std::pair(other.completedWaves, -other.completedWaveTime);
}

} // namespace Zombies
