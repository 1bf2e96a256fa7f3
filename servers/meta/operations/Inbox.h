#pragma once

#include "meta/messages/SocialRecords.h"
#include "servers/meta/operations/Rewards.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// What players find among their messages.
namespace Inbox {

void Send(ServedPlayer& player, Meta::InboxType inbox, Meta::InboxMessage message);
// Without telling him. The oldest one makes room for it, and what he hadn't taken out of that is his.
void Add(ServedPlayer& player, Meta::InboxType inbox, Meta::InboxMessage message);
// False when the message can't go that way.
bool Move(ServedPlayer& player, Meta::InboxMessage& message, Meta::InboxMessageStateTransition transition,
          std::vector<Meta::KitReward>& rewards);
// Some headers only say what the message is about.
void NameTopic(Meta::InboxMessage& message);

} // namespace Inbox

namespace Goods {

// In the inbox, for a client that doesn't live to show them. Its id; none without rewards.
std::string LeaveMessage(ServedPlayer& player, const std::vector<Meta::KitReward>& rewards);
// Gives them, and leaves such a message.
template <class Response>
void Reward(ServedPlayer& player, const Dues& dues, Response& response) {
    response.rewards = Give(player, dues);
    player.doubles.clear();
    std::ranges::move(std::exchange(player.untoldBonus, {}), std::back_inserter(response.rewards));
    if constexpr (requires { response.inboxMessageId; })
        response.inboxMessageId = LeaveMessage(player, response.rewards);
    else
        player.unheardRewards = response.rewards;
}

// What he fetches there. Its id; nothing is sent without anything due. The bindings are keys of texts.
std::string Mail(ServedPlayer& player, Meta::InboxMessage::Type type, const Dues& dues,
                 std::vector<std::string> bindings = {}, Meta::InboxType inbox = Meta::InboxType::Event);
// What he had earned and not fetched in time is his, with a message about it. Its header says what it is for.
std::string GiveLeft(ServedPlayer& player, const Dues& dues, std::string_view header);

} // namespace Goods
