#pragma once

#include "meta/Answer.h"
#include "social/Friends.h"

namespace Meta {

struct RespondToFriendInviteRequest;
struct SendFriendInviteRequest;

} // namespace Meta

namespace Game {

// What the player asks the meta server about others, in Friends.cpp. Callbacks may be left out; a failure means that no
// answer came.
class FriendRequests : public Friends {
public:
    using PlayersCallback = Engine::Function<void(const std::vector<Meta::AccountInfo>&)>;
    using Failure = Engine::Function<void()>;

    // The one list of friends there is.
    static FriendRequests& Instance() { return static_cast<FriendRequests&>(Friends::Instance()); }

    void SearchPlayers(const std::string& playerName, PlayersCallback success = {}, Failure failure = {});
    void ListFriends(Engine::Function<void(const Meta::ListFriendsInfo&)> success = {}, Failure failure = {});
    void SendFriendInvite(const std::string& playerId,
                          Engine::Function<void(Meta::Refusal<Meta::SendFriendInviteRequest>)> answered = {},
                          Failure failure = {});
    void RespondToFriendInvite(const std::string& playerId, bool accept,
                               Engine::Function<void(Meta::Answer<Meta::RespondToFriendInviteRequest>)> answered = {},
                               Failure failure = {});
    void RemoveFriend(const std::string& playerId, PlayersCallback success = {}, Failure failure = {});
};

} // namespace Game
