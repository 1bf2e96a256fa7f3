/*
 * Lists the reflected fields of the clan sale state and its two nested parts, without conditions:
 * a missing sale is expressed by an empty optional.
 */
#include "meta/messages/ClanSaleRecords.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

REFLECT(ClanSaleState::ClanStatus, Engine::NoBase, FIELD(clanId), FIELD(finishedSalesCount), FIELD(requestersCount),
        FIELD(hasRequested))
REFLECT(ClanSaleState::ClanSale, Engine::NoBase, FIELD(clanSaleId), FIELD(kitId), FIELD(endTime),
        FIELD(participantCount), FIELD(isGiftClaimed))
REFLECT(ClanSaleState, Engine::NoBase, FIELD(activeClanStatus), FIELD(activeClanSale), FIELD(participationCount))

} // namespace Meta
