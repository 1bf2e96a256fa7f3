/*
 * Replaces the start colour of the particle effect on the same object, once, in Start. The
 * configured mode decides which of the stored colours or gradients are used.
 */
#include "content/look/ParticleSystemCensorship.h"

#include "core/settings/LocalSettings.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(ParticleSystemCensorship, Engine::Component, FIELD(_isZombieType), FIELD(_type), FIELD(_mode), FIELD(_gradient),
        FIELD(_gradientMax), FIELD(_gradientMin), FIELD(_color), FIELD(_colorMax), FIELD(_colorMin))

void ParticleSystemCensorship::Start() {
    using Mode = Engine::ParticleColor::Mode;
    // Either reason is enough: the effect keeps its colour only if its content isn't censored and
    // blood of this type can't be recoloured.
    if (!CensorshipManager::IsCensored(_type) && !LocalSettings::Instance().CanRecolorBlood(_isZombieType))
        return;
    auto* effect = GetComponent<Engine::ParticleSystem>();
    if (!effect) {
        Engine::Log::Error("{0} has no particle effect to censor", *this);
        return;
    }
    // A mismatch is only logged. The switch below goes by _mode, so the effect then changes its
    // mode along with its colour.
    if (effect->startColor.mode != _mode)
        Engine::Log::Error("{0} != {1}", Engine::EnumName(effect->startColor.mode), Engine::EnumName(_mode));
    switch (_mode) {
    case Mode::Color:
        effect->startColor = {.mode = _mode, .color = _color};
        break;
    case Mode::Gradient:
        effect->startColor = {.mode = _mode, .gradient = _gradient};
        break;
    case Mode::TwoColors:
        effect->startColor = {.mode = _mode, .color = _colorMax, .colorMin = _colorMin};
        break;
    case Mode::TwoGradients:
        effect->startColor = {.mode = _mode, .gradient = _gradientMax, .gradientMin = _gradientMin};
        break;
    // No replacement is stored for this mode, so the effect keeps its own colour.
    case Mode::RandomColor:
        break;
    }
}

} // namespace Game
