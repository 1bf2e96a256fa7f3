/*
 * Plays through the screens that lay out rewards in cells: the draw, the VIP shop, the square with
 * the levels behind it, and the marathon. The tests click as a player does and compare the screen
 * with two accounts, the server's, reached through Served(), and the client's, which lags behind
 * until Tell() or the server's own messages bring it up to date. That gap is used on purpose to
 * play a purchase on another device. Others cut the line in the middle of a purchase, check dots
 * and alerts, or measure how far drawn models reach.
 */
#include "account/Account.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "core/settings/LocalSettings.h"
#include "engine/device/Storage.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/scene/Scene.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/UIImage.h"
#include "guide/Alerts.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ProgressionMessages.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Rewards.h"
#include "shop/VipShopData.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/RewardSquareData.h"
#include "ui/ServedMenus.h"
#include "ui/banners/RecommendationLogic.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/EquipmentRendererPopup.h"
#include "ui/shop/GachaScreen.h"
#include "ui/shop/ShopCard.h"

using namespace Game;
using testing::AllOf, testing::Contains, testing::HasSubstr;

namespace {

struct RewardGridScreenTest : ServedMenus {
    // back is the screen to which the player must return. A failed ASSERT ends this helper but not
    // the test that called it, so later clicks may fail as well.
    void TakeRewards(std::string_view back) {
        ASSERT_EQ(Screen(), "KitOpeningScreen") << Dialog();
        SeeRewards();
        EXPECT_EQ(Screen(), back);
    }
    // Opens at the tree's default node, so that Buy can be pressed at once without picking a cell.
    void OpenVipShop() {
        const VipShopData& shop = VipShopData::CurrentInstance();
        UIManager::Instance()->ActivateVipShopScreen(shop, shop.VipShopTree().GetDefaultNodeId());
        Settle();
    }
    // Prepare Served() before the call, as it is told here; the callers have cell 4 bought by
    // then. The dialog is left open for the caller to confirm.
    void AskForLadybird() {
        Tell();
        UIManager::Instance()->ActivateRewardSquareScreen();
        Settle();
        Click("Cell5/Button");
        Click("RewardSquareScreen/Buy");
        EXPECT_THAT(Dialog(), HasSubstr("LADYBIRD"));
    }
    // How far what is drawn reaches from the middle to a side, which is at 1.
    static float BreadthOf(const Engine::RawImage& image) {
        // The cast is unchecked and relies on the image showing a render texture or nothing. With
        // nothing drawn the picture is null and the result 0, which is why callers ask for a lower
        // bound too.
        const auto* texture = static_cast<const Engine::RenderTexture*>(image.GetTexture());
        const Engine::Picture* picture = texture ? texture->Drawn() : nullptr;
        float side = 0;
        for (std::size_t i = 0; picture && i < picture->solids.size(); ++i) {
            // Takes each solid as a box with edges of 1 before its matrix: the distance of its
            // centre from the middle, plus half of what its own x and z axes add sideways, divided
            // by the centre's w. A centre at 0.2 with axes of 0.4 and 0.2 gives 0.2 + 0.3 = 0.5
            // for w = 1. The y axis doesn't enter.
            const auto& seen = (picture->view * picture->solids[i].place).m;
            side = std::max(side, (std::abs(seen[12]) + (std::abs(seen[0]) + std::abs(seen[8])) / 2) / seen[15]);
        }
        return side;
    }

    Account& account = Account::Instance();
};

TEST_F(RewardGridScreenTest, ADrawIsFreeOnceAndThenPaid) {
    auto& kit = *ProductPlacementCollection::Instance().GetItem<GachaKitData>(17);
    // In 8 bits 301 would turn into 45, so the larger ids show up a place that keeps too few bits;
    // the check for more than 300 below relies on this.
    for (GachaReward& reward : kit.rewards)
        reward.id += 300;                                                // new ones have any number up to 65534
    UIManager::Instance()->ActivateUINode(Data::UINavigationNodeId(62)); // by a link, which names no kit
    Settle();
    EXPECT_THAT(Texts("Plan"), testing::IsSupersetOf({HasSubstr("%"), HasSubstr("Ladybird (Weapon skin)")}));
    const auto& page = Engine::Scenes::FindObject<UI::GachaScreen>()->GetTransform();
    EXPECT_FALSE(page.Find("Plan")->GetComponent<Engine::ScrollRect>()->MoveOn({1, -1})) << "all is seen at once";
    Click("GachaScreen/Rules");
    EXPECT_THAT(Texts("FeaturePopup"), Contains("Each reward can be drawn once."));
    Click("FeaturePopup/Close");
    const std::int64_t gold = account.HardCurrency();
    Click("GachaScreen/Buy");
    TakeRewards("GachaScreen");
    // Not equality, as the free prize may itself be gold.
    EXPECT_GE(account.HardCurrency(), gold);
    EXPECT_THAT(account.GetGachaKit(kit.GachaKitId())->purchasedIds, testing::ElementsAre(testing::Gt(300)));
    // The pick is made before the paid draw, to see that it outlasts the drawing.
    Click("Cell3/Button");
    Click("GachaScreen/Buy");
    EXPECT_THAT(Dialog(), HasSubstr("30"));
    Click("Body/Confirm");
    TakeRewards("GachaScreen");
    EXPECT_EQ(account.GetGachaKit(kit.GachaKitId())->purchasedIds.size(), 2u);
    EXPECT_TRUE(page.Find("Plan/Content/Cell3/Picked")->IsActiveInHierarchy()) << "whatever stands there now";
}

TEST_F(RewardGridScreenTest, ADrawWithNothingLeftIsNotPraised) {
    auto& draw = *ProductPlacementCollection::Instance().GetItem<GachaKitData>(17);
    const auto isPraised = [&] {
        return std::ranges::count(UI::RecommendationLogic::Offers(), &draw, &UI::Recommendation::product) > 0;
    };
    EXPECT_TRUE(isPraised());
    const auto shown = [&] {
        return UI::ShopCard::Of(draw, UI::VisualDataType::Kit).content.itemsListId;
    };
    EXPECT_EQ(shown(), draw.KitItemsListId());
    server.Give(*player, {{.type = Meta::KitRewardType::WeaponSkin, .weaponSkinId = Data::WeaponSkinId(3)}});
    Settle();
    EXPECT_EQ(shown(), Data::KitItemsListId(42)) << "he can't win again what he has";
    // Written straight into the served account, as if all had been drawn; the casts bring the ids
    // to the 16 bits used there.
    for (const GachaReward& reward : draw.rewards)
        Goods::Of(Served().gachaKits, static_cast<std::uint16_t>(draw.id))
            .purchasedIds.push_back(static_cast<std::uint16_t>(reward.id));
    Tell();
    EXPECT_FALSE(isPraised());
}

TEST_F(RewardGridScreenTest, ASquareIsPraisedForAsLongAsItGivesSomething) {
    const RewardSquareData& square = RewardSquareData::CurrentInstance();
    const auto isPraised = [] {
        return std::ranges::any_of(UI::RecommendationLogic::Offers(), [](const UI::Recommendation& offer) {
            return dynamic_cast<const RewardSquareKitData*>(offer.product);
        });
    };
    for (const auto& cell : square.RewardCells())
        Served().rewardSquare->purchasedCellIds.push_back(cell.Id());
    // With this id the list is one longer than the square, so a comparison of sizes would mislead.
    Served().rewardSquare->purchasedCellIds.push_back(999); // which newer configuration lacks
    auto& behind = Goods::Of(Served().rewardPasses, square.RewardPassDataId());
    // Levels 1 and 2 are taken and 600 is enough for the third, so one thing is still to be had
    // until level 3 joins the claimed ones.
    behind = {.id = square.RewardPassDataId(), .progress = 600, .rows = {{.rowId = 1, .claimedLevelIds = {1, 2}}}};
    Tell();
    EXPECT_TRUE(isPraised()) << "the last level behind it";
    behind.rows.front().claimedLevelIds.push_back(3);
    Tell();
    EXPECT_FALSE(isPraised());
}

TEST_F(RewardGridScreenTest, NobodyStaysWhereNothingIsForHim) {
    LetConfigurationRest(); // with the next one, the server would give the kit out again
    Served().gachaKits.clear();
    Tell();
    // The page is asked for although the account has no such kit any more; the player has to end
    // on the start screen.
    UIManager::Instance()->ActivateGachaScreen(ProductPlacementCollection::Instance().GetItem<GachaKitData>(17));
    Settle();
    EXPECT_EQ(Screen(), "StartScreen");
}

TEST_F(RewardGridScreenTest, TheVipShopOpensStepByStep) {
    const VipShopData& shop = VipShopData::CurrentInstance();
    Served().vipShops.front().vipCurrency = 100;
    Tell();
    OpenVipShop();
    ASSERT_EQ(Screen(), "VipShopScreen") << Dialog();
    // Ids of nodes in the tree. The plans share the opening look of the whole tree by pointer, the
    // crate brings another.
    constexpr int plans = 2, crate = 3;
    const auto* usual = &shop.VipShopTree().KitOpeningData();
    EXPECT_EQ(shop.VipShopTree().GetNode(plans)->GetPurchaseData().kitOpeningScreenData, usual);
    EXPECT_NE(shop.VipShopTree().GetNode(crate)->GetPurchaseData().kitOpeningScreenData, usual)
        << "it opens as it looks";
    const int first = shop.VipShopTree().Nodes().front().id;
    Click("VipShopScreen/Buy"); // free
    TakeRewards("VipShopScreen");
    EXPECT_TRUE(account.GetVipShop(shop.VipShopId()).IsNodePurchased(first));
    Click("Cell2/Button");
    Click("VipShopScreen/Buy");
    EXPECT_THAT(Dialog(), HasSubstr("30")) << "so many plans";
    Click("Body/Confirm");
    TakeRewards("VipShopScreen");
    // The free node took nothing and the plans cost 20 of the 100.
    EXPECT_EQ(account.GetVipShop(shop.VipShopId()).currency, 80);
    EXPECT_THAT(Texts("VipShopScreen"), Contains("Claimed"));
}

TEST_F(RewardGridScreenTest, WhatIsFreeHasItsDotUntilItIsTaken) {
    const auto hasDot = [](int card) {
        return PPIDExtensions::GetData(Data::PPID(card))->HasAlert();
    };
    constexpr int cabin = 27, sevenDays = 30;
    EXPECT_TRUE(hasDot(sevenDays) && hasDot(cabin));
    OpenVipShop();
    // Time enough to have looked at the page; a free reward keeps its card's dot all the same.
    world.Run(3);
    EXPECT_TRUE(hasDot(cabin)) << "he has only looked";
    Click("VipShopScreen/Buy");
    TakeRewards("VipShopScreen");
    EXPECT_FALSE(hasDot(cabin));
    Served().vipShops.front().spendingCurrency = 200;
    Tell();
    EXPECT_TRUE(hasDot(cabin)) << "diamonds for what he spent";
    Click("Diamonds/Claim");
    TakeRewards("VipShopScreen");
    world.Run(3);
    // One day taken just now, so the next isn't ready and the card has nothing to offer.
    Served().activeMarathon->claimedRewardsCount = 1;
    Served().activeMarathon->lastRewardClaimTime = static_cast<std::uint32_t>(server.Now());
    Tell();
    EXPECT_FALSE(hasDot(sevenDays));
}

TEST_F(RewardGridScreenTest, TheVipShopTellsWhatHeCanHaveAndWhatIsNew) {
    // Finds a cell by its object's name among those in the scene. A cell that isn't there also
    // gives false, so a negative check alone doesn't prove that it exists.
    const auto isShown = [](const char* cell, const char* sign) {
        for (const auto* view : Engine::Scenes::FindObjects<UI::RewardCellView>())
            if (view->GetSceneObject().name == cell)
                return view->GetTransform().Find(sign)->GetSceneObject().IsActiveSelf();
        return false;
    };
    OpenVipShop();
    EXPECT_TRUE(isShown("Cell1", "Alert")); // free
    world.Run(2);
    EXPECT_FALSE(isShown("Cell1", "Alert"));
    // The same account arrives again and must not bring the alert back.
    Tell();
    EXPECT_FALSE(isShown("Cell1", "Alert"));
    Click("VipShopScreen/Buy");
    TakeRewards("VipShopScreen");
    EXPECT_FALSE(isShown("Cell1", "Lock"));
    EXPECT_TRUE(isShown("Cell2", "Lock")) << "he can't pay it";
    Click("Cell2/Button");
    Click("VipShopScreen/Buy"); // where he reads so
    EXPECT_NE(Dialog(), "");
}

TEST_F(RewardGridScreenTest, WhatHeCanPayHasItsDotUntilHeHasSeenItOnce) {
    const auto dots = [] {
        return UI::AlertManager::GetAlerts<UI::VipShopAlert>().size();
    };
    Served().vipShops.front().vipCurrency = 100;
    Tell();
    const std::size_t before = dots();
    OpenVipShop();
    world.Run(3);
    const std::size_t left = dots();
    EXPECT_LT(left, before);
    server.Disconnect(*player);
    player->goneAt = 1; // long ago, so that it is he who comes back
    // A second start on the same storage folder: what has been seen must outlive the first one, or
    // the dots would be back.
    LaterStart later(server, Engine::Storage::Folder());
    EXPECT_EQ(dots(), left);
}

TEST_F(RewardGridScreenTest, WhoseLineBreaksOverAFreeCellIsNotToldThatHeMayHavePaid) {
    OpenVipShop();
    // The answer is held back, so the line breaks while the purchase is still open. As the cell
    // costs nothing, the message speaks of the lost connection and no more.
    server.Stall<Meta::BuyVipTreeNodeRequest>();
    Click("VipShopScreen/Buy");
    server.Disconnect(*player);
    Settle();
    EXPECT_EQ(Dialog(), "The connection to the server was lost.");
}

TEST_F(RewardGridScreenTest, WhatCameForSomethingOwnedIsNamedAlsoIfTheLineBrokeOverIt) {
    constexpr int ladybird = 4;
    Goods::Grant(*player, {.type = Meta::KitRewardType::WeaponSkin, .weaponSkinId = Data::WeaponSkinId(ladybird)});
    Served().vipShops.front().vipCurrency = 100;
    // Opens the way to cell 6. As the ladybird is owned already, the dialog offers 6,000 cash in
    // its place.
    Served().vipShops.front().purchasedNodes = {1, 2, 3, 4, 5};
    Tell();
    OpenVipShop();
    Click("Cell6/Button");
    Click("VipShopScreen/Buy");
    EXPECT_THAT(Dialog(), HasSubstr("6,000 CASH"));
    // Set after the dialog is up and before the confirmation, so that it catches this very
    // purchase.
    server.Stall<Meta::BuyVipTreeNodeRequest>();
    Click("Body/Confirm");
    server.Disconnect(*player);
    ASSERT_TRUE(RunUntil([&] { return player->IsOnline(); }, 30));
    Settle();
    Click("OK");
    EXPECT_THAT(Texts("VipShopScreen"), AllOf(Contains("Claimed"), Contains("6,000 cash")));
}

TEST_F(RewardGridScreenTest, WhoeverLacksDiamondsIsGivenThoseThatWaitForHim) {
    const VipShopData& shop = VipShopData::CurrentInstance();
    Served().vipShops.front().spendingCurrency = 200;
    Tell();
    OpenVipShop();
    Click("VipShopScreen/Buy"); // free
    TakeRewards("VipShopScreen");
    Click("Cell2/Button");
    // This press brings the waiting diamonds: rewards open at once, with no dialog about a price
    // in between.
    Click("VipShopScreen/Buy");
    TakeRewards("VipShopScreen");
    EXPECT_EQ(account.GetVipShop(shop.VipShopId()).currency, 40);
}

TEST_F(RewardGridScreenTest, WhoHasTakenItOnAnotherDeviceReadsSo) {
    Served().vipShops = {{.id = Data::VipShopId(1), .purchasedNodes = {1}, .spendingCurrency = 13}};
    Tell();
    OpenVipShop();
    // Not told, so the client still counts 13 while the server has 3, as after a claim elsewhere.
    Served().vipShops.front().spendingCurrency = 3;
    Click("Diamonds/Claim");
    EXPECT_EQ(Dialog(), "You have this reward already.");
    Click("OK");
    EXPECT_THAT(Texts("Diamonds"), Not(Contains("Claim")));

    Served().vipShops.front().spendingCurrency = 13;
    Tell();
    // The same gap again, now met by someone who wants to buy cell 2 and would first be given the
    // diamonds.
    Served().vipShops.front().spendingCurrency = 3;
    Click("Cell2/Button");
    Click("VipShopScreen/Buy");
    EXPECT_THAT(Dialog(), HasSubstr("more diamonds")) << "which he wanted to spend";
    Click("OK");

    Served().vipShops.front().vipCurrency = 20;
    Tell();
    // The client has 20 diamonds and believes that cell 2 can be bought; the refusal comes with
    // the confirmation.
    Served().vipShops.front().purchasedNodes = {1, 2};
    Click("VipShopScreen/Buy");
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "You have this already.");
}

TEST_F(RewardGridScreenTest, ANewRunOfTheVipShopIsLookedAtAnew) {
    auto& served = Served().vipShops.front();
    served.purchasedNodes = {1};
    Tell();
    account.MarkAvailableToPurchaseVipShopNodeAsSeen(served.id, 2);
    Tell();
    EXPECT_TRUE(account.GetVipShop(served.id).IsAvailableNodeSeen(2));
    // The node bought before is gone, which the client has to take for a new run and forget its
    // marks.
    served.purchasedNodes.clear();
    Tell();
    EXPECT_FALSE(account.GetVipShop(served.id).IsAvailableNodeSeen(2));
}

TEST_F(RewardGridScreenTest, TheOpenVipShopFollowsTheLanguage) {
    UIManager::Instance()->ActivateVipShopScreen(VipShopData::CurrentInstance(), 1);
    Settle();
    LocalSettings::Instance().SetLanguage(Meta::Language::German);
    EXPECT_THAT(Texts("VipShopScreen"), testing::IsSupersetOf({"KAPITÄNSKAJÜTE", "Diamanten"}));
}

TEST_F(RewardGridScreenTest, WhoComesBackFromTheOptionsReadsTheNewLanguage) {
    UIManager::Instance()->ActivateVipShopInfoScreen(VipShopData::CurrentInstance());
    Settle();
    // The info screen lies behind the options when the language changes, so it must renew its
    // texts on return.
    UIManager::Instance()->ActivateOptionsScreen();
    Settle();
    LocalSettings::Instance().SetLanguage(Meta::Language::German);
    UIManager::Instance()->ActivatePreviousScreen();
    Settle();
    EXPECT_THAT(Texts("VipShopInfoScreen"), testing::Contains("KAPITÄNSKAJÜTE"));
}

TEST_F(RewardGridScreenTest, EachDayOfTheMarathonPaysOnce) {
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, 30, true);
    Settle();
    Click("SevenDays/Buy");
    Click("MarathonPopup/Cell7/Button");
    EXPECT_EQ(Screen(), "KitRewardsPreviewScreen");
    Click("KitRewardsPreviewScreen/Continue");
    Settle(); // and the days are there again
    const std::int64_t cash = account.SoftCurrency();
    Click("MarathonPopup/Claim");
    TakeRewards("ShopScreen");
    EXPECT_EQ(account.SoftCurrency(), cash + 400);
    EXPECT_EQ(account.ActiveMarathon()->claimedRewardsCount, 1);
    EXPECT_GT(account.ActiveMarathon()->RewardRemainingTime(), 0);
    const std::string title = "Seven days";
    ASSERT_THAT(Texts("Cards"), testing::Contains(title));
    Served().activeMarathon.reset(); // newer configuration has ended it
    Tell();
    EXPECT_THAT(Texts("Cards"), testing::Not(testing::Contains(title)));
}

TEST_F(RewardGridScreenTest, WhoHasTakenADayElsewhereCanStillLookAtTheOthers) {
    const auto hasDot = [] {
        const auto& screen = UIManager::Instance()->CurrentScreen()->GetTransform();
        return screen.Find("Offers/Marathon/Ready/Alert")->IsActiveInHierarchy();
    };
    Click("Offers/Marathon");
    Press(Engine::Key::Escape);
    EXPECT_TRUE(hasDot()) << "he has only looked";
    Click("Offers/Marathon");
    // The server knows of a claim that the client hasn't heard of, so Claim is still on show and
    // gets refused. The refusal also has to bring the client up to date, as the dot must go
    // without a Tell().
    Served().activeMarathon->claimedRewardsCount = 1;
    Served().activeMarathon->lastRewardClaimTime = static_cast<std::uint32_t>(server.Now());
    Click("MarathonPopup/Claim");
    EXPECT_EQ(Dialog(), "You have this reward already. The next one isn’t ready yet.");
    Click("Body/Buttons/Ok");
    EXPECT_FALSE(hasDot());
    Click("Offers/Marathon");
    EXPECT_EQ(Popup(), "MarathonPopup");
    // Starts to hide the popup; the click that follows falls into its fading and must open it
    // again.
    Game::UIManager::Instance()->PopupMessages().VisiblePopup()->Hide(false);
    Click("Offers/Marathon");
    EXPECT_EQ(Popup(), "MarathonPopup") << "also while it still faded";
}

TEST_F(RewardGridScreenTest, ACellOfTheSquareIsBought) {
    Served().softCurrency = Served().hardCurrency = 10'000;
    Tell();
    UIManager::Instance()->ActivateRewardSquareScreen();
    Settle();
    ASSERT_EQ(Screen(), "RewardSquareScreen") << Dialog();
    Click("RewardSquareScreen/Buy");
    // The test leaves open whether the picked cell asks for a confirmation and answers a dialog if
    // there is one; both currencies are filled, so either kind of price can be paid.
    if (!Dialog().empty())
        Click("Body/Confirm");
    TakeRewards("RewardSquareScreen");
    EXPECT_EQ(Served().rewardSquare->purchasedCellIds.size(), 1u);
}

TEST_F(RewardGridScreenTest, WhoCannotPayForACellReadsWhatIsInIt) {
    Served().softCurrency = 0;
    Served().rewardSquare->purchasedCellIds = {4};
    AskForLadybird();
}

TEST_F(RewardGridScreenTest, WhoHasWhatACellHoldsGetsSomethingElse) {
    Served().softCurrency = 10'000;
    Served().rewardSquare->purchasedCellIds = {4};
    server.Give(server.Player(), {{.type = Meta::KitRewardType::WeaponSkin, .weaponSkinId = Data::WeaponSkinId(4)}});
    UIManager::Instance()->ActivateRewardSquareScreen();
    Settle();
    Click("Cell5/Button");
    // Read before the purchase; the finish is owned, so gold comes instead and the sum must rise.
    const std::int64_t gold = account.HardCurrency();
    Click("RewardSquareScreen/Buy");
    EXPECT_THAT(Dialog(), HasSubstr("GOLD"));
    Click("Body/Confirm");
    TakeRewards("RewardSquareScreen");
    EXPECT_GT(account.HardCurrency(), gold);
}

TEST_F(RewardGridScreenTest, WhoGetsWhatHeIsAskedAboutDoesNotPayForIt) {
    Served().softCurrency = 10'000;
    Served().rewardSquare->purchasedCellIds = {4};
    auto& cabin = Served().vipShops.front();
    cabin.vipCurrency = 100;
    cabin.purchasedNodes = {1, 2, 4};
    Tell();
    // Confirms the open dialog, which by now offers something he has, and closes the message that
    // says so.
    const auto confirm = [this] {
        Click("Body/Confirm");
        EXPECT_EQ(Dialog(), "You have this already.");
        Click("Body/Ok");
    };
    UIManager::Instance()->ActivateVipShopScreen(VipShopData::CurrentInstance(), 3);
    Settle();
    Click("VipShopScreen/Buy");
    cabin.purchasedNodes.push_back(3); // on another device
    Tell();
    confirm();
    Click("Cell6/Button");
    Click("VipShopScreen/Buy");
    const auto giveLadybird = [this] {
        server.Give(*player, {{.type = Meta::KitRewardType::WeaponSkin, .weaponSkinId = Data::WeaponSkinId(4)}});
        Settle();
    };
    giveLadybird();
    confirm();
    EXPECT_EQ(cabin.vipCurrency, 100);

    // Takes the ladybird away again, as the square would otherwise offer a substitute and the
    // dialog wouldn't name it.
    Served().weaponSkins.clear();
    AskForLadybird();
    giveLadybird();
    confirm();
    EXPECT_EQ(Served().softCurrency, 10'000);
}

TEST_F(RewardGridScreenTest, TheWholeSquareOpensLevelsBehindIt) {
    for (Meta::Account::RewardPass& pass : Served().rewardPasses)
        for (auto& row : pass.rows)
            row.claimedLevelIds = {1, 2, 3}; // what the event's page gives has nothing to do with it
    const int last = RewardSquareData::CurrentInstance().RewardCells().back().Id();
    for (const auto& cell : RewardSquareData::CurrentInstance().RewardCells())
        if (cell.Id() != last)
            Served().rewardSquare->purchasedCellIds.push_back(cell.Id());
    // Must come after the loop above, which has marked levels 1 to 3 as claimed in the existing
    // rows: this pass gets a fresh row with nothing taken.
    Goods::Of(Served().rewardPasses, RewardSquareData::CurrentInstance().RewardPassDataId()).rows = {{.rowId = 1}};
    Tell();
    UIManager::Instance()->ActivateRewardSquareScreen();
    Settle();
    EXPECT_THAT(Texts("RewardSquareScreen"), testing::Not(Contains(HasSubstr("each")))) << "nothing is left to buy";
    Click(Engine::Format("Cell{0}/Button", last));
    Click("RewardSquareScreen/Buy");
    // Not TakeRewards, as the square isn't the next stop: a dialog about the levels comes first
    // and its confirmation leads to their page.
    SeeRewards();
    Click("Body/Confirm"); // it tells of them, once
    ASSERT_EQ(Screen(), "RewardSquareSpecialScreen");
    EXPECT_THAT(Texts("Cell1001"), Contains("Claim"));
    Click("Cell1001/Button");
    Click("RewardSquareSpecialScreen/Buy");
    TakeRewards("RewardSquareSpecialScreen");
    EXPECT_THAT(Texts("Claimed"), Contains("Claimed"));
    // The second level needs 200, which hasn't been collected yet.
    Click("Cell1002/Button");
    EXPECT_THAT(Texts("Cell1002"), Contains(HasSubstr("200"))) << "what it takes";
    EXPECT_THAT(Texts("Claimed"), testing::IsEmpty());

    auto& treasure = Goods::Of(Served().rewardPasses, RewardSquareData::CurrentInstance().RewardPassDataId());
    treasure.progress = 600;
    treasure.rows.front().claimedLevelIds = {1, 2, 3};
    Tell();
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, 21, true);
    Settle();
    for (const char* card : {"CargoPlan", "CaptainsCargo"})
        EXPECT_THAT(Texts(card), Contains("You have unloaded all that is yours"));
    Press(Engine::Key::Escape);
    ASSERT_EQ(Screen(), "RewardSquareSpecialScreen");
    // Just past the end of this square; the page on show belongs to it and must give way.
    Advance(RewardSquareData::CurrentInstance().TimeLeft() + 10);
    EXPECT_EQ(Screen(), "StartScreen") << "the next square is still empty";
}

// The last one came with newer configuration.
TEST_F(RewardGridScreenTest, AnotherCellLeavesWhatWasCollectedBehindTheSquare) {
    const RewardSquareData& square = RewardSquareData::CurrentInstance();
    for (const auto& cell : square.RewardCells())
        Served().rewardSquare->purchasedCellIds.push_back(cell.Id());
    // Leaves one cell to buy although 250 has been collected already. That is more than the 200 of
    // the second level and less than the 600 of the third, so the third must tell what it takes.
    Served().rewardSquare->purchasedCellIds.pop_back();
    Goods::Of(Served().rewardPasses, square.RewardPassDataId()).progress = 250;
    Tell();
    UIManager::Instance()->ActivateRewardSquareScreen();
    Settle();
    Click(Engine::Format("Cell{0}/Button", square.RewardCells().back().Id()));
    Click("RewardSquareScreen/Buy");
    SeeRewards();
    Click("Body/Confirm");
    EXPECT_THAT(Texts("Cell1003"), Contains(HasSubstr("600")));
}

TEST_F(RewardGridScreenTest, WhoLooksIntoAPrizeComesBackToIt) {
    UIManager::Instance()->ActivateGachaScreen(ProductPlacementCollection::Instance().GetItem<GachaKitData>(17));
    Settle();
    Click("Cell4/Button");
    const std::vector<std::string> picked = Texts("Preview");
    Click("Preview/Info");
    EXPECT_EQ(Screen(), "KitRewardsPreviewScreen");
    Press(Engine::Key::Escape);
    EXPECT_EQ(Texts("Preview"), picked);
    Click("Cell2/Button"); // shards
    Click("Preview/Info");
    EXPECT_EQ(Popup(), "EquipmentPopup");
    EXPECT_THAT(Texts("EquipmentPopup"), Contains(HasSubstr("Sable")));
    world.Run(1);
    const auto& popup = *Engine::Scenes::FindObjects<UI::EquipmentRendererPopup>().at(0);
    const auto* image = popup.GetSceneObject().GetComponentInChildren<Engine::RawImage>();
    const float side = BreadthOf(*image);
    // Rules out an empty or tiny picture, for which the upper bound would hold as well.
    EXPECT_GT(side, 0.5f);
    EXPECT_LT(side, 1) << "her long rifle is cut off";
}

// Cards have room beside them.
TEST_F(RewardGridScreenTest, GunsAndArmsAreSeenToTheirEnd) {
    std::set<std::string> seen;
    const auto look = [&] {
        world.Run(1);
        // Goes up from each image to find by name the slot it stands in; images outside the three
        // kinds are passed over.
        for (const auto* image : UIManager::Instance()->GetSceneObject().GetComponentsInChildren<Engine::RawImage>())
            for (const auto* place = image->GetTransform().GetParent(); place; place = place->GetParent())
                if (const std::string& name = place->GetSceneObject().name;
                    name == "WeaponSkin" || name == "HeroInLaurel" || name == "HeroSkin") {
                    seen.insert(name);
                    EXPECT_GT(BreadthOf(*image), 0.4f) << name;
                    EXPECT_LT(BreadthOf(*image), 1) << name;
                }
    };
    UIManager::Instance()->ActivateGachaScreen(ProductPlacementCollection::Instance().GetItem<GachaKitData>(17));
    Settle();
    look();
    ASSERT_TRUE(ProductPlacementCollection::Instance().GetItem<ProductPlacement>(3900)->ShowAsOffer(
        PurchaseContext::Offer, AbstractOffer::ContextType::StartScreen));
    look();
    // Without this the bounds could pass with no image measured at all.
    EXPECT_EQ(seen.size(), 3u);
}

// After a hundred and fifty shards Bolt needs none.
TEST_F(RewardGridScreenTest, ShardsForAFinishedHeroGiveWayToPlans) {
    Served().softCurrency = 10'000;
    Served().rewardSquare->purchasedCellIds = {0, 1};
    // At this level he can use no more shards, so cell 2 must give 20 uncommon plans in their
    // place.
    Goods::Of(Served().heroes, Data::HeroId(3)).level = 50;
    server.Give(*player, {Goods::Money(Meta::Currency::Soft, 1)});
    UIManager::Instance()->ActivateRewardSquareScreen();
    Settle();
    Click("Cell2/Button");
    const int plans = account.GetIntelCount(Meta::ItemRarity::Uncommon);
    Click("RewardSquareScreen/Buy");
    Click("Body/Confirm");
    TakeRewards("RewardSquareScreen");
    EXPECT_EQ(account.GetIntelCount(Meta::ItemRarity::Uncommon), plans + 20);
}

TEST_F(RewardGridScreenTest, ADrawnPrizeStaysWhatItWas) {
    const auto& kit = *ProductPlacementCollection::Instance().GetItem<GachaKitData>(17);
    Served().hardCurrency = 1'000;
    Tell();
    UIManager::Instance()->ActivateGachaScreen(&kit);
    Settle();
    const auto nameOf = [](int id) {
        return Texts(Engine::Format("Cell{0}", id)).front();
    };
    const std::string finish = nameOf(1);
    // Each draw takes one reward out, so the loop comes to an end; the ASSERT inside stops it when
    // a press doesn't lead to a draw, which would otherwise repeat for ever.
    while (!account.GetGachaKit(kit.GachaKitId())->AllPurchased()) {
        Click("GachaScreen/Buy");
        if (!Dialog().empty())
            Click("Body/Confirm");
        ASSERT_EQ(Screen(), "KitOpeningScreen") << Dialog();
        SeeRewards();
    }
    // By now he owns the finish, and an owned one is replaced as long as it hasn't been drawn;
    // once drawn, its cell must keep the name.
    EXPECT_EQ(nameOf(1), finish);
}

} // namespace
