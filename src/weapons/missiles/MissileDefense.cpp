/*
 * Runs a thrown turret that shoots at missiles and drones. Three trigger components raise events
 * when something touches their colliders, and the turret listens to them where the battle is
 * decided. A detection becomes a queue entry with a due time on the _liveTime clock. The fixed
 * update moves the state from Fly over Mounting to Mounted and then works off the queues, while
 * each shot lowers _remainingShotsCount. Sight and sound go by another way: Shoot fires
 * _shotTrigger, and its event leads to ShowShot. Death goes through the health, so that
 * OnTurretDeath cleans up.
 */
#include "weapons/missiles/MissileDefense.h"

#include "abilities/AbstractAbility.h"
#include "abilities/buffs/BuffApplicator.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/CatchUp.h"
#include "characters/Character.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/vehicles/Vehicle.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/BulletTrails.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/missiles/MissileVisuals.h"

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(MissileDefenseTrigger, Utils::FastBehaviour, FIELD(_detectionCollider))
REFLECT(MissileDefenseDroneTrigger, Utils::FastBehaviour)
REFLECT(MissileDefenseVehicleTrigger, Utils::FastBehaviour)
REFLECT(MissileDefense, AbstractMissile, FIELD(_canDetectAllyMissiles), FIELD(_shotsCount), FIELD(_hasLiveTimeLimit),
        FIELD(_liveTimeLimit), FIELD(_reloadTime), FIELD(_mountTime), FIELD(_maxMountDelay), FIELD(_selfDestructDelay),
        FIELD(_droneDestroyDelay), FIELD(_aimLayer), FIELD(_trigger), FIELD(_droneTrigger), FIELD(_vehicleTrigger),
        FIELD(_droneDestroyBuff), FIELD(_droneCollider), FIELD(_effectStart), FIELD(_aimRoot),
        FIELD(_trailEffectTemplates), FIELD(_muzzleFlashTemplate),
        FIELD(_detectionRadiusEffectTemplate, Engine::MayBeMissing), FIELD(_shotAudioPlayer, Engine::MayBeMissing),
        FIELD(_mountAudioPlayer, Engine::MayBeMissing), FIELD(_animator, Engine::MayBeMissing), FIELD(_battleTarget),
        FIELD(_shotTrigger), FIELD(_colliderMaterial))
REFLECT(MissileDefenseAimReset, Engine::StateMachineBehaviour)
REFLECT(MissileDefenseToggleDetectionEffect, Engine::StateMachineBehaviour)

namespace {

// The identity is looked for among the parents too, so a trigger on a child object gets the same
// answer as the turret it belongs to.
bool IsDecidedHere(const Engine::Component& part) {
    return !NetworkEnviroment::IsClientBehaviour(part.GetSceneObject().GetComponentInParent<Vexnet::NetworkIdentity>());
}

// Takes those out whose time has come.
template <class Entry>
std::vector<Entry> TakeDue(std::vector<Entry>& entries, float Entry::* dueTime, float now) {
    // Due entries leave the queue before the caller handles them, so a handler that leads back to
    // OnDroneLeave or OnMissileDetect can't change the vector under the caller's loop. With now =
    // 5, due times 4.8, 5 and 5.3 give the first two in their old order and leave the third.
    std::vector<Entry> taken;
    std::ranges::copy_if(entries, std::back_inserter(taken), [&](const Entry& entry) { return entry.*dueTime <= now; });
    std::erase_if(entries, [&](const Entry& entry) { return entry.*dueTime <= now; });
    return taken;
}

} // namespace

float MissileDefenseTrigger::DetectionRadius() const {
    return _detectionCollider->Radius();
}

void MissileDefenseTrigger::Awake() {
    // Where the turret isn't decided the event isn't asked for, so the trigger stays silent there
    // and nothing gets queued.
    if (IsDecidedHere(*this))
        AddEvent(EventType::OnTriggerEnter);
}

void MissileDefenseTrigger::OnTriggerEnterEvent(Engine::Collider& other) {
    auto* missile = other.GetComponent<AbstractMissile>();
    if (missile && missile->CanBeDetectedByMissileDefense())
        onMissileDetect.Raise(missile);
}

void MissileDefenseDroneTrigger::Awake() {
    if (!IsDecidedHere(*this))
        return;
    AddEvent(EventType::OnTriggerEnter);
    // Leaving counts as well: a drone that gets away before its time is up is taken off the queue
    // again.
    AddEvent(EventType::OnTriggerExit);
}

void MissileDefenseDroneTrigger::OnTriggerEnterEvent(Engine::Collider& other) {
    if (auto* drone = other.GetComponent<DrivenObject>())
        onDroneDetect.Raise(drone);
}

void MissileDefenseDroneTrigger::OnTriggerExitEvent(Engine::Collider& other) {
    if (auto* drone = other.GetComponent<DrivenObject>())
        onDroneLeave.Raise(drone);
}

void MissileDefenseVehicleTrigger::Awake() {
    if (IsDecidedHere(*this))
        AddEvent(EventType::OnTriggerEnter);
}

void MissileDefenseVehicleTrigger::OnTriggerEnterEvent(Engine::Collider& other) {
    // A car has many colliders, so the search starts at the body they share and goes upwards.
    // Things without a body, such as plain walls, end up as null and are passed over, and so are
    // wrecks.
    const Engine::Rigidbody* body = other.GetRigidbody();
    const auto* vehicle = body ? body->GetSceneObject().GetComponentInParent<Vehicle>() : nullptr;
    if (!vehicle || vehicle->IsDead)
        return;
    Engine::Log::Info("OnTriggerEnterEvent");
    onTriggerEnter.Raise();
}

void MissileDefense::Awake() {
    AbstractMissile::Awake();
    // This check and the next are independent. An instance that is neither client behaviour nor
    // server passes both: it decides the battle and also shows it.
    if (!IsClientBehaviour()) {
        _trigger->onMissileDetect.Add(this, &MissileDefense::OnMissileDetect);
        _droneTrigger->onDroneDetect.Add(this, &MissileDefense::OnDroneDetect);
        _droneTrigger->onDroneLeave.Add(this, &MissileDefense::OnDroneLeave);
        _vehicleTrigger->onTriggerEnter.Add(this, &MissileDefense::OnVehicleTriggerEnter);
    }
    if (NetworkEnviroment::IsServer())
        return;
    for (const BulletTrailsSystem* trail : _trailEffectTemplates)
        _trailEffects.push_back(BulletTrailsManager::Instance()->SpawnTrails(*trail));
    _muzzleFlash.Make(_muzzleFlashTemplate, _effectStart, false);
    if (_detectionRadiusEffectTemplate) {
        _detectionRadiusEffect = &Engine::Instantiate(*_detectionRadiusEffectTemplate, &GetTransform());
        // The scale is the diameter: a radius of 6 gives 12.
        _detectionRadiusEffect->GetTransform().SetLocalScale(Vector3::One() * (2 * _trigger->DetectionRadius()));
        _detectionRadiusEffect->SetActive(false);
    }
}

// The upgrades change the fields in place, so a second call would apply them twice: a limit of 20
// with a factor of 1.5 becomes 30, then 45. It has to run before Init, which copies _shotsCount
// into the shots that remain.
void MissileDefense::SetAbilityOwner(const AbstractAbility* abilityOwner) {
    AbstractMissile::SetAbilityOwner(abilityOwner);
    if (!abilityOwner)
        return;
    for (const AbilityData::UpgradeModifier* modifier : abilityOwner->UpgradeModifiers()) {
        if (modifier->type == AbilityData::UpgradeModifier::Type::MissileActivationRadiusMult)
            _droneCollider->SetRadius(_droneCollider->Radius() * modifier->mult);
        else if (modifier->type == AbilityData::UpgradeModifier::Type::MissileLiveDurationMult)
            _liveTimeLimit *= modifier->mult;
        else if (modifier->type == AbilityData::UpgradeModifier::Type::ShotsCountAdd)
            _shotsCount += modifier->addInt;
    }
}

void MissileDefense::OnSpawn(Character* owner) {
    AbstractMissile::OnSpawn(owner);
    Health()->onDeath.Add(this, &MissileDefense::OnTurretDeath);
}

void MissileDefense::ApplyOwner(Character* owner) {
    AbstractMissile::ApplyOwner(owner);
    // Without an owner the target keeps the team it had, while the buff below does lose its owner.
    if (_battleTarget && owner)
        _battleTarget->teamId = owner->Team();
    _droneDestroyBuff->Owner = owner;
}

void MissileDefense::Init() {
    AbstractMissile::Init();
    // Init can run again when the turret is reused. The flag lets OnShot be added only once, or
    // each shot would be drawn twice.
    if (!NetworkEnviroment::IsServer() && !std::exchange(_isInitialized, true) && _shotTrigger)
        _shotTrigger->OnTrigger.Add(this, &MissileDefense::OnShot);
    if (IsClientBehaviour())
        return;
    // Zero lets the first shot go without waiting for a reload.
    _nextReloadTime = 0;
    // Touching it does no collision damage in flight. UpdateMounting turns that on again once it
    // has come to rest.
    if (_colliderMaterial)
        _colliderMaterial->ToggleCollisionDamage(false);
    SetState(State::Fly);
    _detectedMissiles.clear();
    _detectedDrones.clear();
    _remainingShotsCount = _shotsCount;
    if (NetworkEnviroment::IsHost() && !IsBeingMade()) // whole again, it is one
        BattleManager::Instance()->RebuildTargets();
}

void MissileDefense::OnEnable() {
    AbstractMissile::OnEnable();
    // A turret that already stood when this device caught up must not sound as if it were just
    // mounted. ToggleDetectionEffect uses this up.
    _wasThereBefore = Vexnet::CatchUp::IsRunning();
    _muzzleFlash.Stop();
}

void MissileDefense::SetState(State state) {
    _state = state;
    // The enum's number goes straight to the animator, so renumbering State would also change
    // which animation plays.
    if (_animator)
        _animator->SetInteger("State", static_cast<int>(state));
}

void MissileDefense::SelfDestruct() {
    // Taking the health to zero, rather than calling Destroy, sends each end through
    // OnTurretDeath, where the targets are rebuilt too.
    Health()->SetValue(0, ImpactDealer::empty);
}

void MissileDefense::UpdateMounting() {
    // Just after the launch a body may be slow without lying still, so low speed counts only after
    // half a second, while a sleeping body counts at once. At a speed of 0.2 it goes on flying at
    // 0.4 seconds and starts to mount at 0.6.
    constexpr float least = 0.5f, still = 0.3f;
    if (_state == State::Mounting) {
        _mountTimer -= fixedDeltaTime;
        if (_mountTimer < 0)
            SetState(State::Mounted);
    } else if (Rigidbody()->IsSleeping() || (_liveTime > least && Rigidbody()->velocity.Magnitude() < still)) {
        SetState(State::Mounting);
        StandUp();
        _mountTimer = _mountTime;
        if (_colliderMaterial)
            _colliderMaterial->ToggleCollisionDamage(true);
    } else if (_liveTime > _maxMountDelay) {
        // It never came to rest, perhaps because something keeps moving it. Rest is tested first,
        // so a turret that settles in this very step still mounts.
        SelfDestruct();
    }
}

// It may have come to rest on its side or its head.
void MissileDefense::StandUp() {
    constexpr float upright = 0.7f;
    // The height of the unit up vector is the cosine of the tilt, so 0.7 allows about 45 degrees.
    // Tilted by 30 it has 0.87 and stays as it is; on its side it has 0 and is raised.
    if (GetTransform().Up().y > upright)
        return;
    const Vector3 middle = Rigidbody()->WorldCenterOfMass();
    const float height = Vector3::Distance(middle, WorldPosition());
    // Left over spin would tip it again right after it was raised. Only the yaw is kept, and its
    // origin goes straight below the centre of mass.
    Rigidbody()->angularVelocity = {};
    Rigidbody()->Teleport(
        {middle - Vector3(0, height, 0), Engine::Quaternion::Euler(0, Rigidbody()->Rotation().Yaw(), 0)});
}

void MissileDefense::OnFixedUpdateEvent() {
    AbstractMissile::OnFixedUpdateEvent();
    // The limit counts in each state, flight included. The return keeps a turret that has just
    // ended from shooting in the same step.
    if (_hasLiveTimeLimit && _liveTime > _liveTimeLimit) {
        SelfDestruct();
        return;
    }
    if (_state != State::Mounted) {
        UpdateMounting();
    } else if (_remainingShotsCount > 0 && _liveTime >= _nextReloadTime) {
        // The reload holds back the whole step, not each shot: missiles due together are all shot
        // at now. With one shot left and three due, the count falls to -2, which is why the checks
        // ask for <= 0. Drones get their turn only if a shot is left.
        ProcessMissiles();
        if (_remainingShotsCount > 0)
            ProcessDrones();
    } else if (_remainingShotsCount <= 0 && _liveTime >= _selfDestructTime) {
        SelfDestruct();
    }
}

void MissileDefense::OnMissileDetect(AbstractMissile* missile) {
    const Character* thrower = missile->Owner();
    // If either side has no owner the missile counts as hostile.
    const bool isFriendly = thrower && Owner() && thrower->Team() == Owner()->Team();
    // A missile that enters before the turret is mounted isn't queued later, as only the entering
    // is reported.
    if (_state != State::Mounted || _remainingShotsCount <= 0 || (isFriendly && !_canDetectAllyMissiles))
        return;
    const float delay =
        missile->HasMissileDefenseExplosionDelay() ? missile->MissileDefenseExplosionDelay() : ExplosionDelay();
    // A delay of 0.3 at live time 12 makes it due at 12.3. The missile's own delay goes before the
    // turret's.
    _detectedMissiles.push_back({_liveTime + delay, missile});
}

void MissileDefense::OnDroneDetect(DrivenObject* drone) {
    const Character* driver = drone->Owner();
    // Other than with missiles, a drone without a driver is left alone. The state isn't asked for,
    // so a drone may be queued while the turret still mounts and is shot once it stands. A drone
    // with several colliders can enter more than once, hence the search for a double.
    const bool isEnemy = driver && Owner() && driver->Team() != Owner()->Team();
    if (_remainingShotsCount > 0 && isEnemy &&
        std::ranges::none_of(_detectedDrones, [&](const DroneData& data) { return data.Drone == drone; }))
        _detectedDrones.push_back({_liveTime + _droneDestroyDelay, drone});
}

void MissileDefense::OnDroneLeave(DrivenObject* drone) {
    std::erase_if(_detectedDrones, [&](const DroneData& data) { return data.Drone == drone; });
}

void MissileDefense::OnVehicleTriggerEnter() {
    // In flight a car may touch it without harm; from Mounting on the touch ends it.
    if (_state != State::Fly)
        SelfDestruct();
}

// All that are due, even if the shots don't suffice.
void MissileDefense::ProcessMissiles() {
    // The target may have gone or been switched off since it was queued. A blocked shot isn't
    // tried again, because the entry has already left the queue.
    for (const MissileData& data : TakeDue(_detectedMissiles, &MissileData::DetonationTime, _liveTime))
        if (data.Missile && data.Missile->IsActiveInHierarchy() && Shoot(*data.Missile->Rigidbody()))
            data.Missile->Destroy();
}

void MissileDefense::ProcessDrones() {
    for (const DroneData& data : TakeDue(_detectedDrones, &DroneData::DestroyTime, _liveTime))
        if (data.Drone && data.Drone->IsActiveInHierarchy() && data.Drone->Health().IsCapable() &&
            Shoot(*data.Drone->GetComponent<Engine::Rigidbody>()))
            data.Drone->Health().SetValue(0, ImpactDealer::empty);
}

bool MissileDefense::Shoot(const Engine::Rigidbody& body) {
    const Vector3 target = body.WorldCenterOfMass(); // a car's own place is on the ground
    _aimRoot->LookAt(target);
    // A mask of 0 means that nothing blocks a shot.
    if (_aimLayer != 0) {
        const auto hit = Engine::Physics::Linecast(
            _effectStart->Position(), target, {static_cast<std::uint32_t>(_aimLayer), Engine::TriggerQuery::Ignore});
        // The line ends inside the target, so hitting the target's own body is no obstacle.
        if (hit && hit->rigidbody != &body)
            return false;
    }
    if (_shotTrigger) {
        // OnShot reads the position from the trigger, so it must be set before the trigger fires.
        _shotTrigger->targetPos = target;
        _shotTrigger->Trigger();
    }
    _nextReloadTime = _liveTime + _reloadTime;
    // The last shot starts the wait after which the fixed update ends the turret.
    if (--_remainingShotsCount <= 0)
        _selfDestructTime = _liveTime + _selfDestructDelay;
    return true;
}

void MissileDefense::OnDisable() {
    AbstractMissile::OnDisable();
    // Otherwise a reused turret could come back with its reach already shown.
    if (_detectionRadiusEffect)
        _detectionRadiusEffect->SetActive(false);
}

void MissileDefense::OnTurretDeath(const Health::DeathInfo&) {
    Destroy();
    if (NetworkEnviroment::IsHost())
        BattleManager::Instance()->RebuildTargets();
}

void MissileDefense::ResetAim() {
    // Undoes the LookAt that the last shot left behind.
    _aimRoot->SetLocalRotation({});
}

void MissileDefense::ToggleDetectionEffect(bool isEnabled) {
    if (_detectionRadiusEffect && IsFriendlyToViewer(Owner()))
        _detectionRadiusEffect->SetActive(isEnabled);
    // The first call uses up the flag, whether it shows or hides, so only that one stays silent.
    if (!std::exchange(_wasThereBefore, false) && _mountAudioPlayer)
        _mountAudioPlayer->Play();
}

void MissileDefense::OnShot(Vexnet::AbstractTriggerMessage&) {
    ShowShot(_shotTrigger->targetPos);
}

// Needs nothing but the target point, so it works without the queues and the state of the turret.
void MissileDefense::ShowShot(const Vector3& target) {
    _aimRoot->LookAt(target);
    for (BulletTrailsSystem* trail : _trailEffects)
        trail->Emit(_effectStart->Position(), target);
    _muzzleFlash.Show(_effectStart);
    if (_shotAudioPlayer)
        _shotAudioPlayer->Play();
}

void MissileDefenseAimReset::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    // An animator without the turret on its own object is passed over.
    if (auto* defense = animator.GetComponent<MissileDefense>())
        defense->ResetAim();
}

void MissileDefenseToggleDetectionEffect::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&,
                                                       int) {
    if (auto* defense = animator.GetComponent<MissileDefense>())
        defense->ToggleDetectionEffect(true);
}

void MissileDefenseToggleDetectionEffect::OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&,
                                                      int) {
    if (auto* defense = animator.GetComponent<MissileDefense>())
        defense->ToggleDetectionEffect(false);
}

} // namespace Game
