/*
 * Works out a rectangle's size and place from its parent's and keeps the object's transform in
 * step with it. Setters change the stored anchors, pivot or size and go through Changed, which
 * puts the transform in place, tells the behaviours about a new size and goes on to the children.
 * The other way round, Pull compares the transform with where it was last put and adds the
 * difference to the anchored position. Since Place overwrites the transform's x and y, setters
 * that keep the anchored position have to pull before they change anything.
 */
#include "engine/ui/RectTransform.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIBehaviour.h"

namespace Engine {

// _placedAt and _isPlaced are not listed here; Place sets them, for the first time in Awake.
REFLECT(RectTransform, Component, FIELD(anchorMin), FIELD(anchorMax), FIELD(pivot), FIELD(anchoredPosition),
        FIELD(sizeDelta))

namespace {

Vector2 Scale(Vector2 a, Vector2 b) {
    return {a.x * b.x, a.y * b.y};
}

} // namespace

RectTransform* RectTransform::Parent() const {
    const Transform* parent = GetTransform().GetParent();
    return parent ? parent->GetComponent<RectTransform>() : nullptr;
}

// Goes up the parents until the anchors of one meet in a point, where sizeDelta is the whole size.
// In a parent 800 wide, anchors at 0 and 1 with a sizeDelta of -20 give 780.
Vector2 RectTransform::Size() const {
    if (anchorMin == anchorMax)
        return sizeDelta;
    const RectTransform* parent = Parent();
    return sizeDelta + (parent ? Scale(parent->Size(), anchorMax - anchorMin) : Vector2());
}

// Where the pivot is with an anchored position of zero, seen from the parent's pivot.
Vector2 RectTransform::Reference() const {
    const RectTransform* parent = Parent();
    // With a parent 800 wide and pivoted at 0.5, anchors at 0 and 1 and an own pivot of 0.25, this
    // is 800 * (0.25 - 0.5) = -200.
    return parent ? Scale(parent->Size(), anchorMin + Scale(anchorMax - anchorMin, pivot) - parent->pivot) : Vector2();
}

void RectTransform::Pull() const {
    const Vector3& now = GetTransform().LocalPosition();
    // Before the first Place there is no position to compare with, and the transform's own would
    // be mistaken for a shift.
    if (!_isPlaced || (now.x == _placedAt.x && now.y == _placedAt.y))
        return;
    anchoredPosition += Vector2{now.x, now.y} - _placedAt;
    _placedAt = {now.x, now.y};
}

void RectTransform::Place() {
    _placedAt = Reference() + anchoredPosition;
    _isPlaced = true;
    Transform& transform = GetTransform();
    // Depth is no part of the rectangle, so whatever z the transform has is kept.
    const float z = transform.LocalPosition().z;
    if (transform.LocalPosition() != Vector3{_placedAt.x, _placedAt.y, z})
        transform.SetLocalPosition({_placedAt.x, _placedAt.y, z});
}

void RectTransform::Awake() {
    Place();
}

void RectTransform::OnTransformParentChanged() {
    // Must come before Changed, whose Place would overwrite a local position that was altered
    // along with the parent.
    Pull();
    Changed(anchorMin != anchorMax);
}

// Goes down the tree even when nothing was resized, because a child's place depends on this
// rectangle. Only children with separate anchors take over the resize, as the size of the others
// does not depend on the parent.
void RectTransform::Changed(bool isResized) {
    Place();
    if (isResized)
        for (UIBehaviour* behaviour : GetSceneObject().GetComponents<UIBehaviour>())
            behaviour->OnRectTransformDimensionsChange();
    // The list is walked by index and its size read at each step: behaviours called on the way
    // down may add or remove children, which would invalidate an iterator.
    const std::vector<Transform*>& children = GetTransform().Children();
    for (std::size_t i = 0; i < children.size(); ++i)
        if (auto* child = children[i]->GetComponent<RectTransform>()) {
            // A child that has not been awake yet places itself in its own Awake.
            if (child->_isPlaced)
                child->Changed(isResized && child->anchorMin != child->anchorMax);
        }
}

void RectTransform::SetAnchors(Vector2 min, Vector2 max) {
    if (min == anchorMin && max == anchorMax)
        return;
    Pull();
    // sizeDelta stays as it is, so spreading the anchors changes the size; only then are the
    // behaviours told.
    const Vector2 before = Size();
    anchorMin = min;
    anchorMax = max;
    Changed(Size() != before);
}

void RectTransform::SetPivot(Vector2 value) {
    if (value == pivot)
        return;
    Pull();
    pivot = value;
    // The size is the same, but the rectangle seen from the pivot has shifted, so this counts as a
    // resize.
    Changed(true);
}

Vector2 RectTransform::AnchoredPosition() const {
    Pull();
    return anchoredPosition;
}

// Needs no Pull, because the value replaces whatever a moved transform would have added.
void RectTransform::SetAnchoredPosition(Vector2 value) {
    anchoredPosition = value;
    Place();
}

void RectTransform::SetSizeDelta(Vector2 value) {
    if (value == sizeDelta)
        return;
    Pull();
    sizeDelta = value;
    Changed(true);
}

Vector2 RectTransform::OffsetMin() const {
    return AnchoredPosition() - Scale(sizeDelta, pivot);
}

Vector2 RectTransform::OffsetMax() const {
    return AnchoredPosition() + Scale(sizeDelta, Vector2{1, 1} - pivot);
}

// The size goes first, since the position is computed from the new sizeDelta. From 20 to 120 with
// a pivot of 0.5 gives a size of 100 and a position of 70.
void RectTransform::SetOffsets(Vector2 min, Vector2 max) {
    SetSizeDelta(max - min);
    SetAnchoredPosition(min + Scale(sizeDelta, pivot));
}

Rect RectTransform::GetRect() const {
    const Vector2 size = Size(), corner = -Scale(size, pivot);
    return {corner.x, corner.y, size.x, size.y};
}

// Takes off what the anchors already span: 600 wanted between anchors that span 800 makes a
// sizeDelta of -200.
void RectTransform::SetSizeWithCurrentAnchors(Axis axis, float size) {
    const RectTransform* parent = Parent();
    const Vector2 space = parent ? Scale(parent->Size(), anchorMax - anchorMin) : Vector2();
    SetSizeDelta(axis == Axis::Horizontal ? Vector2{size - space.x, sizeDelta.y}
                                          : Vector2{sizeDelta.x, size - space.y});
}

// Changes one axis and leaves the other alone. The anchors have to meet at the edge first, as only
// then is sizeDelta the size itself.
void RectTransform::SetInsetAndSizeFromParentEdge(Edge edge, float inset, float size) {
    const bool isVertical = edge == Edge::Top || edge == Edge::Bottom;
    const bool isEnd = edge == Edge::Top || edge == Edge::Right;
    const float anchor = isEnd ? 1 : 0;
    const auto set = [&](Vector2 value, float part) {
        (isVertical ? value.y : value.x) = part;
        return value;
    };
    SetAnchors(set(anchorMin, anchor), set(anchorMax, anchor));
    SetSizeDelta(set(sizeDelta, size));
    const float ownPivot = isVertical ? pivot.y : pivot.x;
    // Goes from the edge to the pivot, negative from the top or right. An inset of 10 and a size
    // of 30 with a pivot of 0.5 give 25 from the left and -25 from the top.
    SetAnchoredPosition(set(AnchoredPosition(), isEnd ? -inset - size * (1 - ownPivot) : inset + size * ownPivot));
}

std::array<Vector3, 4> RectTransform::WorldCorners() const {
    const Vector2 min = GetRect().Min(), max = GetRect().Max();
    const Transform& transform = GetTransform();
    return {transform.TransformPoint({min.x, min.y, 0}), transform.TransformPoint({min.x, max.y, 0}),
            transform.TransformPoint({max.x, max.y, 0}), transform.TransformPoint({max.x, min.y, 0})};
}

} // namespace Engine
