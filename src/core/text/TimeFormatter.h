#pragma once

#include <chrono>
#include <cstdint>
#include <string>

namespace Utils {

// Countdowns and durations in the player's language. All take seconds.
class TimeFormatter {
public:
    static std::int32_t GetDays(std::int64_t seconds);

    // Clocks, in the colour that draws the eye to them: "02:05" and "5".
    static std::string FormatMinutesAndSeconds(std::int64_t seconds);
    static std::string FormatSeconds(std::int64_t seconds);

    // The two largest units, "3d 4h"; below an hour the minutes, at least one.
    static std::string Format(std::int64_t seconds);
    static std::string Format(std::chrono::duration<double> span);

    static std::string FormatHours(std::int64_t seconds);
    // The largest unit alone, "3d".
    static std::string FormatDuration(std::int64_t seconds);
    // How long ago a player was last seen, roughly.
    static std::string FormatOnlineDuration(std::int64_t seconds);
};

} // namespace Utils
