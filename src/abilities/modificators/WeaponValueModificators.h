#pragma once

#include "abilities/UpgradeableFloat.h"
#include "content/abilities/ModificatorFormatter.h"
#include "weapons/WeaponModificators.h"

namespace Game {

// Modificators of the numbers that a weapon gathers. Each changes one of them, if the weapon's filter lets it.
// By a plain factor.
class WeaponFactorModificator : public AbstractWeaponModificator, public ISingleValueModificator {
    REFLECTED(WeaponFactorModificator)

public:
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override { value *= _mult; }

protected:
    float _mult = 1;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

// By a factor that may add up with others.
class WeaponMultiplierModificator : public AbstractWeaponModificator, public ISingleValueModificator {
    REFLECTED(WeaponMultiplierModificator)

public:
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override { Apply(value); }

protected:
    void Apply(float& value) const { value = _multiplier.Multiply(1, value); }

    FloatMultiplier _multiplier;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

using WeaponValue = float WeaponModificators::Values::*;
using WeaponValueGate = bool WeaponModificatorsFilter::*;

// The value behind the pointer, or null when the weapon keeps it.
float* FindWeaponValue(AbstractWeapon& weapon, WeaponValue value, WeaponValueGate gate);

template <WeaponValue Value, WeaponValueGate Gate = nullptr>
class WeaponFactor : public WeaponFactorModificator {
protected:
    void ModifyInternal(AbstractWeapon& weapon, Character*) const override {
        if (float* value = FindWeaponValue(weapon, Value, Gate))
            *value *= _mult;
    }
};

template <WeaponValue Value, WeaponValueGate Gate = nullptr>
class WeaponMultiplier : public WeaponMultiplierModificator {
protected:
    void ModifyInternal(AbstractWeapon& weapon, Character*) const override {
        if (float* value = FindWeaponValue(weapon, Value, Gate))
            Apply(*value);
    }
};

using WeaponValues = WeaponModificators::Values;
using WeaponFilter = WeaponModificatorsFilter;

class MultBulletDamageModificator : public WeaponMultiplier<&WeaponValues::BulletDamageMult> {
    REFLECTED(MultBulletDamageModificator)
};
class MultReloadTimeModificator
    : public WeaponMultiplier<&WeaponValues::ReloadTimeMult, &WeaponFilter::IsReloadTimeMultEnabled> {
    REFLECTED(MultReloadTimeModificator)
};
class MultCameraHeightModificator
    : public WeaponFactor<&WeaponValues::CameraHeightMult, &WeaponFilter::IsCameraHeightMultEnabled> {
    REFLECTED(MultCameraHeightModificator)
};
class MultExplosionDamageModificator : public WeaponFactor<&WeaponValues::MissileExplosionDamageMult> {
    REFLECTED(MultExplosionDamageModificator)
};
class MultExplosionRadiusModificator : public WeaponFactor<&WeaponValues::MissileExplosionRadiusMult> {
    REFLECTED(MultExplosionRadiusModificator)
};
class MultFireRangeModificator
    : public WeaponFactor<&WeaponValues::FireRangeMultRaw, &WeaponFilter::IsFireRangeMultEnabled> {
    REFLECTED(MultFireRangeModificator)
};
class MultMeleeAngleModificator
    : public WeaponFactor<&WeaponValues::MeleeAngleMult, &WeaponFilter::IsMeleeAngleMultEnabled> {
    REFLECTED(MultMeleeAngleModificator)
};
class MultMeleeRangeModificator
    : public WeaponFactor<&WeaponValues::MeleeRangeMult, &WeaponFilter::IsMeleeRangeMultEnabled> {
    REFLECTED(MultMeleeRangeModificator)
};

// These three change the numbers of a gravity gun.
class MultPullDistanceModificator : public WeaponMultiplierModificator {
    REFLECTED(MultPullDistanceModificator)

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;
};
class MultPullingForceModificator : public WeaponMultiplierModificator {
    REFLECTED(MultPullingForceModificator)

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;
};
class MultPushEnergyModificator : public WeaponMultiplierModificator {
    REFLECTED(MultPushEnergyModificator)

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;
};

// The time to take aim, and the time to wait on the target.
class MultAimTimeModificator : public WeaponMultiplierModificator {
    REFLECTED(MultAimTimeModificator)

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;
};

class MultFireRateModificator : public AbstractWeaponModificator, public ISingleValueModificator {
    REFLECTED(MultFireRateModificator)

public:
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override { value = _multiplier.Multiply(1, value); }

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    FloatMultiplier _multiplier;
    bool _applyToStances = false; // changes the settings of the stances instead
    int _stances = 0;             // bits of Stance
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

class MultAccuracyModificator : public AbstractWeaponModificator, public ISingleValueModificator {
    REFLECTED(MultAccuracyModificator)

public:
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override { value = _multiplier.Multiply(1, value); }

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    Data::WeaponClass _class; // none: all
    FloatMultiplier _multiplier;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

class MultMeleeDamageModificator : public AbstractWeaponModificator, public ISingleValueModificator {
    REFLECTED(MultMeleeDamageModificator)

public:
    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override;

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    bool _useUpgradeableMultiplier = false;
    FloatMultiplier _damageMultiplier;
    UpgradeableFloatMultiplier _upgradeableDamageMultiplier;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

// How long the settings of a stance take to come into force.
class MultWeaponSettingsEnableTimeModificator : public AbstractWeaponModificator {
    REFLECTED(MultWeaponSettingsEnableTimeModificator)

public:
    int ValuesCount() const override { return 3; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    float _multRun = 1, _multStay = 1, _multCrouch = 1;
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
};

class ClipCapacityModificator : public AbstractWeaponModificator, public ISingleValueModificator {
    REFLECTED(ClipCapacityModificator)

public:
    enum class ModificationType : std::uint8_t { Add = 0, Multiply = 1 };

    int ValuesCount() const override { return 1; }
    std::string GetValueDescription(int valueIndex, const ModificationContext& context) const override;
    void ModifyDescriptionValue(float& value, int heroLevel) const override;

protected:
    void ModifyInternal(AbstractWeapon& weapon, Character* owner) const override;

private:
    ModificatorFormatter::ValueType _valueDescriptionType = ModificatorFormatter::ValueType::MultiplicativePercent;
    ModificationType _modificationType = ModificationType::Multiply;
    int _added = 0;
    PercentMultiplier _multiplier = PercentMultiplier::FromHundreds(0);
};

} // namespace Game
