#pragma once

#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"
#include "engine/object/Ref.h"
#include "engine/ui/EventSystem.h"

#include <vector>

namespace Engine {
class ScrollRect;
}

namespace Game::UI {

class AbstractInfiniteScrollItemView;

// Brings the item that is nearest to the middle of a scroll view exactly there, once the player has let go and the view
// has slowed down. It sits beside the scroll view and is updated by its list.
class InfiniteScrollSnap : public Engine::UIBehaviour,
                           public Engine::IBeginDragHandler,
                           public Engine::IEndDragHandler,
                           public Engine::IScrollHandler,
                           public Engine::IStepHandler {
    REFLECTED(InfiniteScrollSnap)

public:
    using ItemView = AbstractInfiniteScrollItemView;

    void UpdateSnap();
    void SetTargets(const std::vector<ItemView*>& targets) { _targets = targets; }

    ItemView* SnapTarget() const { return _snapTarget.Get(); }
    // Goes to that item, whichever is nearest.
    void SetSnapTarget(ItemView* target);
    // Gives up where it was going, as the list itself goes elsewhere.
    void Rest();
    // The item in the middle is told again, as it has another record.
    void ForgetClosestTarget() { _closestTarget = nullptr; }

    // Null when no item is shown.
    ItemView* FindClosestToCenter() const;
    // Of those after the middle or before it; the present target when none is nearer.
    ItemView* FindClosestToCenter(bool next) const;
    // The end of the page in the direction of the speed, for content that starts at 0 and moves to the negative side.
    Engine::Vector2 GetTargetPositionByVelocity(Engine::Vector2 position, Engine::Vector2 velocity) const;

    bool IsMoving() const { return _isDragging || !_isSnaping || _timer < _snapTime; }
    // When the last drag began.
    float DragTime() const { return _dragTime; }

    void Awake() override;
    void OnBeginDrag(Engine::PointerEventData& pointer) override;
    void OnEndDrag(Engine::PointerEventData& pointer) override;
    void OnScroll(Engine::PointerEventData& pointer) override;
    void OnStep(Engine::MoveDirection direction) override;

    Engine::Event<ItemView*> onSnapTargetChanged; // null when nothing is shown

private:
    static constexpr float SCROLL_ADJUST = 5;

    bool IsHorizontal() const;
    // From the middle of the view, to the right or upwards.
    float DistanceOf(const ItemView& item) const;
    // Of the content: 0 at its start, below 0 further on.
    float Position() const;
    void SetPosition(float position);
    void Move();
    void StartSnap(const ItemView& target);
    void AdjustScrollSensitivity();
    void GoTo(ItemView* item);
    void FollowSelection();

    bool _useLastVelocity = false; // goes page by page when the drag was fast
    float _velocityThreshold = 10;
    bool _snapOnAwake = false;
    float _speedThreshold = 1; // below it the content may be caught
    float _snapTime = 0;       // seconds
    Engine::AnimationCurve _snapMovementCurve;

    Engine::ScrollRect* _scrollRect = nullptr;
    std::vector<ItemView*> _targets;
    Engine::Ref<ItemView> _snapTarget, _closestTarget;
    Engine::Ref<ItemView> _selected; // by keys or a gamepad
    bool _isDragging = false;
    bool _isSnaping = false;
    bool _isTargetForcedSet = false;
    float _timer = 0;
    float _initialPosition = 0, _targetPosition = 0;
    Engine::Vector2 _lastVelocity;
    float _dragTime = 0;
};

} // namespace Game::UI
