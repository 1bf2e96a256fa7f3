#include "account/AccountActions.h"
#include "account/AccountOperation.h"
#include "account/PositionInTopContainer.h"
#include "analytics/RewardAnalytics.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/LeaderboardMessages.h"

namespace Game {

using namespace AccountOperation;

void AccountActions::UpdateCountryCode(const std::string& countryCode, Done success, Done failure) {
    Meta::UpdateCountryCodeRequest request;
    request.countryCode = countryCode;
    Ask(*this, request, success, failure);
}

void AccountActions::GetLeaderboard(const std::string& countryCode, Answered<Meta::GetTopLeaderboardRequest> success,
                                    Done failure) {
    Meta::GetTopLeaderboardRequest request;
    request.countryCode = countryCode;
    Ask(*this, request, success, failure, {}, [this](const Meta::GetTopLeaderboardRequest::Response& response) {
        int place = 0;
        for (const auto& player : response.globalLeaderboard.players)
            if (player.accountInfo.playerId == PlayerId() && place == 0)
                place = static_cast<int>(player.rank);
        UI::PositionInTopContainer::ForceUpdatePosition(place);
    });
}

void AccountActions::GetZombieModeSquadsLeaderboard(Answered<Meta::GetZombieModeLeaderboardRequest> success,
                                                    Done failure) {
    Ask(*this, Meta::GetZombieModeLeaderboardRequest(), success, failure);
}

void AccountActions::GetTopPosition(Data::CompetitionDataId competitionId, Engine::Action<int> success,
                                    Refused<Meta::GetTopPositionRequest> failure) {
    Meta::GetTopPositionRequest request;
    using enum Meta::GetTopPositionRequest::LeaderboardType;
    request.leaderboardType = competitionId.IsValidValue() ? Competition : Rating;
    request.competitionId = competitionId;
    const Answered<Meta::GetTopPositionRequest> answered =
        [success](const Meta::GetTopPositionRequest::Response& response) {
            success(static_cast<int>(response.position));
        };
    const Refused<Meta::GetTopPositionRequest> refused = [failure](const auto& result) {
        if (result)
            Engine::Log::Info("{0}", Engine::EnumName(*result));
        failure(result);
    };
    Ask(*this, request, answered, refused);
}

void AccountActions::ManageAccountRemoval(bool remove, Done success, Done failure) {
    Meta::ManageAccountRemovalRequest request;
    request.remove = remove;
    Ask(*this, request, success, failure);
}

void AccountActions::StartEmailRegistration(const std::string& email, const std::string& language, Done success,
                                            Refused<Meta::StartEmailRegistrationRequest> failure) {
    Meta::StartEmailRegistrationRequest request;
    request.email = email;
    request.language = language;
    Ask(*this, request, success, failure);
}

void AccountActions::CompleteEmailRegistration(const std::string& email, const std::string& emailKey,
                                               bool newsPermission, const std::string& language, Rewarded success,
                                               Refused<Meta::CompleteEmailRegistrationRequest> failure) {
    Meta::CompleteEmailRegistrationRequest request;
    request.email = email;
    request.emailKey = emailKey;
    request.newsPermission = newsPermission;
    request.language = language;
    Ask(*this, request, success, failure, {.snapshot = Snapshot::OnSuccess}, [newsPermission](const auto& response) {
        constexpr std::string_view source = "ConnectVostrelinId";
        // The address is nobody's business but the meta server's.
        Report(source, {{"newsPermission", newsPermission}});
        Utils::Analitycs::RewardAnalytics::LogRewards(KitRewardExtensions::Convert(response.rewards), source);
    });
}

void AccountActions::StartEmailAuth(const std::string& email, const std::string& language, Done success,
                                    Refused<Meta::StartEmailAuthRequest> failure) {
    Meta::StartEmailAuthRequest request;
    request.email = email;
    request.language = language;
    Ask(*this, request, success, failure);
}

void AccountActions::CompleteEmailAuth(const std::string& email, const std::string& emailKey,
                                       const std::string& language,
                                       Engine::Action<const Meta::MismatchedAccount&> success,
                                       Refused<Meta::CompleteEmailAuthRequest> failure) {
    Meta::CompleteEmailAuthRequest request;
    request.email = email;
    request.emailKey = emailKey;
    request.language = language;
    const Answered<Meta::CompleteEmailAuthRequest> answered =
        [success](const Meta::CompleteEmailAuthRequest::Response& response) {
            success(response.mismatchedAccount);
        };
    Ask(*this, request, answered, failure);
}

void AccountActions::ConfirmEmailAuth(const std::string& email, const std::string& emailKey,
                                      const std::string& deviceId, Done success,
                                      Refused<Meta::ConfirmEmailAuthRequest> failure) {
    Meta::ConfirmEmailAuthRequest request;
    request.email = email;
    request.emailKey = emailKey;
    request.deviceId = deviceId;
    Ask(*this, request, success, failure);
}

void AccountActions::GetInboxMessages(Meta::InboxType type, const std::string& sortKey, const std::string& messageId,
                                      Engine::Action<const std::vector<InboxMessage>&> success,
                                      Refused<Meta::GetInboxMessagesRequest> failure) {
    using Request = Meta::GetInboxMessagesRequest;
    Request request;
    request.inboxType = type;
    request.lastMessageId = messageId;
    request.lastSortKey = sortKey;
    Send(request, failure, [=, this](const Request::Response& response) {
        if (IsRefused(response)) {
            Engine::Log::Error("Ivalid request params for messageId {0} and sortKey {1}", messageId, sortKey);
            Tell(failure, response);
        } else {
            success(InboxMessageExtensions::Convert(response.messages));
        }
        Update();
    });
}

void AccountActions::UpdateInboxMessageState(Meta::InboxType inboxType, const std::string& messageId,
                                             Meta::InboxMessageStateTransition stateTransition,
                                             Engine::Action<const Rewards&, const Meta::Account&> success,
                                             Refused<Meta::UpdateInboxMessageStateRequest> failure) {
    using Request = Meta::UpdateInboxMessageStateRequest;
    Request request;
    request.inboxType = inboxType;
    request.messageId = messageId;
    request.messageStateTransitionType = stateTransition;
    Send(request, failure, [=, this](const Request::Response& response) {
        if (IsRefused(response))
            Tell(failure, response);
        else
            success(response.rewards, response.account);
        Update();
    });
}

void AccountActions::UpdateInboxMessagesStateByType(
    Meta::InboxType inboxType, Meta::InboxMessageStateTransition stateTransition,
    Engine::Action<const Rewards&, const std::vector<InboxMessage>&> success,
    Refused<Meta::UpdateInboxMessagesStateByTypeRequest> failure) {
    using Request = Meta::UpdateInboxMessagesStateByTypeRequest;
    Request request;
    request.inboxType = inboxType;
    request.messageStateTransitionType = stateTransition;
    Send(request, failure, [=, this](const Request::Response& response) {
        if (IsRefused(response)) {
            Tell(failure, response);
        } else {
            if (response.messageStateTransitionType == Meta::InboxMessageStateTransition::ClaimReward)
                Init(response.account, false);
            success(response.rewards, InboxMessageExtensions::Convert(response.messages));
        }
        Update();
    });
}

} // namespace Game
