#include "content/Price.h"

#include "config/ids/IdExtensions.h"
#include "content/PurchaseProductId.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/UIConfig.h"
#include "core/text/StringUtils.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(Price, Engine::NoBase, FIELD(type), FIELD(_productId), FIELD(_value))

int Price::Value() const {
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

Meta::ItemRarity Price::ConvertIntelTypeToItemRarity(Meta::Currency type) {
    using enum Meta::Currency;
    return type == CommonIntel     ? Meta::ItemRarity::Common
           : type == UncommonIntel ? Meta::ItemRarity::Uncommon
           : type == RareIntel     ? Meta::ItemRarity::Rare
           : type == EpicIntel     ? Meta::ItemRarity::Epic
                                   : Meta::ItemRarity::Legendary;
}

std::string Price::GetCurrencyName() const {
    return IsPriceIntelType(type) ? "Intel" + std::string(Engine::EnumName(ConvertIntelTypeToItemRarity(type)))
                                  : std::string(Engine::EnumName(type));
}

Engine::Json Price::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("type", ExportPriceType(type));
    if (type != Meta::Currency::None)
        json.Set("value", Value());
    return json;
}

Engine::Json Price::ExportLevelPrices(std::int64_t soft, std::int64_t hard) {
    Engine::Json prices = Engine::Json::Array();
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
    const std::string rarity = Utils::StringUtils::TrimEnd(name, "Intel");
    return Utils::StringUtils::ToUnderscoreCase(rarity.size() == name.size() ? rarity : rarity + "Scheme");
}

std::string Price::GetCurrencySign(Meta::Currency type) {
    const UIConfig& ui = *UIConfig::Instance();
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
    default:
        Engine::Log::Warning("Did not find a suitable sign for {0} Price.Type", Engine::EnumName(type));
        return {};
    }
}

std::string Price::GetCurrencySignColorHex(Meta::Currency type) {
    return type == Meta::Currency::Event ? UIConfig::Instance()->EventCurrencyColorHex()
                                         : GetCurrencyNumbersColorHex(type);
}

std::string Price::GetCurrencyNumbersColorHex(Meta::Currency type) {
    const UIConfig& ui = *UIConfig::Instance();
    if (IsPriceIntelType(type))
        return UIConfig::GetHexColor(ui.GetRarityColorSet(ConvertIntelTypeToItemRarity(type)).color);
    return type == Meta::Currency::Hard    ? ui.HardCurrencyColorHex()
           : type == Meta::Currency::Event ? ui.EventCurrencyNumbersColorHex()
           : type == Meta::Currency::Vip   ? ui.VipCurrencyColorHex()
                                           : ui.SoftCurrencyColorHex();
}

} // namespace Game
