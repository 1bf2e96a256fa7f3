#include "battle/rules/DeathmatchGameLogic.h"

#include "battle/AirDrop.h"
#include "battle/BattleEntity.h"
#include "battle/BattleHistory.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/PickableLogic.h"
#include "content/battle/GameplayConfig.h"
#include "engine/world/Time.h"
#include "session/GameMessages.h"

#include <algorithm>

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;
using MessageType = GameLogicEventMessage::MessageType;

REFLECT(DeathmatchGameLogic, TeamScoresGameLogic)

namespace {

const GameplayConfig::DeathmatchSettings& CaseSettings() {
    return GameplayConfig::Instance().deathmatchSettings;
}

bool TakesPart(TeamId team) {
    return team == TeamId::GANG || team == TeamId::SWAT;
}

} // namespace

using DeathmatchStats = DeathmatchGameLogic::DeathmatchStats;

void DeathmatchStats::Init() {
    if (NetworkEnviroment::IsHost())
        for (const auto& player : BattleManager::Instance()->GetPlayers())
            _playersPenaltySum.emplace(player.get(), 0.0f);
}

void DeathmatchStats::SetMoneyCaseOwnerTeam(TeamId team) {
    const GameTime now = NetworkEnviroment::Now();
    if (TakesPart(team) && team != LastMoneyCaseOwnerTeamId) {
        LastMoneyCaseOwnerTeamId = team;
        ++moneyCaseTeamOwnershipChangeCount;
        _moneyCaseTeamOwnerChangeTime = now;
    }
    if (team == MoneyCaseOwnerTeamId)
        return;
    MoneyCaseOwnerTeamId = team;
    ++moneyCaseOwnershipChangeCount;
    _moneyCaseOwnerChangeTime = now;
    moneyCaseLostCount += team == TeamId::NONE;
}

void DeathmatchStats::LeaderChanged() {
    _leaderChangeTime = NetworkEnviroment::Now();
}

void DeathmatchStats::AddPlayerPenalty(const Player& player, float penalty) {
    _playersPenaltySum[&player] += penalty;
}

float DeathmatchStats::GetPlayerPenaltySum(const Player& player) const {
    const auto found = _playersPenaltySum.find(&player);
    return found == _playersPenaltySum.end() ? 0 : found->second;
}

int DeathmatchStats::SecondsSince(GameTime time) {
    return (NetworkEnviroment::Now() - time).InWholeSeconds();
}

int DeathmatchGameLogic::GameDuration() const {
    return CaseSettings().GameDuration();
}

int DeathmatchGameLogic::OvertimeLimit() const {
    return CaseSettings().OvertimeMaxDuration();
}

PickableItem* DeathmatchGameLogic::MoneyCase() const {
    if (!_moneyCase && NetworkEnviroment::World().HasComponents<PickableItem>())
        for (const Engine::Ref<PickableItem>& item : *NetworkEnviroment::World().GetComponents<PickableItem>())
            if (item && item->Type() == PickableItemType::MoneyCase)
                _moneyCase = item;
    return _moneyCase.Get();
}

float DeathmatchGameLogic::GetPlayerPenalty(const Player& player) const {
    const TeamId owner = Stats->MoneyCaseOwnerTeamId;
    return owner == TeamId::NONE    ? 0
           : owner == player.teamId ? CaseSettings().DefendersTeamRespawnTimeAdjustment()
                                    : CaseSettings().AttackersTeamRespawnTimeAdjustment();
}

float DeathmatchGameLogic::RespawnDelay() const {
    return CaseSettings().RespawnDelay();
}

void DeathmatchGameLogic::ModifySelectPresetMessageForPlayer(SelectPresetMessage& message, Player& player) {
    message.selectPresetPenalty = player.respawnDelay - RespawnDelay();
}

void DeathmatchGameLogic::OnPlayerDeathRoutineEnd(Player& player) {
    Stats->AddPlayerPenalty(player, GetPlayerPenalty(player));
}

void DeathmatchGameLogic::StartBattle() {
    TeamScoresGameLogic::StartBattle();
    Stats->Init();
    if (const PickableItem* moneyCase = MoneyCase())
        _firstMoneyCasePlace = moneyCase->WorldPosition();
    if (!NetworkEnviroment::IsServer())
        return;
    OnObjectiveTickScore.Remove(this, &DeathmatchGameLogic::ProcessObjectiveTickScore);
    OnObjectiveTickScore.Add(this, &DeathmatchGameLogic::ProcessObjectiveTickScore);
    OnObjectiveLost.Remove(this, &DeathmatchGameLogic::ProcessObjectiveLost);
    OnObjectiveLost.Add(this, &DeathmatchGameLogic::ProcessObjectiveLost);
}

void DeathmatchGameLogic::ProcessObjectiveTickScore(TeamId team) {
    GameLogicEventMessage message;
    message.messageType = MessageType::ObjectiveTickScore;
    message.teamId = team;
    Battle().SendGameModeEventMessage(message);
}

void DeathmatchGameLogic::ProcessObjectiveLost(TeamId team) {
    GameLogicEventMessage message;
    message.messageType = MessageType::ObjectiveLost;
    message.teamId = team;
    Battle().SendGameModeEventMessage(message);
}

void DeathmatchGameLogic::HandleGameLogicEventMessage(const GameLogicEventMessage& message) {
    if (message.messageType == MessageType::ObjectiveTickScore)
        OnObjectiveTickScore.Raise(message.teamId);
    else if (message.messageType == MessageType::ObjectiveLost)
        OnObjectiveLost.Raise(message.teamId);
}

void DeathmatchGameLogic::UpdateDeathmatchLogic() {
    const bool wasCarried = _moneyCaseState == MoneyCaseState::Spined;
    if (wasCarried || (_moneyCaseState == MoneyCaseState::None && WasMoneyCaseMoved()))
        _moneyCaseState = MoneyCaseState::Grounded;
    if (Character* carrier = FindMoneyCaseCarrier(); carrier && TakesPart(carrier->Team()))
        CarryMoneyCase(*carrier);
    if (_moneyCaseState == MoneyCaseState::Spined) {
        UpdateMoneyCaseSpined();
    } else if (_moneyCaseState == MoneyCaseState::Grounded) {
        if (wasCarried) {
            ResetMoneyCaseTicks();
            RecoverMoneyCase();
        }
        UpdateMoneyCaseGrounded();
    }
    UpdateLeader();
}

// It stays behind when its carrier leaves the battle.
void DeathmatchGameLogic::RecoverMoneyCase() const {
    PickableItem* moneyCase = MoneyCase();
    if (moneyCase && !moneyCase->syncData.collector && !moneyCase->IsActiveSelf())
        moneyCase->Drop();
}

Character* DeathmatchGameLogic::FindMoneyCaseCarrier() const {
    for (Character* character : Battle().Characters())
        if (character->picker && character->picker->GetItem(PickableItemType::MoneyCase))
            return character;
    return nullptr;
}

bool DeathmatchGameLogic::WasMoneyCaseMoved() const {
    constexpr float farEnough = 2;
    const PickableItem* moneyCase = MoneyCase();
    return moneyCase && Vector3::Distance(moneyCase->WorldPosition(), _firstMoneyCasePlace) > farEnough;
}

void DeathmatchGameLogic::CarryMoneyCase(Character& carrier) {
    _moneyCaseState = MoneyCaseState::Spined;
    if (_moneyCaseHolder == &carrier) {
        _moneyCaseSpinedTime += Engine::Time::DeltaTime();
    } else {
        _moneyCaseHolder = &carrier;
        _moneyCaseSpinedTime = 0;
        _moneyCaseSpinedTicksAmount = 0;
        _moneyCaseRespawnsAmountDuringOvertime = 0;
        ResetMoneyCaseTicks();
    }
    _lastMoneyCaseHolderTeamId = carrier.Team();
    if (Stats->moneyCaseFirstPickupTeam == TeamId::NONE)
        Stats->moneyCaseFirstPickupTeam = _lastMoneyCaseHolderTeamId;
}

Character* DeathmatchGameLogic::MoneyCaseHolder() {
    const std::vector<Character*>& all = BattleManager::Instance()->Characters();
    const auto holder = std::ranges::find_if(all, [](const Character* character) {
        return character->picker && character->picker->GetItem(PickableItemType::MoneyCase);
    });
    return holder == all.end() ? nullptr : *holder;
}

void DeathmatchGameLogic::SetMoneyCaseTicks(TeamId team, int value) {
    int& ticks = team == TeamId::SWAT ? _swatMoneyCaseTicks : _gangMoneyCaseTicks;
    const int before = std::exchange(ticks, value);
    if (value > before)
        OnObjectiveTickScore.Raise(team);
    else if (value < before)
        OnObjectiveLost.Raise(team);
}

void DeathmatchGameLogic::ResetMoneyCaseTicks() {
    SetMoneyCaseTicks(TeamId::GANG, 0);
    SetMoneyCaseTicks(TeamId::SWAT, 0);
}

void DeathmatchGameLogic::UpdateMoneyCaseSpined() {
    _moneyCaseGroundedTime = 0;
    const auto interval = static_cast<float>(std::max(1, CaseSettings().MoneyCaseTickInterval()));
    while (_moneyCaseSpinedTime > interval) {
        _moneyCaseSpinedTime -= interval;
        ScoreMoneyCaseTick(CaseSettings().ScorePerMoneyCaseTick());
    }
}

void DeathmatchGameLogic::ScoreMoneyCaseTick(int points) {
    const TeamId team = _lastMoneyCaseHolderTeamId;
    if (_moneyCaseSpinedTicksAmount++ == 0)
        Stats->SetMoneyCaseOwnerTeam(team);
    if (Player* player = _moneyCaseHolder->Player) {
        player->Score += points;
        if (Player::Stats* life = player->CurrentStats())
            life->MoneyCaseScore += points;
    }
    AddTeamScore(team, points);
    SetMoneyCaseTicks(team, (team == TeamId::SWAT ? _swatMoneyCaseTicks : _gangMoneyCaseTicks) + 1);
    if (Stats->moneyCaseFirstTickTeam == TeamId::NONE)
        Stats->moneyCaseFirstTickTeam = team;
}

void DeathmatchGameLogic::UpdateMoneyCaseGrounded() {
    _moneyCaseHolder = nullptr;
    _moneyCaseSpinedTicksAmount = 0;
    _moneyCaseSpinedTime = 0;
    _moneyCaseGroundedTime += Engine::Time::DeltaTime();
    if (_moneyCaseGroundedTime >= CaseSettings().MoneyCaseOwnershipResetTime())
        Stats->SetMoneyCaseOwnerTeam(TeamId::NONE);
    if (_moneyCaseGroundedTime > static_cast<float>(CaseSettings().MoneyCaseGroundedRespawnTime())) {
        _moneyCaseGroundedTime = 0;
        RespawnMoneyCase();
    }
}

void DeathmatchGameLogic::RespawnMoneyCase() {
    PickableItem* moneyCase = MoneyCase();
    if (!moneyCase)
        return;
    const Vector3& place = CaseSettings().MoneyCaseRespawnPoint();
    if (AirDropLogic* crate = AirDropLogic::GrabFreeInstance()) {
        moneyCase->PrepareForDrop(true);
        moneyCase->GetTransform().SetParent(&crate->GetTransform());
        moneyCase->GetTransform().SetPosition(crate->WorldPosition() + CaseSettings().MoneyCaseToParachuteOffset());
        crate->SetPickable(moneyCase);
        const Vector3 point = AirDropPoint::RandomDropPosition();
        crate->Drop({point.x, place.y, point.z});
    } else {
        moneyCase->GetTransform().SetPosition(place);
        moneyCase->Drop();
    }
    if (IsTimeOver())
        ++_moneyCaseRespawnsAmountDuringOvertime;
    ++Stats->moneyCaseRespawnsCount;
}

void DeathmatchGameLogic::UpdateLeader() {
    const TeamId ahead = TeamAhead();
    if (ahead == TeamId::NONE || ahead == _currentLeader)
        return;
    _currentLeader = ahead;
    Stats->LeaderChanged();
}

void DeathmatchGameLogic::OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info) {
    ProcessPlayerDeath(player, info);
    TeamScoresGameLogic::OnPlayerDeathEvent(player, info);
}

void DeathmatchGameLogic::ProcessPlayerDeath(Player& player, const Health::DeathInfo& info) {
    ScoreDeath(player, info, CaseSettings().ScorePerDeath());
}

int DeathmatchGameLogic::KillScoreMaxValue() const {
    return CaseSettings().KillScoreMaxValue();
}

void DeathmatchGameLogic::ScoreDeath(const Player& player, const Health::DeathInfo& info, int points) {
    if (!TakesPart(player.teamId))
        return;
    const TeamId receivers = player.teamId == TeamId::SWAT ? TeamId::GANG : TeamId::SWAT;
    points = std::min(points, KillScoreMaxValue() - GetTeamScore(receivers));
    if (points < 1)
        return;
    Player* killer = BattleManager::GetPlayer(info.damageDealer.character.Get());
    if (killer && killer->teamId != player.teamId)
        killer->Score += points;
    AddTeamScore(receivers, points);
}

int DeathmatchGameLogic::WinScore() const {
    return CaseSettings().WinScoreValue();
}

TeamId DeathmatchGameLogic::GetWinner(const Players&) {
    if (const TeamId winner = CheatWinner(); winner != TeamId::NONE)
        return winner;
    const TeamId ahead = TeamAhead();
    if (HasPassed(std::max(GameDuration(), CaseSettings().OvertimeMaxDuration())))
        return ahead != TeamId::NONE                        ? ahead
               : _lastMoneyCaseHolderTeamId != TeamId::NONE ? _lastMoneyCaseHolderTeamId
                                                            : TeamId::GANG;
    if (ahead == TeamId::NONE)
        return TeamId::NONE;
    if (IsTimeOver() &&
        _moneyCaseRespawnsAmountDuringOvertime >= CaseSettings().OvertimeMoneyCaseRespawnsAmountToFinishMatch())
        return ahead;
    const bool hasCase = _moneyCaseState == MoneyCaseState::Spined && _moneyCaseSpinedTicksAmount > 0 &&
                         _lastMoneyCaseHolderTeamId == ahead;
    return hasCase && (IsTimeOver() || GetTeamScore(ahead) >= WinScore()) ? ahead : TeamId::NONE;
}

void DeathmatchGameLogic::FinishBattle(TeamId winnerTeam) {
    TeamScoresGameLogic::FinishBattle(winnerTeam);
    const Character* carrier = MoneyCaseHolder();
    _isWonWithMoneyCase = carrier && carrier->Team() == winnerTeam;
    const Character* holder = _moneyCaseHolder.Get();
    const PickableItem* item = holder ? holder->picker->GetItem(PickableItemType::MoneyCase) : nullptr;
    if (BattleTracker* tracker = Battle().Tracker(); tracker && item)
        tracker->LogMoneyCase(*holder, NetworkEnviroment::Now() - item->pickTime);
}

void DeathmatchGameLogic::CopyTo(AbstractGameLogic& other) const {
    TeamScoresGameLogic::CopyTo(other);
    auto* same = dynamic_cast<DeathmatchGameLogic*>(&other);
    if (!same)
        return;
    same->_moneyCaseHolder = _moneyCaseHolder;
    same->_moneyCaseGroundedTime = _moneyCaseGroundedTime;
    same->_moneyCaseSpinedTime = _moneyCaseSpinedTime;
    same->_moneyCaseSpinedTicksAmount = _moneyCaseSpinedTicksAmount;
    same->_moneyCaseState = _moneyCaseState;
    same->_currentLeader = _currentLeader;
    same->_lastMoneyCaseHolderTeamId = _lastMoneyCaseHolderTeamId;
    same->_moneyCaseRespawnsAmountDuringOvertime = _moneyCaseRespawnsAmountDuringOvertime;
    same->_gangMoneyCaseTicks = _gangMoneyCaseTicks;
    same->_swatMoneyCaseTicks = _swatMoneyCaseTicks;
    same->_moneyCase = _moneyCase;
    same->Stats = Stats;
}

} // namespace Game
