/*
 * Gives every alert class of the header its REFLECT entry, together with its direct base, so that
 * the entries repeat the inheritance tree.
 */
#include "guide/Alerts.h"

namespace Game::UI {

// The lists want a macro of two arguments. A kind added to a list is thereby entered here by
// itself; a class written out by hand needs its own line.
#define REGISTER(Kind, Base) REFLECT(Kind, Base)
UI_PLAIN_ALERTS(REGISTER)
REFLECT(AdsAlert, AbstractAlert)
REFLECT(ClanMissionAlert, AbstractAlert)
REFLECT(GoldSaleAlert, AbstractAlert)
REFLECT(RandomAdsAlert, AbstractAlert)
REFLECT(HeroShardsAdsAlert, AbstractAlert)
REFLECT(AbilityAlert, AbstractAlert)
REFLECT(HatAlert, AbstractAlert)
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

} // namespace Game::UI
