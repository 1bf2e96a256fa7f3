#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/ui/ScrollRect.h"
#include "ui/framework/ScreenView.h"
#include "ui/widgets/layout/RootUIElement.h"

namespace Game::UI {

class ScrollRectUtils {
public:
    // With a mouse nothing is pulled beyond its end.
    static void CheckAndFixMovementForPc(Engine::ScrollRect& scrollRect);
};

// Brings that rule to a plain scroll view on its object.
class ScrollRectPcOverride : public Engine::Component {
    REFLECTED(ScrollRectPcOverride)

public:
    void Awake() override;
};

// A scroll view that tells of its drag.
class CustomScrollRect : public Engine::ScrollRect, public IEnablable {
    REFLECTED(CustomScrollRect)

public:
    void Awake() override { ScrollRectUtils::CheckAndFixMovementForPc(*this); }
    void OnDrag(Engine::PointerEventData& pointer) override;
    void OnEndDrag(Engine::PointerEventData& pointer) override;

    Engine::PointerEventData* OnDragPointer = nullptr; // while it is dragged
    Engine::Event<Engine::PointerEventData&> onDrag;
};

// When the canvases in a scroll view stop keeping to whole pixels.
class ScrollOptimizerSettings : public Engine::ConfigAsset {
    REFLECTED(ScrollOptimizerSettings)

public:
    float SwitchPixelPerfectThreshold() const { return _switchPixelPerfectThreshold; }
    bool IncludeInactiveObjects() const { return _includeInactiveObjects; }

private:
    float _switchPixelPerfectThreshold = 0; // units per second
    bool _includeInactiveObjects = false;
};

// Lets the canvases in a scroll view glide smoothly while they are fast. While they rest they keep to whole pixels if
// those around them do.
class ScrollRectOptimizer : public Engine::Component, public IEnablable {
    REFLECTED(ScrollRectOptimizer)

public:
    // By the speed of each canvas, not by that of the content.
    bool OptimizeByItems() const { return _optimizeByItems; }

    void Awake() override;
    void OnDestroy() override;
    void Update() override;

private:
    struct Child {
        Engine::Ref<Engine::Canvas> canvas;
        Engine::Vector3 position; // in the frame before
    };

    void CollectCanvases();

    Engine::ScrollRect* _scroll = nullptr;
    ScrollOptimizerSettings* _scrollOptimizerSettings = nullptr;
    bool _optimizeByItems = false;

    std::vector<Child> _childCanvases;
    Engine::Canvas* _parentCanvas = nullptr;
    bool _prevScrollEnabled = false;
    int _prevChildCount = 0;
};

// Makes an element just so large that it covers the whole interface in its own proportions.
class ScrollRectScreenAdjuster : public AbstractScreenView {
    REFLECTED(ScrollRectScreenAdjuster)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;

private:
    Engine::RectTransform* _rectTransform = nullptr;
    float _rectTransformRationFactor = 1; // its width for each unit of height
};

} // namespace Game::UI
