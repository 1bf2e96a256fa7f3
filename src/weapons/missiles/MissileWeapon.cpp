/*
 * Throws or places missiles from a pool that is filled at spawn and then reused. MakeAttack starts
 * the Throw routine on the host; it waits out the delay, checks that the owner still can throw,
 * wakes the longest rested missile and hands it to PlaceMissile. From there it goes one of three
 * ways: SmartThrow works out a ballistic velocity towards a target, SmartPlace looks for a free
 * place, and the plain throw pushes with the force of the settings. The modifiers for direction
 * and power must be set before an attack, and Throw clears their flag when it finishes or fails.
 */
#include "weapons/missiles/MissileWeapon.h"

#include "abilities/AbstractAbility.h"
#include "abilities/buffs/BuffsLogic.h"
#include "battle/BattleEntity.h"
#include "battle/Room.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/weapon/AimLogic.h"
#include "content/battle/BattleSettings.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/Explodable.h"
#include "weapons/WallCheck.h"
#include "weapons/missiles/AbstractMissile.h"

#include <algorithm>
#include <cmath>

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(MissileWeapon, AbstractWeapon, FIELD(_missileTemplate), FIELD(_ignoreMissilesSelfCollision),
        FIELD(_useSelfTransformToThrow), FIELD(_cancelOnPositionShift), FIELD(_minimalCancellationPositionShift),
        FIELD(_useSmartThrow), FIELD(_maxLaunchRadius), FIELD(_desiredVelocity), FIELD(_useOnlyZForDesiredVelocity),
        FIELD(_minAngle), FIELD(_maxAngle), FIELD(_angleStep), FIELD(_defaultTargetDistance),
        FIELD(_defaultThrowFromStartPoint), FIELD(_throwAimCone, Engine::MayBeMissing), FIELD(_throwAtEnemies),
        FIELD(_smartThrowAngularVelocity), FIELD(_smartThrowAimType), FIELD(_inheritOwnerVelocity),
        FIELD(_throwAimMask), FIELD(_useSmartPlace), FIELD(_maxPlaceRadius), FIELD(_defaultPlaceDistance),
        FIELD(_useMissileTransformForPlacing), FIELD(_placeRaycastMask), FIELD(_placeRadius), FIELD(_placeHeight),
        FIELD(_useSpread), FIELD(_spreadInDegrees), FIELD(_spreadAxis), FIELD(_useMultiShot))

namespace {

// A slot can outlive its missile, so an empty one counts as not in use here and is passed over
// again where a missile is picked.
bool IsInUse(const MissileWeapon::PriorityMissile& slot) {
    return slot.missile && slot.missile->IsActiveSelf();
}

Engine::PhysicsFilter Solid(int layers) {
    return {static_cast<std::uint32_t>(layers), Engine::TriggerQuery::Ignore};
}

} // namespace

DamageType MissileWeapon::DamageType() const {
    return _missileTemplate->Explodable()->DamageType();
}

// These figures come from the template, so they are there before the pool is, and nothing done to
// a pooled missile changes them.
MissileFigures MissileWeapon::Missile() const {
    const AbstractMissile& missile = *_missileTemplate;
    const Explodable& explosion = *missile.Explodable();
    return {.MissileExplodableRadius = explosion.CastRadius(),
            .MissileExplodableForce = explosion.Force(),
            .MissileExplodableDamage = static_cast<float>(explosion.Damage()),
            .MissileActivationRadius = missile.ActivationRadius(),
            .MissileExplodableLogicRadius = missile.ExplodableLogicRadius(),
            .MissileExplodableLogicDuration = missile.ExplodableLogicDuration(),
            .MissileGasCloudDuration = missile.GasCloudDuration(),
            .MissileGasCloudRadius = missile.GasCloudRadius(),
            .MissileLiveDuration = missile.LiveDuration(),
            .MissileShotsCount = missile.ShotsCount()};
}

void MissileWeapon::OnEnable() {
    AbstractWeapon::OnEnable();
    // The spread begins at its first angle again each time the weapon is enabled.
    _throwIndex = 0;
}

void MissileWeapon::OnSpawn(const Order& order, const Game::WeaponData& data) {
    if (order.abilityOwner)
        for (const AbilityData::UpgradeModifier* modifier : order.abilityOwner->UpgradeModifiers()) {
            // The pool's size follows from the reserved ids, so this has to happen before
            // MakeMissiles.
            if (modifier->type == AbilityData::UpgradeModifier::Type::MissilesCountAdd)
                NetworkIdentity()->reservedIdsCount += modifier->addInt;
            else if (modifier->type == AbilityData::UpgradeModifier::Type::MissileThrowForceMult)
                ThrowForceMultiplier *= modifier->mult;
        }
    MakeMissiles(*order.spawningIdentity, order.owner, order.abilityOwner);
}

// They take the ids that the weapon reserves, which follow those of its melee weapon.
void MissileWeapon::MakeMissiles(const Vexnet::NetworkIdentity& spawner, Character* owner,
                                 const AbstractAbility* abilityOwner) {
    Vexnet::NetworkIdentity& identity = *NetworkIdentity();
    const bool isRecorded = identity.recordStatus != Vexnet::RecordStatus::None;
    // The root doesn't hang below the weapon, so missiles in flight aren't moved along with it.
    _missilesRoot = &Engine::SceneObject::Create(
                         Engine::Format("{0}Pool({1})", _missileTemplate->GetSceneObject().name, GetSceneObject().name),
                         isRecorded ? spawner.GetTransform().GetParent() : nullptr)
                         .GetTransform();
    // A missile needs an id for itself and those it reserves. With weapon id 100 and a melee
    // weapon that reserves 2, ids 101 to 103 are taken and the missiles start at 104. If each
    // needs 2 and the weapon reserves 6, there are three, at 104, 106 and 108. Ids that don't fill
    // a whole missile are left over.
    const int idsOfOne = _missileTemplate->NetworkIdentity()->reservedIdsCount + 1;
    int id = identity.objectId + 1;
    if (MeleeWeapon)
        id += 1 + MeleeWeapon->NetworkIdentity()->reservedIdsCount;
    for (int i = 0; i < identity.reservedIdsCount / idsOfOne; ++i, id += idsOfOne) {
        AbstractMissile& missile = AbstractMissile::Make(*_missileTemplate, _missilesRoot, owner, abilityOwner, id,
                                                         isRecorded ? &spawner : nullptr);
        missile.ApplyWeaponModificators(Modificators());
        _missiles.push_back({&missile});
    }
    if (!_ignoreMissilesSelfCollision)
        return;
    std::vector<Engine::Collider*> colliders;
    for (const PriorityMissile& slot : _missiles)
        slot.missile->GetSceneObject().CollectBelow(colliders, true);
    // Takes each pair once, so 4 colliders give 6 pairs. The pool has to be complete by now, since
    // a missile added later would still collide with the others.
    for (std::size_t i = 0; i < colliders.size(); ++i)
        for (std::size_t j = 0; j < i; ++j)
            Engine::Physics::IgnoreCollision(*colliders[i], *colliders[j]);
}

void MissileWeapon::ApplyOwner(Character* owner, bool onSpawn) {
    AbstractWeapon::ApplyOwner(owner, onSpawn);
    for (const PriorityMissile& slot : _missiles)
        if (slot.missile)
            slot.missile->ApplyOwner(owner);
}

int MissileWeapon::ActiveMissilesLength() const {
    return static_cast<int>(std::count_if(_missiles.begin(), _missiles.end(), IsInUse));
}

AbstractMissile* MissileWeapon::GetActiveMissile() const {
    const auto found = std::find_if(_missiles.begin(), _missiles.end(), IsInUse);
    return found == _missiles.end() ? nullptr : found->missile.Get();
}

// A higher priority means used more recently, so the lowest one has rested longest: 3, 1 and 2
// give the second slot. Among equals the later slot wins.
MissileWeapon::PriorityMissile* MissileWeapon::FindRested(bool includeActive) {
    PriorityMissile* found = nullptr;
    for (PriorityMissile& slot : _missiles)
        if (slot.missile && (includeActive || !IsInUse(slot)) && (!found || slot.priority <= found->priority))
            found = &slot;
    return found;
}

AbstractMissile* MissileWeapon::GetNextMissile() {
    PriorityMissile* next = FindRested(false);
    // All are in flight, so the one launched longest ago has to serve again. With priorities 4, 5
    // and 6 the first is ended early, gets 7 and flies anew. Null comes back only if no slot has a
    // missile.
    if (!next)
        next = FindRested(true);
    if (!next)
        return nullptr;
    if (IsInUse(*next))
        next->missile->Destroy();
    next->priority = ++_counter;
    // Whatever parent it got on its last flight, it starts from the pool's root again.
    next->missile->GetTransform().SetParent(_missilesRoot);
    return next->missile.Get();
}

void MissileWeapon::IgnoreCollider(const Engine::Collider& collider) const {
    for (const PriorityMissile& slot : _missiles)
        if (slot.missile)
            slot.missile->IgnoreCollider(collider);
}

AbstractMissile* MissileWeapon::WakeNextMissile(Character& owner) {
    AbstractMissile* missile = GetNextMissile();
    if (missile) {
        missile->ApplyOwner(&owner); // somebody else may have caught it the last time
        // The owner is set first, so that the launch already runs under the new one.
        missile->Launch();
        Credit(*missile, owner);
    }
    return missile;
}

// What it hits before it explodes is its owner's doing, too.
void MissileWeapon::Credit(const AbstractMissile& missile, Character& owner) const {
    if (RigidbodyMaterial* material = RigidbodyExtensions::GetMaterial(missile.Rigidbody()))
        material->SetImpactDealer(ImpactDealer{&owner, DamageType()});
}

void MissileWeapon::MakeAttack(Character* owner, GameTime) {
    if (!NetworkEnviroment::IsHost())
        return;
    // The routine keeps the bare settings pointer through its waits, so the settings must live at
    // least that long. The cast isn't checked: GetSettings has to give settings of this type.
    if (const auto* settings = static_cast<const MissileWeaponSettings*>(GetSettings(owner)))
        owner->StartRoutine(Throw(owner, settings));
    else
        Engine::Log::Error("Before throw missile create settings!");
}

bool MissileWeapon::CanThrow(const Character& owner) const {
    using Restrictions = BuffData::Restrictions;
    // The fall and buff logic may be missing, and then they forbid nothing. Either of the two
    // restrictions is enough to stop the throw.
    return !owner.Health()->IsDead && !(owner.fallLogic && owner.fallLogic->IsFell()) &&
           !(owner.buffLogic && (owner.buffLogic->HasRestriciton(Restrictions::UseWeapons) ||
                                 owner.buffLogic->HasRestriciton(Restrictions::Abilities)));
}

Engine::Routine MissileWeapon::Throw(Character* owner, const MissileWeaponSettings* settings) {
    // The weapon can go while the routine sleeps. After each wait this reference is asked before a
    // member is touched.
    const Engine::Ref<MissileWeapon> self(this);
    const Vector3 start = owner->WorldPosition();
    const double end = Engine::Time::Now() + settings->delay;
    bool isFailed = false;
    // With a delay of 0 the loop is skipped and the throw happens at once.
    while (!isFailed && Engine::Time::Now() < end) {
        co_await Engine::NextFrame();
        if (!self)
            co_return;
        // Measured in a straight line from where he stood at the start. Once he was too far away,
        // coming back doesn't help, since the loop has ended.
        isFailed = _cancelOnPositionShift &&
                   Vector3::Distance(start, owner->WorldPosition()) >= _minimalCancellationPositionShift;
    }
    // Asked only after the wait, because he may have died, fallen or been restricted meanwhile.
    // The flag is cleared here too, or the next attack would take over the direction of this one.
    if (isFailed || !CanThrow(*owner)) {
        OnThrowFail.Raise(owner);
        modifyPowerAndDirectionForNextAttack = false;
        co_return;
    }
    const int size = static_cast<int>(_missiles.size());
    // A multi shot throws the whole pool at once, and each missile's place in the spread is its
    // number in the loop. Single throws take it from _throwIndex, which goes on from attack to
    // attack and starts over after the last.
    for (int i = 0; i < (_useMultiShot ? size : 1); ++i) {
        AbstractMissile* missile = WakeNextMissile(*owner);
        // An empty pool ends here, before the remainder by size below would divide by zero.
        if (!missile)
            break;
        PlaceMissile(*missile, *owner, *settings, _useMultiShot ? i : _throwIndex);
        _throwIndex = (_throwIndex + 1) % size;
        OnThrow.Raise(owner, missile);
    }
    modifyPowerAndDirectionForNextAttack = false;
}

const Engine::Transform& MissileWeapon::ThrowFrame(const Character& owner) const {
    return _useSelfTransformToThrow ? GetTransform() : owner.GetTransform();
}

Vector3 MissileWeapon::GivenDirection() const {
    // The modifier is flat: its y becomes the world's z, and there is no height in it.
    return Vector3(directionModifier.x, 0, directionModifier.y).Normalized();
}

void MissileWeapon::PlaceMissile(AbstractMissile& missile, Character& owner, const MissileWeaponSettings& settings,
                                 int throwIndex) {
    const Engine::Transform& frame = ThrowFrame(owner);
    Vector3 force = frame.TransformDirection(GetMissileForce(settings));
    Vector3 start = frame.TransformPoint(settings.throwStartPoint);
    if (modifyPowerAndDirectionForNextAttack) {
        // The given way replaces the heading but keeps the strength along the ground and the lift.
        // A force of (3, 2, 4) has 5 along the ground, so the way (1, 0, 0) makes it (5, 2, 0). Of
        // the start point only the distance ahead and the height are used.
        const Vector3 way = GivenDirection();
        const float flat = Vector3(force.x, 0, force.z).Magnitude();
        force = {way.x * flat, force.y, way.z * flat};
        start = frame.Position() + way * settings.throwStartPoint.z + Vector3::Up() * settings.throwStartPoint.y;
    } else {
        // Keeps the power of an earlier attack from scaling this one.
        forcePowerMultiplier = 1;
    }
    const int size = static_cast<int>(_missiles.size());
    // The whole division puts index size / 2 straight ahead. Five missiles over 50 degrees fly at
    // -20, -10, 0, 10 and 20; four over 40 degrees fly at -20, -10, 0 and 10.
    const float angle =
        _useSpread ? _spreadInDegrees / static_cast<float>(size) * static_cast<float>(throwIndex - size / 2) : 0;
    const Quaternion spread = Quaternion::Euler(_spreadAxis * angle);

    missile.SetupPhysics(RigidbodyConnectionMode::None);
    // The position must be settled first, as each of the three ways below may start from it.
    SetMissilePositionWithWallCheck(owner, missile, start);
    // The forces are meant for steps of a fixed length.
    const float stepMult = BattleSettings::Instance().TargetFixedDeltaTime() / Engine::Time::FixedDeltaTime();
    // A force works through one fixed step, so half the step length needs twice the force for the
    // same speed: 0.02 meant and 0.01 in use give 2. Smart throws don't use this force.
    force *= stepMult * ThrowForceMultiplier * forcePowerMultiplier;
    SetMissileRotation(missile, frame, force);
    if (_useSmartThrow) {
        SmartThrow(missile, owner, spread);
    } else if (_useSmartPlace) {
        SmartPlace(missile, owner);
    } else {
        // Without gravity it flies straight, so a cast along its way shows whether a corner will
        // stop it. With gravity the path bends and the cast would tell little.
        if (!missile.Rigidbody()->useGravity)
            AvoidEdge(owner, missile, spread * force);
        missile.Rigidbody()->AddForce(spread * force);
        missile.Rigidbody()->AddTorque(frame.TransformDirection(settings.throwTorque) * stepMult);
    }
}

void MissileWeapon::SetMissileRotation(AbstractMissile& missile, const Engine::Transform& throwFrame, const Vector3&) {
    missile.GetTransform().SetRotation(throwFrame.Rotation());
}

// Nobody throws through the wall in front of him, or beside him.
void MissileWeapon::SetMissilePositionWithWallCheck(const Character& owner, AbstractMissile& missile,
                                                    const Vector3& position) const {
    const Vector3& feet = owner.WorldPosition();
    // The ray starts on the owner's own axis at the height of the start point and runs outwards,
    // so it also finds a wall his hand already reaches through.
    const Vector3 origin = {feet.x, position.y, feet.z};
    const Vector3 way = (position - origin).Normalized();
    const auto wall = Engine::Physics::Raycast(origin, way, WALL_CHECK_CAST_DISTANCE, WallFilter());
    // The missile needs WALL_CHECK_THROW_OFFSET of space beyond its start; with less, it is drawn
    // back to that distance before the wall. The cast has to be longer than the way plus this
    // offset, or a wall near the start would be missed.
    const bool isInWay = wall && wall->distance < Vector3::Distance(origin, position) + WALL_CHECK_THROW_OFFSET;
    missile.GetTransform().SetPosition(isInWay ? wall->point - way * WALL_CHECK_THROW_OFFSET : position);
}

void MissileWeapon::SmartThrow(AbstractMissile& missile, const Character& owner, const Quaternion& spread) const {
    const Engine::Transform& place = missile.GetTransform();
    const Engine::Transform& body = owner.GetTransform();
    const Engine::Transform* aim = GetAimTarget(owner);
    Vector3 target = aim ? aim->Position()
                         : (_defaultThrowFromStartPoint ? place : body).TransformPoint({0, 0, _defaultTargetDistance});
    // A given direction goes before any aim target. With a launch radius of 20 and a power of 0.5
    // the target lies 10 away, at the height of the owner's position.
    if (modifyPowerAndDirectionForNextAttack)
        target = body.Position() + GivenDirection() * (forcePowerMultiplier * _maxLaunchRadius);
    float inherited = 0;
    if (_inheritOwnerVelocity && owner.PBController()) {
        const Vector3 way = (target - place.Position()).Normalized();
        // Only the part of his speed that points at the target is added. Running at it with 4 adds
        // 4, running sideways adds 0, and running away takes nothing off.
        inherited = std::max(0.0f, Vector3::Dot(owner.PBController()->Velocity(), way));
    }
    const auto launch = [&] {
        Launch(missile, target, _desiredVelocity + inherited, spread);
    };
    launch();
    // The first launch gives the velocity along which the edge is looked for. If the missile is
    // moved aside, that velocity no longer fits the new place and has to be worked out again.
    if (aim && !modifyPowerAndDirectionForNextAttack && AvoidEdge(owner, missile, missile.Rigidbody()->velocity))
        launch();
}

// Past a corner and over a low wall he sees more than his hand can reach.
bool MissileWeapon::AvoidEdge(const Character& owner, AbstractMissile& missile, const Vector3& way) const {
    constexpr float radius = 0.17f, length = 3; // metres
    const auto isFree = [&] {
        return !Engine::Physics::SphereCast(missile.WorldPosition(), radius, way.Normalized(), length, WallFilter());
    };
    if (isFree())
        return false;
    const Vector3 hand = missile.WorldPosition();
    const Vector3 right = owner.GetTransform().Right();
    // The smaller steps come first: 0.2 to the left and right, then 0.4, then 0.3 up. Each starts
    // from the hand, not from the try before it, and goes through the wall check so that the step
    // itself can't end behind a wall.
    for (const Vector3& aside : {right * -0.2f, right * 0.2f, right * -0.4f, right * 0.4f, Vector3::Up() * 0.3f}) {
        SetMissilePositionWithWallCheck(owner, missile, hand + aside);
        if (isFree())
            return true;
    }
    // No try helped, so the last one is undone.
    missile.GetTransform().SetPosition(hand);
    return false;
}

bool MissileWeapon::HasRoom(const Character& owner) const {
    // Only smart placing needs room; the other ways always pass.
    return !_useSmartPlace || FindPlace(owner, owner.GetTransform());
}

std::optional<Vector3> MissileWeapon::FindPlace(const Character& owner, const Engine::Transform& frame) const {
    const Engine::Transform& body = owner.GetTransform();
    // The wish is only where the search should look. It lies in the given direction, scaled by the
    // power, or else a fixed distance ahead of the frame.
    const Vector3 wish = modifyPowerAndDirectionForNextAttack
                             ? body.Position() + GivenDirection() * (forcePowerMultiplier * _maxPlaceRadius)
                             : frame.TransformPoint({0, 0, _defaultPlaceDistance});
    Room room = Room::Upright(_placeRadius, _placeHeight);
    room.solidLayers = static_cast<std::uint32_t>(_placeRaycastMask);
    const auto* missileBody = _missileTemplate->GetComponent<Engine::Rigidbody>();
    // A kinematic body isn't moved by physics, so moving ground would leave it behind.
    room.needsStillGround = missileBody && missileBody->isKinematic;
    return room.Find(body.Position(), wish);
}

void MissileWeapon::SmartPlace(AbstractMissile& missile, const Character& owner) const {
    const Vector3& feet = owner.WorldPosition();
    const Engine::Transform& frame = _useMissileTransformForPlacing ? missile.GetTransform() : owner.GetTransform();
    const Vector3 place = FindPlace(owner, frame).value_or(feet); // he may have moved on since he was asked
    const Vector3 toOwner = feet - place;
    // Its front turns to the owner, and without the height it stays level even on a slope.
    missile.GetTransform().SetPositionAndRotation(place, Quaternion::LookRotation({toOwner.x, 0, toOwner.z}));
}

Vector3 MissileWeapon::CalcVelocity(Engine::Transform& missile, const Vector3& target, float angle) {
    const Vector3 from = missile.Position();
    // Besides calculating, this turns the missile level towards the target. The result is meant
    // for its local space, with z ahead, so Launch depends on this turn.
    missile.LookAt({target.x, from.y, target.z});
    const Vector3 way = target - from;
    const float distance = Vector3(way.x, 0, way.z).Magnitude();
    const float slope = std::tan(angle * Mathf::DegToRad);
    // Solves the path of a throw for the speed ahead: height = distance * slope + gravity / 2 *
    // (distance / speed)². For a target 10 away at the same height, 45 degrees and gravity -9.81
    // it is the root of 49.05, about 7, and the velocity is (0, 7, 7). If the angle points below
    // the target the root is of a negative number and gives NaN, which Launch sorts out.
    const float speed =
        std::sqrt(distance * distance * Engine::Physics::Gravity().y / ((way.y - distance * slope) * 2));
    return {0, slope * speed, speed};
}

void MissileWeapon::Launch(AbstractMissile& missile, const Vector3& target, float desiredVelocity,
                           const Quaternion& spread) const {
    const auto difference = [&](const Vector3& velocity) {
        return std::abs((_useOnlyZForDesiredVelocity ? velocity.z : velocity.Magnitude()) - desiredVelocity);
    };
    Engine::Transform& place = missile.GetTransform();
    std::optional<Vector3> best;
    // Tries each angle and keeps the one whose speed comes closest to the desired one; on a tie
    // the lower angle stays. The step has to be above 0 or the loop wouldn't end.
    for (float angle = _minAngle; angle <= _maxAngle; angle += _angleStep) {
        const Vector3 velocity = CalcVelocity(place, target, angle);
        if (std::isfinite(velocity.z) && (!best || difference(velocity) < difference(*best)))
            best = velocity;
    }
    // What can't be reached is thrown at as far as the speed goes.
    const float diagonal = desiredVelocity * std::sqrt(0.5f);
    // A desired speed of 10 gives 7.07 up and 7.07 ahead, which is 10 again at 45 degrees.
    const Vector3 velocity = spread * best.value_or(Vector3(0, diagonal, diagonal));
    missile.Rigidbody()->velocity = place.TransformDirection(velocity);
    missile.Rigidbody()->angularVelocity = place.TransformDirection(_smartThrowAngularVelocity);
}

const Engine::Transform* MissileWeapon::GetAimTarget(const Character& owner) const {
    // Null means no aiming, and SmartThrow then takes its default distance.
    if (!_throwAimCone || (owner.battleLogic && owner.battleLogic->playerName.starts_with("[noaim]")))
        return nullptr;
    TeamId team = owner.Team();
    // Whom the other side fights is the own side.
    if (!_throwAtEnemies)
        team = team == TeamId::GANG ? TeamId::SWAT : TeamId::GANG;
    // The cone has to move to his eyes before the search, because FindVisible measures from it and
    // asks it what lies inside.
    _throwAimCone->GetTransform().SetPositionAndRotation(owner.aim->GetPointOfViewPosition(),
                                                         owner.aim->GetPointOfViewRotation());
    const std::vector<BattleEntity*>* entities = BattleManager::Instance()->GetBEnemies(team);
    if (!entities)
        return nullptr;
    return _smartThrowAimType == SmartThrowAimType::Default ? GetClosestTarget(owner, *entities)
                                                            : GetMinHPPercentTarget(owner, *entities);
}

// Gives the first aim point that passes the condition and that no solid thing hides from the eyes.
template <class Condition>
const Engine::Transform* MissileWeapon::FindVisible(const BattleEntity& entity, Condition condition) const {
    const Vector3 eyes = _throwAimCone->WorldPosition();
    for (int i = 0; i < entity.GetAimTargetsCount(); ++i) {
        const Engine::Transform* target = entity.GetAimTarget(i);
        if (!_throwAimCone->IsInside(target->Position()))
            return nullptr;
        const float distance = Vector3::Distance(eyes, target->Position());
        // The condition comes first and saves the ray for points that couldn't win anyway.
        if (condition(distance) &&
            !Engine::Physics::Raycast(eyes, target->Position() - eyes, distance, Solid(_throwAimMask)))
            return target;
    }
    return nullptr;
}

const Engine::Transform* MissileWeapon::GetClosestTarget(const Character& owner,
                                                         const std::vector<BattleEntity*>& entities) const {
    const Engine::Transform* best = nullptr;
    // Starts endless, so the first visible one is taken, and after that only nearer ones pass.
    float bestDistance = Engine::Physics::Endless;
    for (const BattleEntity* entity : entities) {
        // He may be in the list himself when the own side is aimed at.
        if (entity == owner.BattleEntity() || !entity->IsEnabled())
            continue;
        const Engine::Transform* target = FindVisible(*entity, [&](float distance) { return distance < bestDistance; });
        if (!target)
            continue;
        best = target;
        bestDistance = Vector3::Distance(_throwAimCone->WorldPosition(), target->Position());
    }
    return best;
}

const Engine::Transform* MissileWeapon::GetMinHPPercentTarget(const Character& owner,
                                                              const std::vector<BattleEntity*>& entities) const {
    const auto share = [](const Health& health) {
        // Without the casts the whole division would give 0 for anything below full health.
        return static_cast<float>(health.GetValue()) / static_cast<float>(health.GetMaxValue());
    };
    const Engine::Transform* best = nullptr;
    // Starts with the owner's own share, so only those worse off than he is are chosen. If he has
    // 60 of 100, one with 50 of 200 has 0.25 and goes before one with 30 of 100, though he has
    // more points.
    float least = share(*owner.Health());
    for (const BattleEntity* entity : entities) {
        const auto* health = entity->GetComponent<Health>();
        if (entity == owner.BattleEntity() || !entity->IsEnabled() || !health || share(*health) >= least)
            continue;
        // The bar is lowered only for somebody visible, so a hidden one doesn't shut out the
        // others.
        if (const Engine::Transform* target = FindVisible(*entity, [](float) { return true; })) {
            best = target;
            least = share(*health);
        }
    }
    return best;
}

void MissileWeapon::HandlePlantedMissilesOnThrow(AbstractMissile& missile,
                                                 std::vector<AbstractMissile*>& plantedMissiles, int maxMissilesCount) {
    // A reused missile may still be in the list from its last time and would count twice. The
    // pointers are followed here, so they must still be valid.
    std::erase_if(plantedMissiles,
                  [&](const AbstractMissile* planted) { return planted == &missile || !planted->IsActiveSelf(); });
    if (static_cast<int>(plantedMissiles.size()) >= maxMissilesCount && !plantedMissiles.empty()) {
        // The list runs from the oldest to the newest, so the front goes. With a limit of 3 and 3
        // planted, one ends and the new one makes it 3 again. Only one is removed in a call, and
        // the new missile is added even with a limit of 0.
        plantedMissiles.front()->Destroy();
        plantedMissiles.erase(plantedMissiles.begin());
    }
    plantedMissiles.push_back(&missile);
}

} // namespace Game
