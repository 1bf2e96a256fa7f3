/*
 * Holds two missiles with a fuse: one explodes by itself, the other also throws out smaller
 * missiles. Both compare their live time with the fuse in the fixed update and can go off earlier
 * on touching something solid that isn't their owner's. Init prepares a Grenade for a flight by
 * choosing its fuse and forgetting the last landing. ClusterGrenade makes its children once on
 * spawning, passes owner, ability and modificators on to them, and launches them in a ring when it
 * explodes.
 */
#include "weapons/missiles/Grenades.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "engine/base/Random.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/missiles/MissileVisuals.h"

namespace Game {

using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(Grenade, AbstractMissile, FIELD(_activationTime), FIELD(_useRandomActivationTime), FIELD(_minActivationTime),
        FIELD(_maxActivationTime), FIELD(_isExplodeByCollision), FIELD(_waitsForLanding),
        FIELD(_grenadeTrail, Engine::MayBeMissing), FIELD(_friendlyGrenadeTrail, Engine::MayBeMissing),
        FIELD(_visualPS, Engine::MayBeMissing))
REFLECT(ClusterGrenade, AbstractMissile, FIELD(_activationTime), FIELD(_isExplodeByCollision),
        FIELD(_childMissileTemplate), FIELD(_childForce), FIELD(_childForceDirection), FIELD(_childOffset))

void Grenade::Awake() {
    AbstractMissile::Awake();
    // Touches are listened to only where the missile isn't a mere client copy, and only if the
    // settings call for them.
    if (!IsClientBehaviour() && _isExplodeByCollision)
        AddEvent(EventType::OnTriggerEnter);
    if (!IsClientBehaviour() && _waitsForLanding)
        AddEvent(EventType::OnCollisionEnter);
}

void Grenade::OnSpawn(Character* owner) {
    AbstractMissile::OnSpawn(owner);
    if (_friendlyGrenadeTrail && !NetworkEnviroment::IsServer())
        OnceBattleRuns(this, &Grenade::ShowSide);
}

// Whoever picks up grenades makes them his side's.
void Grenade::ApplyOwner(Character* owner) {
    // Compared before the base class applies the new owner, as afterwards there might be no
    // difference left to see.
    const bool isOthers = _owner.Get() != owner;
    AbstractMissile::ApplyOwner(owner);
    if (isOthers && _friendlyGrenadeTrail && !NetworkEnviroment::IsServer())
        OnceBattleRuns(this, &Grenade::ShowSide);
}

// Uses the friendly trail without a check, so callers must make sure that it is there. The
// ordinary one may be missing.
void Grenade::ShowSide() {
    const bool isFriendly = IsFriendlyToViewer(Owner());
    if (_grenadeTrail)
        _grenadeTrail->SetActive(!isFriendly);
    _friendlyGrenadeTrail->SetActive(isFriendly);
}

void Grenade::Init() {
    AbstractMissile::Init();
    // Everybody in the match draws the same fuse.
    Engine::Random random(static_cast<std::uint64_t>(NetworkIdentity()->objectId));
    // The seed is the object's id, so all devices get the same fuse without sending it, and the
    // same grenade draws the same one again at its next Init.
    _currentActivationTime =
        _useRandomActivationTime ? random.Range(_minActivationTime, _maxActivationTime) : _activationTime;
    _hasLanded = false;
    if (_visualPS && !NetworkEnviroment::IsServer()) {
        // The particles live exactly as long as the fuse burns, so their course shows the time
        // that is left.
        _visualPS->startLifetime = _currentActivationTime;
        _visualPS->Clear();
        _visualPS->Emit({}, _visualPS->burstCount);
    }
}

void Grenade::OnFixedUpdateEvent() {
    AbstractMissile::OnFixedUpdateEvent();
    constexpr float patience = 2; // times the fuse, for what never lands
    // With a fuse of 3 seconds, a grenade that waits for landing and lands after 1 explodes at 3.
    // If it lands after 4 it explodes in the next step, and if it never lands, at 6. Where
    // collisions aren't listened to, _hasLanded stays false and the longer limit holds.
    if (_liveTime >= _currentActivationTime * (_waitsForLanding && !_hasLanded ? patience : 1))
        Explode({}, Quaternion());
}

void Grenade::OnCollisionEnterEvent(const Engine::Collision&) {
    _hasLanded = true;
}

void Grenade::OnTriggerEnterEvent(Engine::Collider& other) {
    if (!IsOfOwner(other) && IsSolidForMissiles(other))
        Explode({}, Quaternion());
}

void ClusterGrenade::Awake() {
    AbstractMissile::Awake();
    if (!IsClientBehaviour() && _isExplodeByCollision)
        AddEvent(EventType::OnTriggerEnter);
}

void ClusterGrenade::OnSpawn(Character* owner) {
    AbstractMissile::OnSpawn(owner);
    const Vexnet::NetworkIdentity& identity = *NetworkIdentity();
    // The children take the ids right after the grenade's own: with id 40 and three reserved they
    // get 41, 42 and 43. So devices agree on them without further messages.
    for (int i = 0; i < identity.reservedIdsCount; ++i) {
        AbstractMissile& child =
            AbstractMissile::Make(*_childMissileTemplate, nullptr, owner, nullptr, identity.objectId + 1 + i);
        child.ApplyOwner(owner);
        _childMissiles.push_back(&child);
    }
}

// The children are missiles of their own, so whatever changes the grenade has to be handed on to
// them as well.
void ClusterGrenade::SetAbilityOwner(const AbstractAbility* abilityOwner) {
    AbstractMissile::SetAbilityOwner(abilityOwner);
    for (const auto& child : _childMissiles)
        child->SetAbilityOwner(abilityOwner);
}

void ClusterGrenade::ApplyWeaponModificators(const WeaponModificators& modificators) {
    AbstractMissile::ApplyWeaponModificators(modificators);
    for (const auto& child : _childMissiles)
        child->ApplyWeaponModificators(modificators);
}

void ClusterGrenade::ApplyOwner(Character* owner) {
    AbstractMissile::ApplyOwner(owner);
    for (const auto& child : _childMissiles)
        if (child)
            child->ApplyOwner(owner);
}

void ClusterGrenade::OnFixedUpdateEvent() {
    AbstractMissile::OnFixedUpdateEvent();
    if (_liveTime >= _activationTime)
        ClusterExplode();
}

void ClusterGrenade::OnTriggerEnterEvent(Engine::Collider& other) {
    if (!IsOfOwner(other) && IsSolidForMissiles(other))
        ClusterExplode();
}

// Offset and force are given in the grenade's own space, so turning the grenade after each child
// spreads them: four children leave 90 degrees apart. The turn is multiplied on the right and thus
// goes round the grenade's own up axis, which tilts the ring with it. A child that is gone causes
// no turn, so the gap is left at the end of the ring.
void ClusterGrenade::ClusterExplode() {
    Engine::Transform& center = GetTransform();
    Explode(center.Position(), Quaternion());
    for (const auto& child : _childMissiles) {
        if (!child)
            continue;
        child->GetTransform().SetPosition(center.TransformPoint(_childOffset));
        child->GetTransform().LookAt(center.Position());
        child->Launch();
        child->Rigidbody()->AddForce(center.TransformDirection(_childForceDirection) * _childForce);
        const float turn = 360 / static_cast<float>(_childMissiles.size());
        center.SetRotation(center.Rotation() * Quaternion::AngleAxis(turn, Vector3::Up()));
    }
}

} // namespace Game
