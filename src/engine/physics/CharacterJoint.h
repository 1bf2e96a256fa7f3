#pragma once

#include "engine/object/Ref.h"
#include "engine/physics/BodyJoint.h"
#include "engine/scene/Component.h"

namespace Engine {

class Rigidbody;

// Joins the body on its object to the next one above it, as an arm is joined to its shoulder. How far it may turn is
// counted from how the two stood when they were made.
class CharacterJoint : public Component {
    REFLECTED(CharacterJoint)

public:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    Vector3 anchor; // the point that both share, within this object
    Vector3 minAngles{-30, -30, -30};
    Vector3 maxAngles{30, 30, 30};

    Ref<Rigidbody> _body;
    Ref<Rigidbody> _connectedBody;
    Pose _bindPose; // of this body, seen from the other one, before any scale
    BodyJoint _joint;
};

} // namespace Engine
