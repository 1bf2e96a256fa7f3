/*
 * Messages by which a player spends currency, opens kits, redeems promo codes and collects rewards
 * for watching advertisements. A purchase names the product, the currency and the price, and picks
 * one of several common answer forms. Advertisement claims mostly carry little or nothing. Answers
 * with a shape of their own are structs nested in the request, whose conditions sit in the REFLECT
 * entries.
 */
#pragma once

#include "config/ids/Ids.h"
#include "meta/Currency.h"
#include "meta/Message.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/ResponseForms.h"
#include "meta/messages/Rewards.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

// Starts at 1 and Both equals First and Second combined, 1 | 2 = 3, so the values must not be
// renumbered.
enum class ComboCurrencyVariant : std::uint8_t { First = 1, Second = 2, Both = 3 };

// Sets the pattern for the purchases below: product, currency, then a price that counts only when
// the currency is not None.
struct BuyKitRequest : Request<BuyKitRequest> {
    REFLECTED(BuyKitRequest)

    Data::PPID kitId;
    std::uint16_t modifierId = 0; // of the placement; 0 when none is active
    Currency currency{};
    std::uint32_t price = 0; // what the player expects to pay

    using Response = PaidBuyResponse;
};

// Opens a kit without currency or price; NoAvailableKits is the refusal when there is none to
// open.
struct OpenKitRequest : Request<OpenKitRequest> {
    REFLECTED(OpenKitRequest)

    enum class ResponseType : std::uint8_t { Success, NoAvailableKits };

    Data::PPID kitId;

    using Response = ClaimResponse<ResponseType>;
};

struct ActivatePromocodeRequest : Request<ActivatePromocodeRequest> {
    REFLECTED(ActivatePromocodeRequest)

    enum class ResponseType : std::uint8_t { Success, InvalidPromocode, PromocodeAlreadyActivated, PromocodeIsExpired };

    std::string promoCode;

    // On any refusal only the result is reflected. The account is then a default one, so check for
    // Success before applying it.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        AccountCopy account;
        std::vector<KitReward> rewards;
        std::string inboxMessageId;
    };
};

struct BuyComboCurrencyPackRequest : Request<BuyComboCurrencyPackRequest> {
    REFLECTED(BuyComboCurrencyPackRequest)

    Data::PPID packId;
    // Value initialization gives 0, which is none of the named variants, so a choice has to be set
    // before sending.
    ComboCurrencyVariant choice{};
    Currency currency{};
    std::uint32_t price = 0;

    using Response = BuyResponse<>;
};

// Rating is the zero value, so a request left unset asks for the rating roulette.
struct ClaimVideoAdsRewardRequest : AdvertisementRequest<ClaimVideoAdsRewardRequest> {
    REFLECTED(ClaimVideoAdsRewardRequest)

    enum class RouletteType : std::uint8_t { Rating, BattleRoyale };

    RouletteType rouletteType{};

    // Has no result: account, roulette and results are reflected without conditions.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        AccountCopy account;
        std::uint16_t rouletteId = 0;
        // A list, so one claim can bring several results of the one roulette named by rouletteId.
        std::vector<RouletteResult> rouletteResults;
        std::string inboxMessageId;
    };
};

struct ClaimInstantAdsRewardRequest : AdvertisementRequest<ClaimInstantAdsRewardRequest> {
    REFLECTED(ClaimInstantAdsRewardRequest)

    enum class ResponseType : std::uint8_t { Success, NoReward };

    using Response = ClaimResponse<ResponseType>;
};

// Takes a kit id and gets back rewards alone, with no account to apply.
struct TestKitRequest : Request<TestKitRequest> {
    REFLECTED(TestKitRequest)

    Data::PPID kitId;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::vector<KitReward> rewards;
    };
};

// Names the level the reward is for, where the instant claim above needs no parameter.
struct ClaimLevelupAdsRewardRequest : AdvertisementRequest<ClaimLevelupAdsRewardRequest> {
    REFLECTED(ClaimLevelupAdsRewardRequest)

    enum class ResponseType : std::uint8_t { Success, NoReward };

    std::uint16_t level = 0;

    using Response = ClaimResponse<ResponseType>;
};

// Reports a view and is separate from ClaimRandomAdsKitRewardRequest, which collects the reward:
// its answer has an account but no rewards.
struct RegisterRandomAdsKitViewRequest : AdvertisementRequest<RegisterRandomAdsKitViewRequest> {
    REFLECTED(RegisterRandomAdsKitViewRequest)

    enum class ResponseType : std::uint8_t { Success, NoReward };

    // The account comes only with Success; with NoReward keep the one already held.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        AccountCopy account;
    };
};

struct ClaimRandomAdsKitRewardRequest : AdvertisementRequest<ClaimRandomAdsKitRewardRequest> {
    REFLECTED(ClaimRandomAdsKitRewardRequest)

    enum class ResponseType : std::uint8_t { Success, NoReward };

    using Response = ClaimResponse<ResponseType>;
};

// A purchase whose contents the player picks. The four ids may be none, so a kit can be bought
// with, say, a hero and no weapon skin.
struct BuyCustomKitRequest : Request<BuyCustomKitRequest> {
    REFLECTED(BuyCustomKitRequest)

    Data::PPID productPlacementId;
    std::uint16_t modifierId = 0;
    Data::HeroId heroId;
    Data::WeaponId weaponId;
    Data::WeaponSkinId weaponSkinId;
    Data::AvatarId avatarId;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = PaidBuyResponse;
};

// Answers with a result and the account but no reward list, unlike the claims around it.
struct ViewZombieAdRequest : AdvertisementRequest<ViewZombieAdRequest> {
    REFLECTED(ViewZombieAdRequest)

    enum class ResponseType : std::uint8_t { Success, NoReward };

    using Response = ResultAccountResponse<ResponseType>;
};

struct ClaimHeroShardsAdsRewardRequest : AdvertisementRequest<ClaimHeroShardsAdsRewardRequest> {
    REFLECTED(ClaimHeroShardsAdsRewardRequest)

    enum class ResponseType : std::uint8_t { Success, NoReward };

    Data::HeroId heroId;

    using Response = ClaimResponse<ResponseType>;
};

// Buys several of one product in a single request.
struct BuyKitSetRequest : Request<BuyKitSetRequest> {
    REFLECTED(BuyKitSetRequest)

    Data::PPID productPlacementId;
    // Starts at 0, so it has to be set by the caller.
    std::uint16_t amount = 0;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = BuyResponse<>;
};

// Derives from the plain Request and not from AdvertisementRequest, although its reward has to do
// with an advertisement.
struct ClaimAdDoubledRewardRequest : Request<ClaimAdDoubledRewardRequest> {
    REFLECTED(ClaimAdDoubledRewardRequest)

    enum class ResponseType : std::uint8_t { Success, RewardNotAvailable };

    // The result is called responseType here, and the conditions in the REFLECT entry use that
    // name. The account comes with either result, rewards and inboxMessageId only with Success.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType responseType{};
        AccountCopy account;
        std::vector<KitReward> rewards;
        std::string inboxMessageId;
    };
};

// Follows the purchase pattern but answers with PaymentResponse, not the form the kits use.
struct BuyPiggyBankRequest : Request<BuyPiggyBankRequest> {
    REFLECTED(BuyPiggyBankRequest)

    Data::PPID piggyBankId;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = PaymentResponse;
};

// Has Success as its only result, so the answer confirms receipt and can report no refusal of its
// own.
struct StartWatchingAdRequest : Request<StartWatchingAdRequest> {
    REFLECTED(StartWatchingAdRequest)

    enum class ResponseType : std::uint8_t { Success };

    using Response = ResultResponse<ResponseType>;
};

// Uses GachaKitId and not the PPID of the other purchases, so the two kinds of id cannot be mixed
// up.
struct BuyGachaKitRequest : Request<BuyGachaKitRequest> {
    REFLECTED(BuyGachaKitRequest)

    Data::GachaKitId gachaKitId;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = PaidBuyResponse;
};

// Goods are named in two steps: the set, then a small number that has meaning only within that
// set.
struct BuyGoodsRequest : Request<BuyGoodsRequest> {
    REFLECTED(BuyGoodsRequest)

    Data::PPID goodsSetId;
    std::uint8_t goodsId = 0;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = BuyResponse<>;
};

// Buys the same way as BuyGoodsRequest but for other players, so the two should keep their shared
// fields alike.
struct GiftGoodsRequest : Request<GiftGoodsRequest> {
    REFLECTED(GiftGoodsRequest)

    Data::PPID goodsSetId;
    std::uint8_t goodsId = 0;
    Currency currency{};
    std::uint32_t price = 0;
    // Can name several players for one gift request. The type allows an empty list and repeated
    // ids, so the caller has to fill it with care.
    std::vector<std::string> recipientPlayerIds;

    using Response = UpdatingResponse<>;
};

} // namespace Meta
