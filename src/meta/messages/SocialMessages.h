#pragma once

#include "config/ids/Ids.h"
#include "meta/Currency.h"
#include "meta/Message.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/PlayerRecords.h"
#include "meta/messages/ResponseForms.h"
#include "meta/messages/Rewards.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

enum class GroupType : std::uint8_t { Default, Zombie };

enum class InboxType : std::uint8_t { Note, Event, Gift };

enum class InboxMessageStateTransition : std::uint8_t { Read, ClaimReward, Delete };

struct ListFriendsInfo {
    REFLECTED_RECORD(ListFriendsInfo)

    std::vector<AccountInfo> friends;
    std::vector<AccountInfo> inviters; // whose invites wait for an answer
};

struct GroupMember {
    REFLECTED_RECORD(GroupMember)

    bool isReady = false;
    AccountInfo accountInfo;
};

// Players who look for matches together.
struct GroupInfo {
    REFLECTED_RECORD(GroupInfo)

    std::string groupId;
    GroupType groupType{};
    std::uint32_t version = 0;
    GroupMember leader;
    std::vector<GroupMember> members;
    std::vector<AccountInfo> invitees;
};

struct InboxMessage {
    REFLECTED_RECORD(InboxMessage)

    enum class State : std::uint8_t { Unread, Read, RewardClaimed };
    enum class Type : std::uint8_t {
        Note,
        KickedOutOfClan,
        NotSeenRewards,
        Refund,
        ZombieModeRewards,
        EventEnd,
        VipShopEnd,
        VipShopRealPurchaseRewards,
        EmailRegistered,
        AlternativeEventEnd,
        ClanSaleReward,
        ClanSaleRequest,
        GoldVipShopEnd,
        CompetitionMilestoneClaimed,
        CompetitionFinished,
        ClanCompetitionFinished,
        ClanCompetitionFinishedTopProximity,
        ClanCompetitionFinishedTop,
        Gift
    };

    std::string id;
    Type type{};
    State state{};
    std::string sortKey;
    std::vector<KitReward> rewards;
    std::vector<std::string> bindings; // set into the message's text
};

struct SearchPlayersRequest : Request<SearchPlayersRequest> {
    REFLECTED(SearchPlayersRequest)

    std::string name;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::vector<AccountInfo> players;
    };
};

struct ListFriendsRequest : Request<ListFriendsRequest> {
    REFLECTED(ListFriendsRequest)

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ListFriendsInfo info;
    };
};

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

struct RespondToFriendInviteRequest : Request<RespondToFriendInviteRequest> {
    REFLECTED(RespondToFriendInviteRequest)

    enum class ResponseType : std::uint8_t { Success, PlayerFriendsLimitExceeded, InviterFriendsLimitExceeded };

    std::string inviterId;
    bool accept = false;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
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
        GroupInfo group;
    };
};

struct RespondToGroupInviteRequest : Request<RespondToGroupInviteRequest> {
    REFLECTED(RespondToGroupInviteRequest)

    enum class ResponseType : std::uint8_t { Success, GroupInviteExpired, GroupIsFull };

    std::string groupId;
    bool accept = false;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        bool accept = false;
        ResponseType result{};
        GroupInfo group;
    };
};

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
        GroupInfo group;
    };
};

struct CancelGroupInviteRequest : Request<CancelGroupInviteRequest> {
    REFLECTED(CancelGroupInviteRequest)

    std::string groupId, inviteeId;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::optional<GroupInfo> group;
    };
};

struct ChangeGroupReadyStatusRequest : Request<ChangeGroupReadyStatusRequest> {
    REFLECTED(ChangeGroupReadyStatusRequest)

    enum class ResponseType : std::uint8_t { Group, StartMatchmakingFromReady };

    std::string groupId;
    bool isReady = false;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        std::optional<GroupInfo> group;
        MatchmakingInfo matchmakingInfo;
    };
};

struct GetInboxMessagesRequest : Request<GetInboxMessagesRequest> {
    REFLECTED(GetInboxMessagesRequest)

    enum class ResponseType : std::uint8_t { Success, InvalidRequestParams };

    InboxType inboxType{};
    std::string lastMessageId; // of the last one already held
    std::string lastSortKey;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        std::vector<InboxMessage> messages;
    };
};

struct UpdateInboxMessageStateRequest : Request<UpdateInboxMessageStateRequest> {
    REFLECTED(UpdateInboxMessageStateRequest)

    enum class ResponseType : std::uint8_t { Success, InvalidStateTransition, VipShopForRealIsNotActive };

    InboxType inboxType{};
    std::string messageId;
    InboxMessageStateTransition messageStateTransitionType{};

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        InboxMessageStateTransition messageStateTransitionType{};
        std::vector<KitReward> rewards;
        Account account;
    };
};

struct GiftGoodsRequest : Request<GiftGoodsRequest> {
    REFLECTED(GiftGoodsRequest)

    Data::PPID goodsSetId;
    std::uint8_t goodsId = 0;
    Currency currency{};
    std::uint32_t price = 0;
    std::vector<std::string> recipientPlayerIds;

    using Response = UpdatingResponse<>;
};

struct UpdateInboxMessagesStateByTypeRequest : Request<UpdateInboxMessagesStateByTypeRequest> {
    REFLECTED(UpdateInboxMessagesStateByTypeRequest)

    enum class ResponseType : std::uint8_t { Success, InvalidStateTransition };

    InboxType inboxType{};
    InboxMessageStateTransition messageStateTransitionType{};

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        InboxMessageStateTransition messageStateTransitionType{};
        std::vector<InboxMessage> messages;
        std::vector<KitReward> rewards;
        Account account;
    };
};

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

struct GroupKickEvent : PushedEvent<GroupKickEvent> {
    REFLECTED(GroupKickEvent)

    std::string groupId;
};

struct FriendInviteEvent : PushedEvent<FriendInviteEvent> {
    REFLECTED(FriendInviteEvent)

    std::vector<AccountInfo> accountInfo;
};

struct NewInboxMessageEvent : PushedEvent<NewInboxMessageEvent> {
    REFLECTED(NewInboxMessageEvent)

    std::vector<InboxMessage> messages;
};

struct FriendInviteAcceptedEvent : PushedEvent<FriendInviteAcceptedEvent> {
    REFLECTED(FriendInviteAcceptedEvent)

    AccountInfo inviteeAccountInfo;
};

} // namespace Meta
