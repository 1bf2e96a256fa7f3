/*
 * Holds a body in the air by forces and describes it to other devices. A grip is used in order:
 * Take remembers the holder, both rotations and a ragdoll if there is one, KeepDistance fixes how
 * far away the body hangs, and then Pull drives it in each physics step towards a point the caller
 * gets from HoldingPoint. Release undoes the counts and the subscription made by Take, so the two
 * must be called in pairs. GravityTarget is apart from that: it carries the object's identity and
 * its centre over the wire.
 */
#include "weapons/special/GravityGrip.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/Wire.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/vehicles/Vehicle.h"
#include "characters/vehicles/VehicleController.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/weapon/AimLogic.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/WallCheck.h"
#include "weapons/damage/RigidbodyMaterial.h"
#include "weapons/missiles/AbstractMissile.h"

#include <algorithm>

namespace Game {

using Engine::Quaternion;
using Engine::Vector3;

bool GravityTarget::IsSameTarget(const GravityTarget& other) const {
    // A squared length: centres less than about 0.00001 apart count as the same, which absorbs
    // rounding.
    constexpr float sameSqr = 9.9999994e-11f;
    return identity == other.identity && (centerOfMass - other.centerOfMass).SqrMagnitude() < sameSqr;
}

void GravityTarget::TargetFields(Vexnet::Wire& wire) {
    // The same code writes and reads, so the order of fields can't differ. An id of 0 stands for
    // no target, and no centre follows it.
    int id = identity ? identity->objectId : 0;
    wire.ObjectId(id);
    if (wire.IsReading()) {
        identity = id >= 1 ? Vexnet::NetworkEnviroment::World().GetObject(id) : nullptr;
        centerOfMass = {};
    }
    if (id == 0)
        return;
    // The three numbers are read even if the object isn't known here, or the fields after them
    // would be read from the wrong place. In that case they are dropped and the centre stays zero.
    Vector3 center = centerOfMass;
    for (float* axis : {&center.x, &center.y, &center.z})
        wire.Float(*axis, BITS_FRACTION, -MAX_OBJECT_SIZE, MAX_OBJECT_SIZE);
    if (identity)
        centerOfMass = center;
}

Vector3 GravityTarget::Center() const {
    return identity ? identity->GetTransform().TransformPoint(centerOfMass) : Vector3();
}

void GravityTarget::ShowHeldBy(Character& holder) const {
    if (auto* missile = identity ? identity->GetComponent<AbstractMissile>() : nullptr)
        missile->BeCaught(holder);
}

Vector3 GravityGrip::ClosestPoint(const Engine::Rigidbody& body, const Vector3& point) {
    const auto* collider = body.GetSceneObject().GetComponentInChildren<Engine::Collider>();
    // Only the first collider found counts, even if the body has more. Without one, the body's
    // position has to do.
    return collider ? collider->ClosestPoint(point) : body.Position();
}

const Engine::Rigidbody& GravityGrip::WholeOf(const Engine::Rigidbody& body) {
    const Vehicle* vehicle = body.GetSceneObject().GetComponentInParent<Vehicle>();
    // The joint decides: a part without a HingeJoint, or without a vehicle above it, is taken by
    // itself.
    return vehicle && body.GetComponent<Engine::HingeJoint>() ? vehicle->Controller().Rigidbody() : body;
}

bool GravityGrip::IsLoose(const Engine::Rigidbody* body) {
    return body && body->IsActiveInHierarchy() && !body->isKinematic;
}

void GravityGrip::Take(const Engine::Rigidbody& body, Character& holder, Engine::Function<void()> onLost) {
    _holder = &holder;
    // Together with the body's rotation this keeps how the two stood to each other at the start;
    // Pull works out the wanted rotation from them.
    _holderRotationInversed = holder.GetTransform().Rotation().Inverse();
    _bodyRotation = body.Rotation();
    if (RigidbodyMaterial* material = RigidbodyExtensions::GetMaterial(&body)) {
        material->Hold({&holder, DamageType::Physics});
        // A count rather than a flag, so that the end of one grip doesn't cancel another on the
        // same thing. The ragdoll's gravity affectors are counted likewise.
        ++material->gripsCount;
        material->SetDetectionMode(Engine::CollisionDetectionMode::Continuous, 0);
    }
    if (auto* missile = body.GetComponent<AbstractMissile>())
        missile->BeCaught(holder);
    _onLost = std::move(onLost);
    _hiddenTime = 0;
    _ragdoll = body.GetSceneObject().GetComponentInParent<CharacterRagdoll>();
    if (!_ragdoll)
        return;
    _ragdoll->SetGravityAffectorsCount(_ragdoll->GravityAffectorsCount() + 1);
    _ragdoll->OnTeleport.Add(this, &GravityGrip::OnTeleport);
}

void GravityGrip::Release(const Engine::Rigidbody* body) {
    constexpr float flight = 2; // seconds
    // Needs no body, so a ragdoll is given back its count and loses its handler even when the body
    // is gone.
    if (_ragdoll) {
        _ragdoll->SetGravityAffectorsCount(_ragdoll->GravityAffectorsCount() - 1);
        _ragdoll->OnTeleport.Remove(this, &GravityGrip::OnTeleport);
        _ragdoll = nullptr;
    }
    if (RigidbodyMaterial* material = body ? RigidbodyExtensions::GetMaterial(body) : nullptr) {
        material->LetGo(_holder.Get());
        --material->gripsCount;
        // Continuous detection stays on for the flight, since a fast body could otherwise pass
        // through thin walls. An inactive one is reset with no delay.
        material->ResetDetectionMode(material->IsActiveInHierarchy() ? flight : 0);
    }
}

void GravityGrip::KeepDistance(const Engine::Rigidbody& body, const Vector3& center, const Character& holder,
                               float minDistance, float maxDistance) {
    const Vector3& place = holder.WorldPosition();
    const Vector3 near = ClosestPoint(body, place);
    // The limits apply to the gap between the holder and the near surface, not to the centre, so
    // big things don't end up inside him. With the centre 1 behind the surface, a gap of 7 and
    // limits of 2 and 5, the distance is 1 + 5 = 6.
    _distance = Vector3::Distance(near, center) + std::clamp(Vector3::Distance(near, place), minDistance, maxDistance);
}

Vector3 GravityGrip::HoldingPoint(const Character& holder, float height) const {
    const Engine::Transform& body = holder.GetTransform();
    const Vector3 ahead = body.Forward() * _distance;
    // The height replaces the vertical part of the forward direction, so it is counted from the
    // holder's own position.
    return body.Position() + Vector3(ahead.x, height, ahead.z);
}

bool GravityGrip::IsLeftBehind(const Vector3& center) {
    constexpr float near = 6, patience = 0.5f; // carried round a corner it is out of sight for a moment, too
    const Vector3 eyes = _holder->aim->GetPointOfViewPosition();
    // A hit on something with a rigid body is no wall, so the held thing doesn't hide itself.
    // Closer than 6 the view isn't tested at all.
    const bool isHidden = Vector3::Distance(eyes, center) >= near &&
                          HasWallBetween(eyes, center, [](const Engine::RaycastHit& hit) { return !hit.rigidbody; });
    // One step in sight starts the count again. With steps of 0.02 s it takes about 25 hidden ones
    // in a row to lose the thing.
    _hiddenTime = isHidden ? _hiddenTime + Engine::Time::FixedDeltaTime() : 0;
    return _hiddenTime > patience;
}

void GravityGrip::Pull(Engine::Rigidbody& body, const Vector3& way, const Character& holder,
                       const Spring& spring) const {
    constexpr float strongest = 100000;
    // Grows with the square of the speed: at speed 4, factor 0.5 and mass 10 it is 4 * 4 * 0.5 *
    // 10 = 80 against the motion. This keeps the spring from swinging on and on.
    const Vector3 drag = body.velocity * (-body.velocity.Magnitude() * spring.slowingFactor * body.mass);
    const Vector3 weight = Engine::Physics::Gravity() * body.mass; // the spring alone would leave a car on the ground
    // The limit holds for the whole sum, the lift against gravity included.
    body.AddForce(Vector3::ClampMagnitude(drag + way * spring.force - weight, strongest));

    // The holder's turn since Take, put on top of the body's first rotation. If he faced 30
    // degrees and the body 100, and he now faces 50, the body is to turn to 120.
    const Quaternion target = holder.GetTransform().Rotation() * _holderRotationInversed * _bodyRotation;
    const float gain = spring.turning.Evaluate(Quaternion::Angle(target, body.Rotation()) / 180);
    Vector3 turn = (target * body.Rotation().Inverse()).EulerAngles();
    // Euler angles may come as 350 for a turn of -10; this makes the body take the short way
    // round.
    for (float* angle : {&turn.x, &turn.y, &turn.z})
        *angle -= *angle > 180 ? 360.0f : 0.0f;
    body.angularVelocity = turn * (gain * Engine::Time::FixedDeltaTime());
}

void GravityGrip::Throw(Engine::Rigidbody& body, const Vector3& velocity) {
    const auto throwPart = [&](Engine::Rigidbody& part) {
        part.frozen = Engine::Body::FreezeNone;
        part.velocity = velocity;
        part.angularVelocity = {};
    };
    throwPart(body);
    // Parts joined to this very body get the same velocity, or they would hold it back through
    // their joints. A part hinged to some other body is left alone.
    for (const auto* joint : body.GetSceneObject().GetComponentsInChildren<Engine::HingeJoint>())
        if (joint->ConnectedBody() == &body)
            throwPart(*joint->GetComponent<Engine::Rigidbody>());
}

} // namespace Game
