#pragma once

#include "engine/scene/Component.h"

namespace Game::UI {

class AbstractInfiniteScrollItemView;
class InfiniteScrollContent;

// One record of a list that never leaves the view: while it is scrolled out, a copy stands at the edge behind which it
// is. For lists that move up and down. The copy is a child of the list's viewport.
class PinnedItemView : public Engine::Component {
    REFLECTED(PinnedItemView)

public:
    // After each SetData of the list; -1 for none.
    void SetIndex(int dataIndex);
    // The same record, which reads otherwise now.
    void ShowAnew() { SetIndex(_index); }
    // In each frame, after the list's own UpdateContent.
    void UpdateView();

    void Awake() override;

private:
    InfiniteScrollContent* _list = nullptr;
    AbstractInfiniteScrollItemView* _view = nullptr;

    int _index = -1;
};

} // namespace Game::UI
