#include "battle/points/ScorebringerControlPoint.h"

#include "battle/BattleManager.h"
#include "battle/rules/PointControlScoringGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "content/battle/GameplayConfig.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game {

using Engine::Time;
using Vexnet::NetworkEnviroment;

REFLECT(ScorebringerControlPoint::Speedup, Engine::NoBase, FIELD(time), FIELD(speedup))
REFLECT(ScorebringerControlPoint, ControlPoint, FIELD(_availablePoints), FIELD(_scoreInterval), FIELD(_overtime),
        FIELD(_overtimeEnableThreshold), FIELD(_speedups), FIELD(_firstCaptureSpeedups))

namespace {

constexpr float disputedProgress = 0.001f;

float SpeedupAt(const std::vector<ScorebringerControlPoint::Speedup>& speedups, float time) {
    float speedup = 1;
    for (const auto& entry : speedups)
        if (entry.time <= time)
            speedup = entry.speedup;
    return speedup;
}

} // namespace

void ScorebringerControlPoint::Awake() {
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
    else
        syncData.state = State::Inactive; // until the server tells how it stands
}

void ScorebringerControlPoint::OnFixedUpdateEvent() {
    Step();
    syncData.defendersInside = DefendersInside();
    syncData.attackersInside = AttackersInside();
}

void ScorebringerControlPoint::Take(TeamId team) {
    GiveTo(team);
    syncData.contestingTeam = team;
}

void ScorebringerControlPoint::UpdateState() {
    if (syncData.state == State::Inactive) {
        const BattleManager* battle = BattleManager::Instance();
        if (battle && battle->IsGameStarted && NetworkEnviroment::Now() >= syncData.activationTime &&
            _availablePoints >= 1)
            syncData.state = State::Activated;
    } else if (syncData.state == State::Activated) {
        UpdateNeutral();
    } else if (UpdateTakeover()) {
        Take(Opponent(Holder()));
        if (Holder() == TeamId::GANG)
            _timer = 0;
    }
    if (Holder() == TeamId::NONE)
        syncData.isOvertime = false;
    else
        UpdateScore();
}

// The progress belongs to one side; the other one wears it down before it makes its own.
void ScorebringerControlPoint::UpdateNeutral() {
    const int attackers = AttackersInside(), defenders = DefendersInside();
    const float speedup = SpeedupAt(_firstCaptureSpeedups, _timer);
    float& progress = syncData.captureProgress;
    TeamId& contesting = syncData.contestingTeam;
    if (attackers == 0 && defenders == 0) {
        progress -= AutoLoss();
        if (progress <= 0)
            contesting = TeamId::NONE;
    } else if (attackers == 0 || defenders == 0) {
        const TeamId team = attackers > 0 ? TeamId::GANG : TeamId::SWAT;
        if (contesting == Opponent(team)) {
            progress -= speedup * Loss(attackers + defenders);
            if (progress <= 0)
                contesting = team;
        } else {
            contesting = team;
            progress += speedup * Gain(attackers + defenders);
        }
    }
    progress = std::clamp(progress, 0.0f, 1.0f);
    _timer += Time::FixedDeltaTime();
    if (progress >= 1) {
        Take(contesting);
        _timer = 0;
    }
}

void ScorebringerControlPoint::CheckOvertime() {
    const GameTime now = NetworkEnviroment::Now();
    if (DefendersInside() > 0)
        _lastDefendersTime = now;
    if (AttackersInside() > 0)
        _lastAttackersTime = now;
    const TeamId challengers = Opponent(Holder());
    const GameTime lastTime = challengers == TeamId::SWAT ? _lastDefendersTime : _lastAttackersTime;
    const bool isDisputed = syncData.captureProgress >= disputedProgress;
    const auto& settings = GameplayConfig::Instance().singlePointControlSettings;
    if (!logic || logic->GetTeamScore(Holder()) + settings.pointsPerPointCapture < settings.winScore ||
        (!isDisputed && HasPassed(lastTime, _overtimeEnableThreshold)))
        return;
    if (!syncData.isOvertime)
        _overtimeDurationTimer = 0;
    syncData.isOvertime = true;
    if (isDisputed || Inside(challengers) > 0)
        _overtimeTimer = 0;
}

void ScorebringerControlPoint::UpdateScore() {
    CheckOvertime();
    _timer += Time::FixedDeltaTime();
    if (!syncData.isOvertime) {
        if (_timer < _scoreInterval)
            return;
        _timer = 0;
    } else {
        _overtimeDurationTimer += Time::FixedDeltaTime();
        _overtimeTimer += SpeedupAt(_speedups, _overtimeDurationTimer) * Time::FixedDeltaTime();
        if (_overtimeTimer < _overtime) {
            syncData.overtimeValue = 1 - _overtimeTimer / _overtime;
            return;
        }
        syncData.isOvertime = false;
    }
    onPointCaptured(Holder(), *this);
}

} // namespace Game
