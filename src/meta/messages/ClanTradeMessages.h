/*
 * Messages by which a player works with clan missions, the clan shop and clan sales. Each request
 * names its answer type as Response, either a common form filled with the request's own result
 * enum or a struct of its own where the contents differ. Answers about the clan return fresh clan
 * data next to the result, and two pushed events report changes to missions and sales outside any
 * answer. The clan and sale records themselves come from their own headers.
 */
#pragma once

#include "config/ids/Ids.h"
#include "meta/Currency.h"
#include "meta/Message.h"
#include "meta/messages/AccountCopy.h"
#include "meta/messages/ClanRecords.h"
#include "meta/messages/ClanSaleRecords.h"
#include "meta/messages/ResponseForms.h"
#include "meta/messages/Rewards.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Meta {

// The values are fixed by hand and skip 3, so AlreadyPurchased must stay 4. Shared by the
// capacity, mission slot and tag color purchases.
enum class ClanBuyDefaultResultType : std::uint8_t {
    Success = 0,
    NotPermitted = 1,
    NotEnoughClanCurrency = 2,
    AlreadyPurchased = 4
};

// Names shared with ClanBuyDefaultResultType have the same numbers here; NotAvailable is the one
// addition, for shop items.
enum class ClanBuyShopItemResultType : std::uint8_t {
    Success = 0,
    NotPermitted = 1,
    NotEnoughClanCurrency = 2,
    AlreadyPurchased = 4,
    NotAvailable = 5
};

// One request sends a whole group of heroes to a single mission. The answer uses the common form
// with clan and account, with its own set of results.
struct SendHeroesToClanMissionRequest : Request<SendHeroesToClanMissionRequest> {
    REFLECTED(SendHeroesToClanMissionRequest)

    enum class ResponseType : std::uint8_t { Success, NoClan, MissionIsFinished, HeroIsBusy };

    std::vector<Data::HeroId> heroIds;
    // Same width as ClanMission::id, which it refers to.
    std::uint16_t missionId = 0;

    using Response = ClanAccountResponse<ResponseType>;
};

// Can empty several missions at once: each entry pairs a mission with its own heroes, so heroes 1
// and 2 from mission 7 and hero 3 from mission 9 make two entries.
struct TakeHeroesFromClanMissionsRequest : Request<TakeHeroesFromClanMissionsRequest> {
    REFLECTED(TakeHeroesFromClanMissionsRequest)

    struct HeroesOnMission {
        REFLECTED_RECORD(HeroesOnMission)

        std::uint16_t missionId = 0;
        std::vector<Data::HeroId> heroIds;
    };

    std::vector<HeroesOnMission> heroesFromClanMissions;

    // Has no result field, so its contents are the only thing to go by; its fields are reflected
    // without conditions.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        std::uint32_t membershipVersion = 0;
        // May be empty, so test it before use.
        std::optional<Clan> clan;
        AccountCopy account;
    };
};

// Names only the mission; the reward is not part of the request.
struct ClaimClanMissionRewardRequest : Request<ClaimClanMissionRewardRequest> {
    REFLECTED(ClaimClanMissionRewardRequest)

    enum class ResponseType : std::uint8_t { Success, Failure };

    std::uint16_t missionId = 0;

    using Response = ClanAccountResponse<ResponseType>;
};

// Touches the account and not the clan, hence the answer form without clan data.
struct WakeUpHeroRequest : Request<WakeUpHeroRequest> {
    REFLECTED(WakeUpHeroRequest)

    enum class ResponseType : std::uint8_t { Success, HeroIsNotOnRest, NotEnoughCurrency };

    Data::HeroId heroId;

    using Response = ResultAccountResponse<ResponseType>;
};

// The missions themselves follow as an event.
struct GetMyClanMissionsRequest : Request<GetMyClanMissionsRequest> {
    REFLECTED(GetMyClanMissionsRequest)

    using Response = EmptyResponse;
};

// Carries the level and no price, so the request does not say what the player expects to pay.
struct BuyClanCapacityIncreaseRequest : Request<BuyClanCapacityIncreaseRequest> {
    REFLECTED(BuyClanCapacityIncreaseRequest)

    std::uint8_t shopCapacityLevel = 0;

    using Response = ClanResponse<ClanBuyDefaultResultType>;
};

struct BuyClanMissionSlotRequest : Request<BuyClanMissionSlotRequest> {
    REFLECTED(BuyClanMissionSlotRequest)

    std::uint8_t slot = 0;

    using Response = ClanResponse<ClanBuyDefaultResultType>;
};

struct BuyClanTagColorRequest : Request<BuyClanTagColorRequest> {
    REFLECTED(BuyClanTagColorRequest)

    std::uint8_t color = 0;

    using Response = ClanResponse<ClanBuyDefaultResultType>;
};

// The item is named by its config id, a type of its own, whereas Clan::ShopItem holds a plain
// number.
struct BuyClanShopItemRequest : Request<BuyClanShopItemRequest> {
    REFLECTED(BuyClanShopItemRequest)

    Data::ClanShopItemDataId itemId;

    using Response = ClanResponse<ClanBuyShopItemResultType>;
};

struct BuyEliteClanShopItemRequest : Request<BuyEliteClanShopItemRequest> {
    REFLECTED(BuyEliteClanShopItemRequest)

    Data::ClanShopItemDataId itemId;

    using Response = ClanResponse<ClanBuyShopItemResultType>;
};

// Its four results lead to three different shapes of answer, so the result must be read before
// anything else.
struct CreateClanSaleRequest : Request<CreateClanSaleRequest> {
    REFLECTED(CreateClanSaleRequest)

    enum class ResultType : std::uint8_t { Success, PossibleDataMismatch, PurchaseRejected, SaleCountExhausted };

    std::uint16_t clanSaleId = 0;

    // A value-initialized result is Success, so an answer that was never filled in looks like a
    // successful one.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResultType result{};
        // Present only with PossibleDataMismatch, when the sale was not created and no other data
        // comes along.
        DataPatch patch;
        // Present only on Success. A rejected purchase or an exhausted count leaves it at its
        // initial value, which must not replace a known state.
        ClanSaleState clanSaleState;
        // Comes with clan in every result but PossibleDataMismatch.
        std::uint32_t membershipVersion = 0;
        std::optional<Clan> clan;
    };
};

struct GetClanSaleStateRequest : Request<GetClanSaleStateRequest> {
    REFLECTED(GetClanSaleStateRequest)

    enum class ResultType : std::uint8_t { Success, Failure };

    // On Failure only the result is reflected; the sale state is then an empty default and not
    // news that the sale has ended.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResultType result{};
        ClanSaleState clanSaleState;
    };
};

// Buys a kit with a currency, or with Currency::None, in which case no price goes along.
struct BuyClanSaleKitRequest : Request<BuyClanSaleKitRequest> {
    REFLECTED(BuyClanSaleKitRequest)

    Data::PPID productPlacementId;
    Currency currency{};
    // Reflected only when currency is not None, so a price set together with None is dropped.
    std::uint32_t price = 0;

    struct Response : AbstractResponse {
        REFLECTED(Response)

        BuyResult result{};
        AccountCopy account;
        // Comes with every result but may itself be empty, so test the optional and not the
        // result.
        std::optional<ClanSaleState> clanSaleState;
        // Present only with PossibleDataMismatch, and never together with the rewards.
        DataPatch patch;
        std::vector<KitReward> rewards;
        // Both are present only on Success, like the rewards.
        std::string inboxMessageId, paymentInfo;
    };
};

struct GetClanSaleParticipantsRequest : Request<GetClanSaleParticipantsRequest> {
    REFLECTED(GetClanSaleParticipantsRequest)

    enum class ResultType : std::uint8_t { Success, Failure };

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResultType result{};
        // Player names or ids are plain strings in three separate lists, present only on Success.
        // Empty lists on Failure therefore do not mean that nobody took part.
        std::vector<std::string> activeParticipants, inactiveParticipants, requesters;
    };
};

struct ClaimClanSaleGiftRequest : Request<ClaimClanSaleGiftRequest> {
    REFLECTED(ClaimClanSaleGiftRequest)

    enum class ResponseType : std::uint8_t { Success, Failure, RewardHadBeenClaimed };

    // The state comes with every result, so RewardHadBeenClaimed can still refresh the sale.
    // Account and rewards come only with Success; otherwise the account here is a default one and
    // must not be applied.
    struct Response : AbstractResponse {
        REFLECTED(Response)

        ResponseType result{};
        ClanSaleState state;
        AccountCopy account;
        std::vector<KitReward> rewards;
    };
};

// Has no parameters and no result: what came of it must be read from the returned state.
struct RequestClanSaleRequest : Request<RequestClanSaleRequest> {
    REFLECTED(RequestClanSaleRequest)

    struct Response : AbstractResponse {
        REFLECTED(Response)

        ClanSaleState state;
    };
};

// Brings the missions without the rest of the clan, so a receiver has to put them into the clan it
// already holds. The two versions are separate counters of different widths.
struct ClanMissionsChangedEvent : PushedEvent<ClanMissionsChangedEvent> {
    REFLECTED(ClanMissionsChangedEvent)

    std::uint32_t membershipVersion = 0;
    // Same width as Clan::version, so the two can be compared without loss.
    std::uint64_t clanVersion = 0;
    std::uint32_t missionsTimeout = 0; // seconds until there are new missions
    std::vector<ClanMission> missions;
    AccountCopy account;
};

// Carries the complete sale state and not a difference, so it can replace the one held before.
struct ClanSaleStateChangedEvent : PushedEvent<ClanSaleStateChangedEvent> {
    REFLECTED(ClanSaleStateChangedEvent)

    ClanSaleState clanSaleState;
};

} // namespace Meta
