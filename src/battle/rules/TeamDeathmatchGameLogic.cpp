#include "battle/rules/TeamDeathmatchGameLogic.h"

#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "content/battle/GameplayConfig.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(TeamDeathmatchGameLogic, TeamScoresGameLogic)

namespace {

const GameplayConfig::TeamDeathmatchSettings& KillSettings() {
    return GameplayConfig::Instance().teamDeathmatchSettings;
}

} // namespace

using PriorityTarget = TeamDeathmatchGameLogic::PriorityTarget;

void PriorityTarget::SetCurrentTarget(Player* target) {
    _currentTarget = target;
    OnCurrentTargetChanged.Raise(target ? target->ActiveAvatar() : nullptr);
}

BattleManager::Player* PriorityTarget::FindBest(int Player::* value) const {
    const BattleManager::TeamPlayers* enemies = BattleManager::Instance()->GetTeamPlayers(_enemyTeamId);
    if (!enemies)
        return nullptr;
    Player* best = nullptr;
    for (Player* player : *enemies)
        if (player->ActiveAvatar() && (!best || player->*value > best->*value ||
                                       (player->*value == best->*value && Utils::RandomUtils::Next(2) == 1)))
            best = player;
    return best;
}

void PriorityTarget::SelectNextTarget(float delay) {
    NextTarget = FindBest(&Player::Score);
    _nextTargetActivationTime = NetworkEnviroment::Now() + GameTime::Seconds(delay);
}

void PriorityTarget::Update() {
    if (!_isFirstTarget) {
        UpdateTargetByKills();
        return;
    }
    SetCurrentTarget(FindBest(&Player::rating));
    _isFirstTarget = false;
}

void PriorityTarget::UpdateTargetByKills() {
    if (_nextTargetActivationTime >= NetworkEnviroment::Now())
        return;
    const Character* avatar = NextTarget ? NextTarget->ActiveAvatar() : nullptr;
    if (!avatar || !avatar->Health()) {
        Engine::Log::Error("Priority target invalid behavior: no next target available for {0} team",
                           Engine::EnumName(_enemyTeamId));
        SelectNextTarget(0);
        return;
    }
    // One who is down becomes the target when he is back.
    _nextTargetActivationTime = GameTime::Never();
    if (avatar->Health()->IsCapable() && avatar->fallLogic->IsValidAttackTarget())
        SetCurrentTarget(std::exchange(NextTarget, nullptr));
}

void PriorityTarget::OnPlayerDeath(const Player& victim) {
    if (&victim != _currentTarget)
        return;
    SetCurrentTarget(nullptr);
    SelectNextTarget(KillSettings().priorityTargetActivationDelay);
}

void PriorityTarget::OnPlayeRevive(Player& player) {
    if (&player == NextTarget && ActivateNextTargetOnRevive())
        SetCurrentTarget(std::exchange(NextTarget, nullptr));
}

int PriorityTarget::GetKillMultiplier(const Player& victim) const {
    return &victim == _currentTarget ? KillSettings().priorityTargetKillMultiplier : 1;
}

void PriorityTarget::CleanUp() {
    SetCurrentTarget(nullptr);
    OnCurrentTargetChanged.Clear();
    NextTarget = nullptr;
    _nextTargetActivationTime = GameTime::Never();
    _isFirstTarget = true;
}

void TeamDeathmatchGameLogic::StartBattle() {
    TeamScoresGameLogic::StartBattle();
    _swatPriorityTarget.OnCurrentTargetChanged.Add(
        this, [this](Character* character) { ShowTarget(SwatTarget, TeamId::SWAT, character); });
    _gangPriorityTarget.OnCurrentTargetChanged.Add(
        this, [this](Character* character) { ShowTarget(GangTarget, TeamId::GANG, character); });
}

void TeamDeathmatchGameLogic::ShowTarget(Variable variable, TeamId team, Character* character) {
    IntSync().SetValue(variable, character ? character->NetworkIdentity()->objectId : -1);
    OnPriorityTargetChanged.Raise(team, character);
}

Character* TeamDeathmatchGameLogic::TargetCharacter(Variable variable) const {
    const std::vector<Character*>& all = BattleManager::Instance()->Characters();
    const auto found = std::ranges::find(all, IntSync().GetValue(variable),
                                         [](const Character* c) { return c->NetworkIdentity()->objectId; });
    return found == all.end() ? nullptr : *found;
}

void TeamDeathmatchGameLogic::FinishBattle(TeamId winnerTeam) {
    TeamScoresGameLogic::FinishBattle(winnerTeam);
    _swatPriorityTarget.CleanUp();
    _gangPriorityTarget.CleanUp();
}

void TeamDeathmatchGameLogic::UpdateLogic() {
    _swatPriorityTarget.Update();
    _gangPriorityTarget.Update();
}

void TeamDeathmatchGameLogic::OnPlayerReviveEvent(Player& player) {
    _swatPriorityTarget.OnPlayeRevive(player);
    _gangPriorityTarget.OnPlayeRevive(player);
}

void TeamDeathmatchGameLogic::OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) {
    if (player.teamId == TeamId::ZOMBIE)
        return;
    if (player.teamId == TeamId::SWAT || player.teamId == TeamId::GANG) {
        const bool isSwat = player.teamId == TeamId::SWAT;
        PriorityTarget& hunted = isSwat ? _gangPriorityTarget : _swatPriorityTarget;
        const int points = KillSettings().scorePerDeath * hunted.GetKillMultiplier(player);
        Player* killer = BattleManager::GetPlayer(info.damageDealer.character.Get());
        if (killer && killer->teamId != player.teamId)
            killer->Score += points;
        AddTeamScore(isSwat ? TeamId::GANG : TeamId::SWAT, points);
        hunted.OnPlayerDeath(player);
    }
    TeamScoresGameLogic::OnPlayerDeathEvent(player, info);
}

float TeamDeathmatchGameLogic::RespawnDelay() const {
    return KillSettings().respawnDelay;
}

int TeamDeathmatchGameLogic::WinScore() const {
    return KillSettings().winScoreValue;
}

TeamId TeamDeathmatchGameLogic::GetWinner(const Players&) {
    if (const TeamId winner = CheatWinner(); winner != TeamId::NONE)
        return winner;
    const TeamId ahead = TeamAhead();
    if (ahead == TeamId::NONE) {
        if (!HasPassed(GameDuration() + KillSettings().maxOvertime))
            return TeamId::NONE;
        return Utils::RandomUtils::Next(2) == 0 ? TeamId::SWAT : TeamId::GANG;
    }
    return GetTeamScore(ahead) >= WinScore() || IsTimeOver() ? ahead : TeamId::NONE;
}

} // namespace Game
