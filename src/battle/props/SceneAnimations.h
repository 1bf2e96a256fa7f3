#pragma once

#include "battle/points/TriggerPoint.h"
#include "core/audio/AudioManager.h"
#include "core/frame/FastBehaviour.h"
#include "engine/routine/Routine.h"

namespace Engine {
class Animator;
class AnimationClip;
class ClipPlayer;
} // namespace Engine

namespace Vexnet {
class SyncAnimationComponent;
class SyncBoolVarComponent;
} // namespace Vexnet

namespace Game {

// Moves a door, a lift or a bridge by the match's clock, so that it stands in the same place on every device, however
// late that has come.
class LoopedAnimationSyncHelper : public Utils::FastBehaviour {
    REFLECTED(LoopedAnimationSyncHelper)

public:
    void Awake() override;
    void OnFixedUpdateEvent() override;

private:
    void ShowAt(float seconds);
    void KeepUp(GameTime now);

    Engine::ClipPlayer* _animation = nullptr;
    // Game time in ms: the first run, and from each one to the next.
    int _startDelayMs = 0;
    int _loopDelayMs = 0;
    GameTime _clipLength;
    GameTime _nextStartTime;
    bool _untouched = true;
};

// Waits for its time in the match, where that is decided, and then acts once.
class DelayedSceneAction : public Utils::FastBehaviour {
    REFLECTED(DelayedSceneAction)

public:
    void Awake() override;
    void OnFixedUpdateEvent() override;

protected:
    virtual void Act() = 0;

    int _activationTimeMs = 100; // game time
};

class DelayedAnimation : public DelayedSceneAction {
    REFLECTED(DelayedAnimation)

protected:
    void Act() override;

private:
    Engine::ClipPlayer* _animation = nullptr;
};

class DelayedAnimatorEnabler : public DelayedSceneAction {
    REFLECTED(DelayedAnimatorEnabler)

public:
    void Awake() override;

protected:
    void Act() override;

private:
    Engine::Animator* _animator = nullptr;
};

// Changes the arena once: plays its clip to the end.
class ArenaAnimationLogic : public Utils::FastBehaviour {
    REFLECTED(ArenaAnimationLogic)

public:
    void Awake() override;
    void OnFixedUpdateEvent() override;

private:
    float _startTime = 15; // seconds of game time
    Engine::ClipPlayer* _animation = nullptr;
    bool _enabled = false; // it has begun
};

namespace InteractiveObjects {

enum class ActivationTrigger : std::uint8_t { OnPointActivated = 0 };

struct GameTrigger {
    REFLECTED_RECORD(GameTrigger)
    ActivationTrigger _activationType = ActivationTrigger::OnPointActivated;
    TriggerPoint* triggerPoint = nullptr;
};

// Does something when a point is activated.
class AbstractTriggeredSceneObject : public Utils::FastBehaviour {
    REFLECTED(AbstractTriggeredSceneObject)

public:
    const std::vector<GameTrigger>& Triggers() const { return _triggers; }
    bool Triggered() const { return _triggered; }

    void Awake() override;

protected:
    virtual Engine::Routine OnTriggerAction() = 0;

    bool _triggered = false; // until it may be triggered again

private:
    void OnSimpleEvent();

    std::vector<GameTrigger> _triggers;
};

class TriggeredAnimationObject : public AbstractTriggeredSceneObject {
    REFLECTED(TriggeredAnimationObject)

public:
    void Awake() override;

protected:
    Engine::Routine OnTriggerAction() override;

private:
    float _triggerResetTimer = 0; // seconds; 0: it happens once
    Engine::ClipPlayer* _animation = nullptr;
    Vexnet::SyncAnimationComponent* _syncComp = nullptr;
};

} // namespace InteractiveObjects

// The sound of something that moves: it sets off, runs and comes to a stop.
class AbsractArenaObjectSound : public Utils::FastBehaviour {
    REFLECTED(AbsractArenaObjectSound)

public:
    void Awake() override;
    void OnFixedUpdateEvent() override { ServerUpdate(); }
    void OnUpdateEvent() override;

protected:
    using Source = Utils::AudioManager::Source;

    // Decides whether it is heard: value 0 of the synced ones.
    virtual void ServerUpdate() = 0;
    virtual void OnStart();
    virtual void OnLoopStart();
    virtual void OnLoop() {}
    virtual void OnStop();

    Vexnet::SyncBoolVarComponent* _syncSound = nullptr;
    Utils::AudioClipPlayer* _startPlayer = nullptr;
    Utils::AudioClipPlayer* _loopPlayer = nullptr;
    float _loopDelay = 0; // seconds
    Utils::AudioClipPlayer* _stopPlayer = nullptr;
    float _stopDelay = 0;
    Source* _startSource = nullptr;
    Source* _loopSource = nullptr;
    Source* _stopSource = nullptr;
};

} // namespace Game
