#include "engine/graphics/ParticleSystem.h"

#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

namespace Engine {

REFLECT(ParticleColor, NoBase, FIELD(mode), FIELD(color), FIELD(colorMin), FIELD(gradient), FIELD(gradientMin))
REFLECT(ParticleSystem, Component, FIELD(startColor))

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
}

} // namespace Engine
