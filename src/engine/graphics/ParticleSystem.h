#pragma once

#include "engine/math/Gradient.h"
#include "engine/scene/Component.h"

namespace Engine {

// The colour that new particles get: one for all, one by the age of the effect, or something between two.
struct ParticleColor {
    REFLECTED_RECORD(ParticleColor)

    enum class Mode : std::uint8_t { Color, Gradient, TwoColors, TwoGradients, RandomColor };

    // What a particle gets that is born at this share of the effect's duration; the second share chooses between two.
    Engine::Color Evaluate(float time, float between) const;

    Mode mode = Mode::Color;
    Engine::Color color = Engine::Color::White(); // also the upper of two
    Engine::Color colorMin;
    Engine::Gradient gradient; // also the upper of two
    Engine::Gradient gradientMin;
};

// An effect made of many small pictures. What draws it reads the settings from here.
class ParticleSystem : public Component {
    REFLECTED(ParticleSystem)

public:
    // Particles come from now on.
    void Play();
    // Those that are there go; new ones come as before.
    void Clear();

    bool IsPlaying() const { return _isPlaying; }
    // Scaled time since the world began. What was born before the clearing is gone.
    double StartTime() const { return _startTime; }
    double ClearTime() const { return _clearTime; }

    ParticleColor startColor;

private:
    bool _isPlaying = false;
    double _startTime = 0;
    double _clearTime = 0;
};

} // namespace Engine
