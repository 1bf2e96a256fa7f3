#include "battle/rules/FFAGameLogic.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/BattleTriggers.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "content/battle/GameplayConfig.h"
#include "core/util/RandomUtils.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(FFAGameLogic, AbstractGameLogic, FIELD(_respawnsPoints))

int FFAGameLogic::GetTeamScore(TeamId team) const {
    const auto index = static_cast<std::size_t>(team);
    return index < _scoreMap.size() ? _scoreMap[index] : 0;
}

TeamId FFAGameLogic::GetMaxScoreTeam() const {
    return static_cast<TeamId>(std::ranges::max_element(_scoreMap) - _scoreMap.begin());
}

int FFAGameLogic::GetPlace(TeamId team) const {
    const int own = GetTeamScore(team);
    return 1 + static_cast<int>(std::ranges::count_if(_scoreMap, [own](int score) { return score > own; }));
}

// Other devices count what the server tells them of.
void FFAGameLogic::StartBattle() {
    AbstractGameLogic::StartBattle();
    if (NetworkEnviroment::IsHost())
        return;
    Battle().KillTrigger()->OnTrigger.Add(this, [this](const Vexnet::AbstractTriggerMessage& message) {
        const KillEvent& kill = static_cast<const TriggerKillComponent::TriggerMessage&>(message).payload;
        if (kill.victim)
            CountKill(kill.damageDealer, kill.victim->BattleEntity()->teamId);
    });
}

bool FFAGameLogic::CountKill(const ImpactDealer& dealer, TeamId victim) {
    const Character* killer = dealer.character.Get();
    const TeamId team = killer ? killer->BattleEntity()->teamId : TeamId::NONE;
    if (team == victim || team == TeamId::NONE)
        return false;
    ++_scoreMap[static_cast<std::size_t>(team)];
    return true;
}

void FFAGameLogic::OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) {
    if (player.teamId == TeamId::ZOMBIE)
        return;
    if (Player* killer = BattleManager::GetPlayer(info.damageDealer.character.Get());
        killer && CountKill(info.damageDealer, player.teamId))
        killer->Score += GameplayConfig::Instance()->deathmatchSettings.ScorePerDeath();
    AbstractGameLogic::OnPlayerDeathEvent(player, info);
}

Engine::Transform* FFAGameLogic::GetRespawnPoint(TeamId) {
    return _respawnsPoints.empty() ? nullptr : Utils::RandomUtils::PickRandom(_respawnsPoints);
}

float FFAGameLogic::GetRespawnDelay(const Player&) const {
    return GameplayConfig::Instance()->deathmatchSettings.RespawnDelay();
}

int FFAGameLogic::GetRemainingTime() const {
    return std::max(0, GameDuration() * 1000 - NetworkEnviroment::Now());
}

TeamId FFAGameLogic::GetWinner(const Players&) {
    return NetworkEnviroment::Now() > GameDuration() * 1000 ? GetMaxScoreTeam() : TeamId::NONE;
}

} // namespace Game
