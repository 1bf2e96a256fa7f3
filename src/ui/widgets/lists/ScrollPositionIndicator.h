/*
 * Declares an indicator built on PositionIndicator that adds two arrows to step through a list.
 * Both arrow handlers go through GoBy with a signed step, so the two directions share one path.
 * The scroll content and its snap are only forward declared, as the header needs no more than
 * references and pointers to them.
 */
#pragma once

#include "ui/widgets/lists/PositionIndicator.h"

namespace Engine {
class Button;
}

namespace Game::UI {

class AbstractInfiniteScrollItemView;
class InfiniteScrollContent;
class InfiniteScrollSnap;

// Shows which record of a list stands in the middle. Arrows lead to its neighbours.
class ScrollPositionIndicator : public PositionIndicator {
    REFLECTED(ScrollPositionIndicator)

public:
    void Init(InfiniteScrollContent& scrollContent, InfiniteScrollSnap& scrollSnap, bool enableArrows);
    void Refresh(bool immediately) override;
    void Disable();

private:
    void OnSnapTargetChanged(AbstractInfiniteScrollItemView* itemView);
    void UpdateArrowsVisual(int currentIndex);
    void SetArrowsShown(bool isShown);
    void GoToPrevious() { GoBy(-1); }
    void GoToNext() { GoBy(1); }
    void GoBy(int step);

    Engine::RectTransform* _root = nullptr; // as wide as the dots
    Engine::Button* _prevButton = nullptr;
    Engine::Button* _nextButton = nullptr;
    Engine::Graphic* _prevButtonImage = nullptr;
    Engine::Graphic* _nextButtonImage = nullptr;
    Engine::Color _disableButtonsColor = Engine::Color::White(), _enableButtonColor = Engine::Color::White();

    // Plain pointers that own nothing; both are null until something sets them.
    InfiniteScrollContent* _scrollContent = nullptr;
    InfiniteScrollSnap* _scrollSnap = nullptr;
    bool _enableArrows = false;
};

} // namespace Game::UI
