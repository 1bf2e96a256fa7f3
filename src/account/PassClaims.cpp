#include "account/PassClaims.h"

#include "account/AccountOperation.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "core/util/AnalyticsEvent.h"
#include "progression/EventData.h"
#include "progression/MarathonData.h"

namespace Game {

using Utils::Analitycs::RewardAnalytics;

namespace {

void ReportClaim(const char* event, const char* source, const auto& request, const Account::Rewards& rewards) {
    const Utils::AnalyticsEvent::Params about = {{"passLevel", int{request.levelId}},
                                                 {"rewardType", Engine::EnumName(request.rewardType)}};
    Report(event, about);
    RewardAnalytics::LogRewards(rewards, source, about);
}

} // namespace

void ClaimBattlePassReward(Data::BattlePassId pass, int levelId, bool isElite, Account::Rewarded success,
                           Account::Refused<Meta::ClaimBattlePassRewardRequest> failure) {
    using Request = Meta::ClaimBattlePassRewardRequest;
    Request request;
    request.battlePassId = pass;
    request.levelId = static_cast<std::uint8_t>(levelId);
    request.rewardType = isElite ? Request::RewardType::Premium : Request::RewardType::Default;
    AccountOperation::Ask(Account::Instance(), request, success, failure, {}, [request](const auto& response) {
        ReportClaim("GetBattlePassReward", "battlepass", request, response.rewards);
    });
}

void ClaimClanPassReward(Data::ClanPassId pass, int levelId, bool isElite, bool isExtraLevel, Account::Rewarded success,
                         Account::Refused<Meta::ClaimClanPassRewardRequest> failure) {
    using Request = Meta::ClaimClanPassRewardRequest;
    Request request;
    request.clanPassId = pass;
    request.rewardType = isElite ? Request::RewardType::Elite : Request::RewardType::Default;
    request.levelType = isExtraLevel ? Request::LevelType::Extra : Request::LevelType::Default;
    request.levelId = static_cast<std::uint8_t>(levelId);
    AccountOperation::Ask(Account::Instance(), request, success, failure, {}, [request](const auto& response) {
        ReportClaim("GetClanPassReward", "clanpass", request, response.rewards);
    });
}

void ClaimRewardPassReward(Data::RewardPassDataId pass, int rowId, int levelId, Account::Rewarded success,
                           Account::Refused<Meta::ClaimRewardPassRewardRequest> failure) {
    Meta::ClaimRewardPassRewardRequest request;
    request.rewardPassId = pass;
    request.rowId = static_cast<std::uint8_t>(rowId);
    request.levelId = static_cast<std::uint16_t>(levelId);
    AccountOperation::Ask(Account::Instance(), request, success, failure, {},
                          [](const auto& response) { RewardAnalytics::LogRewards(response.rewards, "eventPass"); });
}

void ClaimMarathonReward(Data::MarathonId marathon, Account::Rewarded success,
                         Account::Refused<Meta::ClaimMarathonRewardsRequest> failure) {
    Meta::ClaimMarathonRewardsRequest request;
    request.marathonId = marathon;
    AccountOperation::Ask(Account::Instance(), request, success, failure, {}, [marathon](const auto& response) {
        const MarathonData* data = MarathonIdExtensions::GetData(marathon);
        const EventData* event = data ? EventIdExtensions::GetData(data->EventId()) : nullptr;
        const auto& state = Account::Instance().ActiveMarathon();
        RewardAnalytics::LogRewards(
            response.rewards, "WeaklyReward",
            {{"eventName", event ? event->EventName() : "NULL"}, {"dayId", state ? state->claimedRewardsCount : 0}});
    });
}

} // namespace Game
