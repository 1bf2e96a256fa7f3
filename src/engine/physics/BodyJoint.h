#pragma once

#include "engine/physics/Pose.h"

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

private:
    friend class ContactSolver;

    std::unique_ptr<btGeneric6DofConstraint> _constraint;
};

} // namespace Engine
