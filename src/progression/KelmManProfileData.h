#pragma once

#include "config/model/AbstractDataCollection.h"
#include "config/model/Caches.h"

namespace Game {

class AbilityData;
class HeroData;

// A hero with all that belongs to him, ready to be taken as a loadout.
class KelmManProfileData : public Data::AbstractData {
    REFLECTED(KelmManProfileData)

public:
    Data::KelmManProfileId KelmProfileId() const { return Data::KelmManProfileId(id); }
    Data::HeroId HeroId() const { return _heroId; }
    int HeroLevel() const { return _heroLevel; }
    Data::HeroSkinId HeroSkinId() const { return _heroSkinId; }
    Data::HatId HatId() const { return _hatId; }
    Data::WeaponId PrimaryWeaponId() const { return _primaryWeaponId; }
    int PrimaryWeaponLevel() const { return _primaryWeaponLevel; }
    Data::WeaponSkinId PrimaryWeaponSkinId() const { return _primaryWeaponSkinId; }
    Data::WeaponId SecondaryWeaponId() const { return _secondaryWeaponId; }
    int SecondaryWeaponLevel() const { return _secondaryWeaponLevel; }
    Data::WeaponSkinId SecondaryWeaponSkinId() const { return _secondaryWeaponSkinId; }
    Data::AbilityId FirstAbilityId() const { return _firstAbilityId; }
    Data::AbilityId SecondAbilityId() const { return _secondAbilityId; }
    Data::AbilityId ThirdAbilityId() const { return _thirdAbilityId; }

    // The same for another hero, as far as he can carry it; else with others of these abilities.
    KelmManProfileData& CopyFor(const HeroData& hero, int profileId,
                                const std::vector<const AbilityData*>& abilities) const;

private:
    Data::HeroId _heroId;
    int _heroLevel = 1;
    Data::HeroSkinId _heroSkinId;
    Data::HatId _hatId;
    Data::WeaponId _primaryWeaponId;
    int _primaryWeaponLevel = 1;
    Data::WeaponSkinId _primaryWeaponSkinId;
    Data::WeaponId _secondaryWeaponId;
    int _secondaryWeaponLevel = 1;
    Data::WeaponSkinId _secondaryWeaponSkinId;
    Data::AbilityId _firstAbilityId;
    Data::AbilityId _secondAbilityId;
    Data::AbilityId _thirdAbilityId;
};

// No data patch changes it.
class KelmManProfilesDataCollection : public Data::DataCollection<KelmManProfilesDataCollection> {
    REFLECTED(KelmManProfilesDataCollection)

public:
    // 0 when no profile has the hero.
    Data::KelmManProfileId GetProfileId(Data::HeroId id) const;

private:
    mutable Data::Caches::FirstByKey<KelmManProfilesDataCollection, KelmManProfileData, Data::HeroId>
        _cacheProfileByHeroIds{[](const KelmManProfileData& profile, auto add) {
            add(profile.HeroId());
        }};
};

} // namespace Game
