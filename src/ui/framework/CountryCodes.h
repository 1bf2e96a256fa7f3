#pragma once

#include "core/frame/ConfigSingleton.h"
#include "core/text/LanguageData.h"

namespace Engine {
class Sprite;
}

namespace Game {

// The countries that players may come from.
class CountryCodes : public Utils::ConfigSingleton<CountryCodes> {
    REFLECTED(CountryCodes)

public:
    // TextsManager::GetText gives its name.
    struct LocalizationData : AbstractLocalizationData {
        REFLECTED_RECORD(LocalizationData)

        std::string code; // as "RU"; "00" for none
        Engine::Sprite* flagSprite = nullptr;
        std::vector<std::string> names; // in the order of Meta::Language
    };

    // Null also for a country without a flag.
    const LocalizationData* FindByCode(std::string_view code) const;

    void OnEnable() override;

    std::vector<LocalizationData> data;
};

} // namespace Game
