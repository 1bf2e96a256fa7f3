/*
 * Checks how the rewards of several requests come back as one list. Each request gets one function
 * to call with its rewards and one to call if it is refused, and a single callback receives the
 * result.
 */
#include "shop/RewardOperation.h"

#include "engine/TestWorld.h"

#include <gmock/gmock.h>

using Game::Account;
using Meta::KitRewardType;

namespace {

struct RewardOperationTest : testing::Test {
    TestWorld world;
};

// Otherwise the cards of a whole week wouldn't fit on the screen.
TEST_F(RewardOperationTest, SeveralRewardsBringTheirMoneyInOneSum) {
    Account::Rewards got;
    const auto ask = [](int amount, auto given, auto) {
        Meta::KitReward money, hat;
        money.type = KitRewardType::EventCurrency;
        money.amount = static_cast<std::uint32_t>(amount);
        hat.type = KitRewardType::Hat;
        given({money, hat});
    };
    // Each request answers at once with money and a hat. 20, 30 and 50 become one entry of 100 at
    // the front, while the three hats stay separate.
    Game::UI::AskForEach(
        std::vector{20, 30, 50}, ask, [&got](const Account::Rewards& rewards) { got = rewards; }, [](int) {});
    std::vector<KitRewardType> types;
    for (const Meta::KitReward& reward : got)
        types.push_back(reward.type);
    using enum KitRewardType;
    EXPECT_THAT(types, testing::ElementsAre(EventCurrency, Hat, Hat, Hat));
    EXPECT_EQ(got.front().amount, 100u);
}

// On a slow line they would otherwise come one after the other.
TEST_F(RewardOperationTest, SeveralAreAskedForAtOnceAndOneThatIsRefusedKeepsNoneBack) {
    std::vector<Engine::Action<>> answers;
    const auto ask = [&answers](int amount, auto given, auto refused) {
        Meta::KitReward hat;
        hat.type = KitRewardType::Hat;
        // Captured by copy, because given and refused end with this call and the answer comes
        // later.
        answers.emplace_back([=] { amount > 0 ? given({hat}) : refused(amount); });
    };
    std::size_t got = 0;
    Game::UI::AskForEach(
        std::vector{1, -1, 2}, ask, [&got](const Account::Rewards& rewards) { got = rewards.size(); },
        [](int) { ADD_FAILURE(); });
    // All three are waiting before any is answered. The refusal of -1 must not reach the failure
    // callback, and the hats of 1 and 2 still arrive.
    ASSERT_EQ(answers.size(), 3u);
    for (const Engine::Action<>& answer : answers)
        answer();
    EXPECT_EQ(got, 2u);
}

} // namespace
