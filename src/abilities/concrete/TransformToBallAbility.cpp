/*
 * Puts the owner into a rolling ball that SpawnParts creates inactive and later activations reuse.
 * Use places the ball at the owner and seats him in it; ExitStarted undoes this, either on a call
 * from the ball or when his health reports death or injury. Two flags follow the ride:
 * _isActivated ends as the exit starts, syncData.isActive only with ExitFinished. The use cooldown
 * is set at the exit, not at the use.
 */
#include "abilities/concrete/TransformToBallAbility.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/ControllerLogic.h"
#include "characters/FallLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/vehicles/RollingBall.h"
#include "engine/base/Log.h"
#include "engine/graphics/Sprite.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(TransformToBallAbility, ChanceAbility, FIELD(_exitIcon), FIELD(_controllableTemplate))

Data::BuffId TransformToBallAbility::GetBuff() const {
    return _controllableTemplate->BuffId();
}

Engine::Sprite* TransformToBallAbility::GetActionButtonIcon() const {
    return IsActive() && _exitIcon ? _exitIcon : ChanceAbility::GetActionButtonIcon();
}

bool TransformToBallAbility::CanUse(const Character& owner) const {
    // Without a ball, which SpawnParts leaves null when no network id is reserved, the ability
    // stays unusable; so it does while the owner sits in any controllable.
    return _controllableInstance && AbstractAbility::CanUse(owner) && !owner.CurrentControllable();
}

void TransformToBallAbility::SetOwner(Character& owner) {
    if (NetworkEnviroment::IsHost())
        for (auto* down : {&owner.Health()->onDeath, &owner.Health()->onInjure}) {
            // Removing first keeps a single subscription when SetOwner runs again for the same
            // owner.
            down->Remove(this, &TransformToBallAbility::OnOwnerDown);
            down->Add(this, &TransformToBallAbility::OnOwnerDown);
        }
    _owner = &owner;
}

void TransformToBallAbility::SpawnParts(Character* owner, Vexnet::NetworkIdentity&, int&) {
    if (NetworkIdentity()->reservedIdsCount == 0) {
        Engine::Log::Error("TransformToBallAbility need to have at least one reserved network id!");
        return;
    }
    _controllableInstance = &Engine::Instantiate(*_controllableTemplate);
    Engine::SceneObject& ball = _controllableInstance->GetSceneObject();
    // The ball takes the id right after the ability's own object, which is why one reserved id is
    // required: object 40 gives ball 41.
    _controllableInstance->Initialize(NetworkIdentity()->objectId + 1, owner, *this);
    NetworkEnviroment::World().RegisterObject(ball);
    ball.SetActive(false);
}

void TransformToBallAbility::Use(Character& owner, float, const AbilityParamsInputModifier&) {
    if (IsActive())
        return;
    syncData.isActive = _isActivated = true;
    syncData.ultimateProgress = 0;
    const Engine::Transform& place = owner.GetTransform();
    _controllableInstance->GetTransform().SetPositionAndRotation(place.Position() + Engine::Vector3{0, 0.5f, 0}, {});
    ControllableEntrance& entrance = _controllableInstance->MainEntrance();
    entrance.GetTransform().SetRotation(Engine::Quaternion::Euler(0, place.Rotation().Yaw(), 0));
    _controllableInstance->Show();
    owner.controllable->EnterControllable(entrance, true);
    if (owner.fallLogic)
        owner.fallLogic->SetFallingBlocked(true);
}

void TransformToBallAbility::Interrupt(Character& owner) {
    if (NetworkEnviroment::IsHost() && _controllableInstance && owner.CurrentControllable() == _controllableInstance)
        owner.controllable->LeaveAtOnce();
}

void TransformToBallAbility::ExitStarted() {
    if (!_isActivated || !_owner)
        return;
    // Cleared before the rest, so a second report of the same exit, say a death while leaving,
    // stops at the check above.
    _isActivated = false;
    if (_owner->fallLogic)
        _owner->fallLogic->SetFallingBlocked(false);
    // The owner carries on with the ball's speed, read before the ball is hidden.
    _owner->controllerLogic->AddVelocity(_controllableInstance->Velocity());
    _controllableInstance->Hide();
    syncData.useCooldown.SetCooldown(Cooldown());
}

void TransformToBallAbility::ExitFinished() {
    syncData.isActive = false;
}

} // namespace Game
