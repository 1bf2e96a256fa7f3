#include "account/Account.h"
#include "shop/ProductPlacement.h"
#include "ui/ServedMenus.h"

#include "meta/messages/EconomyMessages.h"

using namespace Game;
using testing::Contains, testing::HasSubstr, testing::IsEmpty, testing::Not;

namespace {

struct ShopScreenTest : ServedMenus {
    // As a button elsewhere leads there.
    void OpenShop(UI::ShopTab tab, int product = -1) {
        UIManager::Instance()->ActivateShopScreen(tab, product, true);
        Settle();
        ASSERT_EQ(Screen(), "ShopScreen") << Dialog();
    }
    // Sees the box open, and goes on.
    void TakeRewards() {
        ASSERT_EQ(Screen(), "KitOpeningScreen") << Dialog();
        Click("KitOpeningScreen/Skip");
        Click("KitOpeningScreen/Continue");
        EXPECT_EQ(Screen(), "ShopScreen");
    }

    Account& account = Account::Instance();
};

constexpr int dockersCrate = 11, captainsCrate = 12;

TEST_F(ShopScreenTest, AKitIsLookedIntoBoughtAndOpened) {
    OpenShop(UI::ShopTab::Sales, dockersCrate);
    EXPECT_THAT(Texts("DockersCrate"), Contains("Dockers’ Crate"));
    Click("DockersCrate/Info");
    EXPECT_EQ(Screen(), "KitRewardsPreviewScreen");
    EXPECT_THAT(Texts("Rewards"), Contains(HasSubstr("%")));
    Click("KitRewardsPreviewScreen/Continue");

    const std::int64_t gold = account.HardCurrency();
    Click("DockersCrate/Buy");
    EXPECT_THAT(Dialog(), HasSubstr("DOCKERS"));
    Click("Body/Confirm");
    EXPECT_EQ(account.HardCurrency(), gold - 180);
    TakeRewards();
    EXPECT_EQ(server.Count<Meta::BuyKitRequest>(), 1);
}

TEST_F(ShopScreenTest, OfSomeThingsThePlayerChoosesHowMany) {
    OpenShop(UI::ShopTab::Sales, captainsCrate);
    Click("CaptainsCrate/Buy");
    EXPECT_THAT(Texts("Choices"), Contains("5 CRATES"));
    Click("5 CRATES");
    EXPECT_EQ(Dialog(), "");
}

TEST_F(ShopScreenTest, TabsLeadToWhatTheySell) {
    OpenShop(UI::ShopTab::Sales);
    Click("Tabs/Gold");
    EXPECT_THAT(Texts("Pages"), Contains("120 gold"));
    Click("Tabs/Event");
    EXPECT_THAT(Texts("Pages"), Contains("Lantern crate"));
    Click("Tabs/HeroShards");
    Click("Back");
    EXPECT_EQ(Screen(), "StartScreen");
}

} // namespace
