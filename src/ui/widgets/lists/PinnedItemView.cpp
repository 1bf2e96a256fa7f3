/*
 * Keeps a copy of one list record at the viewport's edge while the record itself is scrolled out.
 * SetIndex chooses the record, and UpdateView places the copy and hides it once the record is in
 * view. Clicks on the copy are raised on the list under the record's index.
 */
#include "ui/widgets/lists/PinnedItemView.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

REFLECT(PinnedItemView, Engine::Component, FIELD(_list), FIELD(_view))

// A click on the copy is one on the record.
void PinnedItemView::Awake() {
    _view->onClick.Add(this, [this] { _list->onClick.Raise(_index, -1); });
}

void PinnedItemView::SetIndex(int dataIndex) {
    _index = dataIndex < _list->DataCountAll() ? dataIndex : -1;
    // A hidden copy isn't filled here; UpdateView does that when it comes into view.
    if (_index >= 0 && _view->CanvasEnabled())
        _view->SetData(_list->Data()[_index]);
    UpdateView();
}

void PinnedItemView::UpdateView() {
    if (_index < 0 || _index >= _list->DataCountAll())
        return _view->SetShown(false);
    Engine::RectTransform& shape = _view->GetRectTransform();
    shape.SetSizeDelta({_list->ItemSize().x, shape.SizeDelta().y}); // lists may stretch theirs
    const float half = shape.Size().y / 2;
    Engine::Vector2 place = _list->GetItemLocalPosition(_index) + _list->GetRectTransform().AnchoredPosition();
    // Clamps the copy's middle to the viewport: with heights of 600 and 100 the range is -50 to
    // -550, so a record at 30 gets a copy at -50, while one at -300 needs none.
    const float seen = std::max(std::min(place.y, -half), half - _list->Viewport().Size().y);
    const bool isShown = std::abs(seen - place.y) > 0.5f;
    if (isShown && !_view->CanvasEnabled())
        _view->SetData(_list->Data()[_index]); // hidden views let go of their pictures
    _view->SetShown(isShown);
    place.y = seen;
    shape.SetAnchoredPosition(place);
}

} // namespace Game::UI
