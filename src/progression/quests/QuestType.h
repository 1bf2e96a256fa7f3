/*
 * Numbers the kinds of quests explicitly, so reordering the lines changes no value.
 */
#pragma once

#include <cstdint>

namespace Game {

enum class QuestType : std::uint8_t {
    Tutorial = 0,
    Common = 1,
    Periodic = 2,
    Weekly = 3,
    ZombieMode = 4,
    ClanPass = 5,
    Neverending = 6
};

} // namespace Game
