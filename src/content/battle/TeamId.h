#pragma once

#include <cstdint>

namespace Game {

// Who fights together. The letters are for modes in which everybody fights alone.
enum class TeamId : std::int32_t {
    NONE = -1,
    GANG = 0,
    SWAT = 1,
    ZOMBIE = 2,
    A = 3,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    Count = 18
};

} // namespace Game
