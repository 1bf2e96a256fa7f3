/*
 * Declares the requests by which a player claims rewards from passes and buys passes, points or
 * kits. Each request names its reply type as Response, which ties the two together at compile
 * time. Claims answer with a ClaimResponse over their own result enumeration, while purchases
 * answer with a form that carries payment information.
 */
#pragma once

#include "config/ids/Ids.h"
#include "meta/Currency.h"
#include "meta/Message.h"
#include "meta/messages/ResponseForms.h"

#include <cstdint>

namespace Meta {

struct ClaimBattlePassRewardRequest : Request<ClaimBattlePassRewardRequest> {
    REFLECTED(ClaimBattlePassRewardRequest)

    enum class RewardType : std::uint8_t { Default, Premium };
    // Success has to stay first. ClaimResponse compares the result with ResponseType{}, which is
    // zero, to decide whether rewards are present.
    enum class ResponseType : std::uint8_t { Success, AlreadyClaimed, RewardNotAvailable };

    Data::BattlePassId battlePassId;
    RewardType rewardType{};
    // Together with battlePassId and rewardType this singles out one reward, as a level can have
    // one of each type.
    std::uint8_t levelId = 0;

    using Response = ClaimResponse<ResponseType>;
};

struct BuyPremiumBattlePassRequest : Request<BuyPremiumBattlePassRequest> {
    REFLECTED(BuyPremiumBattlePassRequest)

    Data::BattlePassId battlePassId;
    bool upgraded = false;
    Currency currency{};
    // Part of the message when currency is other than None.
    std::uint32_t price = 0;

    using Response = PaymentResponse;
};

struct ClaimMarathonRewardsRequest : Request<ClaimMarathonRewardsRequest> {
    // Has no level or row, so the claim is for the marathon as a whole.
    REFLECTED(ClaimMarathonRewardsRequest)

    enum class ResponseType : std::uint8_t { Success, MarathonNotAvailable, RewardNotAvailable };

    Data::MarathonId marathonId;

    using Response = ClaimResponse<ResponseType>;
};

struct BuyBattlePassPointsRequest : Request<BuyBattlePassPointsRequest> {
    REFLECTED(BuyBattlePassPointsRequest)

    Data::BattlePassId battlePassId;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = PaymentResponse;
};

struct ClaimRewardPassRewardRequest : Request<ClaimRewardPassRewardRequest> {
    REFLECTED(ClaimRewardPassRewardRequest)

    enum class ResponseType : std::uint8_t { Success, AlreadyClaimed, RewardNotAvailable };

    Data::RewardPassDataId rewardPassId;
    // A reward is addressed by row and level here, where the battle pass uses a reward type and a
    // level.
    std::uint8_t rowId = 0;
    std::uint16_t levelId = 0;

    using Response = ClaimResponse<ResponseType>;
};

// Answers with PaidBuyResponse, which lists rewards besides the payment information; the pass and
// point purchases use PaymentResponse, which has no such list.
struct BuyRewardPassKitRequest : Request<BuyRewardPassKitRequest> {
    REFLECTED(BuyRewardPassKitRequest)

    Data::PPID productPlacementId;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = PaidBuyResponse;
};

struct ClaimClanPassRewardRequest : Request<ClaimClanPassRewardRequest> {
    REFLECTED(ClaimClanPassRewardRequest)

    enum class RewardType : std::uint8_t { Default, Elite };
    // A second axis beside RewardType: the same levelId can mean a default or an extra level, so
    // both types are needed to find the reward.
    enum class LevelType : std::uint8_t { Default, Extra };
    // Adds a result for a player outside a clan, since this pass depends on membership.
    enum class ResponseType : std::uint8_t { Success, AlreadyClaimed, RewardNotAvailable, NotAClanMember };

    Data::ClanPassId clanPassId;
    RewardType rewardType{};
    LevelType levelType{};
    std::uint8_t levelId = 0;

    using Response = ClaimResponse<ResponseType>;
};

struct BuyPremiumClanPassRequest : Request<BuyPremiumClanPassRequest> {
    REFLECTED(BuyPremiumClanPassRequest)

    enum class PremiumType : std::uint8_t { Default, Extra };

    Data::ClanPassId clanPassId;
    // Takes the place of the upgraded flag in the battle pass purchase.
    PremiumType premiumType{};
    Currency currency{};
    std::uint32_t price = 0;

    using Response = PaymentResponse;
};

} // namespace Meta
