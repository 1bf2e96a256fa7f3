#pragma once

#include <cstdint>

namespace Meta {

// The meta server's clock, as estimated at the last login. Whatever the server schedules is compared with it.
class ServerTime {
public:
    static constexpr std::int32_t SecondsOfDay = 86'400;

    static void Init(std::int32_t metaTimestamp);

    // Unix seconds.
    static std::int32_t UtcNowTimestamp();
    // The same with the fraction.
    static double UtcNow();
    // 0 for a time that has passed.
    static std::int32_t GetRemainingSeconds(std::int32_t timestamp);
    // Both ends included.
    static bool UtcNowBetween(std::int32_t startTimestamp, std::int32_t endTimestamp);
};

} // namespace Meta
