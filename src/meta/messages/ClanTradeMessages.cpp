/*
 * Lists the reflected fields of the requests, answers and events for clan missions, the clan shop
 * and clan sales. Messages name a reflected base, while the small record nested in one of them has
 * none. A request whose Response is an alias for a common form has no Response entry here. Many
 * answers depend on their result, so a reader must look at the result before touching the rest.
 */
#include "meta/messages/ClanTradeMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// Conditions test a field listed earlier in the same entry. For CreateClanSaleRequest, Success
// brings clanSaleState, membershipVersion and clan; PurchaseRejected and SaleCountExhausted bring
// only membershipVersion and clan; PossibleDataMismatch brings only the patch. The header must
// keep a member for every case, but those outside the current case hold just their initial values.
// A sale kit's price is likewise left out when its currency is None, while account and
// clanSaleState in its answer come with every result.
REFLECT(SendHeroesToClanMissionRequest, AbstractRequest, FIELD(heroIds), FIELD(missionId))
REFLECT(TakeHeroesFromClanMissionsRequest::HeroesOnMission, Engine::NoBase, FIELD(missionId), FIELD(heroIds))
REFLECT(TakeHeroesFromClanMissionsRequest, AbstractRequest, FIELD(heroesFromClanMissions))
REFLECT(TakeHeroesFromClanMissionsRequest::Response, AbstractResponse, FIELD(membershipVersion), FIELD(clan),
        FIELD(account))
REFLECT(ClaimClanMissionRewardRequest, AbstractRequest, FIELD(missionId))
REFLECT(WakeUpHeroRequest, AbstractRequest, FIELD(heroId))
REFLECT(GetMyClanMissionsRequest, AbstractRequest)
REFLECT(BuyClanCapacityIncreaseRequest, AbstractRequest, FIELD(shopCapacityLevel))
REFLECT(BuyClanMissionSlotRequest, AbstractRequest, FIELD(slot))
REFLECT(BuyClanTagColorRequest, AbstractRequest, FIELD(color))
REFLECT(BuyClanShopItemRequest, AbstractRequest, FIELD(itemId))
REFLECT(BuyEliteClanShopItemRequest, AbstractRequest, FIELD(itemId))
REFLECT(CreateClanSaleRequest, AbstractRequest, FIELD(clanSaleId))
REFLECT(CreateClanSaleRequest::Response, AbstractResponse, FIELD(result),
        FIELD(patch, WHEN(self.result == ResultType::PossibleDataMismatch)),
        FIELD(clanSaleState, WHEN(self.result == ResultType::Success)),
        FIELD(membershipVersion,
              WHEN(self.result == ResultType::Success || self.result == ResultType::PurchaseRejected ||
                   self.result == ResultType::SaleCountExhausted)),
        FIELD(clan, WHEN(self.result == ResultType::Success || self.result == ResultType::PurchaseRejected ||
                         self.result == ResultType::SaleCountExhausted)))
REFLECT(GetClanSaleStateRequest, AbstractRequest)
REFLECT(GetClanSaleStateRequest::Response, AbstractResponse, FIELD(result),
        FIELD(clanSaleState, WHEN(self.result == ResultType::Success)))
REFLECT(BuyClanSaleKitRequest, AbstractRequest, FIELD(productPlacementId), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(BuyClanSaleKitRequest::Response, AbstractResponse, FIELD(result), FIELD(account), FIELD(clanSaleState),
        FIELD(patch, WHEN(self.result == BuyResult::PossibleDataMismatch)),
        FIELD(rewards, WHEN(self.result == BuyResult::Success)),
        FIELD(inboxMessageId, WHEN(self.result == BuyResult::Success)),
        FIELD(paymentInfo, WHEN(self.result == BuyResult::Success)))
REFLECT(GetClanSaleParticipantsRequest, AbstractRequest)
REFLECT(GetClanSaleParticipantsRequest::Response, AbstractResponse, FIELD(result),
        FIELD(activeParticipants, WHEN(self.result == ResultType::Success)),
        FIELD(inactiveParticipants, WHEN(self.result == ResultType::Success)),
        FIELD(requesters, WHEN(self.result == ResultType::Success)))
REFLECT(ClaimClanSaleGiftRequest, AbstractRequest)
REFLECT(ClaimClanSaleGiftRequest::Response, AbstractResponse, FIELD(result), FIELD(state),
        FIELD(account, WHEN(self.result == ResponseType::Success)),
        FIELD(rewards, WHEN(self.result == ResponseType::Success)))
REFLECT(RequestClanSaleRequest, AbstractRequest)
REFLECT(RequestClanSaleRequest::Response, AbstractResponse, FIELD(state))
REFLECT(ClanMissionsChangedEvent, AbstractEvent, FIELD(membershipVersion), FIELD(clanVersion), FIELD(missionsTimeout),
        FIELD(missions), FIELD(account))
REFLECT(ClanSaleStateChangedEvent, AbstractEvent, FIELD(clanSaleState))

} // namespace Meta
