/*
 * Lets a boss alternate between walking and standing to attack. The host runs one timer for both
 * phases and tells the animator when a stand begins or ends; the stand is then read back from the
 * animator, so it is not kept here a second time. During a stand the gun and the air strike open
 * up after delays of their own. Clients only follow: they turn the gun to its target and repeat
 * the halt after the stand.
 */
#include "characters/BossLogic.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/ModificatorsLogic.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"
#include "weapons/missiles/AirStrikeWeapon.h"

namespace Game::CharacterLogic {

using Vexnet::NetworkEnviroment;

REFLECT(BossLogic, AbstractLogic, FIELD(rangeAttackDelay), FIELD(rangeAttackDuration), FIELD(mgDelayFromStart),
        FIELD(asDelayFromStart), FIELD(stopPeriodAfterAttack), FIELD(airstrikeId), FIELD(xRange), FIELD(zRange),
        FIELD(_weapon), FIELD(_airstrikeMuzzleFlashPos))

void BossLogic::SetAttackState(bool value) {
    _c->Animator()->SetBool(_c->animatorLogic->inRangeAttackPoseParam.Id(), value);
}

void BossLogic::OnStart(int& freeNetworkId) {
    // The gun takes the first free id and the air strike those after it. This order must be the
    // same on all devices, or the ids would name different objects.
    NetworkEnviroment::World().ChangeObjectId(*_weapon->NetworkIdentity(), freeNetworkId++);
    // The boss starts in the walking phase with the full delay, so with 10 and 2 seconds it also
    // rests for its first 2 on the host.
    _currentTimer = rangeAttackDelay;
    _airStrike = AbstractWeapon::Spawn(
        {.owner = _c, .spawningIdentity = _c->NetworkIdentity(), .weapon = {.id = airstrikeId}}, freeNetworkId);
    auto* strike = dynamic_cast<AirStrikeWeapon*>(_airStrike);
    if (!strike) {
        Engine::Log::Error("The boss {0} has no air strike", _c->name);
        return;
    }
    strike->AttachMuzzleFlash(_airstrikeMuzzleFlashPos);
    strike->SetupRange(xRange, zRange);
}

void BossLogic::OnDeath(const Health::DeathInfo&) {
    _currentTimer = 0;
    // Only the host sets the pose; without this the boss would stay in its stand after death.
    if (NetworkEnviroment::IsHost())
        SetAttackState(false);
}

void BossLogic::ServerUpdate(bool) {
    bool isAttacking = _c->animatorLogic->InRangeAttackPose();
    // Walking time always runs. The time of a stand runs only once the animator reports that the
    // range was entered, so the way into the pose does not shorten the attack.
    if (!isAttacking || _c->Animator()->GetBool(_c->animatorLogic->enteredAttackRange.Id()))
        _currentTimer -= Engine::Time::FixedDeltaTime();
    if (_currentTimer < 0) {
        // The phase is flipped first, and the timer then gets the length of the new phase.
        isAttacking = !isAttacking;
        _currentTimer = isAttacking ? rangeAttackDuration : rangeAttackDelay;
        SetAttackState(isAttacking);
    }
    // After a stand the timer starts at 10, and the speed stays 0 while it is above 10 - 2 = 8. So
    // the boss rests 2 seconds and walks for the other 8.
    if (isAttacking)
        FireWeapons();
    else
        _c->modificators->speedMul = _currentTimer > rangeAttackDelay - stopPeriodAfterAttack ? 0 : 1;
}

void BossLogic::FireWeapons() {
    // A boss without a fall logic is not held back.
    if (_c->fallLogic && !_c->fallLogic->CanAttack())
        return;
    const GameTime now = NetworkEnviroment::Now();
    // The timer runs down, so a delay from the start is a threshold below the duration: 5 - 4 = 1
    // means the strike comes in the last second. The gun below starts under 5 - 2 = 3.
    if (_airStrike && _currentTimer < rangeAttackDuration - asDelayFromStart && _airStrike->CanAttack(_c))
        _airStrike->Attack(_c, now);
    if (_currentTimer < rangeAttackDuration - mgDelayFromStart && _weapon->CanAttack(nullptr))
        _weapon->Attack(nullptr, now);
}

void BossLogic::ClientUpdate() {
    if (!NetworkEnviroment::IsClient())
        return;
    // A reference, so that clearing it at the end of the stand clears the component's own target.
    Engine::Vector3& target = _weapon->GetComponent<TriggerWeaponShotComponent>()->targetPos;
    if (_c->animatorLogic->InRangeAttackPose()) {
        _wasInAttackState = true;
        if (target != Engine::Vector3()) // it has fired in this stand
            _weapon->GetTransform().LookAt(target);
    } else if (std::exchange(_wasInAttackState, false)) {
        target = {};
        _weapon->GetTransform().SetLocalRotation({});
        // On a client the timer measures just this rest, in frame time. Once it has run out the
        // speed returns to 1, and the check for a value above 0 keeps that from being repeated.
        _currentTimer = stopPeriodAfterAttack;
        _c->modificators->speedMul = 0;
    } else if (_currentTimer > 0 && (_currentTimer -= Engine::Time::DeltaTime()) <= 0) {
        _c->modificators->speedMul = 1;
    }
}

} // namespace Game::CharacterLogic
