#include "account/PassClaims.h"

#include "account/AccountOperation.h"
#include "analytics/RewardAnalytics.h"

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

} // namespace Game
