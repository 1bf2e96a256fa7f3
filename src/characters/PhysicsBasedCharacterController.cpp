/*
 * Drives a character's rigidbody with forces in each physics step. Callers only leave wishes, a
 * summed movement and a yaw, and the next step uses them. The step first probes the ground and
 * decides whether he stands, then turns and rights him, and then pushes him by ground or air
 * rules. A push or explosion takes him off the ground for a short time, during which the probe
 * can't put him back. While disabled, the body is frozen and doesn't collide.
 */
#include "characters/PhysicsBasedCharacterController.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/ControllerLogic.h"
#include "characters/ExplosionLogic.h"
#include "characters/InputLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/world/Time.h"
#include "weapons/damage/ColliderMaterial.h"

#include <algorithm>
#include <array>
#include <cmath>

using Engine::ForceMode;
using Engine::Quaternion;
using Engine::Vector3;

REFLECT(PhysicsBasedCharacterController, Utils::FastBehaviour, FIELD(_acceleration), FIELD(_accelerationFactorFromDot),
        FIELD(_maxAccelerationForce), FIELD(_maxAccelerationForceFactorFromDot), FIELD(_maxAccelerationForceFactor),
        FIELD(_maxVelocity), FIELD(_speedMult), FIELD(_airMovementForce), FIELD(_centerOfMass),
        FIELD(_angularVelocityMultCurve), FIELD(_yawRotationSpeed), FIELD(_rideHeight), FIELD(_rideSpringStrength),
        FIELD(_rideSpringDamper), FIELD(_rideForceUpdateSpeedPerSecond), FIELD(_gravityPower),
        FIELD(_groundedDetectionTreshold), FIELD(_groundedVelocityThreshold), FIELD(_groundedDisableDuration),
        FIELD(_raycastOrigin), FIELD(_raycastDistance), FIELD(_raycastLayerMask), FIELD(_raycastDirection),
        FIELD(_raycastAsSphere), FIELD(_raycastSphereRadius))

void PhysicsBasedCharacterController::Awake() {
    _c = GetComponent<Game::Character>();
    _rigidbody = GetComponent<Engine::Rigidbody>();
    _capsule = GetComponent<Engine::CapsuleCollider>();
    _lookYaw = GetTransform().Rotation().Yaw(); // until he looks elsewhere
    if (_centerOfMass)
        _rigidbody->SetCenterOfMass(_centerOfMass->LocalPosition());
    _rigidbody->mostLift = 1;
    // A client doesn't subscribe to the physics step, so none of the forces below are applied
    // there.
    if (Vexnet::NetworkEnviroment::IsClient())
        SetEnabled(false);
    else
        AddEvent(EventType::OnFixedUpdate);
}

void PhysicsBasedCharacterController::OnEnable() {
    FastBehaviour::OnEnable();
    _capsule->SetEnabled(true);
    _rigidbody->frozen = Engine::Body::FreezeNone;
    _rigidbody->detectCollisions = true;
    _isRotationDisabled = 0;
    _goalVelocity = _movementDelta = {}; // he goes no further where he was going before
}

void PhysicsBasedCharacterController::OnDisable() {
    FastBehaviour::OnDisable();
    _capsule->SetEnabled(false);
    _rigidbody->frozen = Engine::Body::FreezeAll;
    _rigidbody->detectCollisions = false;
    _isRotationDisabled = 0;
    // Raised last, so listeners find the body already frozen and the holders of its rotation
    // cleared.
    OnDisableEvent.Raise(this);
}

void PhysicsBasedCharacterController::SetRotationDisabled(bool value) {
    // Enabling and disabling clear the count, so a holder may let go after it is already 0.
    // Without the max it would become -1, which IsRotationDisabled reads as still held.
    _isRotationDisabled = std::max(0, _isRotationDisabled + (value ? 1 : -1));
    // A disabled body must stay wholly frozen, so only the count changes then.
    if (IsEnabled())
        _rigidbody->frozen = IsRotationDisabled() ? Engine::Body::FreezeRotation : Engine::Body::FreezeNone;
}

void PhysicsBasedCharacterController::SetGrounded(bool value) {
    if (value == _isGrounded)
        return;
    _isGrounded = value;
    _c->Animator()->SetBool(_c->animatorLogic->isGrounded.Id(), value);
}

// The time stored here keeps Float from grounding him again until _groundedDisableDuration has
// passed; otherwise the ground still close below would cancel the push in the next step.
void PhysicsBasedCharacterController::MarkPushed() {
    SetGrounded(false);
    IsUngroundedByForce = true;
    _lastExplosionForceTiming = Engine::Time::Now();
}

void PhysicsBasedCharacterController::AddForce(const Vector3& force, ForceMode mode) {
    _rigidbody->AddForce(force, mode);
    MarkPushed();
}

void PhysicsBasedCharacterController::AddExplosionForce(float duration, float explosionForce,
                                                        const Vector3& explosionPosition, float explosionRadius,
                                                        float upwardsModifier, ForceMode mode, bool canFall,
                                                        bool forceFall) {
    // Asked before the force is checked for 0, so an explosion without force can still knock him
    // down. If he falls, that replaces the push.
    if (canFall && _c->explosionLogic &&
        _c->explosionLogic->TryFallFromExplosion(duration, explosionForce, explosionPosition, explosionRadius,
                                                 upwardsModifier, mode, forceFall))
        return;
    if (explosionForce == 0) // that of a friend
        return;
    if (const Game::ColliderMaterial* material = Game::ColliderExtensions::GetMaterial(_capsule)) {
        explosionForce *= material->ExplosionForceMultiplier();
        upwardsModifier += material->UpwardsModifier();
    }
    _rigidbody->AddExplosionForce(explosionForce, explosionPosition, explosionRadius, upwardsModifier, mode);
    MarkPushed();
}

// Float comes first because it settles _isGrounded, by which the two movement steps choose.
// MoveOnGround also runs in the air, where it clears the movement gathered so far.
void PhysicsBasedCharacterController::OnFixedUpdateEvent() {
    Float();
    StayUpright();
    MoveOnGround();
    MoveInAir();
    LimitSpeed();
}

void PhysicsBasedCharacterController::Float() {
    const Vector3& origin = _raycastOrigin->Position();
    const Engine::PhysicsFilter ground{.layers = static_cast<std::uint32_t>(_raycastLayerMask),
                                       .triggers = Engine::TriggerQuery::Ignore,
                                       .solidFor = 1u << GetSceneObject().GetLayer(),
                                       .around = &_ground};
    const auto hit = _raycastAsSphere ? Engine::Physics::SphereCast(origin, _raycastSphereRadius, _raycastDirection,
                                                                    _raycastDistance, ground)
                                      : Engine::Physics::Raycast(origin, _raycastDirection, _raycastDistance, ground);
    // Relative to the body underfoot, so someone on a rising platform counts as resting on it, not
    // as jumping.
    const Vector3 velocity = _rigidbody->velocity - (hit && hit->rigidbody ? hit->rigidbody->velocity : Vector3());
    if (Engine::Time::Now() > _lastExplosionForceTiming + _groundedDisableDuration) {
        IsUngroundedByForce = false;
        // Near is not enough: he must not be rising fast either, or a jump would be caught at its
        // start. With the default values he stands up to 1.1 from the ground while rising slower
        // than 1.
        if (hit)
            SetGrounded(hit->distance <= _rideHeight + _groundedDetectionTreshold &&
                        velocity.y < _groundedVelocityThreshold);
    }
    const Vector3 down = -Vector3::Up();
    if (!hit || !_isGrounded) {
        _rigidbody->AddForce(down * _gravityPower);
        SetGrounded(false);
    }
    // In the air the spring works only once he is closer than the ride height; further up, gravity
    // alone brings him down.
    if (!hit || (!_isGrounded && hit->distance > _rideHeight))
        return;
    // A damped spring between the body and whatever it stands on. What reaches above its knees is no ground to climb.
    constexpr float knees = 0.5f;
    // Positive pulls down, negative lifts. At ride height 1, a distance of 1.2 gives 0.2 times the
    // strength downwards and 0.9 gives 0.1 upwards; 0.2 would give 0.8, but is held at 0.5.
    // Falling adds lift through the damper, and rising takes it away.
    const float spring = std::max(hit->distance - _rideHeight, -knees) * _rideSpringStrength -
                         Vector3::Dot(down, velocity) * _rideSpringDamper;
    if (!_isGrounded && spring > 0) // whoever was pushed off the ground doesn't sink into it, but isn't held
        return;
    _rigidbody->AddForce(down * (spring * fixedDeltaTime * _rideForceUpdateSpeedPerSecond));
    // The opposite push goes to the body underfoot at the point of contact, so he weighs on what
    // carries him.
    if (hit->rigidbody)
        hit->rigidbody->AddForceAtPosition(down * -spring, hit->point);
}

void PhysicsBasedCharacterController::StayUpright() {
    const Quaternion before = _rigidbody->Rotation();
    const float yaw = before.Yaw();
    // DeltaAngle takes the short way round: from 350 to 10 degrees is 20 forward, not 340 back.
    // _yawVelocity must survive between steps, since the smoothing continues from it.
    const float turn = Engine::Mathf::SmoothDamp(0, Engine::Mathf::DeltaAngle(yaw, _lookYaw), _yawVelocity, 0.025f,
                                                 _yawRotationSpeed, fixedDeltaTime);
    if (std::abs(turn) > 0.01f)
        _rigidbody->MoveRotation((Quaternion::AngleAxis(turn, Vector3::Up()) * before).Normalized());

    // The shortest way back from where he leans.
    const Quaternion upright = Quaternion{0, before.y, 0, before.w}.Normalized();
    const Quaternion lean = upright * before.Inverse();
    const float gain = _angularVelocityMultCurve.Evaluate(Quaternion::Angle(upright, before) / 180);
    // For a small lean the vector part is half the angle in radians, so the factor turns it into
    // degrees: 10 degrees give about 0.087 * 2 * 57.3 = 10. Assigning instead of adding discards
    // whatever spin collisions left.
    _rigidbody->angularVelocity =
        Vector3(lean.x, lean.y, lean.z) * (2 * Engine::Mathf::RadToDeg * fixedDeltaTime * gain);
}

void PhysicsBasedCharacterController::MoveOnGround() {
    // Whoever has just got out of something can steer his fall.
    const Game::CharacterLogic::ControllableLogic* seats = _c->controllable;
    if (_isGrounded || (seats && seats->UnableToEnterTimeLeft() > 0.01f)) {
        // Keeps the goal level, so height is left to the spring and gravity.
        _movementDelta.y = 0;
        // 1 when he keeps his way, -1 when he turns back; both curves below can thus treat a
        // reversal differently from a straight run.
        const float dot = Vector3::Dot(_movementDelta.Normalized(), _goalVelocity.Normalized());
        // The movement is a distance for one step, so dividing by the step makes it a speed: 0.1
        // in 0.02 seconds at a multiplier of 1.3 is 6.5. The goal nears it by at most 4 a step
        // with the default acceleration and curve.
        _goalVelocity = Vector3::MoveTowards(_goalVelocity, _movementDelta * (_speedMult / fixedDeltaTime),
                                             _acceleration * _accelerationFactorFromDot.Evaluate(dot) * fixedDeltaTime);
        const Vector3& velocity = _rigidbody->velocity;
        // What would close the whole gap within this one step; the limit below spreads a large gap
        // over several.
        const Vector3 needed =
            Vector3(_goalVelocity.x - velocity.x, _goalVelocity.y, _goalVelocity.z - velocity.z) / fixedDeltaTime;
        const float most =
            _maxAccelerationForce * _maxAccelerationForceFactorFromDot.Evaluate(dot) * _maxAccelerationForceFactor;
        // The limit applies before the mass is multiplied in, so heavy and light bodies speed up
        // alike.
        _rigidbody->AddForce(Vector3::ClampMagnitude(needed, most) * _rigidbody->mass);
    }
    // Cleared in the air too, or the gathered distance would be released at once on landing.
    _movementDelta = {};
}

// Strafe and speed are turned from the facing into the world. Only their ratio counts: 1 and 1
// become about 0.71 each, so a diagonal is no longer, and no input gives zero.
Vector3 PhysicsBasedCharacterController::WantedWay() const {
    const Game::PlayerInput& input = _c->input->input;
    return Quaternion::Euler(0, input.direction, 0) * Vector3(input.strafe, 0, input.speed).Normalized();
}

void PhysicsBasedCharacterController::MoveInAir() {
    if (_isGrounded)
        return;
    const Vector3 way = WantedWay();
    // The overlap query is spared when he wants to stay; he then gets no force here, even on
    // somebody's head.
    const Engine::Rigidbody* carrier = way == Vector3() ? nullptr : FindCarrier();
    if (!carrier) {
        _rigidbody->AddForce(way * (_airMovementForce * fixedDeltaTime));
        return;
    }
    constexpr float climbing = 3; // metres in a second, also from who runs the same way
    const Vector3 velocity = _rigidbody->velocity - carrier->velocity;
    // Measured against the carrier: if that one runs at 5 the same way, he is driven towards 8 and
    // so still gets off.
    const Vector3 needed = (way * climbing - Vector3(velocity.x, 0, velocity.z)) / fixedDeltaTime;
    _rigidbody->AddForce(Vector3::ClampMagnitude(needed, _maxAccelerationForce) * _rigidbody->mass);
}

// Others are no ground. In a corner nobody would come down from the heads of a crowd.
const Engine::Rigidbody* PhysicsBasedCharacterController::FindCarrier() const {
    constexpr float still = 0.5f, around = 0.5f, knees = 0.5f; // metres in a second, and metres
    // Hardly any vertical speed while not grounded means that something holds him up. A push rules
    // it out, since he may just be at the top of his flight.
    if (IsUngroundedByForce || std::abs(_rigidbody->velocity.y) > still)
        return nullptr;
    std::array<Engine::Collider*, 8> found;
    // With a ride height of 1 the centre lies 0.75 below the ray's origin, so the sphere covers
    // 0.25 to 1.25 below it.
    const Vector3 feet = _raycastOrigin->Position() - Vector3::Up() * (_rideHeight - around / 2);
    const std::size_t count = Engine::Physics::OverlapSphere(
        feet, around, found, {1u << GetSceneObject().GetLayer(), Engine::TriggerQuery::Ignore});
    const auto end = found.begin() + count;
    // The query covers his own layer and so may return his own capsule. The height test drops it,
    // along with neighbours who stand level with him.
    const auto carrier = std::find_if(found.begin(), end, [this](const Engine::Collider* collider) {
        return collider->WorldPosition().y < WorldPosition().y - knees;
    });
    return carrier == end ? nullptr : (*carrier)->GetRigidbody();
}

void PhysicsBasedCharacterController::LimitSpeed() {
    // As fast as any jump. Pushes that meet him in the air would add up and throw him to his death.
    constexpr float fastestRise = 10;
    // Only rising is cut here; a fall is bound by the overall limit alone.
    _rigidbody->velocity.y = std::min(_rigidbody->velocity.y, fastestRise);
    const Vector3 velocity = _rigidbody->velocity;
    // Takes off a tenth of the excess in each step instead of stopping him short: with a limit of
    // 50, 60 becomes 59, then 58.1.
    if (velocity.SqrMagnitude() > _maxVelocity * _maxVelocity)
        _rigidbody->velocity += (velocity.Normalized() * _maxVelocity - velocity) * 0.1f;
}
