#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/base/Event.h"

#include <vector>

namespace Engine {
class ParticleSystem;
}

namespace Utils {

// Ends something so many seconds after its object was switched on, each time anew.
class FinishTimer : public FastBehaviour {
    REFLECTED(FinishTimer)

public:
    float LifeTime() const { return _lifeTime; }
    void SetLifeTime(float value) { _lifeTime = value; }

    void Awake() override;
    void OnEnable() override;
    void OnUpdateEvent() override;

protected:
    virtual void Begin() {}
    virtual void Finish() = 0;
    void Pass(float seconds);

private:
    float _lifeTime = 0;
    float _timer = 0;
    bool _isOver = false;
};

// Switches its object off.
class DisableOnFinish : public FinishTimer {
    REFLECTED(DisableOnFinish)

protected:
    void Finish() override;
};

// For what the match depends on: it lasts as long however often pictures are drawn.
class DisableAfterSteps : public DisableOnFinish {
    REFLECTED(DisableAfterSteps)

public:
    void Awake() override;
    void OnFixedUpdateEvent() override;
};

// Does something to the particles on its object and below it.
class ParticlesTimer : public FinishTimer {
    REFLECTED(ParticlesTimer)

public:
    void Awake() override;

protected:
    std::vector<Engine::ParticleSystem*> _particleSystems;
};

// Particles that are there then fly on, but no new ones come.
class StopEmitterOnFinish : public ParticlesTimer {
    REFLECTED(StopEmitterOnFinish)

protected:
    void Begin() override;
    void Finish() override;
};

// They stay where they are then.
class PauseParticlesOnFinish : public ParticlesTimer {
    REFLECTED(PauseParticlesOnFinish)

protected:
    void Begin() override;
    void Finish() override;
};

// Switches its object off at a time and tells of it.
class SceneObjectDelayedDeactivator : public FastBehaviour {
    REFLECTED(SceneObjectDelayedDeactivator)

public:
    // For so many seconds from now.
    void Activate(float activeDuration);

    void Awake() override;
    void OnEnable() override;
    void OnUpdateEvent() override;

    Engine::Event<SceneObjectDelayedDeactivator*> OnDeactivated;

private:
    float _activeDuration = 0;
    double _deactivationTime = 0;
};

} // namespace Utils
