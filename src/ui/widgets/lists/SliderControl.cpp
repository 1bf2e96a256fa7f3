/*
 * Keeps arrows and marks in step with a snapping list and turns its pages. Clicks and the timer
 * both end in ScrollTo, which only asks the content to move. The new index comes back through
 * OnSnapTargetChanged, and Mark then stores it and updates the marks and arrows. UpdateToggles has
 * to run after the number of records changes, because Mark picks a mark by that number.
 */
#include "ui/widgets/lists/SliderControl.h"

#include "core/util/SceneObjectUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"
#include "ui/widgets/controls/FadeGroup.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"
#include "ui/widgets/lists/ScrollRectUtils.h"

#include <algorithm>

namespace Game::UI {

REFLECT(SliderControl, Engine::Component, FIELD(_allowAutoChange), FIELD(_delay), FIELD(_buttonNext),
        FIELD(_buttonPrevious), FIELD(_buttonNextFadeGroup), FIELD(_buttonPreviousFadeGroup), FIELD(_content),
        FIELD(_rtToggles), FIELD(_toggleTemplate), FIELD(_togglesPadding))

void SliderControl::Awake() {
    _toggleGroup = GetComponent<Engine::ToggleGroup>();
    GetComponent<InfiniteScrollSnap>()->onSnapTargetChanged.Add(this, &SliderControl::OnSnapTargetChanged);
    // A drag counts as a touch, so the wait for the automatic change begins anew.
    GetComponent<CustomScrollRect>()->onDrag.Add(this, [this](auto&) { _delayTimer = 0; });
    _buttonNext->onClick.Add(this, &SliderControl::NextSlide);
    _buttonPrevious->onClick.Add(this, &SliderControl::PreviousSlide);
}

// A single record needs neither arrows nor a mark. Without any the marks stay for the next ones.
void SliderControl::UpdateToggles(int index) {
    const int count = _content->DataCount();
    for (Engine::Button* button : {_buttonNext, _buttonPrevious})
        button->SetObjectActive(count > 1);
    if (count < 1)
        return;
    const std::size_t marks = count > 1 ? static_cast<std::size_t>(count) : 0;
    while (_toggles.size() > marks) {
        // Taken out of the group first, so that the group no longer reckons with a mark about to
        // be destroyed.
        _toggles.back()->SetGroup(nullptr);
        Engine::Destroy(&_toggles.back()->GetSceneObject());
        _toggles.pop_back();
    }
    while (_toggles.size() < marks) {
        _toggles.push_back(&Utils::SceneObjectUtils::Instantiate(*_toggleTemplate, &_rtToggles->GetTransform()));
        _toggles.back()->SetGroup(_toggleGroup);
    }
    // Centres the row on the anchor: with a padding of 20, three marks stand at -20, 0 and 20, and
    // four at -30, -10, 10 and 30.
    for (std::size_t i = 0; i < marks; ++i)
        _toggles[i]->GetComponent<Engine::RectTransform>()->SetAnchoredPosition(
            {_togglesPadding * (static_cast<float>(i) - static_cast<float>(marks - 1) * 0.5f), 0});
    if (index >= 0)
        Mark(index);
}

void SliderControl::Mark(int index) {
    // Stored even when there are no marks, since the next step is counted from it.
    _currentElementIndex = index;
    const int count = _content->DataCount();
    if (_toggles.empty() || count < 1)
        return;
    _toggles[index % count]->SetIsOn(true);
    _buttonNextFadeGroup->SetShown(index + 1 != count);
    _buttonPreviousFadeGroup->SetShown(index != 0);
}

void SliderControl::OnSnapTargetChanged(AbstractInfiniteScrollItemView* view) {
    // A missing view, one without a record and a repeated report of the same record change
    // nothing.
    if (view && view->DataIndex >= 0 && view->DataIndex != _currentElementIndex)
        Mark(view->DataIndex);
}

void SliderControl::NextSlide() {
    ScrollTo(_currentElementIndex + 1);
}

void SliderControl::PreviousSlide() {
    ScrollTo(_currentElementIndex - 1);
}

// Beyond either end it begins at the other.
void SliderControl::ScrollTo(int index) {
    const int count = _content->DataCountAll();
    // Leaves the timer alone when it refuses, so an automatic change that is due is tried again in
    // the next frame.
    if (_content->IsBusy() || count == 0)
        return;
    // Adding the count keeps the remainder from being negative: of 5 records, -1 becomes 4 and 5
    // becomes 0.
    _content->ScrollTo((index + count) % count, false, true, true);
    _delayTimer = 0;
}

void SliderControl::UpdateControl() {
    if (!_allowAutoChange || _content->DataCount() < 2)
        return;
    _delayTimer += Engine::Time::DeltaTime();
    if (_delayTimer >= _delay)
        NextSlide();
}

} // namespace Game::UI
