/*
 * Gives CLOCK_BOOTTIME the shape of a standard chrono clock; it counts from the machine's start,
 * so its points serve to measure spans and not to tell dates.
 */
#pragma once

#include <chrono>
#include <ctime>

namespace Engine {

// Goes on while the machine sleeps.
struct WallClock {
    using duration = std::chrono::nanoseconds;
    using rep = duration::rep;
    using period = duration::period;
    using time_point = std::chrono::time_point<WallClock>;
    [[maybe_unused]] static constexpr bool is_steady = true;

    static time_point now() {
        timespec time;
        ::clock_gettime(CLOCK_BOOTTIME, &time);
        return time_point(std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec));
    }
};

} // namespace Engine
