/*
 * Moves a content rectangle behind a view by dragging, wheel, scrollbars and steps, and keeps it
 * from leaving its ends. The input handlers set the content's position directly, and LateUpdate
 * does the rest once a frame: springing back, rolling on, measuring the speed of a drag and
 * reporting the new share. CalculateOffset is the common rule for the ends, giving the correction
 * that a planned move would need. Bounds are measured in the view's local space, while moves are
 * applied to the content's anchored position. Most helpers use content without a check, so the
 * public entry points test it first.
 */
#include "engine/ui/ScrollRect.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"

#include <cmath>

namespace Engine {

REFLECT(ScrollRect, UIBehaviour, FIELD(content), FIELD(viewport, MayBeMissing), FIELD(horizontal), FIELD(vertical),
        FIELD(movementType), FIELD(elasticity), FIELD(inertia), FIELD(decelerationRate), FIELD(scrollSensitivity),
        FIELD(horizontalScrollbar, MayBeMissing), FIELD(verticalScrollbar, MayBeMissing))

namespace {

// The further it is pulled beyond its end, the less it follows.
float RubberDelta(float stretch, float viewSize) {
    // Pulled 100 beyond its end in a view of 400, the content gives way by about 48. The result
    // approaches the view's size but never reaches it.
    return (1 - 1 / (std::abs(stretch) * 0.55f / viewSize + 1)) * viewSize * (stretch < 0 ? -1.0f : 1.0f);
}

float& Part(Vector2& vector, int axis) {
    return axis == 0 ? vector.x : vector.y;
}
float Part(const Vector2& vector, int axis) {
    return axis == 0 ? vector.x : vector.y;
}

} // namespace

// Goes through world coordinates, so any scale or rotation between the part and the view is
// included. The bounds start inside out, so that the first corner sets both ends.
ScrollRect::Bounds ScrollRect::BoundsOf(const RectTransform& part) const {
    const Transform& view = Viewport().GetTransform();
    Bounds bounds{{INFINITY, INFINITY}, {-INFINITY, -INFINITY}};
    for (const Vector3& corner : part.WorldCorners()) {
        const Vector3 local = view.InverseTransformPoint(corner);
        bounds.min = {std::min(bounds.min.x, local.x), std::min(bounds.min.y, local.y)};
        bounds.max = {std::max(bounds.max.x, local.x), std::max(bounds.max.y, local.y)};
    }
    return bounds;
}

ScrollRect::Bounds ScrollRect::ContentBounds() const {
    Bounds bounds = BoundsOf(*content);
    // Content smaller than the view counts as filling it, from its pivot.
    const Rect rect = Viewport().GetRect();
    for (int axis = 0; axis < 2; ++axis) {
        const float excess = Part(rect.Size(), axis) - (Part(bounds.max, axis) - Part(bounds.min, axis));
        if (excess <= 0)
            continue;
        const float pivot = Part(content->Pivot(), axis);
        // Content 300 high in a view of 500 lacks 200. With its pivot at the top all of it is
        // added below, so the content rests at the upper edge instead of being pulled down.
        Part(bounds.min, axis) -= excess * pivot;
        Part(bounds.max, axis) += excess * (1 - pivot);
    }
    return bounds;
}

// Returns what must be added to the delta so that no gap opens between the content and the view's
// edges; zero means that the move is fine. Axes that do not scroll stay at zero.
Vector2 ScrollRect::CalculateOffset(Vector2 delta) const {
    Vector2 offset;
    if (movementType == MovementType::Unrestricted)
        return offset;
    const Bounds bounds = ContentBounds();
    const Rect view = Viewport().GetRect();
    for (int axis = 0; axis < 2; ++axis) {
        if (!(axis == 0 ? horizontal : vertical))
            continue;
        const float min = Part(bounds.min, axis) + Part(delta, axis), max = Part(bounds.max, axis) + Part(delta, axis);
        const float toEnd = Part(view.Max(), axis) - max, toStart = Part(view.Min(), axis) - min;
        // If the view begins at 0 and the content would begin at 30, the correction is -30.
        // ContentBounds are at least as large as the view, so apart from rounding a gap can open
        // on one side only. The small threshold keeps rounding errors from counting as a gap.
        if (toStart < -0.001f)
            Part(offset, axis) = toStart;
        else if (toEnd > 0.001f)
            Part(offset, axis) = toEnd;
    }
    return offset;
}

// Takes the pointer's position as x and y in the world, on the depth of the view.
Vector2 ScrollRect::LocalPoint(Vector2 position) const {
    const Transform& view = Viewport().GetTransform();
    const Vector3 local = view.InverseTransformPoint({position.x, position.y, view.Position().z});
    return {local.x, local.y};
}

void ScrollRect::OnEnable() {
    if (horizontalScrollbar)
        horizontalScrollbar->onValueChanged.Add(this, &ScrollRect::OnHorizontalBar);
    if (verticalScrollbar)
        verticalScrollbar->onValueChanged.Add(this, &ScrollRect::OnVerticalBar);
}

void ScrollRect::OnDisable() {
    if (horizontalScrollbar)
        horizontalScrollbar->onValueChanged.Remove(this, &ScrollRect::OnHorizontalBar);
    if (verticalScrollbar)
        verticalScrollbar->onValueChanged.Remove(this, &ScrollRect::OnVerticalBar);
    // Without this, a drag or roll cut off by disabling would carry on after enabling again.
    _isDragging = _isRolling = false;
    velocity = {};
}

void ScrollRect::OnInitializePotentialDrag(PointerEventData& pointer) {
    if (pointer.button != PointerEventData::Button::Left)
        return;
    if (_isRolling) // he wants to stop it, and none of what passes by
        pointer.eligibleForClick = false;
    // A press stops the rolling content even if no drag follows.
    velocity = {};
}

void ScrollRect::OnBeginDrag(PointerEventData& pointer) {
    if (pointer.button != PointerEventData::Button::Left || !content)
        return;
    _pointerStart = LocalPoint(pointer.position);
    _contentStart = content->AnchoredPosition();
    _isDragging = true;
}

void ScrollRect::OnDrag(PointerEventData& pointer) {
    if (!_isDragging || pointer.button != PointerEventData::Button::Left)
        return;
    // Measured from where the drag began and not from the last event, so that rounding and the
    // rubber effect do not pile up.
    Vector2 position = _contentStart + LocalPoint(pointer.position) - _pointerStart;
    // CalculateOffset expects a move from the present place, not a position.
    const Vector2 offset = CalculateOffset(position - content->AnchoredPosition());
    position += offset;
    if (movementType == MovementType::Elastic) {
        const Vector2 view = Viewport().Size();
        for (int axis = 0; axis < 2; ++axis)
            if (Part(offset, axis) != 0)
                Part(position, axis) -= RubberDelta(Part(offset, axis), Part(view, axis));
    }
    SetContentAnchoredPosition(position);
}

void ScrollRect::OnEndDrag(PointerEventData& pointer) {
    if (pointer.button == PointerEventData::Button::Left)
        _isDragging = false;
}

void ScrollRect::OnScroll(PointerEventData& pointer) {
    if (!content)
        return;
    // The wheel moves a list that has only one way along it; down and to the right lead on.
    const auto [right, up] = pointer.scrollDelta;
    Vector2 delta{-right, -up};
    if (vertical && !horizontal)
        delta = {0, std::abs(right) > std::abs(up) ? right : -up};
    else if (horizontal && !vertical)
        delta = {std::abs(up) > std::abs(right) ? up : -right, 0};
    delta *= scrollSensitivity;
    // ShiftContent also moves the marks of a running drag, so that the next OnDrag does not undo
    // the wheel.
    ShiftContent(delta + CalculateOffset(delta)); // to its end at most
}

// Counts in views and names the direction to look in, so the content moves the opposite way: {0,
// -1} in a view 400 high lifts it by 400, or less if the end comes sooner. False means that
// nothing was moved and the caller may try elsewhere.
bool ScrollRect::MoveOn(Vector2 views) {
    if (!HasMore(views))
        return false;
    const Vector2 view = Viewport().Size(), delta{-views.x * view.x, -views.y * view.y};
    StopMovement();
    SetContentAnchoredPosition(content->AnchoredPosition() + delta + CalculateOffset(delta));
    onMovedOn.Raise();
    return true;
}

void ScrollRect::Reveal(const SceneObject& element) {
    // Goes all the way up, so that nested lists are handled from the inside out; an outer one
    // measures the element after the inner one has moved it.
    for (const Transform* place = &element.GetTransform(); place; place = place->GetParent())
        // Such a list has its selected card in the middle anyway.
        if (auto* list = place->GetComponent<ScrollRect>(); list && !place->GetComponent<IStepHandler>())
            list->MoveIntoView(element);
}

void ScrollRect::MoveIntoView(const SceneObject& element) {
    const auto* part = element.GetComponent<RectTransform>();
    if (!part || !content || !IsActiveAndEnabled() || !part->GetTransform().IsChildOf(content->GetTransform()))
        return;
    const Transform* entry = &part->GetTransform();
    // Finds the direct child of the content that holds the element. The IsChildOf test above
    // guarantees that the climb meets the content before it runs out of parents.
    while (entry->GetParent() != &content->GetTransform() && entry != &content->GetTransform())
        entry = entry->GetParent();
    const Rect view = Viewport().GetRect();
    const Bounds own = BoundsOf(*part), whole = BoundsOf(*entry->GetComponent<RectTransform>());
    constexpr float margin = 24; // for the frame around it
    Vector2 delta;
    for (int axis = 0; axis < 2; ++axis) {
        const auto lengthOf = [&](const Bounds& bounds) {
            return Part(bounds.max, axis) - Part(bounds.min, axis);
        };
        const float room = Part(view.Size(), axis);
        // Shows the whole entry if it fits into the view, otherwise just the element. If even that
        // is too long, this axis is left alone.
        const Bounds& seen = lengthOf(whole) <= room ? whole : own;
        if (!(axis == 0 ? horizontal : vertical) || lengthOf(seen) > room)
            continue;
        // Of narrow rows the next one comes along: the player's own may lie above those at the edge.
        const float next = axis == 1 && lengthOf(seen) < room / 6 ? lengthOf(seen) : 0;
        // In a view from 0 to 600, a row from -50 to 30 is 80 high, less than a sixth, so before
        // is 50 + 80 = 130 and the content moves by 154. The row then begins at 104, with room for
        // its neighbour and the margin below. A visible row too close to the edge is moved as
        // well.
        const float before = Part(view.Min(), axis) - Part(seen.min, axis) + next;
        const float beyond = Part(seen.max, axis) - Part(view.Max(), axis) + next;
        if (before > 1)
            Part(delta, axis) = before + margin;
        else if (beyond > 1)
            Part(delta, axis) = -beyond - margin;
    }
    if (delta == Vector2())
        return;
    delta = delta + CalculateOffset(delta);
    // The limit at the ends can eat up the move; then neither the running movement nor the
    // listeners are disturbed.
    if (delta.SqrMagnitude() < 1)
        return; // it is at its end
    StopMovement();
    SetContentAnchoredPosition(content->AnchoredPosition() + delta);
    onMovedOn.Raise();
}

// Positive means right or up. A remainder of up to one unit does not count, so that rounding at
// the end does not pass for more content.
bool ScrollRect::HasMore(Vector2 direction) const {
    if (!content || !IsActiveAndEnabled())
        return false;
    const Bounds bounds = ContentBounds();
    const Rect view = Viewport().GetRect();
    const auto hasMore = [&](int axis) {
        const float way = Part(direction, axis);
        return (way > 0 && Part(bounds.max, axis) > Part(view.Max(), axis) + 1) ||
               (way < 0 && Part(bounds.min, axis) < Part(view.Min(), axis) - 1);
    };
    return (horizontal && hasMore(0)) || (vertical && hasMore(1));
}

// Prefers the nearest list around the element that can still move that way. Failing that, it takes
// the one with the largest view whose middle is not covered by something else.
ScrollRect* ScrollRect::FindInReach(Vector2 direction, const SceneObject* element) {
    for (const Transform* place = element ? &element->GetTransform() : nullptr; place; place = place->GetParent())
        if (auto* around = place->GetComponent<ScrollRect>(); around && around->HasMore(direction))
            return around;
    const auto isInReach = [](const ScrollRect& list) {
        const Vector2 center = list.Viewport().GetRect().Center();
        const Vector3 middle = list.Viewport().GetTransform().TransformPoint({center.x, center.y, 0});
        const auto hits = EventSystem::RaycastAll({middle.x, middle.y});
        // The first thing hit must belong to the list; anything in front of it, such as another
        // window, rules it out.
        return !hits.empty() && hits.front()->GetTransform().IsChildOf(list.GetTransform());
    };
    ScrollRect* largest = nullptr;
    float largestSize = 0;
    for (ScrollRect* list : Scenes::FindObjects<ScrollRect>()) {
        const Vector2 view = list->Viewport().Size();
        // The plain comparison comes first and the raycast last, so it runs only for lists that
        // could still win.
        if (view.x * view.y <= largestSize || !list->HasMore(direction) || !isInReach(*list))
            continue;
        largest = list;
        largestSize = view.x * view.y;
    }
    return largest;
}

// Shifts the start of a drag and the last position along with the content. Otherwise the next
// OnDrag would jump back, and LateUpdate would take the shift for the speed of the drag.
void ScrollRect::ShiftContent(Vector2 delta) {
    content->SetAnchoredPosition(content->AnchoredPosition() + delta);
    _contentStart += delta;
    _previousPosition += delta;
}

// Drops the part of the move along an axis that does not scroll, so callers need not filter it.
void ScrollRect::SetContentAnchoredPosition(Vector2 position) {
    const Vector2 now = content->AnchoredPosition();
    if (!horizontal)
        position.x = now.x;
    if (!vertical)
        position.y = now.y;
    if (position != now)
        content->SetAnchoredPosition(position);
}

void ScrollRect::LateUpdate() {
    if (!content)
        return;
    const float deltaTime = Time::UnscaledDeltaTime();
    const Vector2 offset = CalculateOffset({}), before = content->AnchoredPosition();
    if (deltaTime > 0 && !_isDragging && (offset != Vector2() || velocity != Vector2())) {
        Vector2 position = content->AnchoredPosition();
        for (int axis = 0; axis < 2; ++axis) {
            // A reference, so that SmoothDamp and the braking below write straight into velocity
            // for the next frame.
            float& speed = Part(velocity, axis);
            // Beyond its end the spring takes over from inertia on that axis, until the offset is
            // gone.
            if (movementType == MovementType::Elastic && Part(offset, axis) != 0) {
                const float start = Part(position, axis);
                Part(position, axis) =
                    Mathf::SmoothDamp(start, start + Part(offset, axis), speed, elasticity, INFINITY, deltaTime);
                if (std::abs(speed) < 1)
                    speed = 0;
            } else if (inertia) {
                // Raising the rate to the elapsed time makes the braking independent of the frame
                // rate: at a rate of 0.135, a speed of 1000 falls to 135 after a second, however
                // many frames that took.
                speed *= std::pow(decelerationRate, deltaTime);
                if (std::abs(speed) < 1)
                    speed = 0;
                Part(position, axis) += speed * deltaTime;
            } else {
                speed = 0;
            }
        }
        // Inertia may have carried the content past its end within this frame, so it is put back
        // before it shows.
        if (movementType == MovementType::Clamped)
            position += CalculateOffset(position - content->AnchoredPosition());
        SetContentAnchoredPosition(position);
    }
    constexpr float rolling = 200; // units a second
    // Compares with the position at the start of this method, so a drag does not count as rolling.
    // In a frame of 0.02 seconds it takes more than 4 units. OnInitializePotentialDrag uses this
    // to tell a stopping press from a click.
    _isRolling = (content->AnchoredPosition() - before).Magnitude() > rolling * deltaTime;
    if (deltaTime > 0 && _isDragging && inertia) {
        const Vector2 speed = (content->AnchoredPosition() - _previousPosition) / deltaTime;
        // Approaches the measured speed bit by bit, by a fifth in a frame of 0.02 seconds, so that
        // a single jerky frame does not decide how the content rolls on after release.
        velocity = Vector2::Lerp(velocity, speed, deltaTime * 10);
    }
    // Has to follow the measurement above, which needs the position of the previous frame.
    _previousPosition = content->AnchoredPosition();
    const Vector2 share = NormalizedPosition();
    UpdateScrollbars(offset);
    if (share != _previousShare) {
        _previousShare = share;
        onValueChanged.Raise(share);
    }
}

void ScrollRect::UpdateScrollbars(Vector2 offset) {
    const Bounds bounds = ContentBounds();
    const Vector2 view = Viewport().Size(), share = NormalizedPosition();
    for (int axis = 0; axis < 2; ++axis) {
        Scrollbar* bar = axis == 0 ? horizontalScrollbar : verticalScrollbar;
        if (!bar)
            continue;
        const float length = Part(bounds.max, axis) - Part(bounds.min, axis);
        // The handle shows the visible part, 0.4 for a view of 400 over content of 1000. Pulled
        // 100 beyond its end, it shrinks to 0.3.
        bar->SetSize(length > 0 ? (Part(view, axis) - std::abs(Part(offset, axis))) / length : 1);
        bar->SetValue(Part(share, axis), false);
    }
}

// 0 is the left or lower end, 1 the right or upper one. With 600 of 1000 hidden and 150 of them
// before the view, the share is 0.25. Content pulled beyond an end gives values outside 0 to 1.
Vector2 ScrollRect::NormalizedPosition() const {
    if (!content)
        return {};
    const Bounds bounds = ContentBounds();
    const Rect view = Viewport().GetRect();
    Vector2 share;
    for (int axis = 0; axis < 2; ++axis) {
        const float hidden = Part(bounds.max, axis) - Part(bounds.min, axis) - Part(view.Size(), axis);
        const float before = Part(view.Min(), axis) - Part(bounds.min, axis);
        // With nothing hidden there is nothing to divide by, so the share jumps to one of the
        // ends.
        Part(share, axis) = hidden <= 0.001f ? (before > 0 ? 1.0f : 0.0f) : before / hidden;
    }
    return share;
}

// Reverses NormalizedPosition: for a share of 0.25 with 600 hidden, the content has to begin 150
// before the view. The difference from where it begins now is added to its position.
void ScrollRect::SetNormalizedPosition(float share, Axis axis) {
    if (!content)
        return;
    const int index = static_cast<int>(axis);
    const Bounds bounds = ContentBounds();
    const Rect view = Viewport().GetRect();
    const float hidden = Part(bounds.max, index) - Part(bounds.min, index) - Part(view.Size(), index);
    const float start = Part(view.Min(), index) - share * hidden;
    Vector2 position = content->AnchoredPosition();
    Part(position, index) += start - Part(bounds.min, index);
    // A share that the content already has changes nothing, and so does not stop a movement under
    // way.
    if (std::abs(start - Part(bounds.min, index)) > 0.01f) {
        content->SetAnchoredPosition(position);
        Part(velocity, index) = 0;
    }
}

} // namespace Engine
