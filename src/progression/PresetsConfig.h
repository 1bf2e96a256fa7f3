#pragma once

#include "config/ids/Ids.h"
#include "core/frame/ConfigSingleton.h"

#include <string>
#include <vector>

namespace Game {

// The loadouts that a new account starts with.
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

    int PresetsCount() const { return static_cast<int>(_defaultPresets.size()); }
    const std::vector<DefaultPreset>& DefaultPresets() const { return _defaultPresets; }

private:
    std::vector<DefaultPreset> _defaultPresets;
};

} // namespace Game
