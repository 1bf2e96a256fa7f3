/*
 * Sells the elite passes, battle pass points and the club pass, and gives out the gifts of sale
 * passes and bonus products. The paid products fill purchase data from their price, and its Buy()
 * leads to an account request, except for the club pass, which is bought through the store. The
 * gifts depend on the account instead: a sale pass on event currency, a bonus on how many related
 * kits were bought. Both count as taken once the account lists them as purchased. ClubPassKit
 * stands in where no club pass can be sold.
 */
#include "shop/products/PassProducts.h"

#include "account/Account.h"
#include "account/Passes.h"
#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/PurchaseProductId.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Needed.h"
#include "meta/messages/PassMessages.h"
#include "progression/passes/PassInfo.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/ItemsListExtensions.h"
#include "shop/products/EliteClanPass.h"
#include "shop/products/EventShopData.h"

#include <algorithm>
#include <limits>

namespace Game {

REFLECT(ExtraPriceProductPlacement, ProductPlacement, FIELD(price), FIELD(extraPrice), FIELD(oldPrice),
        FIELD(defaultImage), FIELD(eliteImage))
REFLECT(EliteBattlePass, ExtraPriceProductPlacement)
REFLECT(EliteClanPass, ExtraPriceProductPlacement, FIELD(extraItemList, Engine::Needed))
REFLECT(BattlePassPoints, ProductPlacement, FIELD(price), FIELD(points))
REFLECT(ClubPass, ProductPlacement, FIELD(activatedCardDescriptionParams), FIELD(price))
REFLECT(ClubPassKit, Kit)
REFLECT(SalePass, ProductPlacement, FIELD(_currencyThreshold))
REFLECT(BonusProduct, ProductPlacement, FIELD(_itemsList, Engine::Needed), FIELD(_kitTemplate), FIELD(_relatedProducts),
        FIELD(_buyThreshold))

void ExtraPriceProductPlacement::FillPurchaseData(PurchaseData& data) const {
    // UseExtraPrice chooses the variant. The two GetPurchaseData() methods that call this read the
    // same flag for their request, so price and variant have to be changed together. The end time
    // comes from the subclass, out of the battle pass or clan pass schedule.
    data.basePrice = UseExtraPrice ? extraPrice : price;
    data.endTimestamp = EndTimestamp();
    data.productPlacement = this;
}

std::string ElitePassPurchaseData::PurchasableName() const {
    const std::string pass = TextsManager::GetText(PurchaseData::PurchasableName());
    // The callback is optional, and an empty one must not be called. With a pass "P" and a bonus
    // "B" the name is "P + B".
    return bonus ? Engine::Format("{0} + {1}", pass, bonus()) : pass;
}

void EliteBattlePass::EliteBattlePassPurchaseData::Buy(const PurchaseOrder& order) const {
    order.account.BuyEliteBattlePass(upgraded, basePrice, order.success, order.failure);
}

int EliteBattlePass::EndTimestamp() const {
    return ScheduleConfig::Instance().GetCurrentTimeBounds<BattlePass>().endTimestamp;
}

bool EliteBattlePass::IsForSale() const {
    const BattlePassInfo* pass = Account::Instance().GetBattlePassInfo();
    // Without pass information the player counts as not having the elite pass, so it stays for
    // sale.
    return Enabled() && !(pass && pass->hasElite);
}

EliteBattlePass::EliteBattlePassPurchaseData EliteBattlePass::GetPurchaseData() const {
    EliteBattlePassPurchaseData data;
    FillPurchaseData(data);
    data.upgraded = UseExtraPrice;
    return data;
}

void EliteClanPass::EliteClanPassPurchaseData::Buy(const PurchaseOrder& order) const {
    order.account.BuyEliteClanPass(static_cast<int>(purchaseInfo.premiumType), order.price, order.success,
                                   order.failure);
}

int EliteClanPass::EndTimestamp() const {
    return ScheduleConfig::Instance().GetCurrentTimeBounds<ClanPass>().endTimestamp;
}

bool EliteClanPass::IsForSale() const {
    const ClanPassInfo* pass = Account::Instance().GetClanPassInfo();
    // Missing clan pass information counts as no elite pass, as it does for the battle pass.
    return Enabled() && !(pass && pass->hasElite);
}

EliteClanPass::EliteClanPassPurchaseData EliteClanPass::GetPurchaseData() const {
    using enum Meta::BuyPremiumClanPassRequest::PremiumType;
    EliteClanPassPurchaseData data;
    FillPurchaseData(data);
    data.purchaseInfo.premiumType = UseExtraPrice ? Extra : Default;
    return data;
}

void BattlePassPoints::Buy(const PurchaseOrder& order) const {
    order.account.BuyBattlePassPoints(order.price, order.success, order.failure);
}

std::string BattlePassPointsPurchaseData::PurchasableName() const {
    const BattlePassInfo* pass = Account::Instance().GetBattlePassInfo();
    // The name tells how many levels can be bought now, so it changes with the player's progress.
    // Without a pass it falls back on the product's plain name.
    return pass ? TextsManager::GetTextFormat("battle_pass_n_levels", pass->buyableLevels)
                : ProductPurchase::PurchasableName();
}

BattlePassPointsPurchaseData BattlePassPoints::GetPurchaseData() const {
    BattlePassPointsPurchaseData data;
    data.basePrice = price;
    // The points go with the current battle pass, so their offer ends when it does.
    data.endTimestamp = ScheduleConfig::Instance().GetCurrentTimeBounds<BattlePass>().endTimestamp;
    data.productPlacement = this;
    return data;
}

bool ClubPass::Enabled() const {
    return IsSoldHere() && ProductPlacement::Enabled();
}

bool ClubPass::ShowInOffer() const {
    // Leaves out the base product's Enabled(), so an offer can show the pass even where the shop's
    // own conditions fail.
    return IsSoldHere() && !Account::Instance().IsClubPassActive();
}

bool ClubPass::IsSoldHere() const {
    // Both the offer and the shop rest on this, and ClubPassKit on its opposite. A change here
    // therefore moves players between the subscription and the kit.
    return !LaunchParams::IsPCVersion && PurchaseProductId::IsPayable(price);
}

int ClubPass::Priority() const {
    // The largest int puts an active pass behind the rest. It replaces the priority, since adding
    // to it would overflow.
    return Account::Instance().IsClubPassActive() ? std::numeric_limits<int>::max() : ProductPlacement::Priority();
}

// The server hears of subscriptions from the store, and tells the account.
void ClubPass::Buy(const PurchaseOrder& order) const {
    // Success is reported at once, without a request, so it doesn't mean that the pass is active
    // yet. IsClubPassActive() tells that.
    order.success({});
}

ProductPurchase<ClubPass> ClubPass::GetPurchaseData() const {
    ProductPurchase<ClubPass> data;
    data.basePrice = price;
    data.productPlacement = this;
    return data;
}

bool ClubPassKit::Enabled() const {
    const auto& passes = ProductPlacementCollection::Instance().GetItems<ClubPass>();
    // The kit and the subscription exclude each other: one club pass sold here is enough to hide
    // the kit. With no club passes configured at all, none_of is true and the kit's own conditions
    // decide.
    return std::ranges::none_of(passes, &ClubPass::IsSoldHere) && Kit::Enabled();
}

bool ClubPassKit::IsForSale() const {
    return Enabled() && !Account::Instance().IsClubPassActive();
}

bool SalePass::Enabled() const {
    // Needs a running event and ends with the claim, which is recorded as a purchase of this
    // product.
    return ProductPlacement::Enabled() && EventShopData::CurrentInstance().IsValid() &&
           !Account::Instance().WasProductPlacementPurchased(ProductPlacementId());
}

bool SalePass::CanClaim() const {
    // The threshold is inclusive: with 500 needed, a total of 499 isn't enough and 500 is.
    return Enabled() && Account::Instance().TotalEventCurrency() >= _currencyThreshold;
}

// The link runs from the kit to the pass, so the kits are searched for one that names this pass.
// The first match wins, and an empty id comes back when there is none.
Data::KitItemsListId SalePass::Gift() const {
    for (const Kit* kit : ProductPlacementCollection::Instance().GetItems<Kit>())
        if (kit->SalePassId == Data::SalePassId(id))
            return kit->KitItemsListId();
    return {};
}

int BonusProduct::Priority() const {
    const SalePass* salePass = ProductPlacementCollection::Instance().GetSalePass();
    // The configured priority counts only while the sale pass is enabled. Without one, or after it
    // is claimed, this is 0.
    return salePass && salePass->Enabled() ? ProductPlacement::Priority() : 0;
}

bool BonusProduct::Enabled() const {
    // A bonus that can be claimed stays even if its list has become useless, because Gift() can
    // give another list then. One that can't be claimed yet is hidden in that case.
    return ProductPlacement::Enabled() && !Account::Instance().WasProductPlacementPurchased(ProductPlacementId()) &&
           IsInReach() && (CanClaim() || !Game::ItemsList::IsUseless(_itemsList));
}

Data::KitItemsListId BonusProduct::Gift() const {
    const Game::ItemsList* instead = ItemsListExtensions::InsteadOfWhatHeHas();
    // The replacement is used only if there is one and the bonus's own list has nothing for the
    // player. Otherwise he gets the configured list.
    return instead && Game::ItemsList::IsUseless(_itemsList) ? Data::KitItemsListId(instead->id) : _itemsList;
}

bool BonusProduct::IsInReach() const {
    // Asks whether enough related kits are left to reach the threshold. Bought kits count too,
    // since they may have sold out and be disabled. With five kits and a threshold of 3, one
    // bought, two on sale and two hidden make 3, so the bonus is in reach. Kits without data don't
    // count.
    return std::ranges::count_if(_relatedProducts, [](Data::KitId id) {
               const ProductPlacement* kit = KitIdExtensions::GetData(id);
               return kit &&
                      (kit->Enabled() || Account::Instance().WasProductPlacementPurchased(kit->ProductPlacementId()));
           }) >= _buyThreshold;
}

int BonusProduct::ProductsBought() const {
    return static_cast<int>(std::ranges::count_if(_relatedProducts, [](Data::KitId kit) {
        // Builds the product id straight from the kit id, without looking the kit up, so purchases
        // of kits that have no data any more still count.
        return Account::Instance().WasProductPlacementPurchased(Data::PPID(kit.Value()));
    }));
}

Engine::Json BattlePassPoints::ExportData() const {
    return Data::ExportRecord({{"id", id}, {"enabled", EnabledForMeta()}, {"base_price", price}, {"points", points}});
}

// Gives an array with one record for each store id of the product, all with the same price and
// placement. It is empty when the price has no known product.
Engine::Json ClubPass::ExportData() const {
    Engine::Json list = Engine::Json::Array();
    if (const PurchaseProductId* product = ProductIdExtensions::GetData(price.ProductId()))
        for (const std::string& name : product->ProductIds())
            list.Add(Data::ExportRecord({{"id", name}, {"usd_price", price.Value()}, {"product_placement_id", id}}));
    return list;
}

Engine::Json SalePass::ExportData() const {
    return Data::ExportRecord({{"id", id}, {"event_currency_threshold", _currencyThreshold}});
}

Engine::Json BonusProduct::ExportData() const {
    return Data::ExportRecord({{"id", id},
                               {"kit_count_threshold", _buyThreshold},
                               {"item_list_id", _itemsList},
                               {"required_kit_ids", _relatedProducts}});
}

namespace {

const Data::ServerCopy subscriptionsCopy("subscriptions", [] {
    Engine::Json list = Engine::Json::Array();
    for (const ClubPass* pass : ProductPlacementCollection::Instance().GetItems<ClubPass>()) {
        // Kept in a variable for the length of the loop: before C++23, a temporary inside the
        // range expression could be destroyed before the first step. The arrays of the passes are
        // joined into one flat list.
        const Engine::Json names = pass->ExportData();
        for (const Engine::Json& name : names.Items())
            list.Add(name);
    }
    return list;
});
const Data::ServerCopy salePassesCopy("sale_passes", Data::ExportSorted<ProductPlacementCollection, SalePass>);
const Data::ServerCopy bonusesCopy("bonuses", Data::ExportSorted<ProductPlacementCollection, BonusProduct>);
const Data::ServerCopy passPointsCopy("battle_pass_points",
                                      Data::ExportRecords<ProductPlacementCollection, BattlePassPoints>);

} // namespace

} // namespace Game
