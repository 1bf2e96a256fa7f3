/*
 * Shows the current page as a row of dots that fade, change size and slide. ScrollTo takes the
 * page and the page count, derives the step from the last call and picks a fixed row for up to
 * five pages, or Shift, which lays out up to seven dots with three large ones among them. Changes
 * that aren't immediate only set targets for size and place, and UpdateIndicator moves the dots
 * towards them in each frame. Init has to come first, since it creates the dots that the other
 * calls use.
 */
#include "ui/widgets/lists/PositionIndicator.h"

#include "core/util/SceneObjectUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Graphic.h"
#include "engine/world/Time.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI {

using ScaleType = ScrollPositionElement::ScaleType;

REFLECT(ScrollPositionElement, Engine::UIBehaviour, FIELD(_idleCanvasGroup), FIELD(_focusCanvasGroup),
        FIELD(_generalCanvaGroup), FIELD(_idleImage), FIELD(_focusImage))
REFLECT(PositionIndicator, Engine::UIBehaviour, FIELD(_elementTemplate), FIELD(_offset), FIELD(_scaleFactorAverage),
        FIELD(_scaleFactorMin), FIELD(_focusColor), FIELD(_idleColor), FIELD(_moveCurve), FIELD(_moveTime))

void ScrollPositionElement::ActionParams::GoTo(float from, float to) {
    startValue = from;
    targetValue = to;
    timer = 0;
    // Equal ends mean that there is nothing to do, so an immediate change, which sets the value
    // first, also cancels a glide that is under way.
    isAction = from != to;
}

// Advances the timer itself, so it should be read once per frame. Once the time is up it gives the
// target exactly, which lets the equality checks in UpdateScale and UpdatePosition end the glide.
// A time of 0 gives the target before the division is reached.
float ScrollPositionElement::ActionParams::GetValue() {
    if (timer >= time)
        return targetValue;
    timer += Engine::Time::UnscaledDeltaTime();
    return Engine::Mathf::Lerp(startValue, targetValue, curve.Evaluate(timer / time));
}

void ScrollPositionElement::SetParams(float scaleFactorMin, float scaleFactorAverage,
                                      const Engine::AnimationCurve& actionCurve, float actionTime,
                                      const Engine::Color& focusColor, const Engine::Color& idleColor) {
    _scaleFactorMin = scaleFactorMin;
    _scaleFactorAverage = scaleFactorAverage;
    _idleImage->SetColor(idleColor);
    _focusImage->SetColor(focusColor);
    SetFocusActive(false, true);
    SetActive(true, false);
    for (ActionParams* action : {&_scaleParams, &_positionParams}) {
        action->curve = actionCurve;
        action->time = actionTime;
    }
    ChangeScale(_scaleType, true);
    ChangePosition(0, true);
}

bool ScrollPositionElement::IsActive() const {
    return _generalCanvaGroup->Enabled();
}

void ScrollPositionElement::SetActive(bool flag, bool immediately) {
    _generalCanvaGroup->SetShown(flag, FadeUnless(immediately));
}

void ScrollPositionElement::SetFocusActive(bool flag, bool immediately) {
    _focusCanvasGroup->SetShown(flag, FadeUnless(immediately));
    _idleCanvasGroup->SetShown(!flag, FadeUnless(immediately));
}

void ScrollPositionElement::ChangeScale(ScaleType scaleType, bool immediately) {
    _scaleType = scaleType;
    const float target = scaleType == ScaleType::Min       ? _scaleFactorMin
                         : scaleType == ScaleType::Average ? _scaleFactorAverage
                                                           : 1;
    if (immediately)
        GetTransform().SetLocalScale({target, target, 1});
    _scaleParams.GoTo(GetTransform().LocalScale().x, target);
}

void ScrollPositionElement::ChangePosition(float targetPosition, bool immediately) {
    if (immediately)
        GetRectTransform().SetAnchoredPosition({targetPosition, 0});
    _positionParams.GoTo(GetRectTransform().AnchoredPosition().x, targetPosition);
}

void ScrollPositionElement::UpdateElement() {
    UpdateScale();
    UpdatePosition();
}

void ScrollPositionElement::UpdateScale() {
    if (!_scaleParams.isAction || GetTransform().LocalScale().x == _scaleParams.targetValue)
        return;
    const float scale = _scaleParams.GetValue();
    GetTransform().SetLocalScale({scale, scale, 1});
}

void ScrollPositionElement::UpdatePosition() {
    if (_positionParams.isAction && GetRectTransform().AnchoredPosition().x != _positionParams.targetValue)
        GetRectTransform().SetAnchoredPosition({_positionParams.GetValue(), 0});
}

void PositionIndicator::Init() {
    // The helper is made last and marks the indicator as ready, so a second call creates nothing.
    if (_helperElement)
        return;
    for (Element*& element : _elements)
        element = &CreateElement();
    _helperElement = &CreateElement();
    _helperElement->SetActive(false, true);
}

ScrollPositionElement& PositionIndicator::CreateElement() {
    Element& element = Utils::SceneObjectUtils::Instantiate(*_elementTemplate, &GetTransform());
    element.SetParams(_scaleFactorMin, _scaleFactorAverage, _moveCurve, _moveTime, _focusColor, _idleColor);
    return element;
}

void PositionIndicator::UpdateIndicator() {
    if (!_helperElement)
        return;
    for (Element* element : _elements)
        element->UpdateElement();
    _helperElement->UpdateElement();
}

void PositionIndicator::ScrollTo(int dataIndex, int dataCount) {
    if (dataCount <= 1)
        return DisableElements();
    int delta = dataIndex - std::exchange(_lastDataIndex, dataIndex);
    const bool isNewRow = std::exchange(_lastDataCount, dataCount) != dataCount;
    if (dataCount <= 5)
        return Activate5OrLessElements(dataIndex, dataCount);
    ActivateInUseElements(dataCount);
    // A changed count makes the old step meaningless. The row is laid out for page 0 first, and
    // the whole index then counts as the step: opening at page 4 of 10 runs as a move from 0 to 4.
    if (isNewRow) { // it begins at its first page
        _innerGroupFocusIndex = Shift(0, 0, 0, dataCount, 0);
        delta = dataIndex;
    }
    _innerGroupFocusIndex = Shift(_innerGroupFocusIndex, _commonFocusIndex, dataIndex, dataCount, delta);
}

void PositionIndicator::DisableElements() {
    // Makes the next count above 1 differ from the stored one, so that ScrollTo treats it as a new
    // row.
    _lastDataCount = 0;
    for (Element* element : _elements)
        element->SetActive(false, true);
}

void PositionIndicator::Activate5OrLessElements(int dataIndex, int dataCount) {
    for (int i = 0; i < ElementCount; ++i) {
        Element& element = *_elements[i];
        element.SetActive(i < dataCount, true);
        element.ChangeScale(ScaleType::Default, true);
    }
    // Comes after the switching, as the row is centred by the number of dots that are active by
    // then.
    RefreshElementsPosition(true);
    SetFocus(dataIndex);
}

void PositionIndicator::ActivateInUseElements(int dataCount) {
    _inUseElementsCount = std::min(dataCount, ElementCount);
    for (int i = _inUseElementsCount; i < ElementCount; ++i)
        _elements[i]->SetActive(false, true);
}

void PositionIndicator::RefreshElementsPosition(bool immediately) {
    const auto offset = static_cast<float>(_offset);
    const auto count = std::ranges::count_if(_elements, &Element::IsActive);
    // Centres the active dots around 0: five dots with an offset of 20 stand at -40, -20, 0, 20
    // and 40. Inactive ones take no room.
    float x = static_cast<float>(1 - count) * 0.5f * offset;
    for (Element* element : _elements)
        if (element->IsActive()) {
            element->ChangePosition(x, immediately);
            x += offset;
        }
}

void PositionIndicator::SetFocus(int index) {
    _commonFocusIndex = index;
    for (int i = 0; i < ElementCount; ++i)
        _elements[i]->SetFocusActive(i == index, false);
}

void PositionIndicator::ClearFocus() {
    for (Element* element : _elements)
        element->SetFocusActive(false, false);
}

void PositionIndicator::SetSizes(std::initializer_list<ScaleType> sizes, bool leftSide) {
    for (int i = 0; i < _inUseElementsCount; ++i) {
        // Sizes are counted from the given side: with seven dots in use, FirstElement(false) makes
        // 6, 5 and 4 large, 3 average and 2 small, and hides 1 and 0.
        Element& element = *_elements[static_cast<std::size_t>(leftSide ? i : _inUseElementsCount - 1 - i)];
        const bool isShown = i < static_cast<int>(sizes.size());
        element.SetActive(isShown, false);
        if (isShown)
            element.ChangeScale(sizes.begin()[i], false);
    }
}

void PositionIndicator::FirstElement(bool leftSide) {
    using enum ScaleType;
    SetSizes({Default, Default, Default, Average, Min}, leftSide);
}

void PositionIndicator::SecondElement(bool leftSide) {
    using enum ScaleType;
    SetSizes({Average, Default, Default, Default, Average, Min}, leftSide);
}

void PositionIndicator::ThirdElement(bool leftSide) {
    using enum ScaleType;
    SetSizes({Min, Average, Default, Default, Default, Average, Min}, leftSide);
}

// k is the place that the focus would take among the three large dots; below 0 or from 3 on it has
// left them, and the row has to change. The pages near the ends are tested first. Going forward
// through ten pages, the focus stands on dots 0 to 4 for pages 0 to 4, stays on 4 while the row
// slides for pages 5 to 7, and ends on 5 and 6.
int PositionIndicator::Shift(int innerIndex, int commonIndex, int d, int dataCount, int delta) {
    const int k = innerIndex + delta, last = dataCount - 1, dots = _inUseElementsCount;
    const auto focus = [this](int dot, int inner) {
        SetFocus(dot);
        RefreshElementsPosition(false);
        return inner;
    };
    // With a dot for each page nothing slides.
    const auto slide = [&](int dot, bool toTheRight) {
        SetFocus(dot);
        if (dataCount < ElementCount)
            RefreshElementsPosition(false);
        else
            ForceShift(toTheRight);
        // The focus stays at the edge of the large dots that it moved towards, so one more step
        // the same way leaves them again.
        return toTheRight ? 2 : 0;
    };
    if (d == 0) {
        FirstElement(true);
        return focus(0, 0);
    }
    if (d == last) {
        FirstElement(false);
        return focus(dots - 1, 2);
    }
    if (d == 2) {
        if (k >= 0)
            return focus(2, k);
        ThirdElement(true);
        return slide(2, false);
    }
    if (d == 1) {
        if (k < 0)
            SecondElement(true);
        return focus(1, std::max(k, 0));
    }
    if (d == last - 1) {
        if (k >= 3)
            SecondElement(false);
        return focus(dots - 2, std::min(k, 2));
    }
    if (d == last - 2) {
        if (k < 3)
            return focus(dots - 3, k);
        ThirdElement(false);
        return slide(dots - 3, true);
    }
    if (k < 0) {
        // Nearer to the right end the dots already stand for the last pages, so the row needn't
        // slide: with ten pages and seven dots, page 6 is dot 7 - (10 - 6) = 3.
        if (d < last - 4)
            return slide(2, false);
        if (d == last - 3)
            SecondElement(false);
        else
            ThirdElement(false);
        return focus(dots - (last + 1 - d), 0);
    }
    if (k >= 3) {
        // The mirror case at the left end: pages 3 and 4 still have the dots of the same number,
        // and only later pages slide.
        if (d != 3 && d != 4)
            return slide(dots - 3, true);
        if (d == 3)
            SecondElement(true);
        else
            ThirdElement(true);
        return focus(d, 2);
    }
    // Still among the large dots, so the sizes stay and the focus moves by the same step as the
    // page.
    return focus(commonIndex + delta, k);
}

// The dots jump by one offset and glide back to their own places, which looks like a row moving
// on. To the right with an offset of 20, dot 0 starts at -40 and glides to -60, while the helper
// stands in for the dot that leaves, going from -60 to -80 as it fades out.
void PositionIndicator::ForceShift(bool rightDirection) {
    using enum ScaleType;
    SetSizes({Min, Average, Default, Default, Default, Average, Min}, true);
    const auto offset = static_cast<float>(_offset), way = rightDirection ? offset : -offset;
    const auto placeOf = [offset](int dot) {
        return static_cast<float>(dot - ElementCount / 2) * offset;
    };
    const int entering = rightDirection ? ElementCount - 1 : 0, leaving = ElementCount - 1 - entering;
    for (int i = 0; i < ElementCount; ++i) {
        Element& element = *_elements[i];
        // Hidden at once, so that the call below fades it in anew at the end where it enters.
        if (i == entering)
            element.SetActive(false, true);
        element.SetActive(true, false);
        element.ChangePosition(placeOf(i) + way, true);
        element.ChangePosition(placeOf(i), false);
    }
    _helperElement->SetActive(true, true);
    _helperElement->ChangeScale(Min, true);
    _helperElement->ChangePosition(placeOf(leaving), true);
    _helperElement->ChangePosition(placeOf(leaving) - way, false);
    _helperElement->SetActive(false, false);
}

} // namespace Game::UI
