#pragma once

#include "config/model/AbstractDataCollection.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/data/ServedTown.h"

#include <cstdint>

namespace Calendar {

// Shorter than a day, as the same time of the next evening may be an earlier one.
constexpr std::uint32_t almostDay = 18 * 3600; // seconds

// Whether a moment has come that lay at most so many seconds ahead. Further ahead it comes from a wrong clock.
bool HasCome(double moment, double now, double longest);

// What is on now. A copy, as the next question may forget the answer.
template <class Record>
Game::ScheduleConfig::Entries Running() {
    return Game::ScheduleConfig::Instance().GetCurrentEntries<Record>();
}
int DayOf(const Game::Schedule::Entry& entry); // that is on, from 1
int DayOf(Data::EventId event);                // 0 when it isn't on
// What an entry of the schedule stands for, also where newer configuration lacks it. Null for an unknown one.
const Data::AbstractData* FindRecord(const ServedTown& server, std::uint32_t entryId);

} // namespace Calendar
