/*
 * Works out what a price amounts to, whether the player can pay it, how much a sale saves, and how
 * the amount is written for the interface and the server. The type steers the amount: real money
 * is looked up through the product id, None is no price, and the rest use the stored value.
 * GetSaleInfo joins the validity, sale and text rules into one record for a shop. The name and
 * colour methods test for intel before they ask for its rarity, because that conversion has no
 * result for failure.
 */
#include "content/Price.h"

#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/HeldCurrency.h"
#include "content/PurchaseProductId.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "social/clan/Clan.h"

namespace Game {

REFLECT(Price, Engine::NoBase, FIELD(type), FIELD(_productId), FIELD(_value))

int Price::Value() const {
    // None gives 0 here just as a free price does; IsFree and IsValid tell the two apart by the
    // type.
    if (type != Meta::Currency::Real)
        return type == Meta::Currency::None ? 0 : _value;
    if (const PurchaseProductId* product = ProductIdExtensions::GetData(_productId))
        return product->euroCents;
    Engine::Log::Error("Product Id {0} is invalid", _productId.Value());
    return -1;
}

bool Price::IsValid() const {
    if (type != Meta::Currency::Real)
        return type != Meta::Currency::None;
    const PurchaseProductId* product = ProductIdExtensions::GetData(_productId);
    return product && product->IsSupported();
}

bool Price::IsAffordable() const {
    // HeldCurrency gives 0 without a clan, so a clan price of 0 would pass the comparison below.
    // This test refuses it.
    if (type == Meta::Currency::Clan && Clan::Instance().IsEmpty())
        return false;
    return type == Meta::Currency::Real || (IsVirtual() && HeldCurrency(type) >= Value());
}

Meta::Currency Price::ConvertItemRarityToIntelType(Meta::ItemRarity rarity) {
    using enum Meta::Currency;
    return rarity == Meta::ItemRarity::Common      ? CommonIntel
           : rarity == Meta::ItemRarity::Uncommon  ? UncommonIntel
           : rarity == Meta::ItemRarity::Rare      ? RareIntel
           : rarity == Meta::ItemRarity::Epic      ? EpicIntel
           : rarity == Meta::ItemRarity::Legendary ? LegendaryIntel
                                                   : None;
}

int Price::GetSalePercent(const Price& basePrice, const Price& salePrice, int profitMult, int roundParam) {
    using enum Meta::Currency;
    // The result is divided by roundParam as an integer, so 0 has to be replaced before that.
    if (roundParam == 0) {
        Engine::Log::Error("GetSalePercent error: round param has invalid value ({0}), correcting to {1}", 0, 1);
        roundParam = 1;
    }
    const Meta::Currency type = basePrice.type;
    // Amounts are compared only within one currency, and intel and clan prices not at all. The
    // caller's profitMult then stands in for a computed percentage.
    if (!basePrice.IsValid() || salePrice.type != type || IsPriceIntelType(type) || type == Clan)
        return profitMult;
    const int base = basePrice.Value(), sale = salePrice.Value();
    if (sale <= 0 || base == 0 || sale >= base)
        return 0;
    // In single steps of single precision, as the server's pages count.
    const float share = static_cast<float>(sale) / static_cast<float>(base);
    const float rest = share * 100.0f;
    // The cast drops the fraction, and the integer division then rounds down to a multiple of
    // roundParam. With a base of 1000, a sale of 667 and a roundParam of 5, 33.3 becomes 33, then
    // 33 / 5 * 5 = 30.
    return static_cast<int>(100.0f - rest) / roundParam * roundParam;
}

SaleInfo Price::GetSaleInfo(const Price& basePrice, const Price& salePrice, int profitMult, int roundParam) {
    const Price& actual = GetActualPrice(basePrice, salePrice);
    const int profit = GetSalePercent(basePrice, salePrice, profitMult, roundParam);
    const auto textOf = [](const Price& price) { // none for what has no price
        return price.IsValid() ? UIConfig::GetPriceString(price) : std::string();
    };
    // A sale of 500 on a base of 500 counts as over, so the old price stays hidden. Prices in
    // different currencies never do, so there the old price is shown beside the new one.
    const bool isOver = salePrice.type == basePrice.type && salePrice.Value() >= basePrice.Value(); // it isn't cheaper
    return {.isFree = actual.Value() == 0,
            .actualPrice = textOf(actual),
            .showOldPrice = salePrice.IsValid() && basePrice.type != Meta::Currency::None && !isOver,
            .oldPrice = textOf(basePrice),
            .showProfit = profit > 0,
            .profit = profit,
            .type = actual.type};
}

Meta::ItemRarity Price::ConvertIntelTypeToItemRarity(Meta::Currency type) {
    using enum Meta::Currency;
    // Whatever isn't one of the first four becomes Legendary, so callers check IsPriceIntelType
    // first.
    return type == CommonIntel     ? Meta::ItemRarity::Common
           : type == UncommonIntel ? Meta::ItemRarity::Uncommon
           : type == RareIntel     ? Meta::ItemRarity::Rare
           : type == EpicIntel     ? Meta::ItemRarity::Epic
                                   : Meta::ItemRarity::Legendary;
}

std::string Price::GetCurrencyName() const {
    // Puts the rarity last: CommonIntel becomes IntelCommon.
    return IsPriceIntelType(type) ? "Intel" + std::string(Engine::EnumName(ConvertIntelTypeToItemRarity(type)))
                                  : std::string(Engine::EnumName(type));
}

Engine::Json Price::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("type", ExportPriceType(type));
    if (type != Meta::Currency::None)
        json.Set("value", Value());
    if (const auto* product = type == Meta::Currency::Real ? ProductIdExtensions::GetData(_productId) : nullptr)
        json.Set("product_ids", Data::ExportValue(product->ProductIds()));
    return json;
}

Engine::Json Price::ExportLevelPrices(std::int64_t soft, std::int64_t hard) {
    Engine::Json prices = Engine::Json::Array();
    // Soft comes before hard. With 500 and 0 the array has a single entry, for soft.
    for (const auto& [type, value] : {std::pair(Meta::Currency::Soft, soft), std::pair(Meta::Currency::Hard, hard)})
        if (value != 0) {
            Engine::Json& price = prices.Add(Engine::Json::Object());
            price.Set("type", ExportPriceType(type));
            price.Set("value", value);
        }
    return prices;
}

std::string Price::ExportPriceType(Meta::Currency type) {
    // The server calls intel schemes.
    const std::string_view name = Engine::EnumName(type);
    // A shorter result shows that the ending was cut off: CommonIntel goes on as CommonScheme,
    // while Soft keeps its name.
    const std::string rarity = Utils::StringUtils::TrimEnd(name, "Intel");
    return Utils::StringUtils::ToUnderscoreCase(rarity.size() == name.size() ? rarity : rarity + "Scheme");
}

std::string Price::GetCurrencySign(Meta::Currency type) {
    const UIConfig& ui = UIConfig::Instance();
    // Intel has one sign for all rarities, and an empty one when its visual configuration isn't
    // set.
    if (IsPriceIntelType(type))
        return ui.IntelVisualConfig() ? ui.IntelVisualConfig()->Sign() : std::string();
    switch (type) {
    case Meta::Currency::Soft:
        return ui.softCurrencySign;
    case Meta::Currency::Hard:
        return ui.hardCurrencySign;
    case Meta::Currency::Event:
        return ui.EventCurrencySign();
    case Meta::Currency::Vip:
        return ui.VipShopCurrencySign();
    case Meta::Currency::Clan:
        return ui.clanCurrencySign;
    default:
        Engine::Log::Warning("Did not find a suitable sign for {0} Price.Type", Engine::EnumName(type));
        return {};
    }
}

std::string Price::GetCurrencySignColorHex(Meta::Currency type) {
    return type == Meta::Currency::Event ? UIConfig::Instance().EventCurrencyColorHex()
                                         : GetCurrencyNumbersColorHex(type);
}

std::string Price::GetCurrencyNumbersColorHex(Meta::Currency type) {
    const UIConfig& ui = UIConfig::Instance();
    if (IsPriceIntelType(type))
        return UIConfig::GetHexColor(ui.GetRarityColorSet(ConvertIntelTypeToItemRarity(type)).color);
    // Soft currency's colour also serves the types that aren't named here, such as real money.
    return type == Meta::Currency::Hard    ? ui.HardCurrencyColorHex()
           : type == Meta::Currency::Event ? ui.EventCurrencyNumbersColorHex()
           : type == Meta::Currency::Vip   ? ui.VipCurrencyColorHex()
           : type == Meta::Currency::Clan  ? ui.ClanCurrencyColorHex()
                                           : ui.SoftCurrencyColorHex();
}

} // namespace Game
