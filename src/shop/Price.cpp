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

std::string Price::ExportPriceType(Meta::Currency type) {
    // The server calls intel schemes.
    const std::string_view name = Engine::EnumName(type);
    const std::string rarity = Utils::StringUtils::TrimEnd(name, "Intel");
    return Utils::StringUtils::ToUnderscoreCase(rarity.size() == name.size() ? rarity : rarity + "Scheme");
}

} // namespace Game
