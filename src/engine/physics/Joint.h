#pragma once

#include "engine/object/Ref.h"
#include "engine/physics/BodyJoint.h"
#include "engine/scene/Component.h"

namespace Engine {

class Rigidbody;

// Joins the body on its object to another one, as a rule to the next above it. How far it may turn is counted from how
// the two stood when they were made.
class Joint : public Component {
    REFLECTED(Joint)

public:
    Rigidbody* ConnectedBody() const { return _connectedBody.Get(); }

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

protected:
    Vector3 anchor; // the point that both share, within this object
    Rigidbody* connectedBody = nullptr;

    Ref<Rigidbody> _body;
    Ref<Rigidbody> _connectedBody;
    Pose _bindPose; // of this body, seen from the other one, before any scale
    BodyJoint _joint;
    Quaternion _axes; // of the turn, within this object
};

// As an arm is joined to its shoulder.
class CharacterJoint : public Joint {
    REFLECTED(CharacterJoint)

public:
    void OnEnable() override;

private:
    Vector3 minAngles{-30, -30, -30};
    Vector3 maxAngles{30, 30, 30};
};

// As a door is joined to its frame: turns about one axis, between two limits, by itself or by a motor. It ends when it
// breaks. Angles are in degrees.
class HingeJoint : public Joint {
    REFLECTED(HingeJoint)

public:
    // Out of the place in which it was made.
    float Angle() const;
    float MinLimit() const { return minLimit; }
    float MaxLimit() const { return maxLimit; }
    void SetLimits(float min, float max);
    float MotorSpeed() const { return motorSpeed; }
    // At 0 it holds the place.
    void Drive(float degreesPerSecond);
    void DriveTo(float angle);
    void Release();
    void Wake();

    void Awake() override;
    void OnEnable() override;
    void FixedUpdate() override;

private:
    Vector3 axis{0, 1, 0};
    float minLimit = -180;
    float maxLimit = 180;
    float motorSpeed = 90; // at most
    float motorTorque = 100;
    float breakForce = 0; // 0: it never breaks
};

// Pulls two points together that are farther apart than it is long, and pushes them apart when they are nearer than it
// lets them. It ends when the pull is stronger than it bears.
class SpringJoint : public Component {
    REFLECTED(SpringJoint)

public:
    void Connect(Rigidbody& other, const Vector3& anchorThere) {
        _other = &other;
        _otherAnchor = anchorThere;
    }
    void FixedUpdate() override;

    Vector3 anchor;
    float spring = 1000; // newtons per metre
    float damper = 0.2f; // newton seconds per metre
    float minDistance = 0;
    float maxDistance = 0;
    float breakForce = 10000;
    float breakTorque = 10000; // newton metres, by which it may turn its body

private:
    Ref<Rigidbody> _other;
    Vector3 _otherAnchor;
};

} // namespace Engine
