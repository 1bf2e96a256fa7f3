/*
 * Ties two kinds of kit to the schedule, which decides whether they are on and when their offer
 * ends. Both take the purchase data of AbstractKit, put their own end time into it, and leave the
 * buying to the account that comes with the order. A gacha kit asks for its own place in the
 * schedule and for the player's record of it, a reward pass kit for the pass that it names.
 */
#include "shop/products/GachaKitData.h"

#include "account/Account.h"
#include "account/ShopActions.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "config/model/Export.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "progression/passes/RewardPassData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "progression/teasers/FeatureTeaserData.h"
#include "shop/ItemsList.h"

#include <map>
#include <utility>

namespace Game {

// forFree and _timeLeft aren't listed: they are state of the running game, not authored data.
REFLECT(GachaKitData, AbstractKit, FIELD(rewards, Engine::Needed), FIELD(freePrice), FIELD(limitFreePurchases),
        FIELD(screenTitleKey), FIELD(teaserData), FIELD(_defaultParamsPreset))
REFLECT(RewardPassKit, AbstractKit, FIELD(_rewardPassDataId, Engine::Needed))

namespace {

const Data::ContentCheck uniqueness(+[](const GachaKitData& kit, std::string& message) {
    return GachaKitData::ValidateUniqueness(kit.rewards, message);
});

} // namespace

bool GachaKitData::IsActive() const {
    return ScheduleConfig::Instance().IsInstanceActive(this) && Account::Instance().GetGachaKit(GachaKitId());
}

bool GachaKitData::HasAlert() const {
    const auto* owned = Account::Instance().GetGachaKit(GachaKitId());
    return owned && owned->freeKeys > 0;
}

void GachaKitData::Buy(const PurchaseOrder& order) const {
    order.account.BuyGachaKit(*this, order.price, order.success, order.failure);
}

// The kit has no schedule entry of its own here: its id leads to the pass, and that is what must
// be on.
bool RewardPassKit::Enabled() const {
    return AbstractKit::Enabled() &&
           ScheduleConfig::Instance().IsInstanceActive(RewardPassDataIdExtensions::GetData(_rewardPassDataId));
}

// Narrower than Enabled: a kit whose list is useless to the player stays enabled but isn't sold.
bool RewardPassKit::IsForSale() const {
    return Enabled() && !ItemsList::IsUseless(KitItemsListId());
}

void RewardPassKit::Buy(const PurchaseOrder& order) const {
    order.account.BuyRewardPassKit(*this, order);
}

KitPurchase RewardPassKit::GetPurchaseData() const {
    KitPurchase data = AbstractKit::GetPurchaseData();
    data.endTimestamp = EndTimestamp();
    return data;
}

int RewardPassKit::EndTimestamp() const {
    return ScheduleConfig::Instance()
        .GetInstanceEndTimestamp(RewardPassDataIdExtensions::GetData(_rewardPassDataId))
        .second;
}

KitPurchase GachaKitData::GetPurchaseData() const {
    KitPurchase data = AbstractKit::GetPurchaseData();
    data.isDraw = true;
    // Reading the flag also clears it, so this getter changes the kit: a second call gives the
    // usual prices again. Call it once for each purchase, after forFree is set.
    if (std::exchange(forFree, false))
        data.basePrice = data.salePrice = freePrice;
    data.endTimestamp = ScheduleConfig::Instance().GetInstanceEndTimestamp(this).second;
    return data;
}

bool GachaKitData::ValidateUniqueness(const std::vector<GachaReward>& rewards, std::string& message) {
    std::map<int, int> counts;
    for (const GachaReward& reward : rewards)
        ++counts[reward.id];
    // The count is zeroed once it is reported, so a repeated id is named only once. With ids 5, 7,
    // 5 the counts are 2 and 1, the first 5 adds a line, and the last one finds 0.
    for (const GachaReward& reward : rewards) // in the order in which one reads them
        if (std::exchange(counts[reward.id], 0) > 1)
            message += Engine::Format("Duplicated id #{0}\n", reward.id);
    // Zeroed ids keep their keys, so the size is still the number of different ids: 2 against 3
    // rewards in that case, which fails. An empty list passes.
    return counts.size() == rewards.size();
}

// The prices are the usual ones; freePrice isn't part of the record.
Engine::Json GachaKitData::ExportData() const {
    return Data::ExportRecord({{"id", id},
                               {"rewards", rewards},
                               {"limit_free_purchases", limitFreePurchases},
                               {"base_price", BasePrice()},
                               {"sale_price", SalePrice()}});
}

Engine::Json RewardPassKit::ExportData() const {
    return Data::ExportRecord({{"id", id},
                               {"enabled", EnabledForMeta()},
                               {"items_list_id", KitItemsListId()},
                               {"base_price", BasePrice()},
                               {"sale_price", SalePrice()},
                               {"reward_pass_id", _rewardPassDataId}});
}

namespace {

const Data::ServerCopy rewardPassKitsCopy("reward_pass_kits",
                                          Data::ExportSorted<ProductPlacementCollection, RewardPassKit>);
const Data::ServerCopy gachaKitsCopy("gacha_kits", Data::ExportRecords<ProductPlacementCollection, GachaKitData>);

} // namespace

} // namespace Game
