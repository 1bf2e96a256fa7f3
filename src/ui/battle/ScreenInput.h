#pragma once

#include "characters/input/IInputHandler.h"
#include "engine/math/Vector.h"

namespace Game {

class Character;
class MappedInputManager;

// What the player does in a battle, on whatever he plays: keys, a gamepad, and the screen's sticks and buttons where
// there are any.
class ScreenInput : public IInputHandler {
public:
    PlayerInput GetPlayerInput() override;
    PlayerActionInput GetPlayerActionInput() override;

    // Otherwise keys and sticks are his hero's.
    static bool HasSomethingToChoose();
    // For his hero, in this frame. What chooses a quick message or closes them does nothing else.
    static bool IsPressed(int actionId);
    // To the right and ahead, by keys or a gamepad's stick.
    static Engine::Vector2 WalkByKeys();
    // Whom the input is for; null when there is nobody.
    static Character* TryGetCharacter();
};

} // namespace Game
