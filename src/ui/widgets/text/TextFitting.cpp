/*
 * Fits text and rectangles to what labels show at the moment. Two components start from
 * onValueChanged: one brings a set of labels to a common font size, the other limits a label's
 * width. A third picks up a label's layout when its mesh is filled and measures it in the next
 * Update. The fourth watches a label's colour in Update and copies its opacity into the colour
 * tags of the text.
 */
#include "ui/widgets/text/TextFitting.h"

#include "content/look/UIConfig.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <cctype>

namespace Game::UI {

REFLECT(TextBestFitAligner, Engine::Component, FIELD(_textToBestFit))
REFLECT(ContetSizeFitterBestFitAlighner, Engine::Component, FIELD(_toBestFitRect), FIELD(_text, Engine::MayBeMissing),
        FIELD(_sizeFitter))
REFLECT(CustomTextContentSizeLayoutHelper, Engine::Component, FIELD(_helperRect))
REFLECT(RichTextAlpha, Engine::Component)

void TextBestFitAligner::Awake() {
    for (CustomText* label : _textToBestFit)
        label->onValueChanged.Add(this, &TextBestFitAligner::UpdateLabels);
}

void TextBestFitAligner::AddLabel(CustomText& label) {
    label.onValueChanged.Add(this, &TextBestFitAligner::UpdateLabels);
    _textToBestFit.push_back(&label);
}

void TextBestFitAligner::UpdateLabels() {
    // Several labels may change in one frame; stopping the earlier routine leaves one to run.
    StopAllRoutines();
    if (IsActiveInHierarchy())
        StartRoutine(SetTextSizesToSmallest());
}

// Lifts the cap to 100 first, as an old cap would hide the size a label really needs, and measures
// at the end of the frame. Sizes of 40, 28 and 36 end in a cap of 28 for the three.
Engine::Routine TextBestFitAligner::SetTextSizesToSmallest() {
    const auto limit = [this](int pixels) {
        for (CustomText* label : _textToBestFit)
            label->SetResizeTextMaxSize(static_cast<int>(static_cast<float>(pixels) / label->PixelsPerUnit()));
    };
    constexpr int largest = 100;
    limit(largest);
    co_await Engine::EndOfFrame();
    int smallest = largest;
    for (const CustomText* label : _textToBestFit)
        smallest = std::min(smallest, label->CachedTextGenerator().FontSizeUsedForBestFit());
    if (smallest > 0) // all of them were laid out
        limit(smallest);
}

void ContetSizeFitterBestFitAlighner::Awake() {
    _text->onValueChanged.Add(this, &ContetSizeFitterBestFitAlighner::TryToBestFit);
}

void ContetSizeFitterBestFitAlighner::TryToBestFit() {
    using FitMode = Engine::ContentSizeFitter::FitMode;
    // The last text may have been held back.
    _sizeFitter->horizontalFit = FitMode::PreferredSize;
    // Has to run now, or the width checked below would be that of the old text.
    _sizeFitter->SetLayout(Engine::Axis::Horizontal);
    Engine::RectTransform& label = _text->GetRectTransform();
    const float widest = _toBestFitRect->SizeDelta().x;
    if (label.SizeDelta().x <= widest)
        return;
    // Comes before the width is set; with PreferredSize left on, the fitter would stretch the
    // label again.
    _sizeFitter->horizontalFit = FitMode::Unconstrained;
    label.SetSizeDelta({widest, label.SizeDelta().y});
    label.SetAnchoredPosition({0, label.AnchoredPosition().y});
}

void CustomTextContentSizeLayoutHelper::Awake() {
    _customText = GetComponent<CustomText>();
    if (_customText)
        _customText->onPopulateMesh.Add(this, &CustomTextContentSizeLayoutHelper::OnPopulateMesh);
    else
        Engine::Log::Error("Cant find CustomText component!");
}

void CustomTextContentSizeLayoutHelper::Update() {
    if (!_textGenerator)
        return;
    if (_textGenerator->LineCount() > 1) {
        Engine::Log::Warning("Can't calculate helper transform size for multiline text");
        return;
    }
    const auto& letters = _textGenerator->Characters();
    // Measured once for a filled mesh; letters still refers to the generator's own characters.
    _textGenerator = nullptr;
    if (letters.size() < 2)
        return;
    const float unit = 1 / _customText->PixelsPerUnit();
    const float start = letters.front().cursor.x * unit, end = (letters.back().cursor.x + letters.back().width) * unit;
    const float width = std::abs(end - start);
    _helperRect->SetSizeWithCurrentAnchors(Engine::Axis::Horizontal, width);
    _helperRect->SetSizeWithCurrentAnchors(Engine::Axis::Vertical, _customText->GetRectTransform().Size().y);
    // The middle of the letters: a start of 5 and an end of 50 give a width of 45 and an x of
    // 27.5.
    _helperRect->SetAnchoredPosition({width / 2 + start, 0});
}

void RichTextAlpha::Awake() {
    _text = GetComponent<Engine::UIText>();
}

void RichTextAlpha::Update() {
    if (!_text || !_text->SupportsRichText() || _text->GetColor().a == _color.a)
        return;
    _color = _text->GetColor();
    constexpr std::size_t digits = 8;
    // In #RRGGBBAA the opacity begins at index 7, counting the '#', and the replacement below uses
    // the same offset.
    const std::string alpha = UIConfig::GetHexColor(_color).substr(digits - 1);
    std::string text = _text->GetText();
    for (std::size_t at = text.find('#'); at != std::string::npos; at = text.find('#', at + 1)) {
        const std::string_view value = std::string_view(text).substr(at + 1, digits);
        // Eight hex digits are required, so a #RRGGBB tag or a plain '#' in the text is left
        // alone.
        if (value.size() == digits && std::ranges::all_of(value, [](unsigned char c) { return std::isxdigit(c); }))
            text.replace(at + digits - 1, alpha.size(), alpha);
    }
    // A label with a key keeps it.
    if (auto* label = dynamic_cast<CustomText*>(_text))
        label->CustomText::SetText(std::move(text));
    else
        _text->SetText(std::move(text));
}

} // namespace Game::UI
