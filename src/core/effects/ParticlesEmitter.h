#pragma once

#include "engine/graphics/ParticleSystem.h"
#include "engine/object/Ref.h"

#include <string>
#include <unordered_map>

namespace Utils {
class AudioClipPlayer;
}

namespace Game {

// A burst of the particle system beside it, with its sound.
class ParticlesEmitter : public Engine::Component {
    REFLECTED(ParticlesEmitter)

public:
    // Does nothing shortly after the last time, if an interval is set. Without a place the particles come from the
    // system's own.
    void Emit(const Engine::ParticleSystem::EmitParams& params = {});
    // At once, with what flies and sounds.
    void Stop();
    // Seconds for which its particles fly.
    float Lifetime() const { return _system ? _system->startLifetime : 0; }
    // Moves the particles that were emitted with this seed.
    void UpdateParticlesPosition(const Engine::Vector3& position, std::uint32_t randomSeed);

    void Awake() override;

private:
    int _count = 1;
    float _minEmitInterval = 0; // seconds
    Utils::AudioClipPlayer* _audioClip = nullptr;

    Engine::ParticleSystem* _system = nullptr;
    double _lastEmitTime = 0;
};

// One instance of each effect for all who ask for it, as long as the scene lasts.
class ParticleEmittersCache {
public:
    explicit ParticleEmittersCache(std::string_view rootName) : _rootName(rootName) {}

    const std::vector<ParticlesEmitter*>& GetParticalEmmiters(const Engine::SceneObject& effectTemplate);

private:
    std::string _rootName;
    Engine::Ref<Engine::SceneObject> _effectsRoot;
    std::unordered_map<const Engine::SceneObject*, std::vector<ParticlesEmitter*>> _effectInstances;
};

} // namespace Game
