#include "ui/widgets/text/CustomText.h"

#include "core/startup/LaunchParams.h"
#include "core/text/ArabicStringsFixer.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/text/RightToLeft.h"

#include <algorithm>
#include <limits>

namespace Game::UI {

using Engine::TextAnchor;

REFLECT(CustomText, Engine::UIText, FIELD(_flipAnchorsWhenArabic), FIELD(_allwaysToUpper))
REFLECT(LocalizationText::OverrideKey, Engine::NoBase, FIELD(Platform), FIELD(Key))
REFLECT(LocalizationText, CustomText, FIELD(_textPhrase), FIELD(_overrideKeys), FIELD(_modifyTextPhrase))

namespace {

bool IsArabic() {
    return TextsManager::CurrentLanguage() == Meta::Language::Arabic;
}

} // namespace

void CustomText::Init() {
    if (_inited)
        return;
    _inited = true;
    _realAlignment = UIText::Alignment();
    _defaultTextSettings = TextSettings(*this);
}

const TextSettings& CustomText::DefaultTextSettings() {
    Init();
    return _defaultTextSettings;
}

void CustomText::SetLook(const TextSettings& look, Engine::Vector2 offset) {
    GetRectTransform().SetAnchoredPosition(DefaultTextSettings().anchoredPosition + offset);
    SetFont(look.font);
    SetLineSpacing(look.lineSpacing);
    SetSupportsRichText(look.richText);
    SetFontSize(look.fontSize);
    SetResizeTextForBestFit(look.bestFit);
    if (look.bestFit) {
        SetResizeTextMinSize(look.minFontSize);
        SetResizeTextMaxSize(look.maxFontSize);
    }
    SetAlignment(look.alignment);
    _hasOtherLook = true;
}

void CustomText::RestoreLook() {
    if (!_hasOtherLook)
        return;
    SetLook(DefaultTextSettings(), {});
    _hasOtherLook = false;
}

void CustomText::SetAlignment(TextAnchor value) {
    Init();
    _realAlignment = value;
    UpdateAlignment();
}

TextAnchor CustomText::FlippedAlignment() const {
    const int value = static_cast<int>(_realAlignment);
    // Columns go from the left to the right.
    return value > 8 ? _realAlignment : static_cast<TextAnchor>(value / 3 * 3 + 2 - value % 3);
}

void CustomText::UpdateAlignment() {
    UIText::SetAlignment(_flipAnchorsWhenArabic && IsArabic() ? FlippedAlignment() : _realAlignment);
}

void CustomText::SetText(std::string value) {
    Init();
    UpdateAlignment();
    _flippedText.reset();
    UIText::SetText(_allwaysToUpper ? Utils::StringUtils::ToUpper(value) : std::move(value));
    onValueChanged.Raise();
}

void CustomText::OnRectTransformDimensionsChange() {
    _flippedText.reset();
    UIText::OnRectTransformDimensionsChange();
}

Engine::TextSettings CustomText::GetGenerationSettings(Engine::Vector2 extents) const {
    Engine::TextSettings settings = UIText::GetGenerationSettings(extents);
    if (!shrinksForLongWords)
        return settings;
    constexpr float share = 0.7f, readable = 10;
    const auto smallest = static_cast<float>(settings.bestFit ? settings.minSize : settings.fontSize) * share;
    settings.minSizeForWords = static_cast<int>(std::max(smallest, readable * settings.pixelsPerUnit));
    return settings;
}

void CustomText::OnPopulateMesh(Engine::UIMesh& mesh) {
    UIText::OnPopulateMesh(mesh);
    if (const float share = ShareOfPlace(); share < 1) {
        constexpr float smallest = 0.6f;
        const int designed = fontSize;
        fontSize = static_cast<int>(static_cast<float>(designed) * std::max(share, smallest));
        mesh.Clear();
        UIText::OnPopulateMesh(mesh);
        fontSize = designed;
    }
    onPopulateMesh.Raise(CachedTextGenerator());
}

// How much of a line fits into the rectangle. Some languages need more room than others.
float CustomText::ShareOfPlace() const {
    const float room = GetRectTransform().Size().x * PixelsPerUnit();
    if (!horizontalOverflow || resizeTextForBestFit || room <= 0 || CachedTextGenerator().Pieces().empty())
        return 1;
    float left = std::numeric_limits<float>::infinity(), right = -left;
    for (const Engine::TextGenerator::Piece& piece : CachedTextGenerator().Pieces()) {
        left = std::min(left, piece.place.x);
        right = std::max(right, piece.place.x + piece.place.width);
    }
    return std::min(1.0f, room / (right - left));
}

std::string CustomText::ShownText() const {
    if (!Utils::ArabicStringsFixer::IsRtl(text))
        return text;
    if (!_flippedText)
        _flippedText = IsArabic() ? FlipText() : Engine::ShapeRightToLeft(text, true);
    return *_flippedText;
}

std::string CustomText::FlipText() const {
    const std::string shaped = Utils::ArabicStringsFixer::FixArabic(text, false);
    Engine::TextGenerator layout;
    Engine::TextSettings settings = GetGenerationSettings(GetRectTransform().Size());
    layout.Populate(shaped, settings);
    const auto& lines = layout.Lines();
    if (lines.size() < 2)
        return shaped;
    // The text begins at the shaped one's end, so the lines are broken from the wrong side, and a short one that is
    // left over would come first. As narrow as it gets without a further line, all are about equally long.
    settings.bestFit = false;
    settings.minSizeForWords = 0;
    settings.fontSize = layout.FontSizeUsedForBestFit();
    const int count = layout.LineCount();
    float narrow = settings.extents.x / 2, wide = settings.extents.x;
    while (wide - narrow > 2) {
        settings.extents.x = (narrow + wide) / 2;
        layout.Populate(shaped, settings);
        (layout.LineCount() > count ? narrow : wide) = settings.extents.x;
    }
    settings.extents.x = wide;
    layout.Populate(shaped, settings);
    std::string flipped;
    std::size_t end = shaped.size();
    for (std::size_t i = lines.size(); i-- > 0;) {
        const std::size_t start = layout.Characters()[static_cast<std::size_t>(lines[i].startCharIndex)].offset;
        std::string line = shaped.substr(start, end - start);
        end = start;
        if (!line.empty() && (line.back() == ' ' || line.back() == '\n' || line.back() == '\r'))
            line.pop_back();
        flipped += line;
        if (i > 0)
            flipped += '\n';
    }
    return Utils::ArabicStringsFixer::FixRichTextTags(flipped);
}

const std::string& LocalizationText::Key() const {
    if constexpr (LaunchParams::IsPCVersion) {
        const auto found = std::ranges::find(_overrideKeys, Platform::Standalone, &OverrideKey::Platform);
        if (found != _overrideKeys.end())
            return found->Key;
    }
    return _textPhrase;
}

void LocalizationText::SetText(std::string key) {
    if (key == Key())
        return;
    if (_modifyTextPhrase)
        _textPhrase = std::move(key);
    UpdateBaseText();
}

void LocalizationText::UpdateBaseText() {
    CustomText::SetText(TextsManager::GetText(Key()));
}

void LocalizationText::Start() {
    UpdateBaseText();
    TextsManager::onLanguageUpdate().Add(this, &LocalizationText::UpdateBaseText);
}

void LocalizationText::OnDestroy() {
    TextsManager::onLanguageUpdate().Remove(this, &LocalizationText::UpdateBaseText);
}

TextSettings::TextSettings(const Engine::UIText& label)
    : anchoredPosition(label.GetRectTransform().AnchoredPosition()), font(label.GetFont()), fontSize(label.FontSize()),
      lineSpacing(label.LineSpacing()), richText(label.SupportsRichText()), alignment(label.Alignment()),
      bestFit(label.ResizeTextForBestFit()), minFontSize(label.ResizeTextMinSize()),
      maxFontSize(label.ResizeTextMaxSize()) {}

void TextParams::Apply(CustomText& label) const {
    Apply(label, useFormat ? TextsManager::GetTextFormat(textString, formatArgs) : TextsManager::GetText(textString));
}

void TextParams::Apply(CustomText& label, std::string text) const {
    label.SetText(std::move(text));
    if (paramsPreset)
        label.SetLook(paramsPreset->textSettings, paramsPreset->offset);
    else
        label.RestoreLook();
}

} // namespace Game::UI
