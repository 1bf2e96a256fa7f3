#pragma once

#include "core/util/AnalyticsEvent.h"

#include <vector>

namespace Meta {
struct PatchReward;
}

namespace Utils::Analitycs {

// Makes the events that belong to live events.
class GameEventHelper {
public:
    // The badges that a match on the dance floor brought, and the taunts that the player owns, by rarity. Not sent yet.
    static AnalyticsEvent CreateDanceMatchFinished(const std::vector<Meta::PatchReward>& patchRewards);
};

} // namespace Utils::Analitycs
