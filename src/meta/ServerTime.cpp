#include "meta/ServerTime.h"

#include "engine/world/Time.h"

#include <algorithm>
#include <limits>

namespace Meta {

namespace {

constinit const Engine::WorldLocal<std::int64_t> _timeOffset; // local time minus the server's

std::int64_t LocalTimestamp() {
    return static_cast<std::int64_t>(Engine::Time::UtcNow());
}

// Times are told in 32 bits. The clock stands still a year before they are used up, so that whatever is counted from
// now on still has a place.
constexpr std::int64_t latest = std::numeric_limits<std::int32_t>::max() - std::int64_t{366} * ServerTime::SecondsOfDay;

} // namespace

void ServerTime::Init(std::int32_t metaTimestamp) {
    *_timeOffset = LocalTimestamp() - metaTimestamp;
}

std::int32_t ServerTime::UtcNowTimestamp() {
    return static_cast<std::int32_t>(std::clamp<std::int64_t>(LocalTimestamp() - *_timeOffset, 0, latest));
}

double ServerTime::UtcNow() {
    return Engine::Time::UtcNow() - *_timeOffset;
}

std::int32_t ServerTime::GetRemainingSeconds(std::int32_t timestamp) {
    return static_cast<std::int32_t>(
        std::max<std::int64_t>(0, static_cast<std::int64_t>(timestamp) - UtcNowTimestamp()));
}

bool ServerTime::UtcNowBetween(std::int32_t startTimestamp, std::int32_t endTimestamp) {
    const std::int32_t now = UtcNowTimestamp();
    return startTimestamp <= now && now <= endTimestamp;
}

} // namespace Meta
