/*
 * Moves a character quickly in a direction fixed at the moment of use, either by an animation or
 * by steps of its controller. Use starts the dash and ChooseDirection stores the headings;
 * UpdateLogic then runs UpdateAnimated or UpdateMoved on the host and switches the protection from
 * bullets when syncData.isActive changes. A character that controls something else starts neither,
 * and RollingBallDash pushes the ball by a routine instead. Animation states block the dash
 * through a count of restrictions, which AbstractDashAbility::CanUse wants at zero.
 */
#include "abilities/concrete/DashAbility.h"

#include "abilities/concrete/AbilityUtils.h"
#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/ControllerLogic.h"
#include "characters/InputLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/vehicles/RollingBall.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Sprite.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <cmath>

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Vector3;

REFLECT(AbstractDashAbility, AbstractAbility, FIELD(_useIcon), FIELD(_activationRadius))
REFLECT(DashAbility, AbstractDashAbility, FIELD(_isAnimationBased), FIELD(_dashTriggerParameter),
        FIELD(_isDashingParameter), FIELD(_animationTime), FIELD(_blendInTime), FIELD(_blendOutTime), FIELD(_usageTime),
        FIELD(_movementSpeed), FIELD(_rotateTowardsDash))
REFLECT(RollingBallDash, DashAbility, FIELD(_normalDashAdditionalVelocity), FIELD(_ballForce), FIELD(_dashDuration),
        FIELD(_dahsCurve))
REFLECT(DashRestrictionSwitch, Engine::StateMachineBehaviour)
REFLECT(DashLogicModificator, AbstractModificator, FIELD(_abiltyId))

void AbstractDashAbility::SetOwner(Character& owner) {
    // Removing first keeps a single subscription when the same owner is set again.
    owner.Health()->onBecameCapable.Remove(this, &AbstractDashAbility::ResetRestrictions);
    owner.Health()->onBecameCapable.Add(this, &AbstractDashAbility::ResetRestrictions);
}

void AbstractDashAbility::ApplyCharacterModificatorsAfterPickup(const CharacterLogic::ModificatorsLogic& modificators) {
    _dashCooldownMult = modificators.dashCooldownMult;
}

bool AbstractDashAbility::CanUse(const Character& owner) const {
    return AbstractAbility::CanUse(owner) && _restrictionsCount == 0;
}

bool AbstractDashAbility::ShouldBeUsedByAI(const Character& owner, const Character* target) const {
    // The cooldown is asked first, which spares the search through all characters below.
    if (syncData.useCooldown.hasCooldown)
        return false;
    const auto& all = BattleManager::Instance()->Characters();
    // A bot dashes as soon as anybody's aim rests on it, however far away; only without that does
    // the distance to its own target count.
    const bool isAimedAt = std::any_of(all.begin(), all.end(), [&](const Character* other) {
        return other && other->aim && other->aim->sync.aimTarget == owner.BattleEntity();
    });
    return isAimedAt ||
           (target && Vector3::Distance(owner.WorldPosition(), target->WorldPosition()) < _activationRadius);
}

void AbstractDashAbility::ChooseDirection(const Character& owner, const AbilityParamsInputModifier& input,
                                          bool isDragged) {
    if (isDragged) {
        // With x before y the angle is a heading from the forward axis towards the right: (1, 0)
        // gives 90, and (-1, 0) gives -90, which Repeat turns into 270. Both headings are the same
        // here, so there is no turn back after a dragged dash.
        _direction = _preDirection =
            Mathf::Repeat(std::atan2(input.direction.x, input.direction.y) * Mathf::RadToDeg, 360);
        _useDirection = {input.direction.x, 0, input.direction.y};
        return;
    }
    // Without a drag the move follows the legs while _preDirection keeps where the input was
    // facing, so the two may differ and the animated dash has to blend between them.
    _direction = AbilityUtils::MovementHeading(owner);
    _preDirection = owner.input->Direction();
    _useDirection = Engine::Quaternion::Euler(0, _direction, 0) * Vector3::Forward();
}

void DashAbility::OnSpawn(Character& owner, int& networkId) {
    AbstractDashAbility::OnSpawn(owner, networkId);
    // Takes over a multiplier that the character has already; without modificators the old value
    // stays.
    if (owner.modificators)
        _dashCooldownMult = owner.modificators->dashCooldownMult;
}

void DashAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    AbstractDashAbility::Use(owner, cooldownMult, input);
    const bool isOnFoot = !owner.CurrentControllable();
    if (isOnFoot && _isAnimationBased) {
        // The flag isn't set here: UpdateAnimated raises it when the animator reports the dash,
        // which may be some steps later.
        owner.TriggerAnimator()->SetTrigger(_dashTriggerParameter.Name());
    } else if (isOnFoot) {
        _timer = 0;
        syncData.isActive = true;
    }
    ChooseDirection(owner, input, input.isActive && HasDraggableActivation());
}

// Who died in a dash has ended it.
void DashAbility::ResetAmmo(Character& owner) {
    AbstractDashAbility::ResetAmmo(owner);
    // Left set, it would make UpdateAnimated turn the character to the heading of the old dash.
    _isActivated = false;
}

void DashAbility::UpdateLogic(Character& owner) {
    AbstractDashAbility::UpdateLogic(owner);
    // Clients follow the server, which alone knows where to.
    const bool isDeciding = Vexnet::NetworkEnviroment::IsHost();
    // Runs in every step, active or not, because it is what copies the animator's state into
    // syncData.isActive. UpdateMoved needs the flag already set by Use.
    if (isDeciding && _isAnimationBased)
        UpdateAnimated(owner);
    else if (isDeciding && syncData.isActive)
        UpdateMoved(owner);
    // Comes after the updates, so a dash that began or ended in this step changes the protection
    // in the same step.
    if (std::exchange(_isUntouchable, syncData.isActive) != syncData.isActive)
        AbilityUtils::SetBulletproof(owner, syncData.isActive);
}

// Turns into the dash and back.
float DashAbility::AnimatedHeading() const {
    // With the default times, _preDirection 0 and _direction 90, a timer of 0.03 gives 45, the
    // middle of the dash gives 90, and 0.95 gives 1 - 0.05 / 0.2 = 0.75 of the way back, that is
    // 22.5. A blend time of zero is never divided by, as its branch is then out of reach.
    if (_timer > _animationTime)
        return _preDirection;
    if (_timer < _blendInTime)
        return Mathf::LerpAngle(_preDirection, _direction, _timer / _blendInTime);
    if (_timer > _animationTime - _blendOutTime)
        return Mathf::LerpAngle(_direction, _preDirection, 1 - (_animationTime - _timer) / _blendOutTime);
    return _direction;
}

void DashAbility::UpdateAnimated(Character& owner) {
    syncData.isActive = owner.Animator()->GetBool(_isDashingParameter.Id());
    if (syncData.isActive) {
        _isActivated = true;
        owner.reload->FinishReload();
        _timer += Engine::Time::FixedDeltaTime();
        owner.GetTransform().SetRotation(Engine::Quaternion::Euler(0, AnimatedHeading(), 0));
        return;
    }
    // The animation may stop before the blend back is complete, so the first step after it sets
    // the final heading, once.
    if (_isActivated)
        owner.GetTransform().SetRotation(Engine::Quaternion::Euler(0, _preDirection, 0));
    _isActivated = false;
    // Use doesn't reset the timer of an animated dash; it is held at zero here between dashes.
    _timer = 0;
}

void DashAbility::UpdateMoved(Character& owner) {
    PhysicsBasedCharacterController& body = *owner.PBController();
    // Done in the first step only, and undone in the last one below.
    if (!_isActivated)
        body.SetRotationDisabled(true);
    _isActivated = true;
    owner.reload->FinishReload();
    const float step = Engine::Time::FixedDeltaTime();
    _timer += step;
    if (_rotateTowardsDash)
        owner.GetTransform().SetRotation(Engine::Quaternion::Euler(0, _preDirection, 0));
    // At 20 metres per second and a step of 0.02 seconds this is 0.4 metres.
    body.Move(_useDirection * (_movementSpeed * step));
    if (_timer <= _usageTime)
        return;
    body.SetRotationDisabled(false);
    syncData.isActive = _isActivated = false;
    _timer = 0;
}

// Asks only the cooldown and the count of uses, not the base class.
bool RollingBallDash::CanUse(const Character&) const {
    return !syncData.useCooldown.hasCooldown && syncData.currentCount != 0;
}

void RollingBallDash::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    DashAbility::Use(owner, cooldownMult, input);
    auto* ball = dynamic_cast<RollingBallControllable*>(owner.CurrentControllable());
    if (!ball) {
        // _useDirection is fresh, since DashAbility::Use has just chosen it.
        owner.controllerLogic->AddVelocity(_useDirection * _normalDashAdditionalVelocity);
        return;
    }
    const PlayerInput& wish = owner.input->input;
    // The wish is relative to where the player looks: forward alone, at a heading of 90, pushes
    // the ball along the world's x axis.
    const Vector3 direction = Vector3(wish.strafe, 0, wish.speed).Normalized();
    StartRoutine(Push(ball, Engine::Quaternion::Euler(0, wish.direction, 0) * direction));
}

// The arguments are taken by value because the routine outlives the call to Use. The ball may
// vanish during a wait, so it is checked before each step and again at the end. With the default
// curve, 0.1 of 0.2 seconds leaves half the force, 5000 newtons.
Engine::Routine RollingBallDash::Push(Engine::Ref<RollingBallControllable> ball, Vector3 direction) const {
    for (float time = 0; ball && time <= _dashDuration; time += Engine::Time::FixedDeltaTime()) {
        ball->Rigidbody().AddForce(direction * (_ballForce * _dahsCurve.Evaluate(time / _dashDuration)));
        ball->UpdateColor();
        co_await Engine::FixedStep();
    }
    if (ball)
        ball->UpdateColor();
}

// Looks once and keeps the answer, even an empty one, so the character needs its dash ability
// before the first such state is entered or left.
DashAbility* DashRestrictionSwitch::FindDash(Engine::Animator& animator) {
    if (!std::exchange(_initialized, true)) {
        const auto* character = animator.GetComponent<Character>();
        _dashAbility = character && character->dash ? dynamic_cast<DashAbility*>(character->dash->Ability()) : nullptr;
    }
    return _dashAbility.Get();
}

// Restrictions are counted, not flagged: if the next such state is entered before the last one is
// left, the count goes 1, 2, 1 and the dash stays blocked.
void DashRestrictionSwitch::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    if (DashAbility* dash = FindDash(animator))
        dash->AddRestriction();
}

void DashRestrictionSwitch::OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    if (DashAbility* dash = FindDash(animator))
        dash->RemoveRestriction();
}

void DashLogicModificator::Modify(Character& character, int&) const {
    if (character.dash)
        character.dash->SetAbilityId(_abiltyId);
}

} // namespace Game
