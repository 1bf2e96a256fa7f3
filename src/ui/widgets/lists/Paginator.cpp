/*
 * Colours a row of page dots by the selected page and the highest one reached, and moves a scroll
 * rect along a curve over a set time. The dots start in the unviewed colours and change with each
 * valid SetSelected. A glide is only requested by the screen's opening or by ForceScrollTo; the
 * next parent update starts its timer and moves the list until the time is up.
 */
#include "ui/widgets/lists/Paginator.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ScrollRect.h"
#include "engine/world/Time.h"

namespace Game::UI {

REFLECT(PaginatorElement, Engine::Component, FIELD(_bodyImage), FIELD(_borderImage))
REFLECT(Paginator::ColorSettings, Engine::NoBase, FIELD(bodyColor), FIELD(borderColor))
REFLECT(Paginator, Engine::Component, FIELD(_elements), FIELD(_selectedColorSettings), FIELD(_unviewedColorSettings),
        FIELD(_viewedColorSettings))
REFLECT(AutoScroll, AbstractScreenView, FIELD(_scroll), FIELD(_scrollTime), FIELD(_scrollCurve), FIELD(_scrollDistance),
        FIELD(_activateAutoScrollOnEnable))

void PaginatorElement::SetColor(const Engine::Color& bodyColor, const Engine::Color& borderColor) {
    _bodyImage->SetColor(bodyColor);
    _borderImage->SetColor(borderColor);
}

void Paginator::Awake() {
    for (PaginatorElement* element : _elements)
        element->SetColor(_unviewedColorSettings.bodyColor, _unviewedColorSettings.borderColor);
}

void Paginator::SetSelected(int index) {
    const int count = static_cast<int>(_elements.size());
    if (index < 0 || index >= count) {
        Engine::Log::Error("Index out of range. {0}", *this);
        return;
    }
    // Raised before the colours are chosen, so that going back keeps later pages viewed: with five
    // dots, selecting 3 and then 1 leaves 0, 2 and 3 viewed and 4 unviewed.
    _maxSelected = std::max(_maxSelected, index);
    for (int i = 0; i < count; ++i) {
        const ColorSettings& colors = i == index         ? _selectedColorSettings
                                      : i > _maxSelected ? _unviewedColorSettings
                                                         : _viewedColorSettings;
        _elements[i]->SetColor(colors.bodyColor, colors.borderColor);
    }
}

void AutoScroll::OnParentEnable(const EnableSate& state) {
    if (_activateAutoScrollOnEnable && !_forcedScroll && !state.isReturn) {
        _needToScroll = true;
        _endPosition = _scroll->NormalizedPosition().y;
        // The glide ends where the list already stands: with a distance of 0.2, a list at 1 moves
        // from 0.8 to 1, one at 0 from 0.2 to 0.
        _startPosition = _endPosition + (_endPosition <= 0.5f ? _scrollDistance : -_scrollDistance);
    }
    _scroll->SetEnabled(true);
}

void AutoScroll::OnParentDisable() {
    _scroll->SetEnabled(false);
}

void AutoScroll::ForceScrollTo(float scrollPosition) {
    _forcedScroll = true;
    _needToScroll = true;
    _startPosition = _scroll->NormalizedPosition().y;
    _endPosition = scrollPosition;
}

void AutoScroll::TryToStartScroll() {
    if (!_needToScroll)
        return;
    _needToScroll = false;
    _forcedScroll = false;
    _scrollTimer = 0;
}

void AutoScroll::OnParentUpdate() {
    TryToStartScroll();
    // After the last step the timer equals _scrollTime, so the list is left alone until the next
    // request.
    if (_scrollTimer >= _scrollTime)
        return;
    _scrollTimer = std::min(_scrollTimer + Engine::Time::DeltaTime(), _scrollTime);
    const float share = _scrollCurve.Evaluate(_scrollTimer / _scrollTime);
    _scroll->SetNormalizedPosition(Engine::Mathf::LerpUnclamped(_startPosition, _endPosition, share),
                                   Engine::Axis::Vertical);
}

} // namespace Game::UI
