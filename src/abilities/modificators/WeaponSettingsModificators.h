#pragma once

#include "abilities/UpgradeableFloat.h"
#include "content/abilities/ModificatorFormatter.h"

namespace Game {

class AbstractWeaponSettings;
class AimWeaponSettings;
class ProjectileWeaponSettings;

// Modificators of what a weapon makes of its character in single stances, and of other fields of its own.
// How wide the bullets of a gun scatter.
class FireConeHorizontalAngleModificator : public AbstractWeaponModificator {
    REFLECTED(FireConeHorizontalAngleModificator)

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    int _stance = 0; // bits of Stance, as below
    float _mult = 0;
};

class FireConeVericalAngleModificator : public AbstractWeaponModificator {
    REFLECTED(FireConeVericalAngleModificator)

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    int _stance = 0;
    float _mult = 0;
};

// In which directions a gun seeks its targets.
class ViewConeModificator : public AbstractWeaponModificator, public ISingleValueModificator {
    REFLECTED(ViewConeModificator)

public:
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override { value *= _mult; }

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;
    virtual void Change(AimWeaponSettings& settings, float mult) const = 0;

private:
    int _modifiedStances = 0;
    float _mult = 0;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

class ViewConeHorizontalAngleModificator : public ViewConeModificator {
    REFLECTED(ViewConeHorizontalAngleModificator)
protected:
    void Change(AimWeaponSettings& settings, float mult) const override;
};

class ViewConeHorizontalFlatnessModificator : public ViewConeModificator {
    REFLECTED(ViewConeHorizontalFlatnessModificator)
protected:
    void Change(AimWeaponSettings& settings, float mult) const override;
};

// How long the aim rests on a target before the first shot.
class MultAimedWaitTimeModificator : public AbstractWeaponModificator, public ISingleValueModificator {
    REFLECTED(MultAimedWaitTimeModificator)

public:
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override { value *= _mult; }

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    int _modifiedStances = 0;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
    float _mult = 0;
};

// Leaves that part of the area in which bullets scatter.
class SmartAccuracyModificator : public AbstractWeaponModificator, public ISingleValueModificator {
    REFLECTED(SmartAccuracyModificator)

public:
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override;

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    int _stanceMask = 0;
    bool _useUpgradeableModifier = false;
    float _mult = 0;
    UpgradeableFloat _upgradeableMultiplier;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

// How fast the character moves with the weapon.
class WeaponMovementSpeedModificator : public AbstractWeaponModificator, public ISingleValueModificator {
    REFLECTED(WeaponMovementSpeedModificator)

public:
    // Bits.
    struct MovementType {
        enum : std::int32_t { NotAiming = 2, Aiming = 4 };
    };

    bool AppliesToMovement(int movementType) const { return (movementType & _movementMask) != 0; }
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override { value *= _mult; }

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    int _stanceMask = 0;
    int _movementMask = 0;
    float _mult = 0;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

// How long the settings for firing take to come and to go.
class FireMultSettingsActivationModificator : public AbstractWeaponModificator, public ISingleValueModificator {
    REFLECTED(FireMultSettingsActivationModificator)

public:
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override { value *= _mult; }

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    float _mult = 1;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

// The weapon reloads by itself while it hangs on the back.
class AutoReloadModificator : public AbstractWeaponModificator {
    REFLECTED(AutoReloadModificator)

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    bool _useUpgradeableMultiplier = false;
    float _autoReloadTimeMultiplier = 1;
    UpgradeableFloat _upgradeableAutoReloadTimeMultiplier;
};

class MeleeBuffModificator : public AbstractWeaponModificator {
    REFLECTED(MeleeBuffModificator)

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    std::vector<Data::BuffId> _appliedBuffs;
};

} // namespace Game
