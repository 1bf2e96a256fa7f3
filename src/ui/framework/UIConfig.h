#pragma once

#include "core/frame/ConfigSingleton.h"
#include "engine/math/Color.h"
#include "meta/ItemRarity.h"

#include <string>
#include <string_view>
#include <vector>

namespace Game {

// Colours, signs and scene names of the interface.
class UIConfig : public Utils::ConfigSingleton<UIConfig> {
    REFLECTED(UIConfig)

public:
    struct RarityColorSet {
        REFLECTED_RECORD(RarityColorSet)

        Meta::ItemRarity rarity = Meta::ItemRarity::Common;
        Engine::Color color = Engine::Color::White();
        Engine::Color backColor;
        Engine::Color textColor = Engine::Color::White();
        Engine::Color lootBackColor;
        std::string localizationKey;
    };

    // "#RRGGBBAA".
    static std::string GetHexColor(const Engine::Color& color);
    // "<color=#RRGGBBAA>text</color>".
    static std::string GetColorizedString(std::string_view text, const Engine::Color& color);

    // The first set of the rarity, or else the first set.
    const RarityColorSet& GetRarityColorSet(Meta::ItemRarity rarity) const;

    std::string RedColorHex() const { return GetHexColor(redColor); }
    std::string GreenColorHex() const { return GetHexColor(greenColor); }
    std::string GoldColorHex() const { return GetHexColor(goldColor); }
    std::string WhiteColorHex() const { return GetHexColor(whiteColor); }
    std::string CollectibleColorHex() const { return GetHexColor(collectibleColor); }

    Engine::Color redColor{0.9f, 0.2f, 0.2f, 1};
    Engine::Color greenColor{0.4f, 0.85f, 0.3f, 1};
    Engine::Color goldColor{1, 0.8f, 0.25f, 1};
    Engine::Color whiteColor = Engine::Color::White();
    Engine::Color lightBlueColor{0.35f, 0.65f, 1, 1};
    Engine::Color orangeColor{0.95f, 0.55f, 0.25f, 1};
    Engine::Color collectibleColor{0.3f, 0.85f, 0.95f, 1};
    std::vector<RarityColorSet> rarityColorSets;
    std::string buffSign = "+";
    std::string debuffSign = "-";
    std::string menuSceneName;
    std::string emptySceneName;
};

} // namespace Game
