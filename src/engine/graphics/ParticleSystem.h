#pragma once

#include "engine/math/Gradient.h"
#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"

#include <optional>
#include <vector>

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

// Small boxes, or soft clouds: of smoke, which the scene lights, or of fire. Rings lie flat and run out.
enum class ParticleLook : std::uint8_t { Bits, Smoke, Fire, Ring };

// An effect made of many small bodies. What draws it reads the settings from here.
class ParticleSystem : public Component {
    REFLECTED(ParticleSystem)

public:
    // Particles come from now on: the first ones at once, the others as the time goes by.
    void Play();
    // As if they had come for as long as they live.
    void Prewarm();
    // Without it those that fly go on and no new ones come.
    void SetEmitting(bool value) { _isEmitting = value; }
    // How fast its time runs; 0 holds the particles where they are.
    void SetSpeed(float value);
    // Those that are there go; new ones come as before.
    void Clear();
    // Those that are there go, and no new ones come until it plays again.
    void Stop();

    // What differs from the system's own way.
    struct EmitParams {
        std::optional<Vector3> position; // in the world, as the rotation
        std::optional<Quaternion> rotation;
        std::uint32_t randomSeed = 0; // by which they can be found again
        std::optional<Color> startColor;
        std::optional<float> startSize;
        std::optional<float> startLifetime;
        float age = 0; // seconds that they have flown already
    };
    // New particles fly off with any velocity between the least and the greatest. Too many push out the oldest.
    void Emit(const EmitParams& params, int count);
    // Those with the seed start anew from there.
    void MoveParticles(std::uint32_t randomSeed, const Vector3& position);
    // Puts every particle that flies where the call says for its seed.
    template <class Call>
    void PlaceParticles(Call call) {
        const double clock = Clock();
        if (!IsAnyAlive(clock))
            return;
        for (Birth& birth : _births)
            if (IsAlive(birth, clock))
                birth.position = call(birth.randomSeed);
    }

    struct Particle {
        Vector3 position;
        float size;
        Color color;
        Vector3 tail; // where its streak ends; the position itself without one
    };
    // As they fly now.
    template <class Call>
    void ForEachParticle(Call call) const {
        const double clock = Clock();
        if (!IsAnyAlive(clock))
            return;
        for (const Birth& birth : _births)
            if (IsAlive(birth, clock))
                call(At(birth));
    }

    bool IsPlaying() const { return _isPlaying; }

    void OnEnable() override;
    void Update() override;

    ParticleLook look = ParticleLook::Bits;
    bool playOnEnable = false; // each time anew
    int burstCount = 0;        // particles with which it begins
    float rateOverTime = 0;    // particles per second after that
    ParticleColor startColor;
    float startLifetime = 0.5f; // seconds
    float startSize = 0.05f;
    float growth = 1;             // of clouds, from their birth to their end, in start sizes
    Engine::Gradient fade;        // by which a particle's colour is multiplied while it lives
    bool growsWithObject = false; // sizes and ways are those of an object of size one
    float gravityModifier = 0;    // share of the world's gravity that pulls them
    int maxParticles = 100;
    bool useUnscaledTime = false; // goes on while the game stands still
    float streakLength = 0;       // metres of their way that particles show behind them
    // In metres per second, each axis for itself; forward is away from what they come from.
    Vector3 velocityMin;
    Vector3 velocityMax;

private:
    struct Birth {
        Vector3 position, velocity, origin;
        Color color;
        float size;
        float lifetime;
        double time;
        std::uint32_t randomSeed;
    };
    double Now() const;
    double Clock() const; // the system's own time
    bool IsAlive(const Birth& birth, double clock) const { return clock < birth.time + birth.lifetime; }
    bool IsAnyAlive(double clock) const { return !_births.empty() && clock < _lastEnd; }
    Particle At(const Birth& birth) const;

    std::vector<Birth> _births; // a ring once it is full
    std::size_t _next = 0;      // the oldest, once it is full
    double _lastEnd = 0;        // when all that were born will be gone
    bool _isPlaying = false;
    bool _isEmitting = true;
    float _unborn = 0; // the share of the next particle that is due
    float _speed = 1;
    double _speedChange = 0; // when the speed was set
    double _clockAtSpeedChange = 0;
};

} // namespace Engine
