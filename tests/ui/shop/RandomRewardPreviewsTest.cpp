/*
 * Checks what a player is told about the contents of boxes: the chances, the titles of the
 * previews, the amounts. The tests open a preview from the shop, the pass or the advertised kit
 * and read its texts. Several then change the loaded configuration in place and raise the patch
 * event, upon which the open screen has to show the new state or close. The last test follows the
 * alert of a gold sale until the shop has been left.
 */
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "engine/device/SystemServices.h"
#include "guide/Alerts.h"
#include "guide/NavigationGraph.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/operations/Goods.h"
#include "shop/ItemsList.h"
#include "shop/products/Advertisements.h"
#include "shop/products/Kits.h"
#include "shop/products/ProductPlacement.h"
#include "ui/ServedMenus.h"

using namespace Game;
using testing::Contains, testing::ElementsAre;

namespace {

struct RandomRewardPreviewsTest : ServedMenus {
    static std::vector<std::string> Chances() {
        std::vector<std::string> chances = Texts("Rewards");
        // Other texts stand in the same group; what ends in a percent sign is kept, in its order
        // on the screen.
        std::erase_if(chances, [](const std::string& text) { return !text.ends_with('%'); });
        return chances;
    }
};

TEST_F(RandomRewardPreviewsTest, ChancesAreWholeAndAddUp) {
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, 3900, true);
    Settle();
    Click("Wardrobe/Info");
    EXPECT_EQ(Screen(), "RandomOutfitPreviewScreen");
    // Whole numbers whose sum is 100: 7 + 13 + 27 + 27 + 26. The three chances of the pass below
    // add up in the same way, 33 + 33 + 34.
    EXPECT_THAT(Chances(), ElementsAre("7%", "13%", "27%", "27%", "26%"));
    Click("RandomOutfitPreviewScreen/Continue");
    EXPECT_EQ(Screen(), "ShopScreen");

    UIManager::Instance()->ActivateBattlePassScreen();
    Settle();
    Click("PassPopup/Body/Close");
    Click("Level5/Elite/Look");
    EXPECT_EQ(Screen(), "RandomCollectibleWeaponRewardPreviewScreen");
    EXPECT_THAT(Chances(), ElementsAre("33%", "33%", "34%"));
    Click("RandomCollectibleWeaponRewardPreviewScreen/Continue");
    Click("Level2/Basic/Look");
    EXPECT_THAT(Texts("KitRewardsPreviewScreen/Title"), ElementsAre("WHAT IS INSIDE")) << "nothing else can be inside";
    Click("KitRewardsPreviewScreen/Continue");

    const RandomAdsKit& kit = *ProductPlacementCollection::Instance().GetRandomAdsKit();
    UIManager::Instance()->ActivateRandomKitScreen(kit, KitItemsListIdExtensions::GetData(kit.ItemsListId())->items,
                                                   {});
    Settle();
    EXPECT_EQ(Screen(), "RandomKitScreen");
    EXPECT_FALSE(Chances().empty());
    EXPECT_THAT(Texts("RandomKitScreen"), Contains(testing::HasSubstr("300+"))) << "there may be more";

    const std::string watch = Texts("RandomKitScreen/Watch").front();
    auto& products = ProductPlacementCollection::Instance();
    std::erase_if(products.elements, [&](const auto* product) { return product == &kit; });
    // The elements have been edited behind the collection's back, so what it has looked up before
    // must be dropped before the screens ask again.
    products.ResetCache();
    DataUpdateManager::OnPatchApplied().Raise();
    EXPECT_THAT(Texts("RandomKitScreen"), testing::Not(Contains(watch))) << "newer configuration has taken it away";
}

TEST_F(RandomRewardPreviewsTest, ListsInsideAListShareItsChance) {
    LetConfigurationRest();
    const auto itemsOf = [](int list) -> std::vector<Item>& {
        return const_cast<ItemsList*>(KitItemsListIdExtensions::GetData(Data::KitItemsListId(list)))->items;
    };
    // A copy, since list 3900 is overwritten below and its outfits are still needed.
    const std::vector<Item> outfits = itemsOf(3900);
    Item inner;
    inner.type = Meta::KitRewardType::ItemsList;
    inner.itemsList = Data::KitItemsListId(61);
    itemsOf(61) = {outfits[0], outfits[1]};
    itemsOf(3900) = {inner, outfits[2]};
    // Pointers are taken after the lists have their new contents, as an assignment may move the
    // elements. With equal weights list 61 and the third outfit get 50% each, and the two outfits
    // inside share the first half, 25% each.
    for (Item* item : {&itemsOf(61)[0], &itemsOf(61)[1], &itemsOf(3900)[0], &itemsOf(3900)[1]})
        item->weight = 1;
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, 3900, true);
    Settle();
    Click("Wardrobe/Info");
    EXPECT_EQ(Screen(), "RandomOutfitPreviewScreen");
    EXPECT_THAT(Chances(), ElementsAre("25%", "25%", "50%"));
    DataUpdateManager::OnPatchApplied().Raise();
    EXPECT_THAT(Chances(), ElementsAre("25%", "25%", "50%"));
}

TEST_F(RandomRewardPreviewsTest, ABoxPromisesNothingThatThePlayerHas) {
    const auto titleOf = [this] {
        UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, 91, true);
        Settle();
        Click("WelcomeCrate/Info");
        return Texts("KitRewardsPreviewScreen/Title").front();
    };
    EXPECT_EQ(titleOf(), "WHAT IS INSIDE");
    Goods::Of(Served().heroes, Data::HeroId(3)).level = 50; // who needs no more of the shards in it
    Tell();
    EXPECT_EQ(titleOf(), "WHAT MAY BE INSIDE");
}

TEST_F(RandomRewardPreviewsTest, AnOpenBoxFollowsNewerConfiguration) {
    LetConfigurationRest();
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, 91, true);
    Settle();
    Click("WelcomeCrate/Info");
    // The brackets around the number belong to the markup; with them 11,500 wouldn't match.
    EXPECT_THAT(Texts("Rewards"), Contains(testing::HasSubstr(">1,500<")));
    const auto& crate = *ProductPlacementCollection::Instance().GetItem<AbstractKit>(91);
    auto& items = const_cast<ItemsList*>(KitItemsListIdExtensions::GetData(crate.KitItemsListId()))->items;
    for (Item& item : items)
        if (item.type == Meta::KitRewardType::SoftCurrency)
            item.minValue = item.maxValue = 1'700;
    DataUpdateManager::OnPatchApplied().Raise();
    EXPECT_THAT(Texts("Rewards"), Contains(testing::HasSubstr(">1,700<")));
    // An empty list leaves nothing to preview, so the screen must close by itself and give way to
    // the shop.
    items.clear();
    DataUpdateManager::OnPatchApplied().Raise();
    Settle();
    EXPECT_EQ(Screen(), "ShopScreen") << "nothing is in it any more";
}

TEST_F(RandomRewardPreviewsTest, AGoldSaleIsToldUntilItWasSeen) {
    struct Store : Engine::SystemServices {
        std::string ProductPrice(const std::string&) const override { return "4.99 €"; }
    };
    Engine::SystemServices::Use(std::make_unique<Store>());
    Served().matchesCount = 20; // no newcomer, who is led elsewhere
    Tell();
    const Data::UINavigationNodeId shop(20);
    EXPECT_TRUE(UI::AlertManager::HasAlert<UI::GoldSaleAlert>());
    EXPECT_TRUE(UI::NavigationGraph::IsPainted(shop));
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::HardCurrency, -1, true);
    Settle();
    // Being on the page isn't enough: the alert goes when the page is left.
    EXPECT_TRUE(UI::AlertManager::HasAlert<UI::GoldSaleAlert>());
    UIManager::Instance()->ActivatePreviousScreen(false, true);
    Settle();
    EXPECT_FALSE(UI::AlertManager::HasAlert<UI::GoldSaleAlert>());
}

} // namespace
