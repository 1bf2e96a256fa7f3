#pragma once

#include "content/battle/TeamId.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Game {
class AbstractActivationPoint;
}

namespace Game::AI {

// A place in the level that bots know: a part of a team's base, a place to fight for, or just a good one to go to. The
// characters around it tell how contested it is.
class NavigationPoint : public Engine::Component {
    REFLECTED(NavigationPoint)

public:
    const Engine::Vector3& Position() const;
    TeamId Team() const { return _teamId; }
    bool IsObjective() const { return _isObjective; }
    // What is to be held there; null when the point is no objective.
    AbstractActivationPoint* ControlPoint() const { return _controlPoint; }
    void SetControlPoint(AbstractActivationPoint* point) { _controlPoint = point; }
    // So far around it bots stand to hold it.
    float ObjectiveCloseRadius() const { return _objectiveCloseRadius; }

    // High where both teams are near.
    float Tension() const { return _gangPower * _swatPower; }
    float GetTeamInfluence(TeamId team) const;
    // How far the team outweighs the other one; for others, how little is going on.
    float GetTeamSafety(TeamId team) const;

    void ClearInfluence();
    void AddTeamInfluence(TeamId team, float value);
    void AddObjectiveInfluence(float value) { _objectivePower += value; }
    float ObjectivePower() const { return _objectivePower; }

    float SumInfluence = 0;

private:
    TeamId _teamId = TeamId::NONE; // whose base it belongs to
    bool _isObjective = false;
    AbstractActivationPoint* _controlPoint = nullptr;
    float _objectiveCloseRadius = 50;
    float _gangPower = 0; // 0 to 1
    float _swatPower = 0;
    float _objectivePower = 0;
};

} // namespace Game::AI
