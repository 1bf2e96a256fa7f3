#pragma once

#include "config/ids/Ids.h"

namespace Game {

namespace UI {
class AlertSection;
} // namespace UI

// Tells the menus of all that is new for the player: looks, heroes, rewards and goods to fetch. After every change of
// the account.
void GenerateAccountAlerts();
// At the place of the loadout in which he carries such weapons.
void AddWeaponSkinAlert(UI::AlertSection& section, Data::WeaponSkinId skin, Data::WeaponClass weaponClass);

} // namespace Game
