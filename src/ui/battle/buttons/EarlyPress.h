#pragma once

#include "characters/input/PlayerInput.h"

namespace Game {

class Character;

// What the player presses while his hero leaps, throws something, changes weapons or gets out of a car. A battle server
// forgets it, but for abilities, which wait there for a moment: the last such press waits here until the hero can
// follow it.
class EarlyPress {
public:
    // In every frame. Takes out of the record what comes too early, and adds it as soon as it can be done.
    void Delay(PlayerActionInput& input, const Character& hero);

private:
    using Button = bool PlayerActionInput::*;

    // False for a press that is answered by what the hero does already.
    bool IsMeant(Button button, bool isChangingWeapon, double latency) const;

    PlayerActionInput _waiting;
    Button _waitingButton = nullptr;
    double _patience = 0; // seconds that it still waits
    Button _lastButton = nullptr;
    // Seconds of the run.
    double _lastTime = 0;
    double _busyUntil = 0; // a server may not have told yet what the last press began
    double _changingUntil = 0;
    double _enteringUntil = 0;
    bool _wasInside = false; // something to sit in or to operate
};

} // namespace Game
