/*
 * Turns an attack on the host into a delayed push. MakeAttack starts a routine that waits, shows
 * the wave and keeps it before the owner, then hands over to ProcessAttack, which takes the
 * colliders Select finds and gives their bodies a velocity from VelocityFor. The selector's box
 * serves three ends: it bounds the search, places the effect at its near edge and scales the force
 * curve, so a change of its size alters all three. The effect is made once in OnSpawn and is only
 * switched on by attacks.
 */
#include "weapons/special/GravitronWeapon.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/geometry/Box.h"
#include "characters/geometry/Math3D.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "core/util/RandomUtils.h"
#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/damage/RigidbodyMaterial.h"

#include <algorithm>

namespace Game {

using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(GravitronTargetsSelector, Engine::Component, FIELD(_box), FIELD(_targetsSelectorLayerMask),
        FIELD(_maxAffectedEntitiesAmount))
REFLECT(GravitronEffect, Utils::FastBehaviour)
REFLECT(GravitronWeapon, AbstractWeapon, FIELD(_visualEffectTemplate, Engine::MayBeMissing), FIELD(_targetsSelector),
        FIELD(_visualActivationDelay), FIELD(_forceActivationDelay), FIELD(_force), FIELD(_forceDirectionModifier),
        FIELD(_forceDistanceCurve), FIELD(_applyRandomTorque), FIELD(_randomTorque), FIELD(_affectGas),
        FIELD(_knockDuration))

namespace {

// Leaves out pitch and roll, so the box and the effect stay upright when the owner leans.
Quaternion YawOf(const Engine::Transform& owner) {
    return Quaternion::Euler(0, owner.Rotation().Yaw(), 0);
}

} // namespace

Vector3 GravitronTargetsSelector::Size() const {
    return _box->Size();
}

std::vector<Engine::Collider*> GravitronTargetsSelector::Select(const Character* initiator) const {
    if (!initiator)
        return {};
    const Engine::Transform& body = initiator->GetTransform();
    // The list is made at full size as a buffer for the query, then cut to the number of hits. A
    // negative limit counts as 0 and finds nothing.
    std::vector<Engine::Collider*> found(static_cast<std::size_t>(std::max(0, _maxAffectedEntitiesAmount)));
    found.resize(
        Engine::Physics::OverlapBox(body.Position() + body.Forward() * Distance(), Size() * 0.5f, YawOf(body), found,
                                    {.layers = static_cast<std::uint32_t>(_targetsSelectorLayerMask), .extras = true}));
    return found;
}

void GravitronEffect::RegisterObject(int networkId) {
    GetComponent<Vexnet::NetworkIdentity>()->objectId = networkId;
    NetworkEnviroment::World().RegisterObject(GetSceneObject());
}

void GravitronWeapon::OnSpawn(const Order&, const Game::WeaponData&) {
    Engine::Physics::ShowExtras(); // it throws the dead, too
    if (!_visualEffectTemplate)
        return;
    // The weapon takes the first reserved id and the effect the next one: with 40 for the weapon,
    // the effect gets 41. Without a second id the weapon still throws, but shows no wave.
    if (NetworkIdentity()->reservedIdsCount < 2) {
        Engine::Log::Error("GravitronWeapon doesn't have reserved IDs for spawning visual effect");
        return;
    }
    _visualEffectInstance = &Engine::Instantiate(*_visualEffectTemplate);
    _visualEffectInstance->RegisterObject(NetworkIdentity()->objectId + 1);
    _visualEffectInstance->SetObjectActive(false);
}

void GravitronWeapon::MakeAttack(Character* owner, GameTime) {
    if (!NetworkEnviroment::IsHost())
        return;
    SetObjectActive(true);
    StartRoutine(AttackRoutine(owner));
}

Engine::Routine GravitronWeapon::AttackRoutine(Character* owner) {
    // The owner may disappear during the waits, so a Ref is kept instead of the bare pointer. Once
    // it is empty the loop ends and nothing is thrown.
    const Engine::Ref<Character> user(owner);
    co_await Engine::Seconds(_visualActivationDelay);
    if (_visualEffectInstance)
        _visualEffectInstance->SetObjectActive(true);
    // The force comes after both delays, one after the other: 0.2 s for the visual and 0.5 s for
    // the force make 0.7 s. The second is counted down frame by frame, so that the wave follows
    // the owner as he moves and turns.
    for (float left = _forceActivationDelay; user && left > 0; left -= Engine::Time::DeltaTime()) {
        if (_visualEffectInstance) {
            const Engine::Transform& body = user->GetTransform();
            // The near side of the box: with its middle at 5 and a depth of 8, the wave starts 1
            // before the owner.
            const float near = _targetsSelector->Distance() - _targetsSelector->Size().z / 2;
            _visualEffectInstance->GetTransform().SetPositionAndRotation(body.Position() + body.Forward() * near,
                                                                         YawOf(body));
        }
        co_await Engine::NextFrame();
    }
    if (user)
        ProcessAttack(*user);
}

// From both sides to the line of fire, harder or weaker by the distance from it.
Vector3 GravitronWeapon::VelocityFor(const Vector3& target, const Engine::Transform& owner) const {
    const Vector3 forward = owner.Forward(), up = owner.Up();
    const Vector3 from = owner.Position() - target;
    // The sign tells on which side of the line of fire the target is. With the owner at the origin
    // facing +z and a target at x = 2, the side is 1 and the way across is -x; at x = -2 both turn
    // round, so either target is driven towards the line.
    const float side = Vector3::SignedAngle(-forward, {from.x, 0, from.z}, Vector3::Up()) < 0 ? -1.0f : 1.0f;
    const Vector3 across = Vector3::Cross(forward, up).Normalized() * side;
    // Both angles change sign with the side, so the tilt is mirrored and the two sides get the
    // same lift and the same push forward.
    const Vector3 direction = Quaternion::AngleAxis(_forceDirectionModifier.x * side, forward) *
                              (Quaternion::AngleAxis(_forceDirectionModifier.y * side, up) * across);
    const Vector3 place = {target.x, 0, target.z};
    Vector3 meeting;
    // Heights are left out, so the distance is measured on the ground. If the two lines give no
    // meeting point, the full force is used without the curve.
    if (!Utils::Math3D::LineLineIntersection(meeting, place, across, {owner.Position().x, 0, owner.Position().z},
                                             forward))
        return direction * _force;
    const float half = _targetsSelector->Size().x / 2;
    // In a box 6 wide, a target 1.5 from the line reads the curve at 0.5. Farther out than 3 it
    // reads it at 1, which can happen as a collider may reach into the box with its middle
    // outside.
    return direction *
           (_force * _forceDistanceCurve.Evaluate(std::min(Vector3::Distance(meeting, place), half) / half));
}

// Who falls flies on as a body.
void GravitronWeapon::Throw(const Character& owner, Engine::Rigidbody& body, const Vector3& velocity,
                            const Vector3& spin) const {
    const auto* character = body.GetComponent<Character>();
    // Only the other team is knocked down; the owner's own team is pushed on its feet.
    if (character && _knockDuration > 0 && character->Team() != owner.Team()) {
        character->fallLogic->Fall({}, _knockDuration);
        CharacterRagdoll* ragdoll = character->visual ? character->visual->Ragdoll() : nullptr;
        if (ragdoll && ragdoll->IsActiveAndEnabled()) {
            ragdoll->SetBonesVelocity(velocity, spin);
            return;
        }
    }
    // Also for an enemy whose ragdoll isn't active after the fall. The velocity is set, not added,
    // so a body that was found by several of its colliders isn't thrown harder.
    body.velocity = velocity;
    body.angularVelocity = spin;
}

void GravitronWeapon::ProcessAttack(Character& owner) const {
    const auto draw = [](float range) {
        return Utils::RandomUtils::Next(-range / 2, range / 2);
    };
    // Drawn once for the attack, so all bodies get the same spin. A range of 10 gives -5 to 5 on
    // that axis.
    const Vector3 spin =
        _applyRandomTorque ? Vector3(draw(_randomTorque.x), draw(_randomTorque.y), draw(_randomTorque.z)) : Vector3();
    for (const Engine::Collider* collider : _targetsSelector->Select(&owner)) {
        // Comes before the test for a body, so that a collider without one is still reached.
        if (ColliderMaterial* material = ColliderExtensions::GetMaterial(collider); _affectGas && material)
            material->DealZeroForce();
        Engine::Rigidbody* body = collider->GetRigidbody();
        if (!body || (body->isKinematic && !body->GetComponent<Character>())) // a train goes its own way
            continue;
        // Set before the throw, so that the owner is already named as the dealer when the body
        // hits something.
        if (RigidbodyMaterial* material = RigidbodyExtensions::GetMaterial(body))
            material->SetImpactDealer(ImpactDealer{&owner, Game::DamageType::Physics});
        Throw(owner, *body, VelocityFor(collider->WorldPosition(), owner.GetTransform()), spin);
    }
}

} // namespace Game
