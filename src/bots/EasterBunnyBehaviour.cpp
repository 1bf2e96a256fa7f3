/*
 * Drives a bunny through a hit, a pause and a run, on the host alone. Start subscribes to its
 * health: a hit in Idle leads through ProcessHit to the Retreat routine, which waits and picks a
 * goal node, and UpdateLogic then steers there square by square until it sets Idle again.
 * _currentState and _goalNode tie the routine to the updates, and death resets both.
 */
#include "bots/EasterBunnyBehaviour.h"

#include "battle/BattleHistory.h"
#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "content/events/GameplayEventData.h"

#include <cmath>

namespace Game::AI {

using Vexnet::NetworkEnviroment;

REFLECT(EasterBunnyBehaviour, AbstractBehaviour)

void EasterBunnyBehaviour::Start() {
    if (!NetworkEnviroment::IsHost() || !Character)
        return;
    Health& health = *Character->Health();
    // Hits in the other two states are passed over, so a running bunny neither restarts its delay
    // nor changes its goal.
    health.onValueChanged.Add(this, [this](const Health::ChangeInfo& info) {
        if (!info.increased && _currentState == State::Idle)
            ProcessHit(info.impactDealer.character.Get());
    });
    // A routine left waiting could otherwise wake after a revival and a new hit, and cut the new
    // delay short.
    health.onDeath.Add(this, [this](const Health::DeathInfo&) {
        _retreat.Stop();
        _goalNode = nullptr;
        _isBattleHistoryLogged = false;
        SetState(State::Idle);
    });
    health.onRevive.Add(this, &EasterBunnyBehaviour::Stop);
}

void EasterBunnyBehaviour::SetState(State state) {
    _currentState = state;
    OnStateChanged.Raise(state);
}

void EasterBunnyBehaviour::Stop() {
    Character->input->ApplyInput({});
}

// The first shot may also be its last.
void EasterBunnyBehaviour::ProcessHit(const Game::Character* finder) {
    if (Character->Health()->IsCapable())
        _retreat = StartRoutine(Retreat());
    BattleTracker* tracker = BattleManager::Instance()->Tracker();
    if (tracker && !std::exchange(_isBattleHistoryLogged, true))
        tracker->LogEasterBunny(finder);
}

Engine::Routine EasterBunnyBehaviour::Retreat() {
    SetState(State::PrepareForRetreat);
    const auto* event = BattleManager::Instance()->MatchEventData.GetData<GameplayEventEasterBunniesData>();
    if (!event)
        co_return;
    co_await Engine::Seconds(event->RetreatDelay());
    Grid* grid = Grid::Instance();
    if (_currentState != State::PrepareForRetreat || !Character->Health()->IsCapable())
        co_return;
    const GameplayEventEasterBunniesData::Range& limits = event->RetreatRadiusLimits();
    _goalNode =
        grid ? grid->RandomNodeInRadius(Grid::NodePositionType::Any, Character->WorldPosition(), limits.min, limits.max)
             : nullptr;
    // With no grid or no free node between the limits it goes back to Idle, where the next hit
    // starts another try.
    SetState(_goalNode ? State::Retreat : State::Idle);
}

void EasterBunnyBehaviour::UpdateLogic() {
    Grid* grid = Grid::Instance();
    if (_currentState != State::Retreat || !grid || !_goalNode)
        return;
    // Height is left out of the distance to the goal: offsets of 1.2 and 1.5 make 1.92, which is
    // near enough.
    const Engine::Vector3& own = Character->WorldPosition();
    Engine::Vector3 waypoint;
    // It also sits down where no way leads on.
    if (std::hypot(_goalNode->position.x - own.x, _goalNode->position.z - own.z) < 2 ||
        !grid->Path(grid->FindNode(own, Grid::SearchMode::Default), _goalNode, waypoint, TeamId::NONE)) {
        SetState(State::Idle);
        Stop();
        return;
    }
    PlayerInput input;
    input.speed = 1;
    input.direction = HeadingTo(waypoint);
    Character->input->ApplyInput(input);
}

} // namespace Game::AI
