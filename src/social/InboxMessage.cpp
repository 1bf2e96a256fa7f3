#include "social/InboxMessage.h"

#include "account/Account.h"
#include "engine/world/World.h"

namespace Game {

namespace {

struct State {
    bool sendMessageReadOnRewardsGet = true;
};
constinit const Engine::WorldLocal<State> inbox;

} // namespace

InboxMessage::InboxMessage(const Meta::InboxMessage& message)
    : id(message.id), type(message.type), state(message.state), sortKey(message.sortKey),
      rewards(KitRewardExtensions::Convert(message.rewards)), bindings(message.bindings) {}

bool InboxMessage::CanClaimRewards() const {
    using enum Meta::InboxMessage::Type;
    return type != NotSeenRewards && type != Refund && type != ZombieModeRewards && !rewards.empty() &&
           state != Meta::InboxMessage::State::RewardClaimed;
}

void InboxMessage::DeleteNotSeenRewardsMessage(const std::string& messageId) {
    if (inbox->sendMessageReadOnRewardsGet && !messageId.empty())
        Account::Instance().UpdateInboxMessageState(Meta::InboxType::Event, messageId,
                                                    Meta::InboxMessageStateTransition::Delete);
}

void InboxMessage::HandleCheat(bool deletesMessages) {
    inbox->sendMessageReadOnRewardsGet = deletesMessages;
}

} // namespace Game
