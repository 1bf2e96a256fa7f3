#include "shop/VipShopData.h"

#include "progression/schedule/ScheduleConfig.h"
#include "shop/CurrencyBonusViewData.h"
#include "shop/VipRewardsData.h"

namespace Game {

REFLECT(VipShopVisualData, Engine::ConfigAsset, FIELD(currencyImageSmallRef), FIELD(currencyImageBigRef),
        FIELD(currencySign), FIELD(remainedVipCovertedCurrencySign), FIELD(titleLocalizationKey),
        FIELD(currencyLocalizationKey), FIELD(notEnoughCurrencyLocalizationKey), FIELD(priceValues))
REFLECT(VipShopData::CurrencyConversion, Engine::NoBase, FIELD(_type), FIELD(_value), FIELD(_rewardLimit))
REFLECT(VipShopData, Data::AbstractData, FIELD(_visualData), FIELD(_nameLocalizationKey), FIELD(_vipShopTree),
        FIELD(_vipRewardsData), FIELD(_currencyBonusViewData), FIELD(_spendingCurrencyToVipConversion),
        FIELD(_earningRewardCurrencyFromRemainedVipCurrency))
REFLECT(VipShopDataCollection, Data::AbstractDataCollection)

VipShopData& VipShopData::CurrentInstance() {
    return *ScheduleConfig::Instance()->GetCurrentInstance<VipShopData>();
}

int VipShopData::CurrentEndTimestamp() {
    return ScheduleConfig::Instance()->GetCurrentTimeBounds<VipShopData>().endTimestamp;
}

} // namespace Game
