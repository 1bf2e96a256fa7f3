/*
 * Looks up, checks and prints the five ids that make up a loadout.
 */
#include "config/settings/Preset.h"

#include "config/ids/IdExtensions.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(AccountPreset, Engine::NoBase, FIELD(primaryWeaponId), FIELD(secondaryWeaponId), FIELD(firstAbilityId),
        FIELD(secondAbilityId), FIELD(heroId))

Data::WeaponId AccountPreset::GetWeaponId(WeaponSlot slot) const {
    // None and Any both fall through to a default id, as neither names one weapon.
    return slot == WeaponSlot::Primary     ? primaryWeaponId
           : slot == WeaponSlot::Secondary ? secondaryWeaponId
                                           : Data::WeaponId();
}

bool AccountPreset::IsValid() const {
    // Weapon ids are checked through WeaponIdExtensions, the others by their own method. A single
    // failing id makes the whole loadout invalid.
    return WeaponIdExtensions::IsValidValue(primaryWeaponId) && WeaponIdExtensions::IsValidValue(secondaryWeaponId) &&
           firstAbilityId.IsValidValue() && secondAbilityId.IsValidValue() && heroId.IsValidValue();
}

std::string AccountPreset::ToString() const {
    return Engine::Format("Weapons: {0}, {1}; Abilities: {2}, {3}; Hero: {4}", primaryWeaponId.Value(),
                          secondaryWeaponId.Value(), firstAbilityId.Value(), secondAbilityId.Value(), heroId.Value());
}

} // namespace Game
