#pragma once

#include "battle/rules/AbstractPvPGameLogic.h"

namespace Game {

class ControlPoint;

// The gang attacks control points and wins as soon as one is activated. SWAT wins by the clock, which waits while a
// point is fought for.
class ControlGameLogic : public AbstractPvPGameLogic {
    REFLECTED(ControlGameLogic)

public:
    const std::vector<ControlPoint*>& ControlPoints() const { return _controlPoints; }

    Objective GetObjective() const override { return Objective::AttackedPoints; }
    void Awake() override;
    float RespawnDelay() const override;
    TeamId GetWinner(const Players& players) override;
    // Negative in the overtime.
    GameTime GetRemainingTime() const override { return TimeUntilEnd(); }
    // Somebody is about to take one, or the attackers have one.
    bool IsContested() const;

protected:
    std::vector<ControlPoint*> _controlPoints;
};

} // namespace Game
