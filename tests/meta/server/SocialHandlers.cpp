#include "meta/server/Handlers.h"

using namespace Meta;

std::optional<GroupInfo> AccountServer::GroupOf(const ServedPlayer&) const {
    return {};
}

void AccountServer::LeaveGroup(ServedPlayer&) {}

void AddSocialHandlers(AccountServer& server) {
    server.On<GetInboxMessagesRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        response.messages = player.Inbox(request.inboxType);
    });
    server.On<UpdateInboxMessageStateRequest>([](ServedPlayer& player, const auto& request, auto&) {
        if (request.messageStateTransitionType == InboxMessageStateTransition::Delete)
            std::erase_if(player.Inbox(request.inboxType),
                          [&](const InboxMessage& message) { return message.id == request.messageId; });
    });
}
