#pragma once

#include "abilities/AbstractAbility.h"

namespace Game {

class ControllableEntrance;
class RemoteControllable;

// Sends out a drone or a small car, which its owner steers while he stands still. The use counts when
// the drive is over.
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

    RemoteControllable* _remoteTemplate = nullptr;
    Engine::Sprite* _actionImage = nullptr;
    float _mountDelay = 0.3f; // seconds
    float _unmountDelay = 0.4f;

    RemoteControllable* _remoteControllable = nullptr;
    ControllableEntrance* _remoteControllableEntrance = nullptr;
    Engine::Ref<Character> _owner;
    float _cooldownMultiplier = 0;
};

} // namespace Game
