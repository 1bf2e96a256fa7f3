/*
 * Turns values into fill amounts and panel positions. FillBar shows its value on one image, while
 * MultiFillBar and SegmentationFillBar hand one value along a row of images, each taking what the
 * earlier ones left. In the segmented bar SetMaxValue lays out the segments and Fill shares a
 * value among them, so the maximum has to come first and a changed one needs another Fill.
 * VerticalBar moves its root between 0 and a hidden position, at once or in a routine, and _isBusy
 * keeps two slides from overlapping.
 */
#include "ui/widgets/controls/FillBars.h"

#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/text/CustomText.h"

#include <cmath>

REFLECT(SliderElement, Engine::Component, FIELD(_image), FIELD(_text))

namespace Game::UI {

using Engine::UIImage;

// Fields marked MayBeMissing are tested before use; the rest have to be set in the scene.
REFLECT(FillBar, Engine::Component, FIELD(_fillImage), FIELD(_filledText, Engine::MayBeMissing),
        FIELD(_labelFormattingString))
REFLECT(MultiFillBar, Engine::Component, FIELD(_images))
REFLECT(SegmentationFillBar, Engine::UIBehaviour, FIELD(_segmentationTemplate), FIELD(_oneSegmentationValue),
        FIELD(_spacing))
REFLECT(MileStoneMarkView, Engine::UIBehaviour, FIELD(_description))
REFLECT(VerticalBar, Engine::Component, FIELD(_moveInTime), FIELD(_moveOutTime), FIELD(_moveInCure),
        FIELD(_moveOutCure), FIELD(_rootTransform), FIELD(_captions, Engine::MayBeMissing),
        FIELD(_considerCaptionsSize), FIELD(_considerCaptionsPos), FIELD(_standardPos))

void FillBar::Awake() {
    // SetValue works through the fill amount alone, which shows only on a filled image.
    if (_fillImage && _fillImage->type != UIImage::Type::Filled)
        Engine::Log::Error("Fill Image is not filled type. {0}", *_fillImage);
}

void FillBar::SetValue(float value, float max) {
    // A maximum of 0 gives an empty bar instead of a division by zero.
    _fillImage->SetFillAmount(max > 0 ? value / max : 0);
    if (_filledText)
        _filledText->SetText(GetLabelText(value, max));
}

std::string FillBar::GetLabelText(float value, float max) const {
    // Without a format text the plain numbers are shown, such as 3/10.
    if (TextsManager::PrepareKey(_labelFormattingString).empty())
        return Engine::Format("{0}/{1}", value, max);
    return TextsManager::GetTextFormat(_labelFormattingString, value, max);
}

void FillBar::Show() {
    SetObjectActive(true);
}

void FillBar::Hide() {
    SetObjectActive(false);
}

void MultiFillBar::Awake() {
    // Overrides whatever the images were set to, so that they all fill in the same direction.
    for (UIImage* image : _images) {
        image->fillMethod = UIImage::FillMethod::Horizontal;
        image->fillOrigin = 0;
        image->SetType(UIImage::Type::Filled);
    }
}

void MultiFillBar::SetFillAmount(float value) {
    _fillAmount = Engine::Mathf::Clamp01(value);
    // Half of four images is 2, so they are handed 2, 1, 0 and -1: two full ones, then two empty
    // ones.
    const auto count = static_cast<float>(_images.size());
    for (std::size_t i = 0; i < _images.size(); ++i)
        _images[i]->SetFillAmount(_fillAmount * count - static_cast<float>(i));
}

void SegmentationFillBar::Init() {
    // A negative width means not measured yet. It is taken once, so a later change of size is not
    // noticed.
    if (_width >= 0)
        return;
    _width = GetRectTransform().SizeDelta().x;
    _segmentationTemplate->SetObjectActive(false);
}

void SegmentationFillBar::AddSegmentationElement() {
    // The new segment holds nothing until SetMaxValue gives it a range.
    _segmentImages.push_back({&Engine::Instantiate(*_segmentationTemplate, &GetTransform())});
}

void SegmentationFillBar::SetMaxValue(float maxValue) {
    // Measures the width here too, in case this is called before Awake.
    Init();
    if (maxValue == _maxValue)
        return;
    _maxValue = maxValue;
    constexpr float narrowest = 24; // more segments than that would look like a fence
    float one = _oneSegmentationValue > 0 ? _oneSegmentationValue : maxValue;
    // A width of 200, a maximum of 100 and segments of 5 would give 10 each; doubling goes on to
    // segments of 20, which are 40 wide.
    while (one > 0 && _width * one / maxValue < narrowest)
        one *= 2;
    // What would be less than a fifth of a segment belongs to the last one: a sliver looks like a mistake.
    const auto count = maxValue > 0 ? static_cast<std::size_t>(std::max(1.0f, std::ceil(maxValue / one - 0.2f))) : 0;
    while (_segmentImages.size() < count)
        AddSegmentationElement();

    // The gaps are taken off first: five segments in 200 with a spacing of 3 leave 188 to share.
    // At a maximum of 0 this goes unused, as each segment is then beyond the count.
    const float unit = (_width - _spacing * (static_cast<float>(count) - 1)) / maxValue;
    float left = maxValue, x = 0;
    for (std::size_t i = 0; i < _segmentImages.size(); ++i) {
        SegmentImage& segment = _segmentImages[i];
        segment.image->SetObjectActive(i < count);
        segment.image->SetEnabled(i < count);
        if (i >= count)
            continue;
        // Ranges run down from the maximum, and the last one takes the remainder. For 104 in steps
        // of 25 they are 79 to 104, 54 to 79, 29 to 54 and 0 to 29.
        segment.end = left;
        segment.start = left = i + 1 < count ? left - one : 0;
        Engine::RectTransform& place = segment.image->GetRectTransform();
        const float width = unit * (segment.end - segment.start);
        place.SetAnchoredPosition({x, place.AnchoredPosition().y});
        place.SetSizeDelta({width, place.SizeDelta().y});
        x += width + _spacing;
    }
}

void SegmentationFillBar::Fill(float value) {
    _value = value;
    for (const SegmentImage& segment : _segmentImages) {
        // Only the size of a range counts here. With four segments of 25, a value of 60 hands out
        // 2.4, 1.4, 0.4 and -0.6. Hidden segments come last, so their old ranges take nothing from
        // the visible ones.
        const float held = segment.end - segment.start;
        segment.image->SetFillAmount(held > 0 ? value / held : 0);
        value -= held;
    }
}

void SegmentationFillBar::SetColor(const Engine::Color& color) {
    for (const SegmentImage& segment : _segmentImages)
        segment.image->SetColor(color);
}

void MileStoneMarkView::SetData(std::string_view descriptionKey, const Engine::Color& textColor) {
    _description->SetText(TextsManager::GetText(descriptionKey));
    _description->SetColor(textColor);
}

void MileStoneMarkView::SetActive(bool enable) {
    SetObjectActive(enable);
}

void VerticalBar::Place(float position) {
    _rootTransform->SetAnchoredPosition({position, _rootTransform->AnchoredPosition().y});
}

void VerticalBar::ShowBar(bool immediately, bool considerCaptionsSize) {
    if (_isBusy && !immediately)
        return;
    // A slide still running would go on moving the panel after it has been placed.
    StopAllRoutines();
    _considerCaptionsSize = considerCaptionsSize;
    if (!immediately) {
        StartRoutine(Slide(false, false));
        return;
    }
    if (_captions)
        _captions->SetActive(considerCaptionsSize);
    Place(0);
    _isHide = false;
    // A stopped Slide no longer gets to clear this itself.
    _isBusy = false;
}

void VerticalBar::HideBar(bool immediately, bool considerCaptionsSize, bool hideCaptions) {
    if (_isBusy && !immediately)
        return;
    StopAllRoutines();
    // Only adds the longer way: a panel shown with captions also leaves by it, until ShowBar sets
    // the flag anew.
    _considerCaptionsSize |= considerCaptionsSize;
    if (!immediately) {
        StartRoutine(Slide(true, hideCaptions));
        return;
    }
    if (_captions)
        _captions->SetActive(false);
    Place(HiddenPosition());
    _isHide = true;
    _isBusy = false;
}

Engine::Routine VerticalBar::Slide(bool isHiding, bool hideCaptions) {
    _isBusy = true;
    if (_captions)
        _captions->SetActive(!hideCaptions);
    // With a hidden position of -130, showing runs from -130 to 0 and hiding from 0 to -130.
    const float from = isHiding ? 0 : HiddenPosition(), to = isHiding ? HiddenPosition() : 0;
    const float time = isHiding ? _moveOutTime : _moveInTime;
    const Engine::AnimationCurve& curve = isHiding ? _moveOutCure : _moveInCure;
    // Capturing by reference works because the locals live in this routine's frame, which waits
    // for the tween.
    co_await Tween(time, TweenClock::Scaled,
                   [&](float share) { Place(Engine::Mathf::Lerp(from, to, curve.Evaluate(share))); });
    if (time <= 0)
        Place(to);
    // Until here requests without immediately are ignored, and IsHide still tells the state before
    // the slide.
    _isBusy = false;
    _isHide = isHiding;
}

} // namespace Game::UI

Engine::Sprite* SliderElement::GetSprite() const {
    return _image->GetSprite();
}

void SliderElement::SetSprite(Engine::Sprite* sprite) {
    _image->SetSprite(sprite);
}

const std::string& SliderElement::Caption() const {
    return _text->GetText();
}
