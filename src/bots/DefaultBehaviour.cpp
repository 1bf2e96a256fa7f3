#include "bots/DefaultBehaviour.h"

#include "battle/BattleEntity.h"
#include "battle/points/ControlPoint.h"
#include "battle/points/ControlPointEntrance.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/InputLogic.h"
#include "characters/PickableItem.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/util/RandomUtils.h"
#include "engine/physics/Physics.h"
#include "weapons/AbstractWeapon.h"

#include <cmath>

namespace Game::AI {

using Engine::Vector3;
using Utils::RandomUtils;
using Vexnet::NetworkEnviroment;

REFLECT(DefaultBehaviour, AbstractBehaviour, FIELD(_attackRadius), FIELD(_forceAttackTargetChangeRadius),
        FIELD(_finishMoveRadius), FIELD(_minStandingTime), FIELD(_maxStandingTime), FIELD(_minTargetPositionLag),
        FIELD(_maxTargetPositionLag), FIELD(_bestTargetPositionAccuracy), FIELD(_worstTargetPositionAccuracy),
        FIELD(_initDirectionUsageTime), FIELD(_switchControlPointDelay))

void DefaultBehaviour::UpdateLogic() {
    Grid* grid = Grid::Instance();
    if (!grid)
        return;
    ChangeState();
    UpdateAttackGoal();
    if (_goalNode) {
        Vector3 waypoint;
        Grid::Node* start = grid->FindNode(Character->WorldPosition(), Grid::SearchMode::Default);
        if (grid->Path(start, _goalNode, waypoint, TeamId::NONE))
            _goalPosition = waypoint;
    }
    ApplyInput();
}

bool DefaultBehaviour::HasAimTarget() const {
    return Character->aim->sync.aimTarget != nullptr;
}

Grid::Node* DefaultBehaviour::FindObjective() {
    using enum AbstractGameLogic::Objective;
    switch (BattleManager::Instance()->GameLogic()->GetObjective()) {
    case MoneyCase:
        return FindMoneyCase();
    case AttackedPoints:
    case ContestedPoints:
        return FindControlPoint();
    default:
        return nullptr;
    }
}

bool DefaultBehaviour::IsUsable(const Game::Character& character) const {
    return character.Health()->IsCapable() && (!character.fallLogic || character.fallLogic->IsValidAttackTarget()) &&
           character.battleLogic->sync.isActiveAvatar;
}

void DefaultBehaviour::Wander() {
    const bool isFirst = !HasPassed(_initDirectionUsageTime);
    _goalNode = Grid::Instance()->RandomNode(isFirst ? InitDirection : Grid::NodePositionType::Any);
    _state = State::Move;
}

void DefaultBehaviour::ChangeState() {
    const GameTime now = NetworkEnviroment::Now();
    const Vector3& position = Character->WorldPosition();
    constexpr float movedDistance = 0.01f;
    constexpr GameTime stuckTime = GameTime::Seconds(1);
    if (Vector3::Distance(position, _lastPosition) >= movedDistance) {
        _lastPosition = position;
        _lastPositionInitTime = now;
    } else if (_state != State::Standing && now >= _lastPositionInitTime + stuckTime) {
        Wander();
    }

    UpdateAttackTarget();
    if (_attackTarget) {
        _state = State::Attack;
        return;
    }
    if (_state == State::Attack)
        _state = State::None;
    UpdateObjective();
    if (_state == State::None) {
        if (RandomUtils::Next(2) == 1)
            Wander();
        else
            _state = State::Init;
    }
    if (_state == State::Init) {
        _state = State::Standing;
        _standingFinishTime =
            now + GameTime::Seconds(static_cast<int>(RandomUtils::Next(_minStandingTime, _maxStandingTime)));
    } else if (_state == State::Standing && now >= _standingFinishTime) {
        Wander();
    } else if (_state == State::Move && (!_goalNode || !_goalNode->isActive || _goalNode->isCarved ||
                                         FlatDistance(position, _goalNode->position) <= _finishMoveRadius)) {
        _state = State::None;
    }
}

void DefaultBehaviour::UpdateObjective() {
    if (_state == State::Init || _state == State::Standing)
        return;
    if (_state == State::GameObjective)
        _state = State::None;
    Grid::Node* goal = FindObjective();
    if (!goal)
        return;
    Grid* grid = Grid::Instance();
    Vector3 waypoint;
    if (!grid->Path(grid->FindNode(Character->WorldPosition(), Grid::SearchMode::Default), goal, waypoint,
                    TeamId::NONE))
        return;
    _goalNode = goal;
    _state = State::GameObjective;
}

Grid::Node* DefaultBehaviour::FindControlPoint() {
    if (std::exchange(_isControlPointCaptured, false))
        _controlPoint = nullptr;
    const GameTime now = NetworkEnviroment::Now();
    const auto& points = *NetworkEnviroment::World().GetComponents<ControlPoint>();
    for (const Engine::Ref<ControlPoint>& point : points)
        if (point && point->syncData.state == AbstractActivationPoint::State::CapturedByAttackers) {
            _controlPoint = point;
            _isControlPointCaptured = true;
        }
    if (!_isControlPointCaptured && !points.empty() &&
        (!_controlPoint || now >= _controlPointTime + GameTime::Seconds(_switchControlPointDelay))) {
        _controlPoint = RandomUtils::PickRandom(points);
        _controlPointTime = now;
    }
    return _controlPoint ? Grid::Instance()->FindNode(_controlPoint->WorldPosition(), Grid::SearchMode::Any) : nullptr;
}

// Unless a teammate has it.
Grid::Node* DefaultBehaviour::FindMoneyCase() const {
    for (const Engine::Ref<PickableItem>& item : *NetworkEnviroment::World().GetComponents<PickableItem>()) {
        if (!item || item->Type() != PickableItemType::MoneyCase)
            continue;
        const Game::Character* carrier = item->Carrier();
        if (!carrier || carrier->Team() != Character->Team())
            return Grid::Instance()->FindNode(item->WorldPosition(), Grid::SearchMode::Any);
    }
    return nullptr;
}

bool DefaultBehaviour::IsInControlPoint() const {
    return _state == State::GameObjective && _controlPoint && _controlPoint->Entrance()->IsInside(Character);
}

void DefaultBehaviour::UpdateAttackTarget() {
    const Vector3& position = Character->WorldPosition();
    Game::Character* nearest = nullptr;
    float best = _attackRadius;
    Game::Character* aimedAt = nullptr;
    for (Game::Character* character : BattleManager::Instance()->Characters()) {
        if (character->BattleEntity() == Character->aim->sync.aimTarget)
            aimedAt = character;
        const TeamId team = character->Team();
        if (team == TeamId::ZOMBIE || team == Character->Team() || !IsUsable(*character))
            continue;
        const float distance = FlatDistance(position, character->WorldPosition());
        if (distance < best || (!nearest && distance == best)) {
            best = distance;
            nearest = character;
        }
    }
    if (!nearest)
        _attackTarget = nullptr;
    else if (!_attackTarget || !IsUsable(*_attackTarget))
        _attackTarget = nearest;
    else if (HasAimTarget())
        _attackTarget = aimedAt;
    else if (best < _forceAttackTargetChangeRadius)
        _attackTarget = nearest;
}

void DefaultBehaviour::UpdateAttackGoal() {
    if (_state != State::Attack)
        return;
    _goalNode = nullptr;
    const GameTime now = NetworkEnviroment::Now();
    if (now < _goalPositionNextUpdate)
        return;
    const Vector3& target = _attackTarget->WorldPosition();
    _goalPosition = MissedPosition(target, _bestTargetPositionAccuracy, _worstTargetPositionAccuracy);
    _goalPositionNextUpdate = now + GameTime::Seconds(RandomUtils::Next(_minTargetPositionLag, _maxTargetPositionLag));
    // Around whatever stands between the two.
    const Utils::EllipticCone* viewCone = ViewCone();
    if (viewCone && !HasAimTarget() && IsTargetCovered(*viewCone))
        _goalNode = Grid::Instance()->FindNode(target, Grid::SearchMode::Default);
}

const Utils::EllipticCone* DefaultBehaviour::ViewCone() const {
    AbstractWeapon* weapon = Character->weapon->sync.currentMainWeapon;
    const AbstractWeaponSettings* settings = weapon ? weapon->GetSettings(Character) : nullptr;
    return settings && settings->aimSettings ? settings->aimSettings->viewCone : nullptr;
}

bool DefaultBehaviour::IsTargetCovered(const Utils::EllipticCone& viewCone) const {
    return _attackTarget->BattleEntity()->GetAimTargetsCount(true) > 0 &&
           Engine::Physics::Linecast(
               viewCone.WorldPosition(), _attackTarget->BattleEntity()->GetAimTarget(0)->Position(),
               {static_cast<std::uint32_t>(Character->aim->AimLayer()), Engine::TriggerQuery::Ignore});
}

bool DefaultBehaviour::CanHitTarget() const {
    const Utils::EllipticCone* viewCone = ViewCone();
    return viewCone &&
           Vector3::Distance(viewCone->WorldPosition(), _attackTarget->WorldPosition()) <= viewCone->Height() &&
           !IsTargetCovered(*viewCone);
}

void DefaultBehaviour::ApplyInput() {
    constexpr int changeOfStep = 20;
    if (!HasAimTarget() || RandomUtils::Next(changeOfStep) == 0)
        _strafe = static_cast<float>(RandomUtils::Next(-1, 1));
    PlayerInput input;
    input.direction = HeadingTo(_goalPosition);
    const bool isHolding = HasAimTarget() || (_attackTarget && CanHitTarget()) || IsInControlPoint();
    input.speed = _state == State::Standing || isHolding ? 0.0f : 1.0f;
    input.strafe = HasAimTarget() ? _strafe : 0;
    Character->input->ApplyInput(input);
    PlayerActionInput actions = ChooseEquipment(_attackTarget.Get(), false);
    actions.contextButton = WantsToGetOut();
    Character->input->ApplyActionInput(actions);
}

} // namespace Game::AI
