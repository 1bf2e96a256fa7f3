#pragma once

#include "core/frame/Singletons.h"
#include "progression/schedule/ScheduleConfig.h"

#include <algorithm>
#include <memory>

namespace Game::Managers {

// Tells when what is scheduled changes. Whoever asks gets the answer of now, and hears of every later one.
class ScheduleManager : public Utils::SingletonCrossSceneAutoCreate<ScheduleManager> {
    REFLECTED(ScheduleManager)

public:
    using Entry = Schedule::Entry;
    using Entries = ScheduleConfig::Entries;

    class AbstractEntryManager {
    public:
        virtual ~AbstractEntryManager() = default;
        // Tells what changed; gives the time at which the answer can change next.
        virtual std::int32_t Update() = 0;
    };

    // For the records of one kind.
    template <class T>
    class EntriesManager : public AbstractEntryManager {
    public:
        explicit EntriesManager(std::int32_t ignoredFilters) : _ignoredFilters(ignoredFilters) {}

        const Entry* CurrentEntry() const { return _currentEntry; }
        T* CurrentInstance() const { return _currentInstance; }
        std::int32_t Update() override;

        Engine::Event<const Entry*> OnEntryUpdate;                    // with the one that ends first
        Engine::Event<T*> OnInstanceUpdate;                           // with that of the entry that ends first
        Engine::Event<const Entries&> OnEntriesGroupUpdate;           // in the order of their ends
        Engine::Event<const std::vector<T*>&> OnInstancesGroupUpdate; // in the order of their ends

    private:
        using TimeBounds = ScheduleConfig::TimeBounds;

        std::int32_t _ignoredFilters;
        const Entry* _currentEntry = nullptr;
        T* _currentInstance = nullptr;
        TimeBounds _currentEntryBounds;
        Entries _currentEntriesGroup;
        std::vector<T*> _currentInstancesGroup;
        std::vector<TimeBounds> _currentGroupBounds;
    };

    // To subscribe to its events and to ask it.
    template <class T>
    EntriesManager<T>& GetManager(std::int32_t ignoredFilters = 0) {
        auto& manager = _managers[{&T::StaticType, ignoredFilters}];
        if (!manager) {
            manager = std::make_unique<EntriesManager<T>>(ignoredFilters);
            UpdateAndEnqueueManager(*manager);
        }
        return static_cast<EntriesManager<T>&>(*manager);
    }

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    void UpdateAndEnqueueManager(AbstractEntryManager& manager);
    void UpdateManagersQueue();
    void ResetManagers();

    std::map<std::pair<const Engine::Type*, std::int32_t>, std::unique_ptr<AbstractEntryManager>> _managers;
    std::multimap<std::int32_t, AbstractEntryManager*> _managersQueue; // by the time of their next update
};

template <class T>
std::int32_t ScheduleManager::EntriesManager<T>::Update() {
    const ScheduleConfig& config = ScheduleConfig::Instance();
    // Of equal ends the schedule's order holds.
    std::multimap<std::int32_t, const Entry*> byEnd;
    for (const Entry* entry : config.GetCurrentEntries<T>(_ignoredFilters))
        byEnd.emplace(entry->EndTimestamp(), entry);
    Entries entries;
    std::vector<T*> instances; // a newer configuration may have others in the same entries
    std::vector<TimeBounds> bounds;
    for (const auto& [end, entry] : byEnd) {
        entries.push_back(entry);
        instances.push_back(static_cast<T*>(entry->schedulable));
        bounds.emplace_back(*entry);
    }
    const Entry* first = entries.empty() ? nullptr : entries.front();
    T* firstInstance = instances.empty() ? nullptr : instances.front();
    const TimeBounds firstBounds = bounds.empty() ? TimeBounds() : bounds.front();
    const bool isEntryNew =
        first != _currentEntry || firstInstance != _currentInstance || firstBounds != _currentEntryBounds;
    const bool isGroupNew =
        entries != _currentEntriesGroup || instances != _currentInstancesGroup || bounds != _currentGroupBounds;

    _currentEntry = first;
    _currentInstance = firstInstance;
    _currentEntryBounds = firstBounds;
    std::int32_t next = Schedule::Never;
    for (const TimeBounds& one : bounds)
        next = std::min(next, one.endTimestamp == Schedule::Never ? Schedule::Never : one.endTimestamp + 1);
    for (const Entry* entry : config.GetNextEntries<T>(_ignoredFilters))
        next = std::min(next, entry->UpcomingStartTimestamp());
    if (isGroupNew) {
        _currentEntriesGroup = entries;
        _currentGroupBounds = bounds;
        _currentInstancesGroup = instances;
    }
    if (isEntryNew) {
        OnEntryUpdate.Raise(_currentEntry);
        OnInstanceUpdate.Raise(_currentInstance);
    }
    if (isGroupNew) {
        OnEntriesGroupUpdate.Raise(_currentEntriesGroup);
        OnInstancesGroupUpdate.Raise(_currentInstancesGroup);
    }
    return next;
}

} // namespace Game::Managers
