#include "account/AccountActions.h"
#include "account/PlayerPrefs.h"
#include "config/patch/DataUpdateManager.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/LaunchParams.h"
#include "engine/TestWorld.h"
#include "meta/TestMetaConnection.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/Intel.h"
#include "shop/products/KitSet.h"
#include "shop/products/PassProducts.h"
#include "shop/products/StarterKit.h"
#include "social/InboxMessage.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;

namespace {

struct AccountOperationsTest : testing::Test {
    static AccountActions& Launch() {
        LaunchParams::Init(Engine::ConfigAsset::Create<LaunchParamsData>());
        return AccountActions::Instance();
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
    AccountActions& account = Launch();
    TestMetaConnection& meta = TestMetaConnection::Create();
    std::uint64_t version = 0;
    std::vector<std::string> steps;
};

constexpr Data::WeaponId newWeapon(6);

TEST_F(AccountOperationsTest, BoughtWeaponIsMarkedBeforeTheCallerHears) {
    account.GetWeapon(newWeapon).level = 0;
    account.BuyWeapon(newWeapon, Meta::Currency::Soft, 1200, [&] {
        EXPECT_TRUE(account.ShouldAlertWeaponInPresets(newWeapon));
        EXPECT_TRUE(account.WasWeaponUpgraded(newWeapon));
        steps.push_back("bought");
    });
    const auto request = meta.Answer<Meta::BuyItemLevelRequest>([&](auto& response) {
        response.account = Next(800);
        response.account->primaryWeapons.push_back({.id = newWeapon, .level = 1});
    });
    ASSERT_TRUE(request);
    EXPECT_EQ(request->itemType, Meta::BuyItemLevelRequest::ItemType::PrimaryWeapon);
    EXPECT_EQ(request->level, 1);
    EXPECT_EQ(request->price, 1200u);
    EXPECT_EQ(account.SoftCurrency(), 800);
    EXPECT_EQ(steps.back(), "bought");
    EXPECT_EQ(PlayerPrefs::GetInt("SoftSpentSinceLastPremiumPurchase"), 1200);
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

// A placement as the shop's collection would hold it.
template <class Placement>
Placement& Sell(int id) {
    Placement& placement = Engine::ConfigAsset::Create<Placement>();
    placement.id = id;
    return placement;
}

TEST_F(AccountOperationsTest, WhatIsSoldDecidesWhatIsAsked) {
    const auto buy = [this](const PurchaseData& data) {
        account.BuyProductPlacement(
            data, [this](const Account::Rewards&) { steps.push_back("bought"); },
            [this](auto) { steps.push_back("refused"); });
    };
    StarterKit& starterKit = Sell<StarterKit>(70);
    starterKit.SetRewards(Data::HeroId(2), Data::WeaponId(3), {}, {});
    buy(starterKit.GetPurchaseData());
    EXPECT_EQ(meta.Answer<Meta::BuyCustomKitRequest>([](auto&) {})->weaponId, Data::WeaponId(3));

    KitSet::Set set{.quantity = 5, .basePrice = {Meta::Currency::Hard, 50}, .salePrice = {Meta::Currency::Hard, 40}};
    set.parentKitSet = &Sell<KitSet>(71);
    buy(set.GetPurchaseData());
    const auto kitSet = meta.Answer<Meta::BuyKitSetRequest>([](auto&) {});
    EXPECT_EQ(kitSet->amount, 5);
    EXPECT_EQ(kitSet->price, 40u);
    EXPECT_EQ(PlayerPrefs::GetInt("HardSpentSinceLastPremiumPurchase"), 40);

    IntelSet intel;
    intel.quantity = 9;
    intel.basePrice = {Meta::Currency::RareIntel, 3};
    intel.parentIntel = &Sell<Intel>(72);
    buy(intel.GetPurchaseData());
    EXPECT_EQ(meta.Answer<Meta::BuyIntelsRequest>([](auto&) {})->currency, Meta::Currency::RareIntel);
    EXPECT_EQ(std::ranges::count(steps, "bought"), 3);

    buy(Sell<ClubPass>(73).GetPurchaseData()); // the server hears of it from the store
    EXPECT_EQ(std::ranges::count(steps, "bought"), 4);
    buy(Sell<GachaKitData>(74).GetPurchaseData()); // the player has no record of it
    EXPECT_EQ(std::ranges::count(steps, "refused"), 1);
}

TEST_F(AccountOperationsTest, IntelIsConvertedAtThePriceOfItsSet) {
    IntelSet set;
    set.rarity = Meta::ItemRarity::Epic;
    for (const auto currency : {Meta::Currency::RareIntel, Meta::Currency::Soft}) {
        set.basePrice = {currency, 4};
        account.ConvertIntels(set, 3);
        const auto request = meta.Answer<Meta::ConvertIntelsRequest>([](auto&) {});
        EXPECT_EQ(request->desiredIntels.amount, 3);
        const bool isIntel = currency != Meta::Currency::Soft;
        EXPECT_EQ(request->softCurrencyToSpent, isIntel ? 0u : 12u);
        ASSERT_EQ(request->intelsToSpent.size(), isIntel ? 1u : 0u);
        if (isIntel)
            EXPECT_EQ(request->intelsToSpent[0].amount, 12);
    }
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
