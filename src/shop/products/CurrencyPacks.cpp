/*
 * Sells currency in two ways: packs that come alone or as a pair, and a bank that can be bought
 * once it is full. In both, GetPurchaseData gathers the prices and the placement into purchase
 * data, and buying ends in a call on the order's account. For a combo pack, GetCurrencyPack comes
 * first, since it stamps the chosen variant and the parent that the purchase data then carries.
 * Both products are also exported as records for the server.
 */
#include "shop/products/CurrencyPacks.h"

#include "account/Account.h"
#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/PurchaseProductId.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Needed.h"
#include "guide/PopupViewData.h"
#include "meta/messages/EconomyMessages.h"
#include "shop/ItemsList.h"
#include "shop/products/ExportPack.h"

namespace Game {

REFLECT(ComboCurrencyPack::CurrencyPack, Engine::NoBase, FIELD(name), FIELD(currencyValue), FIELD(currencySprite),
        FIELD(basePrice), FIELD(salePrice), FIELD(salePercent), FIELD(parentProductPlacement), FIELD(comboVariant))
REFLECT(ComboCurrencyPack, ProductPlacement, FIELD(currencyType), FIELD(_firstPack), FIELD(_secondPack),
        FIELD(bothSalePercent), FIELD(bothPacksBasePrice), FIELD(bothPacksSalePrice))
REFLECT(ComboCurrencyPackModifier, ProductPlacementModifier)
REFLECT(PiggyBankData, ProductPlacement, FIELD(_capacity, Engine::Needed), FIELD(_kitItemsListId, Engine::Needed),
        FIELD(_currencyMultiplier), FIELD(_cooldown), FIELD(_minRating), FIELD(_popupMessage, Engine::Needed),
        FIELD(_basePrice), FIELD(_salePrice))

void ComboCurrencyPackPurchaseData::Buy(const PurchaseOrder& order) const {
    order.account.BuyComboCurrencyPack(*this, order.success, order.failure);
}

ComboCurrencyPackPurchaseData ComboCurrencyPack::CurrencyPack::GetPurchaseData() const {
    CurrencyPackPurchaseData data;
    data.basePrice = basePrice;
    data.salePrice = salePrice;
    data.productPlacement = parentProductPlacement;
    data.purchaseMessageDialogColor = UIConfig::Instance().softCurrencyColor;
    data.currencyPackName = name;
    data.comboVariant = comboVariant;
    return data;
}

bool ComboCurrencyPack::Enabled() const {
    // The price of both packs together is the one tested, even though each can be bought alone. A
    // purchase recorded for the placement closes the whole offer.
    return ProductPlacement::Enabled() && PurchaseProductId::IsPayable(bothPacksBasePrice) &&
           !Account::Instance().WasProductPlacementPurchased(ProductPlacementId());
}

ComboCurrencyPack::CurrencyPack ComboCurrencyPack::GetCurrencyPack(Meta::ComboCurrencyVariant variant) {
    // Works on a copy, so the configured packs stay as they are. Both starts from the first pack
    // and then has its name, value, sprite and prices replaced.
    CurrencyPack pack = variant == Meta::ComboCurrencyVariant::Second ? _secondPack : _firstPack;
    if (variant == Meta::ComboCurrencyVariant::Both) {
        pack.name = TextsManager::GetText(_firstPack.name) + " + " + TextsManager::GetText(_secondPack.name);
        // Packs of 1000 and 2500 make 3500. The prices and the percent aren't summed but come from
        // their own settings.
        pack.currencyValue = _firstPack.currencyValue + _secondPack.currencyValue;
        pack.currencySprite = nullptr;
        pack.basePrice = bothPacksBasePrice;
        pack.salePrice = bothPacksSalePrice;
        pack.salePercent = bothSalePercent;
    }
    // Done for single packs too, as CurrencyPack::GetPurchaseData takes the placement and the
    // variant from here.
    pack.comboVariant = variant;
    pack.parentProductPlacement = this;
    return pack;
}

bool PiggyBankData::ShouldShow() const {
    const auto& bank = Account::Instance().ActivePiggyBank();
    // The account's bank has to be this very one. With a capacity of 500, a progress of 499 keeps
    // it hidden and 500 shows it.
    return bank && bank->piggyBankId.Value() == id && bank->progress >= _capacity;
}

// The success handler holds copies of the callback and of the list's pointer, not a reference to
// the order, so it doesn't need the order to live until the answer comes.
void PiggyBankData::Buy(const PurchaseOrder& order) const {
    // The answer doesn't name what was in it.
    const auto success = [success = order.success, list = KitItemsListIdExtensions::GetData(_kitItemsListId)](auto&) {
        Account::Rewards money;
        // Without a list the loop runs over an empty one, and success is still called, with no
        // rewards.
        for (const Item& item : list ? list->items : std::vector<Item>())
            money.push_back({.causeType = Meta::KitReward::CauseType::Default,
                             .type = item.type,
                             .amount = static_cast<std::uint32_t>(item.minValue)});
        success(money);
    };
    order.account.BuyPiggyBank(*this, order.price, success, order.failure);
}

std::string PiggyBankPurchase::PurchasableName() const {
    // The cast relies on PiggyBankData::GetPurchaseData having set productPlacement to a bank;
    // with another kind of placement it would be undefined behaviour.
    return Engine::Format(
        "{0} ({1})", TextsManager::GetText(productPlacement->nameLocalizationKey),
        UIConfig::FormatSoftCurrency(static_cast<const PiggyBankData&>(*productPlacement).Capacity()));
}

PiggyBankPurchase PiggyBankData::GetPurchaseData() const {
    PiggyBankPurchase data;
    data.basePrice = _basePrice;
    data.salePrice = _salePrice;
    data.productPlacement = this;
    data.purchaseMessageDialogColor = UIConfig::Instance().goldColor;
    return data;
}

Engine::Json ComboCurrencyPack::CurrencyPack::ExportData() const {
    return ExportPack(currencyValue, basePrice, salePrice);
}

Engine::Json ComboCurrencyPack::ExportData() const {
    // Uses EnabledForMeta, as Enabled would bring this player's own purchases into the record.
    return Data::ExportRecord({{"id", id},
                               {"enabled", EnabledForMeta()},
                               {"currency", currencyType},
                               {"first_pack", _firstPack},
                               {"second_pack", _secondPack},
                               {"base_price", bothPacksBasePrice},
                               {"sale_price", bothPacksSalePrice}});
}

Engine::Json PiggyBankData::ExportData() const {
    return Data::ExportRecord({{"id", id},
                               {"enabled", EnabledForMeta()},
                               {"base_price", _basePrice},
                               {"sale_price", _salePrice},
                               {"capacity", _capacity},
                               {"items_list_id", _kitItemsListId},
                               {"currency_multiplier", _currencyMultiplier},
                               {"time_shift", _cooldown},
                               {"min_rating", _minRating}});
}

namespace {

const Data::ServerCopy comboPacksCopy("combo_currency_packs",
                                      Data::ExportRecords<ProductPlacementCollection, ComboCurrencyPack>);
const Data::ServerCopy piggyBanksCopy("piggy_banks", Data::ExportRecords<ProductPlacementCollection, PiggyBankData>);

} // namespace

} // namespace Game
