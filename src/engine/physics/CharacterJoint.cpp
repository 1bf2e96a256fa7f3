/*
 * Ties a body to the nearest one above it in the scene. Awake finds both and records how they
 * stand to each other, OnEnable turns that into the two frames of the joint and adds it to the
 * physics world, and OnDisable takes it out.
 */
#include "engine/physics/CharacterJoint.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

REFLECT(CharacterJoint, Component, FIELD(anchor), FIELD(minAngles), FIELD(maxAngles))

void CharacterJoint::Awake() {
    const Transform& transform = GetTransform();
    _body = GetSceneObject().GetComponent<Rigidbody>();
    if (const Transform* parent = transform.GetParent())
        _connectedBody = parent->GetSceneObject().GetComponentInParent<Rigidbody>();
    if (!_connectedBody)
        return;
    const Transform& other = _connectedBody->GetTransform();
    // Taken once, so enabling the joint again later still counts the angles from this pose.
    _bindPose = {other.InverseTransformPoint(transform.Position()), other.Rotation().Inverse() * transform.Rotation()};
}

void CharacterJoint::OnEnable() {
    if (!_body || !_connectedBody)
        return;
    _joint.body = _body.Get();
    _joint.other = _connectedBody.Get();
    // Frames carry no scale, so it is worked in here: an anchor of (0, 1, 0) at scale 2 becomes
    // (0, 2, 0).
    _joint.frame = {Vector3::Scale(GetTransform().LossyScale(), anchor), {}};
    _joint.otherFrame = {
        Vector3::Scale(_connectedBody->GetTransform().LossyScale(), _bindPose.position + _bindPose.rotation * anchor),
        _bindPose.rotation};
    _joint.minAngles = minAngles;
    _joint.maxAngles = maxAngles;
    PhysicsWorld::Current().Add(_joint);
}

void CharacterJoint::OnDisable() {
    PhysicsWorld::Current().Remove(_joint);
}

} // namespace Engine
