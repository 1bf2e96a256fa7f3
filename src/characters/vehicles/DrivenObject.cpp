/*
 * Runs the objects that a hero steers, a car and a hovering drone, and the drone's look. Init
 * gives the parts their network ids and spawns the weapon; OnEnterStarted then places the object
 * and fills it up for a new ride. On the host, the fixed step spends the charge and destroys the
 * object when that runs out, and death clears syncData, which stops the step. DrivenCar and Drone
 * run the base method first and add their own movement. DroneVisualLogic reads the drone's input
 * to lean it, and shows a target on the ground to its driver.
 */
#include "characters/vehicles/DrivenObject.h"

#include "abilities/concrete/MarkTargetAbillity.h"
#include "battle/BattleManager.h"
#include "battle/Room.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/CatchUp.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/VehicleController.h"
#include "characters/vehicles/VehicleSounds.h"
#include "characters/visual/ScreenDistortions.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "core/util/AngleUtils.h"
#include "engine/graphics/Material.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/damage/RigidbodyMaterial.h"
#include "weapons/missiles/MissileVisuals.h"
#include "weapons/missiles/MissileWeapon.h"

#include <algorithm>
#include <cmath>

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(DrivenObject, Utils::FastBehaviour, FIELD(_spawnControlledOffset), FIELD(_health), FIELD(_weaponId),
        FIELD(_vehicleEngineSound, Engine::MayBeMissing), FIELD(_buffsLogic, Engine::MayBeMissing),
        FIELD(_destroyEffectTemplate), FIELD(_weaponUsageCooldown), FIELD(_chargeTime), FIELD(_lowChargeThreshold),
        FIELD(_debuffKillTime))
REFLECT(SyncDrivenObjectComponent, Vexnet::AbstractSyncComponent)
REFLECT(DrivenCar, DrivenObject, FIELD(_controller))
REFLECT(Drone, DrivenObject, FIELD(_rigidbody), FIELD(_addForwardSpeed), FIELD(_addStrafeSpeed),
        FIELD(_droneYRotationSpeed), FIELD(_stopSpeed), FIELD(_startHoverUpForce), FIELD(_standardHoverUpForce),
        FIELD(_droneCastHeight), FIELD(_castStartPoint), FIELD(_castType), FIELD(_boxCastHalfExtents),
        FIELD(_castRadius), FIELD(_ignoreLayers), FIELD(_maxXZSpeed), FIELD(_velocityHeightMin),
        FIELD(_velocityHeightMax), FIELD(_passiveAbilityId))
REFLECT(DroneVisualLogic, Utils::FastBehaviour, FIELD(_drone), FIELD(_model), FIELD(_allyMaterial),
        FIELD(_enemyMaterial), FIELD(_visualAngle), FIELD(_visualAngleChangeSpeed), FIELD(_targetTemplate),
        FIELD(_targetYOffset), FIELD(_targetUpSpeed), FIELD(_smoothTime), FIELD(_smoothTargetSpeed),
        FIELD(_ignoreTargetLayers), FIELD(_targetCastMaxDistance))

bool DrivenObject::SyncData::IsDifferent(const SyncData& other) const {
    // The times are compared as well, so a new ride differs from the last one although both are
    // wasting charge.
    return isWastingCharge != other.isWastingCharge || chargeStartTime != other.chargeStartTime ||
           chargeEndTime != other.chargeEndTime || useCooldown != other.useCooldown;
}

void DrivenObject::SyncData::Fields(Vexnet::Wire& wire) {
    wire.Bool(isWastingCharge);
    // The times travel only while they mean something. Otherwise both the writer and the reader
    // clear them, so that the two sides stay equal.
    if (isWastingCharge) {
        wire.GameTime(chargeStartTime);
        wire.GameTime(chargeEndTime);
    } else {
        chargeStartTime = chargeEndTime = {};
    }
    useCooldown.Fields(wire);
}

void DrivenObject::SetOwner(Character* owner, AbstractAbility& ability) {
    _owner = owner;
    _ability = &ability;
    if (_buffsLogic)
        _buffsLogic->SetOwner(owner);
    // Without a new owner the weapon keeps the one it has.
    if (!_weapon || !owner)
        return;
    _weapon->ApplyOwner(owner, false);
    _weapon->SetGunner(*owner);
}

// networkId is a running counter shared with the caller, so the order of these calls decides which
// part gets which id. From 40 on, an engine sound with its own identity gets 40, the object itself
// 41 and the next part 42; the weapon continues from there. Moving a call shifts all the ids after
// it.
void DrivenObject::Init(Character* owner, AbstractAbility& ability, Vexnet::NetworkIdentity& spawner, int& networkId) {
    _health->onDeath.Add([this](const Health::DeathInfo&) { OnDrivenObjectDeath(); });
    if (_vehicleEngineSound)
        Number(*_vehicleEngineSound, networkId);
    Number(*this, networkId);
    for (Vexnet::NetworkIdentity* part : GetSceneObject().GetComponentsInChildren<Vexnet::NetworkIdentity>(true))
        Number(*part, networkId);
    NetworkEnviroment::World().RegisterObject(GetSceneObject());
    AbstractWeapon::Order order{.owner = owner, .spawningIdentity = &spawner, .abilityOwner = &ability};
    order.weapon.id = _weaponId;
    _weapon = AbstractWeapon::Spawn(order, networkId);
    if (_weapon) {
        _weapon->GetTransform().SetParent(&GetTransform());
        _weapon->GetTransform().SetLocalPosition({});
        _weapon->GetTransform().SetLocalRotation({});
        // Keeps its missiles from hitting the object that fires them. Only colliders on this very
        // object are passed, not those of its children.
        if (const auto* thrower = dynamic_cast<const MissileWeapon*>(_weapon))
            for (const Engine::Collider* own : GetSceneObject().GetComponents<Engine::Collider>())
                thrower->IgnoreCollider(*own);
    }
    DrivenObject::SetOwner(owner, ability); // the rest of what it carries was made for him
    AddEvent(EventType::OnFixedUpdate);
    if (NetworkEnviroment::IsServer() || !_destroyEffectTemplate)
        return;
    // Made once and kept, as the object can be entered and destroyed repeatedly.
    _destroyEffectInstance = &Engine::Instantiate(*_destroyEffectTemplate);
    _destroyEffectInstance->SetActive(false);
}

// An id of 0 means that there is none yet. A part that has one keeps it, so the loop over all
// children in Init can meet the same part again without using up a number.
void DrivenObject::Number(const Engine::Component& part, int& networkId) {
    auto* identity = part.GetComponent<Vexnet::NetworkIdentity>();
    if (identity && identity->objectId == 0)
        identity->objectId = networkId++;
}

// Computed from the synchronised times alone, so it also works where _currentCharge is not
// counted. With a charge from 20 s to 60 s, at 30 s a quarter is gone and 0.75 is left. Outside a
// ride it counts as full.
float DrivenObject::ChargePercentLeft() const {
    if (!syncData.isWastingCharge)
        return 1;
    const GameTime passed = NetworkEnviroment::Now() - syncData.chargeStartTime;
    return 1 - Mathf::Clamp01(passed / (syncData.chargeEndTime - syncData.chargeStartTime));
}

// From 0 to 1, the worse of two troubles. With 2 s in the restricted area of 5 s allowed, the
// first is 0.4; with 0.15 charge left and a threshold of 0.2, the second is 0.25; the result is
// 0.4. Above the threshold the charge adds nothing.
float DrivenObject::Interference() const {
    const auto* buff = _buffsLogic ? _buffsLogic->GetBuff(BuffData::Family::DroneRestrictedArea) : nullptr;
    const float inside = buff ? (NetworkEnviroment::Now() - buff->firstApplyTime).InSeconds() : 0;
    return std::max(Mathf::Clamp01(inside / _debuffKillTime),
                    1 - Mathf::Clamp01(ChargePercentLeft() / _lowChargeThreshold));
}

// The spot that Room finds is raised by the height of the offset. Empty when it finds none, and
// then OnEnterStarted takes the offset from the owner as it is.
std::optional<Vector3> DrivenObject::FindStart(const Character& owner) const {
    constexpr float radius = 0.35f;
    const Vector3 height = Vector3::Up() * _spawnControlledOffset.y;
    const auto ground = Room::Upright(radius, _spawnControlledOffset.y + radius)
                            .Find(owner.WorldPosition(), owner.GetTransform().TransformPoint(_spawnControlledOffset));
    return ground ? std::optional(*ground + height) : std::nullopt;
}

// The same object serves for every ride, so whatever the last one used up is renewed here: health,
// ammunition, charge and cooldown.
void DrivenObject::OnEnterStarted(Character& owner) {
    const Engine::Transform& place = owner.GetTransform();
    GetTransform().SetPositionAndRotation(FindStart(owner).value_or(place.TransformPoint(_spawnControlledOffset)),
                                          place.Rotation());
    _health->Revive();
    if (_vehicleEngineSound)
        _vehicleEngineSound->syncData.isEngineStarted = true;
    if (_weapon)
        _weapon->ResetAmmo(&owner);
    // The charge is kept twice. This one is counted down in fixed steps and decides when the ride
    // ends; the times in syncData tell everybody else how much is left.
    _currentCharge = _chargeTime;
    syncData.isWastingCharge = true;
    syncData.chargeStartTime = NetworkEnviroment::Now();
    syncData.chargeEndTime = NetworkEnviroment::TimeManager().ConvertToGameTime(syncData.chargeStartTime, _chargeTime);
    syncData.useCooldown.Reset();
}

void DrivenObject::OnExitStarted() {
    if (_vehicleEngineSound)
        _vehicleEngineSound->syncData.isEngineStarted = false;
}

void DrivenObject::OnFixedUpdateEvent() {
    if (!NetworkEnviroment::IsHost() || !syncData.isWastingCharge)
        return;
    _currentCharge -= fixedDeltaTime;
    if (_currentCharge <= 0)
        Destruct();
    CheckRestrictedArea();
    // Whom it hits is its driver's doing, unless somebody else throws it.
    RigidbodyMaterial* material = GetComponent<RigidbodyMaterial>();
    if (material && _owner && !material->GetImpactDealer())
        material->SetImpactDealer({_owner.Get(), material->DamageType()});
    // ApplyActionInput asks only whether there is a cooldown, not whether it is over, so without
    // this reset the weapon would fire once in a ride.
    if (syncData.useCooldown.hasCooldown && syncData.useCooldown.IsOver())
        syncData.useCooldown.Reset();
}

// It is destroyed after the same _debuffKillTime by which Interference measures, so the
// disturbance is at its full 1 just when the object goes. The movement is free again once the buff
// is gone.
void DrivenObject::CheckRestrictedArea() {
    const auto* buff = _buffsLogic ? _buffsLogic->GetBuff(BuffData::Family::DroneRestrictedArea) : nullptr;
    _isMovementRestricted = buff && _buffsLogic->HasRestriciton(BuffData::Restrictions::Move);
    if (buff && HasPassed(buff->firstApplyTime, _debuffKillTime))
        Destruct();
}

void DrivenObject::ApplyActionInput(const PlayerActionInput& input) {
    Character* owner = Owner();
    // While it can't move, it ignores its buttons too, including the one that destroys it.
    if (_isMovementRestricted || !owner)
        return;
    if (input.firstAbilityButton && _weapon && _ability->CanUse(*owner) && !syncData.useCooldown.hasCooldown &&
        _weapon->CanAttack(owner)) {
        _weapon->Attack(owner, NetworkEnviroment::Now());
        syncData.useCooldown.SetCooldown(_weaponUsageCooldown);
    }
    // This is how the driver gets out: PressQueue does not queue the context button in a seat but
    // passes it on to here.
    if (input.contextButton)
        Destruct();
}

void DrivenObject::OnDrivenObjectDeath() {
    // Deaths that are only replayed while catching up show no effect.
    if (!NetworkEnviroment::IsServer() && _destroyEffectInstance && !Vexnet::CatchUp::IsRunning()) {
        _destroyEffectInstance->GetTransform().SetPosition(GetDestroyEffectPosition());
        // Switching it off first restarts an effect that is still active from the last death.
        _destroyEffectInstance->SetActive(false);
        _destroyEffectInstance->SetActive(true);
    }
    if (!NetworkEnviroment::IsHost())
        return;
    OnExitStarted();
    // Ends the waste of charge, so OnFixedUpdateEvent returns at its first check until the next
    // ride.
    syncData = {};
    SetObjectActive(false);
}

float DrivenCar::MaxXZSpeed() const {
    // From kilometres per hour to metres per second: 72 becomes 20.
    return _controller->MaxSpeed() / 3.6f;
}

// A car has no use for strafe. When restricted it gets an explicit zero input, the same as on
// leaving it.
void DrivenCar::ApplyInput(const PlayerInput& input) {
    if (!NetworkEnviroment::IsHost())
        return;
    if (_isMovementRestricted)
        _controller->ApplyInput(0, 0, true);
    else
        _controller->Drive(input.speed, input.direction);
}

void DrivenCar::OnEnterStarted(Character& owner) {
    DrivenObject::OnEnterStarted(owner);
    // Otherwise it would start with the motion left from its last ride.
    _controller->Rigidbody().velocity = _controller->Rigidbody().angularVelocity = {};
}

void DrivenCar::OnExitStarted() {
    DrivenObject::OnExitStarted();
    _controller->ApplyInput(0, 0, true);
}

void DrivenCar::OnFixedUpdateEvent() {
    DrivenObject::OnFixedUpdateEvent();
    // A share of the top speed, not a time: 18 of 72 gives 0.25.
    if (_vehicleEngineSound && NetworkEnviroment::IsHost())
        _vehicleEngineSound->syncData.time = _controller->Speed() / _controller->MaxSpeed();
}

// Read from the ability's data and not from the spawned ability, so it needs no Init. 0 when the
// drone has no ability of this kind.
float Drone::DetectionRadius() const {
    const AbilityData* data = AbilityIdExtensions::GetData(_passiveAbilityId);
    const auto* marking = data ? dynamic_cast<const MarkTargetAbillity*>(data->asset) : nullptr;
    return marking ? marking->DetectionRadius() : 0;
}

void Drone::SetOwner(Character* owner, AbstractAbility& ability) {
    DrivenObject::SetOwner(owner, ability);
    if (!_passiveAbility || !owner)
        return;
    _passiveAbility->ApplyOwner(*owner);
    CarryPassiveAbility(); // the owner took it
}

void Drone::CarryPassiveAbility() {
    _passiveAbility->GetTransform().SetParent(&GetTransform());
    _passiveAbility->GetTransform().SetLocalPosition({});
}

// The visual and the passive ability take their ids before the base does, and the base then skips
// the visual. The ability is attached only at the end, after the base has gone through the
// children.
void Drone::Init(Character* owner, AbstractAbility& ability, Vexnet::NetworkIdentity& spawner, int& networkId) {
    if (const auto* visual = GetSceneObject().GetComponentInChildren<DroneVisualLogic>(true)) {
        _visualInstance = &visual->GetTransform();
        Number(*visual, networkId);
    }
    if (_passiveAbilityId.IsValidValue()) {
        CharacterSpawnData::Ability order;
        order.id = _passiveAbilityId;
        _passiveAbility = owner ? AbstractAbility::Spawn(*owner, order, networkId)
                                : AbstractAbility::Spawn(spawner, order, networkId, 0);
    }
    DrivenObject::Init(owner, ability, spawner, networkId);
    if (_passiveAbility)
        CarryPassiveAbility();
}

void Drone::ApplyInput(const PlayerInput& input) {
    if (!NetworkEnviroment::IsHost())
        return;
    // Not a direction in space: x is strafe, y the yaw in degrees and z the speed. Fly and
    // DroneVisualLogic read it this way.
    _inputDirection = {input.strafe, Utils::AngleUtils::Normalize360(input.direction), input.speed};
    // The yaw stays, so a restricted drone can still turn on the spot.
    if (_isMovementRestricted)
        _inputDirection = {0, _inputDirection.y, 0};
}

void Drone::OnEnterStarted(Character& owner) {
    DrivenObject::OnEnterStarted(owner);
    _rigidbody->velocity = {};
    _state = State::Start;
    // With the owner's yaw it does not swing round when it begins to fly.
    _inputDirection = {0, owner.GetTransform().Rotation().Yaw(), 0};
}

void Drone::OnFixedUpdateEvent() {
    DrivenObject::OnFixedUpdateEvent();
    Character* owner = Owner();
    // Asked after the base step, which may just have destroyed it.
    if (!NetworkEnviroment::IsHost() || IsDead() || !owner)
        return;
    if (_vehicleEngineSound)
        _vehicleEngineSound->syncData.time = _rigidbody->velocity.Magnitude() / _maxXZSpeed;
    // Until its owner is inside, it rises beside him and turns with him, without input or passive
    // ability. The step that sees him inside still ends here, so Fly begins with the next one.
    if (_state == State::Start) {
        if (owner->InsideControllable())
            _state = State::Normal;
        Hover(_startHoverUpForce);
        _rigidbody->MoveRotation(owner->GetTransform().Rotation());
        return;
    }
    Fly();
    if (_passiveAbility)
        _passiveAbility->UpdateLogic(*owner);
}

// The cast starts above the body, so that ground right beneath it is not missed, and reaches
// _droneCastHeight below it. The force grows as the drone sinks: with a cast height of 2, ground
// 1.5 below and a force of 40, it is (1 - 0.75) * 40 = 10. Without ground the height counts as the
// full cast height, which gives no force, and the drone falls.
void Drone::Hover(float upForce) {
    const Vector3 top = _rigidbody->Position() + Vector3::Up() * _castStartPoint;
    const float length = _castStartPoint + _droneCastHeight;
    const Engine::PhysicsFilter filter{~_ignoreLayers, Engine::TriggerQuery::Ignore};
    const auto ground = _castType == CastType::Sphere
                            ? Engine::Physics::SphereCast(top, _castRadius, -Vector3::Up(), length, filter)
                            : Engine::Physics::BoxCast(top, _boxCastHalfExtents, _rigidbody->Rotation(), -Vector3::Up(),
                                                       length, filter);
    const float height = ground ? _rigidbody->Position().y - ground->point.y : _droneCastHeight;
    if (height < _droneCastHeight)
        _rigidbody->AddForce(Vector3::Up() * ((1 - height / _droneCastHeight) * upForce));
}

void Drone::Fly() {
    _rigidbody->MoveRotation(Quaternion::Slerp(_rigidbody->Rotation(), Quaternion::Euler(0, _inputDirection.y, 0),
                                               fixedDeltaTime * _droneYRotationSpeed));
    Hover(_standardHoverUpForce);
    if (_inputDirection.x != 0 || _inputDirection.z != 0) {
        const Vector3 push{_inputDirection.x * _addStrafeSpeed, 0, _inputDirection.z * _addForwardSpeed};
        // The push follows the way the drone faces, and as an acceleration it does not depend on
        // its mass.
        _rigidbody->AddForce(_rigidbody->Rotation() * push, Engine::ForceMode::Acceleration);
    } else if (_isMovementRestricted) {
        _rigidbody->velocity = {};
    } else {
        // Slows only the horizontal motion and leaves the vertical to Hover. With a step of 0.02 s
        // and a stop speed of 5, 0.9 of the velocity is left each time. The clamp keeps a large
        // stop speed from reversing the flight.
        const float left = 1 - Mathf::Clamp01(fixedDeltaTime * _stopSpeed);
        _rigidbody->velocity.x *= left;
        _rigidbody->velocity.z *= left;
    }
    LimitVelocity();
}

// The height has its own limits first, but then counts in the total as well. With a maximum of 10,
// 12 sideways and 9 upwards make 15, so both are scaled by 2/3, to 8 and 6.
void Drone::LimitVelocity() {
    Vector3& velocity = _rigidbody->velocity;
    velocity.y = std::clamp(velocity.y, _velocityHeightMin, _velocityHeightMax);
    const float speed = velocity.Magnitude();
    if (speed > _maxXZSpeed)
        velocity = velocity * (_maxXZSpeed / speed);
}

void DroneVisualLogic::Awake() {
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
    if (NetworkEnviroment::IsServer() || !_targetTemplate)
        return;
    // Asked for only where there is a target, so OnUpdateEvent can use _targetInstance without a
    // check.
    AddEvent(EventType::OnUpdate);
    _targetInstance = &Engine::Instantiate(*_targetTemplate);
    _targetInstance->SetActive(false);
}

void DroneVisualLogic::OnEnable() {
    FastBehaviour::OnEnable();
    // Chosen anew each time it is enabled, as the owner may be another one by then.
    if (!NetworkEnviroment::IsServer())
        _model->sharedMaterial = IsFriendlyToViewer(_drone->Owner()) ? _allyMaterial : _enemyMaterial;
}

void DroneVisualLogic::OnDisable() {
    FastBehaviour::OnDisable();
    if (_targetInstance)
        _targetInstance->SetActive(false);
}

void DroneVisualLogic::OnFixedUpdateEvent() {
    const Vector3& input = _drone->InputDirection();
    // The lean follows the input, not the real speed. With an angle of 20, full forward pitches it
    // by 20 degrees and full strafe to the right rolls it by -20. Before normal flight it returns
    // to level.
    const Quaternion lean = _drone->CurrentState() == Drone::State::Normal
                                ? Quaternion::Euler(input.z * _visualAngle, 0, -input.x * _visualAngle)
                                : Quaternion();
    GetTransform().SetLocalRotation(
        Quaternion::Slerp(GetTransform().LocalRotation(), lean, fixedDeltaTime * _visualAngleChangeSpeed));
}

void DroneVisualLogic::OnUpdateEvent() {
    const Character* owner = _drone->Owner();
    const bool isOwn = owner && owner->battleLogic->isLocal;
    if (_targetInstance->IsActiveSelf() != isOwn)
        _targetInstance->SetActive(isOwn);
    // On other devices the drone neither disturbs the picture nor shows its target.
    if (!isOwn)
        return;
    DroneDistortion::ApplyDistortion(_drone->Interference());
    MoveTarget();
}

// Over a gap it stays where it is.
void DroneVisualLogic::MoveTarget() {
    const auto ground = Engine::Physics::Raycast(WorldPosition(), -Vector3::Up(), _targetCastMaxDistance,
                                                 {~_ignoreTargetLayers, Engine::TriggerQuery::Ignore});
    if (!ground)
        return;
    Engine::Transform& target = _targetInstance->GetTransform();
    // Covers a share of the way in each frame: 0.02 s at a speed of 10 is a fifth. The height from
    // this step is replaced by the next one, which smooths it separately and keeps its velocity in
    // _targetVelocity between frames.
    Vector3 place = Vector3::Lerp(target.Position(), ground->point, Mathf::Clamp01(deltaTime * _smoothTargetSpeed));
    place.y = Mathf::SmoothDamp(target.Position().y, ground->point.y + _targetYOffset, _targetVelocity, _smoothTime,
                                _targetUpSpeed, deltaTime);
    target.SetPosition(place);
    // Only the yaw is taken, so the target stays flat while the drone leans.
    target.SetRotation(Quaternion::Euler(0, GetTransform().Rotation().Yaw(), 0));
}

} // namespace Game
