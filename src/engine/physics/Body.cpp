#include "engine/physics/Body.h"

#include "engine/physics/PhysicsSpace.h"

#include <algorithm>

namespace Engine {

namespace {

Vector3 Free(const Vector3& v, int frozenAxes) {
    return {frozenAxes & 1 ? 0 : v.x, frozenAxes & 2 ? 0 : v.y, frozenAxes & 4 ? 0 : v.z};
}

bool IsZero(const Vector3 (&pushes)[4]) {
    return std::ranges::all_of(pushes, [](const Vector3& push) { return push == Vector3(); });
}

} // namespace

Body::~Body() {
    if (_space)
        _space->Remove(*this);
}

void Body::SetExtra(bool value) {
    if (_isExtra == value)
        return;
    if (_space)
        _space->SetExtra(*this, value);
    else
        _isExtra = value;
}

bool Body::IsWaiting() const {
    return _isExtra && !movesUnseen && _space && !_space->AreExtrasShown();
}

void Body::AddForce(const Vector3& force, ForceMode mode) {
    _pushes[static_cast<int>(mode)] += force;
}

void Body::AddTorque(const Vector3& torque, ForceMode mode) {
    _turns[static_cast<int>(mode)] += torque;
}

void Body::AddForceAtPosition(const Vector3& force, const Vector3& position, ForceMode mode) {
    AddForce(force, mode);
    const bool ofOneKilogram = mode == ForceMode::Acceleration || mode == ForceMode::VelocityChange;
    const Vector3 torque = Vector3::Cross(position - WorldCenterOfMass(), force);
    if (ofOneKilogram)
        AddTorque(torque * mass, mode == ForceMode::Acceleration ? ForceMode::Force : ForceMode::Impulse);
    else
        AddTorque(torque, mode);
}

void Body::AddExplosionForce(float force, const Vector3& center, float radius, float upwardsModifier, ForceMode mode) {
    const Vector3 point = WorldCenterOfMass();
    const float share = radius > 0 ? 1 - Vector3::Distance(center, point) / radius : 1;
    if (share > 0)
        AddForce((point - center + Vector3::Up() * upwardsModifier).Normalized() * (force * share), mode);
}

Vector3 Body::VelocityAt(const Vector3& point) const {
    return velocity + Vector3::Cross(angularVelocity, point - WorldCenterOfMass());
}

void Body::MovePosition(const Vector3& position) {
    if (isKinematic)
        _targetPosition = position;
    else
        Teleport({position, _pose.rotation});
}

void Body::MoveRotation(const Quaternion& rotation) {
    if (isKinematic)
        _targetRotation = rotation;
    else
        Teleport({_pose.position, rotation});
}

void Body::Teleport(const Pose& pose) {
    Follow(pose);
    _hasMoved = true;
}

void Body::Follow(const Pose& transform) {
    _pose = transform;
    Wake();
    if (_space)
        _space->RefreshColliders(*this);
}

void Body::SetCenterOfMass(const Vector3& center) {
    _center = center;
    _hasOwnCenter = true;
}

Vector3 Body::TurnedBy(const Vector3& angularImpulse) const {
    const Quaternion axes = _pose.rotation * _axes;
    const Vector3 local = axes.Inverse() * angularImpulse;
    return axes * Vector3{local.x / (_inertia.x * mass), local.y / (_inertia.y * mass), local.z / (_inertia.z * mass)};
}

void Body::ApplyPushes(const Vector3& gravity, float seconds) {
    using enum ForceMode;
    const auto push = [this](ForceMode mode) {
        return _pushes[static_cast<int>(mode)];
    };
    const auto turn = [this](ForceMode mode) {
        return _turns[static_cast<int>(mode)];
    };
    velocity +=
        (push(Force) * seconds + push(Impulse)) * (1 / mass) + push(Acceleration) * seconds + push(VelocityChange);
    if (useGravity)
        velocity += gravity * seconds;
    angularVelocity +=
        TurnedBy(turn(Force) * seconds + turn(Impulse)) + turn(Acceleration) * seconds + turn(VelocityChange);
    velocity = Free(velocity * std::max(0.0f, 1 - drag * seconds), frozen & 7);
    angularVelocity = Free(angularVelocity * std::max(0.0f, 1 - angularDrag * seconds), frozen >> 3);
    ClearPushes();
}

Pose Body::Target() const {
    return {_targetPosition.value_or(_pose.position), _targetRotation.value_or(_pose.rotation)};
}

void Body::ClearPushes() {
    std::ranges::fill(_pushes, Vector3());
    std::ranges::fill(_turns, Vector3());
}

// A kinematic body's velocities are those that bring it to its target.
void Body::FollowTarget(float seconds) {
    ClearPushes();
    if (!_targetPosition && !_targetRotation) {
        velocity = angularVelocity = {};
        return;
    }
    const Pose target = Target();
    const Quaternion turn = target.rotation * _pose.rotation.Inverse();
    angularVelocity = Vector3{turn.x, turn.y, turn.z} * ((turn.w < 0 ? -2 : 2) / seconds);
    velocity = (target.position + target.rotation * _center - WorldCenterOfMass()) * (1 / seconds);
}

void Body::Wake() {
    _isSleeping = false;
    _restTime = 0;
}

bool Body::SleepsOn() {
    if (_isSleeping && (velocity != Vector3() || angularVelocity != Vector3() || !IsZero(_pushes) || !IsZero(_turns) ||
                        Switches() != _switchesAtRest))
        Wake();
    return _isSleeping;
}

void Body::Rest(float seconds) {
    const float slow = isKinematic ? 0 : sleepThreshold;
    constexpr float timeToSleep = 0.5f;
    if (velocity.SqrMagnitude() > slow * slow || angularVelocity.SqrMagnitude() > slow * slow) {
        _restTime = 0;
        return;
    }
    _restTime += seconds;
    if (_isSleeping)
        return;
    _switchesAtRest = Switches();
    if (isKinematic || _restTime < timeToSleep)
        return;
    _isSleeping = true;
    velocity = {};
    angularVelocity = {};
}

bool Body::Advance(float seconds) {
    if (isKinematic) {
        const bool moves = _targetPosition || _targetRotation;
        _pose = Target();
        _targetPosition.reset();
        _targetRotation.reset();
        return moves;
    }
    if (velocity == Vector3() && angularVelocity == Vector3())
        return false;
    const Vector3 center = WorldCenterOfMass() + velocity * seconds;
    const Vector3 turn = angularVelocity * seconds;
    // The half angle's tangent by its series: no sine whose last digit depends on the build.
    const Vector3 half = turn * (0.5f + turn.SqrMagnitude() * (1 / 24.0f));
    _pose.rotation = (Quaternion{half.x, half.y, half.z, 1} * _pose.rotation).Normalized();
    _pose.position = center - _pose.rotation * _center;
    return true;
}

} // namespace Engine
