/*
 * Registers the field lists of the inbox messages, with the conditions under which a field belongs
 * to the message. Conditions are evaluated on the object itself through self and read a field
 * listed before them, so keep result, inboxType and messageStateTransitionType ahead of what
 * depends on them. A field added to a struct in the header has to be listed here as well to be
 * part of its reflected form.
 */
#include "meta/messages/InboxMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// The two position strings go with Event and Gift inboxes only; for another inboxType both are
// left out, even if filled in.
REFLECT(GetInboxMessagesRequest, AbstractRequest, FIELD(inboxType),
        FIELD(lastMessageId, WHEN(self.inboxType == InboxType::Event || self.inboxType == InboxType::Gift)),
        FIELD(lastSortKey, WHEN(self.inboxType == InboxType::Event || self.inboxType == InboxType::Gift)))
REFLECT(GetInboxMessagesRequest::Response, AbstractResponse, FIELD(result),
        FIELD(messages, WHEN(self.result == ResponseType::Success)))
REFLECT(UpdateInboxMessageStateRequest, AbstractRequest, FIELD(inboxType), FIELD(messageId),
        FIELD(messageStateTransitionType))
REFLECT(UpdateInboxMessageStateRequest::Response, AbstractResponse, FIELD(result), FIELD(messageStateTransitionType),
        FIELD(rewards, WHEN(self.result == ResponseType::Success &&
                            self.messageStateTransitionType == InboxMessageStateTransition::ClaimReward)),
        FIELD(account, WHEN(self.result == ResponseType::Success &&
                            self.messageStateTransitionType == InboxMessageStateTransition::ClaimReward)))
REFLECT(UpdateInboxMessagesStateByTypeRequest, AbstractRequest, FIELD(inboxType), FIELD(messageStateTransitionType))
REFLECT(UpdateInboxMessagesStateByTypeRequest::Response, AbstractResponse, FIELD(result),
        FIELD(messageStateTransitionType), FIELD(messages, WHEN(self.result == ResponseType::Success)),
        FIELD(rewards, WHEN(self.result == ResponseType::Success &&
                            self.messageStateTransitionType == InboxMessageStateTransition::ClaimReward)),
        FIELD(account, WHEN(self.result == ResponseType::Success &&
                            self.messageStateTransitionType == InboxMessageStateTransition::ClaimReward)))
REFLECT(NewInboxMessageEvent, AbstractEvent, FIELD(messages))

} // namespace Meta
