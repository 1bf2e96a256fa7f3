/*
 * Converts between 32-bit second counts, clock time points, one fixed text form and the device's
 * local time. UnixTime works in UTC throughout, by calendar arithmetic from the standard library.
 * Only TimeZoneInfoUtils asks for the device's zone, through localtime_r. The current time comes
 * from Engine::Time in both classes.
 */
#include "core/text/UnixTime.h"

#include "engine/base/Format.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <ctime>
#include <limits>

namespace Utils {

namespace {

using std::chrono::days;
using std::chrono::seconds;

// The number in text[at, at + length), or -1 when something else than digits stands there.
int DigitsAt(std::string_view text, std::size_t at, std::size_t length) {
    int number = 0;
    // The caller must have checked the length, since substr throws when the start lies beyond the
    // end. "07" gives 0, then 0 * 10 + 7.
    for (const char c : text.substr(at, length)) {
        if (c < '0' || c > '9')
            return -1;
        number = number * 10 + (c - '0');
    }
    return number;
}

} // namespace

std::int32_t UnixTime::UnixTimeNow() {
    return static_cast<std::int32_t>(static_cast<std::int64_t>(Engine::Time::UtcNow()));
}

std::int32_t UnixTime::FromDateTime(DateTime time) {
    return static_cast<std::int32_t>(std::chrono::duration_cast<seconds>(time.time_since_epoch()).count());
}

// The count changes at midnight UTC: 86399 seconds are day 0, 86400 are day 1.
std::int32_t UnixTime::UnixDay(DateTime time) {
    return static_cast<std::int32_t>(std::chrono::duration_cast<days>(time.time_since_epoch()).count());
}

UnixTime::DateTime UnixTime::FromUnixTime(std::int32_t unixTime) {
    return DateTime(seconds(unixTime));
}

std::string UnixTime::ToString(std::int32_t unixTime) {
    const std::chrono::sys_seconds time{seconds(unixTime)};
    // Rounding down, not toward zero, keeps times before 1970 right: -1 falls on 31/12/1969 at
    // 23:59.
    const auto day = std::chrono::floor<days>(time);
    const std::chrono::year_month_day date(day);
    // Seconds are dropped, so a time that goes through text and back returns to the start of its
    // minute.
    const auto minutes = std::chrono::floor<std::chrono::minutes>(time - day).count();
    return Engine::Format("{0:00}/{1:00}/{2:0000} {3:00}:{4:00}", static_cast<unsigned>(date.day()),
                          static_cast<unsigned>(date.month()), static_cast<int>(date.year()), minutes / 60,
                          minutes % 60);
}

std::int32_t UnixTime::FromString(std::string_view text) {
    constexpr std::string_view pattern = "dd/MM/yyyy HH:mm";
    constexpr std::int32_t none = std::numeric_limits<std::int32_t>::max();
    // The length is compared first, which keeps the fixed positions after it within the text.
    if (text.size() != pattern.size() || text[2] != '/' || text[5] != '/' || text[10] != ' ' || text[13] != ':')
        return none;
    const int day = DigitsAt(text, 0, 2), month = DigitsAt(text, 3, 2), year = DigitsAt(text, 6, 4);
    const int hour = DigitsAt(text, 11, 2), minute = DigitsAt(text, 14, 2);
    // One -1 among the five makes the minimum negative. Day and month ranges are left to the date
    // check below.
    if (std::min({day, month, year, hour, minute}) < 0 || year == 0 || hour > 23 || minute > 59)
        return none;
    const std::chrono::year_month_day date(std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
                                           std::chrono::day(static_cast<unsigned>(day)));
    // Knows the lengths of months and leap years: 29/02/2024 passes, 29/02/2023 does not.
    if (!date.ok())
        return none;
    const std::chrono::sys_seconds time =
        std::chrono::sys_days(date) + std::chrono::hours(hour) + std::chrono::minutes(minute);
    return static_cast<std::int32_t>(time.time_since_epoch().count());
}

namespace {

std::tm LocalAt(std::time_t time) {
    std::tm local{};
    localtime_r(&time, &local);
    return local;
}

std::tm LocalNow() {
    return LocalAt(static_cast<std::time_t>(Engine::Time::UtcNow()));
}

} // namespace

int TimeZoneInfoUtils::GetLocalUtcOffsetHours() {
    // Division cuts toward zero: 19800 seconds give 5, and -12600 give -3.
    return static_cast<int>(LocalNow().tm_gmtoff / 3600);
}

std::int32_t TimeZoneInfoUtils::ToLocal(std::int32_t unixTime) {
    // Uses the offset in force at the given time, not the present one, so daylight saving is
    // respected. The result is shifted and must not be converted again.
    return unixTime + static_cast<std::int32_t>(LocalAt(unixTime).tm_gmtoff);
}

std::string TimeZoneInfoUtils::LocalTimeNow(const char* format) {
    const std::tm local = LocalNow();
    char text[64];
    // strftime returns 0 when the text and its terminator do not fit into the 64 bytes; the result
    // is then empty.
    return {text, std::strftime(text, sizeof text, format, &local)};
}

} // namespace Utils
