#pragma once

#include "abilities/buffs/BuffsLogic.h"
#include "core/frame/FastBehaviour.h"
#include "engine/math/AnimationCurve.h"

#include <array>

// What distorts the picture of the battle. They stand on its camera, and nothing happens where nobody looks through
// one.

// Waves in the air run from explosions over the picture.
class ExplosionDistortion : public Engine::Component {
    REFLECTED(ExplosionDistortion)

public:
    static constexpr std::size_t MAX_EXPLOSIONS_COUNT = 4;

    struct Explosion {
        void Setup(const Engine::Vector3& worldPosition, float newSpeed, float newMinTime, float newMaxTime);
        void Update(float delta);

        Engine::Vector3 position;
        float timer = 0;
        bool enabled = false;
        float speed = 1;
        float minTime = 0.2f;
        float maxTime = 0.9999f;
    };

    static void AddExplostion(const Engine::Vector3& worldPosition);

    void Awake() override;
    void OnDisable() override;
    void LateUpdate() override;

private:
    void AddExplostionInternal(const Engine::Vector3& worldPosition);
    Explosion* GetFreeExplosion();
    float ColorWaveFalloff(const Explosion& explosion) const;

    float _waveWidth = 0.1f; // share of the wave's radius
    float _waveHeight = 0.8f;
    float _speed = 1; // of the time below, in a second
    float _minTime = 0.2f;
    float _maxTime = 0.9999f;
    Engine::AnimationCurve _colorWaveFalloffCurve = Engine::AnimationCurve::Linear(0, 1, 1, 0);

    std::array<Explosion, MAX_EXPLOSIONS_COUNT> _explosions;
};

// Sends such a wave out a moment after its effect has begun.
class ExplosionDistortionEffect : public Utils::FastBehaviour {
    REFLECTED(ExplosionDistortionEffect)

public:
    void Awake() override;
    void OnEnable() override;
    void OnUpdateEvent() override;

private:
    float delay = 0; // seconds
    float _timer = 0;
    bool _effectCreated = false;
};

// What a drone sends becomes bad where it must not fly, and when its charge runs out.
class DroneDistortion : public Utils::FastBehaviour {
    REFLECTED(DroneDistortion)

public:
    struct DistortionSettings {
        REFLECTED_RECORD(DistortionSettings)
        float distort = 0;     // share of the picture's width by which lines slip
        float distortArea = 0; // share of the lines that do
    };

    // 0 to 1. It fades once nobody asks for it any more.
    static void ApplyDistortion(float ammount);
    static bool IsActive();

    void Awake() override;
    void OnDisable() override;
    void OnUpdateEvent() override;

private:
    void ApplyDistortionInternal(float ammount);

    DistortionSettings _distortionSettingsMin;
    DistortionSettings _distortionSettingsMax;
    float _falloffSpeed = 0.5f; // seconds
    float _ammount = 0;
    float _currentAmmount = 0;
    float _enableTime = 0;
};

// The air swims before the player outside a battle royale's safe zone.
class BattleRoyaleZoneEffect : public Utils::FastBehaviour {
    REFLECTED(BattleRoyaleZoneEffect)

public:
    // 0 to 1, which it reaches little by little.
    static void SetEffectValue(float value);
    // Of the picture, now.
    static float Distortion();

    void Awake() override;
    void OnUpdateEvent() override;

private:
    float _distortion = 0.3f; // at its strongest
    float _speed = 5;         // shares of the way per second
    float _distortionEffectValue = 0;
    float _materialValue = 0;
};

// The player sees double while he is stunned.
class TaserDistortion : public Utils::FastBehaviour {
    REFLECTED(TaserDistortion)

public:
    // Of the player's character; null once it is over.
    static void ApplyBuff(const Game::BuffsLogic::Buff* buff);
    static bool IsActive();

    void Awake() override;
    void OnDisable() override;
    void OnUpdateEvent() override;

private:
    void ApplyBuffInternal(const Game::BuffsLogic::Buff* buff);

    float _effectMin = 0;
    float _effectMax = 1;
    int _timeToMaxEffectMs = 300;
    // Of the buff.
    Game::GameTime _begin;
    Game::GameTime _end;
    float _prevCoef = 0;
};
