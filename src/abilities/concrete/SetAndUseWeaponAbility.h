#pragma once

#include "abilities/AbstractAbility.h"

namespace Game {

class MountableWeapon;

// A heavy weapon for a while: the owner takes it from his back, fires it as he does his own, and puts it away again.
class SetAndUseWeaponAbility : public AbstractAbility {
    REFLECTED(SetAndUseWeaponAbility)

public:
    Data::WeaponId WeaponId() const { return _weaponId; }

    const AbstractWeapon* WeaponTemplate() const override { return TemplateOf(_weaponId); }
    float WeaponPreparationTime() const override { return _mountPreparationTime; }
    float WeaponRange() const override;
    Engine::Sprite* GetActionButtonIcon() const override { return _useIcon; }
    void UpdateVisual(Character& owner) override;
    void Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) override;
    void ResetAmmo(Character& owner) override;

protected:
    void SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int& networkId) override;
    void InitializeBaseModifiableData() override;
    void ResetModifiers() override;
    void Modify(const Modifiers& modifiers) override;

private:
    // The whole use, on the owner: it goes on while the ability is hidden.
    Engine::Routine Fire(Character* owner);
    Engine::Routine Mount(Character* owner);
    Engine::Routine Unmount(Character* owner);
    void SetMounted(bool value);

    Data::WeaponId _weaponId;
    int _shotsCount = 1;
    Engine::Sprite* _useIcon = nullptr;
    // Seconds, in the order in which they pass.
    float _mountPreparationTime = 0;
    float _activationDelay = 0; // within the preparation
    float _isMountedSetDelay = 0;
    float _fireTime = 0;
    float _unmountPreparationTime = 0;
    float _deactivationDelay = 0;
    float _takeWeaponDelay = 0;
    int _spineWeaponHolderIndex = 0; // below 0: the weapon is hidden while it rests
    bool _useWeaponSwitchAnimation = false;

    float _mountPreparationTimeBase = 0;
    Engine::Ref<AbstractWeapon> _weaponInstance;
    MountableWeapon* _commandoWeapon = nullptr; // the same, if it must be told
    Engine::RoutineHandle _fireRoutine;
};

// The same with a gravitron.
class GravitronAbility : public SetAndUseWeaponAbility {
    REFLECTED(GravitronAbility)

public:
    float RangeWidthMultiplier() const override;
    float RangeDistanceMultiplier() const override;
};

} // namespace Game
