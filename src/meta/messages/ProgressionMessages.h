#pragma once

#include "config/ids/Ids.h"
#include "meta/Currency.h"
#include "meta/Message.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/PlayerRecords.h"
#include "meta/messages/ResponseForms.h"
#include "meta/messages/Rewards.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

enum class VipShopNodeRewardType : std::uint8_t { Main, Alternative };

struct ClaimPeriodicRewardRequest : Request<ClaimPeriodicRewardRequest, RequestType::ClaimPeriodicReward> {
    REFLECTED(ClaimPeriodicRewardRequest)

    enum class ResponseType : std::uint8_t { Success, NoReward };

    using Response = ClaimResponse<ResponseType>;
};

struct ClaimQuestRewardRequest : Request<ClaimQuestRewardRequest, RequestType::ClaimQuestReward> {
    REFLECTED(ClaimQuestRewardRequest)

    enum class ResponseType : std::uint8_t { Success, QuestNotReady, PremiumRequired };

    std::uint16_t questId = 0;

    using Response = ClaimResponse<ResponseType>;
};

struct ChangePeriodicQuestRequest : AdvertisementRequest<ChangePeriodicQuestRequest, RequestType::ChangePeriodicQuest> {
    REFLECTED(ChangePeriodicQuestRequest)

    std::uint16_t questId = 0;

    using Response = AccountResponse;
};

struct UpdateQuestsRequest : Request<UpdateQuestsRequest, RequestType::UpdateQuests> {
    REFLECTED(UpdateQuestsRequest)

    using Response = AccountResponse;
};

struct ClaimDailyRewardRequest : Request<ClaimDailyRewardRequest, RequestType::ClaimDailyReward> {
    REFLECTED(ClaimDailyRewardRequest)

    using Response = RewardsResponse;
};

struct BuyZombiePassRequest : Request<BuyZombiePassRequest, RequestType::BuyZombiePass> {
    REFLECTED(BuyZombiePassRequest)

    Currency priceType{};
    std::uint32_t price = 0;

    using Response = UpdatingResponse<>;
};

struct ClaimRatingRewardRequest : Request<ClaimRatingRewardRequest, RequestType::ClaimRatingReward> {
    REFLECTED(ClaimRatingRewardRequest)

    enum class ResponseType : std::uint8_t { Success, NoReward };

    std::uint16_t rating = 0;

    using Response = ClaimResponse<ResponseType>;
};

struct ClaimEventCurrencyBonusRequest : Request<ClaimEventCurrencyBonusRequest, RequestType::ClaimEventCurrencyBonus> {
    REFLECTED(ClaimEventCurrencyBonusRequest)

    enum class ResponseType : std::uint8_t { Success, NoBonusAvailable };

    using Response = ClaimResponse<ResponseType>;
};

struct ClaimSalePassRequest : Request<ClaimSalePassRequest, RequestType::ClaimSalePass> {
    REFLECTED(ClaimSalePassRequest)

    Data::PPID productPlacementId;

    using Response = UpdatingResponse<>;
};

struct ClaimBonusRequest : Request<ClaimBonusRequest, RequestType::ClaimBonus> {
    REFLECTED(ClaimBonusRequest)

    std::uint16_t productPlacementId = 0;

    using Response = UpdatingResponse<>;
};

struct ClaimBattlePassRewardRequest : Request<ClaimBattlePassRewardRequest, RequestType::ClaimBattlePassReward> {
    REFLECTED(ClaimBattlePassRewardRequest)

    enum class RewardType : std::uint8_t { Default, Premium };
    enum class ResponseType : std::uint8_t { Success, AlreadyClaimed, RewardNotAvailable };

    Data::BattlePassId battlePassId;
    RewardType rewardType{};
    std::uint8_t levelId = 0;

    using Response = ClaimResponse<ResponseType>;
};

struct BuyPremiumBattlePassRequest : Request<BuyPremiumBattlePassRequest, RequestType::BuyPremiumBattlePass> {
    REFLECTED(BuyPremiumBattlePassRequest)

    Data::BattlePassId battlePassId;
    bool upgraded = false;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = PaymentResponse;
};

struct ClaimFreeZombieAvatarRequest : Request<ClaimFreeZombieAvatarRequest, RequestType::ClaimFreeZombieAvatar> {
    REFLECTED(ClaimFreeZombieAvatarRequest)

    using Response = RewardsResponse;
};

struct ClaimGameplayEventRewardsRequest
    : Request<ClaimGameplayEventRewardsRequest, RequestType::ClaimGameplayEventRewards> {
    REFLECTED(ClaimGameplayEventRewardsRequest)

    enum class ResponseType : std::uint8_t { Success, EventNotAvailable, RewardNotAvailable };

    Data::GameplayEventId gameplayEventId;
    GameplayEventType gameplayEventType{};
    std::uint8_t comboId = 0;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        Account account;
        std::vector<KitReward> rewards;
        std::string inboxMessageId;
    };
};

struct ClaimMarathonRewardsRequest : Request<ClaimMarathonRewardsRequest, RequestType::ClaimMarathonRewards> {
    REFLECTED(ClaimMarathonRewardsRequest)

    enum class ResponseType : std::uint8_t { Success, MarathonNotAvailable, RewardNotAvailable };

    Data::MarathonId marathonId;

    using Response = ClaimResponse<ResponseType>;
};

struct BuyVipTreeNodeRequest : Request<BuyVipTreeNodeRequest, RequestType::BuyVipTreeNode> {
    REFLECTED(BuyVipTreeNodeRequest)

    Data::VipShopId vipShopId;
    std::uint8_t nodeId = 0;
    std::uint32_t price = 0;
    VipShopNodeRewardType rewardType{};

    using Response = BuyResponse<>;
};

struct ClaimSecretQuestRewardsRequest : Request<ClaimSecretQuestRewardsRequest, RequestType::ClaimSecretQuestRewards> {
    REFLECTED(ClaimSecretQuestRewardsRequest)

    enum class ResponseType : std::uint8_t { Success, QuestNotReady, InvalidSecret };

    std::string secret; // as the player typed it

    using Response = ClaimResponse<ResponseType>;
};

struct ClaimVipCurrencyRewardRequest : Request<ClaimVipCurrencyRewardRequest, RequestType::ClaimVipCurrencyReward> {
    REFLECTED(ClaimVipCurrencyRewardRequest)

    enum class ResponseType : std::uint8_t {
        Success,
        PossibleDataMismatch,
        NotEnoughCurrency,
        RewardClaimed,
        VipShopIsNotActive
    };

    std::uint16_t rateValue = 0;

    using Response = BuyResponse<ResponseType>;
};

struct BuyBattlePassPointsRequest : Request<BuyBattlePassPointsRequest, RequestType::BuyBattlePassPoints> {
    REFLECTED(BuyBattlePassPointsRequest)

    Data::BattlePassId battlePassId;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = PaymentResponse;
};

struct ClaimRewardPassRewardRequest : Request<ClaimRewardPassRewardRequest, RequestType::ClaimRewardPassReward> {
    REFLECTED(ClaimRewardPassRewardRequest)

    enum class ResponseType : std::uint8_t { Success, AlreadyClaimed, RewardNotAvailable };

    Data::RewardPassDataId rewardPassId;
    std::uint8_t rowId = 0;
    std::uint16_t levelId = 0;

    using Response = ClaimResponse<ResponseType>;
};

struct BuyRewardPassKitRequest : Request<BuyRewardPassKitRequest, RequestType::BuyRewardPassKit> {
    REFLECTED(BuyRewardPassKitRequest)

    Data::PPID productPlacementId;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = PaidBuyResponse;
};

struct BuyRewardSquareNodeRequest : Request<BuyRewardSquareNodeRequest, RequestType::BuyRewardSquareNode> {
    REFLECTED(BuyRewardSquareNodeRequest)

    std::uint16_t rewardSquareId = 0, nodeId = 0;
    bool isAlternative = false;
    Currency currency{};
    std::uint32_t price = 0;

    using Response = PaidBuyResponse;
};

} // namespace Meta
