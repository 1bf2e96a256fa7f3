#pragma once

#include "abilities/concrete/ChanceAbility.h"
#include "characters/Health.h"

namespace Game {

class RollingBallControllable;

// Makes its owner a rolling ball, until he has enough of it or time is up.
class TransformToBallAbility : public ChanceAbility {
    REFLECTED(TransformToBallAbility)

public:
    Data::BuffId GetBuff() const override;
    bool IsToggleable() const override { return true; }
    int PropertyMask() const override { return Property::ContextActionAvailable; }
    bool BlockOtherAbility() const override { return false; }
    bool BlockDash() const override { return false; }
    bool DisableTarget() const override { return IsActive(); }
    Engine::Sprite* GetActionButtonIcon() const override;
    bool CanUse(const Character& owner) const override;
    using AbstractAbility::Use;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void Interrupt(Character& owner) override;

    // The ball tells that its occupant leaves it, and that it is gone.
    void ExitStarted();
    void ExitFinished();

protected:
    bool HasReasonForAI(const Character&) const override { return !IsActive(); }
    void SetOwner(Character& owner) override;
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;

private:
    void OnOwnerDown(const Health::DeathInfo&) { ExitStarted(); }

    Engine::Sprite* _exitIcon = nullptr;
    RollingBallControllable* _controllableTemplate = nullptr;
    RollingBallControllable* _controllableInstance = nullptr;
    Engine::Ref<Character> _owner;
    bool _isActivated = false; // in the ball
};

} // namespace Game
