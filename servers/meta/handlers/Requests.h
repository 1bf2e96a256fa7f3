/*
 * Keeps a map from request type to a pair of functions, one that creates the request and one that
 * answers it. On wraps a typed handler so that every answer takes the same path: check, snapshot
 * of spendings, handler, counting, completion. A refused request skips the handler but is still
 * completed, so the client gets its present account with the refusal. What an answer contains is
 * found at compile time by asking whether its form has such a member.
 */
#pragma once

#include "engine/base/Function.h"
#include "meta/Message.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/ClanRecords.h"
#include "meta/messages/ResponseForms.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/RequestCheck.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <utility>

// Answers what clients ask, each kind of request by the handler that was added for it.
class RequestServer : public ServedTown {
public:
    template <class Request>
    using Handler = Engine::Function<void(ServedPlayer&, const Request&, typename Request::Response&)>;

    // The call changes the player and fills what is special in the answer. The account, the clan and the squad in it
    // are filled afterwards, as they then are. What the request says has passed RequestCheck by then.
    template <class Request>
    void On(Handler<Request> handler) {
        // A second handler for the same type replaces the first. The entry keeps this, so the
        // server must stay where it is as long as its handlers are used.
        _handlers[Request().Type()] = {
            [] { return std::unique_ptr<Meta::AbstractRequest>(std::make_unique<Request>()); },
            [this, handler](ServedPlayer& player, Meta::AbstractRequest& request, std::optional<int> refusal) {
                auto& response = static_cast<typename Request::Response&>(request.GetResponse());
                // A refusal given by the caller stands, and the check is skipped. If the check
                // throws, neither the handler nor Complete runs.
                if (!refusal)
                    refusal = RequestCheck::FindRefusal(request);
                if (!refusal) {
                    const Spendings before(player);
                    handler(player, static_cast<const Request&>(request), response);
                    CountSpent(player, before);
                    // Answers with an inboxMessageId leave hasPaid as it was before.
                    if constexpr (!requires { response.inboxMessageId; })
                        player.hasPaid = before.HasPaid(player);
                    // Asked after the handler, which may have set another result. Refused requests
                    // aren't counted.
                    if (IsSuccess(response))
                        CountRequest(player, request.Type());
                } else if constexpr (requires { response.result; })
                    response.result = static_cast<decltype(response.result)>(*refusal);
                Complete(player, response);
            }};
    }
    bool Handles(Meta::RequestType type) const { return _handlers.contains(type); }
    // As if the player had sent it.
    template <class Request>
    typename Request::Response Answer(ServedPlayer& player, Request request) {
        // Passes through the same check and completion as a client's request. Throws
        // std::out_of_range if no handler was added for the type.
        _handlers.at(request.Type()).answer(player, request, {});
        return std::move(static_cast<typename Request::Response&>(request.GetResponse()));
    }

protected:
    struct Entry {
        Engine::Function<std::unique_ptr<Meta::AbstractRequest>()> create;
        Engine::Function<void(ServedPlayer&, Meta::AbstractRequest&, std::optional<int> refusal)> answer;
    };

    static std::optional<Meta::Clan> ClanOf(const ServedPlayer& player);

    std::map<Meta::RequestType, Entry> _handlers;
    bool _isAccountTold = false; // by the last answer

private:
    struct Spendings {
        explicit Spendings(const ServedPlayer& player);
        // Plans and the clan's money count, too.
        bool HasPaid(const ServedPlayer& player) const;
        std::int64_t soft, hard, event, plans = 0, clans = 0;
    };
    static void CountSpent(ServedPlayer& player, const Spendings& before);
    static void CountRequest(ServedPlayer& player, Meta::RequestType type);
    static Meta::AccountCopy Renewed(ServedPlayer& player);
    template <class Response>
    static bool IsSuccess(const Response& response) {
        // Success is the zero value of the result enum; an answer without a result always counts
        // as one.
        if constexpr (requires { response.result; })
            return response.result == decltype(response.result){};
        else
            return true;
    }

    // Runs after the handler, so the account and the clan show what it changed.
    template <class Response>
    void Complete(ServedPlayer& player, Response& response) {
        if constexpr (requires { response.account; }) {
            response.account = Renewed(player);
            _isAccountTold = true;
        }
        if (IsOutdated(response))
            SetPatch(response);
        if constexpr (requires { response.membershipVersion; }) {
            response.membershipVersion = player.membershipVersion;
            response.clan = ClanOf(player);
        }
    }
    // Matches answers derived from UpdatingResponse, whose template argument tells which result
    // means outdated; others fall to the overload below.
    template <class Result, Result outdated>
    static bool IsOutdated(const Meta::UpdatingResponse<Result, outdated>& response) {
        return response.result == outdated;
    }
    static bool IsOutdated(const Meta::AbstractResponse&) { return false; }
    template <class Response>
    void SetPatch(Response& response) const {
        if constexpr (requires { response.patch; })
            response.patch = NewestPatch();
    }
};
