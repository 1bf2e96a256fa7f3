#pragma once

#include "meta/ServerTime.h"
#include "progression/schedule/ScheduleConfig.h"

#include <algorithm>

namespace Game {

// How long a scheduled record stays on. Each such record holds its own.
class ScheduledTimeLeft {
public:
    // Seconds; 0 once it is over, -1 as long as it never was on.
    template <class T>
    int Get(const T& record) const {
        const auto [isOn, end] = ScheduleConfig::Instance().GetInstanceEndTimestamp(&record);
        _wasOn |= isOn;
        return isOn ? std::max(0, end - Meta::ServerTime::UtcNowTimestamp()) : _wasOn ? 0 : -1;
    }

private:
    mutable bool _wasOn = false;
};

} // namespace Game
