#pragma once

#include "engine/physics/PhysicsSpace.h"
#include "engine/physics/SeenMovement.h"

#include <vector>

namespace Engine {

class Collider;
class Rigidbody;
class SceneObject;

// Joins the scene and the simulation of one world: brings moved transforms to the bodies before anything is asked or
// simulated, the bodies' movements back, and contacts to the components.
class PhysicsWorld {
public:
    static PhysicsWorld& Current();

    PhysicsWorld();

    // Everything as the scene has it now.
    PhysicsSpace& Space();
    void ShowExtras();

    ColliderId Create(Collider& collider);
    void Destroy(Collider& collider);
    void Withdraw(Collider& collider);
    // Looks at it again before the next step or question.
    void Refresh(Collider& collider);
    void IgnoreEachOther(const Collider& a, const Collider& b);

    void Add(Rigidbody& rigidbody);
    void Remove(Rigidbody& rigidbody);
    void Refresh(Rigidbody& rigidbody);
    void Add(BodyJoint& joint) { _space.Add(joint); }
    void Remove(BodyJoint& joint) { _space.Remove(joint); }

    // While the bodies' movements are brought back to their transforms, or shown.
    bool IsWriting() const { return _writing != nullptr || _seen._isPlacing; }

    Collider& Get(ColliderId id) const { return *_colliders[id]; }

    bool autoSimulation = true;

    // Kept for the queries' results.
    std::vector<ColliderHit> hits;
    std::vector<ColliderId> found;

private:
    void Step();
    void ReadTransforms();
    void WriteTransforms(std::span<Body* const> bodies);
    void WriteTransform(Rigidbody& rigidbody);
    void Report();
    // Whether a component may override the hook of such a call, which turns out when they are first told.
    static bool Hears(const SceneObject& object, int call);
    template <class Hook>
    static void TellComponents(SceneObject& object, int call, Hook hook);
    void ReportTrigger(Collider& collider, Collider& other, ColliderMeeting::Phase phase);
    void ReportCollision(Collider& own, Collider& other, ColliderMeeting::Phase phase,
                         std::span<const ContactPoint> contacts);

    PhysicsSpace _space;
    SeenMovement& _seen = SeenMovement::Current();
    std::vector<Collider*> _colliders; // by id
    std::vector<Collider*> _changedColliders;
    std::vector<Rigidbody*> _movedBodies;
    std::vector<Rigidbody*> _draggedBodies;
    std::vector<ContactPoint> _mirrored;
    const Rigidbody* _writing = nullptr; // whose transform is changing right now
};

} // namespace Engine
