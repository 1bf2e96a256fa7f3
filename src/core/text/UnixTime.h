#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

namespace Utils {

// Whole seconds since 1970-01-01 00:00, the time base of the server's timestamps, schedules and timers.
class UnixTime {
public:
    using DateTime = std::chrono::system_clock::time_point;

    static std::int32_t UnixTimeNow();
    static std::int32_t FromDateTime(DateTime time);
    static std::int32_t UnixDay(DateTime time);
    static DateTime FromUnixTime(std::int32_t unixTime);

    // Day, month, year and 24-hour clock: "31/12/2021 23:59".
    static std::string ToString(std::int32_t unixTime);
    // The same back; 2147483647 for any other text.
    static std::int32_t FromString(std::string_view text);
};

class TimeZoneInfoUtils {
public:
    // Whole hours by which the device's clock is ahead of UTC now; half hours are cut off.
    static int GetLocalUtcOffsetHours();
    // The day and hour that the device's clock shows at this time, as if they were UTC.
    static std::int32_t ToLocal(std::int32_t unixTime);
    // In a form of strftime, as the device's clock shows it.
    static std::string LocalTimeNow(const char* format);
};

} // namespace Utils
