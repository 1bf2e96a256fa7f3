#include "account/Account.h"
#include "config/patch/DataUpdateManager.h"
#include "core/startup/LaunchParams.h"
#include "core/util/PrefsUtils.h"
#include "engine/TestWorld.h"
#include "meta/TestMetaConnection.h"
#include "platform/LaunchConfig.h"
#include "social/InboxMessage.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;

namespace {

struct AccountOperationsTest : testing::Test {
    static Account& Launch() {
        LaunchParams::Init(Engine::ConfigAsset::Create<LaunchParamsData>());
        return Account::Instance();
    }
    AccountOperationsTest() {
        Account::OnChanged().Add([this] { steps.push_back("changed"); });
    }
    // The player's next snapshot, with so much money.
    Meta::Account Next(std::int64_t softCurrency) {
        Meta::Account snapshot;
        snapshot.playerId = "mara";
        snapshot.version = ++version;
        snapshot.softCurrency = softCurrency;
        return snapshot;
    }

    TestWorld world;
    Account& account = Launch();
    TestMetaConnection& meta = TestMetaConnection::Create();
    std::uint64_t version = 0;
    std::vector<std::string> steps;
};

constexpr Data::WeaponId smg(2);

TEST_F(AccountOperationsTest, BoughtWeaponIsMarkedBeforeTheCallerHears) {
    account.GetWeapon(smg).level = 0;
    account.BuyWeapon(smg, Meta::Currency::Soft, 1200, [&] {
        EXPECT_TRUE(account.ShouldAlertWeaponInPresets(smg));
        EXPECT_TRUE(account.WasWeaponUpgraded(smg));
        steps.push_back("bought");
    });
    const auto request = meta.Answer<Meta::BuyItemLevelRequest>([&](auto& response) {
        response.account = Next(800);
        response.account.primaryWeapons.push_back({.id = smg, .level = 1});
    });
    ASSERT_TRUE(request);
    EXPECT_EQ(request->itemType, Meta::BuyItemLevelRequest::ItemType::PrimaryWeapon);
    EXPECT_EQ(request->level, 1);
    EXPECT_EQ(request->price, 1200u);
    EXPECT_EQ(account.SoftCurrency(), 800);
    EXPECT_EQ(steps.back(), "bought");
    EXPECT_EQ(Utils::PrefsUtils::GetInt("SoftSpentSinceLastPremiumPurchase"), 1200);
}

TEST_F(AccountOperationsTest, ChangedPriceComesWithNewerConfiguration) {
    std::optional<Meta::BuyResultObsolete> reason;
    account.BuyAbility(Data::AbilityId(3), Meta::Currency::Soft, 1, {}, [&](auto result) {
        EXPECT_EQ(DataUpdateManager::dataPatch().SavedSha1(), "newer");
        reason = result;
    });
    meta.Answer<Meta::BuyAbilityRequest>([&](auto& response) {
        response.result = Meta::BuyResultObsolete::PriceChanged;
        response.account = Next(5);
        response.patch = {"newer", DataUpdateManager::dataPatch().Create()};
    });
    EXPECT_EQ(reason, Meta::BuyResultObsolete::PriceChanged);
    EXPECT_EQ(steps.back(), "changed");
}

TEST_F(AccountOperationsTest, EveryRefusalAndEverySilenceReachesTheCaller) {
    std::vector<std::optional<Meta::BuyResult>> reasons;
    const auto buy = [&] {
        account.BuyModuleForIntel(Data::ModuleId(1), 1, {}, [&](auto reason) { reasons.push_back(reason); });
    };
    for (const auto result : {Meta::BuyResult::NotEnoughRewards, Meta::BuyResult::PurchaseUnavailable}) {
        buy();
        meta.Answer<Meta::BuyModuleForIntelRequest>([&](auto& response) {
            response.result = result;
            response.account = Next(7);
        });
    }
    buy();
    EXPECT_TRUE(meta.Fail<Meta::BuyModuleForIntelRequest>());
    EXPECT_THAT(reasons,
                ElementsAre(Meta::BuyResult::NotEnoughRewards, Meta::BuyResult::PurchaseUnavailable, std::nullopt));
    EXPECT_EQ(account.SoftCurrency(), 7);
}

TEST_F(AccountOperationsTest, SeenRewardsNeedNoMessageInTheInbox) {
    account.ClaimDailyReward([&](const Account::Rewards& rewards) { steps.push_back(std::to_string(rewards.size())); });
    meta.Answer<Meta::ClaimDailyRewardRequest>([&](auto& response) {
        response.account = Next(70);
        response.rewards.resize(2);
        response.inboxMessageId = "daily";
    });
    EXPECT_THAT(steps, ElementsAre("changed", "2"));
    const auto request = meta.Answer<Meta::UpdateInboxMessageStateRequest>([](auto&) {});
    ASSERT_TRUE(request);
    EXPECT_EQ(request->messageId, "daily");
    EXPECT_EQ(request->messageStateTransitionType, Meta::InboxMessageStateTransition::Delete);
}

TEST_F(AccountOperationsTest, WrongPromocodeLeavesTheAccountAlone) {
    account.Init(Next(3), false);
    account.ActivatePromocode("GIFT", {}, [&](auto) { steps.push_back("refused"); });
    const auto request = meta.Answer<Meta::ActivatePromocodeRequest>([&](auto& response) {
        response.result = Meta::ActivatePromocodeRequest::ResponseType::PromocodeIsExpired;
        response.account = Next(0);
    });
    EXPECT_EQ(request->promoCode, "GIFT");
    EXPECT_EQ(account.SoftCurrency(), 3);
    EXPECT_THAT(steps, ElementsAre("refused"));
}

TEST_F(AccountOperationsTest, InboxComesPageByPage) {
    std::vector<std::string> ids;
    account.GetInboxMessages(Meta::InboxType::Event, "8:1", "a", [&](const std::vector<InboxMessage>& messages) {
        for (const InboxMessage& message : messages)
            ids.push_back(message.id);
    });
    const auto request = meta.Answer<Meta::GetInboxMessagesRequest>([](auto& response) {
        for (const char* id : {"b", "c"})
            response.messages.emplace_back().id = id;
    });
    EXPECT_EQ(request->lastMessageId, "a");
    EXPECT_EQ(request->lastSortKey, "8:1");
    EXPECT_THAT(ids, ElementsAre("b", "c"));
}

} // namespace
