/*
 * Simulates one wheel per physics step: a fan of casts finds the ground, the spring's compression
 * gives the pressure, slip and pressure give the tyre's grip, and the sum pushes the body. The
 * order matters. Suspension sets the pressure that Friction spends, UpdateSlip measures against
 * the spin left by the step before, and UpdateRPM ends the step by turning grip, torque and brake
 * into the new spin. Awake must have built the curves and the fan before the first step.
 */
#include "characters/vehicles/VexWheelCollider.h"

#include "engine/math/Mathf.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>
#include <cmath>

namespace Utils {

namespace Mathf = Engine::Mathf;
using Engine::Vector3;

REFLECT(VexWheelFrictionCurve::Coefficients, Engine::NoBase, FIELD(b), FIELD(c), FIELD(d), FIELD(e))
REFLECT(VexWheelCollider::FrictionSettings, Engine::NoBase, FIELD(forwardFrictionCoef), FIELD(forwardSlipCoef),
        FIELD(sidewayFrictionCoef), FIELD(sidewaySlipCoef), FIELD(tireMinFrictionAngle))
REFLECT(VexWheelCollider, FastBehaviour, FIELD(_rigidBody), FIELD(mass), FIELD(radius), FIELD(suspensionTravel),
        FIELD(springRate), FIELD(damping), FIELD(frictionSettings), FIELD(_castsCount), FIELD(_tireCastFromAngle),
        FIELD(_tireCastToAngle), FIELD(_sphereCastRadius), FIELD(_collisionMask), FIELD(_forwardFrictionCoeffs),
        FIELD(_sidewayFrictionCoeffs))

namespace {

constexpr float RPM2RADS = 0.10471976f;
constexpr float RADS2RPM = 9.549296f;
constexpr float STANDING_SPEED = 0.15f; // metres per second below which a braked tyre sticks

float Sign(float value) {
    return value < 0 ? -1.0f : 1.0f;
}

} // namespace

VexWheelFrictionCurve::VexWheelFrictionCurve(const Coefficients& of) : _curve(PRECALC_SIZE) {
    for (int i = 0; i < PRECALC_SIZE; ++i) {
        // Entries lie 0.01 apart in slip, so entry 250 holds the grip at 2.5.
        const float slip = static_cast<float>(i) * MAX_SLIP / PRECALC_SIZE;
        const float grip = of.b * (1 - of.e) * slip + of.e * std::atan(of.b * slip);
        _curve[i] = of.d * std::sin(of.c * std::atan(grip));
    }
}

// The sign of the slip is dropped here and put back by the caller. A slip of 2.5 reads entry 250,
// and from 9.99 upwards the last entry serves, which keeps the index inside the table.
float VexWheelFrictionCurve::GetFriction(float slip) const {
    const float place = std::min(std::abs(slip) * PRECALC_SIZE / MAX_SLIP, static_cast<float>(PRECALC_SIZE - 1));
    return _curve[static_cast<std::size_t>(place)];
}

void VexWheelCollider::Awake() {
    AddEvent(EventType::OnFixedUpdate);
    _forwardFrictionCurve = std::make_unique<VexWheelFrictionCurve>(_forwardFrictionCoeffs);
    _sidewayFrictionCurve = std::make_unique<VexWheelFrictionCurve>(_sidewayFrictionCoeffs);
    Init();
}

void VexWheelCollider::Init() {
    _castsCount = std::min(_castsCount, MAX_CASTS_COUNT);
    const float reach = radius - _sphereCastRadius;
    for (int i = 0; i < _castsCount; ++i) {
        const float share = _castsCount > 1 ? static_cast<float>(i) / static_cast<float>(_castsCount - 1) : 0;
        // Half the arc is enough, as each capsule reaches equally far to the front and the back.
        // With the defaults, five casts run from 180 to 270 degrees: the first is 0.22 to either
        // side at the centre's height, the last has no length and lies 0.22 deep. A single cast
        // takes that lowest place.
        const float angle =
            _castsCount > 1 ? _tireCastFromAngle + (_tireCastToAngle - _tireCastFromAngle) * share * 0.5f + 180 : -90;
        _castZDistance[i] = reach * std::cos(angle * Mathf::DegToRad);
        _castYDistance[i] = -reach * std::sin(angle * Mathf::DegToRad);
    }
}

void VexWheelCollider::OnFixedUpdateEvent() {
    // A car that has come to rest needs nothing until something moves it.
    if (!_rigidBody || (_rigidBody->IsSleeping() && Torque == 0))
        return;
    const Engine::Transform& transform = GetTransform();
    const Frame wheel{transform.Position(), transform.Forward(), transform.Right(), -transform.Up()};
    FindGround(wheel);
    _forwardForce = 0;
    if (_hasContact) {
        Vector3 force = Suspension();
        UpdateSlip(wheel);
        force += Friction(wheel);
        _rigidBody->AddForceAtPosition(force, wheel.position + wheel.down * _contactDistance);
    }
    UpdateRPM();
}

void VexWheelCollider::FindGround(const Frame& wheel) {
    std::optional<Engine::RaycastHit> nearest;
    float distance = 0;
    for (int i = 0; i < _castsCount; ++i) {
        const Vector3 half = wheel.forward * _castZDistance[i];
        const auto hit = Engine::Physics::CapsuleCast(wheel.position + half, wheel.position - half, _sphereCastRadius,
                                                      wheel.down, suspensionTravel + _castYDistance[i],
                                                      {_collisionMask, Engine::TriggerQuery::Ignore});
        // All casts start at the centre's height, so each one's own depth is taken off before they
        // are compared. A hit of the lowest cast at 0.32 with depth 0.22 leaves 0.10, how far the
        // tyre is from its topmost place.
        if (hit && (!nearest || hit->distance - _castYDistance[i] < distance)) {
            nearest = hit;
            distance = hit->distance - _castYDistance[i];
        }
    }
    _hasContact = nearest.has_value();
    _contactCollider = nearest ? nearest->collider : nullptr;
    _contactDistance = nearest ? distance : suspensionTravel;
    if (!nearest) {
        // Landing is then damped as a compression that starts from nothing. The contact's point
        // and normal keep their old values, so they mean something only while there is contact.
        _percentOfSpringCompression = 0;
        return;
    }
    _contactPoint = nearest->point;
    _contactNormal = nearest->normal.Normalized();
}

Vector3 VexWheelCollider::Suspension() {
    const float compression = 1 - _contactDistance / suspensionTravel;
    // Compression gained per second. With a travel of 0.2, a distance of 0.10 is half compressed
    // and gives 2000 newtons from the spring; coming from 0.4 within 0.02 seconds adds 5 * 300 =
    // 1500 of damping.
    const float speed = (compression - _percentOfSpringCompression) / fixedDeltaTime;
    _percentOfSpringCompression = compression;
    _onGroundPressureForce = compression * springRate + speed * damping;
    return _contactNormal * _onGroundPressureForce;
}

void VexWheelCollider::UpdateSlip(const Frame& wheel) {
    const Vector3 velocity = _rigidBody->VelocityAt(wheel.position);
    _forwardVelocity = Vector3::Dot(velocity, wheel.forward);
    _sidewayVelocity = Vector3::Dot(velocity, wheel.right);
    _sidewaySlip = _sidewayVelocity * frictionSettings.sidewaySlipCoef * 2;
    // Positive when the ground runs faster than the tyre, as under braking, and Friction then
    // pushes backwards. A wheel that rolls freely has none.
    _forwardSlip = frictionSettings.forwardSlipCoef * (_forwardVelocity - _rpm * RPM2RADS * radius) * 2;
}

Vector3 VexWheelCollider::Friction(const Frame& wheel) {
    // Damping can turn the pressure negative while the spring extends, and a tyre without pressure
    // has no grip.
    _onGroundPressureForce = std::max(0.0f, _onGroundPressureForce);
    const float pressure = _onGroundPressureForce;
    const float sideway = Sign(_sidewaySlip) * _sidewayFrictionCurve->GetFriction(_sidewaySlip) * pressure;
    const float forward = Sign(_forwardSlip) * _forwardFrictionCurve->GetFriction(_forwardSlip) * pressure;
    Vector3 force = wheel.forward * -forward - wheel.right * sideway;
    // Comparing with exactly 0 works because the brake in UpdateRPM takes off no more than the
    // spin that is left.
    if (Brake > 0 && _rpm == 0 && std::abs(_forwardVelocity) + std::abs(_sidewayVelocity) < STANDING_SPEED)
        force = HoldStill(wheel);
    // Both directions share one pressure: full grip along and across at once would be 1.41 times
    // it, and is scaled back.
    if (force.SqrMagnitude() > pressure * pressure)
        force = force.Normalized() * pressure;

    const Vector3 toContact = (_contactPoint - wheel.position).Normalized();
    const float angle = std::acos(std::clamp(Vector3::Dot(wheel.down, toContact), -1.0f, 1.0f)) * Mathf::RadToDeg;
    // Fades with the contact's angle off straight down: with 35 degrees as the limit, a contact at
    // 17.5 keeps half the grip.
    const float grip = std::max(0.0f, 1 - angle / frictionSettings.tireMinFrictionAngle);
    const float along = Vector3::Dot(force, wheel.forward) * frictionSettings.forwardFrictionCoef * grip;
    const float across = Vector3::Dot(force, wheel.right) * frictionSettings.sidewayFrictionCoef * grip;
    _forwardForce = std::abs(along);
    return wheel.forward * along + wheel.right * across;
}

// Slip alone would let a braked car creep down a slope: the force that grows with the slip needs some.
Vector3 VexWheelCollider::HoldStill(const Frame& wheel) const {
    const Vector3& gravity = Engine::Physics::Gravity();
    constexpr float steep = 0.01f; // against a wall nothing is carried
    // The mass that rests on this wheel: 2943 newtons on level ground under a gravity of 9.81 make
    // 300 kilograms.
    const float carried = _onGroundPressureForce / std::max(steep, -Vector3::Dot(gravity, _contactNormal));
    // The acceleration that would end the motion within one step and cancel gravity; Friction caps
    // the force and keeps its parts along and across the wheel.
    const Vector3 wanted = wheel.forward * (-_forwardVelocity / fixedDeltaTime) +
                           wheel.right * (-_sidewayVelocity / fixedDeltaTime) - gravity;
    return wanted * carried;
}

void VexWheelCollider::UpdateRPM() {
    if (_hasContact) {
        const float missing = _forwardVelocity / radius * RADS2RPM - _rpm;
        const float change = Sign(_forwardSlip) * _forwardForce / mass * fixedDeltaTime / radius * RADS2RPM;
        // Towards the spin of the ground, and never past it.
        _rpm += std::abs(change) > std::abs(missing) || change * missing < 0 ? missing : change;
    }
    _rpm += Torque / radius / mass * fixedDeltaTime;
    // Limited to the spin that is left, so the brake stops the wheel but can't turn it backwards.
    _rpm -= Sign(_rpm) * std::min(std::abs(_rpm), Brake / radius / mass * fixedDeltaTime);
    _rotationAngle += fixedDeltaTime * _rpm * 360 / 60;
    // Rounding down also wraps backward spin: -10 becomes 350.
    _rotationAngle -= std::floor(_rotationAngle / 360) * 360;
}

} // namespace Utils
