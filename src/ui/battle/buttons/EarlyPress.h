#pragma once

#include "characters/input/PlayerInput.h"

#include <vector>

namespace Game {

class Character;

// What the player presses while his hero leaps, throws something, changes weapons or gets out of a car. A battle server
// forgets it, but for abilities, which wait there for a moment: such presses wait here until the hero can follow them,
// one after the other.
class EarlyPress {
public:
    // In every frame. Takes out of the record what comes too early, and adds it as soon as it can be done.
    void Delay(PlayerActionInput& input, const Character& hero);

private:
    using Button = bool PlayerActionInput::*;

    // False for a press that is answered by what the hero does already.
    bool IsMeant(Button button, bool isChangingWeapon, double latency) const;

    struct Waiting {
        Button button;
        AbilityParamsInputModifier aim;
        double patience; // seconds that it still waits
    };

    std::vector<Waiting> _waiting; // in the order in which they were pressed
    Button _lastButton = nullptr;
    // Seconds of the run.
    double _lastTime = 0;
    double _busyUntil = 0; // a server may not have told yet what the last press began
    double _changingUntil = 0;
    double _enteringUntil = 0;
    Button _comingAbility = nullptr; // waits at the server
    double _comingUntil = 0;
    bool _wasInside = false; // something to sit in or to operate
};

} // namespace Game
