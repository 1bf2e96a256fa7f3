#pragma once

#include "core/frame/FastBehaviour.h"

#include <string>

namespace Engine {
class Animator;
}

namespace Game {

// Something in a zombies' level that begins to move a while after the match does. Others follow its synced parts.
class ZombiesLogic : public Utils::FastBehaviour {
    REFLECTED(ZombiesLogic)

public:
    void Awake() override;
    void OnFixedUpdateEvent() override;

private:
    float _startTime = 25; // seconds of game time
    Engine::Animator* _animator = nullptr;
    std::string _animationName;
    bool _enabled = false; // it moves
};

} // namespace Game
