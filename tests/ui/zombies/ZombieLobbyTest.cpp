/*
 * Plays through the zombie mode's screens with an account and a server under the test's control.
 * The fixture sends an account with two passes and two completed waves. Tests then change the
 * account, the squad or a match result, let the screens settle and read the texts of a named area.
 * The server's answer to a purchase is given by the test as well.
 */
#include "account/Account.h"
#include "social/Group.h"
#include "ui/Menus.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/zombies/ZombieModeResultScreen.h"
#include "ui/zombies/ZombieModeScreen.h"

using namespace Game;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

struct ZombieLobbyTest : Menus {
    ZombieLobbyTest() {
        account.zombieMode.passes = 2;
        account.zombieMode.maxCompletedWaves = 2;
        account.zombieMode.secondsUntilRewardsUpdate = 3600;
        account.hardCurrency = 100;
        SendAccount();
    }
};

} // namespace

TEST_F(ZombieLobbyTest, TheSquadGathersAndFloorsThatWereReachedAreTaken) {
    Click("Zombies");
    Settle();
    UIManager::Instance()->PopupMessages().HideDialogMessage(true); // what the mode is about
    EXPECT_EQ(Screen(), "ZombieModeScreen");
    EXPECT_THAT(Texts("Pass"), Contains("2"));
    EXPECT_THAT(Texts("Pass"), Contains("PLAY"));
    // Two completed waves in the account mark exactly two floors.
    EXPECT_THAT(Texts("RewardsByFloor"), Contains("TAKEN").Times(2));

    // Starting from the current group keeps whoever is in it, so the newcomer joins them, and the
    // version goes up by one with the change.
    Meta::GroupInfo squad = *Group::Instance().Info();
    squad.groupId = "squad";
    squad.groupType = Meta::GroupType::Zombie;
    ++squad.version;
    squad.members.push_back({.isReady = true, .accountInfo = {.playerId = "lark", .name = "Lark"}});
    squad.invitees.push_back({.playerId = "pelikan", .name = "Pelikan"});
    Group::Instance().ChangeGroup(squad, false, true);
    Settle();
    EXPECT_THAT(Texts("Squad"), Contains("Lark"));
    EXPECT_THAT(Texts("Squad"), Contains("Pelikan"));
    EXPECT_THAT(Texts("Pass"), Contains("READY"));
    UIManager::Instance()->ActivateMainScreen();
    EXPECT_EQ(Screen(), "ZombieModeScreen") << "it is the main screen now";
}

TEST_F(ZombieLobbyTest, WithoutAPassOneIsBought) {
    account.zombieMode.passes = 0;
    account.zombieMode.secondsUntilFreePass = 3600;
    SendAccount();
    Open<UI::ZombieModeScreen>();
    Settle();
    UIManager::Instance()->PopupMessages().HideDialogMessage(true);
    Settle();
    EXPECT_THAT(Texts("Pass"), Not(Contains("PLAY")));
    Click("Pass/Now");
    Click("Body/Confirm");
    server.Answer<Meta::BuyZombiePassRequest>([&](auto& answer) {
        // The account is copied first and the pass added to the copy, as the other order would
        // overwrite it. The fixture's own account stays at 0.
        answer.account = account;
        answer.account.zombieMode.passes = 1;
    });
    Settle();
    EXPECT_THAT(Texts("Pass"), Contains("PLAY"));
}

TEST_F(ZombieLobbyTest, AMatchEndsWithWhatEverybodyDid) {
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Zombie;
    match.zombieMatchResults = {.completedWaves = 4, .completedWaveTime = 125};
    match.zombieMatchResults.players.push_back(
        {.name = "Lark", .injures = 2, .cures = 1, .killsByZombieType = {{1, 30}, {3, 1}, {99, 5}}});
    UIManager::Instance()->ActivateZombieModeResultScreen(match);
    Settle();
    EXPECT_THAT(Texts(), Contains("FLOORS CLEARED: 4"));
    // 30, 0 and 1 are kills by kind, with 0 for a kind without any, and 31 is their sum. The 5
    // kills of kind 99 have no column and are left out of it. Injuries and cures follow.
    EXPECT_THAT(Texts("Row0"), ElementsAre("Lark", "30", "0", "1", "31", "2", "1"));
    Click("Continue");
    Settle();
    EXPECT_EQ(Screen(), "ZombieModeScreen");
}
