/*
 * Looks up how much event currency comes with a product and exports the same list as loot lists
 * keyed by store name. Both methods read _rewards and leave it unchanged.
 */
#include "shop/VipRewardsData.h"

#include "config/ids/IdExtensions.h"
#include "config/model/Export.h"
#include "content/PurchaseProductId.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

REFLECT(VipRewardsData::EventCurrencyReward, Engine::NoBase, FIELD(productId), FIELD(value))
REFLECT(VipRewardsData, Engine::ConfigAsset, FIELD(_rewards))

std::optional<std::string> VipRewardsData::GetRewardValueForProduct(Data::ProductId id) const {
    // The first entry with this id wins. The amount is returned as text, so a value of 50 gives
    // "50".
    const auto found = std::ranges::find(_rewards, id, &EventCurrencyReward::productId);
    return found == _rewards.end() ? std::nullopt : std::optional(std::to_string(found->value));
}

Engine::Json VipRewardsData::ExportData(std::string_view rewardType) const {
    Engine::Json json = Engine::Json::Object();
    for (const EventCurrencyReward& reward : _rewards)
        if (const PurchaseProductId* product = ProductIdExtensions::GetData(reward.productId))
            for (const std::string& name : product->ProductIds()) {
                // Equal bounds on a single item make the amount fixed: a value of 50 can only give
                // 50.
                const Engine::Json item = Data::ExportRecord(
                    {{"type", rewardType}, {"min_value", reward.value}, {"max_value", reward.value}, {"weight", 1.0}});
                json.Set(name, Data::ExportRecord({{"result_count", 1}, {"items", std::vector{item}}}));
            }
    return json;
}

} // namespace Game
