/*
 * Runs a steerable vehicle from its spawning to the end of the drive, along with the pad its owner
 * holds. SpawnParts makes the vehicle and finds or makes the pad. Use starts Mount, which seats
 * the owner and marks the ability active after a delay; OnExitStarted starts Unmount, which books
 * the use and clears the mark. UpdateVisual derives the pad's place and animation from that mark
 * on every call.
 */
#include "abilities/concrete/RemoteControllableAbility.h"

#include "abilities/concrete/AbilityUtils.h"
#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/vehicles/RemoteControllable.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"

namespace Game {

REFLECT(RemoteControllableAbility, AbstractAbility, FIELD(_remoteTemplate), FIELD(_actionImage), FIELD(_mountDelay),
        FIELD(_unmountDelay), FIELD(_controlPadWeaponId), FIELD(_spineWeaponHolderIndex), FIELD(_isMountedParam),
        FIELD(_mountTriggerParam), FIELD(_unmountTriggerParam))

const AbstractWeapon* RemoteControllableAbility::WeaponTemplate() const {
    // Read from the template, as are the figures below, so they can be asked for before SpawnParts
    // has made a vehicle.
    return TemplateOf(_remoteTemplate->DrivenObjectTemplate()->WeaponId());
}

float RemoteControllableAbility::DrivenObjectChargeTime() const {
    return _remoteTemplate->DrivenObjectTemplate()->ChargetTime();
}

float RemoteControllableAbility::DrivenObjectMaxXZSpeed() const {
    return _remoteTemplate->DrivenObjectTemplate()->MaxXZSpeed();
}

float RemoteControllableAbility::DetectionRadius() const {
    return _remoteTemplate->DrivenObjectTemplate()->DetectionRadius();
}

void RemoteControllableAbility::SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) {
    _remoteControllable = &Engine::Instantiate(*_remoteTemplate);
    _remoteControllable->SetObjectActive(true);
    _remoteControllable->Init(owner, *this, spawner, networkId);
    _remoteControllableEntrance = _remoteControllable->GetComponent<ControllableEntrance>();
    // May be null here; SetOwner then supplies the owner later.
    _owner = owner;
    TakeControlPad(owner, spawner, networkId);
}

void RemoteControllableAbility::TakeControlPad(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) {
    if (!_controlPadWeaponId.IsValidValue())
        return;
    // When the first slot already holds such an ability, its pad is taken over instead of making a
    // second one. That ability must have its pad by then, or this one goes without.
    auto* first = owner ? dynamic_cast<RemoteControllableAbility*>(owner->firstAbility->OriginalAbility()) : nullptr;
    _controlPadWeapon =
        first ? first->_controlPadWeapon.Get() : SpawnWeapon(_controlPadWeaponId, owner, spawner, networkId);
    if (_controlPadWeapon)
        _controlPadAnimator = _controlPadWeapon->GetSceneObject().GetComponentInChildren<Engine::Animator>(true);
}

void RemoteControllableAbility::SetOwner(Character& owner) {
    _owner = &owner;
    if (_remoteControllable)
        _remoteControllable->ApplyOwner(owner);
}

void RemoteControllableAbility::Disable() {
    AbstractAbility::Disable();
    _remoteControllable->SetObjectActive(false);
    if (_controlPadWeapon)
        _controlPadWeapon->SetObjectActive(false);
}

void RemoteControllableAbility::Interrupt(Character& owner) {
    // Only a drive in this ability's own vehicle is ended; one begun from the other slot goes on.
    if (Vexnet::NetworkEnviroment::IsHost() && owner.CurrentControllable() == _remoteControllable)
        owner.controllable->LeaveAtOnce();
}

const RemoteControllableAbility* RemoteControllableAbility::SharesPadWith(const Character& owner) const {
    const CharacterLogic::AbilityLogic* slot = AbilityUtils::OtherSlot(owner, *this);
    const auto* other = slot ? dynamic_cast<const RemoteControllableAbility*>(slot->OriginalAbility()) : nullptr;
    // Two abilities without any pad would also compare equal, so the caller checks first that
    // there is one.
    return other && other->_controlPadWeapon == _controlPadWeapon ? other : nullptr;
}

void RemoteControllableAbility::UpdateVisual(Character& owner) {
    if (!_controlPadWeapon)
        return;
    // The first of two looks after it, as long as its owner has both.
    const RemoteControllableAbility* other = SharesPadWith(owner);
    // Just one of two sharing abilities may hang the pad on the back and drive its animator, or
    // both would work on the same object.
    const bool isKeeper = !other || owner.firstAbility->OriginalAbility() == this;
    _controlPadWeapon->SetObjectActive(AbilityUtils::ShowsAssets(owner));
    const Engine::Transform* back = AbilityUtils::SpineBone(owner, _spineWeaponHolderIndex);
    // The active ability puts the pad in the hands even if it is not the keeper.
    if (syncData.isActive)
        owner.weapon->UpdateWeaponTransform(_controlPadWeapon.Get());
    else if (back && isKeeper)
        _controlPadWeapon->GetTransform().SetPositionAndRotation(back->Position(), back->Rotation());
    if (!isKeeper || !_controlPadAnimator || !_controlPadAnimator->IsActiveInHierarchy())
        return;
    // The keeper also answers for the other ability. If the second slot is driving, this one's own
    // mark is false, yet the shared pad must still show the mounted state.
    const bool isDriving = (syncData.isActive || (other && other->IsActive())) && owner.InsideControllable();
    // The animator's own flag serves as memory, so the trigger is set once per change. A change
    // missed while the pad was hidden is caught up on when it shows again.
    if (_controlPadAnimator->GetBool(_isMountedParam.Id()) == isDriving)
        return;
    _controlPadAnimator->SetBool(_isMountedParam.Id(), isDriving);
    _controlPadAnimator->SetTrigger((isDriving ? _mountTriggerParam : _unmountTriggerParam).Id());
}

bool RemoteControllableAbility::CanUse(const Character& owner) const {
    const Controllable* seat = owner.CurrentControllable();
    // In a seat, it must be that of a remote vehicle; on foot, there must be a place for the
    // vehicle to start.
    return AbstractAbility::CanUse(owner) && (seat ? dynamic_cast<const RemoteControllable*>(seat) != nullptr
                                                   : _remoteControllable->DrivenObject()->FindStart(owner).has_value());
}

void RemoteControllableAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier&) {
    // Only the time of use is noted here. The cost waits for Unmount.
    UpdateLastUseTime();
    // There they outlive the ability's own object.
    BattleManager::Instance()->StartRoutine(Mount(&owner, cooldownMult));
}

Engine::Routine RemoteControllableAbility::Mount(Engine::Ref<Character> owner, float cooldownMult) {
    // The routine may outlast this object, so self is tested after the wait before any member is
    // touched.
    const Engine::Ref<RemoteControllableAbility> self = this;
    _remoteControllable->SetObjectActive(true);
    _remoteControllable->GetTransform().SetPositionAndRotation(owner->WorldPosition(),
                                                               owner->GetTransform().Rotation());
    if (!owner->controllable->TryToEnterInControllable(*_remoteControllableEntrance, true))
        co_return;
    // Kept for Unmount, which has no such parameter. It is set only after a successful entry, so a
    // refused one leaves the old value.
    _cooldownMultiplier = cooldownMult;
    co_await Engine::Seconds(_mountDelay);
    // Whoever has left again within the delay, 0.3 seconds by default, does not become active.
    if (self && owner && owner->CurrentControllable() == _remoteControllable)
        syncData.isActive = true;
}

void RemoteControllableAbility::OnExitStarted() {
    BattleManager::Instance()->StartRoutine(Unmount());
}

Engine::Routine RemoteControllableAbility::Unmount() {
    const Engine::Ref<RemoteControllableAbility> self = this;
    co_await Engine::Seconds(_unmountDelay);
    if (!self || !_owner)
        co_return;
    // Books the use with the multiplier from Mount: a use started with 0.5 is still charged with
    // 0.5, however long the drive took.
    UpdateSyncData(*_owner, _cooldownMultiplier);
    syncData.isActive = false;
}

} // namespace Game
