#pragma once

#include "account/Account.h"
#include "shop/PurchaseData.h"

#include <concepts>
#include <memory>

namespace Game {

class BonusProduct;
class SalePass;

// What can be bought: it describes one purchase of it, as things stand.
template <class T>
concept IPurchasable = requires(const T& thing) {
    { thing.GetPurchaseData() } -> std::derived_from<PurchaseData>;
};

// The one way to buy what the shop sells: asks the player, has the account do it, and shows what came of it. Whoever
// can't pay is asked whether he wants to get the currency.
class PurchaseHelper {
public:
    using Done = Engine::Action<>;

    struct Options {
        Done success{};      // once it is bought
        Done continuation{}; // once the player has seen what he got
        std::string analyticsSourceType = "Purchase";
    };

    template <IPurchasable T>
    static void TryToBuy(const T& purchasable, const Options& options) {
        using Data = decltype(purchasable.GetPurchaseData());
        TryToBuy(std::shared_ptr<const PurchaseData>(std::make_shared<Data>(purchasable.GetPurchaseData())), options);
    }
    template <IPurchasable T>
    static void TryToBuy(const T& purchasable) {
        TryToBuy(purchasable, {});
    }
    static void TryToBuy(const std::shared_ptr<const PurchaseData>& purchase, const Options& options);

    // What the player is told when the server refuses.
    static std::vector<std::pair<Meta::BuyResult, Engine::Action<>>> Refusals();
    // And when its answer is lost: what costs something may be paid for by then.
    static Engine::Action<> Unanswered(bool isFree);

    // Free for who has earned them.
    static void TryToClaimBonusProduct(const BonusProduct& bonus, const Done& success = {});
    static void TryToClaimSalePass(const SalePass& salePass, const Done& success = {});
    static void TryToClaimPeriodicReward();
};

// Redeems a code that the player typed or came with. Who mistyped it may be asked again.
class PromoCodeActivator {
public:
    static void ActivateCode(const std::string& code, const Engine::Action<>& finish = {},
                             const Engine::Action<>& askAgain = {});
};

} // namespace Game
