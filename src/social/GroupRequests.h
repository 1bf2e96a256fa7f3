#pragma once

#include "meta/Answer.h"
#include "social/Group.h"

namespace Meta {

struct ChangeGroupLeaderRequest;
struct ChangeGroupReadyStatusRequest;
struct KickGroupMemberRequest;
struct RespondToGroupInviteRequest;
struct SendGroupInviteRequest;

} // namespace Meta

namespace Game {

// What the player does with his squad, in Group.cpp. Callbacks may be left out; a failure means that no answer came.
class GroupRequests : public Group {
public:
    template <class Request>
    using Answered = Engine::Function<void(Meta::Answer<Request>)>;
    using Failure = Engine::Function<void()>;

    // The one squad there is.
    static GroupRequests& Instance() { return static_cast<GroupRequests&>(Group::Instance()); }

    void SendGroupInvite(const std::string& inviteeId, Meta::GroupType type,
                         Answered<Meta::SendGroupInviteRequest> success = {}, Failure failure = {});
    // The dialog tells the player the outcome. The action follows once he has closed it. Without a type it is a squad
    // for the present mode.
    void SendGroupInvite(const std::string& inviteeId, const std::string& playerName, Engine::Action<> closed = {});
    void SendGroupInvite(const std::string& inviteeId, Meta::GroupType type, const std::string& playerName,
                         Engine::Action<> closed = {});
    // Asks the player before.
    void InviteDialog(const std::string& playerName, const std::string& playerId);
    void RespondToGroupInvite(const std::string& groupId, bool accept,
                              Answered<Meta::RespondToGroupInviteRequest> success = {}, Failure failure = {});
    void LeaveGroup(Engine::Function<void()> success = {}, Failure failure = {});
    // For one of another kind: who led it invites its followers there.
    void LeaveGroupFor(Meta::GroupType next, Engine::Function<void()> success = {}, Failure failure = {});
    void KickGroupMember(const std::string& memberId, Answered<Meta::KickGroupMemberRequest> success = {},
                         Failure failure = {});
    void CancelGroupInvite(const std::string& groupId, const std::string& memberId,
                           Engine::Function<void(const std::optional<GroupInfo>&)> success = {}, Failure failure = {});
    void ChangeGroupLeader(const std::string& memberId, Answered<Meta::ChangeGroupLeaderRequest> success = {},
                           Failure failure = {});
    // One at a time.
    void SwitchLocalPlayerIsReadyStatus(Answered<Meta::ChangeGroupReadyStatusRequest> success = {},
                                        Failure failure = {});
};

} // namespace Game
