/*
 * Builds messages for players and moves them through their states. Send completes a message,
 * stores it through Add and pushes it to the client, while LeaveMessage stores without a push.
 * Rewards come in two ways: Mail records the dues in the progress until Move claims them, whereas
 * LeaveMessage and GiveLeft write about rewards that are given already. Add uses Move as well, to
 * claim what a displaced message still holds.
 */
#include "servers/meta/operations/Inbox.h"

#include "meta/messages/InboxMessages.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Rewards.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;

constexpr std::size_t inboxLimit = 200;

// Some headers only say what the message is about.
void Inbox::NameTopic(InboxMessage& message) {
    using enum InboxMessage::Type;
    static constexpr std::pair<InboxMessage::Type, const char*> topics[] = {
        {NotSeenRewards, "inbox_rewards_header"},
        {EventEnd, "inbox_event_header"},
        {AlternativeEventEnd, "inbox_event_header"},
        {CompetitionMilestoneClaimed, "inbox_milestone_header"},
        {CompetitionFinished, "inbox_competition_header"}};
    const auto topic = std::ranges::find(topics, message.type, &std::pair<InboxMessage::Type, const char*>::first);
    // A header that the sender has set stays, like the one GiveLeft passes.
    if (message.bindings.empty() && topic != std::end(topics))
        message.bindings = {topic->second};
}

// False when the message can't go that way.
bool Inbox::Move(ServedPlayer& player, InboxMessage& message, InboxMessageStateTransition transition,
                 std::vector<KitReward>& rewards) {
    // Read before the switch, since claiming changes the state.
    const bool hasRewards = Goods::IsWaiting(message);
    switch (transition) {
    case InboxMessageStateTransition::Read:
        // A claimed message stays claimed when it is read again, and the answer is still true.
        if (message.state == InboxMessage::State::Unread)
            message.state = InboxMessage::State::Read;
        return true;
    case InboxMessageStateTransition::ClaimReward:
        if (!hasRewards)
            return false;
        Goods::ChooseAnew(player, message);
        // State and mail record are settled before anything is granted, because after the first
        // grant the reference to the message may no longer be valid.
        message.state = InboxMessage::State::RewardClaimed;
        std::erase_if(player.progress.mailed, [&](const auto& mailed) { return mailed.id == message.id; });
        // What it brings may send him another message, and this one then lies elsewhere.
        for (const KitReward& reward : std::vector(message.rewards)) {
            Goods::Grant(player, reward);
            rewards.push_back(reward);
        }
        return true;
    // Nothing is erased here. The answer only tells whether the message may go, which it may not
    // while rewards wait in it.
    case InboxMessageStateTransition::Delete:
        return !hasRewards;
    }
    return false;
}

void Inbox::Add(ServedPlayer& player, InboxType inbox, InboxMessage message) {
    std::vector<InboxMessage>& all = player.Inbox(inbox);
    // With 200 messages the first goes, 199 stay and the new one makes 200 again. The oldest
    // leaves the list before its claim, as a grant may add to this same list; the size is
    // therefore tested anew each time.
    while (all.size() >= inboxLimit) {
        InboxMessage oldest = std::move(all.front());
        all.erase(all.begin());
        std::vector<KitReward> rewards;
        Move(player, oldest, InboxMessageStateTransition::ClaimReward, rewards);
    }
    all.push_back(std::move(message));
}

void Inbox::Send(ServedPlayer& player, InboxType inbox, InboxMessage message) {
    ServedTown& server = player.server;
    // Mail brings its own id, which must stay the same as that of its record.
    if (message.id.empty())
        message.id = server.NewId("message");
    if (message.sortKey.empty())
        message.sortKey = "0:" + std::to_string(static_cast<std::int64_t>(server.Now()));
    if (inbox == InboxType::Note) {
        message.bindings.push_back(message.sortKey); // which doesn't travel with it
        // A note sent again under the same id replaces the older one, and does so before Add
        // counts the places.
        std::erase_if(player.Inbox(inbox), [&](const InboxMessage& older) { return older.id == message.id; });
    }
    NameTopic(message);
    // Add gets a copy, because the event below still needs the message.
    Add(player, inbox, message);
    NewInboxMessageEvent event;
    event.messages = {std::move(message)};
    server.Push(player, event);
}

namespace Goods {

std::string LeaveMessage(ServedPlayer& player, const std::vector<Meta::KitReward>& rewards) {
    if (rewards.empty())
        return {};
    Meta::InboxMessage message;
    message.id = player.server.NewId("rewards");
    message.type = Meta::InboxMessage::Type::NotSeenRewards;
    message.sortKey = "0:" + std::to_string(static_cast<std::int64_t>(player.server.Now()));
    message.rewards = rewards;
    Inbox::Add(player, Meta::InboxType::Event, message);
    return message.id;
}

std::string Mail(ServedPlayer& player, Meta::InboxMessage::Type type, const Dues& dues,
                 std::vector<std::string> bindings, Meta::InboxType inbox) {
    ServedProgress::Mailed mailed{.id = player.server.NewId("message"), .dues = dues};
    const std::vector<Meta::KitReward> rewards = DrawShown(player, mailed.dues);
    if (rewards.empty())
        return {};
    // Copied before the record is moved away. Move later finds the record by this id and removes
    // it on the claim.
    const std::string id = mailed.id;
    player.progress.mailed.push_back(std::move(mailed));
    Inbox::Send(player, inbox, {.id = id, .type = type, .rewards = rewards, .bindings = std::move(bindings)});
    return id;
}

std::string GiveLeft(ServedPlayer& player, const Dues& dues, std::string_view header) {
    const std::string id = player.server.NewId("message");
    // Given at once, so no record is kept in the progress as Mail does.
    std::vector<Meta::KitReward> rewards = Give(player, dues);
    if (rewards.empty())
        return {};
    Inbox::Send(player, Meta::InboxType::Event,
                {.id = id,
                 .type = Meta::InboxMessage::Type::NotSeenRewards,
                 .rewards = std::move(rewards),
                 .bindings = {std::string(header)}});
    return id;
}

} // namespace Goods
