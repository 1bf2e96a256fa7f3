#pragma once

#include "engine/physics/Pose.h"

#include <limits>
#include <memory>

class btGeneric6DofConstraint;

namespace Engine {

class Body;

// Holds a point of one body on a point of another and limits how the first one turns against the second. The two don't
// collide with each other.
struct BodyJoint {
    BodyJoint();
    ~BodyJoint();
    BodyJoint(const BodyJoint&) = delete;

    Body* body = nullptr;
    Body* other = nullptr;
    Pose frame;      // the point and the axes of the turn, within the body
    Pose otherFrame; // the same within the other one
    // Degrees about the x, y and z axis. The y axis takes no more than 90 either way.
    Vector3 minAngles;
    Vector3 maxAngles;
    // Turns the body about the x axis at this speed as far as its torque goes; without torque it turns freely.
    float motorSpeed = 0; // radians per second
    float motorTorque = 0;
    // More than this tears the bodies apart, in newtons or newton metres. The joint then holds nothing any more.
    float breakForce = std::numeric_limits<float>::infinity();
    bool isBroken = false;

private:
    friend class ContactSolver;

    std::unique_ptr<btGeneric6DofConstraint> _constraint;
};

} // namespace Engine
