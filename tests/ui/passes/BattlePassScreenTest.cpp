/*
 * Plays through the battle pass screen as a player would: it clicks by path, reads texts, dialogs
 * and popups, and compares the account before and after. A test sets the state of the pass in
 * Served(), and Tell() has to follow before the menus are looked at again. The account member
 * refers to the live singleton, so balances and levels are copied before the click that changes
 * them. Some tests change the state while a popup or question is open, to see that it keeps up or
 * is refused.
 */
#include "account/Account.h"
#include "account/Passes.h"
#include "config/MovedConfiguration.h"
#include "content/look/UIConfig.h"
#include "engine/json/FieldsJson.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/PassMessages.h"
#include "progression/passes/PassConfigs.h"
#include "progression/passes/PassInfo.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/products/PassProducts.h"
#include "ui/ServedMenus.h"

using namespace Game;
using testing::Contains, testing::HasSubstr, testing::IsSupersetOf;

namespace {

// Of a pass whose levels need 30 enemies each, the player has reached the third.
struct BattlePassScreenTest : ServedMenus {
    BattlePassScreenTest() {
        Served().battlePass.progress = 65;
        Tell();
        UIManager::Instance()->ActivateBattlePassScreen();
        Settle();
        Click("PassPopup/Body/Close"); // explains the pass, the first time
    }

    const Account& account = Account::Instance();
};

TEST_F(BattlePassScreenTest, WhatIsEarnedIsClaimed) {
    ASSERT_EQ(Screen(), "BattlePassScreen") << Dialog();
    EXPECT_THAT(Texts(), Contains("BATTLE PASS"));
    // Both are copied first, because the claim changes the balance and empties the list. Only with
    // more than one reward ready can a press that claims them all be told from one that claims
    // level 1 alone.
    const std::int64_t cash = account.SoftCurrency();
    const std::size_t ready = account.GetBattlePassInfo()->readyToClaimBasicRewards.size();
    ASSERT_GT(ready, 1u);
    Click("Level1/Basic/Claim", 2); // in a hurry
    EXPECT_EQ(Screen(), "KitOpeningScreen");
    EXPECT_GE(account.SoftCurrency(), cash + 400);
    SeeRewards();
    EXPECT_EQ(Screen(), "BattlePassScreen");
    EXPECT_TRUE(account.GetBattlePassInfo()->readyToClaimBasicRewards.empty());
    // One request for each reward that was ready: the button of level 1 claims the others as well,
    // and the second press adds none.
    EXPECT_EQ(server.Count<Meta::ClaimBattlePassRewardRequest>(), static_cast<int>(ready)) << "each once";
}

TEST_F(BattlePassScreenTest, ArrowsLeadToWhatWaitsOutOfSight) {
    Served().battlePass.progress = 600;
    Tell();
    Settle();
    Click("List/NewsAfter");
    Click("List/NewsBefore");
}

TEST_F(BattlePassScreenTest, TheElitePassIsBoughtAndThenLevels) {
    Click("BattlePassScreen/ElitePass");
    // The popup is already open when the price changes. The JSON names the extra price alone and
    // is read into the existing product, and after MoveConfiguration() the open popup has to show
    // 460.
    Engine::FromJson(Engine::Json::Parse(R"({ "extraPrice": { "_value": 460 } })"),
                     *ProductPlacementCollection::Instance().GetItems<EliteBattlePass>().front());
    MoveConfiguration();
    EXPECT_THAT(Texts("ElitePassPopup"), Contains(HasSubstr("460"))) << "as newer configuration says";
    const std::int64_t gold = account.HardCurrency();
    Click("ElitePassPopup/Body/Extra/Buy");
    EXPECT_THAT(Dialog(), testing::AllOf(HasSubstr("5 LEVELS"), HasSubstr("ENDS IN")));
    Click("Body/Confirm");
    ASSERT_TRUE(account.GetBattlePassInfo()->hasElite);
    EXPECT_EQ(account.HardCurrency(), gold - 460);
    // Read after the pass is bought, since that purchase brings 5 levels itself. Read earlier, the
    // comparison below could hold without the second purchase.
    const int level = account.GetBattlePassInfo()->currentObjectiveInfo.levelId;
    Click("BattlePassScreen/Levels");
    Click("Body/Confirm");
    EXPECT_GT(account.GetBattlePassInfo()->currentObjectiveInfo.levelId, level);
}

TEST_F(BattlePassScreenTest, ThePassThatHeWasAskedAboutIsBoughtOrNone) {
    const std::int64_t gold = account.HardCurrency();
    const int end = ScheduleConfig::Instance().GetCurrentTimeBounds<BattlePass>().endTimestamp;
    // Advance() takes a span, so the way to the end is computed from the server's present time,
    // here and again below. The question is asked 7000 before the end and confirmed 10 after it,
    // when it must no longer cost any gold.
    Advance(end - server.Now() - 7000);
    Click("BattlePassScreen/ElitePass");
    Click("ElitePassPopup/Body/Normal/Buy");
    ASSERT_THAT(Dialog(), testing::AllOf(HasSubstr("400"), HasSubstr(UIConfig::Instance().RedColorHex())));
    Advance(end - server.Now() + 10);
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "This is no longer on sale.");
    EXPECT_EQ(account.HardCurrency(), gold);
}

TEST_F(BattlePassScreenTest, ThePassThatHeBoughtOnAnotherDeviceIsNoLongerSold) {
    Click("BattlePassScreen/ElitePass");
    ASSERT_EQ(Popup(), "ElitePassPopup");
    Served().battlePass.isElite = true;
    Tell();
    EXPECT_EQ(Popup(), "");
}

TEST_F(BattlePassScreenTest, OnlyLevelsThatAreLeftAreSold) {
    const auto& levels = account.GetBattlePassInfo()->passData->levels;
    // Sets the progress to exactly what the first levels need together, tells it and opens the
    // popup. With 30 for each level, reach(2) gives 60: two are done and the third is at zero. It
    // replaces the progress, so calls don't build on each other.
    const auto reach = [&](std::size_t level) {
        int points = 0;
        for (std::size_t i = 0; i < level; ++i)
            points += levels[i].requiredProgressDelta;
        Served().battlePass.progress = static_cast<std::uint16_t>(points);
        Tell();
        Click("BattlePassScreen/ElitePass");
    };
    reach(levels.size() - 2);
    EXPECT_THAT(Texts("ElitePassPopup/Body/Extra"), Contains(HasSubstr("3 levels"))) << "with the extra one";
    Served().battlePass.progress += levels[levels.size() - 2].requiredProgressDelta; // on another device
    Tell();
    EXPECT_THAT(Texts("ElitePassPopup/Body/Extra"), Contains(HasSubstr("2 levels")));
    Click("ElitePassPopup/Body/Close");
    reach(levels.size());
    EXPECT_THAT(Texts("ElitePassPopup/Body"), testing::Not(Contains(HasSubstr("levels"))));
    Click("ElitePassPopup/Body/Normal/Buy");
    Click("Body/Confirm");
    EXPECT_THAT(Texts("BattlePassScreen"), testing::Not(Contains(HasSubstr("levels for"))));
    // From the full sum this takes the last level's points and one more, so the last but one lacks
    // a single point. That one, the last and the extra one are for sale: three levels.
    Served().battlePass.progress -= levels.back().requiredProgressDelta + 1;
    Tell();
    Click("BattlePassScreen/Levels");
    const std::int64_t gold = Served().hardCurrency;
    // Now only one point is missing from the full sum, which leaves the last level and the extra
    // one. The open question was asked for three, so it is refused, and a new one says two.
    Served().battlePass.progress += levels.back().requiredProgressDelta;
    Tell();
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "This is no longer on sale.") << "he would pay as much for fewer";
    EXPECT_EQ(Served().hardCurrency, gold);
    Click("Body/Ok");
    Click("BattlePassScreen/Levels");
    EXPECT_THAT(Dialog(), HasSubstr("2 LEVELS"));
}

TEST_F(BattlePassScreenTest, TheLevelBeyondTheLastOneIsAGoalToo) {
    const BattlePass& pass = *account.GetBattlePassInfo()->passData;
    Meta::Account::BattlePass& own = Served().battlePass;
    own.isElite = true;
    // These 12 points go beyond what all levels need together. As both rows are marked as claimed
    // below, only the extra level is still in progress.
    own.progress = 12;
    for (const BattlePass::Level& level : pass.levels) {
        own.progress = static_cast<std::uint16_t>(own.progress + level.requiredProgressDelta);
        own.claimedLevelIds.push_back(static_cast<std::uint8_t>(level.id));
        own.claimedEliteLevelIds.push_back(static_cast<std::uint8_t>(level.id));
    }
    // Looks at the pass screen first and ends on the start screen, which the checks of the offer
    // between the calls rely on.
    const auto expect = [this](const char* onPage, const char* onStart, const char* listed) {
        Tell();
        UIManager::Instance()->ActivateBattlePassScreen();
        Settle();
        EXPECT_THAT(Texts("BattlePassScreen"), Contains(HasSubstr(onPage)));
        EXPECT_THAT(Texts("BattlePassScreen/List"), Contains(listed));
        UIManager::Instance()->ActivateStartScreen();
        Settle();
        EXPECT_THAT(Texts("Offers/BattlePass"), Contains(onStart));
    };
    // The extra level needs 50: 12 are there and 38 are missing. Adding those 38 fills it, and its
    // reward waits.
    expect("38 more enemies", "12 / 50", "16");
    own.progress += 38;
    expect("reached the last level", "Rewards", "16");
    EXPECT_THAT(Texts("Offers/BattlePass"), testing::Not(Contains("Next"))) << "it would shine through when it is dim";
    own.claimedLevelIds.push_back(static_cast<std::uint8_t>(pass.extraLevelCycle.front().id));
    expect("reached the last level", "Complete", "1"); // nothing leads him further
    EXPECT_THAT(Texts("Offers/BattlePass"), Contains(std::to_string(pass.levels.size() + 1))) << "he has it, too";
}

TEST_F(BattlePassScreenTest, AFinishIsNotTakenForAWeapon) {
    Click("Level1/Elite/Look");
    EXPECT_THAT(Texts("EquipmentPopup"), testing::ElementsAre("Neon Rain", HasSubstr("not a weapon")));
}

TEST_F(BattlePassScreenTest, WhoHasAllThatIsFreeIsOfferedTheRest) {
    // To look at the dearer one doesn't change the offer's price.
    Click("BattlePassScreen/ElitePass");
    Click("ElitePassPopup/Body/Extra/Buy");
    Click("DialogMessage/Body/Close");
    Click("ElitePassPopup/Body/Close");
    const int last = account.GetBattlePassInfo()->passData->levels.back().id;
    for (const BattlePass::Level& level : account.GetBattlePassInfo()->passData->levels)
        if (level.id != last)
            Served().battlePass.claimedLevelIds.push_back(static_cast<std::uint8_t>(level.id));
    Served().battlePass.progress = 500;
    Tell();
    const auto open = [this] {
        UIManager::Instance()->ActivateStartScreen();
        Settle();
        UIManager::Instance()->ActivateBattlePassScreen();
        Settle();
    };
    open();
    Click(Engine::Format("Level{0}/Basic/Claim", last));
    SeeRewards();
    EXPECT_EQ(Popup(), "OfferPopup");
    Click("OfferPopup/No");

    // Declining isn't final: the next visit, by way of the start screen, offers the pass again,
    // still for 400.
    open();
    const std::int64_t gold = account.HardCurrency();
    EXPECT_THAT(Texts("OfferPopup"), Contains(HasSubstr("400")));
    Click("OfferPopup/Buy");
    Click("Body/Confirm");
    EXPECT_EQ(account.HardCurrency(), gold - 400);
    EXPECT_TRUE(account.GetBattlePassInfo()->hasElite);
}

TEST_F(BattlePassScreenTest, TheFirstCollectibleWeaponIsExplained) {
    // 130 is four levels of 30 and 10 more, so the fifth, whose reward he looks at, is the current
    // one.
    Served().battlePass.progress = 130;
    Served().battlePass.isElite = true;
    Tell();
    Click("Level5/Elite/Look");
    SeeRewards();
    EXPECT_EQ(Screen(), "BattlePassScreen");
    EXPECT_EQ(Popup(), "FeaturePopup");
    EXPECT_THAT(Texts("FeaturePopup"), Contains("Collectible weapons"));
}

TEST_F(BattlePassScreenTest, ThePassIsExplained) {
    Click("BattlePassScreen/Info");
    EXPECT_EQ(Popup(), "PassPopup");
    EXPECT_THAT(Texts("PassPopup"), IsSupersetOf({HasSubstr("BATTLE PASS"), HasSubstr("a second row of rewards")}));
    Click("PassPopup/Body/Close");
    EXPECT_EQ(Popup(), "");
}

} // namespace
