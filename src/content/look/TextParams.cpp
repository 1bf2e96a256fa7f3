#include "content/look/TextParams.h"

#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

REFLECT(TextSettings, Engine::NoBase, FIELD(anchoredPosition, Engine::NoPatch), FIELD(font), FIELD(fontSize),
        FIELD(lineSpacing), FIELD(richText), FIELD(alignment), FIELD(bestFit), FIELD(minFontSize), FIELD(maxFontSize))
REFLECT(TextParamsPreset, Engine::ConfigAsset, FIELD(offset), FIELD(textSettings))
REFLECT(TextParams, Engine::NoBase, FIELD(textString), FIELD(useFormat), FIELD(formatArgs), FIELD(paramsPreset))

TextSettings::TextSettings(const Engine::UIText& label)
    : anchoredPosition(label.GetRectTransform().AnchoredPosition()), font(label.GetFont()), fontSize(label.FontSize()),
      lineSpacing(label.LineSpacing()), richText(label.SupportsRichText()), alignment(label.Alignment()),
      bestFit(label.ResizeTextForBestFit()), minFontSize(label.ResizeTextMinSize()),
      maxFontSize(label.ResizeTextMaxSize()) {}

const TextParams& TextParams::Empty() {
    static const TextParams empty;
    return empty;
}

void TextParams::Apply(CustomText& label) const {
    Apply(label, useFormat ? TextsManager::GetTextFormat(textString, formatArgs) : TextsManager::GetText(textString));
}

void TextParams::Apply(CustomText& label, std::string text) const {
    label.SetText(std::move(text));
    if (!paramsPreset)
        return;
    const TextSettings& look = paramsPreset->textSettings;
    label.GetRectTransform().SetAnchoredPosition(label.DefaultTextSettings().anchoredPosition + paramsPreset->offset);
    label.SetFont(look.font);
    label.SetLineSpacing(look.lineSpacing);
    label.SetSupportsRichText(look.richText);
    label.SetFontSize(look.fontSize);
    label.SetResizeTextForBestFit(look.bestFit);
    if (look.bestFit) {
        label.SetResizeTextMinSize(look.minFontSize);
        label.SetResizeTextMaxSize(look.maxFontSize);
    }
    label.SetAlignment(look.alignment);
}

} // namespace Game::UI
