/*
 * Holds the ready-made hero loadouts, checks their content and finds or derives one for a given
 * hero. The checks look at each profile's weapons and first two abilities through the data of
 * their ids. A derived profile starts as a full copy, of which only the identity, the hero, his
 * skin and the first two abilities are then fitted to him.
 */
#include "progression/KelmManProfileData.h"

#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "engine/base/Format.h"
#include "engine/reflect/Copy.h"
#include "engine/reflect/Reflect.h"

DATA_ID_SOURCE(KelmManProfileId, KelmManProfilesDataCollection)

namespace Game {

REFLECT(KelmManProfileData, Data::AbstractData, FIELD(_heroId), FIELD(_heroLevel), FIELD(_heroSkinId), FIELD(_hatId),
        FIELD(_primaryWeaponId), FIELD(_primaryWeaponLevel), FIELD(_primaryWeaponSkinId), FIELD(_secondaryWeaponId),
        FIELD(_secondaryWeaponLevel), FIELD(_secondaryWeaponSkinId), FIELD(_firstAbilityId), FIELD(_secondAbilityId),
        FIELD(_thirdAbilityId))
REFLECT(KelmManProfilesDataCollection, Data::AbstractDataCollection)

namespace {

// Passes only if the message is still empty at the end, so it has to arrive empty. If both
// abilities cost something, the message names the second one.
const Data::ContentCheck abilitiesCheck(+[](const KelmManProfileData& profile, std::string& message) {
    for (const Data::AbilityId id : {profile.FirstAbilityId(), profile.SecondAbilityId()}) {
        const AbilityData* ability = AbilityIdExtensions::GetData(id);
        if (ability && ability->equipmentType == AbilityData::EquipmentType::IsEquippable && !ability->price.IsFree())
            message = Engine::Format("ability {0} costs {1}, but everybody begins with it", id.Value(),
                                     ability->price.Value());
    }
    return message.empty();
});

const Data::ContentCheck weaponsCheck(+[](const KelmManProfileData& profile, std::string& message) {
    // Set before the outcome is known, so it is filled even when the check passes. An id without
    // weapon data fails like a weapon in the wrong place.
    message = "each weapon needs its own place";
    const WeaponData* primary = WeaponIdExtensions::GetData(profile.PrimaryWeaponId());
    const WeaponData* secondary = WeaponIdExtensions::GetData(profile.SecondaryWeaponId());
    return primary && primary->IsPrimary() && secondary && secondary->IsSecondary();
});

const Data::ContentCheck familyCheck(+[](const KelmManProfileData& profile, std::string& message) {
    message = "the two abilities exclude each other in a loadout";
    const AbilityData* first = AbilityIdExtensions::GetData(profile.FirstAbilityId());
    return !first || !first->BelongsToSameFamily(profile.SecondAbilityId());
});

} // namespace

KelmManProfileData& KelmManProfileData::CopyFor(const HeroData& hero, int profileId,
                                                const std::vector<const AbilityData*>& abilities) const {
    auto& copy = Engine::ConfigAsset::Create<KelmManProfileData>();
    // This has to come before the assignments below, or it would overwrite them with the source's
    // values. Weapons, levels, hat and third ability stay as copied. The hero needs at least one
    // skin, as front() on an empty vector is undefined.
    Engine::CopyFields(StaticType, this, &copy);
    copy.name = hero.name;
    copy.id = profileId;
    copy._heroId = hero.HeroId();
    copy._heroSkinId = hero.skins.front();
    hero.AdaptAbilities(copy._firstAbilityId, copy._secondAbilityId, abilities);
    return copy;
}

Data::KelmManProfileId KelmManProfilesDataCollection::GetProfileId(Data::HeroId id) const {
    const KelmManProfileData* profile = _cacheProfileByHeroIds.GetResult(*this, id);
    return profile ? profile->KelmProfileId() : Data::KelmManProfileId();
}

} // namespace Game
