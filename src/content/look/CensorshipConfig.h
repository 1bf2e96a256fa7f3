#pragma once

#include "content/look/CensorshipManager.h"
#include "core/frame/ConfigSingleton.h"

#include <vector>

namespace Game {

// What must not be shown to players of a language.
class CensorshipConfig : public Utils::ConfigSingleton<CensorshipConfig> {
    REFLECTED(CensorshipConfig)

public:
    struct Censorship {
        REFLECTED_RECORD(Censorship)

        Meta::Language language = Meta::Language::English;
        CensorshipManager::ContentType type = CensorshipManager::ContentType::None;
    };

    // The first rule for the language, or null.
    const Censorship* GetCensorship(Meta::Language language) const;

    std::vector<Censorship> censorships;
};

} // namespace Game
