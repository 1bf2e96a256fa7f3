/*
 * Emits bursts of particles with a sound, and shares one instance of each effect among its
 * callers. An emitter limits how often it fires and works with the particle system, the sound,
 * both or neither. The cache puts its instances under one root object and hands out their
 * emitters.
 */
#include "core/effects/ParticlesEmitter.h"

#include "core/audio/AudioClipPlayer.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

namespace Game {

REFLECT(ParticlesEmitter, Engine::Component, FIELD(_count), FIELD(_minEmitInterval),
        FIELD(_audioClip, Engine::MayBeMissing))

void ParticlesEmitter::Awake() {
    _system = GetComponent<Engine::ParticleSystem>();
}

void ParticlesEmitter::Emit(const Engine::ParticleSystem::EmitParams& params) {
    const double now = Engine::Time::Now();
    // With an interval of 0.5 and a burst at 10, a call at 10.3 is dropped and doesn't move the
    // time, so one at 10.5 fires.
    if (_minEmitInterval > 0 && now < _lastEmitTime + _minEmitInterval)
        return;
    _lastEmitTime = now;
    if (_system)
        _system->Emit(params, _count);
    if (_audioClip)
        _audioClip->Play(0, 0, true, params.position);
}

void ParticlesEmitter::Stop() {
    if (_system)
        _system->Stop();
    if (_audioClip)
        _audioClip->Stop();
}

void ParticlesEmitter::UpdateParticlesPosition(const Engine::Vector3& position, std::uint32_t randomSeed) {
    if (_system)
        _system->MoveParticles(randomSeed, position);
}

const std::vector<ParticlesEmitter*>&
ParticleEmittersCache::GetParticalEmmiters(const Engine::SceneObject& effectTemplate) {
    if (!_effectsRoot) {
        _effectsRoot = &Engine::SceneObject::Create(_rootName);
        // The instances hung below the old root and went with it, so their pointers mustn't be
        // used again.
        _effectInstances.clear();
    }
    const auto [entry, isNew] = _effectInstances.try_emplace(&effectTemplate);
    // An effect without emitters is remembered too, as an empty list, and isn't instantiated
    // again.
    if (isNew)
        entry->second = Engine::Instantiate(effectTemplate, &_effectsRoot->GetTransform())
                            .GetComponentsInChildren<ParticlesEmitter>();
    return entry->second;
}

} // namespace Game
