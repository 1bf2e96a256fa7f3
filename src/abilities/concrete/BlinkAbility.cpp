/*
 * Glides the owner to a landing place chosen at the start, hidden and bulletproof on the way. Use
 * picks the place and calls SetActive; on the host UpdateLogic then moves the character by Glide
 * until SetActive ends it. syncData.isActive carries the state, while _isUntouchable and _isHidden
 * remember what has been applied here, so that each change is applied once. SetActive shows a
 * burst at both ends, on a server by way of the trigger that clients listen to.
 */
#include "abilities/concrete/BlinkAbility.h"

#include "abilities/concrete/AbilityUtils.h"
#include "battle/Room.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/effects/ParticlesEmitter.h"
#include "engine/physics/Collider.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/WeaponTriggers.h"

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(BlinkAbility, ChanceAbility, FIELD(_staticMask), FIELD(_usageTime), FIELD(_distance), FIELD(_emitter),
        FIELD(_trigger), FIELD(_audioClipPlayer, Engine::MayBeMissing))

void BlinkAbility::SetOwner(Character& owner) {
    _owner = &owner;
    // The flag is exchanged last, so it is set only when the handler is really added, and a second
    // call doesn't double the bursts.
    if (_trigger && NetworkEnviroment::IsClient() && !std::exchange(_isSubscribed, true))
        _trigger->OnTrigger.Add(this, &BlinkAbility::OnTrigger);
}

void BlinkAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    ChanceAbility::Use(owner, cooldownMult, input);
    const Vector3 direction =
        input.isActive && HasDraggableActivation()
            ? Vector3(input.direction.x, 0, input.direction.y).Normalized()
            : Engine::Quaternion::Euler(0, AbilityUtils::MovementHeading(owner), 0) * Vector3::Forward();
    _timer = 0;
    _startPosition = owner.WorldPosition();
    _targetPosition = FindLanding(owner, direction);
    // Used again in the middle of a blink, it glides anew from where the owner is, without a
    // second switch and burst.
    if (!syncData.isActive)
        SetActive(owner, true);
}

Vector3 BlinkAbility::FindLanding(const Character& owner, const Vector3& direction) const {
    const Vector3& start = owner.WorldPosition();
    Room room = Room::OfPerson(&owner.GetSceneObject());
    room.solidLayers = static_cast<std::uint32_t>(_staticMask);
    room.passesWalls = true;
    room.reach = _distance;
    room.climb = 1;
    room.drop = 5;
    return room.Find(start, start + direction * _distance).value_or(start);
}

void BlinkAbility::UpdateLogic(Character& owner) {
    ChanceAbility::UpdateLogic(owner);
    // Clients follow the character's own movement.
    if (syncData.isActive && NetworkEnviroment::IsHost())
        Glide(owner);
    // Comes after Glide, which may have ended the blink in this very step; the protection then
    // ends with it.
    if (std::exchange(_isUntouchable, syncData.isActive) != syncData.isActive)
        AbilityUtils::SetBulletproof(owner, syncData.isActive);
}

void BlinkAbility::UpdateVisual(Character& owner) {
    // Without a visual nothing is noted in _isHidden, so the change is still applied once there is
    // one.
    if (!owner.visual || std::exchange(_isHidden, syncData.isActive) == syncData.isActive)
        return;
    owner.visual->SetVisualsActive(!_isHidden);
    if (CharacterLogic::VisualBehaviour* behaviour = owner.visual->VisualBehaviour())
        behaviour->IsInBlink = _isHidden;
}

void BlinkAbility::Glide(Character& owner) {
    _timer += Engine::Time::FixedDeltaTime();
    // With _usageTime at 1, a timer of 0.25 puts him a quarter of the way. The end is checked
    // after the move, so the controller comes back only when the last one is made.
    owner.GetTransform().SetPosition(Vector3::Lerp(_startPosition, _targetPosition, _timer / _usageTime));
    if (_timer > _usageTime)
        SetActive(owner, false);
}

// Who was caught on the way gets his body back.
void BlinkAbility::ResetAmmo(Character& owner) {
    // SetActive had switched the controller off, and after a reset Glide may never get to switch
    // it on.
    if (syncData.isActive)
        owner.PBController()->SetEnabled(true);
    ChanceAbility::ResetAmmo(owner);
}

// He appears where he is.
void BlinkAbility::Interrupt(Character& owner) {
    if (!syncData.isActive && !_isUntouchable && !_isHidden)
        return;
    if (syncData.isActive && NetworkEnviroment::IsHost())
        SetActive(owner, false);
    // Off the host the flag is cleared by hand. With it down, UpdateLogic doesn't glide but lifts
    // the protection, and UpdateVisual shows the character.
    syncData.isActive = false;
    UpdateLogic(owner);
    UpdateVisual(owner);
}

void BlinkAbility::SetActive(Character& owner, bool isActive) {
    syncData.isActive = isActive;
    owner.PBController()->SetEnabled(!isActive);
    owner.weapon->SetCanUseWeapon(isActive);
    const Vector3 place = owner.GetTransform().TransformPoint(owner.PBController()->Capsule()->Center());
    if (!NetworkEnviroment::IsServer()) {
        Burst(place);
    } else if (_trigger) {
        _trigger->position = place;
        _trigger->Trigger();
    }
}

void BlinkAbility::Burst(const Vector3& position) {
    if (_emitter)
        _emitter->Emit({.position = position});
    if (_audioClipPlayer && _owner)
        _audioClipPlayer->Play(0, 0, true, _owner->WorldPosition());
}

void BlinkAbility::OnTrigger(Vexnet::AbstractTriggerMessage& message) {
    Burst(static_cast<TriggerExplodableComponent::TriggerMessage&>(message).payload.position);
}

} // namespace Game
