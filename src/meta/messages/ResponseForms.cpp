/*
 * Registers the replies that are not templates; the template forms get their tables in
 * ResponseFormFields.h.
 */
#include "meta/messages/ResponseForms.h"
#include "meta/messages/ResponseFormFields.h"

namespace Meta {

// Both payment replies list paymentInfo for BuyResult::Success alone.
REFLECT(EmptyResponse, AbstractResponse)
REFLECT(AccountResponse, AbstractResponse, FIELD(account))
REFLECT(RewardsResponse, AccountResponse, FIELD(rewards), FIELD(inboxMessageId))
REFLECT(PaidBuyResponse, BuyResponse<>, FIELD(paymentInfo, WHEN(self.result == BuyResult::Success)))
REFLECT(PaymentResponse, UpdatingResponse<>, FIELD(paymentInfo, WHEN(self.result == BuyResult::Success)))

} // namespace Meta
