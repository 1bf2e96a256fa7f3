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

// For who knows only the level; in a battle its rules answer.

// Everybody is a team of his own.
constexpr bool IsForOneself(MissionType mission) {
    return mission == MissionType::Undefined || mission == MissionType::BattleRoyale;
}

// Two teams of players fight each other.
constexpr bool HasSides(MissionType mission) {
    return mission != MissionType::Tutorial && mission != MissionType::ZombieMode && !IsForOneself(mission);
}

// The gang comes to take places, and SWAT to hold them.
constexpr bool HasAttackers(MissionType mission) {
    return mission == MissionType::Control || mission == MissionType::PointControlScoring;
}

// Its result tells what everybody has scored.
constexpr bool HasScores(MissionType mission) {
    return HasSides(mission) && mission != MissionType::Control;
}

// Who play together, unless the level's record says otherwise.
constexpr int MostPlayers(MissionType mission) {
    return mission == MissionType::ZombieMode            ? 3
           : mission == MissionType::BattleRoyale        ? 15
           : mission == MissionType::PointControlScoring ? 6
                                                         : 10;
}

} // namespace Game
