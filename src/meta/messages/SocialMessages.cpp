/*
 * Lists the reflected members of the friend and group messages and of the events that the server
 * pushes. Replies that can end in several ways tie their larger members to the result through
 * WHEN, so a receiver has to look at the result first. SendFriendInviteRequest and
 * LeaveGroupRequest use shared reply forms and so have no reply entry here.
 */
#include "meta/messages/SocialMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// Two conditions need care. SendGroupInviteRequest sends the group on Success and on both limit
// results, but not when the invitee has an older or newer version. In the reply to a group invite,
// accept comes first: if false, nothing follows; if true, result follows, and group only on
// Success, so GroupIsFull gives accept and result alone. Kicking a member and changing the leader
// send the group whatever the result.
REFLECT(SearchPlayersRequest, AbstractRequest, FIELD(name))
REFLECT(SearchPlayersRequest::Response, AbstractResponse, FIELD(players))
REFLECT(ListFriendsRequest, AbstractRequest)
REFLECT(ListFriendsRequest::Response, AbstractResponse, FIELD(info))
REFLECT(SendFriendInviteRequest, AbstractRequest, FIELD(inviteeId))
REFLECT(RespondToFriendInviteRequest, AbstractRequest, FIELD(inviterId), FIELD(accept))
REFLECT(RespondToFriendInviteRequest::Response, AbstractResponse, FIELD(result), FIELD(info))
REFLECT(RemoveFriendRequest, AbstractRequest, FIELD(friendId))
REFLECT(RemoveFriendRequest::Response, AbstractResponse, FIELD(friends))
REFLECT(SendGroupInviteRequest, AbstractRequest, FIELD(inviteeId), FIELD(groupType))
REFLECT(SendGroupInviteRequest::Response, AbstractResponse, FIELD(result),
        FIELD(group,
              WHEN(self.result == ResponseType::Success || self.result == ResponseType::GroupMembersLimitExceeded ||
                   self.result == ResponseType::GroupInviteesLimitExceeded)))
REFLECT(RespondToGroupInviteRequest, AbstractRequest, FIELD(groupId), FIELD(accept))
REFLECT(RespondToGroupInviteRequest::Response, AbstractResponse, FIELD(accept), FIELD(result, WHEN(self.accept)),
        FIELD(group, WHEN(self.accept&& self.result == ResponseType::Success)))
REFLECT(LeaveGroupRequest, AbstractRequest)
REFLECT(KickGroupMemberRequest, AbstractRequest, FIELD(memberId))
REFLECT(KickGroupMemberRequest::Response, AbstractResponse, FIELD(result), FIELD(group))
REFLECT(ChangeGroupLeaderRequest, AbstractRequest, FIELD(memberId))
REFLECT(ChangeGroupLeaderRequest::Response, AbstractResponse, FIELD(result), FIELD(group))
REFLECT(CancelGroupInviteRequest, AbstractRequest, FIELD(groupId), FIELD(inviteeId))
REFLECT(CancelGroupInviteRequest::Response, AbstractResponse, FIELD(group))
REFLECT(ChangeGroupReadyStatusRequest, AbstractRequest, FIELD(groupId), FIELD(isReady))
REFLECT(ChangeGroupReadyStatusRequest::Response, AbstractResponse, FIELD(result),
        FIELD(group, WHEN(self.result == ResponseType::Group)),
        FIELD(matchmakingInfo, WHEN(self.result == ResponseType::StartMatchmakingFromReady)))
REFLECT(GroupInviteEvent, AbstractEvent, FIELD(inviter), FIELD(group), FIELD(ttl))
REFLECT(GroupChangedEvent, AbstractEvent, FIELD(group))
REFLECT(GroupKickEvent, AbstractEvent, FIELD(groupId))
REFLECT(FriendInviteEvent, AbstractEvent, FIELD(accountInfo))
REFLECT(FriendInviteAcceptedEvent, AbstractEvent, FIELD(inviteeAccountInfo))

} // namespace Meta
