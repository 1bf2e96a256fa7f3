#include "engine/graphics/ParticleSystem.h"

#include "engine/base/Random.h"
#include "engine/physics/Physics.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

namespace Engine {

REFLECT(ParticleColor, NoBase, FIELD(mode), FIELD(color), FIELD(colorMin), FIELD(gradient), FIELD(gradientMin))
REFLECT(ParticleSystem, Component, FIELD(startColor), FIELD(startLifetime), FIELD(startSize), FIELD(gravityModifier),
        FIELD(maxParticles), FIELD(velocityMin), FIELD(velocityMax))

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
    if (!std::exchange(_isPlaying, true))
        _startTime = Time::Now();
}

void ParticleSystem::Clear() {
    _clearTime = Time::Now();
    _births.clear();
    _next = 0;
}

void ParticleSystem::Emit(const Vector3& position, const Vector3& velocity) {
    if (maxParticles < 1)
        return;
    const Birth birth{position, velocity, startColor.Evaluate(0, Random::Looks().Value()), Time::Now()};
    if (_births.size() < static_cast<std::size_t>(maxParticles)) {
        _births.push_back(birth);
        return;
    }
    _births[_next] = birth;
    _next = (_next + 1) % _births.size();
}

bool ParticleSystem::IsAlive(const Birth& birth) const {
    return Time::Now() < birth.time + startLifetime;
}

ParticleSystem::Particle ParticleSystem::At(const Birth& birth) const {
    const auto age = static_cast<float>(Time::Now() - birth.time);
    const Vector3 fall = Physics::Gravity() * (gravityModifier * age * age / 2);
    return {birth.position + birth.velocity * age + fall, startSize, birth.color};
}

} // namespace Engine
