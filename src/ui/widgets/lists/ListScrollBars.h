#pragma once

#include "engine/math/Vector.h"
#include "engine/routine/Routine.h"

#include <optional>
#include <vector>

namespace Engine {
class Canvas;
class Component;
class ScrollRect;
class UIImage;
} // namespace Engine

namespace Game::UI {

// The bars beside a recycling list: the room that they take from its records, and whether they are seen.
class ListScrollBars {
public:
    static constexpr float FadeTime = 0.15f; // seconds

    // For bars that are hidden from the start.
    void Init(Engine::Component& list, Engine::ScrollRect& scrollRect);

    // Measures the bars, or gives their room back. A margin is left free at both of their ends.
    void UpdateScrollbarSize(bool scrollBarActive, std::optional<float> margin = {});
    void ScrollBarSetActive(bool value, bool immediately, float fadeTime = FadeTime);
    // Keeps the bar with a list that moves by itself, on a desktop.
    void PcAdjustScrollbarAndElasticity(const Engine::Canvas* canvas);

    bool IsSized() const { return _scrollBarSet; }
    // All 0 until the bars are sized.
    float VerticalWidth() const { return _vertScrollBarSize; }
    float HorizontalHeight() const { return _horizScrollBarSize; }
    // What is taken from the place of each record.
    Engine::Vector2 Shift() const {
        return {_vertScrollBarSize / 2 * _scrollbarOrientation, _horizScrollBarSize * _scrollbarOrientation};
    }

private:
    void SetShown(Engine::UIImage& image, bool immediately, float fadeTime) const;
    Engine::Routine HideLater(float time);
    std::vector<Engine::UIImage*> Images() const;

    Engine::Component* _list = nullptr;
    Engine::ScrollRect* _scrollRect = nullptr;
    float _scrollbarOrientation = 0; // 1 at the top or the right edge, -1 at the other one
    float _vertScrollBarSize = 0, _horizScrollBarSize = 0;
    bool _scrollBarSet = false;
    bool _scrollbarIsActive = true;
    Engine::Vector2 _cachedViewPortSizeDelta;
    bool _awaitingSwitchToClamped = false;
    Engine::RoutineHandle _hiding;
};

} // namespace Game::UI
