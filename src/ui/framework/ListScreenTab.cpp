/*
 * Shows a list in which one entry at a time can unfold a second list with its details. Clicks,
 * links, steps and refreshes all end in ShowItemDataRoutine or HideItemDataRoutine, and whoever
 * starts one of them stops _itemDataRoutine first, so the two don't run against each other. Both
 * work on the same state: _activeDataIndex says where the gap is, _isBusy holds back clicks and
 * steps, and _isUnfolding tells opening from closing. MandatoryInit has to come first, since it
 * fills the list and subscribes the handlers. From then on RefreshItems keeps the open entry open
 * when the data changes, and UpdateLists keeps the details beside it.
 */
#include "ui/framework/ListScreenTab.h"

#include "core/audio/AudioClipPlayer.h"
#include "core/startup/LaunchParams.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ListScreenTab, AbstractScreenTab, FIELD(_itemsContent, Engine::MayBeMissing),
        FIELD(_activeItemContent, Engine::MayBeMissing), FIELD(_itemDataScrollRectTransform, Engine::MayBeMissing),
        FIELD(_itemDataViewportMask, Engine::MayBeMissing), FIELD(_itemDataOffset),
        FIELD(_hideItemDataButton, Engine::MayBeMissing), FIELD(_itemDataShowTime), FIELD(_itemDataHideTime),
        FIELD(_itemDataShowCurve), FIELD(_itemDataHideCurve), FIELD(_itemDataShowAudioPlayer, Engine::MayBeMissing))

void ListScreenTab::MandatoryInit() {
    _itemsData = GetItemsData();
    if (_hideItemDataButton) {
        _hideItemDataButton->SetObjectActive(false);
        _hideItemDataButton->onClick.Add(this, &ListScreenTab::OnHideItemDataButtonClick);
    }
    if (_itemDataViewportMask)
        _itemDataViewportMask->SetEnabled(false);
    if (_itemsContent) {
        _itemsContent->SetData(_itemsData);
        _itemsContent->ResetPosition();
        _itemsContent->onClick.Add(this, [this](int dataIndex, int) { OnItemClick(dataIndex); });
    }
    if (_activeItemContent)
        _activeItemContent->onClick.Add(this, [this](int dataIndex, int) { OnActiveItemClick(dataIndex); });
    if (Toggle() && _activeItemContent) // who presses the tab that is open wants its list
        Toggle()->GetButton()->onClick.Add(this, &ListScreenTab::OnHideItemDataButtonClick);
    OnUpdateEvent.Add(this, &ListScreenTab::UpdateLists);
    OnDisableEvent.Add(this, &ListScreenTab::Leave);
    OnDataChangedEvent.Add(this, &ListScreenTab::RefreshItems);
}

bool ListScreenTab::IsBusy() const {
    const auto isBusy = [](const InfiniteScrollContent* list) {
        return list && list->IsBusy();
    };
    // The lists count only while the tab is enabled, so a list of a hidden tab doesn't make it
    // busy.
    return AbstractScreenTab::IsBusy() || (IsEnabled() && (isBusy(_itemsContent) || isBusy(_activeItemContent)));
}

bool ListScreenTab::MayLeave() {
    const UIManager& menu = *UIManager::Instance();
    // A busy menu still lets go if an enabled list tab of the current screen is unfolding an
    // entry. Closing one does hold the player back, because HideItemDataRoutine clears
    // _isUnfolding at its start while _isBusy stays set.
    return !menu.IsBusy() ||
           (menu.CurrentScreen() && std::ranges::any_of(menu.CurrentScreen()->Tabs(), [](const AbstractScreenTab* tab) {
                const auto* list = tab->Enabled() ? dynamic_cast<const ListScreenTab*>(tab) : nullptr;
                return list && list->_isUnfolding;
            }));
}

void ListScreenTab::Leave() {
    // Closes without the timed waits, because the tab is being disabled.
    HideItemData(true);
    for (InfiniteScrollContent* list : {_activeItemContent, _itemsContent})
        if (list)
            list->Cleanup();
}

void ListScreenTab::UpdateLists() {
    for (InfiniteScrollContent* list : {_itemsContent, _activeItemContent})
        if (list)
            list->UpdateContent();
    // An arrow to the news moves the list also while an entry is open.
    if (_activeDataIndex >= 0 && !_isBusy)
        PlaceItemData(_activeDataIndex);
}

// An index means nothing once the data is replaced, so the open record is copied first and then
// looked up in the new data. If entry 2 is open and a new one comes in before it, the lookup gives
// 3: the list scrolls to 3 and the gap moves from item 3 to item 4. A tab that doesn't override
// GetActiveItemDataIndexByOldData gets -1 and closes its details at each refresh.
void ListScreenTab::RefreshItems() {
    const int before = _activeDataIndex;
    const ScrollRecord open = before < 0 ? ScrollRecord() : _itemsData[before];
    _itemsData = GetItemsData();
    const int index = before < 0 ? before : GetActiveItemDataIndexByOldData(open);
    if (_itemsContent)
        _itemsContent->SetData(_itemsData, index != before); // the gap goes along with the open entry
    if (before < 0)
        return;
    // _activeDataIndex still holds the old place here, which the hide routine needs to find the
    // gap.
    if (index < 0 || static_cast<std::size_t>(index) >= _itemsData.size())
        return HideItemData(true);
    // An unfolding that is still waiting reads this field again afterwards, and so goes on with
    // the new place.
    _activeDataIndex = index;
    if (_itemsContent && index != before) { // the player goes on looking at it
        ScrollToOpen(index, true);
        _itemsContent->SetOffset(index + 1, _itemDataOffset);
    }
    _activeItemData = GetActiveItemData(_itemsData[index]);
    if (_activeItemContent)
        _activeItemContent->SetData(_activeItemData, false);
}

Engine::Routine ListScreenTab::Show() {
    // Not awaited, so the list appears together with the tab and not before it.
    if (_itemsContent)
        _itemsContent->Show(_showTime);
    co_await AbstractScreenTab::Show();
}

void ListScreenTab::OnItemClick(int dataIndex) {
    if (_isBusy)
        return;
    // Noted even if the entry has no details and nothing opens.
    _lastUsedItemIndex = dataIndex;
    if (dataIndex == _activeDataIndex)
        HideItemData(false);
    else
        ActivateItemsData(dataIndex, false, -1);
}

// An entry without details leaves everything as it is, including another entry that is open. The
// index is used unchecked and must lie within _itemsData. An activeDataId of -1 means that no
// particular detail is asked for.
void ListScreenTab::ActivateItemsData(int dataIndex, bool immediately, int activeDataId) {
    if (GetActiveItemData(_itemsData[dataIndex]).empty())
        return;
    _itemDataRoutine.Stop();
    _itemDataRoutine = StartRoutine(ShowItemDataRoutine(dataIndex, immediately, activeDataId));
}

// A piece of the one before it is seen at the edge of the screen, but not between it and what stands beside the list.
void ListScreenTab::ScrollToOpen(int dataIndex, bool immediately) {
    const auto leftOf = [](const Engine::Component& part) {
        return part.GetComponent<Engine::RectTransform>()->WorldCorners()[0].x;
    };
    const auto* list = _itemsContent->GetSceneObject().GetComponentInParent<Engine::ScrollRect>();
    // The 1 allows for rounding. A list that starts at 0 in a tab that starts at 0 is at the edge
    // (0 < 1); one that starts at 200, beside something else, isn't (200 < 1 fails). Without a
    // scroll rect the list counts as being at the edge.
    const bool isAtEdge = !list || leftOf(*list) < leftOf(*this) + 1;
    _itemsContent->ScrollTo(dataIndex, immediately, false, false, isAtEdge);
}

// Closes another open entry first, then opens the gap, waits until it is wide, and only then fills
// and shows the details. With a show time of 0.3 that is two waits of 0.3 seconds, each with a
// frame on top; immediately skips both.
Engine::Routine ListScreenTab::ShowItemDataRoutine(int dataIndex, bool immediately, int activeDataId) {
    if (_activeDataIndex >= 0 && _activeDataIndex != dataIndex) {
        // A copy, since RefreshItems may replace _itemsData during the wait below.
        const ScrollRecord entry = _itemsData[dataIndex];
        // Awaited directly: HideItemData would stop _itemDataRoutine, which is the routine running
        // here.
        co_await HideItemDataRoutine(immediately);
        dataIndex = GetActiveItemDataIndexByOldData(entry); // the list may have changed meanwhile
        // The other entry is closed by now, so stopping here leaves the tab with nothing open.
        if (dataIndex < 0)
            co_return;
    }
    const float time = immediately ? 0 : _itemDataShowTime;
    _isBusy = _isUnfolding = _isLastUsedItemWasActive = true;
    _activeDataIndex = dataIndex;
    if (_itemDataShowAudioPlayer)
        _itemDataShowAudioPlayer->Play();
    if (_hideItemDataButton)
        _hideItemDataButton->SetObjectActive(true);
    if (_itemsContent) {
        // The list can't be scrolled by hand from here on, until HideItemDataRoutine gives that
        // back.
        _itemsContent->SetIsScrollRectEnabled(false);
        ScrollToOpen(dataIndex, immediately);
        // The gap belongs to the item after the entry: entry 3 opens it at item 4.
        _itemsContent->SetOffset(dataIndex + 1, _itemDataOffset, time, _itemDataShowCurve);
    }
    if (!immediately) {
        if (Engine::EventSystem* events = Engine::EventSystem::Current())
            events->BeginAnew(3 * time);
        co_await Engine::Seconds(time);
        co_await Engine::NextFrame();
    }
    if (_itemDataViewportMask)
        _itemDataViewportMask->SetEnabled(true);
    // Its place may have changed meanwhile.
    PlaceItemData(_activeDataIndex);
    // Read by the current index and not by dataIndex, which may be out of date after the wait.
    _activeItemData = GetActiveItemData(_itemsData[_activeDataIndex]);
    if (_activeItemContent) {
        _activeItemContent->ResetPosition();
        _activeItemContent->SetData(_activeItemData);
        _activeItemContent->Show(time);
    }
    // Only after SetData, as the list has to hold the details before it can scroll to one.
    if (activeDataId >= 0)
        ScrollToActiveItem(activeDataId, true, false, true);
    _lastUsedActiveItemIndex = -1;
    if (!immediately) {
        co_await Engine::Seconds(time);
        co_await Engine::NextFrame();
    }
    _isBusy = _isUnfolding = false;
    if (immediately) // a link led here: the way back is by the entry, not by what was selected on an earlier visit
        SelectIn(_itemsContent, _activeDataIndex);
    // Without a wanted detail, -1 becomes 0 and the first one is selected.
    SelectIn(_activeItemContent, std::max(0, activeDataId));
    OnItemShowed.Raise();
}

// Whoever points needs nothing selected. The others go on where it opened.
void ListScreenTab::SelectIn(const InfiniteScrollContent* list, int dataIndex) const {
    if (Engine::EventSystem::IsPointing() || !list || !IsEnabled())
        return;
    // Goes through the item views and not the data, so an entry that no visible view shows at the
    // moment isn't selected.
    for (const AbstractInfiniteScrollItemView* item : list->Items())
        if (item->CanvasEnabled() && item->DataIndex == dataIndex)
            if (auto* button = item->GetSceneObject().GetComponentInChildren<Engine::Selectable>())
                button->Select();
}

void ListScreenTab::PlaceItemData(int dataIndex) {
    if (!_itemsContent || !_itemDataScrollRectTransform)
        return;
    _itemsContent->SetOffset(dataIndex + 1, _itemDataOffset); // a list of another length has no gap any more
    // From the middle of the entry to the middle of the gap. With items 200 wide, a padding of 20
    // and an offset of 600 this is 410: 100 to the entry's edge and half of the 620 behind it.
    const float gap = (_itemsContent->ItemSize().x + _itemDataOffset + _itemsContent->Padding()) / 2;
    // The list's own position is added so that the details move along when it scrolls. Their
    // height stays.
    _itemDataScrollRectTransform->SetAnchoredPosition({_itemsContent->GetItemLocalPosition(dataIndex).x + gap +
                                                           _itemsContent->GetRectTransform().AnchoredPosition().x,
                                                       _itemDataScrollRectTransform->AnchoredPosition().y});
}

void ListScreenTab::HideItemData(bool immediately) {
    if (_activeDataIndex < 0)
        return;
    // An unfolding that is under way ends here, so it can't go on after the entry has been closed.
    _itemDataRoutine.Stop();
    _itemDataRoutine = StartRoutine(HideItemDataRoutine(immediately));
}

// Undoes the unfolding in reverse: the details go first, then the gap closes, then the list can be
// scrolled again. ShowItemDataRoutine and StepRoutine await it as a part of their own.
Engine::Routine ListScreenTab::HideItemDataRoutine(bool immediately) {
    const float time = immediately ? 0 : _itemDataHideTime;
    _isBusy = true;
    _isUnfolding = false;
    if (_hideItemDataButton)
        _hideItemDataButton->SetObjectActive(false);
    if (_activeItemContent) {
        _activeItemContent->Hide(time);
        if constexpr (LaunchParams::IsPCVersion)
            _activeItemContent->ScrollBars().ScrollBarSetActive(false, false);
    }
    if (!immediately) {
        co_await Engine::Seconds(time);
        co_await Engine::NextFrame();
    }
    // _activeDataIndex is read after the wait, so the gap closes where a refresh may have moved
    // it.
    if (_itemsContent)
        _itemsContent->SetOffset(_activeDataIndex + 1, 0, time, _itemDataHideCurve);
    if (!immediately) {
        co_await Engine::Seconds(time);
        co_await Engine::NextFrame();
    }
    if (_itemsContent)
        _itemsContent->SetIsScrollRectEnabled(true);
    if (_itemDataViewportMask)
        _itemDataViewportMask->SetEnabled(false);
    // Cleared only now, since closing the gap needs it, but before OnItemHid, whose listeners then
    // find no open entry.
    _activeDataIndex = -1;
    _isLastUsedItemWasActive = _isBusy = false;
    if (_activeItemContent)
        _activeItemContent->Cleanup();
    OnItemHid.Raise();
}

void ListScreenTab::OnBackButtonClicked() {
    if (_activeDataIndex >= 0)
        HideItemData(false);
    else
        AbstractScreenTab::OnBackButtonClicked();
}

void ListScreenTab::OnStep(Engine::MoveDirection direction) {
    // While something opens or closes a step is dropped, not kept for later.
    if (_activeDataIndex < 0 || _isBusy)
        return;
    _itemDataRoutine.Stop();
    _itemDataRoutine = StartRoutine(StepRoutine(direction));
}

Engine::Routine ListScreenTab::StepRoutine(Engine::MoveDirection direction) {
    // Waits until the gap is closed and then passes the same direction on to what is selected, so
    // the player's step isn't lost to the closing.
    co_await HideItemDataRoutine(false);
    if (const Engine::EventSystem* events = Engine::EventSystem::Current())
        Engine::EventSystem::Execute(events->Selected(), &Engine::IMoveHandler::OnMove, direction);
}

// Serves the hide button as well as a press on the tab's own toggle. With nothing open it has no
// effect.
void ListScreenTab::OnHideItemDataButtonClick() {
    if (!UIManager::Instance()->IsBusy())
        HideItemData(false);
}

void ListScreenTab::ScrollToActiveItem(int activeDataIndex, bool immediately, bool enableScroll, bool tryToCenter) {
    if (_activeItemContent)
        _activeItemContent->ScrollTo(activeDataIndex, immediately, enableScroll, tryToCenter);
}

} // namespace Game::UI
