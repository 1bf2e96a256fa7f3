/*
 * Two abilities push their owner with a series of impulses, one per physics step: a jump with
 * explosions at its start and its end, and a crouched slide. Each starts a routine from Use and
 * marks its thrust in a synced flag that only the host writes. The visual side reads the flag.
 * Jetpack draws the fire for both, and it finds the slide through the owner's dash.
 */
#include "abilities/concrete/JetpackAbilities.h"

#include "abilities/concrete/AbilityUtils.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/Explodable.h"
#include "weapons/WeaponTriggers.h"

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(AbstractThrustAbility, ChanceAbility, FIELD(_syncBoolVar), FIELD(_soundTrigger, Engine::MayBeMissing),
        FIELD(_soundPlayer, Engine::MayBeMissing))
REFLECT(Jetpack, AbstractThrustAbility, FIELD(_detonatorWeaponId), FIELD(_spineWeaponHolderIndex),
        FIELD(_jumpDirection), FIELD(_jumpForce), FIELD(_jumpTime), FIELD(_jumpCurve), FIELD(_jumpFireTemplate),
        FIELD(_slideFireTemplate), FIELD(_jumpExlosionTrigger), FIELD(_jumpExplosion),
        FIELD(_groundingExplosionTrigger), FIELD(_groundingExplosion), FIELD(_horizontalForceDependsOnMovementVelocity))
REFLECT(JetpackSlide, AbstractThrustAbility, FIELD(_slideForce), FIELD(_slideDuration), FIELD(_crouchExtraDelay),
        FIELD(_slideCurve), FIELD(_startSlideJump))

namespace {

// Weapons hang aslant on the back, a jetpack upright.
void Place(Engine::SceneObject* thing, bool isShown, const Engine::Transform& back) {
    if (!thing)
        return;
    // It is placed even while hidden, so it is in the right spot as soon as it appears.
    thing->SetActive(isShown);
    thing->GetTransform().SetPositionAndRotation(back.Position(),
                                                 back.GetParent()->Rotation() * Engine::Quaternion::Euler(0, 90, 0));
}

} // namespace

void AbstractThrustAbility::SpawnParts(Character*, Vexnet::NetworkIdentity&, int&) {
    // Clients hear the sound through the trigger, which PlaySound fires on a server.
    if (_soundTrigger && NetworkEnviroment::IsClient())
        _soundTrigger->OnTrigger.Add(this, &AbstractThrustAbility::OnSound);
}

// Without a synced variable the answer is always no, so the fires stay dark although the pushes
// still happen.
bool AbstractThrustAbility::IsThrusting() const {
    return _syncBoolVar && _syncBoolVar->GetValue(0);
}

void AbstractThrustAbility::SetThrusting(bool value) {
    if (_syncBoolVar && NetworkEnviroment::IsHost())
        _syncBoolVar->SetValue(0, value);
}

void AbstractThrustAbility::OnDisable() {
    ChanceAbility::OnDisable();
    // Being disabled in mid-thrust would otherwise leave the flag set and the fire burning.
    SetThrusting(false);
}

void AbstractThrustAbility::PlaySound() {
    // A dedicated server has nobody to listen and only passes the event on; elsewhere the clip is
    // played directly.
    if (NetworkEnviroment::IsServer()) {
        if (_soundTrigger)
            _soundTrigger->Trigger();
    } else if (_soundPlayer) {
        _soundPlayer->Play();
    }
}

void AbstractThrustAbility::UpdateVisual(Character& owner) {
    const Engine::Transform* back = AbilityUtils::SpineBone(owner, 0);
    if (_soundPlayer && back)
        _soundPlayer->GetTransform().SetPosition(back->Position());
}

// The impulse is given in the owner's space and turned into the world's here, so z means where he
// faces at this very step.
void AbstractThrustAbility::Push(Character& owner, const Vector3& impulse) {
    owner.PBController()->AddForce(owner.GetTransform().TransformDirection(impulse), Engine::ForceMode::Impulse);
}

void Jetpack::SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) {
    AbstractThrustAbility::SpawnParts(owner, spawner, networkId);
    _detonatorWeapon = SpawnWeapon(_detonatorWeaponId, owner, spawner, networkId);
    // Without the weapon there are no fires and no listeners for the explosions. Place and
    // OnDisable cope with the null fires.
    if (!_detonatorWeapon)
        return;
    _jumpFire = AbilityUtils::MakeHidden(_jumpFireTemplate);
    _slideFire = AbilityUtils::MakeHidden(_slideFireTemplate);
    AbilityUtils::ListenOnClients(_jumpExplosion, _jumpExlosionTrigger);
    AbilityUtils::ListenOnClients(_groundingExplosion, _groundingExplosionTrigger);
}

void Jetpack::OnDisable() {
    AbstractThrustAbility::OnDisable();
    for (const auto& fire : {_jumpFire, _slideFire})
        if (fire)
            fire->SetActive(false);
}

void Jetpack::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    AbstractThrustAbility::Use(owner, cooldownMult, input);
    StartRoutine(Thrust(&owner));
}

// In the owner's space.
Vector3 Jetpack::Direction(const Character& owner) const {
    const PlayerInput& input = owner.input->input;
    // In this mode slanted input is no stronger than straight input, since the vector is brought
    // to length 1.
    if (_horizontalForceDependsOnMovementVelocity)
        return Vector3(input.strafe, 0, input.speed).Normalized();
    const auto sign = [](float value) {
        return value < 0 ? -1.0f : 1.0f;
    };
    // Only the signs count here. Strafe may be 0, but forward never is: standing still gives (0,
    // 0, 1), so he jumps ahead, and a slight lean to the left gives (-1, 0, 1), which is longer
    // than 1.
    return {input.strafe == 0 ? 0 : sign(input.strafe), 0, sign(input.speed)};
}

// The reference is passed by value, so the routine has its own across the waits. The owner may
// vanish during any of them and is tested after each.
Engine::Routine Jetpack::Thrust(Engine::Ref<Character> owner) {
    constexpr float longestFlight = 10; // seconds
    const float step = Engine::Time::FixedDeltaTime();
    const auto explode = [&](Explodable* explosion, TriggerExplodableComponent* trigger) {
        const Engine::Transform& place = owner->GetTransform();
        AbilityUtils::Explode(explosion, trigger, place.Position(), place.Rotation(), *owner);
    };
    PlaySound();
    SetThrusting(true);
    explode(_jumpExplosion, _jumpExlosionTrigger);
    // A jump time of 0 skips the loop and with it the division by _jumpTime. Otherwise the curve
    // is read by the share of the time that has passed, at 0.25 after a quarter.
    for (float time = 0; time < _jumpTime; time += step) {
        co_await Engine::FixedStep();
        if (!owner)
            co_return;
        const Vector3 impulse = Direction(*owner) * _jumpDirection.z + Vector3::Up() * _jumpDirection.y;
        // Multiplying by the step makes the sum independent of the physics rate: a force of 100
        // under a flat curve of 1 gives 2 per step of 0.02 seconds, and about 100 over a whole
        // second.
        Push(*owner, impulse * (_jumpForce * _jumpCurve.Evaluate(time / _jumpTime) * step));
    }
    SetThrusting(false);
    // The landing is awaited with a limit. After 10 seconds the loop ends as well, and the second
    // explosion happens even if he is still in the air.
    for (float time = 0; time < longestFlight; time += step) {
        co_await Engine::FixedStep();
        if (!owner || owner->CurrentControllable()) // such as a car, where he lands softly
            co_return;
        if (owner->PBController()->IsGrounded())
            break;
    }
    explode(_groundingExplosion, _groundingExplosionTrigger);
}

void Jetpack::UpdateVisual(Character& owner) {
    AbstractThrustAbility::UpdateVisual(owner);
    const Engine::Transform* back = AbilityUtils::SpineBone(owner, _spineWeaponHolderIndex);
    if (!back)
        return;
    const bool isShown = AbilityUtils::ShowsAssets(owner);
    // The cast gives null when the dash is some other ability, and then no slide fire is shown.
    const auto* slide = owner.dash ? dynamic_cast<JetpackSlide*>(owner.dash->Ability()) : nullptr;
    Place(_detonatorWeapon ? &_detonatorWeapon->GetSceneObject() : nullptr, isShown, *back);
    Place(_jumpFire.Get(), isShown && IsThrusting(), *back);
    Place(_slideFire.Get(), isShown && slide && slide->IsThrusting(), *back);
}

void JetpackSlide::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    AbstractThrustAbility::Use(owner, cooldownMult, input);
    StartRoutine(Slide(&owner));
}

void JetpackSlide::OnDisable() {
    AbstractThrustAbility::OnDisable();
    StandUp(); // he may have taken another ability on the way
}

void JetpackSlide::StandUp() {
    // The character is remembered apart from the routine, so crouching can be undone from outside
    // it. Emptying the reference makes a second call harmless.
    if (_sliding)
        _sliding->movement->sync.isCrouching = false;
    _sliding = {};
}

Engine::Routine JetpackSlide::Slide(Engine::Ref<Character> owner) {
    constexpr float noInput = 0.0001f;
    const float step = Engine::Time::FixedDeltaTime();
    PlaySound();
    owner->movement->sync.isCrouching = true;
    _sliding = owner;
    SetThrusting(true);
    // The opening push is a single impulse and is not scaled by the step, unlike those in the
    // loop.
    Push(*owner, _startSlideJump);
    for (float time = 0; time < _slideDuration; time += step) {
        co_await Engine::FixedStep();
        if (!owner)
            co_return;
        const PlayerInput& input = owner->input->input;
        const Vector3 direction(input.strafe, 0, input.speed);
        // Without input he slides forward. Otherwise the length of the input counts, so a stick
        // pushed halfway gives half the force.
        Push(*owner, (direction.Magnitude() <= noInput ? Vector3::Forward() : direction) *
                         (_slideForce * _slideCurve.Evaluate(time / _slideDuration) * step));
    }
    co_await Engine::Seconds(_crouchExtraDelay);
    // StandUp tests its own reference, so the owner need not be checked after the delay. The flag
    // is cleared after it too, which keeps the slide fire lit until he stands.
    StandUp();
    SetThrusting(false);
}

} // namespace Game
