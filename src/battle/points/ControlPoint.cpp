#include "battle/points/ControlPoint.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/points/ControlPointEntrance.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "characters/Character.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Game {

using Engine::Time;
using Vexnet::NetworkEnviroment;

REFLECT(ControlPoint, AbstractActivationPoint, FIELD(_captureBasicSpeed), FIELD(_capturePerPlayerSpeed),
        FIELD(_uncaptureBasicSpeed), FIELD(_uncapturePerPlayerSpeed), FIELD(_uncaptureAutoSpeed),
        FIELD(_activationTime))

namespace {

TeamId TeamOf(const Character& character) {
    return character.Team();
}

// Of the present life; null for one whom nobody plays.
BattleManager::Player::Stats* StatsOf(const Character& character) {
    return character.Player ? character.Player->CurrentStats() : nullptr;
}

} // namespace

TeamId ControlPoint::Holder() const {
    return syncData.state == State::CapturedByDefenders   ? TeamId::SWAT
           : syncData.state == State::CapturedByAttackers ? TeamId::GANG
                                                          : TeamId::NONE;
}

bool ControlPoint::IsCapturedByAllies(TeamId team) const {
    if (syncData.state == State::Activated)
        return team == TeamId::GANG;
    return Holder() != TeamId::NONE && team == Holder();
}

float ControlPoint::Gain(int players) const {
    return Time::FixedDeltaTime() * (_captureBasicSpeed + _capturePerPlayerSpeed * static_cast<float>(players));
}

float ControlPoint::Loss(int players) const {
    return Time::FixedDeltaTime() * (_uncaptureBasicSpeed + _uncapturePerPlayerSpeed * static_cast<float>(players));
}

float ControlPoint::AutoLoss() const {
    return Time::FixedDeltaTime() * _uncaptureAutoSpeed;
}

bool ControlPoint::UpdateTakeover() {
    const int holders = Inside(Holder());
    const int challengers = Inside(Opponent(Holder()));
    float& progress = syncData.captureProgress;
    if (holders == 0)
        progress += challengers > 0 ? Gain(challengers) : -AutoLoss();
    else if (challengers == 0)
        progress -= Loss(holders);
    progress = std::clamp(progress, 0.0f, 1.0f);
    return progress >= 1;
}

void ControlPoint::GiveTo(TeamId team) {
    syncData = {.state = team == TeamId::SWAT ? State::CapturedByDefenders : State::CapturedByAttackers};
}

void ControlPoint::UpdateState() {
    const TeamId holder = Holder();
    if (holder == TeamId::NONE)
        return;
    if (UpdateTakeover()) {
        GiveTo(Opponent(holder));
        if (holder == TeamId::SWAT)
            syncData.activationTime = NetworkEnviroment::TimeManager().ConvertToGameTime({}, _activationTime);
        OnTaken();
        CountCaptures(Holder());
    } else if (holder == TeamId::GANG && syncData.captureProgress == 0) {
        syncData.activationTime = std::max(GameTime(), syncData.activationTime - NetworkEnviroment::Step());
        if (syncData.activationTime == GameTime()) {
            OnHeld();
            return;
        }
    }
    if (CountsCaptureTime(holder))
        CountCaptureTime();
}

void ControlPoint::CountCaptures(TeamId team) const {
    for (const auto& character : Entrance()->Characters())
        if (BattleManager::Player::Stats* stats = StatsOf(*character); stats && TeamOf(*character) == team)
            ++stats->ControlPointCapturesCount;
}

// For those who are there while the point is the other side's, or may become so.
void ControlPoint::CountCaptureTime() const {
    for (const auto& character : Entrance()->Characters()) {
        const TeamId team = TeamOf(*character);
        if (team != TeamId::SWAT && team != TeamId::GANG)
            continue;
        if (BattleManager::Player::Stats* stats = StatsOf(*character);
            stats && (Holder() == Opponent(team) || Inside(Opponent(team)) > 0))
            stats->ControlPointCaptureTime += Time::FixedDeltaTime();
    }
}

} // namespace Game
