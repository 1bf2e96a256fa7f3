/*
 * Turns prices into the JSON that the server takes, with currency names in its own spelling.
 */
#include "shop/Price.h"

#include "core/text/StringUtils.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(Price, Engine::NoBase, FIELD(type), FIELD(_productId), FIELD(_value))

Engine::Json Price::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("type", ExportPriceType(type));
    if (type != Meta::Currency::None)
        json.Set("value", Value());
    return json;
}

Engine::Json Price::ExportLevelPrices(std::int64_t soft, std::int64_t hard) {
    Engine::Json prices = Engine::Json::Array();
    // A price of 0 is left out: 500 soft and 0 hard give one entry, and two zeros an empty array.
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
    // Only a name ending in Intel gets shorter here, and the changed length is what calls for the
    // Scheme ending below.
    const std::string rarity = Utils::StringUtils::TrimEnd(name, "Intel");
    return Utils::StringUtils::ToUnderscoreCase(rarity.size() == name.size() ? rarity : rarity + "Scheme");
}

} // namespace Game
