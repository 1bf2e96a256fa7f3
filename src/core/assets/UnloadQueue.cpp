#include "core/assets/AssetReferenceHelper.h"
#include "core/assets/GameResources.h"

#include <algorithm>
#include <limits>

namespace Game {

namespace {

constexpr float never = std::numeric_limits<float>::max();

} // namespace

GameResources::UnloadQueue::UnloadQueue() : _timers(CAPACITY_INCREMENT, never), _references(CAPACITY_INCREMENT) {}

void GameResources::UnloadQueue::Enqueue(const Engine::AssetReference& reference, float releaseTime) {
    if (_itemsAmount == _capacity)
        Extend();
    const auto slot = static_cast<std::size_t>(_nextFreeIndex);
    _timers[slot] = releaseTime;
    _references[slot] = &reference;
    ++_itemsAmount;
    _nextFreeIndex = (_nextFreeIndex + 1) % _capacity;
}

const Engine::AssetReference* GameResources::UnloadQueue::Dequeue() {
    if (_itemsAmount == 0) {
        Engine::Log::Error("Unload queue item removal failed");
        return nullptr;
    }
    const auto slot = static_cast<std::size_t>(_firstIndex);
    _timers[slot] = never;
    --_itemsAmount;
    _firstIndex = (_firstIndex + 1) % _capacity;
    return std::exchange(_references[slot], nullptr);
}

void GameResources::UnloadQueue::Extend() {
    Engine::Log::Warning("Unload queue is too small ({0}), extending by {1}", _capacity, CAPACITY_INCREMENT);
    // The oldest entry moves to the front, so that the new slots follow the newest one.
    std::ranges::rotate(_timers, _timers.begin() + _firstIndex);
    std::ranges::rotate(_references, _references.begin() + _firstIndex);
    _firstIndex = 0;
    _nextFreeIndex = _capacity;
    _capacity += CAPACITY_INCREMENT;
    _timers.resize(static_cast<std::size_t>(_capacity), never);
    _references.resize(static_cast<std::size_t>(_capacity));
}

std::string GameResources::UnloadQueue::GenerateStatusString(bool forcedFull) const {
    std::string text = "[UNLOAD QUEUE STATUS]";
    if (_itemsAmount == 0 && !forcedFull)
        return text + " unload queue is empty\n";
    text += Engine::Format(" capacity: {0}, itemsAmount: {1}, firstIndex: {2}, nextFreeIndex: {3}", _capacity,
                           _itemsAmount, _firstIndex, _nextFreeIndex);
    const int listed =
        _firstIndex < _nextFreeIndex ? _nextFreeIndex - _firstIndex : _capacity - _firstIndex + _nextFreeIndex;
    for (int i = 0; i < listed; ++i) {
        const auto slot = static_cast<std::size_t>((_firstIndex + i) % _capacity);
        text += Engine::Format(" [{0}] {1}:{2}\n", slot, _timers[slot],
                               _references[slot] ? Addressables::AssetReferenceHelper::ToString(*_references[slot])
                                                 : "NULL");
    }
    return text;
}

} // namespace Game
