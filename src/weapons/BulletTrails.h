#pragma once

#include "core/frame/FastBehaviour.h"
#include "core/frame/Singletons.h"
#include "engine/graphics/ParticleSystem.h"

#include <array>
#include <unordered_map>

namespace Game {

// Draws the ways of bullets with the particle system on its object: one particle for each, which runs along it.
class BulletTrailsSystem : public Utils::FastBehaviour {
    REFLECTED(BulletTrailsSystem)

public:
    static constexpr std::uint32_t MAX_PARTICLES_COUNT = 256; // a further one takes the place of the oldest

    void Emit(const Engine::Vector3& start, const Engine::Vector3& end, std::optional<Engine::Color> startColor = {});

    void Awake() override;
    void OnLateUpdateEvent() override;

private:
    struct ParticleData {
        Engine::Vector3 startPosition;
        Engine::Vector3 finalPosition;
        float timer = 0; // seconds
        float travelTime = 0;
    };

    float _speed = 100; // metres per second
    Engine::ParticleSystem* _particleSystem = nullptr;
    std::array<ParticleData, MAX_PARTICLES_COUNT> _data; // by the particles' seeds
    std::uint32_t _freeParticlePointer = 0;
};

// Holds the scene's one system for each template, shared by all weapons that use it.
class BulletTrailsManager : public Utils::SingletonAutoCreate<BulletTrailsManager> {
    REFLECTED(BulletTrailsManager)

public:
    BulletTrailsSystem* SpawnTrails(const BulletTrailsSystem& trailsTemplate);

private:
    std::unordered_map<const BulletTrailsSystem*, BulletTrailsSystem*> _trailsInstances;
};

} // namespace Game
