#pragma once

#include "account/LoadoutActions.h"
#include "meta/MatchType.h"

namespace Engine {
class Json;
}

namespace Meta {

struct ActivatePromocodeRequest;
struct ChangeNameRequest;
struct ChangePeriodicQuestRequest;
struct ClaimAdDoubledRewardRequest;
struct ClaimEventCurrencyBonusRequest;
struct ClaimHeroShardsAdsRewardRequest;
struct ClaimInstantAdsRewardRequest;
struct ClaimLevelupAdsRewardRequest;
struct ClaimPeriodicRewardRequest;
struct ClaimQuestRewardRequest;
struct ClaimRandomAdsKitRewardRequest;
struct ClaimRatingRewardRequest;
struct ClaimVideoAdsRewardRequest;
struct ClaimVipCurrencyRewardRequest;
struct ClaimZombieModeLeaderboardRewardRequest;
struct CompleteEmailAuthRequest;
struct CompleteEmailRegistrationRequest;
struct ConfirmEmailAuthRequest;
struct ConvertIntelsRequest;
struct GetInboxMessagesRequest;
struct GetTopLeaderboardRequest;
struct GetTopPositionRequest;
struct GetZombieModeLeaderboardRequest;
struct OfflineMatchResultsRequest;
struct OpenKitRequest;
struct RegisterRandomAdsKitViewRequest;
struct StartEmailAuthRequest;
struct StartEmailRegistrationRequest;
struct UpdateInboxMessageStateRequest;
struct UpdateInboxMessagesStateByTypeRequest;
struct ViewZombieAdRequest;
struct MismatchedAccount;
enum class InboxType : std::uint8_t;
enum class InboxMessageStateTransition : std::uint8_t;

} // namespace Meta

namespace Game {

class BonusProduct;
class ClanSaleKit;
class GachaKitData;
class GoodsSetData;
class InboxMessage;
class IntelSet;
class Kit;
class PiggyBankData;
class Price;
class PurchaseData;
class RewardPassKit;
class SalePass;
class StarterKit;
class TalentNode;
struct ComboCurrencyPackPurchaseData;
struct HeroShardsPurchaseInfo;
struct IntelPurchaseData;
struct KitSetPurchaseData;
struct PurchaseOrder;
struct RewardSquarePurchaseData;
struct VipShopTreeNodePurchaseData;

enum class GiftAddressees : std::int32_t;

// What the player does with the account; what he fights with and looks like is in LoadoutActions.h. Each operation asks
// the server, takes in the account that comes with the answer and calls one of two callbacks, which may be left out.
// When nothing can be sent, the failure callback is called at once. Without a meta server OfflineAccount does what it
// can by itself.
class AccountActions : public LoadoutActions {
public:
    // The one account there is.
    static AccountActions& Instance() { return static_cast<AccountActions&>(Account::Instance()); }

    // Tells the server how well the regions are reached. Those that the player chose by hand come back in a snapshot.
    void UpdateRegionPriorities(const std::vector<std::pair<std::string, int>>& priorities, bool manual,
                                Engine::Action<bool> callback = {});

    virtual void ChangeName(const std::string& name, Done success = {}, Refused<Meta::ChangeNameRequest> failure = {});
    // The default one for a player without a name.
    static const std::string& PrepareName(const std::string& name);

    // What the shop sells, in AccountShop.cpp. Passes and piggy banks give no list of rewards.
    using BuyRefused = Engine::Action<std::optional<Meta::BuyResult>>;
    // The purchase knows by which of the operations below. The source is for analytics.
    virtual void BuyProductPlacement(const PurchaseData& purchaseData, Rewarded success = {}, BuyRefused failure = {},
                                     const std::string& analyticsSourceType = {});
    // What is no placement: nodes of VIP shops and cells of squares.
    virtual void BuyPurchaseable(const PurchaseData& purchaseData, Rewarded success = {}, BuyRefused failure = {});
    void BuyKit(const Kit& kit, const PurchaseOrder& order);
    void BuyRewardPassKit(const RewardPassKit& kit, const PurchaseOrder& order);
    void BuyClanSaleKit(const ClanSaleKit& kit, const PurchaseOrder& order);
    void BuyCustomKit(const StarterKit& customKit, const PurchaseOrder& order);
    virtual void BuyHeroShards(const HeroShardsPurchaseInfo& purchaseInfo, Rewarded success = {},
                               BuyRefused failure = {});
    virtual void BuyComboCurrencyPack(const ComboCurrencyPackPurchaseData& purchaseData, Rewarded success = {},
                                      BuyRefused failure = {});
    void BuyKitSetRequest(const KitSetPurchaseData& purchaseData, Rewarded success = {}, BuyRefused failure = {});
    void BuyIntel(const IntelPurchaseData& purchaseData, Rewarded success = {}, BuyRefused failure = {});
    void BuyGachaKit(const GachaKitData& kit, const Price& price, Rewarded success = {}, BuyRefused failure = {});
    void BuyEliteBattlePass(bool upgraded, const Price& price, Rewarded success = {}, BuyRefused failure = {});
    void BuyEliteClanPass(int premiumType, const Price& price, Rewarded success = {}, BuyRefused failure = {});
    void BuyBattlePassPoints(const Price& price, Rewarded success = {}, BuyRefused failure = {});
    void BuyPiggyBank(const PiggyBankData& piggyBankData, const Price& price, Rewarded success = {},
                      BuyRefused failure = {});
    virtual void BuyZombieModePass(int price, Meta::Currency priceType, Done success = {}, BuyRefused failure = {});
    virtual void BuyVipShopTreeNode(const VipShopTreeNodePurchaseData& purchaseData, Rewarded success = {},
                                    BuyRefused failure = {});
    void BuyRewardSquareCell(const RewardSquarePurchaseData& purchaseData, Rewarded success = {},
                             BuyRefused failure = {});
    // One of the set's goods, for himself or for others. The price is that of one.
    void BuyGoods(const GoodsSetData& goodsSet, int goodsId, const Price& price, Rewarded success = {},
                  BuyRefused failure = {});
    void GiftGoods(const GoodsSetData& goodsSet, int goodsId, const std::vector<std::string>& playerIds,
                   const Price& price, GiftAddressees section, Done success = {}, BuyRefused failure = {});
    virtual void ClaimSalePass(const SalePass& salePass, Done success = {}, BuyRefused failure = {});
    virtual void ClaimBonusProduct(const BonusProduct& bonus, Done success = {}, BuyRefused failure = {});
    // Into intel of another rarity, or from soft currency.
    void ConvertIntels(const IntelSet& set, int amount, Done success = {},
                       Refused<Meta::ConvertIntelsRequest> failure = {});

    // What the player is given, in AccountClaims.cpp.
    virtual void OpenKit(Data::PPID id, Rewarded success = {}, Refused<Meta::OpenKitRequest> failure = {});
    virtual void ActivatePromocode(const std::string& promocode, Rewarded success = {},
                                   Refused<Meta::ActivatePromocodeRequest> failure = {});
    virtual void ClaimEventCurrencyBonus(Rewarded success = {},
                                         Refused<Meta::ClaimEventCurrencyBonusRequest> failure = {});
    virtual void ClaimVipCurrencyReward(int rateValue, Rewarded success = {},
                                        Refused<Meta::ClaimVipCurrencyRewardRequest> failure = {});
    void ClaimZombieModeSquadsLeaderboardReward(Rewarded success = {},
                                                Refused<Meta::ClaimZombieModeLeaderboardRewardRequest> failure = {});
    virtual void ClaimRatingRewards(int rating, Rewarded success = {},
                                    Refused<Meta::ClaimRatingRewardRequest> failure = {});
    virtual void ClaimPeriodicReward(Rewarded success = {}, Refused<Meta::ClaimPeriodicRewardRequest> failure = {});
    // The cash of a match that this device decided. The server pays only the first ones of a day.
    virtual void ClaimTrainingCash(const Engine::Json& matchResult, int cash, Done success = {},
                                   Refused<Meta::OfflineMatchResultsRequest> failure = {});
    virtual void ClaimDailyReward(Rewarded success = {}, Done failure = {});
    void ClaimQuestReward(QuestId id, Rewarded success = {}, Refused<Meta::ClaimQuestRewardRequest> failure = {});
    void ChangeQuest(QuestId id, Answered<Meta::ChangePeriodicQuestRequest> success = {},
                     Unanswered<Meta::ChangePeriodicQuestRequest> failure = {});
    void UpdateQuests(Done success = {}, Done failure = {});

    // For watched advertisements.
    virtual void ClaimVideoAdsReward(Meta::MatchType matchType, Answered<Meta::ClaimVideoAdsRewardRequest> success = {},
                                     Unanswered<Meta::ClaimVideoAdsRewardRequest> failure = {});
    virtual void ClaimInstantVideoAdsReward(Answered<Meta::ClaimInstantAdsRewardRequest> success = {},
                                            Unanswered<Meta::ClaimInstantAdsRewardRequest> failure = {});
    virtual void ClaimLevelUpAdsReward(std::uint16_t level, Answered<Meta::ClaimLevelupAdsRewardRequest> success = {},
                                       Unanswered<Meta::ClaimLevelupAdsRewardRequest> failure = {});
    virtual void ClaimHeroShardsAdsReward(Data::HeroId heroId,
                                          Answered<Meta::ClaimHeroShardsAdsRewardRequest> success = {},
                                          Unanswered<Meta::ClaimHeroShardsAdsRewardRequest> failure = {});
    virtual void ClaimRandomAdsKitReward(Rewarded success = {},
                                         Refused<Meta::ClaimRandomAdsKitRewardRequest> failure = {});
    virtual void RegisterRandomAdsKitView(Answered<Meta::RegisterRandomAdsKitViewRequest> success = {},
                                          Unanswered<Meta::RegisterRandomAdsKitViewRequest> failure = {});
    virtual void RegisterZombieSpeedUpPassAdsView(Answered<Meta::ViewZombieAdRequest> success = {},
                                                  Unanswered<Meta::ViewZombieAdRequest> failure = {});
    void ClaimAdDoubledRewards(Answered<Meta::ClaimAdDoubledRewardRequest> success = {},
                               Unanswered<Meta::ClaimAdDoubledRewardRequest> failure = {});

    // Leaderboards, the account's e-mail address and the inbox, in AccountServices.cpp.
    virtual void UpdateCountryCode(const std::string& countryCode, Done success = {}, Done failure = {});
    virtual void GetLeaderboard(const std::string& countryCode, Answered<Meta::GetTopLeaderboardRequest> success,
                                Done failure = {});
    virtual void GetZombieModeSquadsLeaderboard(Answered<Meta::GetZombieModeLeaderboardRequest> success,
                                                Done failure = {});
    // In the competition, or by rating where none is given.
    virtual void GetTopPosition(Data::CompetitionDataId competitionId, Engine::Action<int> success,
                                Refused<Meta::GetTopPositionRequest> failure = {});
    // The server waits some time before it deletes the account; until then the player can change his mind.
    void ManageAccountRemoval(bool remove, Done success = {}, Done failure = {});
    // The server sends a key to the address; with it the player completes what he began.
    void StartEmailRegistration(const std::string& email, const std::string& language, Done success = {},
                                Refused<Meta::StartEmailRegistrationRequest> failure = {});
    void CompleteEmailRegistration(const std::string& email, const std::string& emailKey, bool newsPermission,
                                   const std::string& language, Rewarded success = {},
                                   Refused<Meta::CompleteEmailRegistrationRequest> failure = {});
    // To an account on another device. Completing it tells whose it is, confirming it changes to it.
    void StartEmailAuth(const std::string& email, const std::string& language, Done success = {},
                        Refused<Meta::StartEmailAuthRequest> failure = {});
    void CompleteEmailAuth(const std::string& email, const std::string& emailKey, const std::string& language,
                           Engine::Action<const Meta::MismatchedAccount&> success = {},
                           Refused<Meta::CompleteEmailAuthRequest> failure = {});
    void ConfirmEmailAuth(const std::string& email, const std::string& emailKey, const std::string& deviceId,
                          Done success = {}, Refused<Meta::ConfirmEmailAuthRequest> failure = {});
    // Those that follow the given one.
    void GetInboxMessages(Meta::InboxType type, const std::string& sortKey, const std::string& messageId,
                          Engine::Action<const std::vector<InboxMessage>&> success = {},
                          Refused<Meta::GetInboxMessagesRequest> failure = {});
    // Who claims rewards takes in the snapshot that comes with them.
    void UpdateInboxMessageState(Meta::InboxType inboxType, const std::string& messageId,
                                 Meta::InboxMessageStateTransition stateTransition,
                                 Engine::Action<const Rewards&, const Meta::Account&> success = {},
                                 Refused<Meta::UpdateInboxMessageStateRequest> failure = {});
    // Of a whole inbox; gives what is left in it.
    void UpdateInboxMessagesStateByType(Meta::InboxType inboxType, Meta::InboxMessageStateTransition stateTransition,
                                        Engine::Action<const Rewards&, const std::vector<InboxMessage>&> success = {},
                                        Refused<Meta::UpdateInboxMessagesStateByTypeRequest> failure = {});
};

// A purchase on its way: what the player was asked for, whom it asks, and who hears how it ended.
struct PurchaseOrder {
    AccountActions& account;
    const Price& price;
    int modifierId = 0; // of the offer that named the price
    Account::Rewarded success;
    AccountActions::BuyRefused failure;
    std::string analyticsSourceType;
};

} // namespace Game
