/*
 * Throws a hook and brings back what it touches. HookWeapon makes one hook in OnSpawn and reuses
 * it: MakeAttack picks a direction and Init starts the flight. From then on FixedUpdate moves the
 * hook along a fixed line, OnTriggerEnter turns it round and may hang a body on it, and Finish
 * puts it away. Flight and catching are skipped on clients. The list in CoHooking lets a new catch
 * take a body from the hook that held it.
 */
#include "weapons/special/HookWeapon.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/Controllable.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/special/GravityGrip.h"

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(CoHooking, Engine::Component)
REFLECT(Hook, Engine::Component, FIELD(_speed), FIELD(_maxHookTargetHoldingTime), FIELD(_buffOnHook),
        FIELD(_maxMassToHook), FIELD(_canAffectTeammates))
REFLECT(HookWeapon, AbstractWeapon, FIELD(_hookTemplate), FIELD(_hookOffsetFromOwner))

void Hook::Awake() {
    CoHooking::Instance()->RegisterHook(this);
    Engine::Physics::ShowExtras();
}

Vector3 Hook::GetPivotPosition(const Character& owner, const Vector3& pivot) {
    return owner.GetTransform().TransformPoint(pivot);
}

void Hook::Init(Character& owner, const Vector3& pivot, const Vector3& targetPosition, float maxDistance) {
    // A hook still in flight is finished first. That clears its old catch, which would otherwise
    // turn the new flight back at once, and sends SetCanUseWeapon(false) before the true below,
    // not after it.
    if (IsActiveSelf())
        Finish();
    _owner = &owner;
    _state = State::Forward;
    _maxDistance = maxDistance;
    _initialPosition = GetPivotPosition(owner, pivot);
    _way = (targetPosition - _initialPosition).Normalized();
    // No time limit holds until something is caught; Catch then sets a real one.
    _hookEndTime = Engine::Physics::Endless;
    GetTransform().SetPositionAndRotation(_initialPosition, Engine::Quaternion::LookRotation(_way));
    SetObjectActive(true);
    owner.weapon->SetCanUseWeapon(true);
}

void Hook::FixedUpdate() {
    if (NetworkEnviroment::IsClient())
        return;
    // At a speed of 15 and a step of 0.02 s this is 0.3 metres, or -0.3 on the way back.
    const float step = _speed * Engine::Time::FixedDeltaTime() * (_state == State::Forward ? 1.0f : -1.0f);
    GetTransform().SetPosition(WorldPosition() + _way * step);
    if (_state == State::Forward) {
        // The hook has already moved when this is tested, so it can pass the limit by a part of a
        // step: with steps of 0.3 and a limit of 5 it turns at 5.1.
        if (_hookedCharacter || Vector3::Distance(WorldPosition(), _initialPosition) >= _maxDistance)
            _state = State::Backward;
        return;
    }
    // Only the body is dropped. The character stays known, so that LetGo can still give him back
    // his rotation.
    if (_hookedCharacter && HasChangedBody())
        _hookedRigidbody = nullptr;
    if (_hookedRigidbody)
        Drag();
    if (IsOver())
        Finish();
}

void Hook::Drag() {
    const Vector3 place = WorldPosition() + _hookedObjectPivot;
    if (_hookedRagdollState == RagdollHookState::None)
        _hookedRigidbody->GetTransform().SetPosition(place); // who dances or steers a drone is turned by that, too
    else if (CharacterRagdoll* ragdoll = _hookedCharacter ? _hookedCharacter->visual->Ragdoll() : nullptr)
        ragdoll->Move(*_hookedRigidbody, place);
}

// This is more than a question, as it may also change _hookedRagdollState. It has to run before
// Drag, which chooses by that state how to move the body.
bool Hook::HasChangedBody() {
    const bool isCapable = _hookedCharacter->Health()->IsCapable();
    const bool isFalling = _hookedCharacter->fallLogic && _hookedCharacter->fallLogic->IsFallingRagdollActive();
    switch (_hookedRagdollState) {
    case RagdollHookState::Dead:
        return isFalling;
    case RagdollHookState::Falling:
        // Who got up stays on the hook: the state becomes None, the answer is false, and Drag
        // moves his rigidbody directly from this step on.
        if (isCapable && !isFalling)
            _hookedRagdollState = RagdollHookState::None;
        return !isCapable;
    case RagdollHookState::None:
        break;
    }
    // Both are needed here. Who is incapable without an active falling ragdoll, or falls while
    // still capable, keeps hanging.
    return !isCapable && isFalling;
}

bool Hook::IsOver() const {
    // Measured from where the flight began, not from where the owner is now. With a way of (1, 0,
    // 0) and a start at x = 2, a hook at x = 1.9 gives -0.1 and is back.
    const bool isBack = Vector3::Dot(WorldPosition() - _initialPosition, _way) <= 0;
    return isBack || Engine::Time::Now() >= _hookEndTime || !_owner || !_owner->Health()->IsCapable() ||
           (_owner->fallLogic && _owner->fallLogic->IsFell());
}

void Hook::Finish() {
    LetGo();
    SetObjectActive(false);
    if (_owner)
        _owner->weapon->SetCanUseWeapon(false);
}

void Hook::LetGo() {
    // Has to come before the character is forgotten, as it undoes the SetRotationDisabled(true) of
    // Catch.
    if (_hookedCharacter)
        _hookedCharacter->PBController()->SetRotationDisabled(false);
    _hookedCharacter = nullptr;
    _hookedRigidbody = nullptr;
    _hookedRagdollState = RagdollHookState::None;
}

// Mass counts only where there is no character: exactly _maxMassToHook is still caught, anything
// above is not. For a character only the team counts. _owner must be set, which OnTriggerEnter has
// checked.
bool Hook::CanCatch(const Character* character, const Engine::Rigidbody& body) const {
    if (!character) { // what the level holds in its place stays there
        const Engine::Rigidbody& whole = GravityGrip::WholeOf(body);
        return !whole.isKinematic && whole.mass <= _maxMassToHook;
    }
    return _canAffectTeammates || character->Team() != _owner->Team();
}

void Hook::OnTriggerEnter(Engine::Collider& other) {
    if (NetworkEnviroment::IsClient() || _hookedRigidbody || !_owner || other.IsTrigger())
        return;
    Engine::Rigidbody* body = other.GetRigidbody();
    // The flight begins at the owner, so touching his own body must not turn the hook round.
    if (body && body == _owner->PBController()->Rigidbody())
        return;
    // Whatever gets this far ends the way out, even a wall without a body or a thing that CanCatch
    // then refuses.
    _state = State::Backward;
    const ColliderMaterial* material = ColliderExtensions::GetMaterial(&other);
    Character* character = material ? material->character : nullptr;
    const Controllable* seat = character ? character->CurrentControllable() : nullptr; // also on his way
    // Without a character, CanCatch judges what he sits in by its mass: with a limit of 500, one
    // of 400 is caught and one of 600 is not.
    if (seat && other.GetTransform().IsChildOf(seat->GetTransform()))
        character = nullptr; // it would have to drag all that he sits in
    if (body && CanCatch(character, *body))
        Catch(character, *body);
}

void Hook::Catch(Character* character, Engine::Rigidbody& body) {
    // Must run before _hookedRigidbody is set, or this hook would find itself and let go. It must
    // also precede SetRotationDisabled(true), which the other hook's LetGo would undo.
    for (const auto& hook : CoHooking::Instance()->registeredHooks)
        if (hook && hook->_hookedRigidbody == &body)
            hook->LetGo();
    _hookedRigidbody = &body;
    // It comes the hook's own way, which is free, and not beside that through a corner.
    const Vector3 offset = body.Position() - WorldPosition(), along = _way * Vector3::Dot(offset, _way);
    // Keeps the height and the part along the way, and drops what lies sideways. With a way of (1,
    // 0, 0), an offset of (2, 0.5, 1) becomes (2, 0.5, 0).
    _hookedObjectPivot = {along.x, offset.y, along.z};
    // Counted from the catch. With 1 s at a speed of 15, a thing caught 20 metres out is let go
    // after 15 of them.
    _hookEndTime = Engine::Time::Now() + _maxHookTargetHoldingTime;
    _hookedCharacter = character;
    if (!character)
        return;
    if (character->visual)
        CatchRagdoll(character->visual->Ragdoll());
    if (character->buffLogic && _buffOnHook.IsValidValue())
        character->buffLogic->ApplyBuff(_buffOnHook, {});
    character->PBController()->SetRotationDisabled(true);
    character->PBController()->ForceStopMovement();
}

void Hook::CatchRagdoll(CharacterRagdoll* ragdoll) {
    // Without an active ragdoll the state is left alone, so a standing character is moved by his
    // rigidbody.
    if (!ragdoll || !ragdoll->IsActiveSelf())
        return;
    const bool isFalling = _hookedCharacter->fallLogic && _hookedCharacter->fallLogic->IsFallingRagdollActive();
    _hookedRagdollState = isFalling ? RagdollHookState::Falling : RagdollHookState::Dead;
    ragdoll->SetBonesVelocity({}, {});
}

void HookWeapon::OnSpawn(const Order&, const Game::WeaponData&) {
    _hook = &Engine::Instantiate(*_hookTemplate);
    Engine::SceneObject& object = _hook->GetSceneObject();
    // The hook takes the id right after the weapon's, so that one has to stay free. It is set
    // before RegisterObject is called.
    object.GetComponent<Vexnet::NetworkIdentity>()->objectId = NetworkIdentity()->objectId + 1;
    NetworkEnviroment::World().RegisterObject(object);
    object.SetActive(false);
}

void HookWeapon::UpdateViewCones(const Character& owner, AbstractWeaponSettings& settings) {
    AbstractWeapon::UpdateViewCones(owner, settings);
    static_cast<MeleeWeaponSettings&>(settings).viewCone->GetTransform().SetPositionAndRotation(
        owner.aim->GetPointOfViewPosition(), owner.aim->GetPointOfViewRotation());
}

const Engine::Transform* HookWeapon::FindTarget(const Character& owner, const Utils::EllipticCone& viewCone) const {
    const CharacterLogic::ModificatorsLogic* modificators = owner.modificators;
    const float angleMult = modificators ? modificators->meleeAngleMult : 1;
    const float rangeMult = modificators ? modificators->meleeRangeMult : 1;
    const Engine::Transform* best = nullptr;
    float least = Engine::Physics::Endless;
    for (const BattleEntity* enemy : *BattleManager::Instance()->GetBEnemies(owner.Team())) {
        if (!enemy->IsEnabled() || !enemy->isTarget || !enemy->meleeTarget)
            continue;
        const Vector3& place = enemy->meleeTarget->Position();
        const float distance = Vector3::Distance(owner.WorldPosition(), place);
        // The nearer one wins, and at equal distance the one found first stays. Distance is
        // compared first, which spares the cone test for those who can't win.
        if (distance >= least || !viewCone.IsInside(place, enemy->MeleeTargetRadius(), angleMult, angleMult, rangeMult))
            continue;
        least = distance;
        best = enemy->meleeTarget;
    }
    return best;
}

void HookWeapon::MakeAttack(Character* owner, GameTime) {
    auto* settings = static_cast<MeleeWeaponSettings*>(GetSettings(owner));
    if (!NetworkEnviroment::IsHost() || !settings || !_hook)
        return;
    UpdateViewCones(*owner, *settings);
    const Engine::Transform& body = owner->GetTransform();
    float distance = settings->viewCone->Height();
    Vector3 direction = body.Forward();
    const Engine::Transform* aim = nullptr;
    // A set direction replaces the search for a target and scales the reach: a cone height of 8
    // with a multiplier of 0.5 gives 4. It holds for one throw, as the flag is cleared after Init.
    if (modifyPowerAndDirectionForNextAttack) {
        direction = Vector3(directionModifier.x, 0, directionModifier.y).Normalized();
        distance *= forcePowerMultiplier;
    } else {
        aim = FindTarget(*owner, *settings->viewCone);
    }
    Vector3 target = body.Position() + Vector3(direction.x, 0, direction.z) * distance;
    // Raised to the height of the pivot, so that a throw without a target flies level. With a
    // target, the hook may fly up or down to it.
    target.y = Game::Hook::GetPivotPosition(*owner, _hookOffsetFromOwner).y;
    _hook->Init(*owner, _hookOffsetFromOwner, aim ? aim->Position() : target, distance);
    modifyPowerAndDirectionForNextAttack = false;
}

} // namespace Game
