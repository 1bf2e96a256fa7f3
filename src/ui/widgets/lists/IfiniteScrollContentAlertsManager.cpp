/*
 * Decides after each content update which record the arrow at either end should lead to, and shows
 * or hides the arrows accordingly. It collects the visible records, or the snap target alone, and
 * searches outwards from them for the nearest alert. The results stay in the map until the next
 * update, and a tap scrolls to the index stored there.
 */
#include "ui/widgets/lists/IfiniteScrollContentAlertsManager.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/ScrollRect.h"
#include "ui/framework/ArrowAlert.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"

#include <algorithm>

namespace Game::UI {

REFLECT(IfiniteScrollContentAlertsManager, Engine::Component, FIELD(_alsoWithoutNews),
        FIELD(_useSnapTargetAsVisibleElement), FIELD(_content), FIELD(_forwardArrowAlert), FIELD(_backwardsArrowAlert))

void IfiniteScrollContentAlertsManager::Awake() {
    using Self = IfiniteScrollContentAlertsManager;
    _content->OnUpdate.Add(this, &Self::HandleContentUpdate);
    if (InfiniteScrollSnap* snap = _content->Snap())
        snap->onSnapTargetChanged.Add(this, &Self::HandleSnapTarget);
    _forwardArrowAlert->OnClick.Add(this, &Self::HandleForwardClick);
    _backwardsArrowAlert->OnClick.Add(this, &Self::HandleBackwardsClick);
}

void IfiniteScrollContentAlertsManager::HandleSnapTarget(AbstractInfiniteScrollItemView* target) {
    _map.snapTargetIndex = target ? target->DataIndex : -1;
}

void IfiniteScrollContentAlertsManager::HandleContentUpdate() {
    FindAlerts();
    Show(*_forwardArrowAlert, _map.forwardAlertIndex);
    Show(*_backwardsArrowAlert, _map.backAlertIndex);
}

void IfiniteScrollContentAlertsManager::Show(ArrowAlert& arrow, int index) const {
    arrow.SetActive(index != -1, false);
    // An arrow can also be shown for a record without an alert, so the news mark is set
    // separately.
    if (index != -1)
        arrow.SetNews(_content->Data()[index].HasAlert());
}

void IfiniteScrollContentAlertsManager::FindAlerts() {
    // Reset first, so that the early return below leaves both arrows hidden.
    _map.forwardAlertIndex = _map.backAlertIndex = -1;
    _map.visibleIndexes.clear();
    if (_useSnapTargetAsVisibleElement)
        _map.visibleIndexes.push_back(_map.snapTargetIndex);
    else
        for (const AbstractInfiniteScrollItemView* item : _content->Items())
            if (item->CanvasEnabled())
                _map.visibleIndexes.push_back(item->DataIndex);
    if (_map.visibleIndexes.empty())
        return;
    auto [first, last] = std::ranges::minmax(_map.visibleIndexes);
    const std::vector<ScrollRecord>& records = _content->Data();
    const int count = _content->DataCountAll();
    // The edge of the view may hide the news of the one that it cuts.
    if (!_useSnapTargetAsVisibleElement && first < last && last < count) {
        // Moves the bounds inwards by one for a cut record, so the search includes it. With 3 to 6
        // visible and both ends cut, the search goes back from 3 and forward from 6.
        first += !_content->IsSeenWhole(first);
        last -= !_content->IsSeenWhole(last);
    }
    const auto hasAlert = [&](int index) {
        return records[index].HasAlert();
    };
    // After the list has shrunk, views may still hold indexes beyond its end. The limit keeps the
    // search within the records.
    for (int index = std::min(first, count) - 1; index >= 0 && _map.backAlertIndex == -1; --index)
        if (hasAlert(index))
            _map.backAlertIndex = index;
    for (int index = last + 1; index < count && _map.forwardAlertIndex == -1; ++index)
        if (hasAlert(index))
            _map.forwardAlertIndex = index;
    if (!_alsoWithoutNews || !_content->IsScrollRectEnabled()) // or on its way
        return;
    const Engine::RectTransform& row = *_content->ScrollRect().content;
    // The lengths hidden on either side: a row of 1000 at -300 in a viewport of 600 has 300 before
    // and 100 after. A rest of up to 1 counts as the end.
    const float before = -row.AnchoredPosition().x, after = row.Size().x - before - _content->Viewport().Size().x;
    // Only fills in where no alert was found, so real news keep precedence over the neighbouring
    // record.
    if (_map.forwardAlertIndex == -1 && after > 1)
        _map.forwardAlertIndex = std::min(last + 1, count - 1);
    if (_map.backAlertIndex == -1 && before > 1)
        _map.backAlertIndex = std::max(first - 1, 0);
}

void IfiniteScrollContentAlertsManager::GoTo(int index) {
    _content->ScrollTo(index, false, true, true);
}

} // namespace Game::UI
