#pragma once

#include "config/ids/Ids.h"
#include "engine/assets/ConfigAsset.h"

#include <optional>
#include <string>
#include <vector>

namespace Engine {
class Json;
}

namespace Game {

// What of an event's currency comes with each product of the store.
class VipRewardsData : public Engine::ConfigAsset {
    REFLECTED(VipRewardsData)

public:
    struct EventCurrencyReward {
        REFLECTED_RECORD(EventCurrencyReward)

        Data::ProductId productId;
        int value = 0;
    };

    // None for a product that brings nothing.
    std::optional<std::string> GetRewardValueForProduct(Data::ProductId id) const;
    // By each name in the stores a loot list with what comes with it.
    Engine::Json ExportData(std::string_view rewardType) const;

private:
    std::vector<EventCurrencyReward> _rewards;
};

} // namespace Game
