/*
 * Drives a car by setting torque, brake and steering angle on its wheel colliders. The wishes come
 * in through ApplyInput, either directly or from Drive, which works out steering towards a heading
 * and backs out when the car is stuck. They are only stored there; OnFixedUpdateEvent carries them
 * out and keeps the gear and the two timers that Drive relies on.
 */
#include "characters/vehicles/VehicleController.h"

#include "engine/math/Mathf.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <cmath>

namespace Utils {

namespace Mathf = Engine::Mathf;

REFLECT(VehicleController::WheelSetting, Engine::NoBase, FIELD(collider), FIELD(visualTransform), FIELD(canSteer),
        FIELD(canTorque), FIELD(canBrake))
REFLECT(VehicleController, FastBehaviour, FIELD(_rigidbody), FIELD(_centerOfMass), FIELD(_wheels),
        FIELD(_maxSteerAngle), FIELD(_steerIntensivity), FIELD(_torque), FIELD(_brakeTorque), FIELD(_maxSpeed),
        FIELD(_torqueSpeedRelation), FIELD(_torqueSlipRelation), FIELD(_speedThresholdToChangeGear))

void VehicleController::Awake() {
    if (!_rigidbody)
        return;
    AddEvent(EventType::OnFixedUpdate);
    // The marker's world position is converted to the body's local space, so _centerOfMass must be
    // set whenever there is a rigidbody.
    _rigidbody->SetCenterOfMass(_rigidbody->GetTransform().InverseTransformPoint(_centerOfMass->Position()));
}

float VehicleController::Speed() const {
    // From metres per second to km/h: 10 becomes 36. _maxSpeed and the gear threshold are compared
    // with this, so they are in km/h too.
    return !_rigidbody ? 0 : _rigidbody->velocity.Magnitude() * 3.6f;
}

void VehicleController::ApplyInput(float speed, float steer, bool brake) {
    _speed = speed;
    _steer = steer;
    _brake = brake;
}

bool VehicleController::BacksOut(float speed, float turn) {
    constexpr float aside = 30, patience = 0.6f, longest = 1.2f; // degrees and seconds
    if (speed <= 0 || std::abs(turn) < aside)
        _backingTime = 0;
    else if (_blockedTime > patience) // before or behind it
        _backingTime = _backingTime > 0 ? 0 : longest;
    else
        return _backingTime > 0;
    _blockedTime = 0;
    return _backingTime > 0;
}

void VehicleController::Drive(float speed, float direction) {
    const bool isRolling = Speed() >= _speedThresholdToChangeGear;
    const float turn = Mathf::DeltaAngle(GetTransform().Rotation().Yaw(), direction);
    // Full lock from 30 degrees on; a turn of 15 gives 0.5.
    const float steer = std::clamp(turn / 30, -1.0f, 1.0f);
    if (BacksOut(speed, turn))
        speed *= -0.5f;
    // In reverse the steering is mirrored so that the nose still turns towards the heading. While
    // rolling, the gear engaged decides this, not the wish, because the car is still moving the
    // old way.
    ApplyInput(speed, (isRolling ? _prevSpeed : speed) < 0 ? -steer : steer, false);
}

void VehicleController::OnFixedUpdateEvent() {
    // A sleeping body without a wish is left untouched, so the wheels don't wake it.
    if (!_rigidbody || (_rigidbody->IsSleeping() && _speed == 0))
        return;
    const float speed = Speed();
    // The gear can change only at low speed. Rolling forward with _prevSpeed 1 and a wish of -1,
    // the car is out of gear and brakes until it is below the threshold, then takes up reverse.
    if (speed < _speedThresholdToChangeGear)
        _prevSpeed = _speed;
    _blockedTime = speed < _speedThresholdToChangeGear && _speed != 0 ? _blockedTime + fixedDeltaTime : 0;
    _backingTime -= fixedDeltaTime;
    const bool isInGear = (_speed < 0) == (_prevSpeed < 0);
    // The wish scales the top speed: with a _maxSpeed of 60 and a wish of 0.5, 15 km/h is read at
    // 0.5 on the curve. The lower bound of 1 prevents a division by zero.
    const float push = _torque * _torqueSpeedRelation.Evaluate(speed / std::max(1.0f, std::abs(_maxSpeed * _speed))) *
                       (_speed < 0 ? -1.0f : 1.0f);
    for (const WheelSetting& wheel : _wheels) {
        VexWheelCollider& collider = *wheel.collider;
        if (!collider.IsEnabled())
            continue;
        const bool isBraking = !isInGear || _brake || std::abs(_speed) <= 0.01f;
        if (wheel.canBrake)
            collider.Brake = isBraking ? _brakeTorque : 0;
        collider.Torque = wheel.canTorque && isInGear && !isBraking
                              ? push * _torqueSlipRelation.Evaluate(std::abs(collider.SidewaySlip()))
                              : 0;
        if (wheel.canSteer)
            Steer(wheel);
        MoveVisual(wheel);
    }
}

// What stands still is left alone, so that the car can come to rest.
void VehicleController::MoveVisual(const WheelSetting& wheel) {
    const float height = -wheel.collider->ContactDistance();
    if (std::abs(wheel.visualTransform->LocalPosition().y - height) > 0.002f)
        wheel.visualTransform->SetLocalPosition({0, height, 0});
    if (wheel.collider->RPM() != 0)
        wheel.visualTransform->SetLocalRotation(Engine::Quaternion::Euler(wheel.collider->RotationAngle(), 0, 0));
}

void VehicleController::Steer(const WheelSetting& wheel) const {
    Engine::Transform& transform = wheel.collider->GetTransform();
    Engine::Vector3 angles = transform.LocalRotation().EulerAngles();
    // DeltaAngle turns an angle such as 350 into -10, so the wheel takes the short way through
    // zero.
    const float now = Mathf::DeltaAngle(0, angles.y);
    const float wanted = std::clamp(_steer, -1.0f, 1.0f) * _maxSteerAngle;
    if (std::abs(wanted - now) < 0.01f)
        return;
    const float step = _steerIntensivity * fixedDeltaTime;
    // Limited to one step at _steerIntensivity degrees per second, and never past the wanted
    // angle.
    angles.y = now + std::clamp(wanted - now, -step, step);
    transform.SetLocalRotation(Engine::Quaternion::Euler(angles));
}

} // namespace Utils
