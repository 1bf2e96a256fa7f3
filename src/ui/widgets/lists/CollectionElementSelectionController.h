#pragma once

#include "engine/base/Event.h"

#include <utility>
#include <vector>

namespace Game::UI {

// Walks through a list that is not empty, over those elements that can be selected.
template <class T>
class CollectionElementSelectionController {
public:
    using Predicate = Engine::Function<bool(const T&)>;

    explicit CollectionElementSelectionController(std::vector<T> collection)
        : CollectionElementSelectionController([](const T&) { return true; }, std::move(collection)) {}
    CollectionElementSelectionController(Predicate isActive, std::vector<T> collection)
        : _isActive(std::move(isActive)), _collection(std::move(collection)) {}

    const T& Current() const { return _collection[static_cast<std::size_t>(_current)]; }

    void Left() { Step(-1); }
    void Right() { Step(1); }
    // To the first one, without a word.
    void Restart() {
        if (const int first = Find(0, 1); first >= 0)
            _current = first;
    }

    Engine::Event<const T&, const T&> SelectionChange; // the one before and the new one

private:
    // -1 when there is none from there on.
    int Find(int from, int step) const {
        for (int i = from; i >= 0 && i < static_cast<int>(_collection.size()); i += step)
            if (_isActive(_collection[static_cast<std::size_t>(i)]))
                return i;
        return -1;
    }
    void Step(int step) {
        const int found = Find(_current + step, step);
        if (found < 0)
            return;
        const int before = std::exchange(_current, found);
        SelectionChange.Raise(_collection[static_cast<std::size_t>(before)], Current());
    }

    Predicate _isActive;
    std::vector<T> _collection;
    int _current = 0;
};

} // namespace Game::UI
