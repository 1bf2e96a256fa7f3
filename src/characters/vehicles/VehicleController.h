#pragma once

#include "characters/vehicles/VexWheelCollider.h"
#include "engine/math/AnimationCurve.h"

namespace Utils {

// Turns what the driver wants into the torque, brakes and steering of each wheel, and moves the wheels that are seen.
class VehicleController : public FastBehaviour {
    REFLECTED(VehicleController)

public:
    struct WheelSetting {
        REFLECTED_RECORD(WheelSetting)
        VexWheelCollider* collider = nullptr;
        Engine::Transform* visualTransform = nullptr;
        bool canSteer = false;
        bool canTorque = false;
        bool canBrake = false;
    };

    Engine::Rigidbody& Rigidbody() const { return *_rigidbody; }
    float MaxSpeed() const { return _maxSpeed; }
    float Speed() const; // km/h
    // From -1 to 1, for the next steps.
    void ApplyInput(float speed, float steer, bool brake);
    // Turns the car towards a direction, whichever way it rolls. With its nose at a wall it backs out first.
    void Drive(float speed, float direction);

    void Awake() override;
    void OnFixedUpdateEvent() override;

private:
    bool BacksOut(float speed, float turn);
    void Steer(const WheelSetting& wheel) const;
    static void MoveVisual(const WheelSetting& wheel);

    Engine::Ref<Engine::Rigidbody> _rigidbody; // none where another device decides
    Engine::Transform* _centerOfMass = nullptr;
    std::vector<WheelSetting> _wheels;
    float _maxSteerAngle = 25;
    float _steerIntensivity = 30; // degrees per second
    float _torque = 35000;
    float _brakeTorque = 1000000;
    float _maxSpeed = 40; // km/h
    // The share of the torque by the share of the top speed, and by how fast the tyre slips sideways.
    Engine::AnimationCurve _torqueSpeedRelation = Engine::AnimationCurve::Linear(0, 1, 1, 0);
    Engine::AnimationCurve _torqueSlipRelation = Engine::AnimationCurve::Linear(0, 1, 20, 0);
    float _speedThresholdToChangeGear = 3; // km/h

    bool _brake = true;
    float _speed = 0;
    float _steer = 0;
    float _prevSpeed = 0;                     // the throttle that chose the gear
    float _blockedTime = 0, _backingTime = 0; // seconds: for how long it hasn't moved, and will still back out
};

} // namespace Utils
