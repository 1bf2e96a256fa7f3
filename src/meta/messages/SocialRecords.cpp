/*
 * Lists the reflected members of the records shared by the social messages, without a base type.
 */
#include "meta/messages/SocialRecords.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// In InboxMessage, type stands before sortKey because it decides whether sortKey takes part: a
// Note has none, while a Gift or a Refund does.
REFLECT(ListFriendsInfo, Engine::NoBase, FIELD(friends), FIELD(inviters))
REFLECT(GroupMember, Engine::NoBase, FIELD(isReady), FIELD(accountInfo))
REFLECT(GroupInfo, Engine::NoBase, FIELD(groupId), FIELD(groupType), FIELD(version), FIELD(leader), FIELD(members),
        FIELD(invitees))
REFLECT(InboxMessage, Engine::NoBase, FIELD(id), FIELD(type), FIELD(state),
        FIELD(sortKey, WHEN(self.type != Type::Note)), FIELD(rewards), FIELD(bindings))
REFLECT(MismatchedAccount, Engine::NoBase, FIELD(tag), FIELD(tagColor), FIELD(name), FIELD(experience), FIELD(rating),
        FIELD(countryCode), FIELD(avatarId), FIELD(avatarFrameLevel), FIELD(avatarFrameGrade), FIELD(softCurrency),
        FIELD(hardCurrency), FIELD(hasPremium))

} // namespace Meta
