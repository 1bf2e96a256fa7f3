#pragma once

#include "characters/input/PlayerInput.h"

namespace Game {

// Where the player's input comes from, asked once per frame.
class IInputHandler {
public:
    virtual ~IInputHandler() = default;
    virtual PlayerInput GetPlayerInput() = 0;
    virtual PlayerActionInput GetPlayerActionInput() = 0;
};

} // namespace Game
