#pragma once

#include "account/Account.h"
#include "meta/ServerConnection.h"
#include "social/clan/Clan.h"

// How requests about the clan go. For the .cpp files of Clan alone.
namespace Game::ClanRequest {

// Callbacks may be left out.
template <class... Args, class... Values>
void Call(const Engine::Function<void(Args...)>& callback, const Values&... values) {
    if (callback)
        callback(values...);
}

// Without an answer the failure callback gets nothing.
template <class Request, class... Args, class Handler>
void Ask(const Request& request, const Engine::Function<void(Args...)>& failure, Handler handler) {
    Meta::ServerConnection::Instance()->Send<Request>(request, handler, [failure] { Call(failure, Args{}...); });
}

// Refusals, too, tell how the clan and the account stand now.
template <class Response>
void TakeIn(const Response& response) {
    if constexpr (requires { response.clan; })
        Clan::Instance().Init(response.clan, response.membershipVersion, true);
    if constexpr (requires { response.account; })
        Account::Instance().Init(response.account, true);
}

template <class Response>
bool IsRefused(const Response& response) {
    return response.result != decltype(response.result){};
}

// Nearly every request. What the report tells comes before the caller hears of the success.
template <class Request, class Report>
void Perform(const Request& request, const Clan::Success& success, const Clan::Refused<Request>& failure,
             Report report) {
    Ask(request, failure, [=](typename Request::Response& response) {
        TakeIn(response);
        if (IsRefused(response))
            return Call(failure, response.result);
        report();
        Call(success);
    });
}

template <class Request>
void Perform(const Request& request, const Clan::Success& success, const Clan::Refused<Request>& failure) {
    Perform(request, success, failure, [] {});
}

} // namespace Game::ClanRequest
