#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/math/Vector.h"
#include "engine/ui/Layout.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine {
class Font;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomText;

// How a label looks, and where it stands.
struct TextSettings {
    REFLECTED_RECORD(TextSettings)

    TextSettings() = default;
    explicit TextSettings(const Engine::UIText& label);

    Engine::Vector2 anchoredPosition;
    Engine::Font* font = nullptr;
    int fontSize = 0;
    float lineSpacing = 0;
    bool richText = false;
    Engine::TextAnchor alignment = Engine::TextAnchor::UpperLeft;
    bool bestFit = false;
    int minFontSize = 0, maxFontSize = 0;
};

// A look that texts of cards share.
class TextParamsPreset : public Engine::ConfigAsset {
    REFLECTED(TextParamsPreset)

public:
    Engine::Vector2 offset; // from where the label stands by itself
    TextSettings textSettings;
};

// A text as configuration describes it: a key, what fills it, and perhaps a look.
struct TextParams {
    REFLECTED_RECORD(TextParams)

    static const TextParams& Empty();

    // Fills a label; written beside it, in CustomText.cpp.
    void Apply(CustomText& label) const;
    // With another text.
    void Apply(CustomText& label, std::string text) const;

    std::string textString;
    bool useFormat = false;
    std::vector<std::string> formatArgs;
    TextParamsPreset* paramsPreset = nullptr;
};

} // namespace Game::UI
