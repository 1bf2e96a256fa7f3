/*
 * Decides when the two advertisement offers are enabled, when they draw attention to themselves,
 * and what is exported of the kit. Both offers need the placement itself and the advertising
 * manager to be enabled. Their alerts join a flag on the placement with the account's viewing
 * record, and the kit's also waits for its timer.
 */
#include "shop/products/Advertisements.h"

#include "account/Account.h"
#include "config/model/Export.h"
#include "engine/reflect/Needed.h"
#include "progression/schedule/LobbyTimers.h"
#include "shop/AdvertisingManager.h"

#include <algorithm>

namespace Game {

REFLECT(AdsViewsInfoConfig::AdsTrackingSettings, Engine::NoBase, FIELD(adsType), FIELD(numbersOfDaysToTrack),
        FIELD(numbersOfViewsToEnable))
REFLECT(AdsViewsInfoConfig, Engine::ConfigAsset, FIELD(_activeDaysCount), FIELD(_defaultSettings),
        FIELD(_trackingSettings))
REFLECT(Ads, ProductPlacement, FIELD(doubledCardDescriptionParams), FIELD(clanMemebersCardDescriptionParams),
        FIELD(doubledClanMemebersCardDescriptionParams))
REFLECT(RandomAdsKit, ProductPlacement, FIELD(_adsCount, Engine::Needed), FIELD(_watchTimeout),
        FIELD(_adRewardCurrency), FIELD(_adBonusDescriptionLocalizationKey), FIELD(_itemsListId, Engine::Needed),
        FIELD(_kitBundleViewTemplateId, Engine::NoPatch), FIELD(_randomAdsKitTimer, Engine::NoPatch | Engine::Needed))

const AdsViewsInfoConfig::AdsTrackingSettings& AdsViewsInfoConfig::GetTrackingSettings(AdsType type) const {
    // The first entry of that type wins if the list has two. The result refers into this
    // configuration, so it doesn't survive a change of the list.
    const auto found = std::ranges::find(_trackingSettings, type, &AdsTrackingSettings::adsType);
    return found == _trackingSettings.end() ? _defaultSettings : *found;
}

bool Ads::Enabled() const {
    return ProductPlacement::Enabled() && AdvertisingManager::IsEnabled();
}

bool Ads::ShouldShowInstantAds() {
    return Account::Instance().InstantRewardAvailable();
}

bool Ads::HasNewAds() {
    const AdsViewsInfo& views = Account::Instance().AdsViewsInfo();
    // Being an ads lover in general isn't enough: without the same for this kind of advertisement
    // there is no alert, save on the day he became one.
    return views.BecameAdsLoverToday || (views.IsAdsLover(AdsType::Any) && views.IsAdsLover(AdsType::Ads));
}

bool RandomAdsKit::Enabled() const {
    return ProductPlacement::Enabled() && AdvertisingManager::IsEnabled();
}

bool RandomAdsKit::HasAlert() const {
    return ShowRandomAdsAlert && ShouldShowAlert() && _randomAdsKitTimer && _randomAdsKitTimer->IsReady;
}

int RandomAdsKit::TimeLeft() const {
    // Zero is kept for a kit that is ready or has no timer. A timer that isn't ready but has run
    // down to 0 still gives 1, so callers don't take it for ready.
    return _randomAdsKitTimer && !_randomAdsKitTimer->IsReady ? std::max(1, _randomAdsKitTimer->TimeLeft) : 0;
}

bool RandomAdsKit::ShouldShowAlert() {
    const AdsViewsInfo& views = Account::Instance().AdsViewsInfo();
    return views.BecameAdsLoverToday || (views.IsAdsLover(AdsType::Any) && views.IsAdsLover(AdsType::RandomAdsKit));
}

Engine::Json RandomAdsKit::ExportData() const {
    return Data::ExportRecord({{"required_views", _adsCount},
                               {"repeat_period", _watchTimeout},
                               {"soft_currency_reward", _adRewardCurrency},
                               {"items_list_id", _itemsListId}});
}

namespace {

const Data::ServerCopy adsKitCopy("random_ads_kit", [] {
    return Data::ExportValue(ProductPlacementCollection::Instance().GetRandomAdsKit());
});

} // namespace

} // namespace Game
