#include "meta/ServerTime.h"

#include "engine/world/Time.h"

#include <algorithm>

namespace Meta {

namespace {

constinit const Engine::WorldLocal<std::int32_t> _timeOffset; // local time minus the server's

std::int32_t LocalTimestamp() {
    return static_cast<std::int32_t>(static_cast<std::int64_t>(Engine::Time::UtcNow()));
}

} // namespace

void ServerTime::Init(std::int32_t metaTimestamp) {
    *_timeOffset = LocalTimestamp() - metaTimestamp;
}

std::int32_t ServerTime::UtcNowTimestamp() {
    return LocalTimestamp() - *_timeOffset;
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
