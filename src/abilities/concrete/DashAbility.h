#pragma once

#include "abilities/AbstractAbility.h"
#include "abilities/modificators/AbstractModificator.h"
#include "core/util/AnimatorUtils.h"

namespace Game {

// A quick move in the direction of the movement, or where the button is dragged. Meanwhile no bullet hurts, and nobody
// takes the character for a target.
class DashAbility : public AbstractAbility {
    REFLECTED(DashAbility)

public:
    // While anybody holds one, there is no dash. A new life starts without any.
    void AddRestriction() { ++_restrictionsCount; }
    void RemoveRestriction() { --_restrictionsCount; }

    float StackCooldown() const override { return _stackCooldown * _dashCooldownMult; }
    bool DisableTarget() const override { return syncData.isActive; }
    Engine::Sprite* GetActionButtonIcon() const override { return _useIcon; }
    void ApplyOwner(Character& owner) override;
    void ApplyCharacterModificatorsAfterPickup(const CharacterLogic::ModificatorsLogic& modificators) override;
    bool ShouldBeUsedByAI(const Character& owner, const Character* target) const override;
    void UpdateLogic(Character& owner) override;
    bool CanUse(const Character& owner) const override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;

protected:
    void OnSpawn(Character& owner, int& networkId) override;

    Engine::Vector3 _useDirection; // in the world, level

private:
    void ResetRestrictions() { _restrictionsCount = 0; }
    void UpdateAnimated(Character& owner);
    void UpdateMoved(Character& owner);
    float AnimatedHeading() const;

    Engine::Sprite* _useIcon = nullptr;
    bool _isAnimationBased = true; // an animation moves the character; otherwise it is pushed for a while
    float _activationRadius = 10;  // bots dash when a target is that near
    Utils::AnimatorParameter _dashTriggerParameter;
    Utils::AnimatorParameter _isDashingParameter;
    // Seconds.
    float _animationTime = 1;
    float _blendInTime = 0.06f;
    float _blendOutTime = 0.2f;
    float _usageTime = 1;
    float _movementSpeed = 0; // metres per second
    bool _rotateTowardsDash = false;
    float _dashCooldownMult = 1;
    float _direction = 0;    // heading of the dash, in degrees
    float _preDirection = 0; // heading afterwards
    bool _isActivated = false;
    bool _isUntouchable = false;
    float _timer = 0;
    int _restrictionsCount = 0;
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
