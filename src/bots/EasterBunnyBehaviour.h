#pragma once

#include "bots/AbstractBehaviour.h"
#include "engine/base/Event.h"

namespace Game::AI {

// A bunny sits where it is until somebody hits it. Then it takes a moment, runs some way off and sits down again.
class EasterBunnyBehaviour : public AbstractBehaviour {
    REFLECTED(EasterBunnyBehaviour)

public:
    enum class State { Idle = 0, PrepareForRetreat = 1, Retreat = 2 };

    State CurrentState() const { return _currentState; }
    void UpdateLogic() override;
    void Start() override;

    Engine::Event<State> OnStateChanged;

private:
    void SetState(State state);
    void ProcessHit(const Game::Character* finder);
    void Stop();
    Engine::Routine Retreat();

    State _currentState = State::Idle;
    Grid::Node* _goalNode = nullptr;
    Engine::RoutineHandle _retreat;
    bool _isBattleHistoryLogged = false; // that it was found, in this life
};

} // namespace Game::AI
