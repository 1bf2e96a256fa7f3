/*
 * Centres an item of a scroll view by moving the content. UpdateSnap picks the nearest shown item,
 * unless a target was forced, and as a rule waits until the drag is over and the content slow;
 * then StartSnap works out the end position, and later updates let Move go there over _snapTime.
 * Drags, the wheel, steps and the selection change the target and the flags that the next update
 * reads. _isSnaping with a full timer means at rest; without _isSnaping a start is still due.
 */
#include "ui/widgets/lists/InfiniteScrollSnap.h"

#include "core/startup/LaunchParams.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/world/Time.h"
#include "ui/widgets/lists/DataProperty.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Game::UI {

using Engine::Vector2;

REFLECT(InfiniteScrollSnap, Engine::UIBehaviour, FIELD(_useLastVelocity), FIELD(_velocityThreshold),
        FIELD(_snapOnAwake), FIELD(_speedThreshold), FIELD(_snapTime), FIELD(_snapMovementCurve))

void InfiniteScrollSnap::Awake() {
    if (_scrollRect)
        return;
    _scrollRect = GetComponent<Engine::ScrollRect>();
    _isSnaping = true;
    _timer = _snapOnAwake ? 0 : _snapTime;
}

bool InfiniteScrollSnap::IsHorizontal() const {
    return _scrollRect->horizontal;
}

// In a viewport 400 wide, an item at x = 250 is 50 from the middle; in one 400 high, y = -250
// gives -50, below it.
float InfiniteScrollSnap::DistanceOf(const ItemView& item) const {
    const Engine::RectTransform& viewport = _scrollRect->Viewport();
    const Engine::Vector3 place = viewport.GetTransform().InverseTransformPoint(item.WorldPosition());
    const Vector2 size = viewport.Size();
    return IsHorizontal() ? place.x - size.x / 2 : place.y + size.y / 2;
}

float InfiniteScrollSnap::Position() const {
    const Vector2 position = _scrollRect->content->AnchoredPosition();
    return IsHorizontal() ? position.x : -position.y;
}

void InfiniteScrollSnap::SetPosition(float position) {
    const Vector2 now = _scrollRect->content->AnchoredPosition();
    _scrollRect->content->SetAnchoredPosition(IsHorizontal() ? Vector2{position, now.y} : Vector2{now.x, -position});
}

AbstractInfiniteScrollItemView* InfiniteScrollSnap::FindClosestToCenter() const {
    ItemView* closest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (ItemView* item : _targets)
        if (const float distance = std::abs(DistanceOf(*item)); item->CanvasEnabled() && distance < least) {
            closest = item;
            least = distance;
        }
    return closest;
}

// Begins with the present target, which is left out of the search, so at the end of the row the
// answer is to stay. A distance of 0 counts for both directions.
AbstractInfiniteScrollItemView* InfiniteScrollSnap::FindClosestToCenter(bool next) const {
    ItemView* closest = _snapTarget.Get();
    float least = std::numeric_limits<float>::max();
    for (ItemView* item : _targets) {
        const float distance = DistanceOf(*item);
        if (!item->CanvasEnabled() || item == _snapTarget || (next ? distance < 0 : distance > 0))
            continue;
        if (std::abs(distance) < least) {
            closest = item;
            least = std::abs(distance);
        }
    }
    return closest;
}

// With a page of 400 and the content at -500, a positive speed gives -400 and a negative one -800.
// Exactly at -400, a positive speed stays and a negative one still goes to -800.
Vector2 InfiniteScrollSnap::GetTargetPositionByVelocity(Vector2 position, Vector2 velocity) const {
    const Vector2 page = _scrollRect->Viewport().Size();
    const auto target = [](float at, float speed, float length) {
        const float rest = std::fmod(at, length);
        return speed > 0 ? at - rest : at - (length - std::abs(rest));
    };
    return {target(position.x, velocity.x, page.x), target(position.y, velocity.y, page.y)};
}

// Clearing _isSnaping makes a later update start a move, and the forced flag keeps the nearest
// item from replacing the target. Setting the present target again changes nothing.
void InfiniteScrollSnap::SetSnapTarget(ItemView* target) {
    if (_snapTarget == target)
        return;
    _snapTarget = target;
    _isSnaping = false;
    _isTargetForcedSet = true;
}

void InfiniteScrollSnap::Rest() {
    Awake();
    if (_isDragging)
        return;
    _scrollRect->velocity = {};
    _isSnaping = true;
    _timer = _snapTime;
    _isTargetForcedSet = false;
}

void InfiniteScrollSnap::OnBeginDrag(Engine::PointerEventData&) {
    _isDragging = true;
    _isSnaping = false;
    _isTargetForcedSet = false;
    _dragTime = static_cast<float>(Engine::Time::Now());
}

void InfiniteScrollSnap::OnEndDrag(Engine::PointerEventData&) {
    _isDragging = _isSnaping = _isTargetForcedSet = false; // where he let go counts
    // Kept because StartSnap sets the scroll view's velocity to zero before it chooses a page by
    // this one.
    _lastVelocity = _scrollRect->velocity;
}

void InfiniteScrollSnap::UpdateSnap() {
    if (_targets.empty())
        return;
    Awake();
    FollowSelection();
    if (!_isTargetForcedSet) {
        _snapTarget = FindClosestToCenter();
        if (_snapTarget && _snapTarget != _closestTarget) {
            _closestTarget = _snapTarget;
            onSnapTargetChanged.Raise(_snapTarget.Get());
        }
        const Vector2 speed = _scrollRect->velocity;
        // Content that is still coasting is left alone. With _useLastVelocity there is no such
        // wait, as the speed at release decides.
        const bool isFast = !_useLastVelocity && std::max(std::abs(speed.x), std::abs(speed.y)) > _speedThreshold;
        if (isFast && !_isSnaping)
            return;
    }
    if (_isDragging || !_snapTarget)
        return;
    if (_isSnaping)
        Move();
    else
        StartSnap(*_snapTarget);
}

void InfiniteScrollSnap::Move() {
    // Also keeps the division below from a _snapTime of 0.
    if (_timer >= _snapTime)
        return;
    _timer = std::min(_timer + Engine::Time::DeltaTime(), _snapTime);
    float position =
        Engine::Mathf::Lerp(_initialPosition, _targetPosition, AlongCurve(_snapMovementCurve, _timer / _snapTime));
    const auto along = [this](Vector2 size) {
        return IsHorizontal() ? size.x : size.y;
    };
    // A page target may lie past the end. A viewport of 400 and content of 1000 allow -600 to 0,
    // so -800 is held at -600.
    if (_useLastVelocity)
        position = std::min(
            std::max(position, along(_scrollRect->Viewport().Size()) - along(_scrollRect->content->Size())), 0.0f);
    SetPosition(position);
    _scrollRect->velocity = {}; // beyond its end the scroll view pulls as well
    // Once there, it is the nearest anyway.
    if (_timer >= _snapTime)
        _isTargetForcedSet = false;
}

void InfiniteScrollSnap::StartSnap(const ItemView& target) {
    _scrollRect->velocity = {};
    _timer = 0;
    _initialPosition = Position();
    const float speed = IsHorizontal() ? _lastVelocity.x : -_lastVelocity.y;
    if (_useLastVelocity && std::abs(speed) >= _velocityThreshold) {
        const Vector2 page = GetTargetPositionByVelocity({_initialPosition, _initialPosition}, {speed, speed});
        _targetPosition = IsHorizontal() ? page.x : page.y;
    } else {
        const float distance = DistanceOf(target);
        // The content moves against the distance: at -100, with an item 50 to the right of the
        // middle, it goes to -150.
        _targetPosition = _initialPosition - (IsHorizontal() ? distance : -distance);
    }
    _isSnaping = true;
    // Move returns at once when there is no snap time, so the content is put in place here.
    if (_snapTime <= 0)
        SetPosition(_targetPosition);
    // Without the forced flag the nearest item is chosen again during the move, but the end
    // position stays as worked out above.
    if (LaunchParams::IsPCVersion || _snapTime <= 0)
        _isTargetForcedSet = false;
}

void InfiniteScrollSnap::OnScroll(Engine::PointerEventData& pointer) {
    AdjustScrollSensitivity();
    // As the scroll view takes it: of two ways the greater one, or else its own.
    const auto [right, up] = pointer.scrollDelta;
    const float more = std::abs(right) - std::abs(up);
    // Right and down lead on through the list. The search takes true as right or up, so the
    // comparison below turns the answer for a vertical list: a wheel turned down looks below the
    // middle there, and to the right in a horizontal list.
    const bool leadsOn = more > 0 || (more == 0 && IsHorizontal()) ? right > 0 : up < 0;
    GoTo(FindClosestToCenter(leadsOn == IsHorizontal()));
}

void InfiniteScrollSnap::OnStep(Engine::MoveDirection direction) {
    GoTo(FindClosestToCenter(direction == Engine::MoveDirection::Right || direction == Engine::MoveDirection::Up));
}

// Whoever presses a button meanwhile means this one already.
void InfiniteScrollSnap::GoTo(ItemView* item) {
    SetSnapTarget(item);
    // Raised even when the target stays the same, as at the end of the row.
    onSnapTargetChanged.Raise(item);
}

// For keys and gamepads, the selected item is the one in the middle, whichever of the two moves.
void InfiniteScrollSnap::FollowSelection() {
    const Engine::EventSystem* events = Engine::EventSystem::Current();
    const Engine::SceneObject* object = events && !events->IsPointing() ? events->Selected() : nullptr;
    ItemView* selected = object ? object->GetComponentInParent<ItemView>() : nullptr;
    const ItemView* before = _selected.Get();
    // A selection outside this list's items counts as none.
    _selected = std::ranges::find(_targets, selected) == _targets.end() ? nullptr : selected;
    if (!_selected || _selected == _snapTarget)
        return;
    // The selection went from one item of this list to another, so the content follows it.
    if (before && before != selected)
        return GoTo(selected);
    // He has just come in, where one is chosen already, or the list has moved.
    auto* middle = _snapTarget && (!before || !IsMoving())
                       ? _snapTarget->GetSceneObject().GetComponentInChildren<Engine::Selectable>()
                       : nullptr;
    if (!middle)
        return;
    middle->Select();
    _selected = _snapTarget;
}

// A turn of the wheel moves the content by a little less than half of the way to the next item.
void InfiniteScrollSnap::AdjustScrollSensitivity() {
    const ItemView* first = nullptr;
    constexpr float endless = std::numeric_limits<float>::max();
    float spacing = endless;
    for (const ItemView* item : _targets) {
        if (!item->CanvasEnabled())
            continue;
        if (!first)
            first = item;
        // Leaves out the first item itself. With shown items 300 apart, the sensitivity becomes
        // 300 * 0.5 - 5 = 145.
        if (const float distance = std::abs(DistanceOf(*item) - DistanceOf(*first)); distance > 0)
            spacing = std::min(spacing, distance);
    }
    // A single one stays where it is.
    _scrollRect->scrollSensitivity = spacing < endless ? spacing * 0.5f - SCROLL_ADJUST : 0;
}

} // namespace Game::UI
