/*
 * Finds the VIP shop that the schedule has running, decides whether the player has something to
 * collect in it, and runs the claim that turns spending currency into VIP currency. The conversion
 * rate ties these together: HasCurrencyToClaim compares the account's balance with it, and
 * ClaimVipCurrencyReward sends it with the request. ShowNotEnoughCurrencyDialog picks between a
 * plain message and that claim. The rest exports the shops and their rewards as JSON.
 */
#include "shop/VipShopData.h"

#include "account/ClaimActions.h"
#include "engine/reflect/Needed.h"
#include "meta/messages/ProgressionMessages.h"
#include "shop/RewardOperation.h"
#include "shop/VipCurrencyRefusals.h"

#include "account/Account.h"
#include "config/ids/IdSource.h"
#include "config/model/Export.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/CurrencyBonusViewData.h"
#include "shop/VipRewardsData.h"

DATA_ID_SOURCE(VipShopId, VipShopDataCollection)

namespace Game {

REFLECT(VipShopVisualData, Engine::ConfigAsset, FIELD(currencyImageSmallRef), FIELD(currencyImageBigRef),
        FIELD(currencySign), FIELD(remainedVipCovertedCurrencySign), FIELD(titleLocalizationKey),
        FIELD(currencyLocalizationKey), FIELD(notEnoughCurrencyLocalizationKey), FIELD(priceValues))
REFLECT(VipShopData::CurrencyConversion, Engine::NoBase, FIELD(_type), FIELD(_value), FIELD(_rewardLimit))
REFLECT(VipShopData::ErrorResponseText, Engine::NoBase, FIELD(type), FIELD(localizationKey))
REFLECT(VipShopData, Data::AbstractData, FIELD(_visualData, Engine::Needed), FIELD(_nameLocalizationKey),
        FIELD(_vipShopTree), FIELD(_vipRewardsData, Engine::Needed), FIELD(_currencyBonusViewData, Engine::Needed),
        FIELD(_spendingCurrencyToVipConversion), FIELD(_earningRewardCurrencyFromRemainedVipCurrency))
REFLECT(VipShopDataCollection, Data::AbstractDataCollection)

VipShopData& VipShopData::CurrentInstance() {
    return *ScheduleConfig::Instance().GetCurrentInstance<VipShopData>();
}

int VipShopData::CurrentEndTimestamp() {
    return ScheduleConfig::Instance().GetCurrentTimeBounds<VipShopData>().endTimestamp;
}

bool VipShopData::HasCurrencyToClaim() const {
    // A rate of zero or less means nothing can be claimed; without that test an empty balance
    // would pass, as 0 >= 0. With a rate of 100, a balance of 99 is too little and 100 is enough.
    const double rate = _spendingCurrencyToVipConversion.Value();
    return rate > 0 && static_cast<double>(Account::Instance().GetVipShop(VipShopId()).spendingCurrency) >= rate;
}

bool VipShopData::HasGift() const {
    return HasCurrencyToClaim() || !_vipShopTree.GetAllAvailableToPurchaseNodes(0).empty();
}

void VipShopData::ClaimVipCurrencyReward(const std::vector<ErrorResponseText>& errorTexts,
                                         const Engine::Action<>& onSuccess) const {
    using Request = Meta::ClaimVipCurrencyRewardRequest;
    // The data mismatch refusal is handled for every caller; errorTexts adds the refusals whose
    // wording depends on the screen.
    UI::Operation<Request> claim{
        .refusals = {{Request::ResponseType::PossibleDataMismatch, UI::Say("dialog_data_mismatch")}}};
    for (const ErrorResponseText& text : errorTexts)
        claim.refusals.emplace_back(text.type, UI::Say(text.localizationKey));
    // The rate and onSuccess are captured by value, so the callback does not depend on this
    // method's locals after it returns.
    const auto ask = [rate = static_cast<int>(_spendingCurrencyToVipConversion.Value()), onSuccess](auto given,
                                                                                                    auto refused) {
        // The rewards are handed to the claim operation first, and only then is the caller told of
        // the success. A refusal goes to refused and never reaches onSuccess.
        const auto claimed = [=](const Account::Rewards& rewards) {
            given(rewards);
            onSuccess();
        };
        ClaimActions::Instance().ClaimVipCurrencyReward(rate, claimed, refused);
    };
    UI::ClaimRewards(claim, _vipShopTree.KitOpeningData(), ask);
}

void VipShopData::ShowNotEnoughCurrencyDialog() {
    const VipShopData& shop = CurrentInstance();
    // Without visual data there is no text to show, so the method ends here and does not try a
    // claim either.
    if (!shop._visualData)
        return;
    const std::string& text = shop._visualData->notEnoughCurrencyLocalizationKey;
    // UI::Say only builds the action, and the second pair of brackets runs it. In a refusal list
    // it is stored without being run.
    if (!shop.HasCurrencyToClaim())
        return UI::Say(text)();
    // He is given what waits for him, and sees what he can buy then, unless he has claimed it on another device.
    shop.ClaimVipCurrencyReward({{Meta::VipCurrencyResult::NotEnoughCurrency, text}});
}

Engine::Json VipShopData::CurrencyConversion::ExportData() const {
    return Data::ExportRecord(
        {{"type", Price::ExportPriceType(_type)}, {"value", _value}, {"reward_limit", _rewardLimit}});
}

Engine::Json VipShopData::ExportData() const {
    // A shop without visual data still exports both sign fields, as empty strings.
    return Data::ExportRecord(
        {{"id", id},
         {"dependency_modifier", _vipShopTree},
         {"vip_currency_rate", _spendingCurrencyToVipConversion},
         {"remaining_vip_currency_compensation", _earningRewardCurrencyFromRemainedVipCurrency},
         {"currency_sign", _visualData ? _visualData->currencySign : ""},
         {"remained_vip_converted_currency_sign", _visualData ? _visualData->remainedVipCovertedCurrencySign : ""}});
}

namespace {

const Data::ServerCopy vipShopsCopy("vip_shops", [] {
    const auto& shops = VipShopDataCollection::Instance().GetItems<VipShopData>();
    // The rewards come from the first shop alone and are exported once, beside the list of shops.
    // With no shops, or no rewards data on the first, the field holds a default Json.
    const VipRewardsData* rewards = shops.empty() ? nullptr : shops.front()->VipRewardsData();
    return Data::ExportRecord({{"vip_shops", Data::ExportRecords<VipShopDataCollection, VipShopData>()},
                               {"rewards", rewards ? rewards->ExportData("vip_currency") : Engine::Json()}});
});

} // namespace

} // namespace Game
