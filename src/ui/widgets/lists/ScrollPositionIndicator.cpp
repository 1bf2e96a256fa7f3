/*
 * Ties the row of dots and its two arrows to a snapping list. When the snap target changes, its
 * index is turned into a page, which moves the dots and recolours the arrows. GoBy works the other
 * way and scrolls the list by a step from the current target. Init has to run before the other
 * calls, as it stores the list and the snap that they use.
 */
#include "ui/widgets/lists/ScrollPositionIndicator.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"

namespace Game::UI {

REFLECT(ScrollPositionIndicator, PositionIndicator, FIELD(_root), FIELD(_prevButton), FIELD(_nextButton),
        FIELD(_prevButtonImage), FIELD(_nextButtonImage), FIELD(_disableButtonsColor), FIELD(_enableButtonColor))

void ScrollPositionIndicator::Init(InfiniteScrollContent& scrollContent, InfiniteScrollSnap& scrollSnap,
                                   bool enableArrows) {
    // Comes first, as the width below is summed from the dots that it creates.
    PositionIndicator::Init();
    _scrollContent = &scrollContent;
    _scrollSnap = &scrollSnap;
    _enableArrows = enableArrows;
    scrollSnap.onSnapTargetChanged.Add(this, &ScrollPositionIndicator::OnSnapTargetChanged);
    SetArrowsShown(enableArrows);
    if (!enableArrows)
        return;
    _prevButton->onClick.Add(this, &ScrollPositionIndicator::GoToPrevious);
    _nextButton->onClick.Add(this, &ScrollPositionIndicator::GoToNext);
    float width = 0;
    for (const ScrollPositionElement* element : _elements)
        width += element->GetRectTransform().Size().x;
    _root->SetSizeWithCurrentAnchors(Engine::RectTransform::Axis::Horizontal, width);
}

void ScrollPositionIndicator::SetArrowsShown(bool isShown) {
    // An arrow may be missing while arrows are off; Init needs both once they are on.
    for (Engine::Button* arrow : {_prevButton, _nextButton})
        if (arrow)
            arrow->SetObjectActive(isShown);
}

void ScrollPositionIndicator::GoBy(int step) {
    const AbstractInfiniteScrollItemView* target = _scrollSnap->SnapTarget();
    // The clamp holds the ends: with five records in all, a step of 1 from record 4 stays at 4.
    if (target && !_scrollContent->IsBusy())
        _scrollContent->ScrollTo(std::clamp(target->DataIndex + step, 0, _scrollContent->DataCountAll() - 1), false,
                                 true, true);
}

void ScrollPositionIndicator::OnSnapTargetChanged(AbstractInfiniteScrollItemView* itemView) {
    const int count = _scrollContent->DataCount();
    // An empty list leaves before the remainder below, which would divide by 0. With four records,
    // DataIndex 9 becomes page 1.
    if (!IsInited() || !itemView || count == 0)
        return;
    // An endless list has each record three times.
    const int index = itemView->DataIndex % count;
    if (_enableArrows && count > 1)
        UpdateArrowsVisual(index);
    ScrollTo(index, count);
}

void ScrollPositionIndicator::UpdateArrowsVisual(int currentIndex) {
    const bool isFirst = currentIndex == 0, isLast = currentIndex == _scrollContent->DataCount() - 1;
    // Only the colour changes here; the buttons themselves aren't switched off.
    _nextButtonImage->SetColor(isLast ? _disableButtonsColor : _enableButtonColor);
    _prevButtonImage->SetColor(isFirst ? _disableButtonsColor : _enableButtonColor);
}

void ScrollPositionIndicator::Refresh(bool immediately) {
    const bool hasPages = _scrollContent->DataCount() > 1;
    // Done before the base refresh, which then finds no active dots to place.
    if (!hasPages)
        DisableElements();
    PositionIndicator::Refresh(immediately);
    SetArrowsShown(_enableArrows && hasPages);
}

void ScrollPositionIndicator::Disable() {
    _scrollContent->Cleanup();
}

} // namespace Game::UI
