/*
 * Hands each country's listed names to the per-language texts when the config is enabled, and
 * looks countries up by code.
 */
#include "ui/framework/CountryCodes.h"

#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

REFLECT(CountryCodes::LocalizationData, Engine::NoBase, FIELD(code), FIELD(flagSprite), FIELD(names))
REFLECT(CountryCodes, Engine::ConfigAsset, FIELD(data))

void CountryCodes::OnEnable() {
    // A names list shorter than the languages leaves the rest unset; names beyond them are
    // ignored.
    for (LocalizationData& country : data)
        for (std::size_t i = 0; i < std::min(country.names.size(), LanguageCount); ++i)
            country.SetValue(static_cast<Meta::Language>(i), country.names[i]);
}

const CountryCodes::LocalizationData* CountryCodes::FindByCode(std::string_view code) const {
    const auto found = std::ranges::find(data, code, &LocalizationData::code);
    // The pointer leads into data, so it holds only while that vector is unchanged.
    return found != data.end() && found->flagSprite ? &*found : nullptr;
}

} // namespace Game
