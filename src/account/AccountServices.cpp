/*
 * Carries the account's requests that are not purchases: regions, country, leaderboards, account
 * removal, email sign-in and the inbox. A method fills a request from its arguments and passes it
 * on with the caller's callbacks. Most go through Ask, which is given the account itself. The
 * inbox methods use Send instead, tell a refusal from a success by themselves and call
 * Account::Update after the caller has been told. UpdateRegionPriorities goes straight to the
 * server connection.
 */
#include "account/AccountOperation.h"
#include "account/PositionInTopContainer.h"
#include "account/ServiceActions.h"
#include "analytics/RewardAnalytics.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/LeaderboardMessages.h"
#include "meta/messages/MatchMessages.h"

namespace Game {

using namespace AccountOperation;

void ServiceActions::UpdateRegionPriorities(const std::vector<std::pair<std::string, int>>& priorities, bool manual,
                                            Engine::Action<bool> callback) {
    Meta::UpdateRegionPrioritiesRequest request;
    request.manual = manual;
    // Priorities travel in 16 bits, so they have to lie between 0 and 65535; 65536 would arrive as
    // 0.
    for (const auto& [region, priority] : priorities)
        request.regionPriorities.push_back({region, static_cast<std::uint16_t>(priority)});
    const auto tell = [callback](bool isDone) {
        callback(isDone);
    };
    // One handler is for an answer and the other for its failure, and both end in the same
    // callback, which learns the outcome from the bool.
    Meta::ServerConnection::Ask(
        request,
        [manual, tell](Meta::UpdateRegionPrioritiesRequest::Response& response) {
            // The account in the answer is taken in just for a manual change, and before the
            // callback, so that the callback already sees the new account. After an automatic
            // update the local account stays as it was.
            if (manual)
                Account::Instance().Init(response.account, true);
            tell(true);
        },
        [tell] { tell(false); });
}

void ServiceActions::UpdateCountryCode(const std::string& countryCode, Done success, Done failure) {
    Meta::UpdateCountryCodeRequest request;
    request.countryCode = countryCode;
    Ask(Account::Instance(), request, success, failure);
}

void ServiceActions::GetLeaderboard(const std::string& countryCode, Answered<Meta::GetTopLeaderboardRequest> success,
                                    Done failure) {
    Meta::GetTopLeaderboardRequest request;
    request.countryCode = countryCode;
    Ask(Account::Instance(), request, success, failure, {},
        [](const Meta::GetTopLeaderboardRequest::Response& response) {
            // Stays 0 when the player is not among those listed, and that 0 is passed on as his
            // position. Once a rank other than 0 is found, later entries with the same id are
            // ignored.
            int place = 0;
            for (const auto& player : response.globalLeaderboard.players)
                if (player.accountInfo.playerId == Account::Instance().PlayerId() && place == 0)
                    place = static_cast<int>(player.rank);
            UI::PositionInTopContainer::ForceUpdatePosition(place);
        });
}

void ServiceActions::GetZombieModeSquadsLeaderboard(Answered<Meta::GetZombieModeLeaderboardRequest> success,
                                                    Done failure) {
    Ask(Account::Instance(), Meta::GetZombieModeLeaderboardRequest(), success, failure);
}

void ServiceActions::GetTopPosition(Data::CompetitionDataId competitionId, Engine::Action<int> success,
                                    Refused<Meta::GetTopPositionRequest> failure) {
    Meta::GetTopPositionRequest request;
    using enum Meta::GetTopPositionRequest::LeaderboardType;
    // The id serves as the switch: a valid one asks for the place in that competition, any other
    // for the place by rating. The id is sent in both cases.
    request.leaderboardType = competitionId.IsValidValue() ? Competition : Rating;
    request.competitionId = competitionId;
    const Answered<Meta::GetTopPositionRequest> answered =
        [success](const Meta::GetTopPositionRequest::Response& response) {
            // The caller wants a bare number, so the answer is unpacked here instead of handing
            // him the whole response.
            success(static_cast<int>(response.position));
        };
    // The result may be empty, so it is checked before its name is logged. The caller's failure is
    // called in either case and has to cope with an empty result too.
    const Refused<Meta::GetTopPositionRequest> refused = [failure](const auto& result) {
        if (result)
            Engine::Log::Info("{0}", Engine::EnumName(*result));
        failure(result);
    };
    Ask(Account::Instance(), request, answered, refused);
}

void ServiceActions::ManageAccountRemoval(bool remove, Done success, Done failure) {
    Meta::ManageAccountRemovalRequest request;
    request.remove = remove;
    Ask(Account::Instance(), request, success, failure);
}

void ServiceActions::StartEmailRegistration(const std::string& email, const std::string& language, Done success,
                                            Refused<Meta::StartEmailRegistrationRequest> failure) {
    Meta::StartEmailRegistrationRequest request;
    request.email = email;
    request.language = language;
    Ask(Account::Instance(), request, success, failure);
}

void ServiceActions::CompleteEmailRegistration(const std::string& email, const std::string& emailKey,
                                               bool newsPermission, const std::string& language, Rewarded success,
                                               Refused<Meta::CompleteEmailRegistrationRequest> failure) {
    Meta::CompleteEmailRegistrationRequest request;
    request.email = email;
    request.emailKey = emailKey;
    request.newsPermission = newsPermission;
    request.language = language;
    // The lambda keeps copies of what it needs, because the strings come in as references and may
    // be gone by the time the answer arrives.
    Ask(Account::Instance(), request, success, failure, {.snapshot = Snapshot::OnSuccess}, [=](const auto& response) {
        constexpr std::string_view source = "ConnectVostrelinId";
        // The address is for whoever may write to him.
        Report(source, {{"email", newsPermission ? email : std::string()}, {"newsPermission", newsPermission}});
        // The same source name marks both the report and the rewards, so the two can be matched in
        // analytics. Change it in one place, at the constant.
        Utils::Analitycs::RewardAnalytics::LogRewards(KitRewardExtensions::Convert(response.rewards), source);
    });
}

void ServiceActions::StartEmailAuth(const std::string& email, const std::string& language, Done success,
                                    Refused<Meta::StartEmailAuthRequest> failure) {
    Meta::StartEmailAuthRequest request;
    request.email = email;
    request.language = language;
    Ask(Account::Instance(), request, success, failure);
}

void ServiceActions::CompleteEmailAuth(const std::string& email, const std::string& emailKey,
                                       const std::string& language,
                                       Engine::Action<const Meta::MismatchedAccount&> success,
                                       Refused<Meta::CompleteEmailAuthRequest> failure) {
    Meta::CompleteEmailAuthRequest request;
    request.email = email;
    request.emailKey = emailKey;
    request.language = language;
    // Hands on the mismatched account alone and takes nothing into the local account here. The
    // reference points into the response, so a caller who needs it after the callback has to copy
    // it.
    const Answered<Meta::CompleteEmailAuthRequest> answered =
        [success](const Meta::CompleteEmailAuthRequest::Response& response) {
            success(response.mismatchedAccount);
        };
    Ask(Account::Instance(), request, answered, failure);
}

void ServiceActions::ConfirmEmailAuth(const std::string& email, const std::string& emailKey,
                                      const std::string& deviceId, Done success,
                                      Refused<Meta::ConfirmEmailAuthRequest> failure) {
    // Sends the same pair of email and key as CompleteEmailAuth, with the device id added.
    Meta::ConfirmEmailAuthRequest request;
    request.email = email;
    request.emailKey = emailKey;
    request.deviceId = deviceId;
    Ask(Account::Instance(), request, success, failure);
}

void ServiceActions::GetInboxMessages(Meta::InboxType type, const std::string& sortKey, const std::string& messageId,
                                      Engine::Action<const std::vector<InboxMessage>&> success,
                                      Refused<Meta::GetInboxMessagesRequest> failure) {
    using Request = Meta::GetInboxMessagesRequest;
    Request request;
    // The message id and the sort key together tell the server where the previous portion ended,
    // so both should come from the same message. Mind the order of the parameters: the sort key
    // comes first.
    request.inboxType = type;
    request.lastMessageId = messageId;
    request.lastSortKey = sortKey;
    Send(request, failure, [=](const Request::Response& response) {
        // A refusal arrives here as an ordinary response, so it has to be sorted out before the
        // messages are read.
        if (IsRefused(response)) {
            Engine::Log::Error("Ivalid request params for messageId {0} and sortKey {1}", messageId, sortKey);
            Tell(failure, response);
        } else {
            success(InboxMessageExtensions::Convert(response.messages));
        }
        // Runs after either branch, so the caller's callback still sees the account as it was
        // before this update.
        Account::Instance().Update();
    });
}

void ServiceActions::UpdateInboxMessageState(Meta::InboxType inboxType, const std::string& messageId,
                                             Meta::InboxMessageStateTransition stateTransition,
                                             Engine::Action<const Rewards&, const Meta::Account&> success,
                                             Refused<Meta::UpdateInboxMessageStateRequest> failure) {
    using Request = Meta::UpdateInboxMessageStateRequest;
    Request request;
    request.inboxType = inboxType;
    request.messageId = messageId;
    request.messageStateTransitionType = stateTransition;
    // The account from the answer is not taken in here but handed to success together with the
    // rewards. The caller decides when to apply it, for example after the rewards have been shown,
    // and must do so himself.
    Send(request, failure, [=](const Request::Response& response) {
        if (IsRefused(response))
            Tell(failure, response);
        else
            success(response.rewards, response.account);
        Account::Instance().Update();
    });
}

void ServiceActions::UpdateInboxMessagesStateByType(
    Meta::InboxType inboxType, Meta::InboxMessageStateTransition stateTransition,
    Engine::Action<const Rewards&, const std::vector<InboxMessage>&> success,
    Refused<Meta::UpdateInboxMessagesStateByTypeRequest> failure) {
    using Request = Meta::UpdateInboxMessagesStateByTypeRequest;
    Request request;
    request.inboxType = inboxType;
    request.messageStateTransitionType = stateTransition;
    Send(request, failure, [=](const Request::Response& response) {
        if (IsRefused(response)) {
            Tell(failure, response);
        } else {
            // Claiming is the one transition after which the account is replaced from the answer,
            // and this happens before success, unlike in UpdateInboxMessageState. The check uses
            // the transition named in the response, not the one that was asked for.
            if (response.messageStateTransitionType == Meta::InboxMessageStateTransition::ClaimReward)
                Account::Instance().Init(response.account, false);
            success(response.rewards, InboxMessageExtensions::Convert(response.messages));
        }
        Account::Instance().Update();
    });
}

} // namespace Game
