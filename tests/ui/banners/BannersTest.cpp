/*
 * Checks the cards on the start screen that recommend something: what they praise, where a click
 * on them leads and how they take turns. Each test logs in through ServedMenus, changes the
 * account by Served, sends it with Tell and then reads the texts below a named part of the screen
 * or asks RecommendationLogic directly. Cards change with time, so tests wait with RunUntil for a
 * text rather than expect it at once.
 */
#include "account/Account.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "content/weapons/WeaponData.h"
#include "engine/assets/Assets.h"
#include "engine/base/Bytes.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIText.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ProgressionMessages.h"
#include "ui/Films.h"
#include "ui/ServedMenus.h"
#include "ui/banners/BannerRotationConfig.h"
#include "ui/banners/RecommendationBanners.h"
#include "ui/banners/RecommendationLogic.h"

using namespace Game;

namespace {

struct BannersTest : ServedMenus {};

TEST_F(BannersTest, LeadToWhatTheyRecommend) {
    const std::int64_t cash = Account::Instance().SoftCurrency();
    Click("Your reward", 2); // in a hurry
    EXPECT_EQ(Screen(), "KitOpeningScreen");
    SeeRewards();
    EXPECT_GT(Account::Instance().SoftCurrency(), cash);
    EXPECT_EQ(server.Count<Meta::ClaimPeriodicRewardRequest>(), 1);
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_THAT(Texts("LeftTop"), testing::IsSupersetOf({"Your reward", "3h 59m"})) << "when the next one comes";
    EXPECT_TRUE(RunUntil([] { return !std::ranges::count(Texts(), "Your reward"); }, 15)) << "until then";
}

TEST_F(BannersTest, PraiseSomethingElseOnceTheRewardWasClaimedOnAnotherDevice) {
    EXPECT_THAT(Texts("LeftTop"), testing::Contains("Your reward"));
    Served().claimedPeriodicRewards = 20;
    Served().secondsUntilPeriodicReward = 5000;
    Tell();
    EXPECT_THAT(Texts("LeftTop"), testing::Not(testing::AnyOf(testing::IsEmpty(), testing::Contains("Your reward"))));
}

// The pointer is put on the card only once its fading has begun, below an opacity of 0.9. Three
// seconds later it has to be fully opaque again, so the pointer not only stops the fading but
// undoes it.
TEST_F(BannersTest, StayForWhoComesToThemAsTheyFadeOut) {
    Served().claimedPeriodicRewards = 20;
    Served().secondsUntilPeriodicReward = 5000;
    Tell();
    const auto& card =
        UIManager::Instance()->GetSceneObject().GetComponentInChildren<UI::BannerItemView>(true)->GetTransform();
    ASSERT_TRUE(RunUntil([&] { return Engine::CanvasGroup::Above(card).alpha < 0.9f; }, 30));
    const Engine::Vector3 place = card.WorldPosition();
    Engine::Input::TellMouse({place.x, place.y});
    world.Run(3);
    EXPECT_EQ(Engine::CanvasGroup::Above(card).alpha, 1);
}

TEST_F(BannersTest, BringWhatWasEarnedBySpending) {
    Served().vipShops = {{.id = Data::VipShopId(1), .spendingCurrency = 10}};
    Tell();
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, -1, true);
    Settle();
    Click("Navigation/Home");
    Click("Your reward"); // he saw it first, so that it still stands there
    SeeRewards();
    Click("GoldShopBanner");
    SeeRewards();
    EXPECT_EQ(Account::Instance().VipCurrency(), 2);
    EXPECT_EQ(Screen(), "StartScreen");
}

TEST_F(BannersTest, ShowAllThatCanBeClaimedInTurn) {
    LetConfigurationRest(); // each news begins the cards' turns anew
    Served().vipShops = {{.id = Data::VipShopId(1), .spendingCurrency = 10}};
    Tell();
    // The cards show one thing at a time, so each reward gets up to sixty seconds to have its
    // turn.
    const auto comes = [&](std::string_view text) {
        return RunUntil([&] { return std::ranges::count(Texts("LeftTop"), text) > 0; }, 60);
    };
    for (const char* reward : {"Your reward", "Captain’s Cabin"})
        EXPECT_TRUE(comes(reward)) << reward;
    UIManager::Instance()->ActivateFriendsScreen(0);
    world.Run(30);
    Click("Navigation/Home");
    EXPECT_THAT(Texts("LeftTop"), testing::Contains("Your reward"));
}

TEST_F(BannersTest, PraiseNothingThatThePlayerHas) {
    // Finds the praised weapon by comparing the banner's texts with the full name of each weapon
    // that can be equipped. Null means that none of them is named there now, which is what the
    // wait below relies on.
    const auto praised = []() -> const WeaponData* {
        const std::vector<std::string> texts = Texts("UpgradeBanner");
        for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetEquippableWeapons())
            if (std::ranges::count(texts, weapon->GetFullFormattedName(true)))
                return weapon;
        return nullptr;
    };
    Served().softCurrency = 100'000;
    // Each weapon he owns is put at its highest level, the number of its upgrades, so that only a
    // weapon he lacks is left to be praised.
    for (auto* weapons : {&Served().primaryWeapons, &Served().secondaryWeapons})
        for (auto& weapon : *weapons) // an upgrade would be praised, too
            weapon.level = static_cast<std::uint8_t>(WeaponIdExtensions::GetData(weapon.id)->upgrades.size());
    Tell();
    ASSERT_TRUE(RunUntil([&] { return praised() != nullptr; }, 200));
    EXPECT_THAT(Texts("UpgradeBanner"), testing::Contains("You can afford this"));
    // Asked again after the wait, since the lambda reads the banner as it stands. The weapon then
    // goes into the list of its own kind, primary or secondary, as if he had bought it.
    const WeaponData* weapon = praised();
    (weapon->IsPrimary() ? Served().primaryWeapons : Served().secondaryWeapons)
        .push_back({.id = weapon->WeaponId(), .level = 1});
    Tell();
    EXPECT_NE(praised(), weapon);
}

TEST_F(BannersTest, RecommendAWeaponAtItsSalePrice) {
    const WeaponData* weapon = WeaponIdExtensions::GetData(Data::WeaponId(49));
    Served().softCurrency = weapon->SalePrice().Value(); // too little without the sale
    Tell();
    const auto gear = UI::RecommendationLogic::Gear();
    const auto found = std::ranges::find(gear, weapon, &UI::Recommendation::weapon);
    ASSERT_NE(found, gear.end());
    EXPECT_EQ(found->price, weapon->SalePrice());
}

TEST_F(BannersTest, RecommendUpgradesThatThePlayerCanBuy) {
    const auto& all = WeaponsDataCollection::Instance().GetPrimaryWeapons();
    // It has to be locked, so that adding it below doesn't make it a duplicate, and to have more
    // than one upgrade, because upgrades[1] is used. A weapon at level 1 has upgrades[1] as its
    // next step: the index is the level it has now.
    const WeaponData* other = *std::ranges::find_if(all, [](const WeaponData* weapon) {
        return !weapon->ActualAccountData().isUnlocked && weapon->upgrades.size() > 1;
    });
    Served().primaryWeapons.push_back({.id = other->WeaponId(), .level = 1});
    Served().softCurrency = other->upgrades[1].softPrice;
    Tell();
    const auto isRecommended = [other] {
        return std::ranges::count(UI::RecommendationLogic::Gear(), other, &UI::Recommendation::weapon) > 0;
    };
    EXPECT_TRUE(isRecommended());
    // This is the configuration itself and not a copy, so the recommendation changes with the next
    // call. The level is set back to 0 before the rating is raised, so that each of the two limits
    // is tested alone.
    auto& next = WeaponIdExtensions::GetData(other->WeaponId())->upgrades[1];
    next.minPlayerLevel = 90;
    EXPECT_FALSE(isRecommended()) << "he couldn't buy it";
    next.minPlayerLevel = 0;
    next.minPlayerRating = 50'000;
    Tell();
    EXPECT_FALSE(isRecommended());
}

TEST_F(BannersTest, TellThatTheCrateOfFilmsIsFull) {
    Films::Begin();
    Served().randomAdsKitCounter = 5;
    Tell();
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, -1, true);
    Settle();
    Click("Navigation/Home");
    EXPECT_THAT(Texts("LuckyKitBanner"), testing::Contains("Claim it!"));
    Click("LuckyKitBanner");
    EXPECT_THAT(Texts("SurpriseCrate"), testing::Contains("Claim"));
}

TEST_F(BannersTest, SayAllThatTheyHaveToSay) {
    auto& card = *UIManager::Instance()->GetSceneObject().GetComponentInChildren<UI::BannerItemView>(true);
    for (const UI::Recommendation& offer : UI::RecommendationLogic::Offers()) {
        card.SetData(offer);
        world.Run(0.1);
        for (const char* label : {"Description", offer.banner ? "Cost/Price" : "Title"}) {
            const auto& text = *card.GetTransform().Find(label)->GetComponent<Engine::UIText>();
            if (!text.IsActiveSelf()) // the kit has a description of its own
                continue;
            // Spaces are left out because they needn't be drawn. A text cut short for want of room
            // would yield fewer pieces than it has letters; more pieces than letters are allowed.
            const auto letters = std::ranges::count(Engine::ToUtf16(text.GetText()), true,
                                                    [](char16_t letter) { return letter != ' '; });
            EXPECT_GE(std::ssize(text.CachedTextGenerator().Pieces()), letters) << text.GetText();
        }
    }
}

// The server's configuration may name banners, and places for them, that this client doesn't have.
struct NewerBannersTest : ServedMenus {
    NewerBannersTest()
        : ServedMenus([](AccountServer&) {
              using namespace BannerRotationSystem;
              // Runs before the game starts. The first pool gets an empty banner at its front;
              // then a copy of that pool is appended with the strategy 7, which this client has no
              // name for. The known banners stay behind the empty one and have to appear all the
              // same.
              auto& pools = Engine::Assets::Load<BannerRotationConfig>("ui/BannerRotation")->_bannerPools;
              pools.front()._banners.insert(pools.front()._banners.begin(), BannerRotationSystem::BannerData());
              pools.push_back(pools.front());
              pools.back()._distributionStrategyBySlot = static_cast<BannerBehavioralStrategy>(7);
          }) {}
};

TEST_F(NewerBannersTest, LeaveTheOthersWhereTheyAre) {
    EXPECT_THAT(Texts(), testing::Contains("Your reward"));
    EXPECT_THAT(world.Errors(), testing::Each(testing::HasSubstr("It is not possible to define a slot")));
}

} // namespace
