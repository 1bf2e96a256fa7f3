/*
 * Checks which analytics events rewards, expenses and kits lead to. The fixture builds a world and
 * registers its EventLog there, so whatever RewardAnalytics reports ends up in a list that the
 * tests read back as text. Rewards are summed per currency, expenses are also added up in the
 * stored preferences, and a kit is classified from its price and contents without any event.
 */
#include "analytics/RewardAnalytics.h"

#include "account/Account.h"
#include "account/KitReward.h"
#include "analytics/EventLog.h"
#include "core/util/PrefsUtils.h"
#include "engine/TestWorld.h"
#include "shop/products/Kits.h"

#include <gtest/gtest.h>

using namespace Game;
using Meta::Currency;
using Type = Meta::KitRewardType;
using Utils::Analitycs::RewardAnalytics;

namespace {

struct RewardAnalyticsTest : testing::Test {
    RewardAnalyticsTest() {
        Account::Instance();
        events.Listen();
    }
    static KitReward Reward(Type type, int value = 1, Meta::ItemRarity rarity = {}) {
        KitReward reward;
        reward.type = type;
        reward.value = value;
        reward.rarity = rarity;
        return reward;
    }

    // Declared before the world, so it is destroyed after it.
    EventLog events;
    TestWorld world;
};

} // namespace

TEST_F(RewardAnalyticsTest, EachCurrencyIsReportedOnce) {
    KitReward weapon = Reward(Type::Weapon);
    weapon.weaponId = Data::WeaponId(1);
    // The two soft rewards add up to 150 and the two rare intels to 7, while the hard currency of
    // 0 is left out. The intels come after the clan currency although they stand before it here,
    // and their type carries the rarity.
    RewardAnalytics::LogRewards({Reward(Type::SoftCurrency, 100), weapon, Reward(Type::SoftCurrency, 50),
                                 Reward(Type::HardCurrency, 0), Reward(Type::Intels, 3, Meta::ItemRarity::Rare),
                                 Reward(Type::ClanCurrency, 7), Reward(Type::Intels, 4, Meta::ItemRarity::Rare)},
                                "Quest", {{"questId", 5}});
    std::string earned;
    for (const auto& [name, event] : events.events)
        if (name == "CurrencyEarned")
            earned += event["currencyType"].AsString() + event["value"].ToText() + " ";
    EXPECT_EQ(earned, "Soft150 Clan7 IntelRare7 ");
    EXPECT_EQ(events.Values("CurrencyEarned", {"sourceType", "questId"}), R"("Quest" 5)");
    EXPECT_EQ(events.Values("BuyWeaponLevel", {"sourceType", "questId"}), R"("Quest" 5)");
}

TEST_F(RewardAnalyticsTest, ExpensesAddUpOverAllRuns) {
    Utils::PrefsUtils::SetInt("HardEarnedByLastPremiumPurchase", 500);
    RewardAnalytics::Spending spending{.currencyType = "Hard", .price = 30, .itemType = "KitSet", .onSale = true};
    RewardAnalytics::CurrencySpent(spending);
    spending.price = 12;
    spending.extraAnalyticsParams = {{"offer", "first"}};
    RewardAnalytics::CurrencySpent(spending);
    // The second event tells what was spent before it, 30, and its own 12 apart from that. Only
    // the stored sum below includes both, 42.
    EXPECT_EQ(events.Values("CurrencySpent", {"value", "currencySpentSinceLastPremiumPurchase",
                                              "currencyEarnedByLastPremiumPurchase", "onSale", "offer"}),
              R"(12 30 500 true "first")");
    EXPECT_EQ(Utils::PrefsUtils::GetInt("HardSpentSinceLastPremiumPurchase"), 42);
}

TEST_F(RewardAnalyticsTest, AKitCountsAsWhatIsMostInIt) {
    Kit kit;
    kit.name = "Box";
    // A price of 0 makes a gift, and soft currency a plain kit, whatever is inside. For hard
    // currency the kind of reward decides, not its place in the list: a weapon goes before a hat,
    // a skin before a hat, a hat before an emotion.
    const struct {
        Price price;
        std::vector<KitReward> rewards;
        std::string expected;
    } cases[] = {
        {{Currency::Hard, 0}, {Reward(Type::Weapon)}, "Gift Box "},
        {{Currency::Soft, 5}, {Reward(Type::Weapon)}, "Kit Box "},
        {{Currency::Hard, 5}, {Reward(Type::Hat), Reward(Type::Weapon)}, "PrimaryWeapon Box "},
        {{Currency::Hard, 5}, {Reward(Type::Hat), Reward(Type::HeroSkin)}, "Cosmetics Costumes Box"},
        {{Currency::Hard, 5}, {Reward(Type::Emotion), Reward(Type::Hat)}, "Cosmetics Hats Box"},
        {{Currency::Hard, 5}, {Reward(Type::Emotion), Reward(Type::Module)}, "Cosmetics EmotionsTaunts Box"},
        {{Currency::Hard, 5}, {Reward(Type::SoftCurrency), Reward(Type::Intels)}, "Modules Box "},
        {{Currency::Hard, 5}, {Reward(Type::SoftCurrency)}, "Soft Box "},
        {{Currency::Hard, 5}, {Reward(Type::Avatar)}, "Kit Box "},
    };
    for (const auto& [price, rewards, expected] : cases) {
        const RewardAnalytics::KitInfo info = RewardAnalytics::GetKitInfo(kit, price, rewards);
        // The three parts are joined with spaces, so a kit without an upgrade name ends with one.
        EXPECT_EQ(info.kitType + " " + info.itemName + " " + info.itemUpgradeName, expected);
    }
}
