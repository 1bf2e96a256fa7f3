/*
 * Defines the messages that fetch inbox messages, change the state of one message or of a whole
 * inbox type, and announce new ones. A request carries its own ResponseType enum and nested
 * Response, and the event carries the same InboxMessage records that a fetch returns. Lists,
 * rewards and account in the responses are conditional, so test result, and for claims the
 * transition type too, before using them.
 */
#pragma once

#include "meta/Message.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/Rewards.h"
#include "meta/messages/SocialRecords.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

struct GetInboxMessagesRequest : Request<GetInboxMessagesRequest> {
    REFLECTED(GetInboxMessagesRequest)

    enum class ResponseType : std::uint8_t { Success, InvalidRequestParams };

    InboxType inboxType{};
    std::string lastMessageId; // of the last one already held
    std::string lastSortKey;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        // Comes with Success only; an empty list next to InvalidRequestParams does not mean an
        // empty inbox.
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
        // Repeated in the response because the conditions on rewards and account read it there: a
        // Success that is not a ClaimReward brings neither.
        InboxMessageStateTransition messageStateTransitionType{};
        std::vector<KitReward> rewards;
        AccountCopy account;
    };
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
        // Comes with Success for whichever transition, unlike rewards and account, which also need
        // ClaimReward.
        std::vector<InboxMessage> messages;
        std::vector<KitReward> rewards;
        AccountCopy account;
    };
};

struct NewInboxMessageEvent : PushedEvent<NewInboxMessageEvent> {
    REFLECTED(NewInboxMessageEvent)

    std::vector<InboxMessage> messages;
};

} // namespace Meta
