/*
 * Shows and hides the bars of a scroll view and makes room for them in the viewport. Init has to
 * come first, since it stores the scroll view and the viewport's own size. UpdateScrollbarSize
 * takes or gives back the space, separately from ScrollBarSetActive, which fades the bar images
 * and leaves it to a routine to disable them after a fade-out. While the scroll view is disabled,
 * the horizontal bar can be set from the content's position instead.
 */
#include "ui/widgets/lists/ListScrollBars.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"

#include <cmath>

namespace Game::UI {

void ListScrollBars::Init(Engine::Component& list, Engine::ScrollRect& scrollRect) {
    _list = &list;
    _scrollRect = &scrollRect;
    _cachedViewPortSizeDelta = scrollRect.Viewport().SizeDelta();
    UpdateScrollbarSize(false);
    ScrollBarSetActive(false, true);
}

// Takes the space once per activation, as a second active call would narrow the viewport again.
// Without a bar nothing happens.
void ListScrollBars::UpdateScrollbarSize(bool scrollBarActive, std::optional<float> margin) {
    if (!_scrollRect)
        return;
    const Engine::Scrollbar *horizontal = _scrollRect->horizontalScrollbar, *vertical = _scrollRect->verticalScrollbar;
    if ((!horizontal && !vertical) || (scrollBarActive && _scrollBarSet))
        return;
    Engine::RectTransform& viewport = _scrollRect->Viewport();
    _scrollBarSet = scrollBarActive;
    if (!scrollBarActive) {
        _horizScrollBarSize = _vertScrollBarSize = _scrollbarOrientation = 0;
        viewport.SetSizeDelta(_cachedViewPortSizeDelta);
        return;
    }
    // Taken before the viewport is narrowed, so that deactivation can restore the full width.
    _cachedViewPortSizeDelta = viewport.SizeDelta();
    if (horizontal) {
        Engine::RectTransform& bar = horizontal->GetRectTransform();
        _horizScrollBarSize = bar.Size().y;
        if (margin) {
            bar.SetSizeDelta({-2 * *margin, bar.SizeDelta().y});
            bar.SetAnchoredPosition({-*margin, bar.AnchoredPosition().y});
        }
        _scrollbarOrientation = bar.AnchorMin().y == 1 && bar.AnchorMax().y == 1 ? 1.0f : -1.0f;
    }
    if (vertical) {
        Engine::RectTransform& bar = vertical->GetRectTransform();
        _vertScrollBarSize = bar.Size().x;
        if (margin) {
            bar.SetSizeDelta({bar.SizeDelta().x, -2 * *margin});
            bar.SetAnchoredPosition({bar.AnchoredPosition().x, -*margin});
        }
        // 1 for a bar anchored to the right edge, otherwise -1. With both bars, this replaces the
        // value from the horizontal one.
        _scrollbarOrientation = bar.AnchorMin().x == 1 && bar.AnchorMax().x == 1 ? 1.0f : -1.0f;
        viewport.SetSizeDelta({viewport.SizeDelta().x - _vertScrollBarSize, viewport.SizeDelta().y});
    }
}

std::vector<Engine::UIImage*> ListScrollBars::Images() const {
    std::vector<Engine::UIImage*> images;
    for (const Engine::Scrollbar* bar : {_scrollRect->horizontalScrollbar, _scrollRect->verticalScrollbar})
        if (bar)
            bar->GetSceneObject().CollectBelow(images, false);
    return images;
}

void ListScrollBars::ScrollBarSetActive(bool value, bool immediately, float fadeTime) {
    if (value == _scrollbarIsActive || !_scrollRect)
        return;
    _scrollbarIsActive = value;
    // A switch-off still waiting from an earlier fade would disable images that are shown again.
    _hiding.Stop();
    for (Engine::UIImage* image : Images())
        SetShown(*image, immediately, fadeTime);
    if (!value && !immediately)
        _hiding = _list->StartRoutine(HideLater(fadeTime));
}

// To fade in, an image is enabled and set to alpha 0 first. To fade out, it stays enabled, and
// HideLater disables it after the same time.
void ListScrollBars::SetShown(Engine::UIImage& image, bool immediately, float fadeTime) const {
    const float alpha = _scrollbarIsActive ? 1 : 0;
    if (_scrollbarIsActive || immediately)
        image.SetEnabled(_scrollbarIsActive);
    if (_scrollbarIsActive && !immediately)
        image.CrossFadeAlpha(0, 0, false);
    image.CrossFadeAlpha(alpha, immediately ? 0 : fadeTime, false);
}

Engine::Routine ListScrollBars::HideLater(float time) {
    co_await Engine::Seconds(time);
    for (Engine::UIImage* image : Images())
        image->SetEnabled(false);
}

void ListScrollBars::PcAdjustScrollbarAndElasticity(const Engine::Canvas* canvas) {
    using Movement = Engine::ScrollRect::MovementType;
    Engine::Scrollbar* bar = _scrollRect->horizontalScrollbar;
    if (!_scrollRect->IsEnabled() && bar && canvas) {
        const Engine::RectTransform& content = *_scrollRect->content;
        // The pixel width is turned into canvas units: 1920 pixels at a scale of 1.5 are 1280, so
        // content of 2000 hides 720, and a position of -360 sets the bar to 0.5.
        const float hidden = content.Size().x - canvas->PixelRect().width / canvas->ScaleFactor();
        if (hidden != 0)
            bar->SetValue(std::abs(content.AnchoredPosition().x) / hidden);
        _scrollRect->movementType = Movement::Elastic;
        // Clamped comes back in a later call, once this branch no longer applies and the
        // horizontal speed is 0.
        _awaitingSwitchToClamped = true;
    } else if (_awaitingSwitchToClamped && _scrollRect->velocity.x == 0) {
        _scrollRect->movementType = Movement::Clamped;
        _awaitingSwitchToClamped = false;
    }
}

} // namespace Game::UI
