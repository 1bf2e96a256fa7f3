/*
 * The host drives the leap with impulses: Use picks a direction, stops the owner's movement and
 * takes the first step, and UpdateLogic takes the others while syncData.isActive holds. Step
 * clears that flag when it finds ground or IsFell reports true, and an owner who becomes incapable
 * clears it too. Other devices take no steps; on clients, UpdateVisual sets off the explosion when
 * it sees the flag drop.
 */
#include "abilities/concrete/JumpAbility.h"

#include "abilities/concrete/AbilityUtils.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Character.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "engine/physics/Physics.h"
#include "engine/reflect/Needed.h"
#include "engine/world/Time.h"
#include "weapons/Explodable.h"

#include <utility>

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(JumpAbility::GroundDetectionData, Engine::NoBase, FIELD(castPositionOffset),
        FIELD(castSphereRadius, Engine::Needed), FIELD(castDistance, Engine::Needed), FIELD(castLayerMask),
        FIELD(detectionStartDelay))
REFLECT(JumpAbility, AbstractDashAbility, FIELD(_rotateTowardsJump), FIELD(_jumpCurveVerical),
        FIELD(_jumpCurveHorizontal), FIELD(_movementEndExplodable), FIELD(_jumpForce), FIELD(_groundDetectionData))

void JumpAbility::OnSpawn(Character& owner, int& networkId) {
    AbstractDashAbility::OnSpawn(owner, networkId);
    // Its charges come back at once until something that is picked up sets another pace.
    _dashCooldownMult = 0.0001f;
}

void JumpAbility::SetOwner(Character& owner) {
    AbstractDashAbility::SetOwner(owner);
    // Removing first keeps a single subscription when the same owner is set again.
    owner.Health()->onBecameIncapable.Remove(this, &JumpAbility::OnOwnerIncapable);
    owner.Health()->onBecameIncapable.Add(this, &JumpAbility::OnOwnerIncapable);
}

void JumpAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    AbstractDashAbility::Use(owner, cooldownMult, input);
    // The base part has already run here, but a use in the middle of a leap doesn't restart it.
    if (!NetworkEnviroment::IsHost() || syncData.isActive)
        return;
    syncData.isActive = true;
    ChooseDirection(owner, input, input.isActive);
    _timer = 0;
    owner.PBController()->ForceStopMovement();
    Step(owner);
}

void JumpAbility::UpdateLogic(Character& owner) {
    AbstractDashAbility::UpdateLogic(owner);
    if (syncData.isActive && NetworkEnviroment::IsHost())
        Step(owner);
}

void JumpAbility::Step(Character& owner) {
    const float step = Engine::Time::FixedDeltaTime();
    // The vertical curve holds a height, so only its growth over the step counts: from 0.2 to 0.5
    // with a force of 100 gives an impulse of 30 upwards. The horizontal curve is a rate, so it is
    // scaled by the step instead.
    const float before = _jumpCurveVerical.Evaluate(_timer);
    _timer += step;
    const float rise = _jumpCurveVerical.Evaluate(_timer) - before;
    const float push = _jumpCurveHorizontal.Evaluate(_timer) * step;
    if (_rotateTowardsJump)
        owner.GetTransform().SetRotation(Engine::Quaternion::Euler(0, _preDirection, 0));
    if (push != 0 || rise != 0) // or he couldn't land
        owner.PBController()->AddForce((_useDirection.Normalized() * push + Vector3::Up() * rise) * _jumpForce,
                                       Engine::ForceMode::Impulse);

    // Before the delay is over, the ground he takes off from would count as his landing.
    const bool isLanding = _timer > _groundDetectionData.detectionStartDelay && FindsGround(owner);
    if (!isLanding && !AbilityUtils::IsFell(owner))
        return;
    syncData.isActive = false;
    if (isLanding && owner.Health()->IsCapable() && _movementEndExplodable)
        _movementEndExplodable->Explode(owner.WorldPosition(), {}, &owner);
}

// Other devices see the jump's end from its state.
void JumpAbility::UpdateVisual(Character& owner) {
    // The exchange runs on each call, so one drop of the flag is seen once. Death and a fall drop
    // it too, hence the checks below.
    const bool hasLanded = std::exchange(_wasSeenJumping, syncData.isActive) && !syncData.isActive;
    if (NetworkEnviroment::IsClient() && hasLanded && owner.Health()->IsCapable() && !AbilityUtils::IsFell(owner) &&
        _movementEndExplodable)
        _movementEndExplodable->Explode(owner.WorldPosition(), {}, &owner);
}

// The offset is subtracted: with y = -0.5 the cast starts 0.5 above the owner.
bool JumpAbility::FindsGround(const Character& owner) const {
    const GroundDetectionData& probe = _groundDetectionData;
    return Engine::Physics::SphereCast(owner.WorldPosition() - probe.castPositionOffset, probe.castSphereRadius,
                                       -Vector3::Up(), probe.castDistance,
                                       {static_cast<std::uint32_t>(probe.castLayerMask)})
        .has_value();
}

} // namespace Game
