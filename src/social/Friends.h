#pragma once

#include "engine/base/Event.h"
#include "meta/messages/SocialRecords.h"
#include "social/AskedPlayers.h"

#include <optional>
#include <string>
#include <vector>

namespace Meta {

struct FriendInviteAcceptedEvent;
struct FriendInviteEvent;

} // namespace Meta

namespace Game {

// The player's friends, and who would like to be one. What he asks of them is in FriendRequests.h.
class Friends {
public:
    using Players = std::optional<std::vector<Meta::AccountInfo>>; // nothing before the server told them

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

    // Unless that was a moment ago: nobody is told when a friend removes him. onChanged tells when they have come.
    void RefreshFriends();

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

protected:
    double _listedAt = 0; // real time
    AskedPlayers _invited;

private:
    bool _hasNewFriendInvites = false;
    Players _friends;
    Players _inviters;
};

} // namespace Game
