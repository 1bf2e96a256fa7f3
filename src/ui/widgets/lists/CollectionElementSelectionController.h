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

    const T& Current() const { return _collection[_current]; }

    void Left() {
        int index = 0;
        if (TryFindLeftElement(index))
            GoTo(index);
    }
    void Right() {
        int index = 0;
        if (TryFindRightElement(index))
            GoTo(index);
    }
    // From one that can't be selected any more to the next one, or else to one before it.
    void LeaveInactive() {
        int index = 0;
        if (!_collection.empty() && !_isActive(Current()) && (TryFindRightElement(index) || TryFindLeftElement(index)))
            GoTo(index);
    }
    // To the first one, without a word.
    void Restart() {
        int index = 0;
        if (Find(0, 1, index))
            _current = index;
    }

    // The nearest one on that side; null, and the index -1, when there is none.
    const T* TryFindLeftElement(int& index) const { return Find(_current - 1, -1, index); }
    const T* TryFindRightElement(int& index) const { return Find(_current + 1, 1, index); }

    Engine::Event<const T&, const T&> SelectionChange; // the one before and the new one

private:
    const T* Find(int from, int step, int& index) const {
        for (index = from; index >= 0 && index < static_cast<int>(_collection.size()); index += step)
            if (const T& element = _collection[index]; _isActive(element))
                return &element;
        index = -1;
        return nullptr;
    }
    void GoTo(int index) {
        const int before = std::exchange(_current, index);
        SelectionChange.Raise(_collection[before], Current());
    }

    Predicate _isActive;
    std::vector<T> _collection;
    int _current = 0;
};

} // namespace Game::UI
