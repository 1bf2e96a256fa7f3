#pragma once

#include "account/AccountCallbacks.h"
#include "meta/Currency.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Meta {

struct ConvertIntelsRequest;

} // namespace Meta

namespace Game {

class BonusProduct;
class ClanSaleKit;
class GachaKitData;
class GoodsSetData;
class IntelSet;
class Kit;
class PiggyBankData;
class Price;
class PurchaseData;
class RewardPassKit;
class SalePass;
class StarterKit;
struct ComboCurrencyPackPurchaseData;
struct HeroShardsPurchaseInfo;
struct IntelPurchaseData;
struct KitSetPurchaseData;
struct PurchaseOrder;
struct RewardSquarePurchaseData;
struct VipShopTreeNodePurchaseData;
enum class GiftAddressees : std::int32_t;

// What the player buys in the shop, in AccountShop.cpp.
class ShopActions : public AccountCallbacks {
public:
    // The one account there is.
    static ShopActions& Instance();

    // Passes and piggy banks give no list of rewards.
    using BuyRefused = Engine::Action<std::optional<Meta::BuyResult>>;
    // The purchase knows by which of the operations below. The source is for analytics.
    void BuyProductPlacement(const PurchaseData& purchaseData, Rewarded success = {}, BuyRefused failure = {},
                             const std::string& analyticsSourceType = {});
    // What is no placement: nodes of VIP shops and cells of squares.
    void BuyPurchaseable(const PurchaseData& purchaseData, Rewarded success = {}, BuyRefused failure = {});
    void BuyKit(const Kit& kit, const PurchaseOrder& order);
    void BuyRewardPassKit(const RewardPassKit& kit, const PurchaseOrder& order);
    void BuyClanSaleKit(const ClanSaleKit& kit, const PurchaseOrder& order);
    void BuyCustomKit(const StarterKit& customKit, const PurchaseOrder& order);
    void BuyHeroShards(const HeroShardsPurchaseInfo& purchaseInfo, Rewarded success = {}, BuyRefused failure = {});
    void BuyComboCurrencyPack(const ComboCurrencyPackPurchaseData& purchaseData, Rewarded success = {},
                              BuyRefused failure = {});
    void BuyKitSetRequest(const KitSetPurchaseData& purchaseData, Rewarded success = {}, BuyRefused failure = {});
    void BuyIntel(const IntelPurchaseData& purchaseData, Rewarded success = {}, BuyRefused failure = {});
    void BuyGachaKit(const GachaKitData& kit, const Price& price, Rewarded success = {}, BuyRefused failure = {});
    void BuyEliteBattlePass(bool upgraded, const Price& price, Rewarded success = {}, BuyRefused failure = {});
    void BuyEliteClanPass(int premiumType, const Price& price, Rewarded success = {}, BuyRefused failure = {});
    void BuyBattlePassPoints(const Price& price, Rewarded success = {}, BuyRefused failure = {});
    void BuyPiggyBank(const PiggyBankData& piggyBankData, const Price& price, Rewarded success = {},
                      BuyRefused failure = {});
    void BuyZombieModePass(int price, Meta::Currency priceType, Done success = {}, BuyRefused failure = {});
    void BuyVipShopTreeNode(const VipShopTreeNodePurchaseData& purchaseData, Rewarded success = {},
                            BuyRefused failure = {});
    void BuyRewardSquareCell(const RewardSquarePurchaseData& purchaseData, Rewarded success = {},
                             BuyRefused failure = {});
    // One of the set's goods, for himself or for others. The price is that of one.
    void BuyGoods(const GoodsSetData& goodsSet, int goodsId, const Price& price, Rewarded success = {},
                  BuyRefused failure = {});
    void GiftGoods(const GoodsSetData& goodsSet, int goodsId, const std::vector<std::string>& playerIds,
                   const Price& price, GiftAddressees section, Done success = {}, BuyRefused failure = {});
    void ClaimSalePass(const SalePass& salePass, Done success = {}, BuyRefused failure = {});
    void ClaimBonusProduct(const BonusProduct& bonus, Done success = {}, BuyRefused failure = {});
    // Into intel of another rarity, or from soft currency.
    void ConvertIntels(const IntelSet& set, int amount, Done success = {},
                       Refused<Meta::ConvertIntelsRequest> failure = {});
};

// A purchase on its way: what the player was asked for, whom it asks, and who hears how it ended.
struct PurchaseOrder {
    ShopActions& account;
    const Price& price;
    int modifierId = 0; // of the offer that named the price
    AccountCallbacks::Rewarded success;
    ShopActions::BuyRefused failure;
    std::string analyticsSourceType;
};

} // namespace Game
