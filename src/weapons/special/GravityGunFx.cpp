/*
 * Animates a beam between two points by a single growth value from 0 to 1. OnEnable sets it to 0,
 * SetPoint moves it on in each frame, and FxAnimation turns it through the curve into the beam's
 * length, the opacity of its lines and the size and speed of its particles. Once the growth has
 * come to its end, SetPoint just moves the end point and turns the rotating part.
 */
#include "weapons/special/GravityGunFx.h"

#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

namespace Mathf = Engine::Mathf;
using Engine::Vector3;

REFLECT(GravityGunFx::FxPower, Engine::NoBase, FIELD(Target))
REFLECT(GravityGunFx, Engine::Component, FIELD(_rotatingPoint, Engine::MayBeMissing), FIELD(_rotation),
        FIELD(_rotationEnabled), FIELD(_renderCurve), FIELD(_renderSettings), FIELD(_startPoint), FIELD(_endPoint),
        FIELD(_startFx, Engine::MayBeMissing), FIELD(_fxSimulationSpeedMult), FIELD(_initSpeed))

void GravityGunFx::Awake() {
    // Kept before the first animation, which overwrites the particles' own size with a scaled one.
    if (_startFx)
        _startSize = _startFx->startSize;
}

void GravityGunFx::OnEnable() {
    _enabled = true;
    _fxValue = 0;
    FxAnimation(_startPoint->Position());
}

void GravityGunFx::SetEnabled(bool value) {
    // Callers may repeat the same value in each frame without starting the growth anew.
    if (value == _enabled)
        return;
    _enabled = value;
    SetObjectActive(value);
}

void GravityGunFx::SetPoint(Vector3 target) {
    if (target == Vector3())
        target = _endPoint->Position();
    const float step = Engine::Time::DeltaTime() * _initSpeed;
    // With a speed of 3 the whole growth takes a third of a second: frames of 0.1 s add 0.3 each,
    // and the fourth is cut off at 1.
    if (_enabled ? _fxValue < 1 : _fxValue > 0) {
        _fxValue = Mathf::Clamp01(_fxValue + (_enabled ? step : -step));
        FxAnimation(target);
        return;
    }
    _endPoint->SetPosition(target);
    if (_rotationEnabled && _rotatingPoint)
        _rotatingPoint->SetLocalRotation(_rotatingPoint->LocalRotation() *
                                         Engine::Quaternion::Euler(_rotation * Engine::Time::DeltaTime()));
}

void GravityGunFx::FxAnimation(const Vector3& target) {
    const float length = _renderCurve.Evaluate(_fxValue);
    _endPoint->SetPosition(Vector3::Lerp(_startPoint->Position(), target, length));
    if (_startFx) {
        _startFx->startSize = _startSize * length;
        // With a multiplier of 9 the particles run at speed 10 at length 0, at 5.5 at half length
        // and at 1 for the whole beam.
        _startFx->SetSpeed(_fxSimulationSpeedMult + 1 - length * _fxSimulationSpeedMult);
    }
    for (const FxPower& line : _renderSettings)
        if (line.Target)
            line.Target->opacity = length;
}
