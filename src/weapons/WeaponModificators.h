/*
 * Holds the multipliers and sums that apply to one weapon, and the steps that fill them. values
 * starts neutral, 1 for a plain factor and 0 for a sum; the Setup methods change it in place, and
 * code that reads it sees whatever the last step left. The weapon, the filter and the modificators
 * are held by reference or plain pointer, so they have to outlive the object.
 */
#pragma once

#include "config/settings/Multipliers.h"
#include "content/abilities/AbilityData.h"

#include <vector>

namespace Game {

class AbstractModificator;
class AbstractWeapon;
class AbstractWeaponModificator;
class Character;

namespace CharacterLogic {
class ModificatorsLogic;
}

// Which of a weapon's numbers modificators may change.
struct WeaponModificatorsFilter {
    // Everything is allowed unless a flag is set to false.
    REFLECTED_RECORD(WeaponModificatorsFilter)

    bool IsAimTimeMultEnabled = true;
    bool IsAimedWaitTimeMultEnabled = true;
    bool IsAccuracyMultEnabled = true;
    bool IsBulletDamageMultEnabled = true;
    bool IsFireRangeMultEnabled = true;
    bool IsFireRateMultEnabled = true;
    bool IsClipCapacityMultEnabled = true;
    bool IsClipCapacityAddEnabled = true;
    bool IsMeleeWeaponDamageMultEnabled = true;
    bool IsMeleeAngleMultEnabled = true;
    bool IsMeleeRangeMultEnabled = true;
    bool IsReloadTimeMultEnabled = true;
    bool IsCameraHeightMultEnabled = true;
    bool IsRunSettingsEnableTimeMultEnabled = true;
    bool IsStaySettingsEnableTimeMultEnabled = true;
    bool IsCrouchSettingsEnableTimeMultEnabled = true;
};

// Everything that changes one weapon's numbers in a match, gathered from its modules, its character and its ability.
class WeaponModificators {
public:
    using AbilityModifiers = std::vector<const AbilityData::UpgradeModifier*>;

    struct Values {
        float AimTimeMult = 1;
        float AimedWaitTimeMult = 1;
        float AccuracyMult = 1;
        float BulletDamageMult = 1;
        int BulletDamageAdd = 0;
        // Raw, for the owner's buffs aren't in it; FireRangeMult() brings them in at each call.
        float FireRangeMultRaw = 1;
        float FireRateMult = 1;
        PercentMultiplier ClipCapacityMult;
        int ClipCapacityAdd = 0;
        float MeleeWeaponDamageMult = 1;
        float MeleeAngleMult = 1;
        float MeleeRangeMult = 1;
        float ReloadTimeMult = 1;
        float CameraHeightMult = 1;
        float RunSettingsEnableTimeMult = 1;
        float StaySettingsEnableTimeMult = 1;
        float CrouchSettingsEnableTimeMult = 1;
        // No flag of WeaponModificatorsFilter covers this or the next one.
        float MissileExplosionRadiusMult = 1;
        float MissileExplosionDamageMult = 1;
    };

    WeaponModificators(AbstractWeapon& weapon, std::vector<const AbstractWeaponModificator*> modificators,
                       const WeaponModificatorsFilter& filter);

    // With the owner's buffs.
    float FireRangeMult(const Character* owner) const;
    const WeaponModificatorsFilter& Filter() const { return _characterModificatorsFilter; }

    // Everything back to neutral, and from there anew.
    void Reset();
    void SetupModuleModificators(Character* owner);
    void SetupAbilityModificators();
    // Null leaves everything as it is.
    void SetupCharacterModificators(const CharacterLogic::ModificatorsLogic* modificators);
    void SetupModificatorsAfterLoot(const CharacterLogic::ModificatorsLogic& modificators);
    // On top of what is there.
    void SetupModificatorsFromLoot(const std::vector<AbstractModificator*>& modificators, Character* owner);

    Values values;
    // Has to be filled before SetupAbilityModificators. Reset doesn't clear it, so the same ones
    // count again in each round. The entries aren't tested for null.
    AbilityModifiers abilityModifiers;

private:
    AbstractWeapon& _weapon;
    std::vector<const AbstractWeaponModificator*> _modificators;
    // A reference, so a later change of the filter's flags is seen here; a temporary must not be
    // passed in.
    const WeaponModificatorsFilter& _characterModificatorsFilter;
};

} // namespace Game
