/*
 * Adapts scroll views to the platform, to motion and to the size of the interface. One shared rule
 * clamps scrolling in PC builds, and the scroll view classes apply it as they awake. The optimizer
 * gathers the canvases below the viewport, then compares a speed with a threshold in Update to
 * decide which of them leave pixel alignment. The screen adjuster takes its proportions in OnInit
 * and uses them at each OnParentEnable.
 */
#include "ui/widgets/lists/ScrollRectUtils.h"

#include "core/startup/LaunchParams.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Time.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(ScrollRectPcOverride, Engine::Component)
REFLECT(CustomScrollRect, Engine::ScrollRect)
REFLECT(ScrollOptimizerSettings, Engine::ConfigAsset, FIELD(_switchPixelPerfectThreshold),
        FIELD(_includeInactiveObjects))
REFLECT(ScrollRectOptimizer, Engine::Component, FIELD(_scroll, Engine::MayBeMissing), FIELD(_scrollOptimizerSettings),
        FIELD(_optimizeByItems))
REFLECT(ScrollRectScreenAdjuster, AbstractScreenView, FIELD(_rectTransform))

void ScrollRectUtils::CheckAndFixMovementForPc(Engine::ScrollRect& scrollRect) {
    // Decided when the program is built: elsewhere the movement type set on the scroll view stays.
    if constexpr (LaunchParams::IsPCVersion)
        scrollRect.movementType = Engine::ScrollRect::MovementType::Clamped;
}

void ScrollRectPcOverride::Awake() {
    if (auto* scrollRect = GetComponent<Engine::ScrollRect>())
        ScrollRectUtils::CheckAndFixMovementForPc(*scrollRect);
}

void CustomScrollRect::OnDrag(Engine::PointerEventData& pointer) {
    ScrollRect::OnDrag(pointer);
    // Stored before the event is raised, so that a listener can already read OnDragPointer.
    OnDragPointer = &pointer;
    onDrag.Raise(pointer);
}

void CustomScrollRect::OnEndDrag(Engine::PointerEventData& pointer) {
    ScrollRect::OnEndDrag(pointer);
    OnDragPointer = nullptr;
}

void ScrollRectOptimizer::Awake() {
    // Update compares against these two values, so they must describe the same state as the
    // canvases collected here.
    _prevScrollEnabled = _scroll->IsEnabled();
    _prevChildCount = _scroll->content->GetTransform().ChildCount();
    CollectCanvases();
    _parentCanvas = _scroll->GetCanvas();
    RootUIElement::RegisterEnablableComponent(this);
    ScrollRectUtils::CheckAndFixMovementForPc(*_scroll);
}

void ScrollRectOptimizer::OnDestroy() {
    RootUIElement::DelistEnablableComponent(this);
}

void ScrollRectOptimizer::CollectCanvases() {
    _childCanvases.clear();
    // Starting from the present position keeps the first measured distance from being a jump from
    // the origin.
    for (Engine::Canvas* canvas : _scroll->Viewport().GetSceneObject().GetComponentsInChildren<Engine::Canvas>(
             _scrollOptimizerSettings->IncludeInactiveObjects()))
        _childCanvases.push_back({canvas, canvas->WorldPosition()});
}

void ScrollRectOptimizer::Update() {
    // What moves by code has no speed of its own.
    const float speed = _scroll->velocity.Magnitude();
    // Zero velocity means rest only while the scroll view is enabled. When it is disabled, code
    // may still move the content, so the work goes on and measures each canvas instead.
    if ((_parentCanvas && !_parentCanvas->IsEnabled()) || (speed == 0 && _scroll->IsEnabled()))
        return;
    const int childCount = _scroll->content->GetTransform().ChildCount();
    if (_scroll->IsEnabled() != _prevScrollEnabled || childCount != _prevChildCount)
        CollectCanvases();
    _prevScrollEnabled = _scroll->IsEnabled();
    _prevChildCount = childCount;

    const bool isByItems = _optimizeByItems || !_scroll->IsEnabled();
    const float threshold = _scrollOptimizerSettings->SwitchPixelPerfectThreshold();
    for (Child& child : _childCanvases) {
        if (!child.canvas)
            continue;
        float own = speed;
        if (isByItems) {
            const Engine::Vector3 position = child.canvas->WorldPosition();
            // Distance since the stored position, divided by the frame time: 5 units in 0.02
            // seconds give 250 units per second. The exchange stores the new position for the next
            // measurement.
            own = (position - std::exchange(child.position, position)).Magnitude() / Engine::Time::DeltaTime();
        }
        // With the override on, the false below takes effect and the canvas glides. With it off,
        // the canvas follows the setting of those around it.
        child.canvas->overridePixelPerfect = own > threshold;
        child.canvas->pixelPerfect = false;
    }
}

void ScrollRectScreenAdjuster::OnInit(IViewRoot* topParent) {
    // The proportions are taken once, before OnParentEnable changes the size.
    const Engine::Vector2 size = _rectTransform->Size();
    _rectTransformRationFactor = size.x / size.y;
}

void ScrollRectScreenAdjuster::OnParentEnable(const EnableSate& state) {
    const UIManager* manager = UIManager::Instance();
    if (!manager || !manager->UIRoot())
        return;
    const Engine::Vector2 root = manager->UIRoot()->Size();
    const float ratio = _rectTransformRationFactor;
    // One side equals that of the root and the other reaches it or goes beyond. With a ratio of 2,
    // a root of 1600 by 1000 gives 2000 by 1000, and one of 2400 by 1000 gives 2400 by 1200.
    const Engine::Vector2 size =
        ratio > root.x / root.y ? Engine::Vector2{root.y * ratio, root.y} : Engine::Vector2{root.x, root.x / ratio};
    _rectTransform->SetSizeWithCurrentAnchors(Engine::RectTransform::Axis::Horizontal, size.x);
    _rectTransform->SetSizeWithCurrentAnchors(Engine::RectTransform::Axis::Vertical, size.y);
}

} // namespace Game::UI
