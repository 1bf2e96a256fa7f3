#pragma once

#include "account/KitReward.h"
#include "meta/messages/SocialRecords.h"
#include "social/InboxConfig.h"

#include <string>
#include <vector>

namespace Game {

// What the server keeps for the player to read, with or without rewards.
class InboxMessage {
public:
    InboxMessage() = default;
    explicit InboxMessage(const Meta::InboxMessage& message);

    bool IsNote() const { return type == Meta::InboxMessage::Type::Note; }
    bool IsGift() const { return type == Meta::InboxMessage::Type::Gift; }
    bool IsEvent() const { return !IsNote() && !IsGift(); }
    // Some messages only tell of rewards that the player already has.
    bool CanClaimRewards() const;
    bool IsUnread() const { return state == Meta::InboxMessage::State::Unread; }
    // Notes are written for a language, and only while the configuration has them.
    bool ShouldShow() const;

    std::string DateText() const; // "31/12/2021"
    // What the player reads; null when the configuration has nothing for the message.
    const InboxConfig::InboxMessageData* MessageData() const;
    std::string HeaderKey() const;
    // As what it was sent, such as a crate; empty when the server doesn't say.
    std::string GiftName() const;
    // Of the release that a note tells of.
    std::string ReleaseVersionText() const;

    // To be called once the player has seen rewards, or their box is about to open: takes away the message that
    // announces them.
    static void DeleteNotSeenRewardsMessage(const std::string& messageId);
    // From the first call to the second one there is something that he hasn't seen yet, and those messages wait.
    static void BeginNotSeenRewards();
    static void EndNotSeenRewards();
    // Somebody else plays here now. What the last one hasn't seen waits in his inbox.
    static void LeaveNotSeenRewards();
    // Developers can leave the messages in place.
    static void HandleCheat(bool deletesMessages);

    std::string id;
    Meta::InboxMessage::Type type{};
    Meta::InboxMessage::State state{};
    std::string sortKey;
    std::vector<KitReward> rewards;
    std::vector<std::string> bindings; // set into the message's text
    int created = 0;                   // Unix time; known once the message is in an inbox
    Meta::InboxType MessageInboxType{};
};

struct InboxMessageExtensions {
    static std::vector<InboxMessage> Convert(const std::vector<Meta::InboxMessage>& messages) {
        return {messages.begin(), messages.end()};
    }
};

} // namespace Game
