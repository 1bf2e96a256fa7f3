#include "battle/rules/ControlGameLogic.h"

#include "battle/points/ControlPoint.h"
#include "battle_net/NetworkEnviroment.h"
#include "content/battle/GameplayConfig.h"
#include "engine/scene/Scene.h"

#include <algorithm>

namespace Game {

using PointState = AbstractActivationPoint::State;

REFLECT(ControlGameLogic, AbstractPvPGameLogic)

void ControlGameLogic::Awake() {
    AbstractPvPGameLogic::Awake();
    _controlPoints = Engine::Scenes::FindObjects<ControlPoint>(true);
}

float ControlGameLogic::RespawnDelay() const {
    return GameplayConfig::Instance().controlSettings.respawnDelay;
}

bool ControlGameLogic::IsContested() const {
    return std::ranges::any_of(_controlPoints, [](const ControlPoint* point) {
        const AbstractActivationPoint::SyncData& data = point->syncData;
        return data.state == PointState::CapturedByAttackers ||
               (data.state == PointState::CapturedByDefenders && data.captureProgress > 0);
    });
}

TeamId ControlGameLogic::GetWinner(const Players&) {
    if (const TeamId winner = CheatWinner(); winner != TeamId::NONE)
        return winner;
    if (HasPassed(GameDuration() + OvertimeLimit()))
        return TeamId::SWAT;
    if (std::ranges::any_of(_controlPoints,
                            [](const auto* point) { return point->syncData.state == PointState::Activated; }))
        return TeamId::GANG;
    if (IsContested())
        return TeamId::NONE;
    return IsTimeOver() ? TeamId::SWAT : TeamId::NONE;
}

} // namespace Game
