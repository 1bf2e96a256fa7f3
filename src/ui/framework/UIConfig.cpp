#include "ui/framework/UIConfig.h"

#include "config/patch/PatchTables.h"

#include <algorithm>
#include <cmath>

namespace Game {

REFLECT(UIConfig::RarityColorSet, Engine::NoBase, FIELD(rarity), FIELD(color), FIELD(backColor), FIELD(textColor),
        FIELD(lootBackColor), FIELD(localizationKey))
REFLECT(UIConfig, Engine::ConfigAsset, FIELD(redColor), FIELD(greenColor), FIELD(goldColor), FIELD(whiteColor), FIELD(lightBlueColor), FIELD(orangeColor),
        FIELD(collectibleColor), FIELD(rarityColorSets), FIELD(buffSign), FIELD(debuffSign), FIELD(menuSceneName),
        FIELD(emptySceneName))

namespace {

const PatchTables::Unfinished uiConfig(UIConfig::StaticType);

} // namespace

std::string UIConfig::GetHexColor(const Engine::Color& color) {
    std::string hex = "#";
    for (const float channel : {color.r, color.g, color.b, color.a}) {
        const int value = static_cast<int>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
        for (const int digit : {value >> 4, value & 15})
            hex += "0123456789ABCDEF"[digit];
    }
    return hex;
}

std::string UIConfig::GetColorizedString(std::string_view text, const Engine::Color& color) {
    return "<color=" + GetHexColor(color) + ">" + std::string(text) + "</color>";
}

const UIConfig::RarityColorSet& UIConfig::GetRarityColorSet(Meta::ItemRarity rarity) const {
    static const RarityColorSet plain;
    const auto found = std::find_if(rarityColorSets.begin(), rarityColorSets.end(),
                                    [&](const RarityColorSet& set) { return set.rarity == rarity; });
    return found != rarityColorSets.end() ? *found : rarityColorSets.empty() ? plain : rarityColorSets.front();
}

} // namespace Game
