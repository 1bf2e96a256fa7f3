#include "abilities/modificators/WeaponValueModificators.h"

#include "characters/CharacterRelations.h"
#include "engine/reflect/Reflect.h"
#include "weapons/MeleeWeapon.h"
#include "weapons/special/GravityGunWeapon.h"

namespace Game {

REFLECT(WeaponFactorModificator, AbstractWeaponModificator, FIELD(_mult), FIELD(_valueDescriptionType))
REFLECT(WeaponMultiplierModificator, AbstractWeaponModificator, FIELD(_multiplier), FIELD(_valueDescriptionType))
REFLECT(MultBulletDamageModificator, WeaponMultiplierModificator)
REFLECT(MultReloadTimeModificator, WeaponMultiplierModificator)
REFLECT(MultAimTimeModificator, WeaponMultiplierModificator)
REFLECT(MultPullDistanceModificator, WeaponMultiplierModificator)
REFLECT(MultPullingForceModificator, WeaponMultiplierModificator)
REFLECT(MultPushEnergyModificator, WeaponMultiplierModificator)
REFLECT(MultCameraHeightModificator, WeaponFactorModificator)
REFLECT(MultExplosionDamageModificator, WeaponFactorModificator)
REFLECT(MultExplosionRadiusModificator, WeaponFactorModificator)
REFLECT(MultFireRangeModificator, WeaponFactorModificator)
REFLECT(MultMeleeAngleModificator, WeaponFactorModificator)
REFLECT(MultMeleeRangeModificator, WeaponFactorModificator)
REFLECT(MultFireRateModificator, AbstractWeaponModificator, FIELD(_multiplier), FIELD(_applyToStances), FIELD(_stances),
        FIELD(_valueDescriptionType))
REFLECT(MultAccuracyModificator, AbstractWeaponModificator, FIELD(_class), FIELD(_multiplier),
        FIELD(_valueDescriptionType))
REFLECT(MultMeleeDamageModificator, AbstractWeaponModificator, FIELD(_useUpgradeableMultiplier),
        FIELD(_damageMultiplier), FIELD(_upgradeableDamageMultiplier), FIELD(_valueDescriptionType))
REFLECT(MultWeaponSettingsEnableTimeModificator, AbstractWeaponModificator, FIELD(_multRun), FIELD(_multStay),
        FIELD(_multCrouch), FIELD(_valueDescriptionType))
REFLECT(ClipCapacityModificator, AbstractWeaponModificator, FIELD(_valueDescriptionType), FIELD(_modificationType),
        FIELD(_added), FIELD(_multiplier))

float* FindWeaponValue(AbstractWeapon& weapon, WeaponValue value, WeaponValueGate gate) {
    WeaponModificators& all = weapon.Modificators();
    return gate && !(all.Filter().*gate) ? nullptr : &(all.values.*value);
}

std::string WeaponFactorModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _mult, _valueDescriptionType);
}

std::string WeaponMultiplierModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _multiplier.Value(), _valueDescriptionType);
}

void MultPullDistanceModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    if (auto* gun = dynamic_cast<GravityGunWeapon*>(&weapon)) {
        gun->SetMaxPullingDistance(_multiplier.Multiply(1, gun->MaxPullingDistance()));
        Apply(weapon.Modificators().values.FireRangeMultRaw);
    }
}

void MultPullingForceModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    if (auto* gun = dynamic_cast<GravityGunWeapon*>(&weapon))
        gun->SetPullingForce(_multiplier.Multiply(1, gun->PullingForce()));
}

void MultPushEnergyModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    if (auto* gun = dynamic_cast<GravityGunWeapon*>(&weapon))
        gun->SetPushEnergy(_multiplier.Multiply(1, gun->PushEnergy()));
}

void MultAimTimeModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    if (float* value = FindWeaponValue(weapon, &WeaponValues::AimTimeMult, &WeaponFilter::IsAimTimeMultEnabled))
        Apply(*value);
    if (float* value =
            FindWeaponValue(weapon, &WeaponValues::AimedWaitTimeMult, &WeaponFilter::IsAimedWaitTimeMultEnabled))
        Apply(*value);
}

std::string MultFireRateModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _multiplier.Value(), _valueDescriptionType);
}

void MultFireRateModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    float* value = FindWeaponValue(weapon, &WeaponValues::FireRateMult, &WeaponFilter::IsFireRateMultEnabled);
    if (!value)
        return;
    if (!_applyToStances) {
        *value = _multiplier.Multiply(1, *value);
        return;
    }
    for (AbstractWeaponSettings* settings : weapon.StanceSettings(_stances))
        settings->_fireRateMult.SetActualValue(_multiplier.Multiply(1, settings->FireRateMult()));
}

std::string MultAccuracyModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _multiplier.Value(), _valueDescriptionType);
}

void MultAccuracyModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    float& accuracy = weapon.Modificators().values.AccuracyMult;
    if (!_class.IsValidValue() || weapon.Class == _class)
        accuracy = _multiplier.Multiply(1, accuracy);
}

std::string MultMeleeDamageModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _damageMultiplier.Value(), _valueDescriptionType);
}

void MultMeleeDamageModificator::ModifyDescriptionValue(float& value, int heroLevel) const {
    value = (_useUpgradeableMultiplier ? _upgradeableDamageMultiplier.GetMultiplier(heroLevel) : _damageMultiplier)
                .Multiply(1, value);
}

void MultMeleeDamageModificator::ModifyInternal(AbstractWeapon& weapon, Character* owner) const {
    if (!dynamic_cast<MeleeWeapon*>(&weapon))
        return;
    float& damage = weapon.Modificators().values.MeleeWeaponDamageMult;
    damage = (_useUpgradeableMultiplier ? _upgradeableDamageMultiplier.GetMultiplierByCharacterLevel(owner)
                                        : _damageMultiplier)
                 .Multiply(1, damage);
}

std::string MultWeaponSettingsEnableTimeModificator::GetValueDescription(int valueIndex,
                                                                         const ModificationContext&) const {
    const float values[] = {_multRun, _multStay, _multCrouch};
    return valueIndex < 0 || valueIndex > 2
               ? std::string()
               : ModificatorFormatter::FormatValue(values[valueIndex], _valueDescriptionType);
}

void MultWeaponSettingsEnableTimeModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    const auto mult = [&](WeaponValue value, WeaponValueGate gate, float factor) {
        if (float* found = FindWeaponValue(weapon, value, gate))
            *found *= factor;
    };
    mult(&WeaponValues::RunSettingsEnableTimeMult, &WeaponFilter::IsRunSettingsEnableTimeMultEnabled, _multRun);
    mult(&WeaponValues::StaySettingsEnableTimeMult, &WeaponFilter::IsStaySettingsEnableTimeMultEnabled, _multStay);
    mult(&WeaponValues::CrouchSettingsEnableTimeMult, &WeaponFilter::IsCrouchSettingsEnableTimeMultEnabled,
         _multCrouch);
}

std::string ClipCapacityModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(
        valueIndex,
        _modificationType == ModificationType::Multiply ? _multiplier.FloatValue() : static_cast<float>(_added),
        _valueDescriptionType);
}

void ClipCapacityModificator::ModifyDescriptionValue(float& value, int) const {
    if (_modificationType == ModificationType::Multiply)
        value *= _multiplier.FloatValue();
    else
        value += static_cast<float>(_added);
}

void ClipCapacityModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    WeaponModificators& all = weapon.Modificators();
    if (_modificationType == ModificationType::Multiply && all.Filter().IsClipCapacityMultEnabled)
        all.values.ClipCapacityMult = all.values.ClipCapacityMult * _multiplier;
    else if (_modificationType == ModificationType::Add && all.Filter().IsClipCapacityAddEnabled)
        all.values.ClipCapacityAdd += _added;
}

} // namespace Game
