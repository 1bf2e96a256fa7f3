#pragma once

#include "battle_net/GameTime.h"

#include <climits>

namespace Vexnet {

// The clock of a battle: whole milliseconds that advance by one step length in each fixed step. A client's clock also
// moves to stay behind the server's.
class TimeManager {
public:
    void Init(int time);
    void FixedUpdate();
    // Once per frame, before packets are received. The clock itself stands; only what has passed since the last fixed
    // step is counted.
    void Update();

    // True throughout a fixed step in which something is sent.
    bool IsNewUpdate();

    // The time after the start by so much, rounded up to a whole step.
    GameTime ConvertToGameTime(GameTime startTime, GameTime duration) const;
    GameTime ConvertToGameTime(GameTime startTime, float seconds) const;

    int CurrentTime = 0;
    int InterpolationAddition = 0; // ms since the last fixed step

private:
    int _prevSendTick = INT_MIN;
    bool _isNewSend = false;
    double _fixedUpdateTime = 0;
};

} // namespace Vexnet
