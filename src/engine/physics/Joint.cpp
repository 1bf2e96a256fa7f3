/*
 * Ties two bodies together, either by a joint that the physics world solves or by a spring that
 * pushes them itself in each fixed step. For the solved ones Awake finds both bodies and notes how
 * one stands to the other, and OnEnable makes a frame on each side from that and adds the joint to
 * the world. The derived classes set limits and axes before that last step. The spring shares none
 * of this.
 */
#include "engine/physics/Joint.h"
#include "engine/scene/MayBeMissing.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <cmath>

namespace Engine {

REFLECT(Joint, Component, FIELD(anchor), FIELD(connectedBody, Engine::MayBeMissing))
REFLECT(CharacterJoint, Joint, FIELD(minAngles), FIELD(maxAngles))
REFLECT(HingeJoint, Joint, FIELD(axis), FIELD(minLimit), FIELD(maxLimit), FIELD(motorSpeed), FIELD(motorTorque),
        FIELD(breakForce))
REFLECT(SpringJoint, Component, FIELD(anchor), FIELD(spring), FIELD(damper), FIELD(minDistance), FIELD(maxDistance),
        FIELD(breakForce))

void Joint::Awake() {
    const Transform& transform = GetTransform();
    _body = GetComponent<Rigidbody>();
    _connectedBody = connectedBody;
    // A body that was set counts first. Otherwise the search begins at the parent, so that this
    // object's own body isn't what it is tied to.
    if (const Transform* parent = connectedBody ? nullptr : transform.GetParent())
        _connectedBody = parent->GetSceneObject().GetComponentInParent<Rigidbody>();
    if (!_connectedBody)
        return;
    const Transform& other = _connectedBody->GetTransform();
    _bindPose = {other.InverseTransformPoint(transform.Position()), other.Rotation().Inverse() * transform.Rotation()};
}

void Joint::OnEnable() {
    if (!_body || !_connectedBody)
        return;
    _joint.body = _body.Get();
    _joint.other = _connectedBody.Get();
    // The bind pose and the anchor know no scale, so each side's point is multiplied by its own
    // object's scale: an anchor of {0, 0.5, 0} at a scale of 2 becomes {0, 1, 0}.
    _joint.frame = {Vector3::Scale(GetTransform().LossyScale(), anchor), _axes};
    _joint.otherFrame = {
        Vector3::Scale(_connectedBody->GetTransform().LossyScale(), _bindPose.position + _bindPose.rotation * anchor),
        _bindPose.rotation * _axes};
    PhysicsWorld::Current().Add(_joint);
}

void Joint::OnDisable() {
    PhysicsWorld::Current().Remove(_joint);
}

void CharacterJoint::OnEnable() {
    _joint.minAngles = minAngles;
    _joint.maxAngles = maxAngles;
    Joint::OnEnable();
}

void HingeJoint::Awake() {
    Joint::Awake();
    // Turns x onto the hinge's axis. Limits and Angle can then both work with x alone, whatever
    // the axis is.
    _axes = Quaternion::FromToRotation({1, 0, 0}, axis);
}

void HingeJoint::OnEnable() {
    SetLimits(minLimit, maxLimit);
    if (breakForce > 0)
        _joint.breakForce = breakForce;
    Joint::OnEnable();
}

float HingeJoint::Angle() const {
    if (!_body || !_connectedBody)
        return 0;
    const Quaternion turn =
        (_connectedBody->Rotation() * _bindPose.rotation * _axes).Inverse() * (_body->Rotation() * _axes);
    // A turn by t about x has x = sin(t/2) and w = cos(t/2), so twice the arc tangent gives t
    // back. 300 degrees become -60.
    return Mathf::DeltaAngle(0, 2 * std::atan2(turn.x, turn.w) * Mathf::RadToDeg);
}

void HingeJoint::SetLimits(float min, float max) {
    minLimit = min;
    maxLimit = max;
    _joint.minAngles = {min, 0, 0};
    _joint.maxAngles = {max, 0, 0};
}

void HingeJoint::Drive(float degreesPerSecond) {
    _joint.motorSpeed = degreesPerSecond * Mathf::DegToRad;
    _joint.motorTorque = motorTorque;
}

// Sets the speed for the angle as it is now, so it has to be called again while the hinge turns.
// With a motorSpeed of 90 it goes at full speed until 9 degrees are left, and at 30 when 3 are
// left.
void HingeJoint::DriveTo(float angle) {
    // Slower near the place, so that it doesn't pass it.
    Drive(std::clamp(Mathf::DeltaAngle(Angle(), angle) * 10, -motorSpeed, motorSpeed));
}

void HingeJoint::Release() {
    _joint.motorTorque = 0;
}

void HingeJoint::Wake() {
    for (const Ref<Rigidbody>& body : {_body, _connectedBody})
        if (body && body->IsSleeping())
            body->Follow({body->Position(), body->Rotation()});
}

void HingeJoint::FixedUpdate() {
    if (_joint.isBroken)
        Destroy(this);
}

void SpringJoint::FixedUpdate() {
    Rigidbody* body = GetComponent<Rigidbody>();
    if (!body || !_other)
        return;
    const Vector3 here = body->Position() + body->Rotation() * anchor;
    const Vector3 there = _other->Position() + _other->Rotation() * _otherAnchor;
    const Vector3 way = there - here;
    const float length = way.Magnitude();
    // Above 0 when too long, below 0 when too short: with limits of 1 and 3, a length of 5 gives 2
    // and one of 0.5 gives -0.5. Between the limits neither spring nor damper acts.
    const float stretch = length - std::clamp(length, minDistance, maxDistance);
    if (stretch == 0 || length == 0)
        return;
    const Vector3 direction = way * (1 / length);
    const float parting = Vector3::Dot(_other->VelocityAt(there) - body->VelocityAt(here), direction);
    const float force = stretch * spring + parting * damper;
    const float torque = Vector3::Cross(here - body->WorldCenterOfMass(), direction * force).Magnitude();
    // Judged by the full force, before it is capped below.
    if (std::abs(force) > breakForce || torque > breakTorque) {
        Destroy(this);
        return;
    }
    // Within one step no more than what brings the lighter one all the way.
    const float step = Time::FixedDeltaTime();
    // A force moves a mass by force / mass * step² in one step. For 2 kg, 0.1 m and 0.02 s that
    // allows 500 N; more would throw it past its place.
    const float most = std::min(body->mass, _other->mass) * std::abs(stretch) / (step * step);
    const Vector3 pull = direction * std::clamp(force, -most, most);
    body->AddForceAtPosition(pull, here);
    _other->AddForceAtPosition(-pull, there);
}

} // namespace Engine
