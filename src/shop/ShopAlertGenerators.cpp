/*
 * Decides when the shop asks for the player's attention. Each generator tests the state of the
 * account, the products or the advertisements and, if its condition holds, adds its own kind of
 * alert to the AlertManager's generators. The alerts for the gold sale and for hero shards also
 * need a flag in AlertGenerationConfig, and a finished match sets the one for hero shards. The two
 * generators for advertisements follow their timers from OnInit.
 */
#include "shop/ShopAlertGenerators.h"

#include "account/Account.h"
#include "guide/Alerts.h"
#include "meta/messages/MatchResults.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/schedule/LobbyTimers.h"
#include "progression/schedule/ScheduleConfig.h"
#include "session/ClientManager.h"
#include "shop/AdvertisingManager.h"
#include "shop/products/Advertisements.h"
#include "shop/products/GachaKitData.h"

#include <algorithm>

namespace Game {

REFLECT(GachaAlertGenerator, AbstractAlertGenerator)
REFLECT(GoldSaleAlertGenerator, AbstractAlertGenerator)
REFLECT(RandomAdsAlertGenerator, AbstractAlertGenerator, FIELD(_randomAdsTimer, Engine::NoPatch))
REFLECT(HeroShardsAdsAlertGenerator, AbstractAlertGenerator, FIELD(_heroShardsAdsTimer, Engine::NoPatch))

bool GachaAlertGenerator::HasFreeTry() {
    const GachaKitData* kit = ScheduleConfig::Instance().GetCurrentInstance<GachaKitData>();
    // Without a current kit the account isn't asked at all, and an account that lacks the kit
    // counts as having no free try.
    const auto* owned = kit ? Account::Instance().GetGachaKit(kit->GachaKitId()) : nullptr;
    return owned && owned->freeKeys > 0;
}

void GachaAlertGenerator::GenerateAlerts() {
    if (HasFreeTry())
        UI::AlertManager::Generators().AddAlert<UI::GachaAlert>();
}

bool GoldSaleAlertGenerator::HasGoldSale() {
    return std::ranges::any_of(ProductPlacementCollection::Instance().GetProductsForTab(UI::ShopTab::HardCurrency),
                               [](const ProductPlacement* placement) {
                                   // The tab may hold placements that aren't kits; the cast gives
                                   // null for them and they are passed over.
                                   const auto* kit = dynamic_cast<const Kit*>(placement);
                                   return kit && kit->enableSaleIndicator && kit->SalePrice().IsValid() &&
                                          kit->BasePrice().IsValid() &&
                                          kit->SalePrice().Value() < kit->BasePrice().Value();
                               });
}

void GoldSaleAlertGenerator::GenerateAlerts() {
    if (AlertGenerationConfig::Instance().CanShowGoldSaleAlert && HasGoldSale())
        UI::AlertManager::Generators().AddAlert<UI::GoldSaleAlert>();
}

void RandomAdsAlertGenerator::OnInit() {
    Follow(_randomAdsTimer);
}

void RandomAdsAlertGenerator::GenerateAlerts() {
    const RandomAdsKit* kit = ProductPlacementCollection::Instance().GetRandomAdsKit();
    if (kit && kit->Enabled() && kit->HasAlert())
        UI::AlertManager::Generators().AddAlert<UI::RandomAdsAlert>();
}

void HeroShardsAdsAlertGenerator::OnInit() {
    Follow(_heroShardsAdsTimer);
    // The lambda captures nothing: it reaches the flag through the config, so it doesn't depend on
    // how long this generator lives.
    ClientManager::Instance()->OnMatchFinished.Add(
        [](const Meta::MatchDoneEvent&) { AlertGenerationConfig::Instance().CanShowHeroShardsAdsAlert = true; });
}

bool HeroShardsAdsAlertGenerator::HeroShardsAdsIsAvailable() const {
    // Either source is enough, and without a timer only the unviewed advertisements count.
    return PlayerProgressionConfig::Instance().HasUnviewedHeroShardsAds() ||
           (_heroShardsAdsTimer && _heroShardsAdsTimer->IsReady);
}

void HeroShardsAdsAlertGenerator::GenerateAlerts() {
    if (AdvertisingManager::IsEnabled() && AlertGenerationConfig::Instance().CanShowHeroShardsAdsAlert &&
        PlayerProgressionConfig::Instance().ShowHeroShardsAdsAlert() && HeroShardsAdsIsAvailable())
        UI::AlertManager::Generators().AddAlert<UI::HeroShardsAdsAlert>();
}

} // namespace Game
