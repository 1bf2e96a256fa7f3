/*
 * Registers the alert kinds for reflection and defines how they are put away once seen. Deactivate
 * clears the mark behind an alert where that mark is kept: on the account, on the clan, or as a
 * flag of the ads or the alert configuration. An alert about a single thing passes on its id or
 * index; others clear a whole group at once.
 */
#include "ui/framework/Alerts.h"

#include "account/Account.h"
#include "content/weapons/WeaponData.h"
#include "shop/Advertisements.h"
#include "shop/ProductPlacement.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"
#include "ui/framework/AlertGenerator.h"

namespace Game::UI {

// Takes a kind and its base, the form in which both list macros are given it; it is undefined
// again after the last use.
#define REGISTER(Kind, Base) REFLECT(Kind, Base)
UI_PLAIN_ALERTS(REGISTER)
REFLECT(AdsAlert, AbstractAlert)
REFLECT(ClanMissionAlert, AbstractAlert)
REFLECT(GoldSaleAlert, AbstractAlert)
REFLECT(HeroShardsAdsAlert, AbstractAlert)
REFLECT(AbilityAlert, AbstractAlert)
REFLECT(AvatarAlert, AbstractAlert)
REFLECT(WeaponSkinAlert, AbstractAlert)
REFLECT(CollectibleWeaponAlert, AbstractAlert)
REFLECT(HeroShardsAlert, AbstractAlert)
REFLECT(HeroSkinAlert, AbstractAlert)
REFLECT(HeroEmotionAlert, AbstractAlert)
REFLECT(RatingProgressionAlert, AbstractAlert)
REFLECT(WeaponGradeUnlockAlert, RatingProgressionAlert)
REFLECT(EventBannerAlert, AbstractAlert)
REFLECT(VipShopAlert, AbstractAlert)
UI_DERIVED_ALERTS(REGISTER)
REFLECT(WeaponsScreenAlert, AbstractAlert)
REFLECT(PrimaryWeaponsScreenAlert, WeaponsScreenAlert)
REFLECT(SecondaryWeaponsScreenAlert, WeaponsScreenAlert)
#undef REGISTER

void AdsAlert::Deactivate() const {
    // The flag stays as it is when there is no ads object or none of the ads are new.
    if (Ads* ads = ProductPlacementCollection::Instance()->GetAds(); ads && Ads::HasNewAds())
        ads->ShowInstantAdsAlert = false;
}

void ClanMissionAlert::Deactivate() const {
    ClansConfig::SetClanMissionsNotNew();
}

void GoldSaleAlert::Deactivate() const {
    // A flag of the shared configuration, not a mark on the account.
    AlertGenerationConfig::Instance()->CanShowGoldSaleAlert = false;
}

void HeroShardsAdsAlert::Deactivate() const {
    AlertGenerationConfig::Instance()->CanShowHeroShardsAdsAlert = false;
}

void AbilityAlert::Deactivate() const {
    Account::Instance().SetUnlockedAbilitiesAreNotNew();
}

void AvatarAlert::Deactivate() const {
    // The account is marked in any case. The clan keeps a mark of its own, which is cleared only
    // when the player has a clan.
    Account::Instance().SetAvatarAsNotNew(avatarId, false);
    if (!Clan::Instance().IsEmpty())
        Clan::Instance().SetClanAvatarIsNotNew(avatarId);
}

void WeaponSkinAlert::Deactivate() const {
    // Two marks again, as with avatars: the clan's only where there is one, the account's
    // regardless.
    if (!Clan::Instance().IsEmpty())
        Clan::Instance().SetClanWeaponSkinIsNotNew(skinId);
    Account::Instance().SetWeaponSkinNotNew(skinId);
}

void CollectibleWeaponAlert::Deactivate() const {
    Account::Instance().SetCollectibleWeaponNotNew(collectibleWeaponId, false);
}

void HeroShardsAlert::Deactivate() const {
    Account::Instance().SetHeroNotFirstUnlocked(heroId, true);
}

void HeroSkinAlert::Deactivate() const {
    Account::Instance().SetHeroSkinNotNew(heroSkinId);
}

void HeroEmotionAlert::Deactivate() const {
    Account::Instance().SetHeroEmotionIsNotNew(emotionId);
}

void RatingProgressionAlert::Deactivate() const {
    // The reward is found by its index alone, so kinds based on this one need to fill in
    // ratingRewardIndex.
    Account::Instance().SetRatingRewardNotNew(ratingRewardIndex);
}

void PrimaryWeaponsScreenAlert::Deactivate() const {
    // Names no weapon: one call covers the unlocked weapons of the primary slot and leaves the
    // secondary ones alone.
    Account::Instance().SetUnlockedWeaponsAreNotNew(WeaponSlot::Primary);
}

void SecondaryWeaponsScreenAlert::Deactivate() const {
    Account::Instance().SetUnlockedWeaponsAreNotNew(WeaponSlot::Secondary);
}

} // namespace Game::UI
