#pragma once

#include "engine/base/Event.h"
#include "engine/ui/UIBehaviour.h"
#include "ui/widgets/lists/DataProperty.h"
#include "ui/widgets/lists/ListScrollBars.h"
#include "ui/widgets/lists/ScrollRecord.h"

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

class AbstractInfiniteScrollItemView;
class InfiniteScrollSnap;

// A list of any length on the content of a scroll view. A few item views, copies of a template, show those records that
// are seen. Records may have different sizes; the list moves along one axis. The viewport and the content have their
// pivots in the upper left corner.
class InfiniteScrollContent : public Engine::UIBehaviour {
    REFLECTED(InfiniteScrollContent)

public:
    using ItemView = AbstractInfiniteScrollItemView;
    template <class T>
    using DataProperty = UI::DataProperty<T>;

    // Offsets and saturations of the records are kept when there are as many records as before, unless they are to be
    // reset.
    void SetData(std::vector<ScrollRecord> records, bool resetDataProperties = true, bool updateSnap = true);
    template <class T>
    void SetData(const std::vector<T>& items, bool resetDataProperties = true, bool updateSnap = true) {
        SetData(ScrollRecord::ListOf(items), resetDataProperties, updateSnap);
    }
    // To be called in each frame in which the list is shown.
    void UpdateContent() { Step(true); }
    // Lays out the list and shows its records; with force they are also set again.
    void FullUpdate(float deltaTime, bool force, bool updateSnap);
    void Cleanup();
    void ResetPosition();

    // The records that are seen come in one after the other, within so many seconds.
    void Show(float time);
    void Hide(float time);
    // Brings a record to the start of the view, or to its middle. A list that moves by itself can't be dragged, nor can
    // it afterwards unless enableScroll is given.
    void ScrollTo(int dataIndex, bool immediately, bool enableScroll = true, bool tryToCenter = false,
                  bool addMargin = false);
    void ScrollToBottom(bool immediately);
    // An offset moves the record and all that follow.
    void SetOffset(int dataIndex, float offset, float blendTime = 0, const Engine::AnimationCurve& blendCurve = {});
    void SetSaturate(int dataIndex, float saturate, float blendTime = 0, const Engine::AnimationCurve& blendCurve = {});

    // The view that shows the record, or showed it last; null when there is none.
    ItemView* GetViewByDataIndex(int dataIndex) const;
    // The record's middle, from the content's upper left corner.
    Engine::Vector2 GetItemLocalPosition(int index) const;
    bool IsItemOutsideView(Engine::Vector2 position, Engine::Vector2 size) const;
    // Also in part.
    bool IsSeen(int index) const;
    bool IsSeenWhole(int index) const;

    bool IsBusy() const;
    bool IsShowing() const { return _isShowing; }
    bool IsHiding() const { return _isHiding; }
    bool IsManualScrolling() const { return _isManualScrolling; }
    bool IsScrollRectEnabled() const { return _isScrollRectEnabled; }
    void SetIsScrollRectEnabled(bool value);

    int DataCount() const { return _loopedContent ? DataCountAll() / 3 : DataCountAll(); }
    // An endless list has its records three times.
    int DataCountAll() const { return static_cast<int>(_data.size()); }
    const std::vector<ScrollRecord>& Data() const { return _data; }
    const std::vector<ItemView*>& Items() const { return _items; }
    // Of the first record.
    Engine::Vector2 ItemSize() const { return _places.empty() ? Engine::Vector2() : _places.front().size; }
    Engine::RectTransform& Viewport() const;
    Engine::Vector2 ViewPortHalfSize() const;
    Engine::ScrollRect& ScrollRect() const { return *_scrollRect; }
    // Null when the list doesn't snap.
    InfiniteScrollSnap* Snap() const { return _placeViewsFromStart ? nullptr : _centerSnap; }
    ItemView* ItemViewTemplate() const { return _itemViewTemplate; }
    float Margin() const { return _margin; }
    float Padding() const { return _padding; }
    float AdditionalContentSizeIncrement() const { return _additionalContentSizeIncrement; }
    float StretchContentValue() const { return _stretchContentValue; }
    bool ScaleAndSaturate() const { return _scaleAndSaturate; }
    ListScrollBars& ScrollBars() { return _scrollBars; }

    void Awake() override;

    Engine::Event<> OnDataSet, OnUpdate, onNewItemsAdded, onManualScrollingEnd;
    Engine::Event<int, int> onClick; // the record's index and the view's, -1 for a pinned one

private:
    struct Place {
        Engine::Vector2 size;
        Engine::Vector2 position; // of its middle, from that of the first record, as if the list went both ways
    };

    bool IsHorizontal() const;
    // The part of a vector along the list.
    float Along(Engine::Vector2 vector) const { return IsHorizontal() ? vector.x : vector.y; }
    // How far the content has moved out of the view at its start.
    float Scrolled() const;
    void SetScrolled(float distance);
    // How far it can move; below 0 for a list that is shorter than the view.
    float Farthest() const;
    bool IsDrawn() const;

    void Step(bool updateSnap);
    void UpdateItemsSize();
    void PcShowScrollBars();
    void UpdateScrollRectActive();
    void UpdateItems();
    void AddItem();
    void UpdateContentSize();

    void UpdateViews(bool switchContent);
    void UpdateDebugMarkers();
    // The first record from this one on that is seen; the count when there is none.
    int NextSeen(int from) const;
    Engine::Vector2 ViewPositionOf(int index) const;
    ItemView& TakeFreeItem(int index);
    void ShowRecord(ItemView& view, int index);
    // True when the record is one at which an endless list jumps, in that direction.
    bool IsLoopEnd(int index, bool& moveToScrollBegin);
    void SwitchContentPosition(bool moveToScrollBegin);

    void UpdateShowing();
    void FinishShowing(bool immediately);
    void UpdateHiding();
    void UpdateManualScrolling();
    void EndManualScrolling();
    void StartScrolling(float target, bool immediately, bool enableScroll);
    void UpdatePositionEffects();
    void HandleSnapTargetChanged(ItemView* target);
    void UpdateSortingOrder(int topIndex);
    // Those that are shown, by their records' order.
    std::vector<int> ShownRecords() const;
    // What each of them takes of the time, by the curve.
    static float TimeMultiplier(const Engine::AnimationCurve& curve, std::size_t count, float time);

    Engine::ScrollRect* _scrollRect = nullptr;
    bool _findParentCanvasOnAwake = false;
    Engine::Canvas* _parentCanvas = nullptr; // while it is off, the list rests
    ItemView* _itemViewTemplate = nullptr;
    bool _stretchItemsByWidth = false, _stretchItemsByHeight = false; // to the view
    bool _addMarginToScrollBar = true;
    float _margin = 0; // before the first record and after the last
    float _padding = 10;
    float _additionalContentSizeIncrement = 0;
    bool _placeViewsFromStart = false;
    InfiniteScrollSnap* _centerSnap = nullptr;
    bool _stretchContentToViewport = false; // a short list stands in the middle
    bool _loopedContent = false;

    Engine::SceneObject* _appearingObject = nullptr; // there while records fly in
    Utils::AudioClipPlayer* _itemAppearingAudioPlayer = nullptr;
    // The time curves say how long each record takes, by its share of those that are seen.
    Engine::AnimationCurve _showMovementTimeCurve, _showMovementCurve;
    Engine::AnimationCurve _hideMovementTimeCurve, _hideMovementCurve;
    float _manualScrollTime = 0; // seconds
    Engine::AnimationCurve _manualScrollMovementCurve;

    // By the place in the view, from 0 to 1.
    bool _scaleAndSaturate = false;
    Engine::AnimationCurve _scaleCurve, _alphaCurve, _offsetCurve, _offsetVerticalCurve;
    int _offsetMultiplier = 0, _offsetVerticalMultiplier = 0;
    bool _useGrayScaleCurve = false;
    Engine::AnimationCurve _grayScaleCurve;
    bool _changeSortingOrder = false; // what is in the middle covers its neighbours
    bool _keepDataOnCleanup = false;
    Engine::RectTransform* _debugTransform = nullptr; // for developers: marks the place of every record

    std::vector<ScrollRecord> _data;
    std::vector<Place> _places; // of the records
    Engine::Vector2 _minItemSize, _maxItemSize, _itemSizeSum;
    Engine::Vector2 _measuredView; // for which these hold
    RecordValues _offsets{0}, _saturates{1};
    std::vector<ItemView*> _items, _freeItems;
    std::vector<Engine::RectTransform*> _debugMarkers;
    float _stretchContentValue = 0;
    bool _isScrollRectEnabled = true;
    bool _delayedForceUpdate = false; // the records are new; views get theirs once the list is drawn
    bool _contentPosSwitched = false; // an endless list has just jumped
    ListScrollBars _scrollBars;

    float _timer = 0; // of the record that comes or goes
    bool _isShowing = false, _isHiding = false;
    std::vector<int> _showItems, _hideItems;
    std::size_t _currentShowItem = 0, _hideCount = 0;
    float _showTimeMult = 1, _hideTimeMult = 1;
    bool _isManualScrolling = false, _enableScroll = false;
    float _manualScrollTimer = 0, _manualScrollStart = 0, _manualScrollTarget = 0;
};

} // namespace Game::UI
