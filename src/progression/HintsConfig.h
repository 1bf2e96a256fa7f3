#pragma once

#include "config/ids/Ids.h"
#include "core/frame/ConfigSingleton.h"
#include "meta/MatchType.h"

namespace Game {

namespace UI {
class AsynchronousImage;
}

// What players read while they wait for a match.
class HintsConfig : public Utils::ConfigSingleton<HintsConfig> {
    REFLECTED(HintsConfig)

public:
    struct HintsAndParallaxModeConfig {
        REFLECTED_RECORD(HintsAndParallaxModeConfig)

        struct Hint {
            REFLECTED_RECORD(Hint)

            int minLevel = 1, maxLevel = 1'000'000'000; // of the player
            std::string key;                            // of its text
            Data::HeroId heroId;                        // who is shown with it
        };

        // Those for the player's level; all when there are none.
        std::vector<const Hint*> GetHints() const;

        std::vector<UI::AsynchronousImage*> parallaxes; // templates of the pictures behind the hints
        std::vector<Hint> hints;
    };

    // An event may bring its own, but for the zombies.
    const HintsAndParallaxModeConfig& ConfigFor(Meta::MatchType matchType) const;
    std::vector<const HintsAndParallaxModeConfig::Hint*> GetHints(Meta::MatchType matchType) const {
        return ConfigFor(matchType).GetHints();
    }

    int hintLifetime = 10; // seconds
    HintsAndParallaxModeConfig ratingMode, zombieMode;
};

} // namespace Game
