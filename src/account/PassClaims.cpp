#include "account/PassClaims.h"

#include "account/AccountOperation.h"

namespace Game {

void ClaimBattlePassReward(Data::BattlePassId pass, int levelId, bool isElite, Account::Rewarded success,
                           Account::Refused<Meta::ClaimBattlePassRewardRequest> failure) {
    using Request = Meta::ClaimBattlePassRewardRequest;
    Request request;
    request.battlePassId = pass;
    request.levelId = static_cast<std::uint8_t>(levelId);
    request.rewardType = isElite ? Request::RewardType::Premium : Request::RewardType::Default;
    AccountOperation::Ask(Account::Instance(), request, success, failure);
}

void ClaimRewardPassReward(Data::RewardPassDataId pass, int rowId, int levelId, Account::Rewarded success,
                           Account::Refused<Meta::ClaimRewardPassRewardRequest> failure) {
    Meta::ClaimRewardPassRewardRequest request;
    request.rewardPassId = pass;
    request.rowId = static_cast<std::uint8_t>(rowId);
    request.levelId = static_cast<std::uint16_t>(levelId);
    AccountOperation::Ask(Account::Instance(), request, success, failure);
}

} // namespace Game
