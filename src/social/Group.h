#pragma once

#include "engine/base/Event.h"
#include "meta/Answer.h"
#include "meta/messages/SocialRecords.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Meta {

struct ChangeGroupLeaderRequest;
struct ChangeGroupReadyStatusRequest;
struct GroupInviteEvent;
struct KickGroupMemberRequest;
struct RespondToGroupInviteRequest;
struct SendGroupInviteRequest;

} // namespace Meta

namespace Game {

// Questions about a group's record.
struct GroupInfoExtensions {
    static int GroupSize(const Meta::GroupInfo& group) { return static_cast<int>(group.members.size()) + 1; }
    static int GroupSize(const std::optional<Meta::GroupInfo>& group) { return group ? GroupSize(*group) : 1; }
    // The leader comes first.
    static std::vector<Meta::GroupMember> GetFullGroup(const Meta::GroupInfo& group);
};

// The players with whom the player looks for matches; a squad, as the interface calls it. It keeps the newest record
// that the meta server sent. Callbacks of requests may be left out; a failure means that no answer came.
class Group {
public:
    using GroupInfo = Meta::GroupInfo;
    template <class Request>
    using Answered = Engine::Function<void(Meta::Answer<Request>)>;
    using Failure = Engine::Function<void()>;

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

    void SendGroupInvite(const std::string& inviteeId, Meta::GroupType type,
                         Answered<Meta::SendGroupInviteRequest> success = {}, Failure failure = {});
    // The dialog tells the player the outcome. The action follows once he has closed it. Without a type it is a squad
    // for the present mode.
    void SendGroupInvite(const std::string& inviteeId, const std::string& playerName, Engine::Action<> closed = {});
    void SendGroupInvite(const std::string& inviteeId, Meta::GroupType type, const std::string& playerName,
                         Engine::Action<> closed = {});
    // Asks the player before.
    void InviteDialog(const std::string& playerName, const std::string& playerId);
    // Becomes a notification.
    void HandleGroupInviteEvent(const Meta::GroupInviteEvent& event);
    void RespondToGroupInvite(const std::string& groupId, bool accept,
                              Answered<Meta::RespondToGroupInviteRequest> success = {}, Failure failure = {});
    void LeaveGroup(Engine::Function<void()> success = {}, Failure failure = {});
    // For one of another kind: who led it invites its followers there.
    void LeaveGroupFor(Meta::GroupType next, Engine::Function<void()> success = {}, Failure failure = {});
    // Empty unless the player leads them; no more than such a squad has room for. A mate who hasn't answered yet since
    // they last went elsewhere is still one.
    std::vector<Meta::AccountInfo> Followers(Meta::GroupType next) const;
    void KickGroupMember(const std::string& memberId, Answered<Meta::KickGroupMemberRequest> success = {},
                         Failure failure = {});
    void CancelGroupInvite(const std::string& groupId, const std::string& memberId,
                           Engine::Function<void(const std::optional<GroupInfo>&)> success = {}, Failure failure = {});
    void ChangeGroupLeader(const std::string& memberId, Answered<Meta::ChangeGroupLeaderRequest> success = {},
                           Failure failure = {});
    // One at a time.
    void SwitchLocalPlayerIsReadyStatus(Answered<Meta::ChangeGroupReadyStatusRequest> success = {},
                                        Failure failure = {});

    Engine::Event<const std::optional<GroupInfo>&> onChanged;

private:
    void ReportDifferences(const GroupInfo& received) const;
    void WithdrawOutdatedMessages() const;

    std::string _leaderId;
    std::optional<Meta::GroupMember> _localPlayerInfo;
    bool _isInitialized = false; // some record has been taken
    std::optional<GroupInfo> _groupInfo;
    std::vector<Meta::AccountInfo> _takenAlong; // whom the leader invited as they last went elsewhere, until they come
    std::string _lastUpdate;                    // for the log: the last record, and whether it ended
    bool _isChangeReadyStatusRequestSent = false;
};

} // namespace Game
