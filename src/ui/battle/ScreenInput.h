#pragma once

#include "characters/input/IInputHandler.h"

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
    // One part of the movement.
    static float GetValue(const MappedInputManager& manager, int positiveButton, int negativeButton, int axis);
    // Whom the input is for; null when there is nobody.
    static Character* TryGetCharacter();
};

} // namespace Game
