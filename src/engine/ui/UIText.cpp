/*
 * Lays out a text with a TextGenerator in screen pixels and hands the pieces to the mesh in
 * interface units. A setter that really changes a field marks vertices and layout dirty. The mesh
 * and both size queries then work from the same GetGenerationSettings, so that what is measured
 * matches what is drawn. Drawing also compares the text with the one drawn before, to date changes
 * of its wording.
 */
#include "engine/ui/UIText.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/world/Time.h"

#include <string_view>

namespace Engine {

REFLECT(UIText, Graphic, FIELD(text), FIELD(font, MayBeMissing), FIELD(fontSize), FIELD(fontStyle), FIELD(lineSpacing),
        FIELD(alignment), FIELD(richText), FIELD(horizontalOverflow), FIELD(verticalOverflow),
        FIELD(resizeTextForBestFit), FIELD(resizeTextMinSize), FIELD(resizeTextMaxSize))

void UIText::SetText(std::string value) {
    Set(text, std::move(value));
}

void UIText::SetFont(Font* value) {
    if (font == value)
        return;
    // Set marks only vertices and layout. MainTexture depends on the font, so the material has to
    // be marked as well.
    Set(font, value);
    SetMaterialDirty();
}

float UIText::PixelsPerUnit() const {
    const Canvas* canvas = GetCanvas();
    return canvas ? canvas->ScaleFactor() : 1;
}

TextSettings UIText::GetGenerationSettings(Vector2 extents) const {
    const float scale = PixelsPerUnit();
    // Whole pixels, rounded down but never below 1: 14 at scale 1.5 gives 21, and 1 at scale 0.5
    // gives 1 instead of 0.
    const auto scaled = [scale](int size) {
        return std::max(1, static_cast<int>(static_cast<float>(size) * scale));
    };
    TextSettings settings;
    settings.font = font;
    settings.fontSize = scaled(fontSize);
    settings.fontStyle = fontStyle;
    settings.lineSpacing = lineSpacing;
    settings.richText = richText;
    settings.pixelsPerUnit = scale;
    settings.color = color;
    settings.alignment = static_cast<int>(alignment);
    settings.wraps = !horizontalOverflow;
    settings.overflows = verticalOverflow;
    settings.bestFit = resizeTextForBestFit;
    settings.minSize = scaled(resizeTextMinSize);
    settings.maxSize = scaled(resizeTextMaxSize);
    settings.extents = extents * scale;
    settings.pivot = GetRectTransform().Pivot();
    return settings;
}

const Texture* UIText::MainTexture() const {
    return &(font ? font : &Font::Default())->GetTexture();
}

LayoutSizes UIText::GetLayoutSizes(Axis axis) const {
    const float scale = PixelsPerUnit();
    if (axis == Axis::Horizontal)
        return {0, TextGenerator::GetPreferredWidth(text, GetGenerationSettings({})) / scale, -1};
    // Where lines break depends on the width, so the height is measured at the present one, which
    // must be settled before.
    return {0, TextGenerator::GetPreferredHeight(text, GetGenerationSettings({GetRectTransform().Size().x, 0})) / scale,
            -1};
}

// Numbers run on, and smaller lines below only tell more.
static std::string MainWords(std::string_view text) {
    std::string words;
    bool isInTag = false;
    for (const char letter : text.substr(0, text.find("\n<size="))) {
        // Set before the test and cleared after it, so that both brackets drop out with the tag:
        // "HP 1,250<b>!</b>" becomes "HP!".
        isInTag |= letter == '<';
        if (!isInTag && !(letter >= '0' && letter <= '9') &&
            std::string_view(" .,:/%+-").find(letter) == std::string_view::npos)
            words += letter;
        isInTag &= letter != '>';
    }
    return words;
}

void UIText::OnPopulateMesh(UIMesh& mesh) {
    if (_seen != text) {
        // The first text shown is no change, nor is one that follows an empty text.
        if (!_seen.empty() && MainWords(_seen) != MainWords(text))
            _changedAt = Time::UnscaledTime();
        _seen = text;
    }
    _generator.Populate(text, GetGenerationSettings(GetRectTransform().Size()));
    const float unit = 1 / PixelsPerUnit();
    for (const TextGenerator::Piece& piece : _generator.Pieces())
        mesh.AddQuad({piece.place.x * unit, piece.place.y * unit, piece.place.width * unit, piece.place.height * unit},
                     piece.uv, piece.color);
}

} // namespace Engine
