#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"

#include <memory>
#include <vector>

namespace Engine {
class Collider;
class Rigidbody;
} // namespace Engine

namespace Utils {

// How much of the pressure a tyre turns into grip, by the speed at which it slips; tabulated, since every wheel asks in
// every step.
class VexWheelFrictionCurve {
public:
    static constexpr int PRECALC_SIZE = 1000;
    static constexpr float MAX_SLIP = 10; // metres per second

    // The "magic formula" of tyres.
    struct Coefficients {
        REFLECTED_RECORD(Coefficients)
        float b = 0, c = 0, d = 0, e = 0;
    };

    explicit VexWheelFrictionCurve(const Coefficients& of);
    float GetFriction(float slip) const;

private:
    std::vector<float> _curve;
};

// A wheel with its suspension: feels the ground below its lower half with a fan of casts, and pushes the vehicle's body
// with the force of spring and tyre.
class VexWheelCollider : public FastBehaviour {
    REFLECTED(VexWheelCollider)

public:
    static constexpr int MAX_CASTS_COUNT = 10;

    struct FrictionSettings {
        REFLECTED_RECORD(FrictionSettings)
        float forwardFrictionCoef = 1;
        float forwardSlipCoef = 1;
        float sidewayFrictionCoef = 1;
        float sidewaySlipCoef = 1;
        float tireMinFrictionAngle = 35; // degrees off straight down at which a contact gives no grip any more
    };

    // The driver's part, in newton metres.
    float Torque = 0;
    float Brake = 0;

    float RotationAngle() const { return _rotationAngle; } // of the spin, 0 to 360
    bool HasContact() const { return _hasContact; }
    float ContactDistance() const { return _contactDistance; } // below the wheel's centre
    const Engine::Vector3& ContactNormal() const { return _contactNormal; }
    const Engine::Vector3& ContactPoint() const { return _contactPoint; }
    Engine::Collider* ContactCollider() const { return _contactCollider.Get(); }
    float SidewaySlip() const { return _sidewaySlip; }
    float ForwardSlip() const { return _forwardSlip; }
    float RPM() const { return _rpm; }

    void Awake() override;
    void OnFixedUpdateEvent() override;

    float radius = 0.35f;
    FrictionSettings frictionSettings;

private:
    struct Frame {
        Engine::Vector3 position, forward, right, down;
    };

    void Init();
    void FindGround(const Frame& wheel);
    Engine::Vector3 Suspension();
    void UpdateSlip(const Frame& wheel);
    Engine::Vector3 Friction(const Frame& wheel);
    Engine::Vector3 HoldStill(const Frame& wheel) const;
    void UpdateRPM();

    Engine::Ref<Engine::Rigidbody> _rigidBody; // none where another device decides
    float mass = 15;                           // of the wheel, for its spin
    float suspensionTravel = 0.2f;
    float springRate = 4000; // newtons when it is wholly compressed
    float damping = 300;
    int _castsCount = 5;
    float _tireCastFromAngle = 0;
    float _tireCastToAngle = 180;
    float _sphereCastRadius = 0.13f;
    std::uint32_t _collisionMask = ~0u;
    VexWheelFrictionCurve::Coefficients _forwardFrictionCoeffs{1.5f, 1.5f, 1, -1};
    VexWheelFrictionCurve::Coefficients _sidewayFrictionCoeffs{0.714f, 1.4f, 1, -0.2f};

    std::unique_ptr<VexWheelFrictionCurve> _forwardFrictionCurve;
    std::unique_ptr<VexWheelFrictionCurve> _sidewayFrictionCurve;
    // Half the length of each cast along the wheel, and how deep below the centre it begins.
    float _castZDistance[MAX_CASTS_COUNT] = {};
    float _castYDistance[MAX_CASTS_COUNT] = {};

    float _percentOfSpringCompression = 0;
    float _onGroundPressureForce = 0;
    float _rpm = 0;
    float _forwardVelocity = 0;
    float _sidewayVelocity = 0;
    float _forwardForce = 0;
    float _rotationAngle = 0;
    float _sidewaySlip = 0;
    float _forwardSlip = 0;
    bool _hasContact = false;
    float _contactDistance = 0;
    Engine::Vector3 _contactNormal;
    Engine::Vector3 _contactPoint;
    Engine::Ref<Engine::Collider> _contactCollider;
};

} // namespace Utils
