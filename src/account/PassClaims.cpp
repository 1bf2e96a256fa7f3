#include "account/PassClaims.h"

#include "account/AccountOperation.h"
#include "account/GivenRewards.h"
#include "account/Passes.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "core/util/AnalyticsEvent.h"
#include "meta/messages/PassMessages.h"
#include "progression/EventData.h"
#include "progression/MarathonData.h"
#include "progression/passes/RewardPassData.h"

#include <algorithm>

namespace Game {

using Utils::Analitycs::RewardAnalytics;

namespace {

void ReportClaim(const char* event, const char* source, const auto& request, const Account::Rewards& rewards) {
    const Utils::AnalyticsEvent::Params about = {{"passLevel", int{request.levelId}},
                                                 {"rewardType", Engine::EnumName(request.rewardType)}};
    Report(event, about);
    RewardAnalytics::LogRewards(rewards, source, about);
}

// Null when there is no such level.
template <class Level>
const Reward* FindReward(const std::vector<Level>& levels, int levelId, bool isElite) {
    const auto level = std::ranges::find(levels, levelId, &Level::id);
    return level == levels.end() ? nullptr : isElite ? &level->eliteReward : &level->basicReward;
}

void Remember(const GivenRewards::Place& place, const Reward* reward) {
    GivenRewards::Remember(place, reward && reward->IsAlternative());
}

} // namespace

void ClaimBattlePassReward(Data::BattlePassId pass, int levelId, bool isElite, Account::Rewarded success,
                           Account::Refused<Meta::ClaimBattlePassRewardRequest> failure) {
    using Request = Meta::ClaimBattlePassRewardRequest;
    Request request;
    request.battlePassId = pass;
    request.levelId = static_cast<std::uint8_t>(levelId);
    request.rewardType = isElite ? Request::RewardType::Premium : Request::RewardType::Default;
    const BattlePass* data = BattlePassIdExtensions::GetData(pass);
    const Reward* reward = data ? FindReward(data->levels, levelId, isElite) : nullptr;
    if (data && !reward)
        reward = FindReward(data->extraLevelCycle, levelId, isElite);
    Remember({.track = GivenRewards::Track::BattlePass, .id = pass.Value(), .level = levelId, .row = isElite}, reward);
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
    const ClanPass* data = ClanPassIdExtensions::GetData(pass);
    Remember({.track = GivenRewards::Track::ClanPass,
              .id = pass.Value(),
              .level = levelId,
              .row = isElite,
              .isExtraLevel = isExtraLevel},
             data ? FindReward(isExtraLevel ? data->extraLevelCycle : data->levels, levelId, isElite) : nullptr);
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
    const RewardPassData* data = RewardPassDataIdExtensions::GetData(pass);
    const RewardPassData::LevelReward* reward = nullptr;
    if (data)
        if (const auto row = std::ranges::find(data->rows, rowId, &RewardPassData::Row::id); row != data->rows.end())
            reward = row->GetReward(levelId);
    Remember({.track = GivenRewards::Track::RewardPass, .id = pass.Value(), .level = levelId, .row = rowId},
             reward ? &reward->Reward() : nullptr);
    AccountOperation::Ask(Account::Instance(), request, success, failure, {},
                          [](const auto& response) { RewardAnalytics::LogRewards(response.rewards, "eventPass"); });
}

void ClaimMarathonReward(Data::MarathonId marathon, Account::Rewarded success,
                         Account::Refused<Meta::ClaimMarathonRewardsRequest> failure) {
    Meta::ClaimMarathonRewardsRequest request;
    request.marathonId = marathon;
    const MarathonData* days = MarathonIdExtensions::GetData(marathon);
    const auto& progress = Account::Instance().ActiveMarathon();
    const int day = progress ? progress->claimedRewardsCount : 0;
    const bool isKnown = days && day < std::ssize(days->Rewards());
    Remember({.track = GivenRewards::Track::Marathon, .id = marathon.Value(), .level = day},
             isKnown ? &days->Rewards()[day].Reward() : nullptr);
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
