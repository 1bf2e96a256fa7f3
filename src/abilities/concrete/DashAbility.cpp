#include "abilities/concrete/DashAbility.h"

#include "battle/BattleEntity.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/Character.h"
#include "characters/ControllerLogic.h"
#include "characters/InputLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"
#include "weapons/damage/ColliderMaterial.h"

#include <algorithm>
#include <cmath>

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Vector3;

REFLECT(DashAbility, AbstractAbility, FIELD(_useIcon), FIELD(_isAnimationBased), FIELD(_activationRadius),
        FIELD(_dashTriggerParameter), FIELD(_isDashingParameter), FIELD(_animationTime), FIELD(_blendInTime),
        FIELD(_blendOutTime), FIELD(_usageTime), FIELD(_movementSpeed), FIELD(_rotateTowardsDash))
REFLECT(DashLogicModificator, AbstractModificator, FIELD(_abiltyId))

void DashAbility::OnSpawn(Character& owner, int& networkId) {
    AbstractAbility::OnSpawn(owner, networkId);
    if (owner.modificators)
        _dashCooldownMult = owner.modificators->dashCooldownMult;
}

void DashAbility::ApplyOwner(Character& owner) {
    AbstractAbility::ApplyOwner(owner);
    for (Engine::Event<>* event : {&owner.Health()->onRevive, &owner.Health()->onCure}) {
        event->Remove(this, &DashAbility::ResetRestrictions);
        event->Add(this, &DashAbility::ResetRestrictions);
    }
}

void DashAbility::ApplyCharacterModificatorsAfterPickup(const CharacterLogic::ModificatorsLogic& modificators) {
    _dashCooldownMult = modificators.dashCooldownMult;
}

bool DashAbility::CanUse(const Character& owner) const {
    return AbstractAbility::CanUse(owner) && _restrictionsCount == 0;
}

bool DashAbility::ShouldBeUsedByAI(const Character& owner, const Character* target) const {
    if (syncData.useCooldown.hasCooldown)
        return false;
    const auto& all = BattleManager::Instance()->Characters();
    const bool isAimedAt = std::any_of(all.begin(), all.end(), [&](const Character* other) {
        return other && other->aim && other->aim->sync.aimTarget == owner.BattleEntity();
    });
    return isAimedAt || (target && Vector3::Distance(owner.GetTransform().Position(),
                                                     target->GetTransform().Position()) < _activationRadius);
}

void DashAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    AbstractAbility::Use(owner, cooldownMult, input);
    if (_isAnimationBased) {
        owner.TriggerAnimator()->SetTrigger(_dashTriggerParameter.Name());
    } else {
        _timer = 0;
        syncData.isActive = true;
    }
    const float heading = owner.input->Direction();
    if (input.isActive && HasDraggableActivation()) {
        _direction = _preDirection =
            Mathf::Repeat(std::atan2(input.direction.x, input.direction.y) * Mathf::RadToDeg, 360);
        _useDirection = {input.direction.x, 0, input.direction.y};
        return;
    }
    constexpr float standing = 0.01f;
    const float speed = owner.Animator()->GetFloat(owner.animatorLogic->speedParam.Id());
    const float strafe = owner.Animator()->GetFloat(owner.animatorLogic->strafeParam.Id());
    const bool isMoving = std::abs(speed) >= standing || std::abs(strafe) >= standing;
    _direction = heading + (isMoving ? std::atan2(strafe, speed) * Mathf::RadToDeg : 0);
    _preDirection = heading;
    _useDirection = Engine::Quaternion::Euler(0, _direction, 0) * Vector3::Forward();
}

void DashAbility::UpdateLogic(Character& owner) {
    AbstractAbility::UpdateLogic(owner);
    if (_isAnimationBased)
        UpdateAnimated(owner);
    else if (syncData.isActive)
        UpdateMoved(owner);
    ColliderMaterial* body = owner.controllerLogic ? owner.controllerLogic->DamagerReceiverMaterial() : nullptr;
    if (body && _isUntouchable != syncData.isActive)
        body->SetReceiveBulletDamage(!syncData.isActive);
    _isUntouchable = syncData.isActive;
}

// Turns into the dash and back.
float DashAbility::AnimatedHeading() const {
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
    if (_isActivated)
        owner.GetTransform().SetRotation(Engine::Quaternion::Euler(0, _preDirection, 0));
    _isActivated = false;
    _timer = 0;
}

void DashAbility::UpdateMoved(Character& owner) {
    PhysicsBasedCharacterController& body = *owner.PBController();
    if (!_isActivated)
        body.SetRotationDisabled(true);
    _isActivated = true;
    owner.reload->FinishReload();
    const float step = Engine::Time::FixedDeltaTime();
    _timer += step;
    if (_rotateTowardsDash)
        owner.GetTransform().SetRotation(Engine::Quaternion::Euler(0, _preDirection, 0));
    body.Move(_useDirection * (_movementSpeed * step));
    if (_timer <= _usageTime)
        return;
    body.SetRotationDisabled(false);
    syncData.isActive = _isActivated = false;
    _timer = 0;
}

void DashLogicModificator::Modify(Character& character, int&) const {
    if (character.dash)
        character.dash->SetAbilityId(_abiltyId);
}

} // namespace Game
