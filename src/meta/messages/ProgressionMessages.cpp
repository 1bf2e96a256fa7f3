/*
 * Registers the field tables of the requests about quests, periodic rewards, events and special
 * shops. Several requests have no fields, since their type alone says what is wanted. The gameplay
 * event claim is the one with a reply table of its own; the others use shared forms.
 */
#include "meta/messages/ProgressionMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// In ClaimGameplayEventRewardsRequest::Response the account is listed on success alone, whereas
// ClaimResponse lists it for every result. Prices also differ: BuyZombiePassRequest and
// BuyVipTreeNodeRequest list price without a condition, but BuyRewardSquareNodeRequest drops it
// when currency is None.
REFLECT(ClaimPeriodicRewardRequest, AbstractRequest)
REFLECT(ClaimQuestRewardRequest, AbstractRequest, FIELD(questId))
REFLECT(ChangePeriodicQuestRequest, AbstractRequest, FIELD(questId))
REFLECT(UpdateQuestsRequest, AbstractRequest)
REFLECT(ClaimDailyRewardRequest, AbstractRequest)
REFLECT(BuyZombiePassRequest, AbstractRequest, FIELD(priceType), FIELD(price))
REFLECT(ClaimRatingRewardRequest, AbstractRequest, FIELD(rating))
REFLECT(ClaimEventCurrencyBonusRequest, AbstractRequest)
REFLECT(ClaimSalePassRequest, AbstractRequest, FIELD(productPlacementId))
REFLECT(ClaimBonusRequest, AbstractRequest, FIELD(productPlacementId))
REFLECT(ClaimFreeZombieAvatarRequest, AbstractRequest)
REFLECT(ClaimGameplayEventRewardsRequest, AbstractRequest, FIELD(gameplayEventId), FIELD(gameplayEventType),
        FIELD(comboId, WHEN(self.gameplayEventType == GameplayEventType::DanceCombo)))
REFLECT(ClaimGameplayEventRewardsRequest::Response, AbstractResponse, FIELD(result),
        FIELD(account, WHEN(self.result == ResponseType::Success)),
        FIELD(rewards, WHEN(self.result == ResponseType::Success)),
        FIELD(inboxMessageId, WHEN(self.result == ResponseType::Success)))
REFLECT(BuyVipTreeNodeRequest, AbstractRequest, FIELD(vipShopId), FIELD(nodeId), FIELD(price), FIELD(rewardType))
REFLECT(ClaimSecretQuestRewardsRequest, AbstractRequest, FIELD(secret))
REFLECT(ClaimVipCurrencyRewardRequest, AbstractRequest, FIELD(rateValue))
REFLECT(BuyRewardSquareNodeRequest, AbstractRequest, FIELD(rewardSquareId), FIELD(nodeId), FIELD(isAlternative),
        FIELD(currency), FIELD(price, WHEN(self.currency != Currency::None)))

} // namespace Meta
