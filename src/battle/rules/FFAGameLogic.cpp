#include "battle/rules/FFAGameLogic.h"

#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "content/battle/GameplayConfig.h"
#include "core/util/RandomUtils.h"

#include <algorithm>

namespace Game {

REFLECT(FFAGameLogic, AbstractGameLogic, FIELD(_respawnsPoints))

int FFAGameLogic::GetTeamScore(TeamId team) const {
    const auto index = static_cast<std::size_t>(team);
    return index < _scoreMap.size() ? _scoreMap[index] : 0;
}

TeamId FFAGameLogic::GetMaxScoreTeam() const {
    return static_cast<TeamId>(std::ranges::max_element(_scoreMap) - _scoreMap.begin());
}

void FFAGameLogic::OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) {
    if (player.teamId == TeamId::ZOMBIE)
        return;
    Player* killer = BattleManager::GetPlayer(info.damageDealer.character.Get());
    if (killer && killer->teamId != player.teamId && killer->teamId != TeamId::NONE) {
        killer->Score += GameplayConfig::Instance()->deathmatchSettings.ScorePerDeath();
        ++_scoreMap[static_cast<std::size_t>(killer->teamId)];
    }
    AbstractGameLogic::OnPlayerDeathEvent(player, info);
}

Engine::Transform* FFAGameLogic::GetRespawnPoint(TeamId) {
    return _respawnsPoints.empty() ? nullptr : Utils::RandomUtils::PickRandom(_respawnsPoints);
}

float FFAGameLogic::GetRespawnDelay(const Player&) const {
    return GameplayConfig::Instance()->deathmatchSettings.RespawnDelay();
}

int FFAGameLogic::GetRemainingTime() const {
    return std::max(0, GameDuration() * 1000 - Vexnet::NetworkEnviroment::Now());
}

TeamId FFAGameLogic::GetWinner(const Players&) {
    return Vexnet::NetworkEnviroment::Now() > GameDuration() * 1000 ? GetMaxScoreTeam() : TeamId::NONE;
}

} // namespace Game
