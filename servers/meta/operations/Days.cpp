/*
 * Answers questions of time for the schedule: which day of an entry it is, whether a moment has
 * come, and which record an entry stands for.
 */
#include "servers/meta/operations/Days.h"

#include "meta/ServerTime.h"
#include "progression/EventData.h"
#include "servers/meta/data/ServedTown.h"

#include <algorithm>

using namespace Game;
using Meta::ServerTime;

int Calendar::DayOf(const Schedule::Entry& entry) {
    // Counted from the entry's own start, not from midnight: 90000 seconds in, 90000 / 86400 gives
    // 1, so it is day 2.
    return (ServerTime::UtcNowTimestamp() - entry.StartTimestamp()) / ServerTime::SecondsOfDay + 1;
}

int Calendar::DayOf(Data::EventId event) {
    for (const Schedule::Entry* entry : Running<Game::EventData>())
        if (entry->schedulable->id == event.Value())
            return DayOf(*entry);
    return 0;
}

bool Calendar::HasCome(double moment, double now, double longest) {
    return moment <= now || moment > now + longest;
}

const Data::AbstractData* Calendar::FindRecord(const ServedTown& server, std::uint32_t entryId) {
    if (const auto* entry = ScheduleConfig::Instance().GetEntryById(static_cast<std::int32_t>(entryId)))
        return entry->schedulable;
    // The entries remembered by the server help out here. Ids may repeat across collections, so
    // the type's full name has to match as well.
    const auto& all = server.calendar.planned;
    const auto planned = std::ranges::find(all, entryId, &ServedCalendar::Planned::entryId);
    if (planned != all.end())
        for (const auto& [type, collection] : Data::DataCollectionsStorage::GetCollections())
            if (const Data::AbstractData* record = collection->GetItem(planned->record);
                record && record->GetType().FullName() == planned->type)
                return record;
    return nullptr;
}
