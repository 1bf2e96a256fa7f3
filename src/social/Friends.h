#pragma once

#include "engine/base/Event.h"
#include "meta/Answer.h"
#include "meta/messages/SocialRecords.h"
#include "social/AskedPlayers.h"

#include <optional>
#include <string>
#include <vector>

namespace Meta {

struct FriendInviteAcceptedEvent;
struct FriendInviteEvent;
struct RespondToFriendInviteRequest;
struct SendFriendInviteRequest;

} // namespace Meta

namespace Game {

// The player's friends, and who would like to be one. Callbacks of requests may be left out; a failure means that no
// answer came.
class Friends {
public:
    using Players = std::optional<std::vector<Meta::AccountInfo>>; // nothing before the server told them
    using PlayersCallback = Engine::Function<void(const std::vector<Meta::AccountInfo>&)>;
    using Failure = Engine::Function<void()>;

    static Friends& Instance();

    // Somebody waits for an answer.
    bool HasNewFriendInvites() const { return _hasNewFriendInvites; }
    std::optional<int> FriendsCount() const {
        return _friends ? std::optional(static_cast<int>(_friends->size())) : std::nullopt;
    }
    int InvitersCount() const { return _inviters ? static_cast<int>(_inviters->size()) : 0; }
    bool IsAlreadyFriend(const std::string& playerId) const;
    bool IsInviter(const std::string& playerId) const; // who becomes a friend as soon as he is invited, too
    bool IsInvited(const std::string& playerId) const { return _invited.Contains(playerId); } // lately

    void SearchPlayers(const std::string& playerName, PlayersCallback success = {}, Failure failure = {});
    void ListFriends(Engine::Function<void(const Meta::ListFriendsInfo&)> success = {}, Failure failure = {});
    // Unless that was a moment ago: nobody is told when a friend removes him. onChanged tells when they have come.
    void RefreshFriends();
    void SendFriendInvite(const std::string& playerId,
                          Engine::Function<void(Meta::Refusal<Meta::SendFriendInviteRequest>)> answered = {},
                          Failure failure = {});
    void RespondToFriendInvite(const std::string& playerId, bool accept,
                               Engine::Function<void(Meta::Answer<Meta::RespondToFriendInviteRequest>)> answered = {},
                               Failure failure = {});
    void RemoveFriend(const std::string& playerId, PlayersCallback success = {}, Failure failure = {});

    // A list that is missing stays as it is.
    void UpdateInfo(const Players& friends, const Players& inviters, bool newInvite);
    void Clear();
    void RegisterMetaServerEventHandlers();

    // Tells the player the outcome; the dialog asks him first.
    void AddFriend(const std::string& playerName, const std::string& playerId, const std::string& question = {});
    void AddFriendDialog(const std::string& playerName, const std::string& playerId);
    void GenerateAlerts();
    // Both become notifications.
    void HandleFriendInviteEvent(const Meta::FriendInviteEvent& event);
    void HandleFriendInviteAcceptedEvent(const Meta::FriendInviteAcceptedEvent& event);
    // Of the notification that offers to take a new friend into the squad.
    static std::string SquadOfferId(const std::string& playerId) { return "squad_offer_" + playerId; }

    Engine::Event<const Players&, const Players&> onChanged; // friends and inviters

private:
    bool _hasNewFriendInvites = false;
    Players _friends;
    double _listedAt = 0; // real time
    Players _inviters;
    AskedPlayers _invited;
};

} // namespace Game
