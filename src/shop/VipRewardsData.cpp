#include "shop/VipRewardsData.h"

#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

REFLECT(VipRewardsData::EventCurrencyReward, Engine::NoBase, FIELD(productId), FIELD(value))
REFLECT(VipRewardsData, Engine::ConfigAsset, FIELD(_rewards))

std::optional<std::string> VipRewardsData::GetRewardValueForProduct(Data::ProductId id) const {
    const auto found = std::ranges::find(_rewards, id, &EventCurrencyReward::productId);
    return found == _rewards.end() ? std::nullopt : std::optional(std::to_string(found->value));
}

} // namespace Game
