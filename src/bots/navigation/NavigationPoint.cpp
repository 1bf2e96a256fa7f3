/*
 * Keeps how strongly each team and the objective bear on one place, and derives influence and
 * safety from that. ClearInfluence has to run before a fresh weighing, because the Add methods
 * only pile onto what is already there.
 */
#include "bots/navigation/NavigationPoint.h"

#include "battle/points/AbstractActivationPoint.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Transform.h"

namespace Game::AI {

REFLECT(NavigationPoint, Engine::Component, FIELD(_teamId), FIELD(_isObjective),
        FIELD(_controlPoint, Engine::MayBeMissing), FIELD(_objectiveCloseRadius))

const Engine::Vector3& NavigationPoint::Position() const {
    return WorldPosition();
}

float NavigationPoint::GetTeamInfluence(TeamId team) const {
    constexpr float unknownTeam = -1000;
    return team == TeamId::SWAT ? _swatPower : team == TeamId::GANG ? _gangPower : unknownTeam;
}

float NavigationPoint::GetTeamSafety(TeamId team) const {
    return team == TeamId::SWAT   ? _swatPower - _gangPower
           : team == TeamId::GANG ? _gangPower - _swatPower
                                  : -SumInfluence;
}

void NavigationPoint::ClearInfluence() {
    _gangPower = _swatPower = _objectivePower = SumInfluence = 0;
}

void NavigationPoint::AddTeamInfluence(TeamId team, float value) {
    if (team == TeamId::SWAT)
        _swatPower = std::min(1.0f, _swatPower + value);
    else if (team == TeamId::GANG)
        _gangPower = std::min(1.0f, _gangPower + value);
    // The sum isn't capped as the team powers are: adding 0.75 twice for SWAT leaves its power at
    // 1 but raises the sum by 1.5.
    SumInfluence += value;
}

} // namespace Game::AI
