#pragma once

#include "config/ids/Ids.h"

namespace Game {

enum class WeaponSlot : std::int32_t { None = 0, Primary = 1, Secondary = 2, Any = 999 }; // Any: only in questions

// A loadout: what the player takes into a match.
struct AccountPreset {
    REFLECTED_RECORD(AccountPreset)

    // None for a slot that no weapon is carried in.
    Data::WeaponId GetWeaponId(WeaponSlot slot) const;
    // Both weapons, both abilities and the hero are there.
    bool IsValid() const;
    std::string ToString() const;

    Data::WeaponId primaryWeaponId;
    Data::WeaponId secondaryWeaponId;
    Data::AbilityId firstAbilityId;
    Data::AbilityId secondAbilityId;
    Data::HeroId heroId;
};

} // namespace Game
