#include "account/EventClaims.h"

#include "account/AccountOperation.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "core/util/AnalyticsEvent.h"
#include "meta/messages/ProgressionMessages.h"

namespace Game {

using Utils::Analitycs::RewardAnalytics;

void ClaimDanceReward(Data::GameplayEventId event, int comboId, Account::Rewarded success,
                      Account::Refused<Meta::ClaimGameplayEventRewardsRequest> failure) {
    Meta::ClaimGameplayEventRewardsRequest request;
    request.gameplayEventId = event;
    request.gameplayEventType = Meta::GameplayEventType::DanceCombo;
    request.comboId = static_cast<std::uint8_t>(comboId);
    AccountOperation::Ask(Account::Instance(), request, success, failure, {}, [event, comboId](const auto& response) {
        const auto* dance = dynamic_cast<const GameplayEventDanceFloorData*>(GameplayEventIdExtensions::GetData(event));
        const auto [day, combo] = dance ? dance->GetComboIndexes(comboId) : std::pair(-1, -1);
        RewardAnalytics::LogRewards(response.rewards, "ComboReward", {{"day", day + 1}, {"tier", combo + 1}});
    });
}

void ClaimSecretQuestRewards(const std::string& secret, Account::Rewarded success,
                             Account::Refused<Meta::ClaimSecretQuestRewardsRequest> failure) {
    using Request = Meta::ClaimSecretQuestRewardsRequest;
    const auto report = [secret](std::string_view result) {
        Report("ActivateEventPromocode", {{"promocode", secret}, {"activationResult", std::string(result)}});
    };
    Request request;
    request.secret = secret;
    AccountOperation::Ask(Account::Instance(), request, Account::Rewarded([=](const Account::Rewards& rewards) {
                              RewardAnalytics::LogRewards(rewards, "SecretSent");
                              report("Success");
                              success(rewards);
                          }),
                          Account::Refused<Request>([=](std::optional<Request::ResponseType> result) {
                              report(result ? Engine::EnumName(*result) : "NoResponse");
                              failure(result);
                          }));
}

} // namespace Game
