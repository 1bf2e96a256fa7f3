#include "abilities/modificators/WeaponSettingsModificators.h"

#include "characters/CharacterRelations.h"
#include "engine/reflect/Reflect.h"
#include "weapons/MeleeWeapon.h"
#include "weapons/ProjectileWeapon.h"

namespace Game {

REFLECT(FireConeHorizontalAngleModificator, AbstractWeaponModificator, FIELD(_stance), FIELD(_mult))
REFLECT(FireConeVericalAngleModificator, AbstractWeaponModificator, FIELD(_stance), FIELD(_mult))
REFLECT(ViewConeModificator, AbstractWeaponModificator, FIELD(_modifiedStances), FIELD(_mult),
        FIELD(_valueDescriptionType))
REFLECT(ViewConeHorizontalAngleModificator, ViewConeModificator)
REFLECT(ViewConeHorizontalFlatnessModificator, ViewConeModificator)
REFLECT(MultAimedWaitTimeModificator, AbstractWeaponModificator, FIELD(_modifiedStances), FIELD(_valueDescriptionType),
        FIELD(_mult))
REFLECT(SmartAccuracyModificator, AbstractWeaponModificator, FIELD(_stanceMask), FIELD(_useUpgradeableModifier),
        FIELD(_mult), FIELD(_upgradeableMultiplier), FIELD(_valueDescriptionType))
REFLECT(WeaponMovementSpeedModificator, AbstractWeaponModificator, FIELD(_stanceMask), FIELD(_movementMask),
        FIELD(_mult), FIELD(_valueDescriptionType))
REFLECT(FireMultSettingsActivationModificator, AbstractWeaponModificator, FIELD(_mult), FIELD(_valueDescriptionType))
REFLECT(AutoReloadModificator, AbstractWeaponModificator, FIELD(_useUpgradeableMultiplier),
        FIELD(_autoReloadTimeMultiplier), FIELD(_upgradeableAutoReloadTimeMultiplier))
REFLECT(MeleeBuffModificator, AbstractWeaponModificator, FIELD(_appliedBuffs))

namespace {

// The settings of the chosen stances that are of this kind.
template <class Settings, class Call>
void ForStances(const AbstractWeapon& weapon, int stances, Call call) {
    for (AbstractWeaponSettings* ofStance : weapon.StanceSettings(stances))
        if (auto* settings = dynamic_cast<Settings*>(ofStance))
            call(*settings);
}

bool IsHitscan(const AbstractWeapon& weapon) {
    return dynamic_cast<const ProjectileWeapon*>(&weapon) != nullptr;
}

} // namespace

void FireConeHorizontalAngleModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    if (IsHitscan(weapon))
        ForStances<ProjectileWeaponSettings>(weapon, _stance, [&](ProjectileWeaponSettings& settings) {
            settings.SetFireConeHorizontalAngleMult(settings.FireConeHorizontalAngleMult() * _mult);
        });
}

void FireConeVericalAngleModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    if (IsHitscan(weapon))
        ForStances<ProjectileWeaponSettings>(weapon, _stance, [&](ProjectileWeaponSettings& settings) {
            settings.SetFireConeVerticalAngleMult(settings.FireConeVerticalAngleMult() * _mult);
        });
}

std::string ViewConeModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _mult, _valueDescriptionType);
}

void ViewConeModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    if (IsHitscan(weapon))
        ForStances<ProjectileWeaponSettings>(weapon, _modifiedStances, [&](ProjectileWeaponSettings& settings) {
            if (settings.aimSettings)
                Change(*settings.aimSettings, _mult);
        });
}

void ViewConeHorizontalAngleModificator::Change(AimWeaponSettings& settings, float mult) const {
    settings.MultViewConeHorizontalAngle(mult);
}

void ViewConeHorizontalFlatnessModificator::Change(AimWeaponSettings& settings, float mult) const {
    settings.MultViewConeHorizontalFlatness(mult);
}

std::string MultAimedWaitTimeModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _mult, _valueDescriptionType);
}

void MultAimedWaitTimeModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    ForStances<AbstractWeaponSettings>(weapon, _modifiedStances, [&](AbstractWeaponSettings& settings) {
        if (settings.aimSettings)
            settings.aimSettings->SetAimedWaitTime(settings.aimSettings->AimedWaitTime() * _mult);
    });
}

std::string SmartAccuracyModificator::GetValueDescription(int valueIndex, const ModificationContext& context) const {
    return ModificatorFormatter::FormatOnlyValue(
        valueIndex, _useUpgradeableModifier ? _upgradeableMultiplier.GetValueByCharacterLevel(context) : _mult,
        _valueDescriptionType);
}

void SmartAccuracyModificator::ModifyDescriptionValue(float& value, int) const {
    value *= _useUpgradeableModifier ? _upgradeableMultiplier.GetValueByCharacterLevel(nullptr) : _mult;
}

void SmartAccuracyModificator::ModifyInternal(AbstractWeapon& weapon, Character* owner) const {
    const auto* gun = dynamic_cast<const ProjectileWeapon*>(&weapon);
    const float mult = _useUpgradeableModifier ? _upgradeableMultiplier.GetValueByCharacterLevel(owner) : _mult;
    if (gun && mult > 0)
        ForStances<ProjectileWeaponSettings>(weapon, _stanceMask, [&](ProjectileWeaponSettings& settings) {
            settings.ApplySmartAccuracyMult(gun->FireCone(), mult);
        });
}

std::string WeaponMovementSpeedModificator::GetValueDescription(int valueIndex, const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _mult, _valueDescriptionType);
}

void WeaponMovementSpeedModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    using Settings = AbstractWeaponSettings;
    using Speed = Settings::Value Settings::*;
    static constexpr Speed relaxed[] = {&Settings::_runSpeedMult, &Settings::_runBackSpeedMult,
                                        &Settings::_strafeSpeedMult, &Settings::_turnSpeedMult};
    static constexpr Speed aiming[] = {&Settings::_aimedRunSpeedMult, &Settings::_aimedRunBackSpeedMult,
                                       &Settings::_aimedStrafeSpeedMult, &Settings::_aimTurnSpeedMult};
    ForStances<Settings>(weapon, _stanceMask, [&](Settings& settings) {
        const auto mult = [&](const Speed(&speeds)[4]) {
            for (const Speed speed : speeds)
                (settings.*speed).SetActualValue((settings.*speed).ActualValue() * _mult);
        };
        if (AppliesToMovement(MovementType::NotAiming))
            mult(relaxed);
        if (AppliesToMovement(MovementType::Aiming))
            mult(aiming);
    });
}

std::string FireMultSettingsActivationModificator::GetValueDescription(int valueIndex,
                                                                       const ModificationContext&) const {
    return ModificatorFormatter::FormatOnlyValue(valueIndex, _mult, _valueDescriptionType);
}

void FireMultSettingsActivationModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    weapon.MultFireMultSettingsTimes(_mult);
}

void AutoReloadModificator::ModifyInternal(AbstractWeapon& weapon, Character* owner) const {
    const float mult = _useUpgradeableMultiplier ? _upgradeableAutoReloadTimeMultiplier.GetValueByCharacterLevel(owner)
                                                 : _autoReloadTimeMultiplier;
    weapon.SetAutoReloadProgressSpeed(weapon.AutoReloadProgressSpeed() + 1 / mult);
}

void MeleeBuffModificator::ModifyInternal(AbstractWeapon& weapon, Character*) const {
    if (auto* melee = dynamic_cast<MeleeWeapon*>(&weapon))
        melee->CausedBuffs().insert(melee->CausedBuffs().end(), _appliedBuffs.begin(), _appliedBuffs.end());
}

} // namespace Game
