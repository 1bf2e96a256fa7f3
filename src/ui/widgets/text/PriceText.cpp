/*
 * Takes the price string and whether it can be paid from UIConfig, and recolours its opening tags
 * when the player can't afford it.
 */
#include "ui/widgets/text/PriceText.h"

#include "content/Price.h"
#include "content/look/UIConfig.h"

namespace Game::UI {

std::pair<std::string, bool> PriceText(const Price& price) {
    auto [text, isAffordable] = UIConfig::GetEnoughPriceString(price);
    // Nearly half way to white, and without the closing '>', which the replacement below leaves in
    // the text.
    const std::string red = "<color=" + UIConfig::GetHexColor(Engine::Color::Lerp(UIConfig::Instance().redColor,
                                                                                  Engine::Color::White(), 0.45f));
    for (auto at = text.find("<color="); at != text.npos && !isAffordable; at = text.find("<color=", at + 1)) {
        text.replace(at, text.find('>', at) - at, red);
        if (Price::IsPriceIntelType(price.type)) // their sign tells which plans by its color
            break;
    }
    return {std::move(text), isAffordable};
}

} // namespace Game::UI
