#pragma once

#include "bots/AbstractBehaviour.h"

namespace Utils {
class EllipticCone;
}

namespace Game {
class ControlPoint;
}

namespace Game::AI {

// A simple mind: it attacks the nearest enemy within reach, goes where the mode has something to fight for, and
// otherwise wanders about and stands for a while.
class DefaultBehaviour : public AbstractBehaviour {
    REFLECTED(DefaultBehaviour)

public:
    enum class State { None = 0, Init = 1, Standing = 2, Attack = 3, Move = 4, GameObjective = 5 };

    void UpdateLogic() override;

private:
    void Wander();
    void UpdateObjective();
    // Where there is something to do; null when there is nothing.
    Grid::Node* FindObjective();
    Grid::Node* FindControlPoint();
    Grid::Node* FindMoneyCase() const;
    bool IsInControlPoint() const;
    void ChangeState();
    void UpdateAttackTarget();
    void UpdateAttackGoal();
    // Of the weapon in hand; null when it does not aim.
    const Utils::EllipticCone* ViewCone() const;
    bool IsTargetCovered(const Utils::EllipticCone& viewCone) const;
    bool CanHitTarget() const;
    void ApplyInput();
    bool HasAimTarget() const;
    bool IsUsable(const Game::Character& character) const;

    float _attackRadius = 20;
    float _forceAttackTargetChangeRadius = 5;
    float _finishMoveRadius = 2;
    // Seconds.
    float _minStandingTime = 12;
    float _maxStandingTime = 30;
    float _minTargetPositionLag = 0.15f;
    float _maxTargetPositionLag = 0.3f;
    // Degrees.
    float _bestTargetPositionAccuracy = 0;
    float _worstTargetPositionAccuracy = 0.5f;
    float _initDirectionUsageTime = 20;
    float _switchControlPointDelay = 30;

    State _state = State::Init;
    GameTime _standingFinishTime;
    Engine::Vector3 _lastPosition;
    GameTime _lastPositionInitTime;
    Grid::Node* _goalNode = nullptr;
    Engine::Vector3 _goalPosition;
    GameTime _goalPositionNextUpdate;
    Engine::Ref<Game::Character> _attackTarget;
    float _strafe = 0;
    Engine::Ref<ControlPoint> _controlPoint;
    bool _isControlPointCaptured = false; // by the attackers, so everybody goes there
    GameTime _controlPointTime;           // when it was chosen
};

} // namespace Game::AI
