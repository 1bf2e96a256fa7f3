/*
 * Counts seconds while an object is switched on and ends something when they are over. OnEnable
 * sets the count back and calls Begin, an update callback hands its step to Pass, and Pass calls
 * Finish. Derived timers choose the callback and what Begin and Finish do. The last class compares
 * the world's clock with a stored end time instead.
 */
#include "core/effects/LifetimeTimers.h"

#include "engine/graphics/ParticleSystem.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <utility>

namespace Utils {

REFLECT(FinishTimer, FastBehaviour, FIELD(_lifeTime))
REFLECT(DisableOnFinish, FinishTimer)
REFLECT(DisableAfterSteps, DisableOnFinish)
REFLECT(ParticlesTimer, FinishTimer)
REFLECT(StopEmitterOnFinish, ParticlesTimer)
REFLECT(PauseParticlesOnFinish, ParticlesTimer)
REFLECT(SceneObjectDelayedDeactivator, FastBehaviour, FIELD(_activeDuration))

void FinishTimer::Awake() {
    AddEvent(EventType::OnUpdate);
}

void FinishTimer::OnEnable() {
    FastBehaviour::OnEnable();
    _timer = 0;
    _isOver = false;
    Begin();
}

void FinishTimer::OnUpdateEvent() {
    Pass(deltaTime);
}

void FinishTimer::Pass(float seconds) {
    _timer += seconds;
    // The flag lets Finish run once per enabling, though updates keep coming. With a life time of
    // 1 and steps of 0.4 it runs on the third, at 1.2.
    if (_timer > _lifeTime && !std::exchange(_isOver, true))
        Finish();
}

void DisableOnFinish::Finish() {
    SetObjectActive(false);
}

void DisableAfterSteps::Awake() {
    // The base Awake isn't called: with both callbacks the same time would count twice.
    AddEvent(EventType::OnFixedUpdate);
}

void DisableAfterSteps::OnFixedUpdateEvent() {
    Pass(fixedDeltaTime);
}

void ParticlesTimer::Awake() {
    // Filled before the first OnEnable, whose Begin walks this list.
    _particleSystems = GetSceneObject().GetComponentsInChildren<Engine::ParticleSystem>();
    FinishTimer::Awake();
}

void StopEmitterOnFinish::Begin() {
    for (Engine::ParticleSystem* system : _particleSystems)
        system->SetEmitting(true);
}

void StopEmitterOnFinish::Finish() {
    for (Engine::ParticleSystem* system : _particleSystems)
        system->SetEmitting(false);
}

void PauseParticlesOnFinish::Begin() {
    for (Engine::ParticleSystem* system : _particleSystems) {
        system->SetSpeed(1);
        system->Play();
    }
}

void PauseParticlesOnFinish::Finish() {
    for (Engine::ParticleSystem* system : _particleSystems)
        system->SetSpeed(0);
}

void SceneObjectDelayedDeactivator::Activate(float activeDuration) {
    _activeDuration = activeDuration;
    // Set here too, because an object that is already active gets no OnEnable from the call below.
    _deactivationTime = Engine::Time::Now() + activeDuration;
    SetObjectActive(true);
}

void SceneObjectDelayedDeactivator::Awake() {
    AddEvent(EventType::OnUpdate);
}

void SceneObjectDelayedDeactivator::OnEnable() {
    FastBehaviour::OnEnable();
    _deactivationTime = Engine::Time::Now() + _activeDuration;
}

void SceneObjectDelayedDeactivator::OnUpdateEvent() {
    if (Engine::Time::Now() < _deactivationTime)
        return;
    // Off first, so a listener may activate the object again.
    SetObjectActive(false);
    OnDeactivated.Raise(this);
}

} // namespace Utils
