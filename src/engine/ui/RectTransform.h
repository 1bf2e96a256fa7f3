#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Engine {

// The rectangle of an interface element and how it hangs on its parent's. Anchors and pivot are shares of a rectangle,
// from its lower left corner; y points up.
class RectTransform : public Component {
    REFLECTED(RectTransform)

public:
    Vector2 anchorMin{0.5f, 0.5f};
    Vector2 anchorMax{0.5f, 0.5f};
    Vector2 pivot{0.5f, 0.5f};
    Vector2 anchoredPosition;    // of the pivot, from the anchors
    Vector2 sizeDelta{100, 100}; // how much larger than the space between the anchors
};

} // namespace Engine
