/*
 * Waits until a banner has its turn on the start screen, presses it and checks where it leads.
 * Other tests change the teasers' configuration or records in place, or the account on the server,
 * and watch the banner follow. Waits may take up to 3600 because a certain teaser appears only
 * when those before it have had their time.
 */
#include "config/MovedConfiguration.h"
#include "config/patch/DataUpdateManager.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/teasers/FeatureTeaserData.h"
#include "progression/teasers/TeasersConfig.h"
#include "ui/ServedMenus.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/VostrelinIdDialog.h"

using testing::Contains;

namespace {

struct TeaserBannerTest : ServedMenus {
    // The banners take turns.
    void WaitFor(const std::string& banner) {
        LetConfigurationRest(); // each news begins the banners' turns anew
        ASSERT_TRUE(RunUntil([&] { return !Texts(banner).empty(); }, 90)) << banner;
        Settle();
    }
};

TEST_F(TeaserBannerTest, LeadsToWhatIsNew) {
    WaitFor("TeaserBanner");
    Click("TeaserBanner");
    EXPECT_NE(Screen(), "KelmStartScreen");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(TeaserBannerTest, TellsOfAnotherThingAfterItsTime) {
    WaitFor("TeaserBanner");
    const auto first = Texts("TeaserBanner");
    // The texts are also empty while another banner has its turn, so being different from the
    // first isn't enough.
    const auto isOther = [&] {
        return !Texts("TeaserBanner").empty() && Texts("TeaserBanner") != first;
    };
    // With -1 the same teaser must stay for the whole wait of 5. With 1 another has to come within
    // 2.
    Game::TeasersConfig::Instance().teaserShowTime = -1;
    EXPECT_FALSE(RunUntil(isOther, 5));
    Game::TeasersConfig::Instance().teaserShowTime = 1;
    EXPECT_TRUE(RunUntil(isOther, 2));
}

TEST_F(TeaserBannerTest, GoesOnWhenNewerConfigurationTakesAwayWhatItTellsOf) {
    const auto tellsOfWeapon = [] {
        return testing::Value(Texts("TeaserBanner"), Contains("To the weapons"));
    };
    ASSERT_TRUE(RunUntil(tellsOfWeapon, 3600));
    auto& records = Game::FeatureTeaserDataCollection::Instance();
    // The records are changed without a patch, so the event of an applied one is raised by hand.
    // The cache is reset before it, or a listener could still be given the erased teaser.
    std::erase_if(records.elements, [](const auto* record) { return record->id == 1; });
    records.ResetCache();
    Game::DataUpdateManager::OnPatchApplied().Raise();
    Settle();
    WaitFor("TeaserBanner"); // its next turn
    EXPECT_FALSE(tellsOfWeapon());
    Click("TeaserBanner");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(TeaserBannerTest, TheSeasonIsInTheProfile) {
    ASSERT_TRUE(
        RunUntil([] { return testing::Value(Texts("TeaserBanner"), Contains("Rewards of the season")); }, 3600));
    Settle();
    Click("TeaserBanner");
    EXPECT_EQ(Screen(), "ProfileScreen");
    EXPECT_THAT(Texts("Cards"), Contains("Season rewards"));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(TeaserBannerTest, AnAccountWithoutAnAddressIsRemindedOfIt) {
    const auto isReminded = [] {
        return testing::Value(Texts("UpgradeBanner"), Contains(testing::HasSubstr("e-mail")));
    };
    LetConfigurationRest();
    ASSERT_TRUE(RunUntil(isReminded, 3600));
    Settle();
    Click("UpgradeBanner");
    EXPECT_FALSE(Texts("VostrelinIdDialog").empty());
    Click("VostrelinIdDialog/Close");
    // The notice must go as soon as the account has an address, without a new start.
    Served().emailRegistered = true;
    Tell();
    EXPECT_FALSE(isReminded());
}

} // namespace
