#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/Surroundings.h"

#include <algorithm>

namespace Engine {
class CapsuleCollider;
}

namespace Game {
class Character;
}

// Moves a character's body: it floats on a spring above the ground, is pushed towards the speed that the animation asks
// for, turns to where the character looks and falls when there is no ground.
class PhysicsBasedCharacterController : public Utils::FastBehaviour {
    REFLECTED(PhysicsBasedCharacterController)

public:
    // For the next physics step.
    void Move(const Engine::Vector3& movementDelta) { _movementDelta += movementDelta; }
    void RotateYaw(float targetYaw) { _lookYaw = targetYaw; }
    void AddForce(const Engine::Vector3& force, Engine::ForceMode mode);
    // It may knock the character down instead of pushing it.
    void AddExplosionForce(float duration, float explosionForce, const Engine::Vector3& explosionPosition,
                           float explosionRadius, float upwardsModifier, Engine::ForceMode mode, bool canFall,
                           bool forceFall);
    void ForceStopMovement() { _rigidbody->velocity = {}; }
    bool IsMyRigidbody(const Engine::Rigidbody* other) const { return other && other == _rigidbody; }

    const Engine::Vector3& Velocity() const { return _rigidbody->velocity; }
    const Engine::Vector3& AngularVelocity() const { return _rigidbody->angularVelocity; }
    Engine::Rigidbody* Rigidbody() const { return _rigidbody; }
    Engine::CapsuleCollider* Capsule() const { return _capsule; }
    Engine::Transform* CenterOfMass() const { return _centerOfMass; }
    float GroundedVelocityThreshold() const { return _groundedVelocityThreshold; }
    float RideHeight() const { return _rideHeight; }
    void SetRideHeight(float value) { _rideHeight = value; }
    bool IsGrounded() const { return _isGrounded; }
    // Where his player wants to go, whether he gets there or not; none while he wants to stay.
    Engine::Vector3 WantedWay() const;
    // Then nothing that he runs into tips him; his feet would get into the wall. Each holder counts. Whoever fell since
    // is free, and none of them holds him any more.
    bool IsRotationDisabled() const { return _isRotationDisabled != 0; }
    void SetRotationDisabled(bool value);

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFixedUpdateEvent() override;

    Engine::Event<PhysicsBasedCharacterController*> OnDisableEvent;
    bool IsUngroundedByForce = false;

private:
    void SetGrounded(bool value);
    void MarkPushed();
    void Float();
    void StayUpright();
    void MoveOnGround();
    void MoveInAir();
    const Engine::Rigidbody* FindCarrier() const; // on whose head he is; null when he is on nobody's
    void LimitSpeed();

    float _acceleration = 200;
    Engine::AnimationCurve _accelerationFactorFromDot = Engine::AnimationCurve::Constant(1);
    float _maxAccelerationForce = 150;
    Engine::AnimationCurve _maxAccelerationForceFactorFromDot = Engine::AnimationCurve::Constant(1);
    float _maxAccelerationForceFactor = 1;
    float _maxVelocity = 50;
    float _speedMult = 1.3f;
    float _airMovementForce = 1000;
    Engine::Transform* _centerOfMass = nullptr;
    Engine::AnimationCurve _angularVelocityMultCurve = Engine::AnimationCurve::Constant(1);
    float _yawRotationSpeed = 2000;
    float _rideHeight = 1;
    float _rideSpringStrength = 0;
    float _rideSpringDamper = 0;
    float _rideForceUpdateSpeedPerSecond = 0;
    float _gravityPower = 9.81f;
    float _groundedDetectionTreshold = 0.1f;
    float _groundedVelocityThreshold = 1;
    float _groundedDisableDuration = 0.1f;
    Engine::Transform* _raycastOrigin = nullptr;
    float _raycastDistance = 2;
    int _raycastLayerMask = -1;
    Engine::Vector3 _raycastDirection{0, -1, 0};
    bool _raycastAsSphere = false;
    float _raycastSphereRadius = 0.5f;

    Engine::Surroundings _ground;
    bool _isGrounded = false;
    Engine::Rigidbody* _rigidbody = nullptr;
    Engine::CapsuleCollider* _capsule = nullptr;
    int _isRotationDisabled = 0;
    Game::Character* _c = nullptr;
    Engine::Vector3 _goalVelocity;
    Engine::Vector3 _movementDelta;
    float _lookYaw = 0;
    double _lastExplosionForceTiming = -1e9; // none yet
    float _yawVelocity = 0;
};
