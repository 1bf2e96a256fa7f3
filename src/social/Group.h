#pragma once

#include "engine/base/Event.h"
#include "meta/messages/SocialRecords.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Meta {
struct GroupInviteEvent;
}

namespace Game {

// Questions about a group's record.
struct GroupInfoExtensions {
    static int GroupSize(const Meta::GroupInfo& group) { return static_cast<int>(group.members.size()) + 1; }
    static int GroupSize(const std::optional<Meta::GroupInfo>& group) { return group ? GroupSize(*group) : 1; }
    // The leader comes first.
    static std::vector<Meta::GroupMember> GetFullGroup(const Meta::GroupInfo& group);
};

// The players with whom the player looks for matches; a squad, as the interface calls it. It keeps the newest record
// that the meta server sent. What the player does with it is in GroupRequests.h.
class Group {
public:
    using GroupInfo = Meta::GroupInfo;

    static Group& Instance();

    static int GroupMaxSize(Meta::GroupType type) { return type == Meta::GroupType::Zombie ? 3 : 5; }
    static bool IsGroupContainsPlayer(const std::string& playerId, const std::optional<GroupInfo>& group);

    const std::string& LeaderId() const { return _leaderId; } // empty without a group
    const std::optional<Meta::GroupInfo>& Info() const { return _groupInfo; }
    bool IsGroupActive() const { return _groupInfo && !_groupInfo->members.empty(); }
    bool IsActiveFor(Meta::GroupType type) const { return IsGroupActive() && _groupInfo->groupType == type; }
    // With the local player's entry; an empty one, and an error logged, when there is none.
    const Meta::GroupMember& LocalPlayerInfo();
    std::optional<Meta::GroupMember> GetGroupMember(const std::string& playerId) const;
    bool IsAlreadyMember(const std::string& playerId) const { return GetGroupMember(playerId).has_value(); }
    bool IsInvited(const std::string& playerId) const;
    // Whoever is with the player is there, too, or invited, as after their leader has gone ahead.
    bool IsWantedAltogether(const GroupInfo& there) const;
    bool IsChangeReadyStatusRequestSent() const { return _isChangeReadyStatusRequestSent; }

    // Takes a record unless it is older than the one there is. Another group's can be refused; force takes any.
    void UpdateInfo(const std::optional<GroupInfo>& group, bool checkGroupId, bool force);
    void ChangeGroup(const std::optional<GroupInfo>& group, bool checkGroupId, bool force) {
        UpdateInfo(group, checkGroupId, force);
    }
    // When this is the player's group.
    void KickGroup(const std::string& groupId);
    // Who fights hears of it afterwards, unless that leader has invited him again.
    void TellExclusion(const std::string& leaderId);
    void Clear();
    // Takes a record that the server tells by itself, and says who is gone. What the player does himself comes as an
    // answer.
    void TakeNews(const std::optional<GroupInfo>& group, bool checkGroupId);
    void RegisterMetaServerEventHandlers();

    // Becomes a notification.
    void HandleGroupInviteEvent(const Meta::GroupInviteEvent& event);
    // Empty unless the player leads them; no more than such a squad has room for. A mate who hasn't answered yet since
    // they last went elsewhere is still one.
    std::vector<Meta::AccountInfo> Followers(Meta::GroupType next) const;

    Engine::Event<const std::optional<GroupInfo>&> onChanged;

protected:
    std::optional<GroupInfo> _groupInfo;
    std::vector<Meta::AccountInfo> _takenAlong; // whom the leader invited as they last went elsewhere, until they come
    bool _isChangeReadyStatusRequestSent = false;

private:
    void ReportDifferences(const GroupInfo& received) const;
    void WithdrawOutdatedMessages() const;

    std::string _leaderId;
    std::optional<Meta::GroupMember> _localPlayerInfo;
    bool _isInitialized = false; // some record has been taken
    std::string _lastUpdate;     // for the log: the last record, and whether it ended
};

} // namespace Game
