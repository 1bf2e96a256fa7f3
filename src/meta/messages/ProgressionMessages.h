/*
 * Declares the requests that move a player's progress on: quests, periodic and rating rewards,
 * events, and the nodes of special shops. The reply form tells what can come of a request.
 * AccountResponse and RewardsResponse have no result code, ClaimResponse adds one with rewards on
 * success, and the updating and buying forms can also bring newer configuration. Where a request
 * has its own ResponseType, zero stands for success, and the forms rely on that.
 */
#pragma once

#include "config/ids/Ids.h"
#include "meta/Currency.h"
#include "meta/Message.h"
#include "meta/VipCurrencyResult.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/PlayerRecords.h"
#include "meta/messages/ResponseForms.h"
#include "meta/messages/Rewards.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

enum class VipShopNodeRewardType : std::uint8_t { Main, Alternative };

struct ClaimPeriodicRewardRequest : Request<ClaimPeriodicRewardRequest> {
    REFLECTED(ClaimPeriodicRewardRequest)

    enum class ResponseType : std::uint8_t { Success, NoReward };

    using Response = ClaimResponse<ResponseType>;
};

struct ClaimQuestRewardRequest : Request<ClaimQuestRewardRequest> {
    REFLECTED(ClaimQuestRewardRequest)

    enum class ResponseType : std::uint8_t { Success, QuestNotReady, PremiumRequired };

    // Says which quest is meant; the reward itself is not named, but comes back in the reply.
    std::uint16_t questId = 0;

    using Response = ClaimResponse<ResponseType>;
};

// Built on AdvertisementRequest, where the other requests here use Request. The reply is the bare
// account, so the new quest has to be looked up there.
struct ChangePeriodicQuestRequest : AdvertisementRequest<ChangePeriodicQuestRequest> {
    REFLECTED(ChangePeriodicQuestRequest)

    std::uint16_t questId = 0;

    using Response = AccountResponse;
};

struct UpdateQuestsRequest : Request<UpdateQuestsRequest> {
    // Has neither fields nor a result code: the answer is the account after the update.
    REFLECTED(UpdateQuestsRequest)

    using Response = AccountResponse;
};

struct ClaimDailyRewardRequest : Request<ClaimDailyRewardRequest> {
    REFLECTED(ClaimDailyRewardRequest)

    using Response = RewardsResponse;
};

struct BuyZombiePassRequest : Request<BuyZombiePassRequest> {
    REFLECTED(BuyZombiePassRequest)

    Currency priceType{};
    std::uint32_t price = 0;

    using Response = UpdatingResponse<>;
};

struct ClaimRatingRewardRequest : Request<ClaimRatingRewardRequest> {
    REFLECTED(ClaimRatingRewardRequest)

    enum class ResponseType : std::uint8_t { Success, NoReward };

    // Identifies the reward by its rating value, as it has no id.
    std::uint16_t rating = 0;

    using Response = ClaimResponse<ResponseType>;
};

struct ClaimEventCurrencyBonusRequest : Request<ClaimEventCurrencyBonusRequest> {
    REFLECTED(ClaimEventCurrencyBonusRequest)

    enum class ResponseType : std::uint8_t { Success, NoBonusAvailable };

    using Response = ClaimResponse<ResponseType>;
};

// Shaped like ClaimBonusRequest but a type of its own. The reply has no list of rewards, so what
// was gained shows in the account.
struct ClaimSalePassRequest : Request<ClaimSalePassRequest> {
    REFLECTED(ClaimSalePassRequest)

    Data::PPID productPlacementId;

    using Response = UpdatingResponse<>;
};

struct ClaimBonusRequest : Request<ClaimBonusRequest> {
    REFLECTED(ClaimBonusRequest)

    Data::PPID productPlacementId;

    using Response = UpdatingResponse<>;
};

struct ClaimFreeZombieAvatarRequest : Request<ClaimFreeZombieAvatarRequest> {
    REFLECTED(ClaimFreeZombieAvatarRequest)

    using Response = RewardsResponse;
};

// Uses a Response of its own because the shared claim form would list the account for failures as
// well.
struct ClaimGameplayEventRewardsRequest : Request<ClaimGameplayEventRewardsRequest> {
    REFLECTED(ClaimGameplayEventRewardsRequest)

    enum class ResponseType : std::uint8_t { Success, EventNotAvailable, RewardNotAvailable };

    Data::GameplayEventId gameplayEventId;
    GameplayEventType gameplayEventType{};
    // Has a meaning for DanceCombo and is left out for other event types. A new type with details
    // of its own needs a member and a condition in the table.
    std::uint8_t comboId = 0;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        AccountCopy account;
        std::vector<KitReward> rewards;
        std::string inboxMessageId;
    };
};

struct BuyVipTreeNodeRequest : Request<BuyVipTreeNodeRequest> {
    REFLECTED(BuyVipTreeNodeRequest)

    Data::VipShopId vipShopId;
    std::uint8_t nodeId = 0;
    std::uint32_t price = 0;
    // Chooses between the two rewards of one node.
    VipShopNodeRewardType rewardType{};

    using Response = BuyResponse<>;
};

struct ClaimSecretQuestRewardsRequest : Request<ClaimSecretQuestRewardsRequest> {
    REFLECTED(ClaimSecretQuestRewardsRequest)

    enum class ResponseType : std::uint8_t { Success, QuestNotReady, InvalidSecret };

    // The answer is part of the request, so a wrong one comes back as InvalidSecret, apart from a
    // quest that is not ready.
    std::string secret; // as the player typed it

    using Response = ClaimResponse<ResponseType>;
};

struct ClaimVipCurrencyRewardRequest : Request<ClaimVipCurrencyRewardRequest> {
    REFLECTED(ClaimVipCurrencyRewardRequest)

    using ResponseType = VipCurrencyResult;

    std::uint16_t rateValue = 0;

    using Response = BuyResponse<ResponseType>;
};

struct BuyRewardSquareNodeRequest : Request<BuyRewardSquareNodeRequest> {
    REFLECTED(BuyRewardSquareNodeRequest)

    std::uint16_t rewardSquareId = 0, nodeId = 0;
    // Chooses the node's other variant, as rewardType does in the VIP tree, but with a flag.
    bool isAlternative = false;
    Currency currency{};
    // Left out when currency is None.
    std::uint32_t price = 0;

    using Response = PaidBuyResponse;
};

} // namespace Meta
