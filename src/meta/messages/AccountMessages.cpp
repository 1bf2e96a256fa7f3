/*
 * Gives the account messages their field lists, in the order in which the header declares the
 * members. A response declared as a struct of its own has a list here, while one that is an alias
 * of a shared form has none. Success is what lets the payload of such a reply through.
 */
#include "meta/messages/AccountMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// In a reply, result stands before the fields whose WHEN reads it. With InvalidEmailKey, account,
// rewards and inboxMessageId are not carried and keep their defaults.
REFLECT(AccountChangedEvent, AbstractEvent, FIELD(account))
REFLECT(ChangeNameRequest, AbstractRequest, FIELD(newName))
REFLECT(UpdateCountryCodeRequest, AbstractRequest, FIELD(countryCode))
REFLECT(StartEmailRegistrationRequest, AbstractRequest, FIELD(email), FIELD(language))
REFLECT(CompleteEmailRegistrationRequest, AbstractRequest, FIELD(email), FIELD(emailKey), FIELD(newsPermission),
        FIELD(language))
REFLECT(CompleteEmailRegistrationRequest::Response, AbstractResponse, FIELD(result),
        FIELD(account, WHEN(self.result == ResponseType::Success)),
        FIELD(rewards, WHEN(self.result == ResponseType::Success)),
        FIELD(inboxMessageId, WHEN(self.result == ResponseType::Success)))
REFLECT(StartEmailAuthRequest, AbstractRequest, FIELD(email), FIELD(language))
REFLECT(CompleteEmailAuthRequest, AbstractRequest, FIELD(email), FIELD(emailKey), FIELD(language))
REFLECT(CompleteEmailAuthRequest::Response, AbstractResponse, FIELD(result),
        FIELD(mismatchedAccount, WHEN(self.result == ResponseType::Success)))
REFLECT(ConfirmEmailAuthRequest, AbstractRequest, FIELD(email), FIELD(emailKey), FIELD(deviceId))
REFLECT(ManageAccountRemovalRequest, AbstractRequest, FIELD(remove))

} // namespace Meta
