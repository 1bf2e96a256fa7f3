#include "progression/PresetsConfig.h"

namespace Game {

REFLECT(PresetsConfig::DefaultPreset, Engine::NoBase, FIELD(primaryWeapon), FIELD(secondaryWeapon), FIELD(firstAbility),
        FIELD(secondAbility), FIELD(hero), FIELD(presetFullName), FIELD(presetShortName),
        FIELD(heroLevel, Engine::NoPatch), FIELD(heroSkin, Engine::NoPatch), FIELD(heroHat, Engine::NoPatch),
        FIELD(primaryWeaponLevel, Engine::NoPatch), FIELD(primaryWeaponSkin, Engine::NoPatch),
        FIELD(secondaryWeaponLevel, Engine::NoPatch), FIELD(secondaryWeaponSkin, Engine::NoPatch))
REFLECT(PresetsConfig, Engine::ConfigAsset, FIELD(_defaultPresets), FIELD(_alternativeDefaultPresets),
        FIELD(abTestEntityData), FIELD(_presetsCount))

} // namespace Game
