/*
 * Tests of the zombie mode lobby and the pages around it: ratings, quests, results, friends and
 * squads. A test edits the account that the served world keeps, through Served(), tells the game
 * of it with Tell() or a pushed event, lets the interface settle, and then reads texts, dialogs
 * and the name of the current screen. The account on the server and the state in the game's
 * singletons are separate, so an edit counts for the screen only once it has been told. Time moves
 * only when a test runs the world or advances it, which is why countdowns can be checked to the
 * minute.
 */
#include "ui/progress/ZombieModeScreen.h"

#include "account/Account.h"
#include "config/MovedConfiguration.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/battle/ZombieModeData.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/device/Preferences.h"
#include "engine/device/Storage.h"
#include "engine/graphics/SceneView.h"
#include "engine/ui/UIText.h"
#include "guide/Alerts.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/MatchResults.h"
#include "meta/messages/SocialMessages.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/data/BestZombieResult.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Zombies.h"
#include "social/GroupRequests.h"
#include "social/clan/ClanRequests.h"
#include "ui/Films.h"
#include "ui/ServedMenus.h"
#include "ui/preview/RenderCaptureManager.h"
#include "ui/preview/RenderSceneInteractions.h"
#include "ui/progress/ZombieModeRatingsScreen.h"
#include "ui/social/FriendsScreen.h"

#include <algorithm>

using Game::UI::ZombieModeScreen;
using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;
using testing::SizeIs;

namespace {

// Each test starts inside the lobby with its introduction already closed, because the constructor
// does both. Tests that need the start screen or an ordinary squad have to leave through
// "Navigation/Home" first.
struct ZombieModeScreenTest : ServedMenus {
    ZombieModeScreenTest() {
        Open<ZombieModeScreen>();
        EXPECT_THAT(Texts("OperationInfo/Body/Hints"), SizeIs(1)) << "what awaits them is told once";
        Click("OperationInfo/Body/Done");
    }

    // In an ordinary squad.
    void MeetSamAtHome() {
        // The lobby must be left before inviting: an invitation sent from one of its seats makes a
        // squad of type Zombie, while this helper is for one that isn't.
        Click("Navigation/Home");
        ServedPlayer& sam = server.AddPlayer("Sam");
        sam.isInhabitant = true; // he comes at once
        player->friends = {sam.account.playerId};
        Click("Squad");
        Click("Add to squad");
        Click("Confirm");
        Click("OK");
        Click("Navigation/Home");
    }
    // Ends the season by configuration and not by the clock: entries stay in the schedule but lose
    // what they announce. The caches have to be cleared afterwards, or lookups could still answer
    // with the season found earlier.
    static void EndSeason() {
        // A dynamic_cast of a null pointer gives null, so entries that are already empty are
        // passed over and calling this twice does no harm.
        for (Game::Schedule::Entry& entry : Game::ScheduleConfig::Instance().schedule)
            if (dynamic_cast<const Game::ZombieModeData*>(entry.schedulable))
                entry.schedulable = nullptr;
        Game::ScheduleConfig::Instance().ClearCaches();
    }
    // Forms a zombie squad led by the local player. The first Settle() must come before the guest
    // answers, since the answer names player->groupId, which the invitation has to fill first. The
    // last one lets the leader's side hear that the guest has joined.
    void HuntWith(ServedGuest& guest) {
        Game::GroupRequests::Instance().SendGroupInvite(guest.player->account.playerId, Meta::GroupType::Zombie);
        Settle();
        guest.On([&] {
            Game::GroupRequests::Instance().RespondToGroupInvite(player->groupId, true);
            guest.Settle();
        });
        Settle();
    }
};

TEST_F(ZombieModeScreenTest, WhatAwaitsThemIsToldOnceWhateverTheLanguage) {
    Game::LocalSettings::Instance().SetLanguage(Meta::Language::German);
    // The later start below reads the same storage folder, so the new language has to be written
    // there before it begins.
    Engine::Preferences::Save();
    server.Disconnect(*player);
    player->goneAt = 1; // long ago, so that it is he who comes back
    LaterStart later(server, Engine::Storage::Folder());
    later.Open<ZombieModeScreen>();
    EXPECT_EQ(Popup(), "");
}

TEST_F(ZombieModeScreenTest, WhoHasNoAttemptLeftBuysOne) {
    // The designated initializer replaces the whole record, so attempts that the account held
    // before are gone too, and only the countdown remains.
    Served().zombieMode = {.secondsUntilFreePass = 5};
    Tell();
    Click("Buy/Button");
    EXPECT_THAT(Dialog(), HasSubstr("15"));
    // Six seconds outlast the five of the countdown. The open offer has to close without a click,
    // as nobody needs to buy any more.
    world.Run(6);
    EXPECT_EQ(Dialog(), "") << "the free one has come meanwhile";
    Served().zombieMode.secondsUntilFreePass = 600;
    Tell();
    Click("Buy/Button");
    // std::exchange leaves 5 in the purse and returns the old sum, which is put back below. As 5
    // is less than the price of 15, the purchase confirmed in the open dialog must fail.
    const std::int64_t gold = std::exchange(Served().hardCurrency, 5); // on another device
    Tell();
    Click("Confirm");
    EXPECT_THAT(Dialog(), HasSubstr("NOT ENOUGH"));
    Click("Body/Close");
    Served().hardCurrency = gold;
    Tell();
    Click("Buy/Button");
    Click("Confirm");
    EXPECT_EQ(Served().zombieMode.passes, 1);
    // One successful purchase at 15 leaves 985 of 1000. The refused attempt before it must have
    // cost nothing.
    EXPECT_EQ(Served().hardCurrency, 985);
    EXPECT_THAT(Texts("Play"), Contains("PLAY"));
    Served().zombieMode.passes = 0;
    Tell();
    // No Tell() follows the new price: the text on the button has to change through the moved
    // configuration alone.
    Game::ZombieModeConfig::Instance().passHardCurrencyPrice = 20;
    MoveConfiguration();
    EXPECT_THAT(Texts("Buy"), Contains(HasSubstr("20"))) << "as newer configuration says";
}

TEST_F(ZombieModeScreenTest, ABoughtAttemptIsOneMoreThanTheFreeOne) {
    Served().zombieMode = {.passes = 1};
    // With no countdown running, the free attempt is there beside the bought one, so the count
    // starts at 1 + 1 = 2. The first use takes the free one and leaves passes at 1, the second
    // takes the bought one and leaves 0. Using the bought one first would fail the first round.
    for (const int left : {1, 0}) { // the free one comes again by itself
        Tell();
        EXPECT_EQ(Game::Account::Instance().ZombieModePassesCount(), left + 1);
        EXPECT_TRUE(Zombies::HasPass(*player));
        Zombies::UsePass(*player);
        EXPECT_EQ(Served().zombieMode.passes, left);
        EXPECT_GT(Served().zombieMode.secondsUntilFreePass, 0u);
    }
    EXPECT_FALSE(Zombies::HasPass(*player));
}

TEST_F(ZombieModeScreenTest, AnAdvertisementBringsTheNextAttemptSooner) {
    Films::Begin();
    Served().zombieMode = {.secondsUntilFreePass = 7200, .passAdAvailable = true};
    Tell();
    // Two hours are 7200 seconds, and as soon as a moment has passed the label, which rounds down
    // to minutes, says 1h 59m.
    EXPECT_THAT(Texts("Buy"), Contains(testing::HasSubstr("1h 59m")));
    Click("Buy/Sooner");
    // The advertisement takes at least an hour off: 7200 becomes 3600 or less. The label is then
    // awaited, since the game hears of it later than the server knows it.
    EXPECT_LE(Served().zombieMode.secondsUntilFreePass, 3600);
    EXPECT_TRUE(RunUntil([&] { return testing::Value(Texts("Buy"), Contains(testing::HasSubstr("in 59m"))); }));
}

// Also while the button shares its line with the advertisement.
TEST_F(ZombieModeScreenTest, AnAttemptsPriceAndATakenRewardCanBeReadInEachLanguage) {
    Films::Begin();
    // This state puts the most text on the screen at once: no attempt left, so a price is shown,
    // an advertisement on offer beside it, and three floors whose rewards are taken.
    Served().zombieMode = {.secondsUntilFreePass = 7200,
                           .passAdAvailable = true,
                           .maxCompletedWaves = 3,
                           .secondsUntilRewardsUpdate = 7200};
    Tell();
    for (const Meta::Language language : Game::TextsManager::Languages()) {
        Game::LocalSettings::Instance().SetLanguage(language);
        // The lobby stays open while the language changes, so the texts need a moment to be laid
        // out again before they are measured.
        Settle();
        EXPECT_THAT(TouchingTexts(), testing::IsEmpty()) << Game::TextsManager::GetLanguageName(language);
    }
}

TEST_F(ZombieModeScreenTest, EachFloorBringsItsRewardOnceInAPeriod) {
    const std::int64_t before = Served().softCurrency;
    Click("Play");
    EXPECT_EQ(Served().zombieMode.passes, 3) << "the free one comes first";
    // The report names the match that "Play" has just created and the player by his id, so it can
    // only be put together after that click.
    const std::string document = R"({ "match_id": ")" + server.Matches().front().info.matchId +
                                 R"(", "completed_waves": 2, "rounds": [{ "players": [{ "player_id": ")" +
                                 Served().playerId + R"(" }] }] })";
    for (int i = 0; i < 2; ++i) {
        // The list of matches is copied and put back so that the same result can be reported
        // twice. The first report pays 600 for two floors, the second must pay nothing, so the sum
        // is before + 600 in both rounds.
        const auto matches = server.Matches();
        EXPECT_TRUE(server.FinishMatch(Engine::Json::Parse(document)));
        server.Matches() = matches;
        EXPECT_EQ(Served().softCurrency, before + 600);
    }
    EXPECT_EQ(player->bestZombieResult->completedWaves, 2);
}

TEST_F(ZombieModeScreenTest, ShardsOfASkinAreForTheWeaponsThatTheFloorNames) {
    EXPECT_THAT(Texts("Rewards"), Contains("Dune (Rifles)"));
    Click("Play");
    EXPECT_TRUE(server.FinishMatch(Engine::Json::Parse(
        R"({ "match_id": ")" + server.Matches().front().info.matchId +
        R"(", "completed_waves": 5, "rounds": [{ "players": [{ "player_id": ")" + Served().playerId + R"(" }] }] })")));
    // An ASSERT and not an EXPECT, because front() on an empty list below would be undefined.
    ASSERT_THAT(Served().weaponSkins, SizeIs(1));
    constexpr int rifles = 3;
    // The shards belong to a class of weapons, so the class has to be stored with the skin and
    // match the "Rifles" that the list of rewards promised.
    EXPECT_EQ(Served().weaponSkins.front().weaponClass.Value(), rifles);
}

TEST_F(ZombieModeScreenTest, WhatAFloorPaysForASkinThatIsHisIsInItsSum) {
    constexpr int rifles = 3;
    // The skin is his before the floor is cleared, so the list has to offer money in its place:
    // 2,500.
    Served().weaponSkins.push_back(
        {.weaponClass = Data::WeaponClass(rifles), .skinData = {.id = 2, .isUnlocked = true}});
    Tell();
    EXPECT_THAT(Texts("Rewards"), Contains(Game::UIConfig::FormatSoftCurrency(2500)));
    Served().zombieMode.maxCompletedWaves = 5;
    // Here the account travels inside the event and not through Tell(), so its version is raised
    // by hand to make it newer than the one the game holds.
    ++Served().version;
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Zombie;
    match.account = Served();
    // The event carries one sum for all five floors. The lobby has to find the 2,500 of this floor
    // within the 4,500 and must not show the whole sum beside it.
    match.rewards = {Goods::Money(Meta::Currency::Soft, 4500)};
    server.Push(*player, match);
    Settle();
    Open<ZombieModeScreen>();
    EXPECT_THAT(Texts("Rewards"), Contains(Game::UIConfig::FormatSoftCurrency(2500))) << "as much as it has paid";
}

// He hears of his floors before he hears of the match.
TEST_F(ZombieModeScreenTest, WhatAFloorPaidIsKnownAlsoToWhoWasAwayAtTheEnd) {
    // Owning this avatar already turns the reward of the third floor into money, which is the
    // amount looked for at the end.
    Served().avatars.push_back({.id = 6, .isUnlocked = true});
    Tell();
    // The game has to believe that a match is on before the line breaks. The result is then laid
    // aside in missedResult, to be delivered when he is back.
    server.Push(*player, Meta::MatchReadyEvent());
    Settle();
    server.Disconnect(*player);
    Served().zombieMode.maxCompletedWaves = 3;
    ++Served().version;
    player->missedResult = std::make_shared<Meta::MatchDoneEvent>();
    player->missedResult->matchType = Meta::MatchType::Zombie;
    player->missedResult->rewards = {Goods::Money(Meta::Currency::Soft, 2700)};
    ASSERT_TRUE(RunUntil([&] { return player->IsOnline(); }, 30));
    LetPopupsCome();
    ASSERT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }));
    Settle();
    SeeRewards();
    Click("Continue");
    // Two floors pay 600, as the test of repeated results shows, so of the 2,700 for three floors
    // 2,100 are left for the third.
    EXPECT_THAT(Texts("Rewards"), Contains(HasSubstr("2,100")));
}

TEST_F(ZombieModeScreenTest, WhenFloorsPayAgainIsTrueAlsoForWhoHasntPlayedYet) {
    EXPECT_THAT(Texts("Rewards"), Contains("New ones in 17h 59m"));
    Advance(3600);
    Tell();
    EXPECT_THAT(Texts("Rewards"), Contains("New ones in 16h 59m"));
    // Moves the clock to one hour before the season's end, whatever time has passed until then.
    // The remaining 3600 seconds soon read as 59m, and the text must now speak of the end and no
    // longer of new rewards.
    Advance(Game::ScheduleConfig::Instance().GetCurrentTimeBounds<Game::ZombieModeData>().endTimestamp - server.Now() -
            3600);
    Tell();
    EXPECT_THAT(Texts("Rewards"), Contains("The zombies’ season ends in 59m")) << "there won't be new ones";
}

TEST_F(ZombieModeScreenTest, WhoStaysToItsEndIsToldSo) {
    // The season ends while he is on a page behind the lobby, so this page has to lead him out as
    // well, without any click.
    Click("Quests");
    EndSeason();
    ASSERT_TRUE(RunUntil([] { return Screen() == "StartScreen"; }));
    Settle();
    EXPECT_EQ(Dialog(), "This has just ended.");
}

TEST_F(ZombieModeScreenTest, NoDotLeadsToItsQuestsWhileItIsClosed) {
    // The |= marks quest 501 as ready and leaves the state of the others as it was.
    for (Meta::Account::Quest& quest : Served().quests)
        quest.ready |= quest.id == 501;
    Tell();
    // The dot has to be seen first. Otherwise its absence after the season's end would prove
    // nothing.
    EXPECT_TRUE(Game::UI::AlertManager::HasAlert<Game::UI::ZombieModeQuestAlert>());
    EndSeason();
    Tell();
    EXPECT_FALSE(Game::UI::AlertManager::HasAlert<Game::UI::ZombieModeQuestAlert>());
}

// The scenes of both are built from the same parts.
TEST_F(ZombieModeScreenTest, TheHeroIsBackOnTheStartScreen) {
    Press(Engine::Key::Escape);
    EXPECT_EQ(Screen(), "StartScreen");
    world.Run(1);
    const auto* scene =
        Game::UI::RenderCaptureManager::Instance()->GetSceneInteractionsController<Game::UI::RenderSceneInteractions>(
            Game::UI::ERenderSceneType::Dynamic_MainMenu);
    ASSERT_NE(scene, nullptr);
    const auto parts = scene->GetSceneObject().GetComponentsInChildren<Engine::SkinnedRenderer>();
    // all_of is true for an empty range, so without this check a scene that has lost its hero
    // would pass.
    ASSERT_FALSE(parts.empty());
    EXPECT_TRUE(std::ranges::all_of(parts, &Engine::Renderer::IsEnabled));
}

TEST_F(ZombieModeScreenTest, WhoHasClearedFloorsComesBackToTheNextReward) {
    EXPECT_THAT(Texts("Rewards/List"), Not(Contains("8")));
    Click("Gold/Add/Area"); // a finger needs more than the plus
    // The floors are cleared while another screen is open. The list has to move to the next
    // reward, the eighth, on the way back, since the lobby wasn't there to see the change.
    Served().zombieMode.maxCompletedWaves = 7;
    Served().zombieMode.secondsUntilRewardsUpdate = 600;
    Tell();
    Click("Home");
    EXPECT_THAT(Texts("Rewards/List"), Contains("8"));
}

TEST_F(ZombieModeScreenTest, WhoWasElsewhereWhenRewardsCameAnewSeesHowLongTheyStay) {
    Click("Navigation/Home");
    // The countdown runs out one second after he has left, and the rest of the minute passes in
    // the new period. The lobby then has to show the new countdown and not the one that has run
    // out.
    Served().zombieMode.secondsUntilRewardsUpdate = 1;
    Tell();
    world.Run(60);
    Open<ZombieModeScreen>();
    // Server and game count down separately, so a difference of up to two seconds is allowed.
    EXPECT_NEAR(Game::Account::Instance().SecondsUntilNewRewards(), Served().zombieMode.secondsUntilRewardsUpdate, 2);
}

TEST_F(ZombieModeScreenTest, ASkinThatAFloorBringsCanBeLookedAt) {
    // After seven floors the eighth is next, and its reward is a hero skin. With four floors,
    // further below, the fifth is next, which brings shards of a weapon skin and so opens another
    // popup.
    Served().zombieMode.maxCompletedWaves = 7;
    Served().zombieMode.secondsUntilRewardsUpdate = 600;
    Tell();
    Game::UIManager::Instance()->ActivateZombieModeScreen(false);
    Settle();
    Click("Look");
    EXPECT_EQ(Popup(), "OperatorPopup");
    Click("OperatorPopup/Close");
    server.Give(*player, {{.type = Meta::KitRewardType::HeroSkin, .heroSkinId = Data::HeroSkinId(9)}});
    Settle();
    EXPECT_THAT(Texts("Rewards"), Contains(testing::HasSubstr("1,500"))) << "for who has it";

    Served().zombieMode.maxCompletedWaves = 4;
    Tell();
    Game::UIManager::Instance()->ActivateZombieModeScreen(false);
    Settle();
    Click("Look"); // a weapon's, that comes in shards
    EXPECT_EQ(Popup(), "EquipmentPopup");
}

// It was his last attempt.
TEST_F(ZombieModeScreenTest, WhoHasLeftAMatchCanGoBackWithoutAnotherAttempt) {
    // With no attempt left and ten minutes to wait, the button would offer one for sale. An open
    // match has to come before that.
    Served().zombieMode.passes = 0;
    Served().zombieMode.secondsUntilFreePass = 600;
    Tell();
    Meta::MatchReadyEvent match;
    match.matchInfo.levelId = 1;
    // The type is deliberately not Zombie: the button must name the match that is waiting and not
    // the mode whose lobby he is in.
    match.matchInfo.matchType = Meta::MatchType::Custom;
    server.Push(*player, match);
    Settle();
    EXPECT_THAT(Texts("Play"), Contains(testing::AllOf(HasSubstr("RECONNECT"), HasSubstr("TEAM DEATHMATCH"))))
        << "it may be no match against zombies";
    Click("GiveUp");
    EXPECT_THAT(Dialog(), Not(HasSubstr("lost"))) << "nor one for the rating, though this game never asked for it";
}

// From the start, and with a mate who was invited.
TEST_F(ZombieModeScreenTest, ASquadGathersInTheLobby) {
    Game::UIManager::Instance()->ActivateStartScreen();
    Settle();
    Click("Zombies");
    EXPECT_EQ(Screen(), "ZombieModeScreen");
    Meta::GroupInfo squad;
    squad.groupId = "squad";
    squad.groupType = Meta::GroupType::Zombie;
    squad.leader.accountInfo = player->Info();
    squad.members.push_back({.isReady = true, .accountInfo = {.playerId = "lark", .name = "Lark"}});
    // The squad is put straight into the game's state, without the server, so each combination of
    // ready, offline and long names can be set exactly. The later calls replace it as a whole.
    Game::Group::Instance().ChangeGroup(squad, false, true);
    Settle();
    EXPECT_THAT(Texts("Seats"), Contains("Lark"));
    EXPECT_THAT(Texts("Play"), Contains(AllOf(HasSubstr("READY"), HasSubstr("READY AND WAITING: LARK"))));
    Meta::GroupInfo alone = squad;
    alone.leader.isReady = true;
    // The copy keeps Lark's isReady from the squad above. Being offline has to outweigh it, or the
    // leader would read that everybody is ready.
    alone.members.front().accountInfo.playerStatus = Meta::AccountInfo::PlayerStatus::Offline;
    Game::Group::Instance().ChangeGroup(alone, false, true);
    Settle();
    EXPECT_THAT(Texts("Play"), Contains(HasSubstr("WAITING FOR LARK (OFFLINE)"))) << "he was ready when his line broke";
    alone.members.push_back({.accountInfo = {.playerId = "heron"}}); // who lacks an attempt
    // Thirteen of a wide letter for each mate make the longest line. If the text broke into more
    // lines than the three expected below, it would outgrow the button.
    for (Meta::GroupMember& mate : alone.members)
        mate.accountInfo.name = "WWWWWWWWWWWWW";
    Game::Group::Instance().ChangeGroup(alone, false, true);
    Settle();
    const Engine::Transform& lobby = Game::UIManager::Instance()->CurrentScreen()->GetTransform();
    const auto& words = *lobby.Find("Passes/Play/Text")->GetComponent<Engine::UIText>();
    EXPECT_EQ(words.CachedTextGenerator().Lines().size(), 3u) << "the names stay within the button";
    Game::Group::Instance().ChangeGroup(squad, false, true);
    Game::UIManager::Instance()->ActivateMainScreen();
    EXPECT_EQ(Screen(), "ZombieModeScreen") << "while he is there, it is the main one";

    server.AddClan(*player, "Owls", "OWL");
    Game::Clan::Instance().GetMyClan(true);
    Settle();
    Game::UIManager::Instance()->ActivateClanScreen();
    Settle();
    ASSERT_EQ(Screen(), "ClanScreen");
    // Leaving the clan closes its screen. This and the way through the options below have to end
    // in the lobby as long as the zombie squad exists, although both would lead to the start
    // screen without it.
    Game::ClanRequests::Instance().LeaveClan(true);
    Settle();
    EXPECT_EQ(Screen(), "ZombieModeScreen") << "they still wait for him";
    Game::UIManager::Instance()->ActivateOptionsScreen(1);
    Settle();
    Game::UIManager::Instance()->ActivateUINode(Game::UIManager::Instance()->StartScreenNodeId()); // by the side menu
    Settle();
    EXPECT_EQ(Screen(), "ZombieModeScreen");
}

// As for who accepts while his match ends, and comes to the lobby later.
TEST_F(ZombieModeScreenTest, WhoWaitsForAMateLooksAround) {
    ServedGuest guest(*this);
    HuntWith(guest);
    const Engine::Transform& quiet =
        *Game::UIManager::Instance()->CurrentScreen()->GetTransform().Find("Passes/Play/Quiet");
    EXPECT_FALSE(quiet.IsActiveInHierarchy());
    Click("Play");
    // The rest of the test is about keeping this readiness, so it stops here if the click hasn't
    // given it.
    ASSERT_TRUE(Game::Group::Instance().LocalPlayerInfo().isReady);
    EXPECT_THAT(Texts("Play"), Contains(AllOf(HasSubstr("CANCEL"), HasSubstr("WAITING FOR"))));
    EXPECT_TRUE(quiet.IsActiveInHierarchy()) << "what he should press looks otherwise";
    // Looking at other pages must neither withdraw his readiness nor lose the lobby as the place
    // that "Home" leads to.
    for (const char* page : {"Quests", "Leaders"}) {
        Click(page);
        EXPECT_NE(Screen(), "ZombieModeScreen") << page << ": " << Dialog();
        Click("Navigation/Home");
        EXPECT_EQ(Screen(), "ZombieModeScreen");
        EXPECT_TRUE(Game::Group::Instance().LocalPlayerInfo().isReady);
    }

    // Only the mate's account on the server is changed and nothing is told by hand. The lobby has
    // to learn of it by itself within the two seconds, and of his new attempt after the 600.
    guest.player->account.zombieMode = {.secondsUntilFreePass = 600};
    Advance(2);
    const auto lacksAttempt = Contains(HasSubstr("(NO ATTEMPTS)"));
    EXPECT_THAT(Texts("Play"), lacksAttempt);
    Advance(600);
    EXPECT_THAT(Texts("Play"), Not(lacksAttempt)) << "the next one has come";
}

TEST_F(ZombieModeScreenTest, WhoPlaysForACompetitionLeavesItsSquadFirst) {
    ServedGuest guest(*this);
    HuntWith(guest);
    Game::UIManager::Instance()->ActivateCompetitionScreen(Data::CompetitionDataId(1));
    Settle();
    // In a zombie squad "Play" usually means being ready. If this press were taken that way,
    // isReady would be true below and the squad would wait for a hunt that he didn't choose.
    Click("CompetitionScreen/Play");
    EXPECT_FALSE(Game::Group::Instance().LocalPlayerInfo().isReady) << "that would be for zombies";
    EXPECT_EQ(Screen(), "StartScreen");
}

// His line may break as he joins it.
TEST_F(ZombieModeScreenTest, WhoHasNotSeenTheLobbyIsAskedToo) {
    ServedGuest guest(*this);
    HuntWith(guest);
    guest.On([&] {
        Game::UIManager::Instance()->PlayButtonClick(Meta::MatchType::Rating, {});
        guest.Settle();
        EXPECT_THAT(guest.Dialog(), HasSubstr("leave your squad"));
    });
}

TEST_F(ZombieModeScreenTest, ASquadStaysWhereverItsMemberHearsNews) {
    // The friends screen is opened once and left again, so that it already exists when the news of
    // the squad arrives while another screen is shown.
    Open<Game::UI::FriendsScreen>();
    Game::UIManager::Instance()->ActivateStartScreen();
    Settle();
    ServedGuest guest(*this);
    guest.On([&] {
        Game::GroupRequests::Instance().SendGroupInvite(player->account.playerId, Meta::GroupType::Zombie);
        guest.Settle();
    });
    // The roles are turned round here: the guest leads, and the local player accepts from the
    // start screen without ever going to the lobby. The account told afterwards must not dissolve
    // the squad.
    Game::GroupRequests::Instance().RespondToGroupInvite(guest.player->groupId, true);
    Settle();
    Tell();
    EXPECT_TRUE(Game::Group::Instance().IsGroupActive());
}

TEST_F(ZombieModeScreenTest, WhoIsInvitedFromTheLobbyPlaysZombies) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    sam.isInhabitant = true; // he comes at once
    player->friends = {sam.account.playerId};
    Open<Game::UI::FriendsScreen>();
    // Leaves the friends screen on another page than the list, so the click on the empty seat has
    // to bring the list forward.
    Click("FindPlayers"); // where he was last
    Click("Navigation/Home");
    // For a minute Sam counts as busy. The list has to say so and still let him be invited.
    sam.busyUntil = server.Now() + 60;
    Click("Seats/2/Invite");
    EXPECT_EQ(Screen(), "FriendsScreen");
    EXPECT_THAT(Texts("Squad"), Contains("Squad: 1, up to 3"));
    EXPECT_THAT(Texts("List"), Contains("Busy"));
    Click("Add to squad");
    Click("Confirm");
    Click("OK");
    EXPECT_EQ(Game::Group::Instance().Info()->groupType, Meta::GroupType::Zombie);
    EXPECT_THAT(Texts("Squad"), Not(Contains("Play against friends"))) << "Sam waits for zombies alone";
    Click("Navigation/Home");
    EXPECT_EQ(Screen(), "ZombieModeScreen");
    EXPECT_THAT(Texts("Seats"), Contains("Sam"));

    // They part only there.
    Click("Menu/Open");
    // A look at another page through the side menu keeps the zombie squad. Only "Menu/Home" turns
    // it into an ordinary one, with the same member.
    Click("Menu/Clan");
    Click("Navigation/Home");
    EXPECT_EQ(Screen(), "ZombieModeScreen");
    Click("Menu/Open");
    Click("Menu/Home");
    EXPECT_EQ(Screen(), "StartScreen");
    ASSERT_TRUE(Game::Group::Instance().IsGroupActive()) << "Sam comes along";
    EXPECT_EQ(Game::Group::Instance().Info()->groupType, Meta::GroupType::Default);
}

TEST_F(ZombieModeScreenTest, NobodyWaitsForWhoWasInvitedToAnotherMatch) {
    Click("Navigation/Home");
    // Unlike in MeetSamAtHome, Sam isn't marked as an inhabitant, so he doesn't come at once and
    // the invitation stays open. The squad exists on the server all the same, as groupId shows.
    player->friends = {server.AddPlayer("Sam").account.playerId};
    Click("Squad");
    Click("Add to squad");
    Click("Confirm");
    Click("OK");
    ASSERT_NE(player->groupId, "");
    Click("Navigation/Home");
    // Breaks the line and waits until the player is online again and out of the squad. Both are
    // needed: the request to leave was dropped, so the game has to make up for it after
    // reconnecting.
    const auto hasLeftAfterAll = [this] {
        server.Disconnect(*player);
        return RunUntil([this] { return player->groupId.empty() && player->IsOnline(); }, 30);
    };
    server.Drop<Meta::LeaveGroupRequest>();
    Click("Zombies");
    EXPECT_TRUE(hasLeftAfterAll());
    Settle();

    Click("Seats/2/Invite");
    Click("Add to squad");
    Click("Confirm");
    Click("OK");
    ASSERT_NE(player->groupId, "");
    Click("Navigation/Home");
    EXPECT_NE(player->groupId, "") << "he is in the lobby again";
    server.Drop<Meta::LeaveGroupRequest>();
    // The first "Home" led from the friends back to the lobby and kept the squad. This second one
    // leaves the lobby, and with it the squad.
    Click("Navigation/Home");
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_TRUE(hasLeftAfterAll()) << "Sam would wait for him there";
}

TEST_F(ZombieModeScreenTest, ALeaderTakesHisSquadAlong) {
    MeetSamAtHome();
    Click("Zombies");
    EXPECT_THAT(Dialog(), HasSubstr("Invited there: Sam"));
    Click("Confirm");
    EXPECT_EQ(Screen(), "ZombieModeScreen");
    EXPECT_THAT(Texts("Seats"), Contains("Sam"));
    EXPECT_THAT(Texts("Play"), Contains(HasSubstr("READY")));
}

TEST_F(ZombieModeScreenTest, ALeaderWhoThinksBetterOfItKeepsHisSquad) {
    Click("Navigation/Home");
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    // Kept as a copy, because the id in player may change while the squad moves.
    const std::string squad = player->groupId;
    Click("Zombies");
    Click("Cancel");
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_EQ(player->groupId, squad) << "nobody was called";
    // Goes to the lobby with the squad and back home twice. The second round shows that the first
    // left a squad that can be taken along again, with the same leader and the same member.
    for (int look = 1; look <= 2; ++look) {
        Click("Zombies");
        Click("Confirm");
        Click("Navigation/Home");
        EXPECT_EQ(Game::Group::Instance().LeaderId(), player->account.playerId);
        EXPECT_TRUE(Game::Group::Instance().IsAlreadyMember(guest.player->account.playerId)) << look;
    }
}

TEST_F(ZombieModeScreenTest, WhoseSquadHasRoomThereReadsThatHisLeaderTakesEverybodyAlong) {
    Click("Navigation/Home");
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    guest.On([&] {
        guest.Click("Zombies");
        EXPECT_THAT(Dialog(), HasSubstr("leader can invite everybody along"));
    });
}

TEST_F(ZombieModeScreenTest, ALateResultLeavesTheNextSquadAlone) {
    MeetSamAtHome();
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Zombie;
    // The squad at home has nothing to do with this zombie match. "Continue" must therefore lead
    // to the start screen and not to the lobby, and must not dissolve the squad.
    Game::UIManager::Instance()->ActivateZombieModeResultScreen(match);
    Settle();
    Click("ZombieModeResultScreen/Continue");
    EXPECT_EQ(Screen(), "StartScreen");
    EXPECT_TRUE(Game::Group::Instance().IsGroupActive());
}

TEST_F(ZombieModeScreenTest, WhatALateResultBroughtIsShownThere) {
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Zombie;
    match.account = Served();
    // emplace_back returns the new reward, so only its amount is set and the rest keeps its
    // defaults.
    match.rewards.emplace_back().amount = 600;
    server.Push(*player, match);
    LetPopupsCome();
    EXPECT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }));
}

TEST_F(ZombieModeScreenTest, TheRatingsWayBackLeavesTheSquadAlone) {
    Click("Navigation/Home");
    Click("StartScreen/Rating/Button");
    Click("LEADERBOARD");
    // The ratings are reached from the leaderboard here and not from the lobby, so "Home" has to
    // return to the leaderboard.
    Click("RatingTablesScreen/Zombies");
    Click("Navigation/Home");
    EXPECT_EQ(Screen(), "RatingTablesScreen");

    // One minute after the season's end nobody has a result. ElementsAre demands exactly the title
    // and the empty notice, so anything left over would fail the test.
    Advance(Game::ScheduleConfig::Instance().GetCurrentTimeBounds<Game::ZombieModeData>().endTimestamp - server.Now() +
            60);
    Click("RatingTablesScreen/Zombies");
    EXPECT_THAT(Texts("ZombieModeRatingsScreen"), testing::ElementsAre("LEADERS", "No squad has reached a floor yet"))
        << "no frame either";
}

TEST_F(ZombieModeScreenTest, ItsLeadersComeOnceTheLineIsBack) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    BestZombieResult best;
    best.completedWaves = 7;
    best.teamMembers = {sam.Info()};
    sam.bestZombieResult = std::make_shared<BestZombieResult>(best);
    // The answer to the first request is held back and the line then breaks, so the page is left
    // with its title alone. After StopInterfering() nothing is clicked: the page has to ask again
    // by itself.
    server.Stall<Meta::GetZombieModeLeaderboardRequest>();
    Open<Game::UI::ZombieModeRatingsScreen>();
    LoseConnection(*this);
    Press(Engine::Key::Escape); // he was told why
    EXPECT_THAT(Texts("ZombieModeRatingsScreen"), testing::ElementsAre("LEADERS"));
    server.StopInterfering();
    EXPECT_TRUE(RunUntil([] { return testing::Value(Texts("ZombieModeRatingsScreen"), Contains("Sam")); }, 90));
}

TEST_F(ZombieModeScreenTest, WhoseLineBreaksOverHisFrameHearsThatHeHasIt) {
    BestZombieResult best;
    best.completedWaves = 7;
    // The player is named in the team, but only Sam's account holds the result. The right to claim
    // depends on the player's own result, which is set further below.
    best.teamMembers = {player->Info()};
    server.AddPlayer("Sam").bestZombieResult = std::make_shared<BestZombieResult>(best);
    Advance(Game::ScheduleConfig::Instance().GetCurrentTimeBounds<Game::ZombieModeData>().endTimestamp - server.Now() +
            60);
    Open<Game::UI::ZombieModeRatingsScreen>();
    EXPECT_THAT(Texts("Page"), Not(Contains("CLAIM"))) << "he had left before his squad got there";
    Click("Navigation/Home");

    player->bestZombieResult = std::make_shared<BestZombieResult>(best);
    Open<Game::UI::ZombieModeRatingsScreen>();
    // The claim takes effect but its answer never arrives before the line breaks, so the button is
    // still there afterwards. The second click is answered with "already", and only then does the
    // button go.
    server.Stall<Meta::ClaimZombieModeLeaderboardRewardRequest>();
    Click("Page/Claim");
    server.Disconnect(*player);
    ASSERT_TRUE(RunUntil([&] { return player->IsOnline(); }, 30));
    Settle();
    Click("OK");
    Click("Page/Claim");
    EXPECT_THAT(Dialog(), HasSubstr("already"));
    Click("OK");
    EXPECT_THAT(Texts("Page"), Not(Contains("CLAIM")));
}

TEST_F(ZombieModeScreenTest, WhoHasTheWholeFrameReadsWhatTheBestGetInstead) {
    // Goods::Of gives the player's entry for this frame, which is then overwritten with a fully
    // grown one.
    Goods::Of(Served().avatarFrames,
              Data::AvatarFrameDataId(1)) = {.id = Data::AvatarFrameDataId(1), .level = 20, .grade = 5};
    Tell();
    Click("Leaders");
    EXPECT_THAT(Texts("ZombieModeRatingsScreen"), Contains(AllOf(HasSubstr("squads win"), HasSubstr("1,500"))));
}

TEST_F(ZombieModeScreenTest, QuestsLeadersAndResultLeadBackToTheLobby) {
    Click("Quests");
    EXPECT_THAT(Texts("Quest"), Contains("0 / 50"));
    EXPECT_THAT(Texts("Play"), Contains("PLAY")) << "the match can begin here, too";
    Click("Navigation/Home");
    for (Meta::Account::Quest& quest : Served().quests)
        quest.ready |= quest.id == 501;
    Tell();
    Click("Quests");
    Press(Engine::GamepadButton::South); // shows the frame
    // The first press only reveals the frame and must leave the selection on "Claim". If "Play"
    // were selected, the second press would begin a match.
    EXPECT_EQ(Engine::EventSystem::Current()->Selected()->name, "Claim");
    Press(Engine::GamepadButton::South);
    SeeRewards();
    EXPECT_EQ(Screen(), "ZombieModeQuestsScreen") << "who wants to claim doesn't begin a match";
    Click("Navigation/Home");
    EXPECT_EQ(Screen(), "ZombieModeScreen");

    BestZombieResult best;
    best.completedWaves = 7;
    best.completedWaveTime = 125;
    best.teamMembers = {player->Info()};
    // make_shared copies the result, so the changes to best for the rivals below don't reach the
    // player's own seven floors.
    player->bestZombieResult = std::make_shared<BestZombieResult>(best);
    for (int i = 0; i < 30; ++i) {
        // The first fifteen rivals have 40 down to 26 floors and the other fifteen have 6. The
        // player's seven put him sixteenth, with many squads on either side, and his row must
        // still be found.
        best.completedWaves = static_cast<std::uint8_t>(i < 15 ? 40 - i : 6);
        ServedPlayer& rival = server.AddPlayer("Rival" + std::to_string(i));
        best.teamMembers = {rival.Info()};
        rival.bestZombieResult = std::make_shared<BestZombieResult>(best);
    }
    Click("Leaders");
    EXPECT_THAT(Texts("Squad"), Contains("7"));
    Click("Reward/Look");
    EXPECT_EQ(Popup(), "FramesPopup") << "how the frame grows";
    Click("FramesPopup/Close");
    Click("Navigation/Home");

    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Zombie;
    match.zombieMatchResults.completedWaves = 3;
    match.zombieMatchResults.players.resize(1);
    match.zombieMatchResults.players[0].name = "Grete";
    // The row shows the sum over the types of zombies: 12 + 5 = 17. The event carries no rewards,
    // which is what the notice checked below is about.
    match.zombieMatchResults.players[0].killsByZombieType = {{1, 12}, {2, 5}};
    Game::UIManager::Instance()->ActivateZombieModeResultScreen(match);
    Settle();
    EXPECT_THAT(Texts("Rows/1"), Contains("17"));
    EXPECT_THAT(Texts("AntiBot"), Contains(testing::HasSubstr("no rewards"))) << "the floors weren't counted";
    // The result screen is open while the language changes, and no Settle() follows: its texts
    // have to be replaced at once.
    Game::LocalSettings::Instance().SetLanguage(Meta::Language::German); // the side menu leads to it
    EXPECT_THAT(Texts("ZombieModeResultScreen"), testing::Not(Contains(HasSubstr("Floors cleared"))));
    Game::LocalSettings::Instance().SetLanguage(Meta::Language::English);
    Click("Rows/1/Player");
    EXPECT_THAT(Texts("PlayerCard"), Contains("Grete"));
    Click("PlayerCard/Close");
    const auto* lobby = Game::UIManager::Instance()->GetScreenInstance<Game::UI::ZombieModeScreen>();
    Engine::EventSystem::Current()->ForgetScreen(lobby->GetSceneObject()); // as a fight does
    Click("ZombieModeResultScreen/Continue");
    EXPECT_EQ(Screen(), "ZombieModeScreen");
    // This falls into the time just after the return, when a press must have no effect. Three
    // seconds later "Play" is selected again, so a gamepad can be used as before.
    world.Run(1.7);
    Press(Engine::GamepadButton::South);
    EXPECT_EQ(Screen(), "ZombieModeScreen") << "whoever presses once too often keeps his attempt";
    world.Run(3);
    EXPECT_EQ(Engine::EventSystem::Current()->Selected()->name, "Play");
}

} // namespace
