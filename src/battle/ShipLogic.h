#pragma once

#include "core/frame/FastBehaviour.h"

#include <string>

namespace Engine {
class Animator;
}

namespace Game {

// Sets a part of the level in motion once, at its time in the match. Where the match is only followed, the motion comes
// over the network.
class ShipLogic : public Utils::FastBehaviour {
    REFLECTED(ShipLogic)

public:
    void Awake() override;
    void OnFixedUpdateEvent() override;

private:
    float _startTime = 25; // seconds of game time
    Engine::Animator* _animator = nullptr;
    std::string _animationName;
    bool _enabled = false; // it was played
};

} // namespace Game
