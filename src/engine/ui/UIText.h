#pragma once

#include "engine/text/TextGenerator.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

#include <limits>

namespace Engine {

// Shows a text in its rectangle.
class UIText : public Graphic, public ILayoutElement {
    REFLECTED(UIText)

public:
    const std::string& GetText() const { return text; }
    virtual void SetText(std::string value);

    Font* GetFont() const { return font; }
    void SetFont(Font* value);
    int FontSize() const { return fontSize; }
    void SetFontSize(int value) { Set(fontSize, value); }
    float LineSpacing() const { return lineSpacing; }
    void SetLineSpacing(float value) { Set(lineSpacing, value); }
    TextAnchor Alignment() const { return alignment; }
    void SetAlignment(TextAnchor value) { Set(alignment, value); }
    bool SupportsRichText() const { return richText; }
    void SetSupportsRichText(bool value) { Set(richText, value); }
    void SetHorizontalOverflow(bool value) { Set(horizontalOverflow, value); }
    bool ResizeTextForBestFit() const { return resizeTextForBestFit; }
    void SetResizeTextForBestFit(bool value) { Set(resizeTextForBestFit, value); }
    int ResizeTextMaxSize() const { return resizeTextMaxSize; }
    void SetResizeTextMaxSize(int value) { Set(resizeTextMaxSize, value); }
    int ResizeTextMinSize() const { return resizeTextMinSize; }
    void SetResizeTextMinSize(int value) { Set(resizeTextMinSize, value); }

    // Pixels of the screen for one unit of the interface. Layouts are in pixels.
    float PixelsPerUnit() const;
    virtual TextSettings GetGenerationSettings(Vector2 extents) const;
    // Of what is shown.
    const TextGenerator& CachedTextGenerator() const { return _generator; }
    // When it was last seen to say something else, in unscaled time; numbers may run on.
    double ChangedAt() const { return _changedAt; }
    // It tells what others do, and not what a press on its button does.
    bool isNote = false;

    const Texture* MainTexture() const override;
    LayoutSizes GetLayoutSizes(Axis axis) const override;

protected:
    void OnPopulateMesh(UIMesh& mesh) override;

    std::string text;
    Font* font = nullptr;
    int fontSize = 14;
    FontStyle fontStyle = FontStyle::Normal;
    float lineSpacing = 1;
    TextAnchor alignment = TextAnchor::UpperLeft;
    bool richText = true;
    bool horizontalOverflow = false; // lines are not broken
    bool verticalOverflow = false;
    bool resizeTextForBestFit = false;
    int resizeTextMinSize = 10, resizeTextMaxSize = 40;

private:
    template <class T>
    void Set(T& field, T value) {
        if (field == value)
            return;
        field = value;
        SetVerticesDirty();
        SetLayoutDirty();
    }

    TextGenerator _generator;
    std::string _seen; // as it was drawn last
    double _changedAt = -std::numeric_limits<double>::infinity();
};

} // namespace Engine
