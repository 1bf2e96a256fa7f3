#pragma once

#include "abilities/AbstractAbility.h"
#include "abilities/modificators/AbstractModificator.h"
#include "core/util/AnimatorUtils.h"
#include "engine/animation/AnimatorController.h"

#include <algorithm>

namespace Game {

class RollingBallControllable;

// What a character does in the place of its dash: a quick move in the direction of its movement, or where the button is
// dragged. Meanwhile nobody takes it for a target.
class AbstractDashAbility : public AbstractAbility {
    REFLECTED(AbstractDashAbility)

public:
    // While anybody holds one, it can't be used. A new life starts without any; who held one in the last life may
    // still take it back.
    void AddRestriction() { ++_restrictionsCount; }
    void RemoveRestriction() { _restrictionsCount = std::max(0, _restrictionsCount - 1); }

    float StackCooldown() const override { return _stackCooldown * _dashCooldownMult; }
    bool DisableTarget() const override { return syncData.isActive; }
    Engine::Sprite* GetActionButtonIcon() const override { return _useIcon; }
    void ApplyCharacterModificatorsAfterPickup(const CharacterLogic::ModificatorsLogic& modificators) override;
    bool ShouldBeUsedByAI(const Character& owner, const Character* target) const override;
    bool CanUse(const Character& owner) const override;

protected:
    void SetOwner(Character& owner) override;
    void ChooseDirection(const Character& owner, const AbilityParamsInputModifier& input, bool isDragged);

    float _dashCooldownMult = 1;
    float _direction = 0;          // heading of the move, in degrees
    float _preDirection = 0;       // heading afterwards
    Engine::Vector3 _useDirection; // in the world, level

private:
    void ResetRestrictions() { _restrictionsCount = 0; }

    Engine::Sprite* _useIcon = nullptr;
    float _activationRadius = 10; // bots use it when a target is that near
    int _restrictionsCount = 0;
};

// No bullet hurts while it lasts.
class DashAbility : public AbstractDashAbility {
    REFLECTED(DashAbility)

public:
    void UpdateLogic(Character& owner) override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void ResetAmmo(Character& owner) override;

protected:
    void OnSpawn(Character& owner, int& networkId) override;

private:
    void UpdateAnimated(Character& owner);
    void UpdateMoved(Character& owner);
    float AnimatedHeading() const;

    bool _isAnimationBased = true; // an animation moves the character; otherwise it is pushed for a while
    Utils::AnimatorParameter _dashTriggerParameter;
    Utils::AnimatorParameter _isDashingParameter;
    // Seconds.
    float _animationTime = 1;
    float _blendInTime = 0.06f;
    float _blendOutTime = 0.2f;
    float _usageTime = 1;
    float _movementSpeed = 0; // metres per second
    bool _rotateTowardsDash = false;
    bool _isActivated = false;
    bool _isUntouchable = false;
    float _timer = 0;
};

// For somebody who may be a rolling ball: it gives the ball a push, and adds speed to a dash on foot.
class RollingBallDash : public DashAbility {
    REFLECTED(RollingBallDash)

public:
    bool CanUse(const Character& owner) const override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;

private:
    Engine::Routine Push(Engine::Ref<RollingBallControllable> ball, Engine::Vector3 direction) const;

    float _normalDashAdditionalVelocity = 10;                                       // metres per second
    float _ballForce = 10000;                                                       // newtons
    float _dashDuration = 0.2f;                                                     // seconds
    Engine::AnimationCurve _dahsCurve = Engine::AnimationCurve::Linear(0, 1, 1, 0); // share of the force
};

// While an animation runs that has this, there is no dash.
class DashRestrictionSwitch : public Engine::StateMachineBehaviour {
    REFLECTED(DashRestrictionSwitch)

public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override;
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) override;

private:
    DashAbility* FindDash(Engine::Animator& animator);

    bool _initialized = false;
    Engine::Ref<DashAbility> _dashAbility;
};

// The hero starts with another ability in place of the dash.
class DashLogicModificator : public AbstractModificator {
    REFLECTED(DashLogicModificator)

public:
    void Modify(Character& character, int& freeNetworkId) const override;

private:
    Data::AbilityId _abiltyId;
};

} // namespace Game
