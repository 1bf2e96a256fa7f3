#pragma once

#include "account/KitReward.h"
#include "analytics/AnalyticsEvent.h"

#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Game {
class AbstractKit;
class Price;
} // namespace Game

namespace Utils::Analitycs {

// What is told of a single thing that the player was given.
struct RewardAnalyticsEvents {
    static AnalyticsEvent CreateEvent(std::string_view currencyName, int value, std::string_view sourceType);
    static AnalyticsEvent CreateEvent(Data::AvatarFrameDataId id, std::string_view sourceType);
    static AnalyticsEvent CreateEvent(Data::HeroEmotionId id, std::string_view sourceType);
    static AnalyticsEvent CreateEvent(Data::WeaponId id, std::string_view sourceType);
};

// Tells analytics what the player gains and spends.
class RewardAnalytics {
public:
    using Parameters = std::initializer_list<std::pair<std::string_view, Engine::Json>>;

    // One event for each item of note, then one for each currency.
    static void LogRewards(const std::vector<Game::KitReward>& rewards, std::string_view sourceType,
                           Parameters parameters = {});
    static void LogEarnedCurrency(std::string_view currencyName, int value, std::string_view sourceType,
                                  Parameters parameters = {});

    struct Spending {
        std::string currencyType;
        int price = 0;
        std::string itemType;
        std::string itemName{};
        std::string itemUpgrade{};
        bool isRecommendation = false;
        bool onSale = false;
        std::vector<std::pair<std::string, std::string>> extraAnalyticsParams{};
    };
    // The device keeps count of what was spent since the last purchase with real money.
    static void CurrencySpent(const Spending& spending);

    // A kit is named by the best that came out of it.
    struct KitInfo {
        std::string kitType = "Kit";
        std::string itemName;
        std::string itemUpgradeName;
    };
    static KitInfo GetKitInfo(const Game::AbstractKit& kit, const Game::Price& actualPrice,
                              const std::vector<Game::KitReward>& rewards);
    static void LogKitPurchase(const Game::AbstractKit& kit, const Game::Price& actualPrice,
                               const std::vector<Game::KitReward>& rewards, std::string_view sourceType);

    // Intel of each rarity is a currency of its own.
    static std::string GetIntelName(Meta::ItemRarity rarity);
};

} // namespace Utils::Analitycs
