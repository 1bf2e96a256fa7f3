/*
 * Moves self-driven missiles and explodes them on contact. Both kinds call CheckWay in every
 * physics step; it sweeps the box over the way just flown, and a hit sets the missile off at the
 * point where that way began. Trigger messages pass through the same test for solid things and
 * mates. A homing missile needs its target before it is enabled, flies freely until its delay is
 * over and then has its velocity set by Steer. Its effect and trail colour travel through sync
 * variables, which the update reads to show them.
 */
#include "weapons/missiles/Rockets.h"

#include "abilities/buffs/BuffsLogic.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(ImpactMissile, AbstractMissile, FIELD(_boxCollider), FIELD(_castMask))
REFLECT(Rocket, ImpactMissile, FIELD(_forceMult), FIELD(_direction))
REFLECT(HomingMissile, ImpactMissile, FIELD(_homingLogicActivationDelay), FIELD(_accelerationXZ), FIELD(_accelerationY),
        FIELD(_maxSpeed), FIELD(_accelerationMaxDegradationMult), FIELD(_accelerationDegradationTime),
        FIELD(_heightAddScale), FIELD(_heightAddCurve), FIELD(_heightAddMaxDistance), FIELD(_rotationSpeed),
        FIELD(_effectEnabledVar), FIELD(_effect, Engine::MayBeMissing), FIELD(_trail, Engine::MayBeMissing),
        FIELD(_defaultTrailColor), FIELD(_buffedTrailColor), FIELD(_trailColorVar), FIELD(_deadTargetActivationRadius))

void ImpactMissile::Awake() {
    AbstractMissile::Awake();
    // On a client's copy a touched trigger therefore sets off nothing.
    if (!IsClientBehaviour())
        AddEvent(EventType::OnTriggerEnter);
}

void ImpactMissile::Init() {
    AbstractMissile::Init();
    // Otherwise the first sweep of a new flight would start where the last one ended.
    _prevPosition.reset();
}

// They let it pass, as they do bullets.
bool ImpactMissile::IsOfMate(const Engine::Collider& collider) const {
    // Searches the parents, since the collider may sit on a limb. The owner is on his own team, so
    // his missile passes him too; without an owner nobody counts as a mate.
    const auto* character = collider.GetSceneObject().GetComponentInParent<Character>();
    return character && _owner && character->Team() == _owner->Team();
}

void ImpactMissile::TryToExplode(const Engine::Collider& collider) {
    if (IsActiveInHierarchy() && IsSolidForMissiles(collider) && !IsOfMate(collider))
        ExplodeAtPrevPosition();
}

void ImpactMissile::ExplodeAtPrevPosition() {
    // Empty until CheckWay has run once since Init; Explode then gets no position.
    Explode(_prevPosition);
}

// Looks along the way of the last step for what it met, which the physics tells one step later: by then it would be
// deep in the wall.
void ImpactMissile::CheckWay() {
    if (!IsActiveInHierarchy())
        return;
    // The first step has no way to check yet and only records its position.
    if (_prevPosition && _boxCollider) {
        // At 100 metres per second and a step of 0.02 seconds this is 2 metres, enough to jump
        // over a thin wall.
        const Vector3 way = WorldPosition() - *_prevPosition;
        // The box is cast from its own centre, which need not be the missile's origin; taking the
        // way off puts it back to where the step began.
        const Vector3 center = _boxCollider->GetTransform().TransformPoint(_boxCollider->Center());
        const auto hit = Engine::Physics::BoxCast(
            center - way, _boxCollider->Size() * 0.5f, GetTransform().Rotation(), way, way.Magnitude(),
            {static_cast<std::uint32_t>(_castMask), Engine::TriggerQuery::Ignore});
        if (hit)
            TryToExplode(*hit->collider);
    }
    // Only after the sweep: an explosion in it must still find the start of the step here.
    _prevPosition = WorldPosition();
}

void Rocket::OnFixedUpdateEvent() {
    ImpactMissile::OnFixedUpdateEvent();
    CheckWay();
    // Asked again because CheckWay may just have exploded it. The direction is normalized, so
    // _forceMult alone sets the thrust.
    if (IsActiveInHierarchy())
        Rigidbody()->AddForce(GetTransform().TransformDirection(_direction.Normalized()) * _forceMult);
}

Character* HomingMissile::GetTargetCharacter(const BattleEntity* entity) {
    return entity ? BattleManager::Instance()->GetCharacter(entity) : nullptr;
}

void HomingMissile::Awake() {
    ImpactMissile::Awake();
    // Clients need this event as well, to show the effect and the trail.
    AddEvent(EventType::OnUpdate);
}

void HomingMissile::OnEnable() {
    ImpactMissile::OnEnable();
    // While the object is still being made it may have no target yet, and the check below would
    // switch it off.
    if (NetworkEnviroment::IsClient() || IsBeingMade())
        return;
    if (!_target) {
        SetObjectActive(false);
        return;
    }
    // Clears what the last flight left behind, so that the delay and the full acceleration apply
    // again.
    _isFlyLogicActive = false;
    _degradationTimer = 0;
    if (_effectEnabledVar)
        _effectEnabledVar->SetValue(0, false);
    const BuffsLogic* buffs = _owner ? _owner->buffLogic : nullptr;
    // Chosen once for each launch: a buff that comes or ends in flight leaves the trail as it is.
    if (_trailColorVar)
        _trailColorVar->SetValue(0, buffs && buffs->HasActiveBuff(BuffData::Family::FireRateModifier) ? 1 : 0);
    _homingLogicActivationTime = Engine::Time::Now() + _homingLogicActivationDelay;
}

void HomingMissile::OnDisable() {
    ImpactMissile::OnDisable();
    if (_effectEnabledVar && NetworkEnviroment::IsHost())
        _effectEnabledVar->SetValue(0, false);
}

void HomingMissile::OnUpdateEvent() {
    ImpactMissile::OnUpdateEvent();
    if (_effect && _effectEnabledVar)
        _effect->SetActive(_effectEnabledVar->GetValue(0));
    if (_trail)
        _trail->color = _trailColorVar && _trailColorVar->GetValue(0) == 1 ? _buffedTrailColor : _defaultTrailColor;
}

void HomingMissile::OnFixedUpdateEvent() {
    ImpactMissile::OnFixedUpdateEvent();
    // Passes once in a flight, so the sync variable is written once and not in every step.
    if (!_isFlyLogicActive && Engine::Time::Now() > _homingLogicActivationTime) {
        _isFlyLogicActive = true;
        if (_effectEnabledVar)
            _effectEnabledVar->SetValue(0, true);
    }
    if (_isFlyLogicActive)
        Steer();
    // Steer may have exploded the missile; CheckWay tests for that itself.
    CheckWay();
}

// Aims above the target by a height that depends on the level distance alone. With the defaults, 4
// metres away the curve is read at 0.6; if it gives 0.5 there, the point lies 1 metre above the
// target. From 10 metres on it is read at 0.
Vector3 HomingMissile::AimPoint(const Vector3& target) const {
    const Vector3 way = target - WorldPosition();
    const float distance = Vector3(way.x, 0, way.z).Magnitude();
    const float height = _heightAddCurve.Evaluate(1 - Mathf::Clamp01(distance / _heightAddMaxDistance));
    return target + Vector3::Up() * (_heightAddScale * height);
}

void HomingMissile::Steer() {
    // The target can vanish in mid-flight.
    if (!_target) {
        ExplodeAtPrevPosition();
        return;
    }
    _degradationTimer += fixedDeltaTime;
    // Whoever lies on the ground is where his body fell.
    const CharacterRagdoll* body =
        _target->fallLogic && _target->fallLogic->IsFallingRagdollActive() ? _target->visual->Ragdoll() : nullptr;
    const BattleEntity& entity = *(body && body->BattleEntity() ? body->BattleEntity() : _target->BattleEntity());
    // With nothing to aim at it keeps its velocity for this step, though the degradation goes on
    // counting.
    if (entity.GetAimTargetsCount(true) == 0)
        return;
    const Vector3 target = entity.GetAimTarget(0)->Position();
    const Vector3 position = WorldPosition();
    // A dead target is enough to come near to; a living one has to be hit.
    if (_target->Health()->IsDead && Vector3::Distance(position, target) < _deadTargetActivationRadius) {
        ExplodeAtPrevPosition();
        return;
    }
    const Vector3 wanted = (AimPoint(target) - position).Normalized() * _maxSpeed;
    // With the defaults, after half a second the factor is 0.75: a step of 0.02 seconds then
    // changes the level speed by at most 0.15 and the vertical one by 0.45 metres per second.
    const float step = fixedDeltaTime * Mathf::Lerp(1, _accelerationMaxDegradationMult,
                                                    _degradationTimer / _accelerationDegradationTime);
    Engine::Rigidbody& rocket = *Rigidbody();
    // Level and vertical speed approach their goals apart, since each has its own acceleration.
    const Vector3 flat = Vector3::MoveTowards({rocket.velocity.x, 0, rocket.velocity.z}, {wanted.x, 0, wanted.z},
                                              _accelerationXZ * step);
    rocket.velocity = {flat.x, Mathf::MoveTowards(rocket.velocity.y, wanted.y, _accelerationY * step), flat.z};
    // Spin from the physics would work against the turn below, which only lets the nose follow the
    // velocity and does not bend the flight.
    rocket.angularVelocity = {};
    rocket.MoveRotation(Quaternion::RotateTowards(rocket.Rotation(), Quaternion::LookRotation(rocket.velocity),
                                                  _rotationSpeed * fixedDeltaTime));
}

} // namespace Game
