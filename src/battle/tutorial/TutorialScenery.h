#pragma once

#include "engine/scene/Component.h"

namespace Engine {
class Animator;
}

namespace Game {

// Notices when the player's own character comes in and when it leaves, once and for all.
class TutorialTriggerZone : public Engine::Component {
    REFLECTED(TutorialTriggerZone)

public:
    bool IsEntered() const { return _isEntered; }
    bool IsExited() const { return _isExited; }

    void OnTriggerEnter(Engine::Collider& other) override;
    void OnTriggerExit(Engine::Collider& other) override;

private:
    bool _isEntered = false;
    bool _isExited = false;
};

// Closes behind the player, or opens for him.
class TutorialBarrier : public Engine::Component {
    REFLECTED(TutorialBarrier)

public:
    bool IsBarrierOpened() const { return _opened; }
    void Close();
    Engine::Routine Open(float delay); // seconds

    void Start() override;

private:
    Engine::Animator* _barrierAnimator = nullptr;
    std::string _openAnimationName;
    std::string _closeAnimationName;
    bool _opened = true;
};

// Goes on moving while a tip has stopped the game.
class TutorialParticles : public Engine::Component {
    REFLECTED(TutorialParticles)

public:
    void Awake() override;
};

} // namespace Game
