// The server changes what the player looks at while he is asked, or while his request is on its way. The sanitizer
// build tells whether something is still used that is gone.
#include "account/AccountActions.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "content/weapons/WeaponData.h"
#include "guide/Announcements.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/PassMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/EventData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/operations/Refresh.h"
#include "shop/VipShopData.h"
#include "social/clan/Clan.h"
#include "ui/ServedMenus.h"
#include "ui/loadout/EmotionsScreen.h"
#include "ui/loadout/WeaponModulesScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/EventScreen.h"

using namespace Game;

namespace {

struct InterruptedTest : ServedMenus {
    void ChangeEverything() {
        EXPECT_TRUE(MoveConfiguration());
        Tell();
    }
    void GoTo(double time) {
        Advance(time - server.Now() + 60);
        Progress::Refresh(server.Player());
        Tell();
    }
    static const Schedule::Entry& EventOf(int id) {
        return *std::ranges::find_if(ScheduleConfig::Instance().schedule, [id](const Schedule::Entry& entry) {
            return dynamic_cast<const EventData*>(entry.schedulable) && entry.schedulable->id == id;
        });
    }
    void TearDown() override { EXPECT_THAT(world.Errors(), testing::IsEmpty()); }
};

TEST_F(InterruptedTest, WhatHeSaysYesToIsBought) {
    Served().vipShops.front().vipCurrency = 100;
    const VipShopData& shop = VipShopData::CurrentInstance();
    Served().vipShops.front().purchasedNodes = {static_cast<std::uint8_t>(shop.VipShopTree().Nodes().front().id)};
    Tell();
    UIManager::Instance()->ActivateVipShopScreen(shop, shop.VipShopTree().GetDefaultNodeId());
    Settle();
    Click("Cell2/Button");
    Click("VipShopScreen/Buy");
    ASSERT_NE(Dialog(), "");
    ChangeEverything();
    Click("Body/Confirm");
    SeeRewards();
    EXPECT_EQ(Account::Instance().GetVipShop(shop.VipShopId()).currency, 80);
}

TEST_F(InterruptedTest, WhatHeClaimsIsShown) {
    Served().battlePass.progress = 65;
    Served().rewardPasses.at(0).progress = 110;
    Tell();
    UIManager::Instance()->ActivateBattlePassScreen();
    Settle();
    Click("PassPopup/Body/Close");
    server.Stall<Meta::ClaimBattlePassRewardRequest>();
    Click("Level1/Basic/Claim");
    ChangeEverything();
    server.Release();
    Settle();
    SeeRewards();

    Open<UI::EventScreen>();
    Click("Tabs/Pass");
    server.Stall<Meta::ClaimRewardPassRewardRequest>();
    Click("Level2/Basic/Look");
    ChangeEverything();
    server.Release();
    Settle();
    SeeRewards();
    EXPECT_EQ(Screen(), "EventScreen");
}

TEST_F(InterruptedTest, AnAnswerClosesNoNewsThatCameBeforeIt) {
    Open<UI::EmotionsScreen>();
    Click("Wheel/1");
    server.Stall<Meta::EquipEmotionRequest>();
    Click("Help!");
    Announcements::Tell({.message = "News", .ok = {{}}}, Announcement::Rank::Others);
    Settle();
    server.Release();
    Settle();
    EXPECT_EQ(Dialog(), "News");
}

TEST_F(InterruptedTest, AnEventMayEndBeforeItsAnswersCome) {
    GoTo(EventOf(3101).StartTimestamp());
    Open<UI::EventScreen>();
    for (const int key : {1, 2, 4, 9}) // of the secret code
        for (Meta::Account::Quest& quest : Served().quests)
            quest.ready |= quest.id == 3179 + key;
    Tell();
    server.Stall<Meta::ClaimSecretQuestRewardsRequest>();
    for (const char* key : {"Bomb/1", "Bomb/9", "Bomb/2", "Bomb/4"})
        Click(key);
    ASSERT_TRUE(RunUntil([&] { return server.Count<Meta::ClaimSecretQuestRewardsRequest>() > 0; }, 10));
    GoTo(EventOf(3101).EndTimestamp());
    server.Release();
    Settle();
}

TEST_F(InterruptedTest, TheConnectionMayEndAfterTheEvent) {
    Open<UI::EventScreen>();
    server.Stall<Meta::GetCompetitionLeaderboardRequest>();
    Click("Tabs/Leaderboard");
    ASSERT_GT(server.Count<Meta::GetCompetitionLeaderboardRequest>(), 0);
    GoTo(EventOf(2).StartTimestamp());
    server.Disconnect(*player);
    world.Run(5);
}

TEST_F(InterruptedTest, AWeaponMayHaveNoPlacesForModules) {
    const Data::WeaponId plain(11);
    ASSERT_TRUE(WeaponIdExtensions::GetData(plain)->slotUnlockDependencies.empty());
    std::vector<AccountPreset> presets = Account::Instance().Presets();
    for (AccountPreset& preset : presets)
        preset.primaryWeaponId = plain;
    AccountActions::Instance().UpdatePresets(0, presets);
    Open<UI::WeaponModulesScreen>();
}

} // namespace
