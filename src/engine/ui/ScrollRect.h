#pragma once

#include "engine/base/Event.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Layout.h"

namespace Engine {

class Scrollbar;

// A view onto content that is larger than itself. The player drags it, and it glides on.
class ScrollRect : public UIBehaviour,
                   public IInitializePotentialDragHandler,
                   public IBeginDragHandler,
                   public IDragHandler,
                   public IEndDragHandler,
                   public IScrollHandler {
    REFLECTED(ScrollRect)

public:
    enum class MovementType : std::uint8_t { Unrestricted = 0, Elastic = 1, Clamped = 2 };

    RectTransform& Viewport() const { return viewport ? *viewport : GetRectTransform(); }
    // 0 is the left and the bottom, 1 the right and the top.
    Vector2 NormalizedPosition() const;
    virtual void SetNormalizedPosition(float share, Axis axis);
    void StopMovement() { velocity = {}; }
    // Moves on by so many of its views, at most to the end. False when that was reached before.
    bool MoveOn(Vector2 views);
    // Which keys and sticks scroll in that direction: the nearest one around the element, or else the largest.
    static ScrollRect* FindInReach(Vector2 direction, const SceneObject* element);
    // Moves the lists around the element until it is seen whole, with its entry where that fits.
    static void Reveal(const SceneObject& element);
    // Puts the content elsewhere as if it had been there all the time: a drag goes on, and so does its speed.
    void ShiftContent(Vector2 delta);

    void OnInitializePotentialDrag(PointerEventData& pointer) override;
    void OnBeginDrag(PointerEventData& pointer) override;
    void OnDrag(PointerEventData& pointer) override;
    void OnEndDrag(PointerEventData& pointer) override;
    void OnScroll(PointerEventData& pointer) override;

    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

    RectTransform* content = nullptr;
    RectTransform* viewport = nullptr;
    bool horizontal = true, vertical = true;
    MovementType movementType = MovementType::Elastic;
    float elasticity = 0.1f; // seconds in which it springs back
    bool inertia = true;
    float decelerationRate = 0.135f; // what is left of the speed after a second
    float scrollSensitivity = 80;    // for each notch of the wheel
    Scrollbar* horizontalScrollbar = nullptr;
    Scrollbar* verticalScrollbar = nullptr;
    Vector2 velocity;
    Event<Vector2> onValueChanged;
    Event<> onMovedOn; // at once, so that what is seen now can be selected

protected:
    virtual void SetContentAnchoredPosition(Vector2 position);

private:
    struct Bounds {
        Vector2 min, max;
    };
    Bounds BoundsOf(const RectTransform& part) const; // seen from the viewport
    Bounds ContentBounds() const;
    bool HasMore(Vector2 direction) const;
    void MoveIntoView(const SceneObject& element);
    // How far the content is off where it may be, once it has moved so much.
    Vector2 CalculateOffset(Vector2 delta) const;
    Vector2 LocalPoint(Vector2 position) const;
    void OnHorizontalBar(float value) { SetNormalizedPosition(value, Axis::Horizontal); }
    void OnVerticalBar(float value) { SetNormalizedPosition(value, Axis::Vertical); }
    void UpdateScrollbars(Vector2 offset);

    bool _isDragging = false;
    bool _isRolling = false; // by itself, so fast that nobody aims at what is on it
    Vector2 _pointerStart, _contentStart, _previousPosition, _previousShare;
};

} // namespace Engine
