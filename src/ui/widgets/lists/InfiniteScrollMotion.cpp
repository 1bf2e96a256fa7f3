// What moves by itself in a recycling list: records that fly in and out, and the way to a record.

#include "core/audio/AudioClipPlayer.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollRect.h"
#include "engine/world/Time.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

using Engine::Vector2;
using Engine::Mathf::Clamp01;

void InfiniteScrollContent::Cleanup() {
    // While they still have their records.
    for (ItemView* item : _items)
        item->Cleanup();
    // A manual scroll still under way is ended, and its listeners told, while the records are
    // still set.
    EndManualScrolling();
    if (!_keepDataOnCleanup)
        SetData(std::vector<ScrollRecord>());
}

void InfiniteScrollContent::SetOffset(int dataIndex, float offset, float blendTime,
                                      const Engine::AnimationCurve& blendCurve) {
    if (dataIndex >= 0 && dataIndex < DataCountAll())
        _offsets.Blend(dataIndex, offset, blendTime, blendCurve);
}

void InfiniteScrollContent::SetSaturate(int dataIndex, float saturate, float blendTime,
                                        const Engine::AnimationCurve& blendCurve) {
    if (dataIndex >= 0 && dataIndex < DataCountAll())
        _saturates.Blend(dataIndex, saturate, blendTime, blendCurve);
}

std::vector<int> InfiniteScrollContent::ShownRecords() const {
    std::vector<int> records;
    for (const ItemView* item : _items)
        if (item->CanvasEnabled())
            records.push_back(item->DataIndex);
    std::ranges::sort(records);
    return records;
}

float InfiniteScrollContent::TimeMultiplier(const Engine::AnimationCurve& curve, std::size_t count, float time) {
    float sum = 0;
    for (std::size_t i = 0; i < count; ++i)
        sum += curve.Evaluate(static_cast<float>(i) / static_cast<float>(count));
    return sum == 0 ? 1 : time / sum;
}

// Notes the shown records and sends them out of view, for UpdateShowing to bring back one at a
// time. Without a positive time the list is finished at once.
void InfiniteScrollContent::Show(float time) {
    _scrollBars.ScrollBarSetActive(false, true);
    SetIsScrollRectEnabled(false);
    _offsets.Clear();
    _saturates.Clear();
    FullUpdate(0, true, true);
    _timer = 0;
    _isHiding = false;
    _isShowing = time > 0;
    _showItems = ShownRecords();
    _currentShowItem = 0;
    _showTimeMult = TimeMultiplier(_showMovementTimeCurve, _showItems.size(), time);
    if (!_isShowing)
        return FinishShowing(true);
    for (ItemView* item : _items)
        if (item->CanvasEnabled()) {
            item->FadeOut(0);
            SetOffset(item->DataIndex, Along(Viewport().Size()) + Along(item->GetRectTransform().Size()) / 2);
        }
    FullUpdate(0, true, true);
}

// Starts at most one record in each call and waits out its time before the next. The wait after
// the last one also runs down before FinishShowing; with no records, the first call finishes.
void InfiniteScrollContent::UpdateShowing() {
    if (_appearingObject)
        _appearingObject->SetActive(true);
    if (_timer > 0) {
        _timer -= Engine::Time::DeltaTime();
        return;
    }
    if (_currentShowItem >= _showItems.size()) {
        _isShowing = false;
        return FinishShowing(false);
    }
    const float share = static_cast<float>(_currentShowItem) / static_cast<float>(_showItems.size());
    const int record = _showItems[_currentShowItem++];
    _timer = _showMovementTimeCurve.Evaluate(share) * _showTimeMult;
    SetOffset(record, 0, _timer, _showMovementCurve);
    // Looked up by DataIndex, as a view may have got another record since Show.
    for (ItemView* item : _items)
        if (item->DataIndex == record) {
            item->FadeIn(_timer);
            item->OnAppear();
        }
    if (_itemAppearingAudioPlayer)
        _itemAppearingAudioPlayer->Play();
}

void InfiniteScrollContent::FinishShowing(bool immediately) {
    SetIsScrollRectEnabled(true);
    if (_scrollBars.IsSized())
        _scrollBars.ScrollBarSetActive(true, immediately);
    for (ItemView* item : _items)
        item->FadeIn(0);
}

void InfiniteScrollContent::Hide(float time) {
    SetIsScrollRectEnabled(false);
    FullUpdate(0, false, true);
    _timer = 0;
    _isShowing = false;
    _isHiding = true;
    _hideItems = ShownRecords();
    _hideTimeMult = TimeMultiplier(_hideMovementTimeCurve, _hideItems.size(), time);
    _hideCount = _hideItems.size();
}

// Sends records off from the highest index down. The share is taken after the removal, so 4
// records read the curve at 0.75, 0.5, 0.25 and 0. The scroll view is enabled again once the last
// record's time has run out.
void InfiniteScrollContent::UpdateHiding() {
    _timer -= Engine::Time::DeltaTime();
    // Records that take no time leave together.
    while (_timer <= 0 && !_hideItems.empty()) {
        const int record = _hideItems.back();
        _hideItems.pop_back();
        const float share = static_cast<float>(_hideItems.size()) / static_cast<float>(_hideCount);
        _timer = _hideMovementTimeCurve.Evaluate(share) * _hideTimeMult;
        // The data may have become shorter since Hide, and _places is read by this index.
        if (record < DataCountAll())
            SetOffset(record, Along(Viewport().Size()) + Along(_places[record].size), _timer, _hideMovementCurve);
        for (ItemView* item : _items)
            if (item->DataIndex == record)
                item->FadeOut(_timer);
        if (_timer > 0)
            return;
    }
    if (_timer > 0)
        return;
    _isHiding = false;
    SetIsScrollRectEnabled(true);
    _scrollBars.UpdateScrollbarSize(false);
    if (_appearingObject)
        _appearingObject->SetActive(false);
}

// Turns a record into a scroll distance. With its centre at 500, a viewport of 400 gives 300 when
// centred; otherwise a size of 100 and a margin of 10 give 440. An index outside the data does
// nothing.
void InfiniteScrollContent::ScrollTo(int dataIndex, bool immediately, bool enableScroll, bool tryToCenter,
                                     bool addMargin) {
    if (dataIndex < 0 || dataIndex >= DataCountAll())
        return;
    const float middle = std::abs(Along(GetItemLocalPosition(dataIndex)));
    const float before =
        tryToCenter ? Along(Viewport().Size()) / 2 : Along(_places[dataIndex].size) / 2 + (addMargin ? _margin : 0);
    float target = middle - before;
    // Farthest is negative when the content is shorter than the viewport, and std::clamp needs an
    // upper limit that is not below the lower one.
    if (tryToCenter && !Snap() && !_loopedContent) // what lies near an end can't come to the middle
        target = std::clamp(target, 0.0f, std::max(0.0f, Farthest()));
    StartScrolling(target, immediately, enableScroll);
}

float InfiniteScrollContent::Farthest() const {
    return Along(GetRectTransform().Size()) - Along(Viewport().Size());
}

void InfiniteScrollContent::ScrollToBottom(bool immediately) {
    StartScrolling(Farthest(), immediately, true);
}

// The snap is put to rest first, or it could pull the content to its own target. A new gradual
// scroll replaces a running one from the present position, without an end event for the old one;
// an immediate jump does end it.
void InfiniteScrollContent::StartScrolling(float target, bool immediately, bool enableScroll) {
    if (Snap())
        Snap()->Rest();
    if (immediately) {
        EndManualScrolling();
        return SetScrolled(target);
    }
    _manualScrollStart = Scrolled();
    _manualScrollTarget = target;
    _manualScrollTimer = 0;
    _isManualScrolling = true;
    _enableScroll = enableScroll;
    SetIsScrollRectEnabled(false);
}

void InfiniteScrollContent::UpdateManualScrolling() {
    _manualScrollTimer = std::min(_manualScrollTimer + Engine::Time::DeltaTime(), _manualScrollTime);
    const float share = _manualScrollTime > 0 ? _manualScrollTimer / _manualScrollTime : 1;
    SetScrolled(
        Engine::Mathf::Lerp(_manualScrollStart, _manualScrollTarget, AlongCurve(_manualScrollMovementCurve, share)));
    if (_manualScrollTimer >= _manualScrollTime)
        EndManualScrolling();
}

// Does nothing unless a scroll is running. The flag is down before the listeners run, so one that
// calls this again raises no second event.
void InfiniteScrollContent::EndManualScrolling() {
    if (!std::exchange(_isManualScrolling, false))
        return;
    onManualScrollingEnd.Raise();
    if (_enableScroll)
        SetIsScrollRectEnabled(true);
}

// The share runs from 0 at the start of the viewport to 1 at its end and stays at these limits
// outside. In a vertical list y falls downwards, so -100 in a height of 400 gives 0.25. Views
// without a body get none of the effects.
void InfiniteScrollContent::UpdatePositionEffects() {
    const Engine::RectTransform& viewport = Viewport();
    const Vector2 size = viewport.Size();
    for (ItemView* item : _items) {
        Engine::RectTransform* body = item->Body();
        if (!body || !item->CanvasEnabled())
            continue;
        const Engine::Vector3 place = viewport.GetTransform().InverseTransformPoint(item->WorldPosition());
        const float share = IsHorizontal() ? Clamp01(place.x / size.x) : Clamp01(-place.y / size.y);
        body->SetAnchoredPosition(
            {_offsetCurve.Evaluate(share) * static_cast<float>(_offsetMultiplier),
             _offsetVerticalCurve.Evaluate(share) * static_cast<float>(_offsetVerticalMultiplier)});
        const float scale = _scaleCurve.Evaluate(share);
        body->GetTransform().SetLocalScale({scale, scale, 1});
        if (_useGrayScaleCurve) {
            const float grey = _grayScaleCurve.Evaluate(share);
            item->OnGrayScaleColorChanged({grey, grey, grey, 1});
        }
        if (Engine::CanvasGroup* group = item->CanvasGroup())
            group->alpha = _alphaCurve.Evaluate(share);
    }
}

void InfiniteScrollContent::HandleSnapTargetChanged(ItemView* target) {
    if (target && _changeSortingOrder)
        UpdateSortingOrder(target->DataIndex);
}

// The top record covers its neighbours, and these theirs.
void InfiniteScrollContent::UpdateSortingOrder(int topIndex) {
    std::vector<ItemView*> order = _items;
    // Puts the top record first, then later ones by nearness, then earlier ones by nearness. With
    // 5 on top, 3 to 7 come out as 5, 6, 7, 4, 3.
    const auto height = [topIndex](const ItemView* item) {
        const int way = item->DataIndex - topIndex;
        return way == 0 ? std::pair(2, 0) : way > 0 ? std::pair(1, -way) : std::pair(0, way);
    };
    std::ranges::sort(order, std::ranges::greater(), height);
    // Each view moved to index 0 pushes up those placed before it, so the first in the order ends
    // as the last of them and is drawn over the others.
    for (const ItemView* item : order)
        item->GetTransform().SetSiblingIndex(0);
}

} // namespace Game::UI
