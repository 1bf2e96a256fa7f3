/*
 * Moves one particle along each bullet's path at a set speed. Emit stores the path in a ring of
 * slots and gives the particle the slot's index as its seed, by which the late update finds the
 * path again. The manager makes one system for a template at the first request and hands out the
 * same one afterwards.
 */
#include "weapons/BulletTrails.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/graphics/Display.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Game {

using Engine::Vector3;

REFLECT(BulletTrailsSystem, Utils::FastBehaviour, FIELD(_speed), FIELD(_particleSystem))
REFLECT(BulletTrailsManager, Engine::Component)

void BulletTrailsSystem::Awake() {
    if (!Vexnet::NetworkEnviroment::IsServer())
        AddEvent(EventType::OnLateUpdate);
}

void BulletTrailsSystem::Emit(const Vector3& start, const Vector3& end, std::optional<Engine::Color> startColor) {
    const float travelTime = Vector3::Distance(end, start) / _speed;
    // The lifetime is never shorter than the flight: 50 metres at speed 100 take 0.5 seconds, and
    // a smaller startLifetime is raised to that.
    _particleSystem->Emit({.position = start,
                           .randomSeed = _freeParticlePointer,
                           .startColor = startColor,
                           .startLifetime = std::max(_particleSystem->startLifetime, travelTime)},
                          1);
    _data[_freeParticlePointer] = {start, end, 0, travelTime};
    _freeParticlePointer = (_freeParticlePointer + 1) % MAX_PARTICLES_COUNT;
}

void BulletTrailsSystem::OnLateUpdateEvent() {
    if (!Engine::Display::Current().isWatched)
        return;
    _particleSystem->PlaceParticles([this](std::uint32_t slot) {
        ParticleData& trail = _data[slot];
        trail.timer += deltaTime;
        return trail.timer < trail.travelTime
                   ? Vector3::Lerp(trail.startPosition, trail.finalPosition, trail.timer / trail.travelTime)
                   : trail.finalPosition;
    });
}

BulletTrailsSystem* BulletTrailsManager::SpawnTrails(const BulletTrailsSystem& trailsTemplate) {
    // A new key starts as null, and the reference writes the instance straight into the map.
    BulletTrailsSystem*& instance = _trailsInstances[&trailsTemplate];
    if (!instance)
        instance = &Engine::Instantiate(trailsTemplate, &GetTransform());
    return instance;
}

} // namespace Game
