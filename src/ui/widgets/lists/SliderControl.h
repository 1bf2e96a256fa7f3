#pragma once

#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Button;
class RectTransform;
class Toggle;
class ToggleGroup;
} // namespace Engine

namespace Game::UI {

class AbstractInfiniteScrollItemView;
class FadeGroup;
class InfiniteScrollContent;

// Pages through a list that keeps one record in the middle: with arrows, a mark for each record and, where it is
// wished, by itself. It stands on the list's scroll view.
class SliderControl : public Engine::Component {
    REFLECTED(SliderControl)

public:
    // Once the list has other records: marks the one in the middle, or none below 0.
    void UpdateToggles(int index);
    // In each frame in which the list is shown.
    void UpdateControl();

    void NextSlide();
    void PreviousSlide();

    void Awake() override;

private:
    void OnSnapTargetChanged(AbstractInfiniteScrollItemView* view);
    void Mark(int index);
    void ScrollTo(int index);

    bool _allowAutoChange = false;
    float _delay = 5; // seconds without a touch before it goes on by itself
    Engine::Button* _buttonNext = nullptr;
    Engine::Button* _buttonPrevious = nullptr;
    FadeGroup* _buttonNextFadeGroup = nullptr;
    FadeGroup* _buttonPreviousFadeGroup = nullptr;
    InfiniteScrollContent* _content = nullptr;
    Engine::RectTransform* _rtToggles = nullptr;
    Engine::Toggle* _toggleTemplate = nullptr;
    float _togglesPadding = 0; // from the middle of one mark to the next

    Engine::ToggleGroup* _toggleGroup = nullptr;
    std::vector<Engine::Toggle*> _toggles;
    int _currentElementIndex = 0;
    float _delayTimer = 0;
};

} // namespace Game::UI
