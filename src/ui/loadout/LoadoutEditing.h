#pragma once

#include "config/settings/Preset.h"
#include "engine/base/Function.h"

#include <utility>
#include <vector>

namespace Game {
class AbilityData;
class HeroData;
class KitReward;
} // namespace Game

// What the loadout's screens do to the player's loadouts.
namespace Game::UI::LoadoutEditing {

// Has these loadouts taken over, by their places. The player waits meanwhile.
void Save(const std::vector<std::pair<int, AccountPreset>>& changes);
inline void Save(int presetIndex, const AccountPreset& preset) {
    Save({{presetIndex, preset}});
}

// The loadout with another hero. Weapons and abilities that he can't carry make room for such as he can.
AccountPreset WithHero(AccountPreset preset, const HeroData& hero);
// With the ability in one of the places. What was there moves to the other one rather than being there twice.
AccountPreset WithAbility(AccountPreset preset, const AbilityData& ability, bool isSecond);
// The same for a weapon.
AccountPreset WithWeapon(AccountPreset preset, Data::WeaponId weapon, bool isSecondary);

// What a hero or a weapon wears, and the player's picture. He waits meanwhile.
void ChangeHat(Data::HeroId hero, Data::HatId hat, Engine::Action<> done = {});
void ChangeHeroSkin(Data::HeroId hero, Data::HeroSkinId skin, Engine::Action<> done = {});
void ChangeWeaponSkin(Data::WeaponId weapon, Data::WeaponSkinId skin, Engine::Action<> done = {});
void ChangeAvatar(Data::AvatarId avatar, Engine::Action<> done = {});

// Whether it is a weapon for the present loadout, the finish of a certain weapon, something for a hero to wear or a
// profile picture, and isn't in use yet.
bool CanPutOn(const KitReward& thing);
// The hero for whom they are put on; null when it is none or several.
const HeroData* WhoGets(const std::vector<KitReward>& things);
// Of two for the same place the rarer one, or else the first. The profile picture changes only where there is nothing
// else to put on. The last shards of a look stand for it.
std::vector<KitReward> ChooseToPutOn(std::vector<KitReward> things);
void PutOn(std::vector<KitReward> things);

// Only a server sells hats and emotions and lets the player use them. Without one he is told so before he pays, and
// testers try them.
bool AreLooksSold();

} // namespace Game::UI::LoadoutEditing
