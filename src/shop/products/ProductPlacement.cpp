/*
 * Answers how a shop placement stands for the player right now, and finds placements by tab or by
 * kind. The configured enable status, priority, tab and sale indicator give way to a modifier from
 * the virtual GetModifier, which is asked again on every call, so the answers can change while the
 * program runs. GetProductsForTab builds on those answers: it gathers candidates, drops the
 * disabled ones and sorts the rest. The getters for single kinds look only at the type of a
 * placement, not at whether it is enabled. The end of the file supplies one analytics record for
 * each placement.
 */
#include "shop/products/ProductPlacement.h"

#include "account/Account.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdSource.h"
#include "config/model/Export.h"
#include "content/look/UIConfig.h"
#include "engine/reflect/Needed.h"
#include "guide/IPopups.h"
#include "guide/IScreens.h"
#include "shop/products/Advertisements.h"
#include "shop/products/EventShopData.h"
#include "shop/products/HeroShards.h"
#include "shop/products/PassProducts.h"

#include <algorithm>
#include <map>

DATA_ID_SOURCE(GachaKitId, ProductPlacementCollection)
DATA_ID_SOURCE(KitId, ProductPlacementCollection)
DATA_ID_SOURCE(PPID, ProductPlacementCollection)
DATA_ID_SOURCE(PiggyBankId, ProductPlacementCollection)
DATA_ID_SOURCE(SalePassId, ProductPlacementCollection)

namespace Game {

// The flags isRecommendation, isAnalyticsSent and isJustUnlocked are left out of the lists below,
// because screens set them at run time and they are no part of the configured data.
REFLECT(SaleIndicatorSettings, Engine::NoBase, FIELD(_position), FIELD(_size))
REFLECT(ProductPlacementModifier, Data::AbstractData, FIELD(_overrideEnableStatus), FIELD(_enableStatus),
        FIELD(_overridePriority), FIELD(_priority), FIELD(_overrideTabId), FIELD(_tabId), FIELD(_enableSaleIndicator),
        FIELD(_saleIndicator))
REFLECT(ProductPlacementModifierCollection, Data::AbstractDataCollection)
REFLECT(ProductPlacement::ProductLayer, Engine::NoBase, FIELD(_layer), FIELD(_sublayer))
REFLECT(ProductPlacement::InfoButton, Engine::NoBase, FIELD(_hideOnOffer), FIELD(_useKitRewardsPreviewScreen),
        FIELD(_useRandomOutfitPreviewScreen), FIELD(_showDropChances))
REFLECT(ProductPlacement, Data::AbstractData, FIELD(_enableStatus), FIELD(_priority), FIELD(_productLayer),
        FIELD(_tabId), FIELD(_kitOpeninigData), FIELD(nameLocalizationKey, Engine::Needed), FIELD(useNameColor),
        FIELD(nameColor), FIELD(useBorderColor), FIELD(_borderColorType), FIELD(_borderColor),
        FIELD(_borderColorRarity), FIELD(cardDescriptionParams), FIELD(bannerDescriptionParams),
        FIELD(offerDescriptionParams), FIELD(otherDescriptionParams), FIELD(enableSaleIndicator), FIELD(_saleIndicator),
        FIELD(enableShowAsOfferButton), FIELD(_infoButtonSettings), FIELD(abTestEntityData))
REFLECT(ProductPlacementCollection, Data::AbstractDataCollection)

bool ProductPlacement::Enabled() const {
    const ProductPlacementModifier* modifier = GetModifier();
    // The configured status counts both when there is no modifier and when the modifier leaves
    // this field alone. An override of false is still a value: it hides a placement whose
    // _enableStatus is true.
    return (modifier ? modifier->Enabled() : std::nullopt).value_or(_enableStatus);
}

int ProductPlacement::Priority() const {
    const ProductPlacementModifier* modifier = GetModifier();
    // Zero is a real override here: with _priority 5, a modifier that overrides with 0 gives 0,
    // and one that does not override gives 5.
    return (modifier ? modifier->Priority() : std::nullopt).value_or(_priority);
}

UI::ShopTab ProductPlacement::TabId() const {
    const ProductPlacementModifier* modifier = GetModifier();
    return (modifier ? modifier->TabId() : std::nullopt).value_or(_tabId);
}

const SaleIndicatorSettings* ProductPlacement::SaleIndicatorSettings() const {
    const ProductPlacementModifier* modifier = GetModifier();
    // A modifier can add an indicator or replace it, but not remove it: with none of its own, the
    // placement's setting decides. The pointer leads into the modifier or into this object, so it
    // must not outlive them.
    if (modifier && modifier->SaleIndicator())
        return modifier->SaleIndicator();
    return enableSaleIndicator ? &_saleIndicator : nullptr;
}

bool ProductPlacement::ShowAsOffer(PurchaseContext purchaseContext, AbstractOffer::ContextType offerContext) const {
    if (!Popups().ShowOfferMessage(*this, purchaseContext, offerContext)) {
        // Who pressed something hears why nothing comes.
        if (purchaseContext == PurchaseContext::Shop || purchaseContext == PurchaseContext::UserInteraction)
            IScreens::Current()->TryToShowConnectionWarning();
        return false;
    }
    // Reached only after the popup was accepted, so a refused offer is not recorded as shown.
    Utils::Analitycs::RewardAnalytics::ProductShow(this, Engine::EnumName(purchaseContext), offerContext);
    return true;
}

std::optional<int> ProductPlacement::GetOfferTimeout() const {
    return Account::Instance().GetOfferTimeout(ProductPlacementId());
}

// Does not look at useBorderColor; whoever draws the card has to test that first. Green is left
// for a type that is neither Color nor Rarity.
Engine::Color ProductPlacement::BorderColor() const {
    const UIConfig& config = UIConfig::Instance();
    return _borderColorType == BorderColorTypes::Color    ? _borderColor
           : _borderColorType == BorderColorTypes::Rarity ? config.GetRarityColorSet(_borderColorRarity).color
                                                          : config.greenColor;
}

const ProductPlacementModifier* ProductPlacement::OfferModifier() const {
    return Account::Instance().GetOfferActiveModifier(ProductPlacementId());
}

std::vector<ProductPlacement*> ProductPlacementCollection::GetProductsForTab(UI::ShopTab tab) const {
    std::vector<ProductPlacement*> products;
    // For the two event tabs the placement's own TabId is not consulted, so it can appear there
    // while it is configured for another tab.
    if (tab == UI::ShopTab::EventKits)
        products = EventShopData::CurrentInstance().ProductPlacements();
    else if (tab == UI::ShopTab::EventCurrency)
        products = EventCurrencySaleData::CurrentInstance().ProductPlacements();
    else
        std::ranges::copy_if(GetItems(), std::back_inserter(products),
                             [tab](const ProductPlacement* placement) { return placement->TabId() == tab; });
    // Of equal ones the order stays.
    std::multimap<int, ProductPlacement*> byPriority;
    // The filter holds for event tabs too. The map sorts by ascending priority, read once per
    // product: priorities 3, 1, 3 come out as the second, the first, the third.
    for (ProductPlacement* product : products)
        if (product->Enabled())
            byPriority.emplace(product->Priority(), product);
    products.clear();
    for (const auto& [priority, product] : byPriority)
        products.push_back(product);
    return products;
}

namespace {

template <class T>
T* First() {
    // Takes the first in the collection's order, even a disabled one. Callers have to expect null.
    const auto& all = ProductPlacementCollection::Instance().GetItems<T>();
    return all.empty() ? nullptr : all.front();
}

} // namespace

Ads* ProductPlacementCollection::GetAds() const {
    return First<Ads>();
}

RandomAdsKit* ProductPlacementCollection::GetRandomAdsKit() const {
    return First<RandomAdsKit>();
}

BlackFriday* ProductPlacementCollection::GetBlackFriday() const {
    return First<BlackFriday>();
}

SalePass* ProductPlacementCollection::GetSalePass() const {
    return First<SalePass>();
}

IClubPass* ProductPlacementCollection::GetClubPass() const {
    // The pass itself wins only where it is sold; otherwise the kit stands in, and the result is
    // null when there is no such kit either.
    if (ClubPass* pass = First<ClubPass>(); pass && pass->IsSoldHere())
        return pass;
    return First<ClubPassKit>();
}

Data::PPID ProductPlacementCollection::GetShardsId(Data::HeroId heroId) const {
    const auto& all = GetItems<HeroShards>();
    const auto found = std::ranges::find(all, heroId, &HeroShards::heroId);
    // The first match wins if several placements sell shards of the same hero.
    return found == all.end() ? Data::PPID() : (*found)->ProductPlacementId();
}

Engine::Json ProductPlacement::ExportAnalyticsData() const {
    return Data::ExportRecord({{"id", id},
                               {"name", name},
                               {"monetization_layer", Engine::EnumName(_productLayer._layer)},
                               {"monetization_sublayer", _productLayer._sublayer}});
}

namespace {

const Data::ServerCopy analyticsCopy("analytics", [] {
    return Data::ExportAll(ProductPlacementCollection::Instance().GetItems(), &ProductPlacement::ExportAnalyticsData);
});

} // namespace

} // namespace Game
