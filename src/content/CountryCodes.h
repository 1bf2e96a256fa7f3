#pragma once

#include "core/frame/ConfigSingleton.h"
#include "core/text/LanguageData.h"

namespace Engine {
class Sprite;
}

namespace Game {

// A country to choose, in the player's language.
struct CountryData {
    std::string name; // in capitals
    std::string countryCode;
    bool isLocal = false; // the one that is chosen now
    Engine::Sprite* flag = nullptr;
};

// The countries that players may come from.
class CountryCodes : public Utils::ConfigSingleton<CountryCodes> {
    REFLECTED(CountryCodes)

public:
    // TextsManager::GetText gives its name.
    struct LocalizationData : AbstractLocalizationData {
        REFLECTED_RECORD(LocalizationData)

        std::string code; // as "RU"
        Engine::Sprite* flagSprite = nullptr;
        std::vector<std::string> names; // in the order of Meta::Language
    };

    static constexpr std::string_view NoCountry = "00"; // an empty code means the same
    static bool IsSame(std::string_view code, std::string_view other);

    // Null also for a country without a flag.
    const LocalizationData* FindByCode(std::string_view code) const;

    // All with a flag: first "no country", then by their names.
    std::vector<CountryData> GetCountryData(std::string_view chosenCode = {}) const;
    // As players read it; the code itself for an unknown one.
    std::string GetName(std::string_view code) const;

    void OnEnable() override;

    std::vector<LocalizationData> data;
};

} // namespace Game
