/*
 * Works out when a schedule entry runs and whether it is open to this player. StartTimestamp and
 * EndTimestamp derive their times from the enabled filters, the server's clock, the account and,
 * for an entry that follows another, the end of that one. PassesFilter then holds the clock and
 * the player's level, id and rating against those filters that the caller asks about. Never stands
 * for an unknown start or a missing end, and has to be tested for before a delay is added, as the
 * sum would overflow.
 */
#include "progression/schedule/Schedule.h"

#include "account/Account.h"
#include "engine/base/Random.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "meta/ServerTime.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/schedule/ScheduleConfig.h"

#include <algorithm>
#include <chrono>

namespace Game {

using Meta::ServerTime;
using Filter = Schedule::EntryFilter;

REFLECT(Schedule::WeeklyCycleBound, Engine::NoBase, FIELD(_hour), FIELD(_day))
REFLECT(Schedule::Entry, Engine::NoBase, FIELD(id), FIELD(_enabledFilters), FIELD(_startTimestamp),
        FIELD(_endTimestamp), FIELD(_timeSinceRegistration), FIELD(_minPlayerLevel), FIELD(_maxPlayerLevel),
        FIELD(_abTestSettings), FIELD(schedulable, Engine::MayBeMissing), FIELD(_playerIds), FIELD(_durationLimit),
        FIELD(_useMinStartTimestamp), FIELD(_minStartTimestamp), FIELD(_useMaxStartTimestamp),
        FIELD(_maxStartTimestamp), FIELD(_useMaxEndTimestamp), FIELD(_maxEndTimestamp), FIELD(_followee),
        FIELD(_timeSinceFolloweeFinished), FIELD(_weeklyCycleStart), FIELD(_weeklyCycleEnd), FIELD(_minRating))

namespace {

constexpr std::int32_t daySeconds = 86400;

// The first second of the server's month, or of one so many months later.
std::int32_t MonthStart(int monthsLater) {
    using namespace std::chrono;
    const year_month_day today(sys_days(days(ServerTime::UtcNowTimestamp() / daySeconds)));
    // Months are added to the first day because every month has one: from 31 January, one month
    // later is 1 February, while a 31 February would be no valid date. December carries over into
    // the next year.
    const sys_days first = today.year() / today.month() / 1 + months(monthsLater);
    return static_cast<std::int32_t>(first.time_since_epoch().count()) * daySeconds;
}

} // namespace

std::int32_t Schedule::WeeklyCycleBound::TimeStamp() const {
    const std::int32_t today = ServerTime::UtcNowTimestamp() / daySeconds;
    // Day 10, a Sunday, gives (10 + 3) % 7 = 6 and so the Monday of day 4; day 11 gives 0 and is
    // its own Monday.
    const std::int32_t monday = today - (today + 3) % 7; // the first day of all was a Thursday
    return (monday + ConvertDayOfWeekToInt() - 1) * daySeconds + _hour * 3600;
}

// Drawn from 1 upwards, since a followee of 0 means that an entry follows none.
Schedule::Entry::Entry() : id(Engine::Random::Looks().Range(1, Never)) {}

bool Schedule::Entry::IsTimeLimited() const {
    return Uses(Filter::DateRange | Filter::TimeSinceRegistration | Filter::DurationLimit | Filter::WeeklyCycle |
                Filter::MonthlyCycle);
}

Data::AbstractData* Schedule::Entry::Schedulable() const {
    // The cast is only a test of the record's kind; what is returned is the pointer as it was.
    return dynamic_cast<ISchedulable*>(schedulable) ? schedulable : nullptr;
}

std::string Schedule::Entry::SchedulableType() const {
    return schedulable ? std::string(schedulable->GetExportType().name) : std::string();
}

// None where entries follow each other in a circle, as nothing would ever begin there.
const Schedule::Entry* Schedule::Entry::Followee() const {
    const ScheduleConfig& config = ScheduleConfig::Instance();
    const auto followeeOf = [&](const Entry& entry) {
        return entry._followee == 0 ? nullptr : config.GetEntryById(entry._followee);
    };
    const Entry* const followee = followeeOf(*this);
    // The count catches circles that this entry leads into without being part of them. With three
    // entries, where A follows B while B and C follow each other, A is never met again, but the
    // fourth step exceeds 3 and ends the walk. The recursion in StartTimestamp and EndTimestamp
    // relies on this to finish.
    std::size_t followed = 0;
    for (const Entry* next = followee; next; next = followeeOf(*next))
        if (next == this || ++followed > config.AllEntries().size())
            return nullptr;
    return followee;
}

// The window that is open now, or else the next one.
Schedule::Entry::Span Schedule::Entry::WeeklySpan() const {
    constexpr std::int32_t week = WeeklyCycleBound::WEEK_SECONDS;
    const std::int32_t start = _weeklyCycleStart.TimeStamp(), end = _weeklyCycleEnd.TimeStamp();
    const bool isBeforeEnd = ServerTime::UtcNowTimestamp() < end;
    // An end that isn't after the start belongs to a window across Monday. From Friday to Tuesday,
    // a Monday still lies in the window that began last Friday, while from Tuesday's end on the
    // answer is this Friday to next Tuesday. Equal bounds make a window of a full week.
    if (end > start)
        return isBeforeEnd ? Span{start, end} : Span{start + week, end + week};
    // It reaches into the next week.
    return isBeforeEnd ? Span{start - week, end} : Span{start, end + week};
}

std::int32_t Schedule::Entry::StartTimestamp() const {
    // The first source that applies wins, so the order matters: fixed dates, then registration,
    // then the player's own start, then the followee's end, and only then the cycles.
    if (Uses(Filter::DateRange))
        return _startTimestamp;
    const Account& account = Account::Instance();
    if (Uses(Filter::TimeSinceRegistration))
        return static_cast<std::int32_t>(account.InstallTimestamp()) + _timeSinceRegistration;
    if (const auto* own = Uses(Filter::DurationLimit) ? account.GetScheduleEntry(id) : nullptr)
        return own->startTimestamp;
    // Until the player's own start is known, the followee's end plus the delay foretells it. A
    // followee without an end is passed over, which also keeps the delay from being added to
    // Never.
    if (const Entry* followee = Uses(Filter::FolloweeId) ? Followee() : nullptr)
        if (followee->IsTimeLimited() && followee->EndTimestamp() != Never)
            return followee->EndTimestamp() + _timeSinceFolloweeFinished;
    return Uses(Filter::WeeklyCycle) ? WeeklySpan().start : Uses(Filter::MonthlyCycle) ? MonthStart(0) : Never;
}

std::int32_t Schedule::Entry::EndTimestamp() const {
    const std::int32_t end = Uses(Filter::MonthlyCycle)  ? MonthStart(1) - 1
                             : Uses(Filter::WeeklyCycle) ? WeeklySpan().end
                             : Uses(Filter::DateRange)   ? static_cast<std::int32_t>(_endTimestamp)
                                                         : Never;
    // Never is the largest value, so a limit that doesn't apply drops out of the minimum below. A
    // weekly window that ends at 5000, with an own start of 1000 and a duration of 3600, ends at
    // 4600.
    std::int32_t limit = Never;
    if (Uses(Filter::DurationLimit)) {
        if (const auto* own = Account::Instance().GetScheduleEntry(id))
            limit = own->startTimestamp + _durationLimit;
        else if (const Entry* followee = Uses(Filter::FolloweeId) ? Followee() : nullptr)
            limit = followee->EndTimestamp() == Never
                        ? Never
                        : followee->EndTimestamp() + _timeSinceFolloweeFinished + _durationLimit;
    }
    return std::min({end, limit, _useMaxEndTimestamp ? static_cast<std::int32_t>(_maxEndTimestamp) : Never});
}

std::int32_t Schedule::Entry::NextStartTimeStamp() const {
    if (Uses(Filter::WeeklyCycle)) {
        const std::int32_t start = _weeklyCycleStart.TimeStamp();
        const bool isWithinWeek = _weeklyCycleEnd.TimeStamp() > start;
        // A window within the week gets next week's start even if this week's is still ahead;
        // UpcomingStartTimestamp tries StartTimestamp first for that reason. For a window across
        // Monday, StartTimestamp may give last week's start, so this week's can still be the next.
        return isWithinWeek || start <= ServerTime::UtcNowTimestamp() ? start + WeeklyCycleBound::WEEK_SECONDS : start;
    }
    return Uses(Filter::MonthlyCycle) ? MonthStart(1) : StartTimestamp();
}

bool Schedule::Entry::Covers(const Entry& other) const {
    constexpr std::int32_t comparable = Filter::DateRange | Filter::WeeklyCycle | Filter::MonthlyCycle;
    // Any other filter depends on the player or on another entry, so nothing can be promised for
    // everyone.
    if (Uses(~comparable))
        return false;
    const std::int32_t week =
        _weeklyCycleEnd.TimeStamp() - _weeklyCycleStart.TimeStamp(); // also 0, from one Monday to the next
    // A weekly window covers another entry only when it leaves no gap: Monday 0 to Monday 0 gives
    // 0, and Monday 0 to Sunday 24 gives 604800.
    if (Uses(Filter::WeeklyCycle) && week % WeeklyCycleBound::WEEK_SECONDS != 0)
        return false;
    return !Uses(Filter::DateRange) || (other.Uses(Filter::DateRange) && _startTimestamp <= other._startTimestamp &&
                                        other._endTimestamp <= _endTimestamp);
}

std::int32_t Schedule::Entry::UpcomingStartTimestamp() const {
    const std::int32_t start = StartTimestamp();
    return start > ServerTime::UtcNowTimestamp() ? start : NextStartTimeStamp();
}

bool Schedule::Entry::PassesFilter(std::int32_t filter) const {
    // A filter counts only if the caller asks for it and the entry uses it; each check below can
    // only turn the entry away.
    const auto isAsked = [&](std::int32_t bit) {
        return (filter & _enabledFilters & bit) != 0;
    };
    const Account& account = Account::Instance();
    const std::int32_t now = ServerTime::UtcNowTimestamp();
    const auto* own = account.GetScheduleEntry(id);

    if (isAsked(Filter::MinPlayerLevel) &&
        PlayerProgressionConfig::Instance().GetLevel(account.Experience()) < _minPlayerLevel)
        return false;
    if (isAsked(Filter::TimeSinceRegistration | Filter::WeeklyCycle) &&
        !ServerTime::UtcNowBetween(StartTimestamp(), EndTimestamp()))
        return false;
    if (isAsked(Filter::DateRange) && !ServerTime::UtcNowBetween(_startTimestamp, _endTimestamp))
        return false;
    if (isAsked(Filter::PlayerId) &&
        std::find(_playerIds.begin(), _playerIds.end(), account.PlayerId()) == _playerIds.end())
        return false;
    // Without a start of the player's own the entry is not on. With a start of 1000 and a limit of
    // 600, it is on at 1599 and off at 1600.
    if (isAsked(Filter::DurationLimit) &&
        (now >= EndTimestamp() || !own || now - own->startTimestamp >= _durationLimit))
        return false;
    if (isAsked(Filter::FolloweeId)) {
        const Entry* followee = Followee();
        // For a followee without an end the difference is far below zero, so the entry stays off.
        if (!followee || std::int64_t{now} - followee->EndTimestamp() <= _timeSinceFolloweeFinished)
            return false;
    }
    // Once the player has a start of his own in this entry, the rating is no longer asked for.
    return !isAsked(Filter::MinRating) || own || account.MaxReachedRating() >= _minRating;
}

} // namespace Game
