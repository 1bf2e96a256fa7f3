/*
 * Sells loot lists as kits, with offers that can replace the price, the list, the picture and the
 * sign. The getters of AbstractKit ask the active KitModifier first and fall back on the
 * configured field, so purchase data, visibility and export see the same values. Kit adds the
 * conditions for showing: event, purchase limit, player strength, payable price and remaining use
 * of the loot. Its Enabled() joins them with the base product's own. Code that reads a private
 * field instead of its getter would miss the offer.
 */
#include "shop/products/Kits.h"

#include "account/Account.h"
#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/PurchaseProductId.h"
#include "content/look/UIConfig.h"
#include "engine/reflect/Needed.h"
#include "progression/PlayerProgressionConfig.h"
#include "shop/ItemsList.h"
#include "shop/products/EventShopData.h"

namespace Game {

REFLECT(KitSignBoard, Engine::NoBase, FIELD(enabled), FIELD(localizationKey), FIELD(color), FIELD(position),
        FIELD(height), FIELD(fontSize))
REFLECT(KitModifier, ProductPlacementModifier, FIELD(_overrideSalePrice), FIELD(_salePrice), FIELD(_overrideItemsList),
        FIELD(_kitItemsListId), FIELD(_kitBundleViewTemplateId), FIELD(_overrideSignboard), FIELD(_signBoard))
REFLECT(CustomKitModifier, ProductPlacementModifier)
REFLECT(AbstractKit, ProductPlacement, FIELD(_itemsListId, Engine::Needed), FIELD(_kitBundleViewTemplateId),
        FIELD(_basePrice), FIELD(_salePrice), FIELD(_rarity), FIELD(_signBoard))
REFLECT(Kit, AbstractKit, FIELD(SalePassId), FIELD(_maxRedundancy), FIELD(_purchasesLimit), FIELD(_minPlayerLevel),
        FIELD(_maxPlayerPrimaryWeaponGrade), FIELD(_overrideProduct))

Data::KitItemsListId AbstractKit::KitItemsListId() const {
    // Null without an offer, and also when the offer is of another type, such as
    // CustomKitModifier. Both cases, like an offer that leaves the list alone, end at the
    // configured list.
    const KitModifier* modifier = Modifier();
    return (modifier ? modifier->KitItemsListId() : std::nullopt).value_or(_itemsListId);
}

Data::KitBundleViewTemplateId AbstractKit::KitBundleViewTemplateId() const {
    const KitModifier* modifier = Modifier();
    // The offer's picture counts only if it also replaces the list and the picture id is valid.
    // Otherwise the kit keeps its own picture.
    return (modifier ? modifier->KitBundleViewTemplateId() : std::nullopt).value_or(_kitBundleViewTemplateId);
}

// The reference leads into the offer or into this kit, so copy the price if it has to outlast the
// offer.
const Price& AbstractKit::SalePrice() const {
    const KitModifier* modifier = Modifier();
    return modifier && modifier->SalePrice() ? *modifier->SalePrice() : _salePrice;
}

const KitSignBoard& AbstractKit::KitSignBoard() const {
    const KitModifier* modifier = Modifier();
    return modifier && modifier->KitSignBoard() ? *modifier->KitSignBoard() : _signBoard;
}

bool KitPurchase::IsOwned() const {
    // A draw doesn't count as owned, even when everything in its list is useless to the player.
    // The cast relies on productPlacement being a kit, as GetPurchaseData() sets it.
    return !isDraw && ItemsList::IsUseless(static_cast<const AbstractKit&>(*productPlacement).KitItemsListId());
}

KitPurchase AbstractKit::GetPurchaseData() const {
    KitPurchase data;
    data.basePrice = _basePrice;
    // The sale price comes through the getter, so it is the offer's where there is one. The id
    // beside it is then that offer's, and 0 stands for none.
    data.salePrice = SalePrice();
    data.modifierId = Modifier() ? Modifier()->id : 0;
    data.productPlacement = this;
    data.purchaseMessageDialogColor = UIConfig::Instance().GetRarityColorSet(_rarity).color;
    return data;
}

void Kit::Buy(const PurchaseOrder& order) const {
    order.account.BuyKit(*this, order);
}

int Kit::Priority() const {
    // This is 1073741823, about half of what an int holds, so adding a priority of up to
    // 1073741824 doesn't overflow. Because it is added and doesn't replace the priority, sold-out
    // kits keep their order among themselves.
    constexpr int behindAllOthers = (1 << 30) - 1;
    return AbstractKit::Priority() + (IsPurchasesLimitExceeded() ? behindAllOthers : 0);
}

bool Kit::IsPurchasesLimitExceeded() const {
    // With a limit of 3 the kit is sold out after the third purchase. A limit of 0 or less means
    // that purchases aren't counted at all.
    return _purchasesLimit > 0 && Account::Instance().GetPurchasesCount(ProductPlacementId()) >= _purchasesLimit;
}

bool Kit::ShouldShow() const {
    const Account& account = Account::Instance();
    // A kit that replaces this one hides it while enabled. Enabled() of such a kit comes back to
    // this method for its own replacement, so kits mustn't replace each other in a circle.
    const ProductPlacement* override = PPIDExtensions::GetData(_overrideProduct);
    // Kits on the two event tabs also need the current event or currency sale to list them. Kits
    // on other tabs don't depend on one.
    const bool isOnSale =
        TabId() == UI::ShopTab::EventKits       ? EventShopData::CurrentInstance().Sells(ProductPlacementId())
        : TabId() == UI::ShopTab::EventCurrency ? EventCurrencySaleData::CurrentInstance().Sells(ProductPlacementId())
                                                : true;
    // Level and weapon grade limits are both inclusive. One valid price is enough, but the one
    // that applies now must also be payable here.
    return isOnSale && !IsPurchasesLimitExceeded() &&
           PlayerProgressionConfig::Instance().GetLevel(account.Experience()) >= _minPlayerLevel &&
           account.MaxPrimaryWeaponGrade() <= _maxPlayerPrimaryWeaponGrade &&
           (BasePrice().IsValid() || SalePrice().IsValid()) &&
           PurchaseProductId::IsPayable(Price::GetActualPrice(BasePrice(), SalePrice())) &&
           !(override && override->Enabled()) && !ItemsList::IsUseless(KitItemsListId()) && abTestEntityData.IsValid();
}

Engine::Json Kit::ExportData() const {
    return Data::ExportRecord({{"id", id},
                               {"enabled", EnabledForMeta()},
                               {"items_list_id", KitItemsListId()},
                               {"base_price", BasePrice()},
                               {"sale_price", SalePrice()},
                               {"max_redundancy", _maxRedundancy},
                               {"purchases_limit", _purchasesLimit},
                               {"sale_pass_id", SalePassId}});
}

Engine::Json KitModifier::ExportData() const {
    // Where the offer overrides nothing, the getters give an empty optional and a null pointer,
    // not the values stored in the fields.
    return Data::ExportRecord(
        {{"id", id}, {"enabled", Enabled()}, {"items_list_id", KitItemsListId()}, {"sale_price", SalePrice()}});
}

Engine::Json CustomKitModifier::ExportData() const {
    return Data::ExportRecord({{"id", id}, {"enabled", Enabled()}});
}

namespace {

const Data::ServerCopy kitsCopy("kits", Data::ExportSorted<ProductPlacementCollection, Kit>);
const Data::ServerCopy kitModifiersCopy("kit_modifiers",
                                        Data::ExportSorted<ProductPlacementModifierCollection, KitModifier>);
const Data::ServerCopy
    customKitModifiersCopy("custom_kit_modifiers",
                           Data::ExportSorted<ProductPlacementModifierCollection, CustomKitModifier>);

} // namespace

} // namespace Game
