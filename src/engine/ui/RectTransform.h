#pragma once

#include "engine/math/Rect.h"
#include "engine/scene/Component.h"

#include <array>

namespace Engine {

// The rectangle of an interface element and how it hangs on its parent's. Anchors and pivot are shares of a rectangle,
// from its lower left corner; y points up. The object's transform stands at the pivot and follows the rectangle; moving
// the transform moves the rectangle.
class RectTransform : public Component {
    REFLECTED(RectTransform)

public:
    enum class Axis : std::uint8_t { Horizontal, Vertical };
    enum class Edge : std::uint8_t { Left, Right, Top, Bottom };

    Vector2 AnchorMin() const { return anchorMin; }
    Vector2 AnchorMax() const { return anchorMax; }
    void SetAnchorMax(Vector2 value) { SetAnchors(anchorMin, value); }
    void SetAnchors(Vector2 min, Vector2 max);
    Vector2 Pivot() const { return pivot; }
    void SetPivot(Vector2 value);
    // Of the pivot, from its place between the anchors.
    Vector2 AnchoredPosition() const;
    void SetAnchoredPosition(Vector2 value);
    // How much larger than the space between the anchors.
    Vector2 SizeDelta() const { return sizeDelta; }
    void SetSizeDelta(Vector2 value);
    // The lower left and the upper right corner, from their anchors.
    Vector2 OffsetMin() const;
    Vector2 OffsetMax() const;
    void SetOffsets(Vector2 min, Vector2 max);

    Vector2 Size() const;
    // Seen from the pivot.
    Rect GetRect() const;
    void SetSizeWithCurrentAnchors(Axis axis, float size);
    // Anchored to that edge of the parent, at this distance from it.
    void SetInsetAndSizeFromParentEdge(Edge edge, float inset, float size);
    // In the world: lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> WorldCorners() const;

    // Null for the outermost rectangle.
    RectTransform* Parent() const;

    void Awake() override;
    void OnTransformParentChanged() override;

private:
    friend class Canvas;

    Vector2 Reference() const;
    // Takes over what moved the transform meanwhile.
    void Pull() const;
    void Place();
    // After a change of the size or the pivot.
    void Changed(bool isResized);

    Vector2 anchorMin{0.5f, 0.5f};
    Vector2 anchorMax{0.5f, 0.5f};
    Vector2 pivot{0.5f, 0.5f};
    mutable Vector2 anchoredPosition;
    Vector2 sizeDelta{100, 100};

    mutable Vector2 _placedAt; // where the transform was put
    bool _isPlaced = false;
};

} // namespace Engine
