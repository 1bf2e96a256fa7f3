/*
 * Defines the records that friend, group, inbox and account-linking messages have in common.
 * AccountInfo is the building block for people: a GroupMember adds a ready state to it, and
 * GroupInfo combines members with invitees, who have no such state yet. InboxMessage joins a kind
 * and a state with rewards and text values.
 */
#pragma once

#include "config/ids/Ids.h"
#include "engine/reflect/Reflected.h"
#include "meta/messages/PlayerRecords.h"
#include "meta/messages/Rewards.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

enum class GroupType : std::uint8_t { Default, Zombie };

// Not the same numbering as InboxMessage::Type: Gift is 2 here and 18 there, so never cast one to
// the other.
enum class InboxType : std::uint8_t { Note, Event, Gift };

// Actions on a message, not its states. Read is 0 here but 1 in InboxMessage::State.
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
    // Held apart from members, but with a ready state of its own.
    GroupMember leader;
    std::vector<GroupMember> members;
    std::vector<AccountInfo> invitees;
};

struct InboxMessage {
    REFLECTED_RECORD(InboxMessage)

    enum class State : std::uint8_t { Unread, Read, RewardClaimed };
    // Values follow from the position, so inserting a kind in the middle shifts all later ones;
    // add new kinds at the end.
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
    // Sent for each type but Note, where it stays empty.
    std::string sortKey;
    std::vector<KitReward> rewards;
    std::vector<std::string> bindings; // set into the message's text
};

// Another account that a link points to, as far as the player needs it to choose.
struct MismatchedAccount {
    REFLECTED_RECORD(MismatchedAccount)

    std::string tag;
    std::uint8_t tagColor = 0;
    std::string name;
    std::uint32_t experience = 0, rating = 0;
    std::string countryCode;
    Data::AvatarId avatarId;
    std::uint8_t avatarFrameLevel = 0;
    std::uint16_t avatarFrameGrade = 0;
    // 64 bits wide, whereas the amount of a KitReward has 32.
    std::uint64_t softCurrency = 0, hardCurrency = 0;
    bool hasPremium = false;
};

} // namespace Meta
