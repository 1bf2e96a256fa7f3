/*
 * Registers the field tables of the requests about battle, reward, clan and marathon passes. The
 * purchases list price under the condition that currency is not None, so currency has to stand
 * ahead of it. The replies have no table here: they are shared forms, whose templates get their
 * definitions from ResponseFormFields.h.
 */
#include "meta/messages/PassMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// A purchase with Currency::None leaves its price out altogether, whatever value the member holds.
REFLECT(ClaimBattlePassRewardRequest, AbstractRequest, FIELD(battlePassId), FIELD(rewardType), FIELD(levelId))
REFLECT(BuyPremiumBattlePassRequest, AbstractRequest, FIELD(battlePassId), FIELD(upgraded), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(ClaimMarathonRewardsRequest, AbstractRequest, FIELD(marathonId))
REFLECT(BuyBattlePassPointsRequest, AbstractRequest, FIELD(battlePassId), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(ClaimRewardPassRewardRequest, AbstractRequest, FIELD(rewardPassId), FIELD(rowId), FIELD(levelId))
REFLECT(BuyRewardPassKitRequest, AbstractRequest, FIELD(productPlacementId), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(ClaimClanPassRewardRequest, AbstractRequest, FIELD(clanPassId), FIELD(rewardType), FIELD(levelType),
        FIELD(levelId))
REFLECT(BuyPremiumClanPassRequest, AbstractRequest, FIELD(clanPassId), FIELD(premiumType), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))

} // namespace Meta
