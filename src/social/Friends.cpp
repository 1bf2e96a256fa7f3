#include "social/Friends.h"

#include "analytics/AnalyticsEvent.h"
#include "engine/world/World.h"
#include "meta/ServerConnectionMain.h"

#include <algorithm>

namespace Game {

using Meta::ServerConnection;
using Utils::AnalyticsEvent;

namespace {

constinit const Engine::WorldLocal<Friends> instance;

} // namespace

Friends& Friends::Instance() {
    return *instance;
}

bool Friends::IsAlreadyFriend(const std::string& playerId) const {
    return _friends && std::any_of(_friends->begin(), _friends->end(),
                                   [&](const Meta::AccountInfo& player) { return player.playerId == playerId; });
}

void Friends::UpdateInfo(const Players& friends, const Players& inviters, bool newInvite) {
    _hasNewFriendInvites = newInvite || (inviters && !inviters->empty());
    if (friends && &friends != &_friends)
        _friends = friends;
    if (inviters && &inviters != &_inviters)
        _inviters = inviters;
    onChanged.Raise(_friends, _inviters);
}

void Friends::Clear() {
    _hasNewFriendInvites = false;
    _friends.reset();
    _inviters.reset();
    onChanged.Raise(_friends, _inviters);
}

void Friends::RegisterMetaServerEventHandlers() {
    ServerConnection::Instance()->RegisterEventHandler<Meta::FriendInviteEvent>(
        [](Meta::FriendInviteEvent&) { Instance().NewFriendInvite(); });
}

void Friends::SearchPlayers(const std::string& playerName, PlayersCallback success, Failure failure) {
    Meta::SearchPlayersRequest request;
    request.name = playerName;
    ServerConnection::Instance()->Send<Meta::SearchPlayersRequest>(
        request,
        [this, playerName, success](Meta::SearchPlayersRequest::Response& response) {
            AnalyticsEvent::Create("SearchPlayers")
                .AddParams({{"invitesCount", InvitersCount()},
                            {"searchName", playerName},
                            {"searchResultCount", static_cast<int>(response.players.size())}})
                .Send();
            if (success)
                success(response.players);
        },
        failure);
}

void Friends::ListFriends(Engine::Function<void(const Meta::ListFriendsInfo&)> success, Failure failure) {
    ServerConnection::Instance()->Send<Meta::ListFriendsRequest>(
        {},
        [this, success](Meta::ListFriendsRequest::Response& response) {
            UpdateInfo(response.info.friends, response.info.inviters, false);
            if (success)
                success(response.info);
        },
        failure);
}

void Friends::SendFriendInvite(const std::string& playerId,
                               Engine::Function<void(Meta::SendFriendInviteRequest::ResponseType)> success,
                               Failure failure) {
    Meta::SendFriendInviteRequest request;
    request.inviteeId = playerId;
    ServerConnection::Instance()->Send<Meta::SendFriendInviteRequest>(
        request,
        [this, playerId, success](Meta::SendFriendInviteRequest::Response& response) {
            AnalyticsEvent::Create("SendFriendInvite")
                .AddParams({{"invitesCount", InvitersCount()}, {"inviteeId", playerId}})
                .Send();
            if (success)
                success(response.result);
        },
        failure);
}

void Friends::RespondToFriendInvite(
    const std::string& playerId, bool accept,
    Engine::Function<void(Meta::RespondToFriendInviteRequest::ResponseType, const Meta::ListFriendsInfo&)> success,
    Failure failure) {
    Meta::RespondToFriendInviteRequest request;
    request.inviterId = playerId;
    request.accept = accept;
    ServerConnection::Instance()->Send<Meta::RespondToFriendInviteRequest>(
        request,
        [this, playerId, accept, success](Meta::RespondToFriendInviteRequest::Response& response) {
            UpdateInfo(response.info.friends, response.info.inviters, false);
            AnalyticsEvent::Create("RespondToFriendInvite")
                .AddParams({{"invitesCount", InvitersCount()}, {"inviterId", playerId}, {"accept", accept}})
                .Send();
            if (success)
                success(response.result, response.info);
        },
        failure);
}

void Friends::RemoveFriend(const std::string& playerId, PlayersCallback success, Failure failure) {
    Meta::RemoveFriendRequest request;
    request.friendId = playerId;
    ServerConnection::Instance()->Send<Meta::RemoveFriendRequest>(
        request,
        [this, playerId, success](Meta::RemoveFriendRequest::Response& response) {
            UpdateInfo(response.friends, std::nullopt, false);
            AnalyticsEvent::Create("RemoveFriend")
                .AddParams({{"invitesCount", InvitersCount()}, {"friendId", playerId}})
                .Send();
            if (success)
                success(response.friends);
        },
        failure);
}

} // namespace Game
