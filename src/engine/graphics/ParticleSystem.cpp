#include "engine/graphics/ParticleSystem.h"

#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Transform.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Engine {

REFLECT(ParticleColor, NoBase, FIELD(mode), FIELD(color), FIELD(colorMin), FIELD(gradient), FIELD(gradientMin))
REFLECT(ParticleSystem, Component, FIELD(look), FIELD(playOnEnable), FIELD(burstCount), FIELD(rateOverTime),
        FIELD(startColor), FIELD(startLifetime), FIELD(startSize), FIELD(growth), FIELD(fade), FIELD(growsWithObject),
        FIELD(gravityModifier), FIELD(maxParticles), FIELD(useUnscaledTime), FIELD(streakLength), FIELD(velocityMin),
        FIELD(velocityMax))

Color ParticleColor::Evaluate(float time, float between) const {
    switch (mode) {
    case Mode::Color:
        break;
    case Mode::Gradient:
        return gradient.Evaluate(time);
    case Mode::TwoColors:
        return Color::Lerp(colorMin, color, between);
    case Mode::TwoGradients:
        return Color::Lerp(gradientMin.Evaluate(time), gradient.Evaluate(time), between);
    case Mode::RandomColor:
        return gradient.Evaluate(between);
    }
    return color;
}

void ParticleSystem::Play() {
    if (std::exchange(_isPlaying, true))
        return;
    Emit({}, burstCount);
}

void ParticleSystem::Prewarm() {
    const float interval = 1 / std::max(rateOverTime, 1 / startLifetime);
    for (float age = startLifetime; age > 0; age -= interval)
        Emit({.age = age}, 1);
}

void ParticleSystem::OnEnable() {
    if (!playOnEnable)
        return;
    Stop();
    Play();
}

void ParticleSystem::Update() {
    if (rateOverTime <= 0) {
        Component::Update();
        return;
    }
    if (!_isPlaying || !_isEmitting)
        return;
    _unborn += rateOverTime * _speed * Time::DeltaTime();
    const int count = static_cast<int>(_unborn);
    _unborn -= static_cast<float>(count);
    Emit({}, count);
}

double ParticleSystem::Now() const {
    return useUnscaledTime ? Time::UnscaledTime() : Time::Now();
}

double ParticleSystem::Clock() const {
    return _clockAtSpeedChange + (Now() - _speedChange) * _speed;
}

void ParticleSystem::SetSpeed(float value) {
    _clockAtSpeedChange = Clock();
    _speedChange = Now();
    _speed = value;
}

void ParticleSystem::Clear() {
    _births.clear();
    _next = 0;
}

void ParticleSystem::Stop() {
    Clear();
    _isPlaying = false;
}

void ParticleSystem::Emit(const EmitParams& params, int count) {
    const Vector3 position = params.position.value_or(WorldPosition());
    const Quaternion rotation = params.rotation.value_or(GetTransform().Rotation());
    const float scale = growsWithObject ? GetTransform().LossyScale().x : 1;
    Random& random = Random::Looks();
    _births.reserve(static_cast<std::size_t>(std::max(0, maxParticles)));
    for (int i = 0; i < count && maxParticles > 0; ++i) {
        const Vector3 velocity = {random.Range(velocityMin.x, velocityMax.x),
                                  random.Range(velocityMin.y, velocityMax.y),
                                  random.Range(velocityMin.z, velocityMax.z)};
        const Color color = startColor.Evaluate(0, random.Value());
        const Birth birth{.position = position,
                          .velocity = rotation * velocity * scale,
                          .origin = position,
                          .color = params.startColor.value_or(color),
                          .size = params.startSize.value_or(startSize) * scale,
                          .lifetime = params.startLifetime.value_or(startLifetime),
                          .time = Clock() - params.age,
                          .randomSeed = params.randomSeed};
        _lastEnd = std::max(_lastEnd, birth.time + birth.lifetime);
        if (_births.size() < static_cast<std::size_t>(maxParticles)) {
            _births.push_back(birth);
            continue;
        }
        _births[_next] = birth;
        _next = (_next + 1) % _births.size();
    }
}

void ParticleSystem::MoveParticles(std::uint32_t randomSeed, const Vector3& position) {
    const double clock = Clock();
    if (!IsAnyAlive(clock))
        return;
    for (Birth& birth : _births)
        if (birth.randomSeed == randomSeed && IsAlive(birth, clock))
            birth.position = position;
}

ParticleSystem::Particle ParticleSystem::At(const Birth& birth) const {
    const auto age = static_cast<float>(Clock() - birth.time);
    const Vector3 fall = Physics::Gravity() * (gravityModifier * age * age / 2);
    const Vector3 position = birth.position + birth.velocity * age + fall;
    Particle particle = {position, birth.size, birth.color, Vector3::MoveTowards(position, birth.origin, streakLength)};
    const float share = age / birth.lifetime;
    if (!fade.keys.empty())
        particle.color = particle.color * fade.Evaluate(share);
    if (look == ParticleLook::Bits)
        return particle;
    // Clouds grow until they are gone.
    particle.size *= look == ParticleLook::Ring ? share : 1.6f + growth * share;
    particle.color.a *= 1 - share * share;
    return particle;
}

} // namespace Engine
