/*
 * Builds the default loadouts from the profile collection, while the _defaultPresets list is only
 * registered for reflection here. DefaultPresets turns each profile into one preset through
 * MakePreset, so their number agrees with PresetsCount and a preset keeps the index of its
 * profile.
 */
#include "progression/PresetsConfig.h"

#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "progression/KelmManProfileData.h"

#include <algorithm>

namespace Game {

REFLECT(PresetsConfig::DefaultPreset, Engine::NoBase, FIELD(primaryWeapon), FIELD(secondaryWeapon), FIELD(firstAbility),
        FIELD(secondAbility), FIELD(hero), FIELD(presetFullName), FIELD(presetShortName),
        FIELD(heroLevel, Engine::NoPatch), FIELD(heroSkin, Engine::NoPatch), FIELD(heroHat, Engine::NoPatch),
        FIELD(primaryWeaponLevel, Engine::NoPatch), FIELD(primaryWeaponSkin, Engine::NoPatch),
        FIELD(secondaryWeaponLevel, Engine::NoPatch), FIELD(secondaryWeaponSkin, Engine::NoPatch))
REFLECT(PresetsConfig, Engine::ConfigAsset, FIELD(_defaultPresets), FIELD(_alternativeDefaultPresets),
        FIELD(abTestEntityData), FIELD(_presetsCount))

namespace {

// It has to hand out a reference: DefaultPresets compares an iterator from one call with the end
// from another, which is valid only within the same vector.
const std::vector<KelmManProfileData*>& Profiles() {
    return KelmManProfilesDataCollection::Instance().GetItems<KelmManProfileData>();
}

PresetsConfig::DefaultPreset MakePreset(const KelmManProfileData& profile) {
    // Is null when no profile has a known hero, and the short name then stays empty. The full name
    // is not filled in either case.
    const HeroData* hero = HeroIdExtensions::GetData(profile.HeroId());
    return {.hero = profile.HeroId(),
            .heroLevel = profile.HeroLevel(),
            .heroSkin = profile.HeroSkinId(),
            .heroHat = profile.HatId(),
            .primaryWeapon = profile.PrimaryWeaponId(),
            .primaryWeaponLevel = profile.PrimaryWeaponLevel(),
            .primaryWeaponSkin = profile.PrimaryWeaponSkinId(),
            .secondaryWeapon = profile.SecondaryWeaponId(),
            .secondaryWeaponLevel = profile.SecondaryWeaponLevel(),
            .secondaryWeaponSkin = profile.SecondaryWeaponSkinId(),
            .firstAbility = profile.FirstAbilityId(),
            .secondAbility = profile.SecondAbilityId(),
            .presetShortName = hero ? hero->name : std::string()};
}

} // namespace

int PresetsConfig::PresetsCount() const {
    return static_cast<int>(Profiles().size());
}

std::vector<PresetsConfig::DefaultPreset> PresetsConfig::DefaultPresets() const {
    const auto isKnown = [](const KelmManProfileData* profile) {
        return HeroIdExtensions::GetData(profile->HeroId()) != nullptr;
    };
    // Whom newer configuration lacks, the first one replaces.
    const auto first = std::ranges::find_if(Profiles(), isKnown);
    // If only the second of three profiles has an unknown hero, the result is first, first, third.
    // If none is known, the test against the end comes first, so nothing is dereferenced there and
    // each profile is used as it is.
    std::vector<DefaultPreset> presets;
    for (const KelmManProfileData* profile : Profiles())
        presets.push_back(MakePreset(first == Profiles().end() || isKnown(profile) ? *profile : **first));
    return presets;
}

} // namespace Game
