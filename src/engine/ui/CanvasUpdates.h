#pragma once

#include "engine/base/Event.h"
#include "engine/scene/Component.h"

#include <cstdint>

namespace Engine {

class RectTransform;

// What happens to changed elements at the end of a frame, before it is drawn.
enum class CanvasUpdate : std::uint8_t { Prelayout = 0, Layout = 1, PostLayout = 2, PreRender = 3, LatePreRender = 4 };

// An element that is built anew when it changed. Implemented by components.
class ICanvasElement {
public:
    virtual ~ICanvasElement() = default;
    virtual void Rebuild(CanvasUpdate stage) = 0;
    virtual void GraphicUpdateComplete() {}
};

// Collects what changed in a frame: first the layout is done, from the outside inwards, then the graphics.
class CanvasUpdates {
public:
    static void Start();
    static void RegisterForGraphicRebuild(Component& element);
    // Finds the outermost layout group to which the element belongs.
    static void MarkLayoutForRebuild(RectTransform& element);
    // Lays out what is below the element now.
    static void ForceRebuildLayoutImmediate(RectTransform& element);
    // Does the work of the frame's end at once.
    static void ForceUpdate();
};

} // namespace Engine
