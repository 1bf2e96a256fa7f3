/*
 * Draws labels that mirror for Arabic, shrink to fit and can take on a preset look and give it
 * back. The wished alignment is kept apart from the one given to the base class, which is worked
 * out anew with each text or alignment. Init records the designed state and must come before the
 * first change, so the methods that change the label call it themselves. LocalizationText puts a
 * key in front of this path, and TextParams sets a text first and then its look.
 */
#include "ui/widgets/text/CustomText.h"

#include "core/startup/LaunchParams.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"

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
    // Awake, SetText, SetAlignment and DefaultTextSettings all lead here, and the first to come
    // takes the snapshot. A later one would record a changed label as the default.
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
    // Counted from the default place and not from the present one, so looks applied in a row do
    // not add up their offsets. The call also makes sure the defaults are recorded before the
    // lines below change them.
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
    // Must follow SetLook, which sets the flag to true.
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
    // Others are labels and stay beside their thing.
    const bool isParagraph = _realAlignment == TextAnchor::UpperLeft && !horizontalOverflow;
    const bool isFlipped = IsArabic() && (_flipAnchorsWhenArabic || isParagraph);
    UIText::SetAlignment(isFlipped ? FlippedAlignment() : _realAlignment);
}

void CustomText::SetText(std::string value) {
    Init();
    // Done with each text, so a label that is written again after a change of language also gets
    // the side that suits it.
    UpdateAlignment();
    UIText::SetText(_allwaysToUpper ? Utils::StringUtils::ToUpper(value) : std::move(value));
    onValueChanged.Raise();
}

Engine::TextSettings CustomText::GetGenerationSettings(Engine::Vector2 extents) const {
    Engine::TextSettings settings = UIText::GetGenerationSettings(extents);
    settings.beginsAtRight = IsArabic();
    if (!shrinks)
        return settings;
    constexpr float share = 0.7f, readable = 10;
    // The limit for shrinking words is 70 percent of the size, but not below 10 units in pixels.
    // At one pixel per unit a size of 12 gives 8.4, so 10 is used; at two, a size of 45 gives 31.
    const auto smallest = static_cast<float>(settings.bestFit ? settings.minSize : settings.fontSize) * share;
    settings.minSizeForWords = static_cast<int>(std::max(smallest, readable * settings.pixelsPerUnit));
    return settings;
}

void CustomText::OnPopulateMesh(Engine::UIMesh& mesh) {
    UIText::OnPopulateMesh(mesh);
    // The size is changed only for the time of this method and put back at the end. Otherwise each
    // redraw would start from the shrunken size, and a shorter text could not grow again.
    const int designed = fontSize;
    // A designed size of 30 may go down to 11, one of 15 down to 9.
    const int smallest = std::min(11, designed * 6 / 10); // that can be read
    if (IsTooHigh(CachedTextGenerator().Height())) {
        const auto height = [this] {
            return Engine::TextGenerator::GetPreferredHeight(text, GetGenerationSettings(GetRectTransform().Size()));
        };
        // Goes down one size at a time and measures without building a mesh. The mesh is built
        // once, after the loop.
        while (--fontSize > smallest && IsTooHigh(height())) {
        }
        mesh.Clear();
        UIText::OnPopulateMesh(mesh);
    }
    // Small letters need more room than their size tells, so once may not be enough.
    for (float share = 1; fontSize > smallest && (share = ShareOfPlace()) < 1;) {
        const int fitting = static_cast<int>(static_cast<float>(fontSize) * share);
        // Stays at least one below the present size, so the loop must end even when rounding would
        // change nothing. With a share of 0.75, size 30 becomes 22.
        fontSize = std::clamp(fitting, smallest, fontSize - 1);
        mesh.Clear();
        UIText::OnPopulateMesh(mesh);
    }
    fontSize = designed;
    onPopulateMesh.Raise(CachedTextGenerator());
}

// Some languages need more lines than others. What has room for one line only may go on below it, or above.
bool CustomText::IsTooHigh(float height) const {
    const float line = static_cast<float>(fontSize) * PixelsPerUnit(),
                room = GetRectTransform().Size().y * PixelsPerUnit();
    // Values 3 to 5 are the middle row, where text spills out both above and below, so less room
    // already counts as a limit. With a line of 20, an upper label 50 high is held to its
    // rectangle and is too high above 55; one 30 high may overflow.
    const bool staysInside = static_cast<int>(alignment) / 3 == 1 ? room > 0.75f * line : room > 2 * line;
    return shrinks && !horizontalOverflow && !resizeTextForBestFit && staysInside && height > room + line / 4;
}

// How much of a line fits into the rectangle. Some languages need more room than others.
float CustomText::ShareOfPlace() const {
    const float room = GetRectTransform().Size().x * PixelsPerUnit();
    // Text that wraps or uses best fit is not narrowed here, and without pieces there is nothing
    // to measure.
    if (!horizontalOverflow || resizeTextForBestFit || room <= 0 || CachedTextGenerator().Pieces().empty())
        return 1;
    float left = std::numeric_limits<float>::infinity(), right = -left;
    for (const Engine::TextGenerator::Piece& piece : CachedTextGenerator().Pieces()) {
        left = std::min(left, piece.place.x);
        right = std::max(right, piece.place.x + piece.place.width);
    }
    return std::min(1.0f, room / (right - left));
}

const std::string& LocalizationText::Key() const {
    if constexpr (LaunchParams::IsPCVersion) {
        // In a PC build the first override for Standalone wins over the label's own phrase.
        const auto found = std::ranges::find(_overrideKeys, Platform::Standalone, &OverrideKey::Platform);
        if (found != _overrideKeys.end())
            return found->Key;
    }
    return _textPhrase;
}

void LocalizationText::SetText(std::string key) {
    // The same key again costs no new lookup; Start writes the first text.
    if (key == Key())
        return;
    if (_modifyTextPhrase)
        _textPhrase = std::move(key);
    UpdateBaseText();
}

void LocalizationText::UpdateBaseText() {
    // Named with its class on purpose: a plain SetText would take the finished text for another
    // key.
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
    // The text is set before the look. Without a preset the label goes back to its defaults, so
    // one that is used again does not keep the look of an earlier text.
    label.SetText(std::move(text));
    if (paramsPreset)
        label.SetLook(paramsPreset->textSettings, paramsPreset->offset);
    else
        label.RestoreLook();
}

} // namespace Game::UI
