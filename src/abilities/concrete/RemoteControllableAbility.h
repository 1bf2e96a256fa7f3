#pragma once

#include "abilities/AbstractAbility.h"
#include "core/util/AnimatorUtils.h"

namespace Game {

class ControllableEntrance;
class RemoteControllable;

// Sends out a drone or a small car, which its owner steers while he stands still, with a pad that else hangs on his
// back. The use counts when the drive is over.
class RemoteControllableAbility : public AbstractAbility {
    REFLECTED(RemoteControllableAbility)

public:
    const AbstractWeapon* WeaponTemplate() const override;
    float DrivenObjectChargeTime() const override;
    float DrivenObjectMaxXZSpeed() const override;
    float DetectionRadius() const override;
    int PropertyMask() const override { return Property::ContextActionAvailable; }
    Engine::Sprite* GetActionButtonIcon() const override { return _actionImage; }
    void Disable() override;
    void Interrupt(Character& owner) override;
    void UpdateVisual(Character& owner) override;
    // Within the drive it says whether the shots of what he steers are allowed.
    bool IsUsableInControllables() const override { return true; }
    bool CanUse(const Character& owner) const override;
    using AbstractAbility::Use;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    // The drive ends.
    void OnExitStarted();

protected:
    void SetOwner(Character& owner) override;
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;

private:
    Engine::Routine Mount(Engine::Ref<Character> owner, float cooldownMult);
    Engine::Routine Unmount();
    void TakeControlPad(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId);
    const RemoteControllableAbility* SharesPadWith(const Character& owner) const;

    RemoteControllable* _remoteTemplate = nullptr;
    Engine::Sprite* _actionImage = nullptr;
    float _mountDelay = 0.3f; // seconds
    float _unmountDelay = 0.4f;
    Data::WeaponId _controlPadWeaponId;
    int _spineWeaponHolderIndex = 0;
    Utils::AnimatorParameter _isMountedParam; // of the pad's animator
    Utils::AnimatorParameter _mountTriggerParam;
    Utils::AnimatorParameter _unmountTriggerParam;

    RemoteControllable* _remoteControllable = nullptr;
    ControllableEntrance* _remoteControllableEntrance = nullptr;
    Engine::Ref<Character> _owner;
    float _cooldownMultiplier = 0;
    Engine::Ref<AbstractWeapon> _controlPadWeapon; // two such abilities of one hero have the same
    Engine::Ref<Engine::Animator> _controlPadAnimator;
};

} // namespace Game
