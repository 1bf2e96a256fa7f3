/*
 * Turns a mounted gun with its gunner's yaw, tilts it by itself towards the nearest enemy in sight
 * and takes it through bursts, each run to its end being followed by cooling. Input sets flags and
 * the speed of the horizontal joint; the fixed step then aims, fires and looks after the joints,
 * and leaves the progress in syncData, from which the smoke is switched. The joints hold the gun
 * together: once one is gone its health is set to 0, and its death throws the parts off. A second,
 * simpler gun needs no gunner and fires whenever its weapon can.
 */
#include "characters/vehicles/MachineGun.h"

#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/CharacterConstraint.h"
#include "characters/HealthLogic.h"
#include "characters/geometry/EllipticCone.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/Vehicle.h"
#include "content/buffs/BuffData.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>
#include <cmath>

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

// _vehicle alone is marked as one that may be missing: a gun standing by itself has none, and
// CanEnter then asks for no speed.
REFLECT(MachineGun, Controllable, FIELD(_fireTime), FIELD(_reloadTime), FIELD(_machineGun), FIELD(_horizontalJoint),
        FIELD(_horizontalAngularSpeed), FIELD(_aimLayer), FIELD(_verticalJoint), FIELD(_stay), FIELD(_verticalAimRoot),
        FIELD(_verticalAimAngularSpeed), FIELD(_verticalAimCone), FIELD(_defaultVerticalRotation),
        FIELD(_breakRigidbodies), FIELD(_breakRoots), FIELD(_vehicle, Engine::MayBeMissing),
        FIELD(_speedEnterThreshold), FIELD(_heatSmokeTemplate), FIELD(_heatSmokeRoot))
REFLECT(SyncMachineGunComponent, Vexnet::AbstractSyncComponent)
REFLECT(HelicopterGun, Utils::FastBehaviour, FIELD(_weapon))

bool MachineGun::SyncData::IsDifferent(const SyncData& other) const {
    // With a burst of 3 seconds, 0.001 is 3 milliseconds of it.
    return isReloading != other.isReloading || std::abs(useProgress - other.useProgress) > 0.001f;
}

void MachineGun::SyncData::Fields(Vexnet::Wire& wire) {
    wire.Bool(isReloading);
    // The range is 0 to 1, which UpdateWeapon keeps to with its max and min.
    wire.Float(useProgress, 8, 0, 1);
}

void SyncMachineGunComponent::Apply(MachineGun::SyncData& from, MachineGun::SyncData& to, float t) {
    // The flag can't be blended, so it is taken from the later end, while the progress glides:
    // from 0.4 to 0.6 at t 0.5 gives 0.5.
    Record() = {to.isReloading, Mathf::Lerp(from.useProgress, to.useProgress, t)};
}

void MachineGun::Awake() {
    _horizontal = _horizontalJoint;
    _vertical = _verticalJoint;
    _verticalRotation = _defaultVerticalRotation;
    // Added on clients too; OnDeath itself stops there after setting _isDead.
    Health()->onDeath.Add([this](const Health::DeathInfo&) { OnDeath(); });
    if (!NetworkEnviroment::IsServer()) {
        AddEvent(EventType::OnUpdate);
        if (_heatSmokeTemplate)
            _heatSmokeInstance = &Engine::Instantiate(*_heatSmokeTemplate, _heatSmokeRoot);
    }
    if (NetworkEnviroment::IsClientBehaviour(NetworkIdentity())) {
        for (Engine::Transform* root : _breakRoots)
            root->SetParent(nullptr);
        // The server moves them.
        Engine::Destroy(_horizontalJoint);
        // With the joints gone, ApplyInput and AimVertically return at once on a client, so
        // nothing there works against what the server sends.
        Engine::Destroy(_verticalJoint);
    }
    // One that is switched off is left so; switching it off and on would wake it by mistake.
    if (_stay && _stay->IsActiveSelf()) {
        _stay->SetActive(false);
        _stay->SetActive(true);
    }
}

void MachineGun::ApplyInput(const PlayerInput& input) {
    if (!_horizontal)
        return;
    const float yaw = _horizontal->GetTransform().Rotation().Yaw();
    // The shortest way round: from 350 to 10 degrees it is 20, not -340. Times 6 that is 120, cut
    // to 60 at the default speed; 5 degrees give 30. Full speed thus ends at 10 degrees, where the
    // turning animation stops as well.
    const float delta = Mathf::DeltaAngle(yaw, input.direction);
    const float turn = std::abs(delta) <= 10 ? 0 : std::copysign(1.0f, delta);
    // Slower at the end, so that it can be laid on a target.
    _horizontal->Drive(std::clamp(delta * 6, -_horizontalAngularSpeed, _horizontalAngularSpeed));
    if (Character())
        Character()->Animator()->SetFloat(Character()->animatorLogic->turnParam.Id(), turn);
}

void MachineGun::ApplyActionInput(const PlayerActionInput& input) {
    // Kept once set, so a later input without the button doesn't undo the wish to leave.
    // OnEnterStarted clears it for the next gunner.
    _shouldCharacterExit |= input.contextButton;
    // A burst can't be started anew or cut short by the button. Held through the cooling, it
    // starts the next burst as soon as that is over.
    if (!input.firstAbilityButton || _isFiring || _isReloading)
        return;
    _isFiring = true;
    // _time runs on while the gun is idle, so it has to start from 0 here.
    _time = 0;
    if (TutorialLogic* tutorial = TutorialLogic::Current();
        tutorial && Character() && Character()->battleLogic->isLocal)
        tutorial->IsMachineGunFiring = true;
}

bool MachineGun::CanEnter(const Game::Character* character) const {
    const TutorialLogic* tutorial = TutorialLogic::Current();
    // During the tutorial the gun can be entered only in the step that asks for it. A car moving
    // at just the threshold still lets a gunner in.
    return !(tutorial && tutorial->State() != TutorialState::EnterMachineGun) && Controllable::CanEnter(character) &&
           !_isDead && !(_vehicle && _vehicle->Speed() > _speedEnterThreshold);
}

bool MachineGun::ShouldExit() const {
    return _shouldCharacterExit || _isDead ||
           (Character() && Character()->buffLogic &&
            Character()->buffLogic->HasRestriciton(BuffData::Restrictions::Move));
}

void MachineGun::OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) {
    Controllable::OnEnterStarted(character, entrance);
    // A new gunner finds the gun cooled and loaded, even if the last one left it cooling.
    _shouldCharacterExit = _isFiring = _isReloading = false;
    if (_machineGun)
        _machineGun->ResetAmmo(&character);
}

void MachineGun::OnExitFinished() {
    Controllable::OnExitFinished();
    // Ends the burst with its gunner. No cooling follows, as that begins only when a burst runs
    // its full time.
    _isFiring = false;
}

void MachineGun::OnCharacterDeath() {
    Controllable::OnCharacterDeath();
    _isFiring = false;
}

void MachineGun::OnClientCharacterEnter(Game::Character& character) {
    Controllable::OnClientCharacterEnter(character);
    if (_machineGun)
        _machineGun->SetGunner(character);
}

void MachineGun::OnFixedUpdateEvent() {
    Controllable::OnFixedUpdateEvent();
    // Past this point a dead gun would take its missing joints for a fresh break and set its
    // health to 0 at each step.
    if (_isDead)
        return;
    AimVertically();
    UpdateWeapon();
    UpdateJoints();
}

std::optional<float> MachineGun::FindTargetTilt() const {
    if (!HasSomeoneInside() || !_verticalAimCone)
        return {};
    const Vector3 eye = _verticalAimCone->WorldPosition();
    const Engine::PhysicsFilter walls{_aimLayer, Engine::TriggerQuery::Ignore};
    // An eye stuck in a wall sees nothing, so the gun can't aim from inside it.
    if (Engine::Physics::CheckSphere(eye, 0.1f, walls))
        return {};
    std::optional<float> tilt;
    float nearest = 0;
    for (const Engine::Ref<BattleEntity>& entity : *NetworkEnviroment::World().GetComponents<BattleEntity>()) {
        if (!entity || !entity->IsActiveAndEnabled() || entity->teamId == Character()->Team())
            continue;
        const float distance = Vector3::Distance(entity->WorldPosition(), WorldPosition());
        // nearest means something only once tilt is set. Farther entities are dropped here, before
        // any cast; at equal distance the first one stays.
        if (tilt && distance >= nearest)
            continue;
        for (int i = 0; i < entity->GetAimTargetsCount(); ++i) {
            const Vector3 target = entity->GetAimTarget(i)->Position();
            if (!_verticalAimCone->IsInside(target) || Engine::Physics::Linecast(eye, target, walls))
                continue;
            const Vector3 local = _verticalAimRoot->InverseTransformPoint(target);
            // Upwards is negative: a target at local y 1 and z 1 gives -45. The first aim target
            // in sight decides for its entity, even if another is closer.
            tilt = -std::atan2(local.y, local.z) * Mathf::RadToDeg;
            nearest = distance;
            break;
        }
    }
    return tilt;
}

void MachineGun::AimVertically() {
    if (!_vertical)
        return;
    const float step = FindTargetTilt().value_or(_defaultVerticalRotation) - _verticalRotation;
    // The limit is per fixed step and not scaled by time: at 0.1, going from 0 to -45 takes 450
    // steps. Without a target it goes back to the default tilt at the same pace.
    _verticalRotation += std::clamp(step, -_verticalAimAngularSpeed, _verticalAimAngularSpeed);
    _vertical->DriveTo(_verticalRotation);
}

void MachineGun::UpdateWeapon() {
    _time += fixedDeltaTime;
    syncData.useProgress = 1;
    if (_isFiring) {
        // Falls from 1 to 0: 1.5 seconds into a burst of 3 it is 0.5. The cooling below climbs
        // back from 0 to 1 on the same clock.
        syncData.useProgress = std::max(0.0f, 1 - _time / _fireTime);
        if (_time >= _fireTime) {
            _time = 0;
            _isFiring = false;
            // syncData is set here as well, because the return skips the last line. Progress stays
            // at 0 for this step, and cooling counts from the next.
            _isReloading = syncData.isReloading = true;
            return;
        }
    }
    if (_isReloading) {
        syncData.useProgress = std::min(1.0f, _time / _reloadTime);
        if (_time >= _reloadTime) {
            _time = 0;
            _isReloading = false;
            if (_machineGun)
                _machineGun->ResetAmmo(Character());
        }
    }
    if (_isFiring && _machineGun && _machineGun->CanAttack(Character()))
        _machineGun->Attack(Character(), NetworkEnviroment::Now());
    syncData.isReloading = _isReloading;
}

void MachineGun::UpdateJoints() {
    if (!_horizontal || !_vertical) {
        // A joint that is gone has been broken off, which ends the gun. OnDeath is subscribed to
        // this health.
        Health()->SetValue(0, ImpactDealer::Physics());
        return;
    }
    if (!HasSomeoneInside()) {
        // Without a gunner nobody corrects the speed, and the last one set would keep the gun
        // turning.
        _horizontal->Drive(0);
        return;
    }
    // Physics may put resting bodies to sleep, and a sleeping one wouldn't follow its joint.
    _horizontal->Wake();
    _vertical->Wake();
}

void MachineGun::OnDeath() {
    _isDead = true;
    if (NetworkEnviroment::IsClientBehaviour(NetworkIdentity()))
        return;
    syncData.isReloading = false; // it smokes no longer
    if (Character() && Character()->Constraint())
        Character()->Constraint()->SetParent(nullptr, 0); // it falls without its gunner
    // The joints go first, so that the parts are free when they are thrown. The sides alternate,
    // beginning with the right.
    Engine::Destroy(_horizontal.Get());
    Engine::Destroy(_vertical.Get());
    float side = 1;
    for (Engine::Rigidbody* part : _breakRigidbodies) {
        ThrowOff(*part, side);
        side = -side;
    }
}

// What hung on its joint falls beside the gun and lies there.
void MachineGun::ThrowOff(Engine::Rigidbody& part, float side) {
    const Engine::Transform& place = part.GetTransform();
    part.GetTransform().SetParent(nullptr);
    // Must come before the velocities, as a kinematic body doesn't take them.
    part.isKinematic = false;
    part.useGravity = true;
    // side is 1 or -1: with 1 it flies 2 to its right and 3 up, with -1 to its left, and its spin
    // turns round too.
    part.velocity = place.Right() * (2 * side) + Vector3::Up() * 3;
    part.angularVelocity = place.Forward() * (-4 * side);
    for (Engine::Collider* collider : part.GetSceneObject().GetComponents<Engine::Collider>())
        collider->SetEnabled(true);
}

void MachineGun::OnUpdateEvent() {
    // Acts only on a change. _isHeatEffectActive starts as true and isReloading as false, so the
    // first call switches the new smoke off.
    if (syncData.isReloading == _isHeatEffectActive)
        return;
    _isHeatEffectActive = syncData.isReloading;
    if (_heatSmokeInstance)
        _heatSmokeInstance->SetEmitting(_isHeatEffectActive);
}

void HelicopterGun::Awake() {
    // On a client the step isn't subscribed, so the shots are decided elsewhere.
    if (!NetworkEnviroment::IsClientBehaviour(GetComponent<Vexnet::NetworkIdentity>()))
        AddEvent(EventType::OnFixedUpdate);
}

void HelicopterGun::OnFixedUpdateEvent() {
    if (_weapon->CanAttack(nullptr))
        _weapon->Attack(nullptr, NetworkEnviroment::Now());
}

} // namespace Game
