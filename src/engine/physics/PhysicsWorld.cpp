/*
 * Keeps one world's scene and simulation in agreement and runs the physics step. Changes in the
 * scene gather in two lists, moved bodies and changed colliders, which ReadTransforms empties
 * before a step and before the space is handed out. After the step WriteTransforms brings the
 * bodies' poses back, and Report turns the space's meetings into calls on components. The writes
 * set off the same notices as moves by the game, so _writing and the flags of SeenMovement tell
 * the two apart.
 */
#include "engine/physics/PhysicsWorld.h"

#include "engine/physics/Collider.h"
#include "engine/physics/Collision.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Guard.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

#include <utility>

namespace Engine {

namespace {

const WorldLocal<PhysicsWorld> physicsWorld;

// The body's object hears of a collision, or the collider's own when it has no body.
SceneObject& ListenerOf(const Collider& collider) {
    const Rigidbody* rigidbody = collider.GetRigidbody();
    return rigidbody ? rigidbody->GetSceneObject() : collider.GetSceneObject();
}

} // namespace

PhysicsWorld& PhysicsWorld::Current() {
    return *physicsWorld;
}

PhysicsWorld::PhysicsWorld() {
    World::Current().AddCall(Phase::Physics, {this, &PhysicsWorld::Step});
}

PhysicsSpace& PhysicsWorld::Space() {
    // Pending moves go in first, so a question asked right after a transform was set is answered
    // with its new place.
    ReadTransforms();
    return _space;
}

// Without a look at the scene, which would make a difference between a match that is seen and one that isn't.
void PhysicsWorld::ShowExtras() {
    if (_space.AreExtrasShown())
        return;
    _space.ShowExtras();
    WriteTransforms(_space.Extras());
}

ColliderId PhysicsWorld::Create(Collider& collider) {
    const ColliderId id = _space.CreateCollider();
    // Ids are indices into this table, so it grows to fit the highest one: id 7 with five entries
    // makes it eight long, and the gap is filled with null.
    if (id >= _colliders.size())
        _colliders.resize(id + 1);
    _colliders[id] = &collider;
    return id;
}

void PhysicsWorld::Destroy(Collider& collider) {
    // The collider must have an id here. It loses it at once, so a later IgnoreEachOther with it
    // does nothing.
    const ColliderId id = *std::exchange(collider._id, std::nullopt);
    _space.DestroyCollider(id);
    // Nulled and not erased, since the colliders behind it are found by their index.
    _colliders[id] = nullptr;
}

void PhysicsWorld::Withdraw(Collider& collider) {
    _space.Withdraw(*collider._id);
    // The flag spares the search when the collider isn't waiting. Left in the list, it would be
    // placed again by the next ReadTransforms.
    if (std::exchange(collider._isListed, false))
        std::erase(_changedColliders, &collider);
}

void PhysicsWorld::Refresh(Collider& collider) {
    collider._isListed = true;
    _changedColliders.push_back(&collider);
}

void PhysicsWorld::IgnoreEachOther(const Collider& a, const Collider& b) {
    if (a._id && b._id)
        _space.IgnoreEachOther(*a._id, *b._id);
}

void PhysicsWorld::Add(Rigidbody& rigidbody) {
    _space.Add(rigidbody);
    // Listed without having moved, so that the body takes its first pose from the transform before
    // the next step.
    Refresh(rigidbody);
    rigidbody.RefreshCollidersBelow();
}

void PhysicsWorld::Remove(Rigidbody& rigidbody) {
    _space.Remove(rigidbody);
    // No pointer to a body that is gone may wait for the next ReadTransforms.
    if (std::exchange(rigidbody._isListed, false))
        std::erase(_movedBodies, &rigidbody);
    rigidbody.RefreshCollidersBelow();
}

void PhysicsWorld::Refresh(Rigidbody& rigidbody) {
    // Neither the write of the body's own pose nor a place that is only shown is a move by the
    // game. Listed, it would be fed back to the simulation as one.
    if (_writing == &rigidbody || _seen._isPlacing)
        return;
    // The simulation has its own place for a body below another one that moved; a kinematic one rides along.
    if (_writing && !rigidbody.isKinematic) {
        // A write to a transform above has carried this one along. WriteTransforms puts it back to
        // its simulated pose at the end, and the flag keeps it from being listed twice.
        if (!std::exchange(rigidbody._isDragged, true))
            _draggedBodies.push_back(&rigidbody);
        return;
    }
    rigidbody._isListed = true;
    _movedBodies.push_back(&rigidbody);
}

void PhysicsWorld::ReadTransforms() {
    // While shown places are up, the transforms don't hold the simulated ones, and bodies would
    // follow the picture. The lists stay as they are until a later call.
    if (_seen._isShown)
        return; // they are back before anything moves
    for (Rigidbody* rigidbody : _movedBodies) {
        rigidbody->_isListed = false;
        const Transform& transform = rigidbody->GetTransform();
        rigidbody->Follow({transform.Position(), transform.Rotation()});
    }
    _movedBodies.clear();
    for (Collider* collider : _changedColliders) {
        collider->_isListed = false;
        // Looked up anew each time, because a body above may have been enabled or disabled since.
        collider->_rigidbody = collider->FindRigidbody();
        const ColliderState state = collider->MakeState(collider->_rigidbody.Get());
        // The order matters: the state is asked only of a collider that is placed. One whose state
        // is the same is left alone.
        if (!_space.IsPlaced(*collider->_id) || _space.StateOf(*collider->_id) != state)
            _space.Place(*collider->_id, state);
    }
    _changedColliders.clear();
}

void PhysicsWorld::WriteTransforms(std::span<Body* const> bodies) {
    PhysicsSpace::TakeMoved(bodies, [this](Body& body) { WriteTransform(static_cast<Rigidbody&>(body)); });
    // Each write may drag further bodies and lengthen the list, so it is walked by index with its
    // size read anew. A child written before its parent is dragged by the parent's write and
    // written again here; one written after it has lost its flag and is skipped.
    for (std::size_t i = 0; i < _draggedBodies.size(); ++i)
        if (_draggedBodies[i]->_isDragged)
            WriteTransform(*_draggedBodies[i]);
    _draggedBodies.clear();
    _writing = nullptr;
}

void PhysicsWorld::WriteTransform(Rigidbody& rigidbody) {
    // Set before the transform changes, because the notice arrives at Refresh from within that
    // change.
    _writing = &rigidbody;
    // Has to come before the new pose is set, as it keeps the old place. A dragged body may have
    // been remembered already in this step, which the second argument says.
    _seen.Remember(rigidbody.GetTransform(), std::exchange(rigidbody._isDragged, false));
    rigidbody.GetTransform().SetPositionAndRotation(rigidbody.Position(), rigidbody.Rotation());
}

void PhysicsWorld::Step() {
    // Done even without simulation, so that the moves of an earlier step don't go on being shown.
    _seen.BeginStep();
    if (!autoSimulation)
        return;
    ReadTransforms();
    _space.Step(Time::FixedDeltaTime());
    WriteTransforms(_space.Bodies());
    WriteTransforms(_space.Extras());
    // After both writes, to catch the final places, and before Report, so that what components
    // move in their hooks isn't taken for movement of the step.
    _seen.EndStep();
    Report();
}

void PhysicsWorld::Report() {
    for (const ColliderMeeting& meeting : _space.Meetings()) {
        Collider& first = *_colliders[meeting.first];
        Collider& second = *_colliders[meeting.second];
        if (meeting.isTrigger) {
            ReportTrigger(first, second, meeting.phase);
            ReportTrigger(second, first, meeting.phase);
            continue;
        }
        const std::span<const ContactPoint> contacts = _space.ContactsOf(meeting);
        if (contacts.empty() && meeting.phase == ColliderMeeting::Phase::Stay)
            continue; // nobody hears of two that rest
        // The bits for enter, stay and exit lie side by side in the order of the table in
        // ReportCollision: phase 1 gives CallCollision << 1 and OnCollisionStay.
        const int call = Component::CallCollision << static_cast<int>(meeting.phase);
        if (Hears(ListenerOf(first), call))
            ReportCollision(first, second, meeting.phase, contacts);
        if (!Hears(ListenerOf(second), call))
            continue;
        // The normals are given as the first collider has them, so the second gets a copy with
        // each turned round. The copy lasts only until the next meeting refills it.
        _mirrored.assign(contacts.begin(), contacts.end());
        for (ContactPoint& contact : _mirrored)
            contact.normal = -contact.normal;
        ReportCollision(second, first, meeting.phase, _mirrored);
    }
}

bool PhysicsWorld::Hears(const SceneObject& object, int call) {
    // A set bit means that nobody on the object uses the call. A clear one may only mean that it
    // hasn't been found out yet.
    return (object._unused & call) == 0;
}

template <class Hook>
void PhysicsWorld::TellComponents(SceneObject& object, int call, Hook hook) {
    const auto& components = object.Components();
    int unused = call;
    // By index and with the size read each time, since a hook may add components.
    for (std::size_t i = 0; i < components.size(); ++i) {
        // A hook may have switched the object off. The rest isn't told then, and the object isn't
        // marked, as not all its components were looked at.
        if (!object.IsActiveInHierarchy())
            return;
        Component& component = *components[i];
        if ((component._unused & call) == 0)
            Guard(component, [&] { hook(component); });
        // Read after the hook, so that what the call itself brought to light counts. One component
        // that uses the call clears the bit for the whole object.
        unused &= component._unused;
    }
    object._unused |= static_cast<std::uint16_t>(unused);
}

// A trigger's object hears of it, and so does that of the body to which it belongs; the same on the other side.
void PhysicsWorld::ReportTrigger(Collider& collider, Collider& other, ColliderMeeting::Phase phase) {
    static constexpr void (Component::* calls[])(Collider&) = {&Component::OnTriggerEnter, &Component::OnTriggerStay,
                                                               &Component::OnTriggerExit};
    const auto hook = [&](Component& component) {
        (component.*calls[static_cast<int>(phase)])(other);
    };
    const int call = Component::CallTrigger << static_cast<int>(phase);
    SceneObject& object = collider.GetSceneObject();
    if (Hears(object, call))
        TellComponents(object, call, hook);
    SceneObject& listener = ListenerOf(collider);
    // Without the comparison, a collider on its body's own object would have its components told
    // twice.
    if (&listener != &object && Hears(listener, call))
        TellComponents(listener, call, hook);
}

namespace {

Vector3 VelocityBefore(const Rigidbody* body, const Vector3& impulse) {
    if (!body)
        return {};
    // An impulse doesn't change a held body's velocity, so there is nothing to take back.
    const bool isHeld = body->isKinematic || body->frozen == Body::FreezeAll;
    // With mass 2, a velocity of 3 after an impulse of 4 was 3 - 4 / 2 = 1 before.
    return isHeld ? body->velocity : body->velocity - impulse / body->mass;
}

} // namespace

void PhysicsWorld::ReportCollision(Collider& own, Collider& other, ColliderMeeting::Phase phase,
                                   std::span<const ContactPoint> contacts) {
    static constexpr void (Component::* calls[])(const Collision&) = {
        &Component::OnCollisionEnter, &Component::OnCollisionStay, &Component::OnCollisionExit};
    Vector3 impulse;
    for (const ContactPoint& contact : contacts)
        impulse += contact.normal * contact.impulse;
    const Rigidbody* rigidbody = own.GetRigidbody();
    // The step has already changed the velocities, so each side's share of the impulse is taken
    // back, with opposite signs. A body of mass 1 stopped on bodiless ground by an upward impulse
    // of 5 fell at -5, which gives 0 - (-5) = 5 upwards.
    const Vector3 relativeVelocity =
        VelocityBefore(other.GetRigidbody(), -impulse) - VelocityBefore(rigidbody, impulse);
    const Collision collision = {own, other, other.GetRigidbody(), impulse, contacts, relativeVelocity};
    TellComponents(ListenerOf(own), Component::CallCollision << static_cast<int>(phase),
                   [&](Component& component) { (component.*calls[static_cast<int>(phase)])(collision); });
}

} // namespace Engine
