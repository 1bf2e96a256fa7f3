#include "battle/events/NewYearDeathmatch.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/Character.h"
#include "characters/PickableItem.h"
#include "characters/PickableLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/LevelData.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(DeathmatchNY2022GameLogic::EventSettings, Engine::NoBase, FIELD(gameDuration), FIELD(overtimeLimit),
        FIELD(winScoreValue), FIELD(moneyCaseOwnageTime), FIELD(moneyCasePickupMinRespawnTime),
        FIELD(moneyCaseGroundRespawnTime), FIELD(moneyCaseScoredRespawnDelay), FIELD(moneyCaseTickScore),
        FIELD(scorePerDeath), FIELD(killScoreMaxValue))
REFLECT(DeathmatchNY2022GameLogic, DeathmatchGameLogic)
REFLECT(NY2022DeathmatchBattleManagerModule, GameLogicSwapBattleManagerModule, FIELD(_gameplaySettings))

namespace {

enum { SecondsLeftVar = 2, StateVar = 3 }; // behind the scores

} // namespace

void DeathmatchNY2022GameLogic::ReplaceDefaultLogic(const DeathmatchGameLogic& logic, const EventSettings& settings) {
    logic.CopyTo(*this);
    _eventSettings = settings;
    IntSync().AddVars({{0, 0, 100}, {0, 0, 10}});
    SetOwnageTimer(0);
}

int DeathmatchNY2022GameLogic::MoneyCaseToScoreSecondsLeft() const {
    return IntSync().GetValue(SecondsLeftVar);
}

DeathmatchGameLogic::MoneyCaseState DeathmatchNY2022GameLogic::CurrentMoneyCaseState() const {
    return static_cast<MoneyCaseState>(IntSync().GetValue(StateVar));
}

void DeathmatchNY2022GameLogic::SetOwnageTimer(float seconds) {
    _moneyCasOwnageTimer = seconds;
    IntSync().SetValue(SecondsLeftVar, static_cast<int>(std::ceil(_eventSettings.moneyCaseOwnageTime - seconds)));
}

void DeathmatchNY2022GameLogic::LimitOwnageTimer() {
    SetOwnageTimer(std::min(_moneyCasOwnageTimer,
                            _eventSettings.moneyCaseOwnageTime - _eventSettings.moneyCasePickupMinRespawnTime));
}

void DeathmatchNY2022GameLogic::UpdateDeathmatchLogic() {
    const MoneyCaseState before = _moneyCaseState;
    if (before == MoneyCaseState::Spined)
        _moneyCaseState = MoneyCaseState::Grounded;
    Character* carrier = before == MoneyCaseState::Respawning ? nullptr : FindMoneyCaseCarrier();
    const TeamId team = carrier ? carrier->Team() : TeamId::NONE;
    if (team == TeamId::GANG || team == TeamId::SWAT) {
        if (_moneyCaseHolder != carrier)
            LimitOwnageTimer();
        CarryMoneyCase(*carrier);
        _wasPickedUp = true;
        UpdateCarried();
    } else if (_moneyCaseState == MoneyCaseState::Grounded) {
        if (before == MoneyCaseState::Spined) {
            ResetMoneyCaseTicks();
            RecoverMoneyCase();
        }
        LimitOwnageTimer();
        _moneyCaseHolder = nullptr;
        _moneyCaseGroundedTime += Engine::Time::DeltaTime();
        if (_moneyCaseGroundedTime >= GameplayConfig::Instance().deathmatchSettings.MoneyCaseOwnershipResetTime())
            Stats->SetMoneyCaseOwnerTeam(TeamId::NONE);
        UpdateOrphaned();
    } else if (_moneyCaseState == MoneyCaseState::Respawning) {
        _moneyCaseRespawnTimer += Engine::Time::DeltaTime();
        if (_moneyCaseRespawnTimer >= _eventSettings.moneyCaseScoredRespawnDelay) {
            _moneyCaseState = MoneyCaseState::None;
            RespawnMoneyCase();
        }
    } else if (_wasPickedUp || WasMoneyCaseMoved()) {
        UpdateOrphaned();
    }
    IntSync().SetValue(StateVar, static_cast<int>(_moneyCaseState));
    UpdateLeader();
}

void DeathmatchNY2022GameLogic::UpdateCarried() {
    _moneyCaseGroundedTime = _moneyCaseOrphanedTimer = 0;
    Stats->SetMoneyCaseOwnerTeam(_lastMoneyCaseHolderTeamId);
    SetOwnageTimer(_moneyCasOwnageTimer + Engine::Time::DeltaTime());
    if (_moneyCasOwnageTimer <= _eventSettings.moneyCaseOwnageTime)
        return;
    ScoreMoneyCaseTick(_eventSettings.moneyCaseTickScore);
    HideMoneyCase();
}

void DeathmatchNY2022GameLogic::UpdateOrphaned() {
    _moneyCaseOrphanedTimer += Engine::Time::DeltaTime();
    if (_moneyCaseOrphanedTimer < _eventSettings.moneyCaseGroundRespawnTime)
        return;
    HideMoneyCase();
    _moneyCaseState = MoneyCaseState::None;
    RespawnMoneyCase();
}

void DeathmatchNY2022GameLogic::HideMoneyCase() {
    if (PickableItem* moneyCase = MoneyCase()) {
        if (_moneyCaseHolder)
            _moneyCaseHolder->picker->Drop(*moneyCase);
        moneyCase->SetObjectActive(false);
    }
    SetOwnageTimer(0);
    _moneyCaseRespawnTimer = _moneyCaseGroundedTime = _moneyCaseOrphanedTimer = 0;
    _moneyCaseHolder = nullptr;
    ResetMoneyCaseTicks();
    _moneyCaseState = MoneyCaseState::Respawning;
    Stats->SetMoneyCaseOwnerTeam(TeamId::NONE);
}

void DeathmatchNY2022GameLogic::ProcessPlayerDeath(Player& player, const Health::DeathInfo& info) {
    ScoreDeath(player, info, _eventSettings.scorePerDeath);
}

TeamId DeathmatchNY2022GameLogic::GetWinner(const Players&) {
    if (const TeamId winner = CheatWinner(); winner != TeamId::NONE)
        return winner;
    const TeamId ahead = TeamAhead();
    if (ahead != TeamId::NONE && GetTeamScore(ahead) >= WinScore())
        return ahead;
    if (IsTimeOver() && !HasPassed(OvertimeLimit()))
        return OvertimeWinner();
    if (NetworkEnviroment::Now() < GameTime::Seconds(OvertimeLimit()))
        return TeamId::NONE;
    return ahead != TeamId::NONE                        ? ahead
           : _lastMoneyCaseHolderTeamId != TeamId::NONE ? _lastMoneyCaseHolderTeamId
                                                        : TeamId::GANG;
}

// Those who are behind have a chance as long as they carry the case.
TeamId DeathmatchNY2022GameLogic::OvertimeWinner() const {
    const TeamId ahead = TeamAhead();
    const bool isCarriedByOthers = _moneyCaseState == MoneyCaseState::Spined && _lastMoneyCaseHolderTeamId != ahead;
    const int most = GameplayConfig::Instance().deathmatchSettings.OvertimeMoneyCaseRespawnsAmountToFinishMatch();
    return isCarriedByOthers && _moneyCaseRespawnsAmountDuringOvertime < most ? TeamId::NONE : ahead;
}

void NY2022DeathmatchBattleManagerModule::SwapGameLogic(const MatchInfo& match) {
    ReplaceRegularLogic<DeathmatchGameLogic, DeathmatchNY2022GameLogic>(match, MissionType::Deathmatch,
                                                                        _gameplaySettings);
}

void NY2022DeathmatchBattleManagerModule::AddAnalyticsParamsInternal(AnalyticsEventName, Parameters& parameters,
                                                                     const std::vector<std::any>&) {
    if (dynamic_cast<const DeathmatchNY2022GameLogic*>(BattleManager::Instance()->GameLogic()))
        parameters.Set("missionType", "Deathmatch_NY");
}

} // namespace Game
