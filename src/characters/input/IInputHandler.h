#pragma once

namespace Game {

struct PlayerActionInput;
struct PlayerInput;

// Where the player's input comes from, asked once per frame.
class IInputHandler {
public:
    virtual ~IInputHandler() = default;
    virtual PlayerInput GetPlayerInput() = 0;
    virtual PlayerActionInput GetPlayerActionInput() = 0;
};

} // namespace Game
