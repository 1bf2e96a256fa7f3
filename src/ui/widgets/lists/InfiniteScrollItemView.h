#pragma once

#include "core/text/RightToLeftLayout.h"
#include "engine/base/Event.h"
#include "engine/math/Color.h"
#include "engine/ui/UIBehaviour.h"
#include "ui/widgets/lists/ScrollRecord.h"

#include <optional>

namespace Engine {
class CanvasGroup;
class Graphic;
class GraphicRaycaster;
} // namespace Engine

namespace Game::UI {

class ScalableButton;

// Shows one record, as a rule for a list, which has a few views for all of its records. A view is hidden by its canvas;
// its object stays active. Anchored at its parent's upper left corner, with the pivot in its middle.
class AbstractInfiniteScrollItemView : public Engine::UIBehaviour {
    REFLECTED(AbstractInfiniteScrollItemView)

public:
    virtual bool IsBusy() const { return false; }
    // Happens by itself when the view wakes.
    void Init();

    const ScrollRecord& Data() const { return _data; }
    void SetData(ScrollRecord record);
    // The record may be gone soon. Hidden views have none, as a rule.
    void ForgetData() { _data = {}; }
    // The size that the record needs. Lists ask their template.
    virtual Engine::Vector2 GetSize(const ScrollRecord& record) const { return GetRectTransform().SizeDelta(); }

    bool CanvasEnabled() const;
    void SetCanvasEnabled(bool isShown);
    // Also as far as the canvases above allow.
    bool IsVisible() const;
    Engine::GraphicRaycaster* Raycaster();
    // Both the canvas and its touches.
    void SetShown(bool isShown);

    // Seconds of game time.
    void FadeIn(float time) { FadeTo(1, time); }
    void FadeOut(float time) { FadeTo(0, time); }
    // On top of the list's own fade.
    void SetAlpha(float alpha);
    // From grey, 0, to the graphics' own colours, 1. The list has one value, the view another.
    void SetScrollDrivenSaturate(float value);
    void SetItemDrivenSaturate(float value);
    float ScrollDrivenSaturate() const { return _scrollDrivenSaturate; }

    Engine::RectTransform* Body() const { return _body; }
    Engine::CanvasGroup* CanvasGroup() const { return _canvasGroup; }

    // It flies in.
    virtual void OnAppear() {}
    // In each frame, shown or not.
    virtual void UpdateView() {}
    virtual void DisableInteractiveElements() {}
    virtual void SetVisualElementsActive(bool enable) { _showVisualElements = enable; }
    virtual void Cleanup() {}
    virtual void OnGrayScaleColorChanged(const Engine::Color& color) {}

    void Awake() final { Init(); }

    int DataIndex = 0;        // of the record in its list
    bool ForceUpdate = false; // the next pass of the list sets the record again, even the same one
    Engine::Event<> onClick;  // raised by the views themselves
    Engine::Event<> OnCanvasEnable, OnCanvasDisable, OnDataSetEvent;

protected:
    AbstractInfiniteScrollItemView() = default;

    virtual void OnInit() {}
    virtual void OnCanvasEnabled() {}
    virtual void OnCanvasDisabled() {}
    virtual void OnDataSetWrapper(const ScrollRecord& record) = 0;

    bool _showVisualElements = true;

private:
    void FadeTo(float alpha, float time);
    void ApplyAlpha();
    void ApplySaturate();

    std::vector<Engine::RectTransform*> _flipableElements; // change sides for Arabic
    Engine::RectTransform* _body = nullptr;                // moved and scaled by the list, within the view
    Engine::CanvasGroup* _canvasGroup = nullptr;
    Engine::Canvas* _canvas = nullptr;
    std::vector<Engine::Graphic*> _graphicsWithIgnoreSaturate; // only the list makes these grey

    bool _initialized = false;
    ScrollRecord _data;
    Engine::GraphicRaycaster* _raycaster = nullptr;
    ScalableButton* _scalableButton = nullptr;
    std::vector<Engine::Ref<Engine::Graphic>> _graphics; // all others
    std::vector<Engine::Canvas*> _parentCanvases;
    std::optional<Utils::FlipElements> _flipElements;
    float _scrollDrivenSaturate = 1, _itemDrivenSaturate = 1;
    float _scrollDrivenAlpha = 1, _itemDrivenAlpha = 1;
    float _alphaChangeTime = 0;
};

// The view for records of one class.
template <class T>
class InfiniteScrollItemView : public AbstractInfiniteScrollItemView {
public:
    // Null while it has none.
    T* Data() const { return AbstractInfiniteScrollItemView::Data().template As<T>(); }

protected:
    virtual void OnDataSet(T* data) = 0;

private:
    void OnDataSetWrapper(const ScrollRecord& record) override { OnDataSet(record.template As<T>()); }
};

} // namespace Game::UI
