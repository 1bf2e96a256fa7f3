#pragma once

#include "config/ids/Ids.h"

namespace Game {

// A loadout: what the player takes into a match.
struct AccountPreset {
    REFLECTED_RECORD(AccountPreset)

    Data::WeaponId primaryWeaponId;
    Data::WeaponId secondaryWeaponId;
    Data::AbilityId firstAbilityId;
    Data::AbilityId secondAbilityId;
    Data::HeroId heroId;
};

} // namespace Game
