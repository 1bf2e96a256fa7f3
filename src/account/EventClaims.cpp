#include "account/EventClaims.h"

#include "account/AccountOperation.h"
#include "analytics/AnalyticsEvent.h"
#include "analytics/RewardAnalytics.h"

namespace Game {

void ClaimDanceReward(Data::GameplayEventId event, int comboId, Account::Rewarded success,
                      Account::Refused<Meta::ClaimGameplayEventRewardsRequest> failure) {
    Meta::ClaimGameplayEventRewardsRequest request;
    request.gameplayEventId = event;
    request.gameplayEventType = Meta::GameplayEventType::DanceCombo;
    request.comboId = static_cast<std::uint8_t>(comboId);
    AccountOperation::Ask(Account::Instance(), request, success, failure);
}

void ClaimSecretQuestRewards(const std::string& secret, Account::Rewarded success,
                             Account::Refused<Meta::ClaimSecretQuestRewardsRequest> failure) {
    using Request = Meta::ClaimSecretQuestRewardsRequest;
    const auto report = [secret](std::string_view result) {
        Utils::AnalyticsEvent::Create("ActivateEventPromocode")
            .AddParams({{"promocode", secret}, {"activationResult", std::string(result)}})
            .Send();
    };
    Request request;
    request.secret = secret;
    AccountOperation::Ask(Account::Instance(), request, Account::Rewarded([=](const Account::Rewards& rewards) {
                              Utils::Analitycs::RewardAnalytics::LogRewards(KitRewardExtensions::Convert(rewards),
                                                                            "SecretSent", {});
                              report("Success");
                              success(rewards);
                          }),
                          Account::Refused<Request>([=](std::optional<Request::ResponseType> result) {
                              report(result ? Engine::EnumName(*result) : "NoResponse");
                              failure(result);
                          }));
}

} // namespace Game
