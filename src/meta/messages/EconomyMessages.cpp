/*
 * Lists the reflected fields of the purchase, promo code and advertisement messages. Purchases
 * follow one pattern, in which the currency comes first and decides whether a price goes along.
 * Advertisement requests use AbstractRequest as their reflected base just as the others do, even
 * though their structs derive from another template. Answers given as aliases have no entry here.
 */
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// The price condition repeats in each purchase: with Currency::None the price is left out, even if
// the struct holds 500, and with another currency it is included, even at 0. In
// BuyCustomKitRequest the hero, weapon, skin and avatar ids are marked MayBeNone, since a kit need
// not set them all; other ids carry no such mark. A promo code answer has its account only on
// Success, while the answer for a doubled reward has it with every result.
REFLECT(BuyKitRequest, AbstractRequest, FIELD(kitId), FIELD(modifierId), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(OpenKitRequest, AbstractRequest, FIELD(kitId))
REFLECT(ActivatePromocodeRequest, AbstractRequest, FIELD(promoCode))
REFLECT(ActivatePromocodeRequest::Response, AbstractResponse, FIELD(result),
        FIELD(account, WHEN(self.result == ResponseType::Success)),
        FIELD(rewards, WHEN(self.result == ResponseType::Success)),
        FIELD(inboxMessageId, WHEN(self.result == ResponseType::Success)))
REFLECT(BuyComboCurrencyPackRequest, AbstractRequest, FIELD(packId), FIELD(choice), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(ClaimVideoAdsRewardRequest, AbstractRequest, FIELD(rouletteType))
REFLECT(ClaimVideoAdsRewardRequest::Response, AbstractResponse, FIELD(account), FIELD(rouletteId),
        FIELD(rouletteResults), FIELD(inboxMessageId))
REFLECT(ClaimInstantAdsRewardRequest, AbstractRequest)
REFLECT(TestKitRequest, AbstractRequest, FIELD(kitId))
REFLECT(TestKitRequest::Response, AbstractResponse, FIELD(rewards))
REFLECT(ClaimLevelupAdsRewardRequest, AbstractRequest, FIELD(level))
REFLECT(RegisterRandomAdsKitViewRequest, AbstractRequest)
REFLECT(RegisterRandomAdsKitViewRequest::Response, AbstractResponse, FIELD(result),
        FIELD(account, WHEN(self.result == ResponseType::Success)))
REFLECT(ClaimRandomAdsKitRewardRequest, AbstractRequest)
REFLECT(BuyCustomKitRequest, AbstractRequest, FIELD(productPlacementId), FIELD(modifierId), FIELD(heroId, MayBeNone),
        FIELD(weaponId, MayBeNone), FIELD(weaponSkinId, MayBeNone), FIELD(avatarId, MayBeNone), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(ViewZombieAdRequest, AbstractRequest)
REFLECT(ClaimHeroShardsAdsRewardRequest, AbstractRequest, FIELD(heroId))
REFLECT(BuyKitSetRequest, AbstractRequest, FIELD(productPlacementId), FIELD(amount), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(ClaimAdDoubledRewardRequest, AbstractRequest)
REFLECT(ClaimAdDoubledRewardRequest::Response, AbstractResponse, FIELD(responseType), FIELD(account),
        FIELD(rewards, WHEN(self.responseType == ResponseType::Success)),
        FIELD(inboxMessageId, WHEN(self.responseType == ResponseType::Success)))
REFLECT(BuyPiggyBankRequest, AbstractRequest, FIELD(piggyBankId), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(StartWatchingAdRequest, AbstractRequest)
REFLECT(BuyGachaKitRequest, AbstractRequest, FIELD(gachaKitId), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(BuyGoodsRequest, AbstractRequest, FIELD(goodsSetId), FIELD(goodsId), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)))
REFLECT(GiftGoodsRequest, AbstractRequest, FIELD(goodsSetId), FIELD(goodsId), FIELD(currency),
        FIELD(price, WHEN(self.currency != Currency::None)), FIELD(recipientPlayerIds))

} // namespace Meta
