#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/scene/Transform.h"

namespace Engine {
class LineRenderer;
class ParticleSystem;
} // namespace Engine

// The beam of a gravity gun. It grows to its target when it is switched on and shrinks when it is switched off.
class GravityGunFx : public Engine::Component {
    REFLECTED(GravityGunFx)

public:
    // One of its lines.
    struct FxPower {
        REFLECTED_RECORD(FxPower)
        Engine::LineRenderer* Target = nullptr;
    };

    bool Enabled() const { return _enabled; }
    void SetEnabled(bool value);
    // In each frame. The zero point leaves the end where it is.
    void SetPoint(Engine::Vector3 target);

    void Awake() override;
    void OnEnable() override;

private:
    void FxAnimation(const Engine::Vector3& target);

    Engine::Transform* _rotatingPoint = nullptr;
    Engine::Vector3 _rotation; // degrees per second
    bool _rotationEnabled = false;
    Engine::AnimationCurve _renderCurve; // the length over the growth
    std::vector<FxPower> _renderSettings;
    Engine::Transform* _startPoint = nullptr;
    Engine::Transform* _endPoint = nullptr;
    Engine::ParticleSystem* _startFx = nullptr;
    float _fxSimulationSpeedMult = 9; // how much faster the particles are while the beam is short
    float _initSpeed = 3;             // growth in a second

    float _fxValue = 0;   // growth, 0 to 1
    float _startSize = 0; // of the particles beside the whole beam
    bool _enabled = false;
};
