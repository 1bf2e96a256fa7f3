/*
 * Gathers what changes one weapon's numbers and lets modificators work on the weapon.
 * SetupModificatorsAfterLoot runs the whole round: back to neutral, then the weapon's own
 * modificators, the ability's and the character's. The last two steps add or multiply onto what is
 * there, so repeating one without Reset counts it twice. SetupModificatorsFromLoot stays outside
 * that round and puts its changes on top.
 */
#include "weapons/WeaponModificators.h"

#include "abilities/modificators/AbstractModificator.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/ModificatorsLogic.h"
#include "weapons/AbstractWeapon.h"

namespace Game {

REFLECT(WeaponModificatorsFilter, Engine::NoBase, FIELD(IsAimTimeMultEnabled), FIELD(IsAimedWaitTimeMultEnabled),
        FIELD(IsAccuracyMultEnabled), FIELD(IsBulletDamageMultEnabled), FIELD(IsFireRangeMultEnabled),
        FIELD(IsFireRateMultEnabled), FIELD(IsClipCapacityMultEnabled), FIELD(IsClipCapacityAddEnabled),
        FIELD(IsMeleeWeaponDamageMultEnabled), FIELD(IsMeleeAngleMultEnabled), FIELD(IsMeleeRangeMultEnabled),
        FIELD(IsReloadTimeMultEnabled), FIELD(IsCameraHeightMultEnabled), FIELD(IsRunSettingsEnableTimeMultEnabled),
        FIELD(IsStaySettingsEnableTimeMultEnabled), FIELD(IsCrouchSettingsEnableTimeMultEnabled))

WeaponModificators::WeaponModificators(AbstractWeapon& weapon,
                                       std::vector<const AbstractWeaponModificator*> modificators,
                                       const WeaponModificatorsFilter& filter)
    : _weapon(weapon), _modificators(std::move(modificators)), _characterModificatorsFilter(filter) {
    // Calls into the weapon, which therefore has to be ready for ResetModifiedValues by now.
    Reset();
}

void WeaponModificators::Reset() {
    _weapon.ResetModifiedValues();
    // abilityModifiers stay, so the ability's share can be added again afterwards.
    values = {};
}

float WeaponModificators::FireRangeMult(const Character* owner) const {
    constexpr float most = 10000;
    // Without an owner or his buffs the raw multiplier is the answer.
    return owner && owner->buffLogic
               ? owner->buffLogic->GetBuffedValue(values.FireRangeMultRaw, most, BuffData::Type::FireRange)
               : values.FireRangeMultRaw;
}

void WeaponModificators::SetupModuleModificators(Character* owner) {
    for (const AbstractWeaponModificator* modificator : _modificators)
        modificator->Modify(&_weapon, owner);
}

void WeaponModificators::SetupAbilityModificators() {
    for (const AbilityData::UpgradeModifier* modifier : abilityModifiers)
        if (modifier->type == AbilityData::UpgradeModifier::Type::WeaponClipCapacityAdd)
            values.ClipCapacityAdd += modifier->addInt;
}

void WeaponModificators::SetupCharacterModificators(const CharacterLogic::ModificatorsLogic* modificators) {
    if (!modificators)
        return;
    if (_characterModificatorsFilter.IsAccuracyMultEnabled) {
        // A multiplier for the weapon's class takes the place of the general one: with 1.1 for all
        // and 1.3 for this class, accuracy is multiplied by 1.3, not 1.43.
        const auto ofClass = modificators->accuracyMults.find(_weapon.Class);
        values.AccuracyMult *=
            ofClass == modificators->accuracyMults.end() ? modificators->accuracyMult : ofClass->second;
    }
    if (_characterModificatorsFilter.IsMeleeWeaponDamageMultEnabled)
        values.MeleeWeaponDamageMult *= modificators->meleeWeaponDamageMult;
    if (_characterModificatorsFilter.IsBulletDamageMultEnabled)
        values.BulletDamageMult *= modificators->bulletDamageMult;
    // No flag is asked before these; a modificator can look at Filter() itself.
    for (const AbstractWeaponModificator* modificator : modificators->weaponModificators)
        modificator->Modify(&_weapon, &modificators->Owner());
}

void WeaponModificators::SetupModificatorsAfterLoot(const CharacterLogic::ModificatorsLogic& modificators) {
    Reset();
    SetupModuleModificators(&modificators.Owner());
    SetupAbilityModificators();
    SetupCharacterModificators(&modificators);
}

// Those that don't concern weapons fail the cast and are skipped. A later
// SetupModificatorsAfterLoot resets values and with them what was added there.
void WeaponModificators::SetupModificatorsFromLoot(const std::vector<AbstractModificator*>& modificators,
                                                   Character* owner) {
    for (AbstractModificator* modificator : modificators)
        if (const auto* ofWeapon = dynamic_cast<const AbstractWeaponModificator*>(modificator))
            ofWeapon->Modify(&_weapon, owner);
}

} // namespace Game
