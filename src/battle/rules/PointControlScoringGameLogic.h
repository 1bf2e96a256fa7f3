#pragma once

#include "battle/rules/TeamScoresGameLogic.h"

namespace Game {

class ScorebringerControlPoint;

// Both teams score by holding points. The last point that is missing counts only where nobody disputes it, and no clock
// ends the match.
class PointControlScoringGameLogic : public TeamScoresGameLogic {
    REFLECTED(PointControlScoringGameLogic)

public:
    const std::vector<ScorebringerControlPoint*>& ControlPoints() const { return _controlPoints; }

    // A point has brought its holders something.
    void ProcessObjectiveTickScore(TeamId team, ScorebringerControlPoint& point);

    Objective GetObjective() const override { return Objective::ContestedPoints; }
    void Awake() override;
    float RespawnDelay() const override;
    TeamId GetWinner(const Players& players) override;
    int WinScore() const override;
    GameTime GetRemainingTime() const override { return TimeUntilEnd(); }

private:
    std::vector<ScorebringerControlPoint*> _controlPoints;
};

} // namespace Game
