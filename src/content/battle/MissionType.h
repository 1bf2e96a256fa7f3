#pragma once

#include <cstdint>

namespace Game {

// The mode of a level.
enum class MissionType : std::uint8_t {
    Undefined = 0,
    Tutorial = 2,
    Deathmatch = 3,
    Control = 4,
    ZombieMode = 5,
    TeamDeathmatch = 6,
    BattleRoyale = 7,
    PointControlScoring = 8
};

} // namespace Game
