#include "bots/ZombieBehaviour.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "bots/utility/CharacterExtensions.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/util/RandomUtils.h"
#include "weapons/AbstractWeapon.h"

#include <cmath>
#include <limits>

namespace Game::AI {

using Vexnet::NetworkEnviroment;

REFLECT(ZombieBehaviour::Pattern, Engine::NoBase, FIELD(angerMinRadius), FIELD(angerMaxRadius), FIELD(attackMinRadius),
        FIELD(attackMaxRadius))
REFLECT(ZombieBehaviour, AbstractBehaviour, FIELD(_patrolSpeedRange), FIELD(_angerSpeedRange), FIELD(_runSpeedRange),
        FIELD(_leaveTime), FIELD(_leaveDuration), FIELD(_leavePattern), FIELD(_normalPattern),
        FIELD(_finishPatrolRadius), FIELD(_armLength), FIELD(_strikeDuration), FIELD(_noAngerPatrolTime))

void ZombieBehaviour::Awake() {
    const auto draw = [](const Engine::Vector2& range) {
        return Utils::RandomUtils::Next(range.x, range.y);
    };
    _patrolSpeed = draw(_patrolSpeedRange);
    _angerSpeed = draw(_angerSpeedRange);
    _runSpeed = draw(_runSpeedRange);
}

float ZombieBehaviour::DistanceTo(const Engine::Vector3& point) const {
    return FlatDistance(point, Character->WorldPosition());
}

bool ZombieBehaviour::HasTargetWithin(float radius) const {
    return _attackTarget && DistanceTo(_attackTarget->WorldPosition()) <= radius;
}

bool ZombieBehaviour::IsStriking() const {
    const AbstractWeapon* claws = Character->weapon->ActiveWeapon();
    return claws && !HasPassed(claws->LastShotTiming, _strikeDuration);
}

void ZombieBehaviour::UpdateLogic() {
    if (!Grid::Instance())
        return;
    ChangeState();
    ApplyState();
    PlayerInput input;
    input.speed = 1;
    input.direction = Character->input->Direction();
    if (_state != State::Sleep && _state != State::Leave) {
        if (_attackTarget) {
            input.direction = HeadingTo(NextStepTo(_attackTarget->WorldPosition()));
            if (HasTargetWithin(_armLength) || IsStriking())
                input.speed = 0;
        } else if (_goalNode) {
            input.direction = HeadingTo(NextStepTo(_goalNode->position));
        }
    }
    Character->input->ApplyInput(input);
}

void ZombieBehaviour::ChangeState() {
    switch (_state) {
    case State::Sleep:
        if (HasPassed(_leaveTime)) {
            _state = State::Leave;
            PlayerActionInput actions;
            actions.contextButton = true;
            Character->input->ApplyActionInput(actions);
        }
        break;
    case State::Leave:
        UpdateTarget(_leavePattern);
        if (_state == State::Leave && HasPassed(_leaveTime + _leaveDuration))
            Patrol();
        break;
    default:
        UpdateTarget(_normalPattern);
    }
}

void ZombieBehaviour::UpdateTarget(const Pattern& pattern) {
    if (!CharacterExtensions::IsValidTarget(_attackTarget.Get()))
        _attackTarget = nullptr;
    Game::Character* closest = nullptr;
    float distance = std::numeric_limits<float>::infinity();
    for (Game::Character* other : BattleManager::Instance()->Characters()) {
        if (other->Team() == Character->Team() || !CharacterExtensions::IsValidTarget(other))
            continue;
        if (const float way = DistanceTo(other->WorldPosition()); way < distance) {
            distance = way;
            closest = other;
        }
    }
    if (!closest) {
        _state = State::Patrol;
    } else if (distance < pattern.attackMinRadius) {
        _state = State::Attack;
        _attackTarget = closest;
    } else if (distance < pattern.angerMinRadius) {
        if (_state == State::Patrol && HasPassed(_noAngerPatrolTimestamp, _noAngerPatrolTime)) {
            _state = State::Anger;
            _attackTarget = closest;
        } else if (_state == State::Anger && !_attackTarget) {
            _attackTarget = closest;
        }
    }
}

void ZombieBehaviour::Patrol() {
    _attackTarget = nullptr;
    _goalNode = Grid::Instance()->RandomNode(Grid::NodePositionType::Any);
    _state = State::Patrol;
}

void ZombieBehaviour::ApplyState() {
    float& speed = Character->modificators->basicSpeed;
    switch (_state) {
    case State::Sleep:
        speed = 0;
        break;
    case State::Leave:
        speed = _runSpeed;
        break;
    case State::Patrol:
        speed = _patrolSpeed;
        if (!_goalNode || !_goalNode->isActive || _goalNode->isCarved ||
            DistanceTo(_goalNode->position) <= _finishPatrolRadius)
            _goalNode = Grid::Instance()->RandomNode(Grid::NodePositionType::Any);
        break;
    case State::Anger:
        speed = _angerSpeed;
        if (!HasTargetWithin(_normalPattern.angerMaxRadius))
            Patrol();
        break;
    case State::Attack:
        speed = _runSpeed;
        if (!HasTargetWithin(_normalPattern.attackMaxRadius)) {
            _noAngerPatrolTimestamp = NetworkEnviroment::Now();
            Patrol();
        }
        break;
    }
}

} // namespace Game::AI
