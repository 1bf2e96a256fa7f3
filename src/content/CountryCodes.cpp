/*
 * Finds countries by code, names them in the current language and builds the sorted list to choose
 * from. OnEnable has to run first, as it hands the authored names to the per-language texts that
 * GetName reads. An empty code stands for NoCountry when comparing and naming.
 */
#include "content/CountryCodes.h"

#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/assets/OnlySeen.h"
#include "engine/base/NumberStyle.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/text/WritingRules.h"

#include <algorithm>
#include <utility>

namespace Game {

REFLECT(CountryCodes::LocalizationData, Engine::NoBase, FIELD(code), FIELD(flagSprite, Engine::OnlySeen), FIELD(names))
REFLECT(CountryCodes, Engine::ConfigAsset, FIELD(data))

void CountryCodes::OnEnable() {
    for (LocalizationData& country : data) {
        // A name's position is its language's number; names beyond LanguageCount are dropped.
        const std::vector<std::string> names = std::exchange(country.names, {});
        for (std::size_t i = 0; i < std::min(names.size(), LanguageCount); ++i)
            country.SetValue(static_cast<Meta::Language>(i), names[i]);
    }
}

bool CountryCodes::IsSame(std::string_view code, std::string_view other) {
    return (code.empty() ? NoCountry : code) == (other.empty() ? NoCountry : other);
}

const CountryCodes::LocalizationData* CountryCodes::FindByCode(std::string_view code) const {
    const auto found = std::ranges::find(data, code, &LocalizationData::code);
    // A country without a flag counts as unknown, so GetName falls back to its code.
    return found != data.end() && found->flagSprite ? &*found : nullptr;
}

std::string CountryCodes::GetName(std::string_view code) const {
    // FindByCode doesn't translate an empty code itself, so it is done here.
    const LocalizationData* country = FindByCode(code.empty() ? NoCountry : code);
    return country ? TextsManager::GetText(*country, TextsManager::CurrentLanguage()) : std::string(code);
}

std::vector<CountryData> CountryCodes::GetCountryData(std::string_view chosenCode) const {
    std::vector<CountryData> countries;
    for (const LocalizationData& country : data)
        if (country.flagSprite)
            countries.push_back({.name = Utils::StringUtils::ToUpper(GetName(country.code)),
                                 .countryCode = country.code,
                                 .isLocal = IsSame(country.code, chosenCode),
                                 .flag = country.flagSprite});
    std::ranges::sort(countries, {}, [](const CountryData& country) {
        // False sorts before true, which puts NoCountry at the top. The others follow by name,
        // under the writing rules of the current language.
        return std::pair(country.countryCode != NoCountry,
                         Engine::SortKey(country.name, TextsManager::Numbers().language));
    });
    return countries;
}

} // namespace Game
