#include "shop/RewardOperation.h"

#include <gmock/gmock.h>

using Game::Account;
using Meta::KitRewardType;

namespace {

// Otherwise the cards of a whole week wouldn't fit on the screen.
TEST(RewardOperationTest, SeveralRewardsBringTheirMoneyInOneSum) {
    Account::Rewards got;
    const auto ask = [](int amount, auto given, auto) {
        Meta::KitReward money, hat;
        money.type = KitRewardType::EventCurrency;
        money.amount = static_cast<std::uint32_t>(amount);
        hat.type = KitRewardType::Hat;
        given({money, hat});
    };
    Game::UI::AskForEach(
        std::vector{20, 30, 50}, ask, [&got](const Account::Rewards& rewards) { got = rewards; }, [](int) {});
    std::vector<KitRewardType> types;
    for (const Meta::KitReward& reward : got)
        types.push_back(reward.type);
    using enum KitRewardType;
    EXPECT_THAT(types, testing::ElementsAre(EventCurrency, Hat, Hat, Hat));
    EXPECT_EQ(got.front().amount, 100u);
}

} // namespace
