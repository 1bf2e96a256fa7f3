/*
 * Lays records out along one axis and lends a small pool of views to those that touch the
 * viewport. SetData measures the records into _places and marks them as new; Step moves running
 * animations on and calls FullUpdate, which sizes the pool, then the content, and then hands views
 * to records. _places runs parallel to _data, so one index serves both once UpdateItemsSize has
 * run. What is seen follows from the content's anchored position and the scroll view's velocity. A
 * looped list holds its records three times and jumps by one copy when it comes near an end.
 */
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include "core/audio/AudioClipPlayer.h"
#include "core/startup/LaunchParams.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollRect.h"
#include "engine/world/Time.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"
#include "ui/widgets/lists/ScrollRectUtils.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>

namespace Game::UI {

using Engine::Vector2;

// Fields without MayBeMissing, such as _scrollRect and _itemViewTemplate, are used without a null
// check and must be set before Awake.
REFLECT(InfiniteScrollContent, Engine::UIBehaviour, FIELD(_scrollRect), FIELD(_findParentCanvasOnAwake),
        FIELD(_parentCanvas, Engine::MayBeMissing), FIELD(_itemViewTemplate), FIELD(_stretchItemsByWidth),
        FIELD(_stretchItemsByHeight), FIELD(_addMarginToScrollBar), FIELD(_margin), FIELD(_padding),
        FIELD(_additionalContentSizeIncrement), FIELD(_placeViewsFromStart), FIELD(_centerSnap, Engine::MayBeMissing),
        FIELD(_stretchContentToViewport), FIELD(_loopedContent), FIELD(_appearingObject, Engine::MayBeMissing),
        FIELD(_itemAppearingAudioPlayer, Engine::MayBeMissing), FIELD(_showMovementTimeCurve),
        FIELD(_showMovementCurve), FIELD(_hideMovementTimeCurve), FIELD(_hideMovementCurve), FIELD(_manualScrollTime),
        FIELD(_manualScrollMovementCurve), FIELD(_scaleAndSaturate), FIELD(_scaleCurve), FIELD(_alphaCurve),
        FIELD(_offsetCurve), FIELD(_offsetVerticalCurve), FIELD(_offsetMultiplier), FIELD(_offsetVerticalMultiplier),
        FIELD(_useGrayScaleCurve), FIELD(_grayScaleCurve), FIELD(_changeSortingOrder), FIELD(_keepDataOnCleanup),
        FIELD(_debugTransform, Engine::MayBeMissing))

void InfiniteScrollContent::Awake() {
    UpdateScrollRectActive();
    _scrollBars.Init(*this, *_scrollRect);
    if (_appearingObject)
        _appearingObject->SetActive(false);
    if (_findParentCanvasOnAwake)
        _parentCanvas = GetCanvas();
    if (Snap())
        Snap()->onSnapTargetChanged.Add(this, &InfiniteScrollContent::HandleSnapTargetChanged);
    // The frame's time is counted in Step, so this pass takes 0 seconds; it places views for the
    // new position and leaves the snap alone.
    _scrollRect->onMovedOn.Add(this, [this] { FullUpdate(0, false, false); });
    ScrollRectUtils::CheckAndFixMovementForPc(*_scrollRect);
}

// A scroll view with both axes on, or with neither, counts as vertical; Along and the signs in
// Scrolled rest on this.
bool InfiniteScrollContent::IsHorizontal() const {
    return _scrollRect->horizontal && !_scrollRect->vertical;
}

Engine::RectTransform& InfiniteScrollContent::Viewport() const {
    return _scrollRect->Viewport();
}

Vector2 InfiniteScrollContent::ViewPortHalfSize() const {
    return Viewport().Size() / 2;
}

bool InfiniteScrollContent::IsDrawn() const {
    return !_parentCanvas || _parentCanvas->IsEnabled();
}

bool InfiniteScrollContent::IsBusy() const {
    return _isShowing || _isHiding || _isManualScrolling || std::ranges::any_of(_items, &ItemView::IsBusy);
}

void InfiniteScrollContent::SetIsScrollRectEnabled(bool value) {
    _isScrollRectEnabled = value;
    UpdateScrollRectActive();
}

// The caller's wish stays in _isScrollRectEnabled, apart from the canvas state, so scrolling comes
// back by itself when the canvas is on again. FullUpdate calls this in each pass to notice that.
void InfiniteScrollContent::UpdateScrollRectActive() {
    if constexpr (LaunchParams::IsPCVersion)
        _scrollBars.PcAdjustScrollbarAndElasticity(_parentCanvas);
    _scrollRect->SetEnabled(_isScrollRectEnabled && IsDrawn());
}

// Content moves left or up as the list advances, so x falls and y grows: an x of -300 and a y of
// 300 both give 300.
float InfiniteScrollContent::Scrolled() const {
    const Vector2 position = GetRectTransform().AnchoredPosition();
    return IsHorizontal() ? -position.x : position.y;
}

void InfiniteScrollContent::SetScrolled(float distance) {
    GetRectTransform().SetAnchoredPosition(IsHorizontal() ? Vector2{-distance, 0} : Vector2{0, distance});
}

void InfiniteScrollContent::SetData(std::vector<ScrollRecord> records, bool resetDataProperties, bool updateSnap) {
    const std::size_t count = records.size();
    // Offsets and saturations are kept by index, so they would land on the wrong records if the
    // count changed.
    if (resetDataProperties || _data.size() != count) {
        _offsets.Clear();
        _saturates.Clear();
    }
    _data = std::move(records);
    if (_loopedContent) {
        _data.reserve(3 * count);
        // The loop also reads what it has just added: A, B grows to A, B, A, B, A, B, with i = 2
        // copying the second A.
        for (std::size_t i = 0; i < 2 * count; ++i)
            _data.push_back(_data[i]);
    }
    UpdateItemsSize();
    if constexpr (LaunchParams::IsPCVersion)
        PcShowScrollBars();
    _delayedForceUpdate = true;
    Step(updateSnap);
    // Starts at the first record of the middle copy, index 4 for four records, which leaves a
    // whole copy on either side. Step comes first, as it gives the content its new length.
    if (_loopedContent && count > 0)
        ScrollTo(static_cast<int>(count), true);
}

void InfiniteScrollContent::UpdateItemsSize() {
    if (_data.empty())
        return;
    constexpr float endless = std::numeric_limits<float>::infinity();
    const Vector2 view = _measuredView = Viewport().Size();
    _itemSizeSum = _maxItemSize = {};
    _minItemSize = {endless, endless};
    _places.clear();
    _places.reserve(_data.size());
    for (const ScrollRecord& record : _data) {
        Vector2 size = _itemViewTemplate->GetSize(record);
        if (_stretchItemsByWidth)
            size.x = view.x - _scrollBars.VerticalWidth();
        if (_stretchItemsByHeight)
            size.y = view.y - 2 * _scrollBars.HorizontalHeight();
        Vector2 position;
        // Middles lie half of both sizes plus the padding apart: after a record of 100, one of 60
        // with padding 10 stands at 50 + 30 + 10 = 90. The first stays at 0.
        if (!_places.empty())
            position = _places.back().position + (size + _places.back().size) / 2 + Vector2{_padding, _padding};
        _places.push_back({size, position});
        _itemSizeSum += size;
        _minItemSize = {std::min(_minItemSize.x, size.x), std::min(_minItemSize.y, size.y)};
        _maxItemSize = {std::max(_maxItemSize.x, size.x), std::max(_maxItemSize.y, size.y)};
    }
}

void InfiniteScrollContent::PcShowScrollBars() {
    const std::optional<float> margin = _addMarginToScrollBar ? std::optional(_margin) : std::nullopt;
    // The bars are first taken out of the reckoning, to see whether the records overflow without
    // them. If they do, the records are measured again, since stretched ones give up room to the
    // bars.
    _scrollBars.UpdateScrollbarSize(false);
    const auto count = static_cast<float>(_data.size());
    const Vector2 length = _itemSizeSum + Vector2{count, count} * _padding + Vector2{_margin, _margin};
    const Vector2 view = Viewport().Size();
    if ((_scrollRect->horizontal && length.x > view.x) || (_scrollRect->vertical && length.y > view.y)) {
        _scrollBars.UpdateScrollbarSize(true, margin);
        UpdateItemsSize();
    }
    if (_scrollBars.IsSized())
        _scrollBars.ScrollBarSetActive(true, false);
}

void InfiniteScrollContent::Step(bool updateSnap) {
    if (_isShowing)
        UpdateShowing();
    if (_isHiding)
        UpdateHiding();
    if (_isManualScrolling)
        UpdateManualScrolling();
    // While the canvas is off the request stays pending, so new records reach the views in the
    // first pass in which the list is drawn.
    const bool isDataNew = _delayedForceUpdate && IsDrawn();
    FullUpdate(Engine::Time::DeltaTime(), isDataNew, updateSnap && !_isManualScrolling);
    if (isDataNew) {
        // Cleared after FullUpdate, in which UpdateViews still reads it, and before the event, so
        // that a handler that steps the list doesn't raise the event again.
        _delayedForceUpdate = false;
        OnDataSet.Raise();
    }
    OnUpdate.Raise();
}

void InfiniteScrollContent::FullUpdate(float deltaTime, bool force, bool updateSnap) {
    // What moves an offset reaches the layout with the next pass.
    _offsets.CacheSums();
    UpdateScrollRectActive();
    _offsets.Update(deltaTime);
    _saturates.Update(deltaTime);
    if (_data.empty()) {
        for (ItemView* item : _items) {
            item->SetShown(false);
            item->ForgetData();
        }
    } else {
        // Stretched sizes depend on the viewport, so places measured for another size no longer
        // hold.
        if (Viewport().Size() != _measuredView) // the window has another size
            UpdateItemsSize();
        UpdateItems();
        UpdateContentSize();
        // Or-ed, so that a request made earlier for a single view survives a pass without force.
        for (ItemView* item : _items)
            item->ForceUpdate |= force;
        UpdateViews(true);
    }
    for (ItemView* item : _items)
        item->UpdateView();
    // Snapping comes after the views have been placed, because it works with their positions.
    if (updateSnap && Snap())
        Snap()->UpdateSnap();
    if (_scaleAndSaturate)
        UpdatePositionEffects();
}

void InfiniteScrollContent::UpdateItems() {
    // Records without any size would need views without end.
    const float smallest = std::max(Along(_minItemSize), 1.0f);
    const bool canScroll = _scrollRect->horizontal || _scrollRect->vertical;
    // Reckoned with the smallest record: a view of 500 and records of 120 give 4.17, rounded up to
    // 5, plus 2, so 7 views. A scroll view without an axis gets none.
    const auto wanted =
        canScroll ? static_cast<std::size_t>(std::ceil(Along(Viewport().Size()) / smallest)) + 2 : std::size_t{0};
    const std::size_t before = _items.size();
    if (wanted == before)
        return;
    while (_items.size() < wanted)
        AddItem();
    // Views leave from the back, so those that stay keep the pool index that their click handler
    // captured in AddItem.
    for (; _items.size() > wanted; _items.pop_back()) {
        _items.back()->SetShown(false);
        Engine::Destroy(&_items.back()->GetSceneObject());
    }
    if (Snap())
        Snap()->SetTargets(_items);
    if (wanted > before)
        onNewItemsAdded.Raise();
}

void InfiniteScrollContent::AddItem() {
    ItemView& item = Utils::SceneObjectUtils::Instantiate(*_itemViewTemplate, &GetTransform());
    item.Init();
    // So that its first record switches it on.
    item.SetShown(false);
    if (!item.Raycaster())
        Engine::Log::Info("NULL RAYCASTER {0}", item);
    const int poolIndex = static_cast<int>(_items.size());
    // The record is looked up at the click, since the view changes records as the list moves; the
    // pool index is fixed.
    item.onClick.Add(this, [this, &item, poolIndex] { onClick.Raise(item.DataIndex, poolIndex); });
    _items.push_back(&item);
}

void InfiniteScrollContent::UpdateContentSize() {
    const bool isHorizontal = IsHorizontal();
    const float view = Along(Viewport().Size()), count = static_cast<float>(_data.size());
    const float offsets = _offsets.SumUpTo(DataCountAll() - 1);
    // With a snap, the content grows by the view less one record, so that the first and the last
    // can both reach the middle. With a view of 500, three records of 100 and padding 10, that is
    // 300 + 20 + 400 = 720, which can scroll by 220.
    float length = Along(_itemSizeSum) + _padding * (count - 1) + 2 * _margin + offsets +
                   (Snap() ? view - Along(_minItemSize) : 0) + _additionalContentSizeIncrement;
    if (_stretchContentToViewport) {
        // The offsets are left out, so a record that slides doesn't shift the centring. With a
        // view of 500 and 300 of content the value is 200, and GetItemLocalPosition moves the
        // records by half of it, 100.
        _stretchContentValue = std::max(0.0f, view - (length - offsets));
        length += _stretchContentValue;
    }
    Engine::RectTransform& content = GetRectTransform();
    if (isHorizontal)
        content.SetAnchors({0, 0}, {0, 1});
    else
        content.SetAnchors({0, 1}, {1, 1});
    content.SetSizeDelta(isHorizontal ? Vector2{length, content.SizeDelta().y}
                                      : Vector2{content.SizeDelta().x, length});
    // Writes the same distance back, which sets the position on the other axis to 0.
    SetScrolled(Scrolled());
}

Vector2 InfiniteScrollContent::GetItemLocalPosition(int index) const {
    // An index out of range gives the corner itself; UpdateDebugMarkers relies on this for its
    // spare markers.
    if (index < 0 || index >= DataCountAll())
        return {};
    const Place& place = _places[index];
    if (!_scrollRect->horizontal && !_scrollRect->vertical)
        return {place.size.x / 2, -place.size.y / 2};
    // Places count from the middle of the first record, so half its size and the margin lead back
    // to the content's edge.
    float along = Along(place.position) + Along(ItemSize()) / 2 + _margin;
    if (!_placeViewsFromStart)
        along += _offsets.SumUpTo(index) + _stretchContentValue / 2;
    const Vector2 half = ViewPortHalfSize();
    // Puts the first record's middle at the view's middle, plus the margin, while nothing is
    // scrolled.
    if (Snap())
        along += Along(half) - Along(place.size) / 2;
    return IsHorizontal() ? Vector2{along, -half.y} : Vector2{half.x, -along};
}

Vector2 InfiniteScrollContent::ViewPositionOf(int index) const {
    const Vector2 position = GetItemLocalPosition(index);
    return _stretchItemsByWidth || _stretchItemsByHeight ? position - _scrollBars.Shift() : position;
}

// Looks a frame ahead, so that a record is there before it is seen.
bool InfiniteScrollContent::IsItemOutsideView(Vector2 position, Vector2 size) const {
    // In the viewport's own space, where y runs from 0 down to -view.y. A record that merely
    // touches an edge counts as outside.
    const Vector2 at =
        position + GetRectTransform().AnchoredPosition() + _scrollRect->velocity * Engine::Time::DeltaTime();
    const Vector2 view = Viewport().Size();
    return at.x + size.x / 2 <= 0 || at.x - size.x / 2 >= view.x || at.y - size.y / 2 >= 0 ||
           at.y + size.y / 2 <= -view.y;
}

bool InfiniteScrollContent::IsSeen(int index) const {
    return !IsItemOutsideView(ViewPositionOf(index), _places[static_cast<std::size_t>(index)].size);
}

bool InfiniteScrollContent::IsSeenWhole(int index) const {
    const float place = Along(ViewPositionOf(index)), size = Along(_places[static_cast<std::size_t>(index)].size);
    const float start = (IsHorizontal() ? place : -place) - size / 2 - Scrolled();
    const float edge = size / 6; // may be hidden: what is written and pressed lies further in
    // For a size of 120 and a view of 500, the record must start after -20 and end before 520. The
    // velocity plays no part here.
    return start > -edge && start + size < Along(Viewport().Size()) + edge;
}

// Finds the next seen record without walking through all those before it. It works in stretches
// between offsets and returns the count when nothing more is seen, which ends the loop in
// UpdateViews.
int InfiniteScrollContent::NextSeen(int from) const {
    const float ahead = Along(_scrollRect->velocity) * Engine::Time::DeltaTime();
    const float start = Scrolled() + (IsHorizontal() ? -ahead : ahead), end = start + Along(Viewport().Size());
    const auto endOf = [this](int index) {
        const float place = Along(ViewPositionOf(index));
        return (IsHorizontal() ? place : -place) + Along(_places[index].size) / 2;
    };
    const int count = DataCountAll();
    // NextStep has to give an index beyond from, or the loop would not end.
    while (from < count) {
        // Up to the next offset the records' ends lie in order.
        const int step = _offsets.NextStep(from, count);
        // Binary search for the first record that ends past the view's start: with ends at 100,
        // 210 and 320 and a start of 250, it is the third. If there is none, from becomes step.
        from = *std::ranges::partition_point(std::views::iota(from, step),
                                             [&](int index) { return endOf(index) <= start; });
        // No record is longer than _maxItemSize, so one that ends further than that past the
        // view's end can't reach into it.
        for (; from < step && endOf(from) - Along(_maxItemSize) < end; ++from)
            if (!IsItemOutsideView(ViewPositionOf(from), _places[from].size))
                return from;
        // The search goes on after the stretch, because a negative offset may pull later records
        // back into view.
        from = step;
    }
    return count;
}

void InfiniteScrollContent::UpdateViews(bool switchContent) {
    // All views begin as free; each seen record takes one out, and those left over are hidden
    // below.
    _freeItems.assign(_items.begin(), _items.end());
    const int count = DataCountAll();
    for (int index = NextSeen(0); index < count; index = NextSeen(index + 1)) {
        if (_freeItems.empty()) {
            Engine::Log::Error("Something wrong with calculations! Items pool size less then needed");
            break;
        }
        ItemView& item = TakeFreeItem(index);
        ShowRecord(item, index);
        const Vector2 target = ViewPositionOf(index), way = target - item.GetRectTransform().AnchoredPosition();
        if (std::abs(way.x) > 0.0001f || std::abs(way.y) > 0.0001f) {
            item.GetRectTransform().SetAnchoredPosition(target);
            // The jump fills the views again in a pass of its own, so the rest of this one is
            // dropped.
            if (bool moveToScrollBegin = false; switchContent && IsLoopEnd(index, moveToScrollBegin))
                return SwitchContentPosition(moveToScrollBegin);
            if (Snap())
                Snap()->ForgetClosestTarget();
        }
    }
    // Hidden views keep their record unless the data is new; ShowRecord clears it anyway before
    // such a view is used again.
    for (ItemView* item : _freeItems) {
        item->SetShown(false);
        if (_delayedForceUpdate)
            item->ForgetData();
    }
    if (_debugTransform)
        UpdateDebugMarkers();
}

void InfiniteScrollContent::UpdateDebugMarkers() {
    while (_debugMarkers.size() < _data.size())
        _debugMarkers.push_back(&Utils::SceneObjectUtils::Instantiate(*_debugTransform, &GetTransform()));
    // Spare markers from a longer list are switched off and kept for later.
    for (std::size_t i = 0; i < _debugMarkers.size(); ++i) {
        _debugMarkers[i]->SetObjectActive(i < _data.size());
        _debugMarkers[i]->SetAnchoredPosition(GetItemLocalPosition(static_cast<int>(i)));
    }
}

// Prefers the view that had this record last, then one that is hidden, empty or out of sight. A
// view still in sight is taken last, since a later record of the same pass may be its own.
// _freeItems must not be empty.
AbstractInfiniteScrollItemView& InfiniteScrollContent::TakeFreeItem(int index) {
    auto found = std::ranges::find(_freeItems, index, &ItemView::DataIndex);
    if (found == _freeItems.end())
        found = std::ranges::find_if(_freeItems, [this](const ItemView* item) {
            const Engine::RectTransform& rectangle = item->GetRectTransform();
            return !item->CanvasEnabled() || !item->Data() ||
                   IsItemOutsideView(rectangle.AnchoredPosition(), rectangle.Size());
        });
    if (found == _freeItems.end())
        found = _freeItems.begin();
    ItemView& item = **found;
    _freeItems.erase(found);
    return item;
}

void InfiniteScrollContent::ShowRecord(ItemView& item, int index) {
    const auto place = static_cast<std::size_t>(index);
    // The index and the size are set before SetData, so the view can already read them when its
    // record arrives.
    item.DataIndex = index;
    item.GetRectTransform().SetSizeDelta(_places[place].size);
    const ScrollRecord& record = _data[place];
    // A hidden view has let go of its pictures, and another record may be gone: both begin anew.
    if (!item.CanvasEnabled() || item.Data() != record)
        item.ForgetData();
    item.SetShown(IsDrawn());
    // A list that isn't drawn leaves the view without a record, and this condition then holds as
    // soon as the canvas is on.
    if (item.CanvasEnabled() && (item.ForceUpdate || !item.Data())) {
        item.ForceUpdate = false;
        item.SetData(record);
    }
    // Setting an equal value would start the colour fades of all the view's graphics again.
    if (const float saturate = _saturates.Value(index); item.ScrollDrivenSaturate() != saturate)
        item.SetScrollDrivenSaturate(saturate);
}

// The first and the last copy of the records are left for the middle one.
bool InfiniteScrollContent::IsLoopEnd(int index, bool& moveToScrollBegin) {
    // Reading the flag also clears it, so one check after a jump is passed over and the list
    // doesn't jump straight back.
    if (!_loopedContent || std::exchange(_contentPosSwitched, false))
        return false;
    const int count = DataCountAll();
    // Four records make 12 places: 0 and 3 send the list forward by a copy, 8 and 11 send it back,
    // which lands on 4 to 7.
    moveToScrollBegin = index == 0 || index == count / 3 - 1;
    return moveToScrollBegin || index == count - 1 || index == count - count / 3;
}

void InfiniteScrollContent::SwitchContentPosition(bool moveToScrollBegin) {
    // Each record brings one padding along: 12 places of 100 with padding 10 make 1320, so a copy
    // is 440 long, the distance from place 0 to place 4.
    const float copy = (Along(_itemSizeSum) + _padding * static_cast<float>(_data.size())) / 3;
    const float way = moveToScrollBegin ? copy : -copy;
    _scrollRect->ShiftContent(IsHorizontal() ? Vector2{-way, 0} : Vector2{0, way});
    // Start and target move together, so a scroll under way goes on from the same point of its
    // path.
    _manualScrollStart += way;
    _manualScrollTarget += way;
    for (ItemView* item : _items)
        item->ForceUpdate = true;
    // Called with false, so that this pass can't set off another jump.
    UpdateViews(false);
    _contentPosSwitched = true;
}

AbstractInfiniteScrollItemView* InfiniteScrollContent::GetViewByDataIndex(int dataIndex) const {
    // DataIndex outlasts hiding, so the view found may be off; CanvasEnabled tells.
    const auto found = std::ranges::find(_items, dataIndex, &ItemView::DataIndex);
    return found == _items.end() ? nullptr : *found;
}

void InfiniteScrollContent::ResetPosition() {
    SetScrolled(0);
    // Stopped before the pass, because the velocity has a say in which records are seen.
    _scrollRect->StopMovement();
    FullUpdate(0, false, true);
}

} // namespace Game::UI
