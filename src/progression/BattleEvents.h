#pragma once

#include "progression/EventData.h"
#include "progression/schedule/ScheduleConfig.h"

namespace Game {

// Of the events that are on now the first that changes matches.
inline Data::EventId FindCurrentBattleEvent() {
    for (const ScheduleConfig::Entry* entry : ScheduleConfig::Instance().GetCurrentEntries<EventData>())
        if (const Data::EventId id(entry->schedulable->id); EventData::FindGameplayEvent(id))
            return id;
    return {};
}

} // namespace Game
