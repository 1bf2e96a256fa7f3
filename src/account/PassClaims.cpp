#include "account/PassClaims.h"

#include "account/AccountOperation.h"
#include "analytics/AnalyticsEvent.h"

namespace Game {

namespace {

void Report(const char* event, const auto& request) {
    Utils::AnalyticsEvent::Create(event)
        .AddParams({{"passLevel", int{request.levelId}}, {"rewardType", Engine::EnumName(request.rewardType)}})
        .Send();
}

} // namespace

void ClaimBattlePassReward(Data::BattlePassId pass, int levelId, bool isElite, Account::Rewarded success,
                           Account::Refused<Meta::ClaimBattlePassRewardRequest> failure) {
    using Request = Meta::ClaimBattlePassRewardRequest;
    Request request;
    request.battlePassId = pass;
    request.levelId = static_cast<std::uint8_t>(levelId);
    request.rewardType = isElite ? Request::RewardType::Premium : Request::RewardType::Default;
    AccountOperation::Ask(Account::Instance(), request, success, failure, {},
                          [request](const auto&) { Report("GetBattlePassReward", request); });
}

void ClaimClanPassReward(Data::ClanPassId pass, int levelId, bool isElite, bool isExtraLevel, Account::Rewarded success,
                         Account::Refused<Meta::ClaimClanPassRewardRequest> failure) {
    using Request = Meta::ClaimClanPassRewardRequest;
    Request request;
    request.clanPassId = pass;
    request.rewardType = isElite ? Request::RewardType::Elite : Request::RewardType::Default;
    request.levelType = isExtraLevel ? Request::LevelType::Extra : Request::LevelType::Default;
    request.levelId = static_cast<std::uint8_t>(levelId);
    AccountOperation::Ask(Account::Instance(), request, success, failure, {},
                          [request](const auto&) { Report("GetClanPassReward", request); });
}

void ClaimRewardPassReward(Data::RewardPassDataId pass, int rowId, int levelId, Account::Rewarded success,
                           Account::Refused<Meta::ClaimRewardPassRewardRequest> failure) {
    Meta::ClaimRewardPassRewardRequest request;
    request.rewardPassId = pass;
    request.rowId = static_cast<std::uint8_t>(rowId);
    request.levelId = static_cast<std::uint16_t>(levelId);
    AccountOperation::Ask(Account::Instance(), request, success, failure);
}

void ClaimMarathonReward(Data::MarathonId marathon, Account::Rewarded success,
                         Account::Refused<Meta::ClaimMarathonRewardsRequest> failure) {
    Meta::ClaimMarathonRewardsRequest request;
    request.marathonId = marathon;
    AccountOperation::Ask(Account::Instance(), request, success, failure);
}

} // namespace Game
