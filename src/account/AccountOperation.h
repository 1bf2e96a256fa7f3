#pragma once

#include "account/Account.h"
#include "config/patch/DataUpdateManager.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "meta/ServerConnection.h"
#include "social/InboxMessage.h"

#include <type_traits>

// What the operations of the account are made of. For their .cpp files alone.
namespace Game::AccountOperation {

// Callbacks may be left out.
template <class... Args, class... Values>
void Call(const Engine::Function<void(Args...)>& callback, const Values&... values) {
    if (callback)
        callback(values...);
}

// Gives the callback what it wants of the answer: nothing, all, the result or the rewards.
template <class Callback, class Response>
void Tell(const Callback& callback, const Response& response) {
    if constexpr (std::is_invocable_v<Callback>)
        Call(callback);
    else if constexpr (std::is_invocable_v<Callback, const Response&>)
        Call(callback, response);
    else if constexpr (std::is_invocable_v<Callback, const Response*>)
        Call(callback, &response);
    else if constexpr (requires { callback(response.rewards); })
        Call(callback, response.rewards);
    else
        Call(callback, response.result);
}

// Without an answer the failure callback gets nothing.
template <class Request, class... Args, class Handler>
void Send(const Request& request, const Engine::Function<void(Args...)>& failure, Handler handler) {
    const auto fail = [failure] {
        Call(failure, Args{}...);
    };
    if (Meta::ServerConnection* connection = Meta::ServerConnection::Instance())
        connection->Send(request, handler, fail);
    else
        fail();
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

// What becomes of the account that comes with an answer.
enum class Snapshot {
    Raising,   // taken in, and everybody is told at once
    Quiet,     // everybody is told only once the marks are set
    OnSuccess, // as Raising, but not taken in with a refusal
    None
};

struct Course {
    Snapshot snapshot = Snapshot::Raising;
    std::string complaint{}; // stands in the log before the reason of a refusal; without it nothing is logged
    bool updatesOnRefusal = false;
};

// Nearly every operation: the account that comes with the answer is taken in, a refusal ends it, and otherwise marks
// are set before the caller hears of it.
template <class Request, class Success, class Failure, class Marks>
void Ask(Account& account, const Request& request, const Success& success, const Failure& failure, const Course& course,
         Marks marks) {
    Send(request, failure, [=, &account](const typename Request::Response& response) {
        const bool isRefused = IsRefused(response);
        if constexpr (requires { response.account; })
            if (course.snapshot < (isRefused ? Snapshot::OnSuccess : Snapshot::None))
                account.Init(response.account, course.snapshot != Snapshot::Quiet);
        if (isRefused) {
            if constexpr (requires { response.result; })
                if (!course.complaint.empty())
                    Engine::Log::Error("{0}{1}", course.complaint, Engine::EnumName(response.result));
            if (TakePatch(response) || course.updatesOnRefusal)
                account.Update();
            Tell(failure, response);
            return;
        }
        if constexpr (requires { response.inboxMessageId; })
            InboxMessage::DeleteNotSeenRewardsMessage(response.inboxMessageId);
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

} // namespace Game::AccountOperation
