/*
 * Calls registered behaviours from three arrays, for frame, fixed-step and late updates. A
 * behaviour stores its own place in each array, negative while it isn't registered there, so
 * adding and removing need no search. The engine's calls walk their array from the front and hand
 * the time to a behaviour just before its call.
 */
#include "core/frame/UpdateManager.h"

#include "core/frame/FastBehaviour.h"
#include "engine/world/Time.h"

namespace Utils {

REFLECT(UpdateManager, Engine::Component)

UpdateManager::UpdateManager()
    : _updates(new FastBehaviour* [Capacity] {}), _fixedUpdates(new FastBehaviour* [Capacity] {}),
      _lateUpdates(new FastBehaviour* [Capacity] {}) {}

// Index picks which of the behaviour's places belongs to these entries; array, count and index
// must be of the same kind. A second add does nothing, and a full array leaves the place negative,
// so a later Remove does nothing either.
template <int FastBehaviour::* Index>
void UpdateManager::Add(Entries& entries, int& count, FastBehaviour& behaviour) {
    if (behaviour.*Index >= 0)
        return;
    if (count == Capacity) {
        Engine::Log::Error("{0} gets no calls: {1} components are registered already", behaviour, Capacity);
        return;
    }
    behaviour.*Index = count;
    entries[count++] = &behaviour;
}

// With entries A, B, C, removing A puts C at 0 and leaves A at -1: the order isn't kept.
template <int FastBehaviour::* Index>
void UpdateManager::Remove(Entries& entries, int& count, FastBehaviour& behaviour) {
    const int place = behaviour.*Index;
    if (place < 0)
        return;
    FastBehaviour*& last = entries[--count];
    last->*Index = place;
    entries[place] = last;
    last = nullptr;
    // Comes last: when the behaviour was itself the last entry, its old place has just been
    // written back to it.
    behaviour.*Index = -1;
}

void UpdateManager::AddUpdate(FastBehaviour& behaviour) {
    Add<&FastBehaviour::updateIndex>(_updates, _updatesCount, behaviour);
}

void UpdateManager::AddFixedUpdate(FastBehaviour& behaviour) {
    Add<&FastBehaviour::fixedUpdateIndex>(_fixedUpdates, _fixedUpdatesCount, behaviour);
}

void UpdateManager::AddLateUpdate(FastBehaviour& behaviour) {
    Add<&FastBehaviour::lateUpdateIndex>(_lateUpdates, _lateUpdatesCount, behaviour);
}

void UpdateManager::RemoveUpdate(FastBehaviour& behaviour) {
    Remove<&FastBehaviour::updateIndex>(_updates, _updatesCount, behaviour);
}

void UpdateManager::RemoveFixedUpdate(FastBehaviour& behaviour) {
    Remove<&FastBehaviour::fixedUpdateIndex>(_fixedUpdates, _fixedUpdatesCount, behaviour);
}

void UpdateManager::RemoveLateUpdate(FastBehaviour& behaviour) {
    Remove<&FastBehaviour::lateUpdateIndex>(_lateUpdates, _lateUpdatesCount, behaviour);
}

// The count is read again before each entry: calls may add and remove entries.
void UpdateManager::Update() {
    const float frameTime = Engine::Time::DeltaTime();
    // A behaviour registered by one of these calls lands at the end and still gets its own call in
    // this pass.
    for (int i = 0; i < _updatesCount; ++i) {
        FastBehaviour* behaviour = _updates[i];
        behaviour->deltaTime = frameTime;
        behaviour->OnUpdateEvent();
    }
}

void UpdateManager::FixedUpdate() {
    const float stepTime = Engine::Time::FixedDeltaTime();
    for (int i = 0; i < _fixedUpdatesCount; ++i) {
        FastBehaviour* behaviour = _fixedUpdates[i];
        behaviour->fixedDeltaTime = stepTime;
        behaviour->OnFixedUpdateEvent();
    }
}

void UpdateManager::LateUpdate() {
    const float frameTime = Engine::Time::DeltaTime();
    for (int i = 0; i < _lateUpdatesCount; ++i) {
        FastBehaviour* behaviour = _lateUpdates[i];
        behaviour->deltaTime = frameTime;
        behaviour->OnLateUpdateEvent();
    }
}

} // namespace Utils
