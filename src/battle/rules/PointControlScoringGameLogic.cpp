#include "battle/rules/PointControlScoringGameLogic.h"

#include "battle/BattlePlayer.h"
#include "battle/points/ControlPointEntrance.h"
#include "battle/points/ScorebringerControlPoint.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "content/battle/GameplayConfig.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(PointControlScoringGameLogic, TeamScoresGameLogic, FIELD(_controlPoints))

namespace {

const GameplayConfig::SinglePointControlSettings& PointSettings() {
    return GameplayConfig::Instance().singlePointControlSettings;
}

} // namespace

void PointControlScoringGameLogic::Awake() {
    TeamScoresGameLogic::Awake();
    if (_controlPoints.empty()) {
        Engine::Log::Error("PointControlScoringGameLogic::Awake() execution failure: no valid control points found");
        return;
    }
    if (!NetworkEnviroment::IsHost())
        return;
    using State = AbstractActivationPoint::State;
    for (ScorebringerControlPoint* point : _controlPoints) {
        if (PointSettings().shouldPointsBeActiveOnGameStart) {
            point->syncData.state = State::Activated;
        } else {
            point->syncData.state = State::Inactive;
            point->syncData.activationTime = GameTime::Seconds(point->ActivationTime());
        }
        point->onPointCaptured = {this, &PointControlScoringGameLogic::ProcessObjectiveTickScore};
        point->logic = this;
    }
}

// It also counts for each of them who holds it.
void PointControlScoringGameLogic::ProcessObjectiveTickScore(TeamId team, ScorebringerControlPoint& point) {
    if (Battle().IsGameFinished)
        return;
    constexpr float disputedProgress = 0.001f;
    const int score = GetTeamScore(team) + PointSettings().pointsPerPointCapture;
    const int opponents = team == TeamId::SWAT ? point.AttackersInside() : point.DefendersInside();
    if (score >= PointSettings().winScore && (opponents > 0 || point.syncData.captureProgress > disputedProgress))
        return;
    SetTeamScore(team, std::min(score, PointSettings().winScore));
    for (const Engine::Ref<Character>& character : point.Entrance()->Characters())
        if (character && character->Player && character->Player->teamId == team &&
            ControlPointEntrance::Counts(*character))
            character->Player->Score += PointSettings().pointsPerPointCapture;
}

float PointControlScoringGameLogic::RespawnDelay() const {
    return PointSettings().characterRespawnDelay;
}

int PointControlScoringGameLogic::WinScore() const {
    return PointSettings().winScore;
}

TeamId PointControlScoringGameLogic::GetWinner(const Players&) {
    if (const TeamId winner = CheatWinner(); winner != TeamId::NONE)
        return winner;
    return GangScore() >= WinScore() ? TeamId::GANG : SwatScore() >= WinScore() ? TeamId::SWAT : TeamId::NONE;
}

} // namespace Game
