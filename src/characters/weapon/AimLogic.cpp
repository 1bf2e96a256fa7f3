/*
 * Picks an enemy inside a view cone and turns the choice into the point in the world at which the
 * weapon is aimed. UpdateAimTarget drops the old choice, passes the enemies to ConsiderTarget and
 * then settles penalty and back aim. The outcome is kept in sync, which travels over the network
 * in numbered parts, while _aimTarget is worked out from it locally by Aim and FollowTarget. The
 * penalty flag in turn decides what GetAimTimeAdd and GetRandomFireAngleAdd answer. TargetPoint
 * and UpdatePenalty need a target that is set.
 */
#include "characters/weapon/AimLogic.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/ColliderTags.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/InputLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/vehicles/RemoteControllable.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/util/AngleUtils.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"

#include <cmath>

namespace Game::CharacterLogic {

using Engine::Physics;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(AimLogic, AbstractLogic, FIELD(_aimOrigin), FIELD(_enemyAimTarget), FIELD(_pointOfView), FIELD(_aimLayer),
        FIELD(_backAimThreshold), FIELD(_backAimDamageMult))

namespace {

constexpr float nearEyes = 0.1f; // the radius within which something covers them

// Triggers are left out, so a mere zone in these layers neither blocks a line nor counts as a
// wall.
Engine::PhysicsFilter Solid(int layers) {
    return {static_cast<std::uint32_t>(layers), Engine::TriggerQuery::Ignore};
}

// Glass hides nobody; the first shot breaks it.
bool IsHidden(Vector3 eyes, const Vector3& point, const Engine::PhysicsFilter& filter) {
    constexpr float behind = 0.1f;
    while (const auto hit = Physics::Linecast(eyes, point, filter)) {
        if (!hit->collider->GetComponent<IgnoreRaycastTag>())
            return true;
        // The next line starts a little behind the glass, or it would meet the same pane again.
        // MoveTowards doesn't go past the point, so glass right in front of the target can't carry
        // the start beyond it.
        eyes = Vector3::MoveTowards(hit->point, point, behind);
    }
    return false;
}

} // namespace

void AimLogic::SyncData::ApplyCurrentState(const SyncData& other, Vexnet::SyncChanges& changes) {
    changes.Take(0, aimProgress, other.aimProgress, 0.01f);
    changes.Take(1, aimedTime, other.aimedTime, 0.01f);
    changes.Take(2, aimTarget, other.aimTarget);
    // Target and index share part 2 because Fields sends them together: an index means nothing
    // without the entity it belongs to.
    changes.Take(2, aimTargetIndex, other.aimTargetIndex);
    changes.Take(3, fireSettingsPower, other.fireSettingsPower, 0.01f);
    changes.Take(4, hasAimPenalty, other.hasAimPenalty);
    changes.Take(5, isBackAim, other.isBackAim);
}

// Runs for writing and for reading, so the order of the fields is the format itself. A part that
// the other side knows already takes no space here.
void AimLogic::SyncData::Fields(Vexnet::SyncWire& wire) {
    if (!wire.IsKnown(0))
        wire.Float(aimProgress, 6, 0, 1);
    if (!wire.IsKnown(1))
        wire.Float(aimedTime, 6, 0, 7);
    if (!wire.IsKnown(2)) {
        bool hasTarget = static_cast<bool>(aimTarget);
        wire.Bool(hasTarget);
        if (hasTarget) {
            // While reading, the 0 is just a start value that ObjectId replaces.
            int id = wire.IsWriting() ? aimTarget->NetworkIdentity()->objectId : 0;
            wire.ObjectId(id);
            wire.Int(aimTargetIndex, 0, MAX_AIM_TARGET_INDEX);
            if (wire.IsReading()) {
                aimTarget = NetworkEnviroment::World().GetObject<Game::BattleEntity>(id);
                // The index comes from outside and is later used to pick an aim point, so one
                // beyond the entity's points fails the read. With 3 points, 2 is accepted and 3 is
                // not. If the world has no such object there is nothing to compare with, and the
                // target stays null.
                if (aimTarget && aimTargetIndex >= aimTarget->GetAimTargetsCount(true))
                    wire.Fail();
            }
        } else {
            aimTarget = nullptr;
            aimTargetIndex = 0;
        }
    }
    if (!wire.IsKnown(3))
        wire.Float(fireSettingsPower, 6, 0, 1);
    if (!wire.IsKnown(4))
        wire.Bool(hasAimPenalty);
    if (!wire.IsKnown(5))
        wire.Bool(isBackAim);
}

void AimLogic::OnStart(int&) {
    if (NetworkEnviroment::IsClient() && _aimOrigin)
        Engine::Destroy(&_aimOrigin->GetSceneObject());
}

void AimLogic::OnRevive() {
    // Target, progress and penalty of the former life end here, on the host alone.
    if (NetworkEnviroment::IsHost())
        sync = {};
}

void AimLogic::ClientUpdate() {
    FollowTarget();
}

// How the dead fall depends on whether somebody looks, so shots that are still on their way go where he died.
void AimLogic::FollowTarget() {
    if (sync.aimTarget && sync.aimTarget->IsActiveAndEnabled())
        _aimTarget = TargetPoint();
}

void AimLogic::OverrideAimLayer(int mask) {
    // A mask of 0 lifts the override, and AimLayer goes back to _aimLayer.
    _overrideAimLayer = mask;
    _layerOverride = mask != 0;
}

Engine::Transform* AimLogic::GetAimOrigin() const {
    const Controllable* seat = _c->CurrentControllable();
    return seat && seat->AimOrigin() ? seat->AimOrigin() : _aimOrigin;
}

Vector3 AimLogic::GetPointOfViewPosition() const {
    const Controllable* seat = _c->CurrentControllable();
    // A seat that doesn't let him use weapons leaves him his own point of view.
    return (seat && seat->CanUseWeapon() ? seat->PointOfView() : _pointOfView)->Position();
}

Engine::Quaternion AimLogic::GetPointOfViewRotation(const AimWeaponSettings* settings) const {
    const Controllable* seat = _c->CurrentControllable();
    if (!settings || !seat || !seat->CanUseWeapon())
        return _pointOfView->Rotation();
    const float yaw = seat->GetTransform().Rotation().Yaw();
    const float half = settings->viewCone->HorizontalAngle();
    // The direction is taken relative to the seat and kept half a cone away from both ends of the
    // weapon's range, so the cone's edges stay inside. With a range from 30 to 150, a half of 20
    // and a seat yaw of 90, looking towards 100 gives 10, which is raised to 50, so the view turns
    // to 140. If the range is too narrow for the cone, the upper end wins, as it is applied last.
    const float aimed = std::min(
        std::max(Utils::AngleUtils::Normalize360(_c->input->Direction() - yaw), seat->WeaponAimRangeStart() + half),
        seat->WeaponAimRangeFinish() - half);
    const Vector3 angles = seat->PointOfView()->Rotation().EulerAngles();
    return Engine::Quaternion::Euler(angles.x, yaw + aimed, angles.z);
}

Vector3 AimLogic::GetManualAimTarget(AbstractWeapon& weapon) const {
    const AbstractWeaponSettings* settings = weapon.GetSettings(_c);
    const float range = settings && settings->aimSettings ? settings->aimSettings->viewCone->Range() : 2;
    return weapon.WorldPosition() + _c->GetTransform().Forward() * range;
}

float AimLogic::GetAimTimeAdd(const AbstractWeapon& weapon) const {
    if (!sync.hasAimPenalty)
        return 0;
    const auto found = _c->modificators->aimWaitTimeAdd.find(weapon.Class);
    // A weapon class without an entry gets the common default, unlike in GetRandomFireAngleAdd,
    // where it gets nothing added.
    return found == _c->modificators->aimWaitTimeAdd.end() ? _c->modificators->defaultAimWaitTimeAdd : found->second;
}

float AimLogic::GetRandomFireAngleAdd(const AbstractWeapon* weapon) const {
    if (!sync.hasAimPenalty)
        return 0;
    const auto found = _c->modificators->randomFireAngleAdd.find(weapon->Class);
    return found == _c->modificators->randomFireAngleAdd.end() ? 0 : found->second;
}

bool AimLogic::IsAiminig() const {
    const AbstractWeaponSettings* settings = _c->weapon->CurrenctFireWeaponSettings();
    return settings && settings->aimSettings && _c->Animator()->GetFloat(_c->animatorLogic->aimingParam.Id()) > 0;
}

void AimLogic::ClearAimTarget() {
    sync.aimTarget = nullptr;
    sync.aimTargetIndex = 0;
}

Vector3 AimLogic::TargetPoint() const {
    return sync.aimTarget->GetAimTarget(sync.aimTargetIndex)->Position();
}

void AimLogic::ConsiderTarget(Game::BattleEntity& entity, const Utils::EllipticCone& viewCone, float rangeMult,
                              bool ignoreRaycast, float& best) {
    const Engine::Transform& cone = viewCone.GetTransform();
    for (int index = 0; index < entity.GetAimTargetsCount(); ++index) {
        const Vector3& point = entity.GetAimTarget(index)->Position();
        if (!viewCone.IsInside(point, 1, 1, rangeMult))
            return;
        // Sideways distance from the cone's middle plane, not an angle or the way to the target:
        // an enemy 0.4 aside beats one 1.5 aside even if he stands farther off.
        const float offset = std::abs(cone.InverseTransformPoint(point).x);
        // Until a target is found, best holds no real offset and mustn't be compared. This test
        // also comes before the raycasts, which cost more.
        if (sync.aimTarget && offset >= best)
            continue;
        if (!ignoreRaycast && IsHidden(cone.Position(), point, Solid(AimLayer())))
            continue;
        best = offset;
        sync.aimTarget = &entity;
        sync.aimTargetIndex = index;
        return;
    }
}

void AimLogic::UpdateAimTarget(const Utils::EllipticCone& viewCone, const AbstractWeapon& weapon, bool ignoreRaycast) {
    // The choice starts afresh on each call, and ConsiderTarget relies on it: an empty target
    // tells it that there is no best offset yet.
    ClearAimTarget();
    const Vector3 eyes = viewCone.WorldPosition();
    // Nobody fights while he steers something from afar, or is invisible.
    if (dynamic_cast<const RemoteControllable*>(_c->CurrentControllable()) ||
        (_c->buffLogic && _c->buffLogic->GetBuff(BuffData::Family::Invisibility)))
        return;
    const float rangeMult = weapon.Modificators().FireRangeMult(_c);
    const bool isBot = _c->Player && _c->Player->aiControlled;
    float best = 0;
    // Bots pass over the enemies that are left to players.
    for (Game::BattleEntity* entity : *BattleManager::Instance()->GetBEnemies(_c->Team()))
        if (entity->IsActiveAndEnabled() && !(isBot && entity->isLeftToPlayers))
            ConsiderTarget(*entity, viewCone, rangeMult, ignoreRaycast, best);
    // A free line to the target doesn't tell what the eyes are stuck in. This holds with
    // ignoreRaycast too, and runs just when there is a target to lose.
    if (sync.aimTarget && Physics::CheckSphere(eyes, nearEyes, Solid(AimLayer()))) // in a wall
        ClearAimTarget();
    if (!sync.aimTarget) {
        sync.isBackAim = false;
        return;
    }
    UpdatePenalty(eyes);
    const auto flat = [](Vector3 vector) {
        return Vector3(vector.x, 0, vector.z).Normalized();
    };
    const Engine::Transform& target = sync.aimTarget->GetTransform();
    // Height is taken out, so a slope changes nothing. The product is 1 when the target looks
    // straight away from the character and -1 when they are face to face; the default threshold of
    // 0.6 allows about 53 degrees to either side.
    sync.isBackAim =
        Vector3::Dot(flat(target.Position() - _c->WorldPosition()), flat(target.Forward())) >= _backAimThreshold &&
        target.GetComponent<Character>(); // a ball has no back, nor has who lies
}

void AimLogic::UpdatePenalty(const Vector3& eyes) {
    const int layers = _c->modificators ? _c->modificators->aimPenaltyLayerMask : 0;
    // Unlike the aim layers, these don't cost him the target, they just make the shot worse. A
    // mask of 0 means no penalty and spares both queries.
    sync.hasAimPenalty = layers != 0 && (Physics::CheckSphere(eyes, nearEyes, Solid(layers)) ||
                                         Physics::Linecast(eyes, TargetPoint(), Solid(layers)));
}

void AimLogic::Aim(AbstractWeapon* weapon) {
    if (!weapon || _c->Health()->IsDead || (_c->fallLogic && _c->fallLogic->IsFell()))
        return;
    if (sync.aimTarget) {
        _aimTarget = TargetPoint();
    } else if (const AbstractWeaponSettings* settings = weapon->GetSettings(_c);
               settings && settings->aimSettings && settings->aimSettings->shootWithoutTargetTime > 0) {
        // Without a target the weapon points ahead, if its settings let it shoot that way.
        // Otherwise _aimTarget keeps its last value, and the weapon goes on pointing there.
        const Engine::Transform& place = weapon->GetTransform();
        _aimTarget = weapon->IsManualShooting() ? GetManualAimTarget(*weapon) : place.Position() + place.Forward() * 2;
    }
    weapon->Aim(_aimTarget);
}

} // namespace Game::CharacterLogic
