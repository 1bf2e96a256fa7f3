/*
 * Answers which entries of a kind are on, coming or over, and keeps each answer for as long as it
 * holds. A query goes through Lookup, which returns a kept answer or calls one of the Find
 * methods; these filter the entries and work out the last second for which the result may be kept.
 * Lists and answers hold pointers into the schedule vectors, so a change to those vectors calls
 * for AfterFieldsRead before the next query. Changes of the account or a patch drop the answers
 * and raise OnChanged.
 */
#include "progression/schedule/ScheduleConfig.h"

#include "account/Account.h"
#include "config/model/ContentCheck.h"
#include "config/patch/DataUpdateManager.h"
#include "core/startup/LaunchParams.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "meta/ServerTime.h"

#include <algorithm>
#include <set>
#include <utility>

namespace Game {

using Filter = Schedule::EntryFilter;

REFLECT(ScheduleConfig, Engine::ConfigAsset, FIELD(schedule), FIELD(testSchedule), FIELD(releaseSchedule))

namespace {

const Data::ContentCheck uniqueIds(+[](const ScheduleConfig& config, std::string& message) {
    for (const auto* entries : {&config.schedule, &config.testSchedule, &config.releaseSchedule})
        if (!ScheduleConfig::ValidateUniqueEntryIds(*entries, message))
            return false;
    return true;
});

const Data::ContentCheck beginnings(+[](const ScheduleConfig& config, std::string& message) {
    for (const auto* entries : {&config.schedule, &config.testSchedule, &config.releaseSchedule})
        for (const Schedule::Entry& entry : *entries) {
            const auto isFollowed = [&entry](const std::vector<Schedule::Entry>& others) {
                return std::ranges::count(others, entry.FolloweeId(), &Schedule::Entry::id) > 0;
            };
            // Entries with a cycle are left out, as their end comes from the clock and not from
            // the fixed dates.
            const bool isRange =
                entry.Uses(Filter::DateRange) && !entry.Uses(Filter::WeeklyCycle | Filter::MonthlyCycle);
            // A followee has to be in the common schedule or in the entry's own list, because the
            // test and release lists are never loaded together.
            if ((isRange && entry.EndTimestamp() < entry.StartTimestamp()) ||
                (entry.Uses(Filter::FolloweeId) && !isFollowed(config.schedule) && !isFollowed(*entries))) {
                message = Engine::Format("entry {0} never begins", entry.id);
                return false;
            }
        }
    return true;
});

} // namespace

void ScheduleConfig::OnEnable() {
    AfterFieldsRead();
    // The filters read the player's level, rating and own starts, so a change of the account can
    // make a kept answer wrong before its time is up.
    DataUpdateManager::OnPatchApplied().Add(this, &ScheduleConfig::ClearCaches);
    Account::OnChanged().Add(this, &ScheduleConfig::ClearCaches);
}

void ScheduleConfig::AfterFieldsRead() {
    // The pointers are renewed first and the answers dropped after, since the old answers may
    // point to entries that are gone.
    RefillAllEntries();
    ForgetAnswers();
}

void ScheduleConfig::RefillAllEntries() {
    _allEntries.clear();
    // The common entries come first, and this order decides which one GetCurrentEntry picks when
    // several are on.
    for (const auto* entries : {&schedule, LaunchParams::ReleaseVersion ? &releaseSchedule : &testSchedule})
        for (const Entry& entry : *entries)
            _allEntries.push_back(&entry);
}

void ScheduleConfig::ForgetAnswers() const {
    // The records that stand for none are kept, as they depend on neither the clock nor the
    // account.
    for (Cache* cache : {&_currentEntriesCache, &_nextEntriesCache, &_previousEntriesCache})
        cache->clear();
    _entriesById.clear();
}

void ScheduleConfig::ClearCaches() {
    // This comes before the event, so that listeners who ask at once get fresh answers.
    ForgetAnswers();
    OnChanged.Raise();
}

ScheduleConfig::Entries ScheduleConfig::FilterEntries(const Engine::Type& type, std::int32_t filter) const {
    Entries kept;
    for (const Entry* entry : _allEntries)
        if (entry->schedulable && entry->schedulable->GetType().IsA(type) && entry->PassesFilter(filter))
            kept.push_back(entry);
    return kept;
}

const ScheduleConfig::Entries& ScheduleConfig::Lookup(Cache& cache, const Engine::Type& type,
                                                      std::int32_t ignoredFilters, Find find) const {
    const std::int32_t now = Meta::ServerTime::UtcNowTimestamp();
    // The exchange also stores the new time, so each query is measured against the one before it.
    if (now < std::exchange(_askedAt, now)) // the clock was wrong, and so may be the answers
        ForgetAnswers();
    const CacheKey key(&type, ignoredFilters);
    const auto known = cache.find(key);
    if (known != cache.end() && now <= known->second.cacheInvalidationTime)
        return known->second.entries;
    // The reference points into the cache and holds only until the answer is replaced or
    // forgotten, which is why the public lists are copies.
    return (cache[key] = (this->*find)(type, ignoredFilters)).entries;
}

ScheduleConfig::CachedEntries ScheduleConfig::FindCurrent(const Engine::Type& type, std::int32_t ignoredFilters) const {
    // What is on now stays the answer until one of these ends or another begins. If the next start
    // is 500, the answer is kept through 499 and sought anew at 500.
    CachedEntries found{FilterEntries(type, Filter::All & ~ignoredFilters)};
    for (const Entry* entry : found.entries)
        if (entry->IsTimeLimited())
            found.cacheInvalidationTime = std::min(found.cacheInvalidationTime, entry->EndTimestamp());
    // Found afresh, as a kept answer may still hold what begins in this very second.
    for (const Entry* entry : FindNext(type, ignoredFilters).entries)
        found.cacheInvalidationTime = std::min(found.cacheInvalidationTime, entry->UpcomingStartTimestamp() - 1);
    return found;
}

ScheduleConfig::CachedEntries ScheduleConfig::FindNext(const Engine::Type& type, std::int32_t ignoredFilters) const {
    CachedEntries found;
    const std::int32_t now = Meta::ServerTime::UtcNowTimestamp();
    // This mask leaves out the date range, duration, followee and weekly filters, which would turn
    // away entries that have yet to begin.
    for (const Entry* entry : FilterEntries(type, Filter::NextEntriesFilter & ~ignoredFilters)) {
        const std::int32_t start = entry->UpcomingStartTimestamp();
        // A start that isn't ahead belongs to an entry that won't come again. A weekly entry that
        // is on now stays in the list with next week's start, and one whose start is unknown stays
        // with Never.
        if (!entry->IsTimeLimited() || start <= now)
            continue;
        found.entries.push_back(entry);
        found.cacheInvalidationTime = std::min(found.cacheInvalidationTime, start);
    }
    return found;
}

ScheduleConfig::CachedEntries ScheduleConfig::FindPrevious(const Engine::Type& type,
                                                           std::int32_t ignoredFilters) const {
    CachedEntries found;
    const std::int32_t now = Meta::ServerTime::UtcNowTimestamp();
    for (const Entry* entry : FilterEntries(type, Filter::PreviousEntriesFilter & ~ignoredFilters)) {
        // For an entry with only a weekly cycle this is always ahead, so such an entry never
        // counts as over.
        const std::int32_t end = entry->EndTimestamp();
        if (!entry->IsTimeLimited())
            continue;
        // The answer grows when the next one ends.
        if (end <= now)
            found.entries.push_back(entry);
        else
            found.cacheInvalidationTime = std::min(found.cacheInvalidationTime, end - 1);
    }
    return found;
}

const Schedule::Entry* ScheduleConfig::GetEntryById(std::int32_t id) const {
    // The index is built on the first question after ForgetAnswers has emptied it. If two lists
    // share an id, the entry from the test or release list replaces the common one.
    if (_entriesById.empty())
        for (const Entry* entry : _allEntries)
            _entriesById[entry->id] = entry;
    const auto found = _entriesById.find(id);
    return found == _entriesById.end() ? nullptr : found->second;
}

Data::AbstractData* ScheduleConfig::NullEntry(const Engine::Type& type) const {
    // Null goes in first, so a kind without such a record is remembered too, and no new instance
    // is made each time it is asked for.
    const auto [known, isNew] = _nullEntries.try_emplace(&type, nullptr);
    if (isNew)
        if (auto* fresh = dynamic_cast<ISchedulable*>(type.create ? Engine::ConfigAsset::Create(type) : nullptr))
            known->second = fresh->Init();
    return known->second;
}

bool ScheduleConfig::ValidateUniqueEntryIds(const std::vector<Entry>& entries, std::string& message) {
    // Being a set, duplicates names each id once and in rising order: ids 7, 3, 7, 3, 7 are
    // reported as 3 7.
    std::set<std::int32_t> ids, duplicates;
    for (const Entry& entry : entries)
        if (!ids.insert(entry.id).second)
            duplicates.insert(entry.id);
    if (duplicates.empty())
        return true;
    message = "Found duplicated entries:";
    for (const std::int32_t id : duplicates)
        message += Engine::Format(" {0}", id);
    return false;
}

} // namespace Game
