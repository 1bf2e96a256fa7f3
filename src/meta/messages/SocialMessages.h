/*
 * Declares the messages for friends and groups. Requests go out from the client and come back as
 * their nested Response, while the types based on PushedEvent arrive without a request. Most group
 * replies and GroupChangedEvent carry a whole GroupInfo rather than a difference, so a receiver
 * can replace its state instead of patching it. Friend replies likewise return complete lists.
 * Which reply members are present can depend on the result, as set in the reflection lists.
 */
#pragma once

#include "meta/Message.h"
#include "meta/messages/MatchRecords.h"
#include "meta/messages/PlayerRecords.h"
#include "meta/messages/ResponseForms.h"
#include "meta/messages/SocialRecords.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

struct SearchPlayersRequest : Request<SearchPlayersRequest> {
    REFLECTED(SearchPlayersRequest)

    std::string name;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::vector<AccountInfo> players;
    };
};

// Returns both the friends and the inviters still waiting, in one record.
struct ListFriendsRequest : Request<ListFriendsRequest> {
    REFLECTED(ListFriendsRequest)

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ListFriendsInfo info;
    };
};

// Answers with a result only, so the sender gets no new list; FriendInviteAcceptedEvent names an
// invitee who accepted.
struct SendFriendInviteRequest : Request<SendFriendInviteRequest> {
    REFLECTED(SendFriendInviteRequest)

    enum class ResponseType : std::uint8_t {
        Success,
        PlayerFriendsLimitExceeded,
        InviteeInvitesLimitExceeded,
        AlreadyFriends
    };

    std::string inviteeId;

    using Response = ResultResponse<ResponseType>;
};

// One request serves both answers, told apart by accept. The two limit results differ in whose
// friend list is full: the player's own or the inviter's.
struct RespondToFriendInviteRequest : Request<RespondToFriendInviteRequest> {
    REFLECTED(RespondToFriendInviteRequest)

    enum class ResponseType : std::uint8_t { Success, PlayerFriendsLimitExceeded, InviterFriendsLimitExceeded };

    std::string inviterId;
    // Defaults to refusal, so an acceptance has to be set explicitly.
    bool accept = false;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // Sent with every result, not only with Success.
        ListFriendsInfo info;
    };
};

struct RemoveFriendRequest : Request<RemoveFriendRequest> {
    REFLECTED(RemoveFriendRequest)

    std::string friendId;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::vector<AccountInfo> friends; // after the removal
    };
};

// The two version results mean that the invitee's version differs from the sender's; they come
// without a group.
struct SendGroupInviteRequest : Request<SendGroupInviteRequest> {
    REFLECTED(SendGroupInviteRequest)

    enum class ResponseType : std::uint8_t {
        Success,
        GroupMembersLimitExceeded,
        GroupInviteesLimitExceeded,
        InviteeOlderVersion,
        InviteeNewerVersion
    };

    std::string inviteeId;
    GroupType groupType{};

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // Present on Success and also when a member or invitee limit was reached. With
        // InviteeOlderVersion or InviteeNewerVersion it is a default GroupInfo with an empty
        // groupId.
        GroupInfo group;
    };
};

// The reply repeats accept, because the presence of its other members depends on it.
struct RespondToGroupInviteRequest : Request<RespondToGroupInviteRequest> {
    REFLECTED(RespondToGroupInviteRequest)

    enum class ResponseType : std::uint8_t { Success, GroupInviteExpired, GroupIsFull };

    std::string groupId;
    bool accept = false;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        bool accept = false;
        // Sent only if accept is true. After a refusal it keeps its default, which is Success, so
        // test accept before reading it.
        ResponseType result{};
        // Needs both accept and Success; an expired invite or a full group brings none.
        GroupInfo group;
    };
};

// Names no group, and the reply brings nothing back.
struct LeaveGroupRequest : Request<LeaveGroupRequest> {
    REFLECTED(LeaveGroupRequest)

    using Response = EmptyResponse;
};

struct KickGroupMemberRequest : Request<KickGroupMemberRequest> {
    REFLECTED(KickGroupMemberRequest)

    enum class ResponseType : std::uint8_t { Success, NotPermitted };

    std::string memberId;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // Sent even with NotPermitted, so its arrival doesn't prove that the member was removed;
        // result does.
        GroupInfo group;
    };
};

struct ChangeGroupLeaderRequest : Request<ChangeGroupLeaderRequest> {
    REFLECTED(ChangeGroupLeaderRequest)

    enum class ResponseType : std::uint8_t { Success, NotPermitted };

    std::string memberId;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // As with kicking, the group comes with either result, and only result tells whether the
        // leader has changed.
        GroupInfo group;
    };
};

// Needs both names: the group that invited and the player whose invite is withdrawn. The group in
// the reply is optional, so it can be absent.
struct CancelGroupInviteRequest : Request<CancelGroupInviteRequest> {
    REFLECTED(CancelGroupInviteRequest)

    std::string groupId, inviteeId;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::optional<GroupInfo> group;
    };
};

// Has two kinds of answer: the group with its ready states, or the data of a matchmaking that
// starts because of this change. Exactly one of them belongs to each result.
struct ChangeGroupReadyStatusRequest : Request<ChangeGroupReadyStatusRequest> {
    REFLECTED(ChangeGroupReadyStatusRequest)

    enum class ResponseType : std::uint8_t { Group, StartMatchmakingFromReady };

    std::string groupId;
    bool isReady = false;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // Considered only for the result Group, and even then it may be absent, so test both.
        std::optional<GroupInfo> group;
        // Sent only for StartMatchmakingFromReady; otherwise it holds defaults.
        MatchmakingInfo matchmakingInfo;
    };
};

// Carries the whole group, so the invitee can see who is in it before answering with
// RespondToGroupInviteRequest and its groupId.
struct GroupInviteEvent : PushedEvent<GroupInviteEvent> {
    REFLECTED(GroupInviteEvent)

    AccountInfo inviter;
    GroupInfo group;
    std::uint16_t ttl = 0; // how long it stays valid
};

struct GroupChangedEvent : PushedEvent<GroupChangedEvent> {
    REFLECTED(GroupChangedEvent)

    GroupInfo group;
};

// Brings only the groupId, which lets a receiver compare it with the group it is in now.
struct GroupKickEvent : PushedEvent<GroupKickEvent> {
    REFLECTED(GroupKickEvent)

    std::string groupId;
};

// A list, so one event can report several invites at once.
struct FriendInviteEvent : PushedEvent<FriendInviteEvent> {
    REFLECTED(FriendInviteEvent)

    std::vector<AccountInfo> accountInfo;
};

struct FriendInviteAcceptedEvent : PushedEvent<FriendInviteAcceptedEvent> {
    REFLECTED(FriendInviteAcceptedEvent)

    AccountInfo inviteeAccountInfo;
};

} // namespace Meta
