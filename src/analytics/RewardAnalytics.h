#pragma once

#include "core/util/AnalyticsEvent.h"
#include "meta/Currency.h"
#include "meta/ItemRarity.h"
#include "meta/messages/Rewards.h"
#include "shop/offers/Offers.h"

#include <string>
#include <vector>

namespace Game {
class AbstractKit;
class KitReward;
class Price;
class ProductPlacement;
} // namespace Game

namespace Utils::Analitycs {

// Reports what the player earns, spends and is offered.
class RewardAnalytics {
public:
    using Params = AnalyticsEvent::Params;
    using ExtraParams = std::vector<Game::Offer::OfferAnalyticsParam>;
    using KitRewards = std::vector<Game::KitReward>;

    // How much of each currency there is in a list of rewards.
    struct Currency {
        static Currency CalculateCurrency(const KitRewards& rewards);

        int Soft = 0;
        int Hard = 0;
        int Evnt = 0;
        int Vip = 0;
        int ClanPassPoints = 0;
        int ClanCurrency = 0;
        std::vector<std::pair<Meta::ItemRarity, int>> Intels; // in the order of the rewards
    };

    // What a bought kit counts as.
    struct KitInfo {
        std::string kitType = "Kit";
        std::string itemName;
        std::string itemUpgradeName;
    };

    struct Spending {
        std::string currencyType;
        int price = 0;
        std::string itemType;
        std::string itemName{};
        std::string itemUpgrade{};
        bool isRecommendation = false;
        bool onSale = false;
        ExtraParams extraAnalyticsParams{};
    };

    // The source is what brought the rewards: "Quest", "DailyReward".
    static void LogRewards(const KitRewards& rewards, std::string_view sourceType, Params parameters = {});
    // As the server gives them.
    static void LogRewards(const std::vector<Meta::KitReward>& rewards, std::string_view sourceType,
                           Params parameters = {});
    // Nothing for 0.
    static void LogEarnedCurrency(Meta::Currency currencyType, int value, std::string_view sourceType,
                                  Params parameters = {});
    static void LogEarnedCurrency(std::string_view currencyName, int value, std::string_view sourceType,
                                  Params parameters = {});
    // The level that the account has now.
    static void LogWeaponLevel(Data::WeaponId weaponId, std::string_view sourceType, Params parameters = {});

    static void LogKitPurchase(const Game::AbstractKit& kit, const Game::Price& actualPrice, const KitRewards& rewards,
                               std::string_view sourceType);
    static KitInfo GetKitInfo(const Game::AbstractKit& kit, const Game::Price& actualPrice, const KitRewards& rewards);
    // The device keeps count of what was spent since the last purchase with real money.
    static void CurrencySpent(const Spending& spending);

    static void PopupClosed(std::string_view productPlacement, std::string_view popupContext,
                            std::string_view offerContext, int showTime, bool isSkiped, std::string_view eventId);
    // Nothing for what has no price, and in tools.
    static void ProductShow(const Game::ProductPlacement* productPlacement, std::string_view purchaseContext,
                            Game::AbstractOffer::ContextType offerContext);

    // "IntelRare": intel of each rarity is a currency of its own.
    static std::string GetIntelName(Meta::ItemRarity rarity);
};

} // namespace Utils::Analitycs
