#pragma once

#include <cstdint>

namespace Game {

// What a player has done, as quests and the match's history know it.
enum class PlayerActionInputType : std::uint8_t {
    Action = 0,
    Context = 1,
    Crouch = 2,
    Dash = 3,
    Reload = 4,
    Switch = 5,
    ControllableAbility = 6
};

} // namespace Game
