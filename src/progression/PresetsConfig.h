#pragma once

#include "config/ids/Ids.h"
#include "config/settings/ABTestConfig.h"
#include "core/frame/ConfigSingleton.h"

#include <string>
#include <vector>

namespace Game {

// The loadouts that every player has: one for each profile. Patches carry other lists, which only the server reads.
class PresetsConfig : public Utils::ConfigSingleton<PresetsConfig> {
    REFLECTED(PresetsConfig)

public:
    struct DefaultPreset {
        REFLECTED_RECORD(DefaultPreset)
        Data::HeroId hero;
        int heroLevel = 0;
        Data::HeroSkinId heroSkin;
        Data::HatId heroHat;
        Data::WeaponId primaryWeapon;
        int primaryWeaponLevel = 0;
        Data::WeaponSkinId primaryWeaponSkin;
        Data::WeaponId secondaryWeapon;
        int secondaryWeaponLevel = 0;
        Data::WeaponSkinId secondaryWeaponSkin;
        Data::AbilityId firstAbility;
        Data::AbilityId secondAbility;
        std::string presetFullName;
        std::string presetShortName;
    };

    int PresetsCount() const;
    std::vector<DefaultPreset> DefaultPresets() const;
    const std::vector<DefaultPreset>& AlternativeDefaultPresets() const { return _alternativeDefaultPresets; }

    ABTestEntityData abTestEntityData; // who gets the alternative ones
    int _presetsCount = 3;             // for the server alone

private:
    std::vector<DefaultPreset> _defaultPresets;
    std::vector<DefaultPreset> _alternativeDefaultPresets;
};

} // namespace Game
