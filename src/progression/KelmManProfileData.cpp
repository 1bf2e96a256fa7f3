#include "progression/KelmManProfileData.h"

#include "config/ids/IdSource.h"
#include "engine/reflect/Reflect.h"

DATA_ID_SOURCE(KelmManProfileId, KelmManProfilesDataCollection)

namespace Game {

REFLECT(KelmManProfileData, Data::AbstractData, FIELD(_heroId), FIELD(_heroLevel), FIELD(_heroSkinId), FIELD(_hatId),
        FIELD(_primaryWeaponId), FIELD(_primaryWeaponLevel), FIELD(_primaryWeaponSkinId), FIELD(_secondaryWeaponId),
        FIELD(_secondaryWeaponLevel), FIELD(_secondaryWeaponSkinId), FIELD(_firstAbilityId), FIELD(_secondAbilityId),
        FIELD(_thirdAbilityId))
REFLECT(KelmManProfilesDataCollection, Data::AbstractDataCollection)

Data::KelmManProfileId KelmManProfilesDataCollection::GetProfileId(Data::HeroId id) const {
    const KelmManProfileData* profile = _cacheProfileByHeroIds.GetResult(*this, id);
    return profile ? profile->KelmProfileId() : Data::KelmManProfileId();
}

} // namespace Game
