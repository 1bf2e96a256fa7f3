#pragma once

#include "bots/AbstractBehaviour.h"
#include "engine/math/Vector.h"

namespace Game::AI {

// What drives a zombie: it sleeps, walks out, wanders about, gets angry at players who come near and attacks those who
// come very near. All distances are seen from above.
class ZombieBehaviour : public AbstractBehaviour {
    REFLECTED(ZombieBehaviour)

public:
    // From how near it begins, and until how far it goes on.
    struct Pattern {
        REFLECTED_RECORD(Pattern)
        float angerMinRadius = 0;
        float angerMaxRadius = 0;
        float attackMinRadius = 0;
        float attackMaxRadius = 0;
    };
    enum class State { Sleep = 0, Leave = 1, Patrol = 2, Anger = 3, Attack = 4 };

    State GetState() const { return _state; }
    void UpdateLogic() override;
    void Awake() override;

private:
    void ChangeState();
    void UpdateTarget(const Pattern& pattern);
    void ApplyState();
    void Patrol();
    bool HasTargetWithin(float radius) const;
    bool IsStriking() const;
    float DistanceTo(const Engine::Vector3& point) const;

    // Least and greatest; each zombie has its own.
    Engine::Vector2 _patrolSpeedRange{0, 0.2f};
    Engine::Vector2 _angerSpeedRange{0.5f, 0.7f};
    Engine::Vector2 _runSpeedRange{0.7f, 1};
    // Seconds.
    float _leaveTime = 0;
    float _leaveDuration = 0;
    float _noAngerPatrolTime = 0; // after an attack
    Pattern _leavePattern;
    Pattern _normalPattern;
    float _finishPatrolRadius = 2;
    float _armLength = 0.9f;       // from here it only strikes: a crowd that presses on shoves its prey about
    float _strikeDuration = 0.35f; // seconds in which it stands still, so that one may run on

    State _state = State::Sleep;
    Grid::Node* _goalNode = nullptr; // of its patrol
    Engine::Ref<Game::Character> _attackTarget;
    GameTime _noAngerPatrolTimestamp;
    float _patrolSpeed = 0;
    float _angerSpeed = 0;
    float _runSpeed = 0;
};

} // namespace Game::AI
