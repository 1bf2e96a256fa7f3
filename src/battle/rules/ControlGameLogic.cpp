#include "battle/rules/ControlGameLogic.h"

#include "battle/points/ControlPoint.h"
#include "battle_net/NetworkEnviroment.h"
#include "content/battle/GameplayConfig.h"
#include "engine/scene/Scene.h"

#include <algorithm>

namespace Game {

using State = AbstractActivationPoint::State;

REFLECT(ControlGameLogic, AbstractPvPGameLogic)

void ControlGameLogic::Awake() {
    AbstractPvPGameLogic::Awake();
    _controlPoints = Engine::Scenes::FindObjects<ControlPoint>(true);
}

float ControlGameLogic::GetRespawnDelay(const Player&) const {
    return GameplayConfig::Instance()->controlSettings.respawnDelay;
}

int ControlGameLogic::GetRemainingTime() const {
    return GameDuration() * 1000 - Vexnet::NetworkEnviroment::Now();
}

TeamId ControlGameLogic::GetWinner(const Players&) {
    if (const TeamId winner = CheatWinner(); winner != TeamId::NONE)
        return winner;
    if (GetRemainingTime() + OvertimeLimit() * 1000 < 0)
        return TeamId::SWAT;
    const auto is = [this](auto condition) {
        return std::ranges::any_of(_controlPoints,
                                   [condition](const ControlPoint* point) { return condition(point->syncData); });
    };
    using Data = AbstractActivationPoint::SyncData;
    if (is([](const Data& point) { return point.state == State::Activated; }))
        return TeamId::GANG;
    if (is([](const Data& point) {
            return point.state == State::CapturedByAttackers ||
                   (point.state == State::CapturedByDefenders && point.captureProgress > 0);
        }))
        return TeamId::NONE;
    return GetRemainingTime() < 0 ? TeamId::SWAT : TeamId::NONE;
}

} // namespace Game
