#pragma once

#include "content/look/KitOpeningVisual.h"
#include "core/frame/ConfigSingleton.h"

#include <string>
#include <vector>

namespace Engine {
class Json;
}

namespace Game {

// A moment at which the player may be asked to rate the game.
class RateMePlacement : public Engine::ConfigAsset {
    REFLECTED(RateMePlacement)

public:
    virtual bool ShouldShow(int value) const = 0;

protected:
    RateMePlacement() = default;
};

// After this prize of the roulette.
class RoulettePlacement : public RateMePlacement {
    REFLECTED(RoulettePlacement)

public:
    bool ShouldShow(int value) const override { return value == circleIndex; }

    int circleIndex = 0;
};

// After so many victories in a row.
class WinStreakPlacement : public RateMePlacement {
    REFLECTED(WinStreakPlacement)

public:
    bool ShouldShow(int value) const override { return value >= winStreakCount; }

    int winStreakCount = 0;
};

// When, where and for what players are asked to rate the game.
class RateMeConfig : public Utils::ConfigSingleton<RateMeConfig> {
    REFLECTED(RateMeConfig)

public:
    enum class Platform : std::int32_t { Desktop = 0, Android = 1, IPhone = 2 };

    // Whether the player's next moment is of this kind and has come: by the prize's index, or the victories in a row.
    template <class Placement>
    bool ShouldShow(int value) const {
        const auto* placement = dynamic_cast<const Placement*>(NextPlacement());
        return placement && placement->ShouldShow(value);
    }
    int ShowDelay() const { return _showDelay; }
    int GoodRatingThreshold() const { return _goodRatingThreshold; }
    int SoftRewardValue() const { return _softRewardValue; }
    const UI::KitOpeningVisual& KitOpeningData() const { return _kitOpeningData; }
    int PlacemenetsCount() const { return static_cast<int>(_placements.size()); }
    int Version() const { return _version; }
    Engine::Json ExportData() const;

    int winStreakToRateApp = 2;

private:
    // Null while nobody is to be asked here.
    const RateMePlacement* NextPlacement() const;

    int _showDelay = 0; // seconds
    std::vector<std::string> _rateMeCountryCodes;
    std::string _editorCountryCode = "RU"; // the country that is asked for
    std::vector<Platform> _activePlatforms;
    int _goodRatingThreshold = 0; // stars
    int _softRewardValue = 0;
    UI::KitOpeningVisual _kitOpeningData;
    std::vector<RateMePlacement*> _placements;
    int _version = 0; // of the campaign
};

} // namespace Game
