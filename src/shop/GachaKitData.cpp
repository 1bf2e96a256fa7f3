/*
 * Works out whether a gacha kit is on, for how long and at what price, from the schedule, the
 * account's record and the free flag. A content check applies the search for double ids to a kit's
 * rewards.
 */
#include "shop/GachaKitData.h"

#include "account/Account.h"
#include "config/model/ContentCheck.h"
#include "config/patch/PatchTables.h"
#include "engine/base/Format.h"
#include "meta/ServerTime.h"
#include "progression/schedule/ScheduleConfig.h"

#include <algorithm>

namespace Game {

REFLECT(GachaKitData, AbstractKit, FIELD(rewards), FIELD(freePrice), FIELD(limitFreePurchases), FIELD(screenTitleKey),
        FIELD(_defaultParamsPreset))
REFLECT(RewardPassKit, AbstractKit, FIELD(_rewardPassDataId))

namespace {

// Patches carry a teaser, too.
const PatchTables::Unfinished gachaKits(GachaKitData::StaticType);

const Data::ContentCheck uniqueness(+[](const GachaKitData& kit, std::string& message) {
    return GachaKitData::ValidateUniqueness(kit.rewards, message);
});

} // namespace

bool GachaKitData::IsActive() const {
    return ScheduleConfig::Instance()->IsInstanceActive(this) && Account::Instance().GetGachaKit(GachaKitId());
}

int GachaKitData::TimeLeft() const {
    const auto [isOn, end] = ScheduleConfig::Instance()->GetInstanceEndTimestamp(this);
    // With an end at 1000, 940 gives 60 and 1010 gives 0, not -10, so that -1 keeps its one
    // meaning.
    return isOn ? std::max(0, end - Meta::ServerTime::UtcNowTimestamp()) : -1;
}

PurchaseData GachaKitData::GetPurchaseData() const {
    PurchaseData data = AbstractKit::GetPurchaseData();
    // Both prices change together, or the free purchase would look like a discount on the usual
    // price.
    if (forFree)
        data.basePrice = data.salePrice = freePrice;
    return data;
}

bool GachaKitData::ValidateUniqueness(const std::vector<GachaReward>& rewards, std::string& message) {
    bool isUnique = true;
    // Looks only at later rewards, so an id that stands three times is reported twice.
    for (auto reward = rewards.begin(); reward != rewards.end(); ++reward)
        if (std::ranges::find(reward + 1, rewards.end(), reward->id, &GachaReward::id) != rewards.end()) {
            message += Engine::Format("Duplicated id #{0}\n", reward->id);
            isUnique = false;
        }
    return isUnique;
}

} // namespace Game
