#pragma once

#include "content/look/CensorshipManager.h"
#include "engine/graphics/ParticleSystem.h"

namespace Game {

// Gives the particle effect on the same object another start colour where its content is censored or may be recoloured.
class ParticleSystemCensorship : public Engine::Component {
    REFLECTED(ParticleSystemCensorship)

public:
    void Start() override;

private:
    bool _isZombieType = false;
    CensorshipManager::ContentType _type = CensorshipManager::ContentType::None;
    Engine::ParticleColor::Mode _mode = Engine::ParticleColor::Mode::Color; // that of the effect's own colour
    Engine::Gradient _gradient;
    Engine::Gradient _gradientMax;
    Engine::Gradient _gradientMin;
    Engine::Color _color;
    Engine::Color _colorMax;
    Engine::Color _colorMin;
};

} // namespace Game
