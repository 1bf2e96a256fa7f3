#pragma once

#include "config/model/AbstractData.h"
#include "config/model/Date.h"
#include "config/settings/ABTestConfig.h"

#include <cstdint>
#include <limits>
#include <string>
#include <vector>

namespace Game {

// A record that the schedule can switch on for a time.
class ISchedulable {
public:
    virtual ~ISchedulable() = default;
    // Makes a fresh record stand for "none is on"; null for kinds that have no such record.
    virtual Data::AbstractData* Init() { return nullptr; }
};

// When the timed things of the meta game run, and for whom. Times are Unix seconds.
struct Schedule {
    static constexpr std::int32_t Never = std::numeric_limits<std::int32_t>::max(); // also: without end

    // What limits an entry, as bits. All that are on must hold. Content names them: "WeeklyCycle|MinRating".
    struct EntryFilter {
        enum Flags : std::int32_t {
            None = 0,
            DateRange = 1,
            TimeSinceRegistration = 2,
            MinPlayerLevel = 4,
            ABTest = 8, // only the server looks at it
            PlayerId = 16,
            DurationLimit = 32,  // since the player's own start, which the server told
            MaxPlayerLevel = 64, // only the server looks at it
            FolloweeId = 128,    // some time after another entry
            WeeklyCycle = 256,
            MinRating = 512,
            MonthlyCycle = 1024, // gives the times, but forbids nothing
            All = 0xffffff,
            NextEntriesFilter = All & ~(DateRange | DurationLimit | FolloweeId | WeeklyCycle),
            PreviousEntriesFilter = NextEntriesFilter
        };
    };

    enum class DayOfWeek : std::int32_t { Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday };

    // A point of the week, which begins on Monday.
    struct WeeklyCycleBound {
        REFLECTED_RECORD(WeeklyCycleBound)
        static constexpr std::int32_t WEEK_SECONDS = 604800;

        // From 1, Monday, to 7.
        int ConvertDayOfWeekToInt() const { return _day == DayOfWeek::Sunday ? 7 : static_cast<int>(_day); }
        // In this week.
        std::int32_t TimeStamp() const;

        std::int32_t _hour = 0;
        DayOfWeek _day = DayOfWeek::Sunday;
    };

    class Entry {
    public:
        REFLECTED_RECORD(Entry)

        Entry();

        bool Uses(std::int32_t filters) const { return (_enabledFilters & filters) != 0; }
        bool IsTimeLimited() const;
        // Computed anew on every call.
        std::int32_t StartTimestamp() const;
        std::int32_t EndTimestamp() const;
        int MinRating() const { return _minRating; }
        std::int32_t FolloweeId() const { return _followee; }
        std::int32_t NextStartTimeStamp() const; // of entries that come again
        // The other one is never on without this one, whoever plays.
        bool Covers(const Entry& other) const;
        // The first start that lies ahead: of a weekly entry perhaps still this week's.
        std::int32_t UpcomingStartTimestamp() const;
        // Whether it passes those of the filters that it uses.
        bool PassesFilter(std::int32_t filter) const;

        // Null also for a record that can't be scheduled.
        Data::AbstractData* Schedulable() const;
        std::string SchedulableType() const;
        int SchedulableId() const { return schedulable ? schedulable->id : 0; }

        std::int32_t id = 0; // unique in the schedule
        Data::AbstractData* schedulable = nullptr;

    private:
        struct Span {
            std::int32_t start, end;
        };
        Span WeeklySpan() const;
        const Entry* Followee() const;

        EntryFilter::Flags _enabledFilters = EntryFilter::None;
        Data::Date _startTimestamp;
        Data::Date _endTimestamp;
        std::int32_t _timeSinceRegistration = 0;
        std::int32_t _minPlayerLevel = 0;
        std::int32_t _maxPlayerLevel = 0;
        ABTestConfig::TestGroupPreset _abTestSettings;
        std::vector<std::string> _playerIds;
        std::int32_t _durationLimit = 0;
        // For the server.
        bool _useMinStartTimestamp = false;
        Data::Date _minStartTimestamp;
        bool _useMaxStartTimestamp = false;
        Data::Date _maxStartTimestamp;
        bool _useMaxEndTimestamp = false;
        Data::Date _maxEndTimestamp;
        std::int32_t _followee = 0; // the entry after which it comes
        std::int32_t _timeSinceFolloweeFinished = 0;
        WeeklyCycleBound _weeklyCycleStart;
        WeeklyCycleBound _weeklyCycleEnd;
        std::int32_t _minRating = 0;
    };
};

} // namespace Game

template <>
inline constexpr int Engine::EnumReach<Game::Schedule::EntryFilter::Flags> =
    Game::Schedule::EntryFilter::MonthlyCycle + 2;
