#pragma once

#include "account/Account.h"
#include "config/patch/DataUpdateManager.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "meta/ServerConnection.h"
#include "meta/messages/ResponseForms.h"
#include "social/InboxMessage.h"
#include "social/clan/Clan.h"

#include <type_traits>

// What the operations of the account, of the clan, of friends and squads are made of. For their .cpp files alone.
namespace Game::AccountOperation {

// Gives the callback what it wants of the answer: nothing, all, the result or the rewards.
template <class Callback, class Response>
void Tell(const Callback& callback, const Response& response) {
    if constexpr (std::is_invocable_v<Callback>)
        callback();
    else if constexpr (std::is_invocable_v<Callback, const Response&>)
        callback(response);
    else if constexpr (std::is_invocable_v<Callback, const Response*>)
        callback(&response);
    else if constexpr (requires { callback(response.rewards); })
        callback(response.rewards);
    else if constexpr (std::is_invocable_v<Callback, const Account::Rewards&>)
        callback(Account::Rewards());
    else
        callback(response.result);
}

// Without an answer, or a connection, the failure callback gets nothing.
template <class Request, class... Args, class Handler>
void Send(const Request& request, const Engine::Function<void(Args...)>& failure, Handler handler) {
    Meta::ServerConnection::Ask(request, handler, [failure] { failure(Args{}...); });
}

template <class Response>
bool IsRefused(const Response& response) {
    if constexpr (requires { response.result; })
        return response.result != decltype(response.result){};
    else
        return false;
}

// Takes over the newer configuration that comes when the client's is outdated. False when that wasn't the reason.
template <class Result, Result outdated>
bool TakePatch(const Meta::UpdatingResponse<Result, outdated>& response) {
    if (response.result != outdated)
        return false;
    DataUpdateManager::dataPatch().HandleNewVersion(response.patch.sha1, response.patch.data);
    return true;
}
inline bool TakePatch(const Meta::AbstractResponse&) {
    return false;
}
template <class Result, Result outdated>
bool IsOutdated(const Meta::UpdatingResponse<Result, outdated>& response) {
    return response.result == outdated;
}
inline bool IsOutdated(const Meta::AbstractResponse&) {
    return false;
}

// Refusals, too, tell how the clan and the account stand now.
template <class Message>
void TakeClan(const Message& message) {
    if constexpr (requires { message.clan, message.membershipVersion; })
        Clan::Instance().Init(message.clan, message.membershipVersion, true);
    if constexpr (requires { message.clanSaleState.has_value(); })
        Clan::Instance().InitClanSale(message.clanSaleState);
}
template <class Message>
void TakeIn(const Message& message) {
    TakeClan(message);
    if constexpr (requires { message.account; })
        Account::Instance().Init(message.account, true);
}

// What becomes of the account that comes with an answer.
enum class Snapshot {
    Raising,   // taken in, and everybody is told at once
    Quiet,     // everybody is told only once the marks are set
    OnSuccess, // as Raising, but not taken in with a refusal
    None
};

struct Course {
    Snapshot snapshot = Snapshot::Raising;
    bool isRefusalTold = true; // to everybody, where the snapshot is quiet
    std::string complaint{};   // stands in the log before the reason of a refusal; without it nothing is logged
    enum class Of { Refusals, OutdatedData, OtherRefusals } complainsOf = Of::Refusals;
    Engine::Action<const Account::Rewards&> beforeSnapshot{}; // with the rewards, unless it is refused
};

// Nearly every operation: the clan and the account that come with the answer are taken in, a refusal ends it, and
// otherwise marks are set before the caller hears of it.
template <class Request, class Success, class Failure, class Marks>
void Ask(Account& account, const Request& request, const Success& success, const Failure& failure, const Course& course,
         Marks marks) {
    Send(request, failure, [=, &account](const typename Request::Response& response) {
        const bool isRefused = IsRefused(response);
        if constexpr (requires { response.rewards; })
            if (!isRefused)
                course.beforeSnapshot(response.rewards);
        if constexpr (requires { response.inboxMessageId; })
            if (!isRefused) // the message about the same rewards waits for a box that is about to open
                InboxMessage::DeleteNotSeenRewardsMessage(response.inboxMessageId);
        TakeClan(response);
        if constexpr (requires { response.account; })
            if (course.snapshot < (isRefused ? Snapshot::OnSuccess : Snapshot::None))
                account.Init(response.account, course.snapshot != Snapshot::Quiet);
        if (isRefused) {
            const bool isMeant = course.complainsOf == Course::Of::Refusals ||
                                 IsOutdated(response) == (course.complainsOf == Course::Of::OutdatedData);
            if constexpr (requires { response.result; })
                if (isMeant && !course.complaint.empty())
                    Engine::Log::Error("{0}{1}", course.complaint, Engine::EnumName(response.result));
            if (TakePatch(response) || (course.snapshot == Snapshot::Quiet && course.isRefusalTold))
                account.Update();
            Tell(failure, response);
            return;
        }
        marks(response);
        if (course.snapshot == Snapshot::Quiet)
            account.Update();
        Tell(success, response);
    });
}

template <class Request, class Success, class Failure>
void Ask(Account& account, const Request& request, const Success& success, const Failure& failure,
         const Course& course = {}) {
    Ask(account, request, success, failure, course, [](const auto&) {});
}

// The same for the clan. What the report tells comes before the caller hears of the success.
template <class Request, class Success, class Failure, class Report>
void Perform(const Request& request, const Success& success, const Failure& failure, Report report) {
    Ask(Account::Instance(), request, success, failure, {}, [report](const auto&) { report(); });
}
template <class Request, class Success, class Failure>
void Perform(const Request& request, const Success& success, const Failure& failure) {
    Ask(Account::Instance(), request, success, failure);
}

} // namespace Game::AccountOperation
