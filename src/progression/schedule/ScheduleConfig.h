#pragma once

#include "core/frame/ConfigSingleton.h"
#include "engine/base/Event.h"
#include "progression/schedule/Schedule.h"

#include <map>
#include <unordered_map>
#include <utility>

namespace Game {

// All that is scheduled. It tells which records of a kind are on, which come next and which are over. Answers are kept
// until the moment they can change.
class ScheduleConfig : public Utils::ConfigSingleton<ScheduleConfig> {
    REFLECTED(ScheduleConfig)

public:
    using Entry = Schedule::Entry;
    using Entries = std::vector<const Entry*>;

    struct TimeBounds {
        TimeBounds() = default;
        explicit TimeBounds(const Entry& entry)
            : startTimestamp(entry.StartTimestamp()), endTimestamp(entry.EndTimestamp()) {}
        bool operator==(const TimeBounds&) const = default;

        std::int32_t startTimestamp = 0;
        std::int32_t endTimestamp = 0;
    };

    // Of the kind T and of those derived from it, in the order of the schedule. Filters can be left out of account.
    // Lists of one's own: what is done with an entry may ask anew, and the kept answers change with the clock.
    template <class T>
    Entries GetCurrentEntries(std::int32_t ignoredFilters = 0) const {
        return Lookup(_currentEntriesCache, T::StaticType, ignoredFilters, &ScheduleConfig::FindCurrent);
    }
    template <class T>
    Entries GetNextEntries(std::int32_t ignoredFilters = 0) const {
        return Lookup(_nextEntriesCache, T::StaticType, ignoredFilters, &ScheduleConfig::FindNext);
    }
    template <class T>
    Entries GetPreviousEntries(std::int32_t ignoredFilters = 0) const {
        return Lookup(_previousEntriesCache, T::StaticType, ignoredFilters, &ScheduleConfig::FindPrevious);
    }

    // Of several the first.
    template <class T>
    const Entry* GetCurrentEntry(std::int32_t ignoredFilters = 0) const {
        const Entries& entries =
            Lookup(_currentEntriesCache, T::StaticType, ignoredFilters, &ScheduleConfig::FindCurrent);
        return entries.empty() ? nullptr : entries.front();
    }
    // With its end; the record that stands for none, and no end, when nothing is on.
    template <class T>
    std::pair<T*, std::int32_t> GetCurrentData(std::int32_t ignoredFilters = 0) const {
        const Entry* entry = GetCurrentEntry<T>(ignoredFilters);
        return entry ? std::pair(static_cast<T*>(entry->schedulable), entry->EndTimestamp())
                     : std::pair(GetNullEntry<T>(), Schedule::Never);
    }
    template <class T>
    T* GetCurrentInstance(std::int32_t ignoredFilters = 0) const {
        return GetCurrentData<T>(ignoredFilters).first;
    }
    template <class T>
    TimeBounds GetCurrentTimeBounds(std::int32_t ignoredFilters = 0) const {
        const Entry* entry = GetCurrentEntry<T>(ignoredFilters);
        return entry ? TimeBounds(*entry) : TimeBounds();
    }
    template <class T>
    bool IsActive(std::int32_t ignoredFilters = 0) const {
        return GetCurrentEntry<T>(ignoredFilters) != nullptr;
    }
    template <class T>
    bool IsInactive(std::int32_t ignoredFilters = 0) const {
        return !IsActive<T>(ignoredFilters);
    }
    // Whether it is on, and until when; 0 when it is not.
    template <class T>
    std::pair<bool, std::int32_t> GetInstanceEndTimestamp(const T* record, std::int32_t ignoredFilters = 0) const {
        for (const Entry* entry : GetCurrentEntries<T>(ignoredFilters))
            if (entry->schedulable == record)
                return {true, entry->EndTimestamp()};
        return {false, 0};
    }
    template <class T>
    bool IsInstanceActive(const T* record, std::int32_t ignoredFilters = 0) const {
        return GetInstanceEndTimestamp<T>(record, ignoredFilters).first;
    }
    // The one that comes first, with its start.
    template <class T>
    std::pair<T*, std::int32_t> GetNextData(std::int32_t ignoredFilters = 0) const {
        std::pair<T*, std::int32_t> next(GetNullEntry<T>(), Schedule::Never);
        for (const Entry* entry : GetNextEntries<T>(ignoredFilters))
            if (const std::int32_t start = entry->UpcomingStartTimestamp(); start < next.second)
                next = {static_cast<T*>(entry->schedulable), start};
        return next;
    }
    // The record that stands for none of this kind; null for kinds without one.
    template <class T>
    T* GetNullEntry() const {
        return static_cast<T*>(NullEntry(T::StaticType));
    }
    const Entry* GetEntryById(std::int32_t id) const;

    const Entries& AllEntries() const { return _allEntries; }
    void ClearCaches();
    static bool ValidateUniqueEntryIds(const std::vector<Entry>& entries, std::string& message);

    void OnEnable() override;
    void AfterFieldsRead();

    Engine::Event<> OnChanged; // whenever answers may have changed
    std::vector<Entry> schedule;
    std::vector<Entry> testSchedule;
    std::vector<Entry> releaseSchedule;

private:
    struct CachedEntries {
        Entries entries;
        std::int32_t cacheInvalidationTime = Schedule::Never;
    };
    using CacheKey = std::pair<const Engine::Type*, std::int32_t>;
    using Cache = std::map<CacheKey, CachedEntries>;
    using Find = CachedEntries (ScheduleConfig::*)(const Engine::Type&, std::int32_t) const;

    const Entries& Lookup(Cache& cache, const Engine::Type& type, std::int32_t ignoredFilters, Find find) const;
    CachedEntries FindCurrent(const Engine::Type& type, std::int32_t ignoredFilters) const;
    CachedEntries FindNext(const Engine::Type& type, std::int32_t ignoredFilters) const;
    CachedEntries FindPrevious(const Engine::Type& type, std::int32_t ignoredFilters) const;
    Entries FilterEntries(const Engine::Type& type, std::int32_t filter) const;
    Data::AbstractData* NullEntry(const Engine::Type& type) const;
    void RefillAllEntries();
    void ForgetAnswers() const;

    Entries _allEntries;
    mutable std::int32_t _askedAt = 0; // the last time
    mutable Cache _currentEntriesCache, _nextEntriesCache, _previousEntriesCache;
    mutable std::unordered_map<std::int32_t, const Entry*> _entriesById;
    mutable std::unordered_map<const Engine::Type*, Data::AbstractData*> _nullEntries;
};

} // namespace Game
