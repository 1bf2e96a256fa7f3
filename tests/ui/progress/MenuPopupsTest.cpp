/*
 * Runs the menus against a served account and checks which popups open by themselves, in which
 * order, and what holds them back. A test shapes the account through Served(), hands it to the
 * client with Tell() and lets popups open with LetPopupsCome(). Await then takes the next popup by
 * its name, and ExpectQuiet makes sure that none follows. No match is played here: raising
 * FinishedMatchesCount of the ClientManager stands for it, and Advance lets days go by. The
 * calendar's choice of days is also checked alone, without any menus.
 */
#include "ui/progress/MenuPopups.h"

#include "battle/BattlePlayer.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/ZombieModeConfig.h"
#include "core/settings/LocalSettings.h"
#include "engine/ui/Layout.h"
#include "guide/NavigationGraph.h"
#include "guide/NavigationNode.h"
#include "meta/ServerConnection.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ProgressionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/EventData.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/SeasonConfig.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/teasers/FeatureTeaserData.h"
#include "servers/meta/operations/Goods.h"
#include "session/ClientManager.h"
#include "shop/offers/MetaOffersConfig.h"
#include "social/GroupRequests.h"
#include "ui/ServedMenus.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/EventScreen.h"
#include "ui/progress/RatingTablesScreen.h"
#include "ui/progress/ZombieModeScreen.h"
#include "ui/widgets/images/AvatarView.h"

using Engine::Key;
using Game::UI::DailyRewardMessage;
using testing::Contains;
using testing::HasSubstr;

namespace {

// The inherited constructors let NewcomerTest hand over a set-up function of its own, while the
// other tests take the default.
struct MenuPopupsTest : ServedMenus {
    using ServedMenus::ServedMenus;

    // Runs after each test, so an error reported on the way fails even a test whose own
    // expectations all hold. Tests that end with a mere Await or Screen() check lean on this.
    void TearDown() override { EXPECT_THAT(world.Errors(), testing::IsEmpty()); }
    // It comes by itself, before any other.
    void Await(const std::string& popup) {
        // Waits for whichever popup comes first, not for the named one; that is what proves the
        // order. If MarathonPopup came where DailyRewardMessage is due, the next line fails. The
        // same line catches a wait that ran out, as Popup() is then still empty.
        RunUntil([] { return !Popup().empty(); });
        // The assertion leaves only this helper. The calling test goes on, so later failures in it
        // may merely follow from this one.
        ASSERT_EQ(Popup(), popup);
        Settle();
    }
    void ExpectQuiet() {
        // Here the wait is meant to run out: true would mean that a popup came within the limit of
        // 5, and its name is printed. Each call therefore costs that much time in the test's
        // world.
        EXPECT_FALSE(RunUntil([] { return !Popup().empty(); }, 5)) << Popup();
        EXPECT_EQ(Screen(), "StartScreen");
    }
    // Whose page opens by itself.
    void BeginDanceBattle() {
        constexpr double start = 1'800'835'200;
        // Ends 60 seconds after the start whatever the server's clock says: with 1,000 seconds
        // still to go it advances by 1,060. It must be called before the start, or the step would
        // shrink and could turn negative.
        Advance(start - server.Now() + 60);
    }
    void TakeDailyReward() {
        Await("DailyRewardMessage");
        Click("DailyRewardMessage/Claim");
        SeeRewards();
    }
};

struct NewcomerTest : MenuPopupsTest {
    // The set-up function gets the server and does nothing to it, so the account stays as it was
    // made.
    NewcomerTest() : MenuPopupsTest([](AccountServer&) {}) {}
};

TEST_F(NewcomerTest, OnlyTheDailyRewardComesBeforeTheFirstMatch) {
    LetPopupsCome();
    Await("DailyRewardMessage");
    EXPECT_THAT(Texts("DailyRewardMessage/1"), Contains("Today"));
    // Taken as a number before the key is pressed, since the served account itself changes with
    // the claim.
    const std::int64_t before = Served().hardCurrency;
    Press(Key::Escape); // does what the only button does
    SeeRewards();
    EXPECT_EQ(Served().hardCurrency, before + 4);
    ExpectQuiet();

    // Nothing else changes between the quiet above and the popup below, so this one match is what
    // MarathonPopup was waiting for.
    ++Game::ClientManager::Instance()->FinishedMatchesCount;
    Await("MarathonPopup");
}

TEST_F(MenuPopupsTest, EachFurtherDayBeginsWithOnePressForAllItsGifts) {
    Served().claimedDailyRewards = 1;
    Tell();
    LetPopupsCome();
    // A copy, not a reference: the three counters below are compared with their state before the
    // press, which raises each of them by one.
    const auto before = Served();
    Await("DailyRewardMessage");
    Click("DailyRewardMessage/Claim");
    EXPECT_THAT(Texts(), Contains("Your daily reward + Seven days + Your reward"));
    SeeRewards();
    EXPECT_EQ(Served().claimedDailyRewards, 2);
    EXPECT_EQ(Served().activeMarathon->claimedRewardsCount, before.activeMarathon->claimedRewardsCount + 1);
    EXPECT_EQ(Served().claimedPeriodicRewards, before.claimedPeriodicRewards + 1);
    ExpectQuiet();
}

TEST_F(MenuPopupsTest, TheNextDayBeginsWithItsRewardAlsoWhereTheGameStayedOpenAfterAMatch) {
    LetPopupsCome();
    ++Game::ClientManager::Instance()->FinishedMatchesCount;
    TakeDailyReward();
    ExpectQuiet();
    // 86,460 seconds, a day and a minute, so the next day has surely begun. The count of 2 at the
    // end shows that both rewards were really claimed, one for each day.
    constexpr double night = 24 * 3600 + 60;
    Advance(night);
    TakeDailyReward();
    EXPECT_EQ(Served().claimedDailyRewards, 2);
}

TEST_F(MenuPopupsTest, WhoTakesOverTheGameIsGreetedAlsoAfterAMatchOfTheOther) {
    LetPopupsCome();
    ++Game::ClientManager::Instance()->FinishedMatchesCount;
    TakeDailyReward();
    ExpectQuiet();
    // With its devices gone, the account is no longer tied to this client when it connects again.
    // The match count stays raised and the message was taken a moment ago, yet the greeting has to
    // come.
    player->devices.clear();
    Meta::ServerConnection::Instance()->Reconnect();
    Await("DailyRewardMessage");
}

TEST_F(NewcomerTest, NoEventLeadsHimAwayBeforeTheFirstMatch) {
    BeginDanceBattle();
    // Popups haven't been let in here, so what counts is the second half of this check: the screen
    // is still StartScreen although the event has begun.
    ExpectQuiet();
    ++Game::ClientManager::Instance()->FinishedMatchesCount;
    EXPECT_TRUE(RunUntil([] { return Screen() == "EventScreen"; }));
}

TEST_F(MenuPopupsTest, EnterClosesWhatGreetsOnAPage) {
    Game::UIManager::Instance()->ActivateBattlePassScreen();
    ASSERT_TRUE(RunUntil([] { return Popup() == "PassPopup"; }, 5)) << Popup();
    Settle();
    Press(Key::Return);
    Settle();
    EXPECT_EQ(Popup(), "");
}

TEST_F(MenuPopupsTest, EnterOpensNoWebPageThatNobodyAskedFor) {
    Served().rating = 5000;
    ASSERT_TRUE(AwaitPopup("CommunityPopup"));
    Press(Key::Return);
    Settle();
    EXPECT_EQ(Popup(), "");
}

TEST_F(MenuPopupsTest, ALongLineAboutTheNextDayDoesNotRunIntoItsTimer) {
    Game::LocalSettings::Instance().SetLanguage(Meta::Language::Malay);
    ASSERT_TRUE(AwaitPopup("MarathonPopup"));
    const Engine::Transform& popup = Game::UIManager::Instance()->PopupMessages().VisiblePopup()->GetTransform();
    const auto& line = *popup.Find("Body/Next")->GetComponent<Engine::RectTransform>();
    // The height the text wants is held against the height it has. In a box 40 high up to 60 is
    // allowed, which leaves room for tall letters, but a second line would want about 80 and fail.
    EXPECT_LT(Engine::LayoutUtility::GetPreferredSize(line, Engine::Axis::Vertical), 1.5f * line.Size().y);
}

TEST_F(MenuPopupsTest, TheLastDaysOfTheCalendarStandInTheMiddle) {
    Served().claimedDailyRewards = 27;
    Tell();
    LetPopupsCome();
    Await("DailyRewardMessage");
    const Engine::Transform& popup = Game::UIManager::Instance()->PopupMessages().VisiblePopup()->GetTransform();
    // The Claim button serves as the mark for the middle; only the positions across are compared.
    EXPECT_NEAR(popup.Find("Body/Days/3")->Position().x, popup.Find("Body/Claim")->Position().x, 0.01f);
}

TEST_F(MenuPopupsTest, WhoHasClaimedMoreDaysThanThereAreNowBeginsAnew) {
    Served().claimedDailyRewards = 100;
    // A day passes so that a reward is due again. That the popup opens, and that TearDown finds no
    // errors, shows that a count beyond the calendar's end is coped with.
    Advance(86'400);
    LetPopupsCome();
    Await("DailyRewardMessage");
}

TEST_F(MenuPopupsTest, TheOpenCalendarShowsWhatNewerConfigurationGives) {
    LetConfigurationRest();
    LetPopupsCome();
    Await("DailyRewardMessage");
    // Changes the shared configuration in place, behind its const access, while the popup is open.
    // Without LetConfigurationRest above, a reload could put the old value back; the Tell() after
    // it makes the popup read the new one.
    const_cast<Game::PlayerProgressionConfig::Reward&>(Game::PlayerProgressionConfig::Instance().GetDailyReward(0))
        .hardCurrency = 77;
    Tell();
    EXPECT_THAT(Texts("DailyRewardMessage/Claim"), Contains(testing::HasSubstr("77")));
}

TEST_F(MenuPopupsTest, ADayPromisesNoShardsToAHeroWhoHasJustGotHisLast) {
    Served().claimedDailyRewards = 6;
    Tell();
    // Set between two Tell() calls, so that the client first knows the hero without this level and
    // then sees him reach it. Expecting Castor as well keeps the check below from passing on an
    // empty popup.
    Goods::Of(Served().heroes, Data::HeroId(3)).level = 5;
    Tell();
    LetPopupsCome();
    Await("DailyRewardMessage");
    EXPECT_THAT(Texts("DailyRewardMessage"), testing::AllOf(Contains("Castor"), testing::Not(Contains("Bolt"))));
}

TEST_F(MenuPopupsTest, NothingOpensUnderThePointerOfWhoIsOnHisWay) {
    LetPopupsCome();
    // Sixty small moves, from 0 to 1,180 in steps of 20, with 0.05 between them: for 3 in all the
    // pointer never rests, and no popup may open in that time.
    for (float x = 0; x < 1200; x += 20) {
        Engine::Input::TellMouse({x, 300});
        world.Run(0.05);
        EXPECT_EQ(Popup(), "");
    }
    Click("Menu/Open");
    // The pointer is still now, so it is the open menu that holds the message back. It comes once
    // Escape has closed the menu.
    ExpectQuiet();
    Press(Key::Escape);
    Await("DailyRewardMessage");
}

TEST_F(MenuPopupsTest, ARewardHoldsNobodyUpWithoutAConnection) {
    LetPopupsCome();
    Await("DailyRewardMessage");
    LoseConnection(*this);
    Press(Key::Escape);
    EXPECT_THAT(Dialog(), HasSubstr("connection"));
    // Closes the dialog. The message whose claim failed must not open again by itself, or the
    // player would be caught between the two; a click on the marathon still answers, with the same
    // dialog.
    Press(Key::Escape);
    ExpectQuiet();
    Click("Offers/Marathon");
    EXPECT_THAT(Dialog(), HasSubstr("connection"));
}

TEST_F(MenuPopupsTest, WhileAMateIsReadyOnlyRewardsOpenByThemselves) {
    Served().matchesCount = 20;
    Tell();
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    // Switches the guest's readiness over, so the order of calls matters: after the first and
    // third he is ready, after the second and fourth he isn't. GroupRequests is reached through
    // Instance(), so the call has to run inside guest.On to act for him and not for the player.
    const auto changeMind = [&guest] {
        guest.On([&] {
            Game::GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus();
            guest.Settle();
        });
    };
    changeMind();
    LetPopupsCome();
    TakeDailyReward(); // he may always be
    Await("MarathonPopup");
    Click("MarathonPopup/Close");
    Game::ClientManager::Instance()->FinishedMatchesCount += 3;
    ExpectQuiet();
    changeMind();
    Await("LanternNightWelcome");
    Press(Key::Escape);
    // From here popups stay away, so that only the event's page can break the quiet while the mate
    // is ready.
    LetPopupsCome(false);

    changeMind();
    BeginDanceBattle();
    ExpectQuiet();
    changeMind();
    EXPECT_TRUE(RunUntil([] { return Screen() == "EventScreen"; }));
}

TEST_F(MenuPopupsTest, WhatWasClaimedOnAnotherDeviceIsNoLongerOffered) {
    LetPopupsCome();
    Await("DailyRewardMessage");
    // Puts the claim to the server directly, past this client, which learns of it only with the
    // next Tell(). The open popup has to go at once, without further waiting.
    server.Answer(*player, Meta::ClaimDailyRewardRequest());
    Tell();
    EXPECT_EQ(Popup(), "");
    ASSERT_TRUE(AwaitPopup("ZombieWelcomePopup"));
    server.Answer(*player, Meta::ClaimFreeZombieAvatarRequest());
    Tell();
    EXPECT_NE(Popup(), "ZombieWelcomePopup");
}

TEST_F(MenuPopupsTest, NewsComeOneByOneWithMatchesInBetween) {
    Served().matchesCount = 20;
    Tell();
    // Keeps one answer outstanding. While the client waits for it nothing may open, not even the
    // daily reward.
    server.Stall<Meta::ListFriendsRequest>();
    Meta::ServerConnection::Ask(Meta::ListFriendsRequest(), [](const auto&) {}, {});
    LetPopupsCome();
    ExpectQuiet(); // what can't come now comes later
    server.Release();
    TakeDailyReward();
    Await("MarathonPopup");
    Click("Cell2/Button"); // who looks into a day comes back
    ASSERT_EQ(Screen(), "KitRewardsPreviewScreen");
    EXPECT_FALSE(Game::UI::NavigationGraph::IsPainted(Game::UINavigationConfig::Instance().StartingNode()))
        << "the arrow only leads back there";
    Press(Key::Escape);
    ASSERT_EQ(Popup(), "MarathonPopup");
    Click("MarathonPopup/Close");
    ExpectQuiet();
    // A reference to the client's own counter, so each addition below counts at once as matches
    // played.
    int& matches = Game::ClientManager::Instance()->FinishedMatchesCount;
    matches += 3;
    // However they are closed, they stay closed.
    for (const char* news : {"LanternNightWelcome", "CompetitionPopup"}) {
        Await(news);
        Press(Key::Escape);
        ExpectQuiet();
        // Three matches make room for one more piece of news. Those added in the last round
        // already count for ZombieWelcomePopup after the loop.
        matches += 3;
    }
    Await("ZombieWelcomePopup");
    Click("ZombieWelcomePopup/Close");
    EXPECT_THAT(Texts("Occasion"), Contains(HasSubstr("This avatar is for")))
        << "their gift, also to who reads nothing";
    SeeRewards();
    ExpectQuiet();

    matches += 3;
    Await("ShortFeaturePopup");
    EXPECT_THAT(Texts("ShortFeaturePopup"), Contains("New in the armoury"));
    Click("ShortFeaturePopup/Next");
    EXPECT_EQ(Screen(), "WeaponsScreen");
    EXPECT_THAT(Texts("WeaponsScreen/Name"), Contains(HasSubstr(">Hailstorm<"))) << "the list opens there";
    Click("Home");
    ExpectQuiet();

    matches += 3;
    Await("FeaturePopup");
    EXPECT_THAT(Texts("FeaturePopup/Body"), Contains("Maren by lantern light"));
    Click("FeaturePopup/Next");
    EXPECT_EQ(Screen(), "CompetitionScreen");
    EXPECT_THAT(Texts("CompetitionScreen"), Contains(HasSubstr(">Field Surgeon<"))) << "where her outfit is won";
    Click("Home");

    matches += 3;
    Await("RewardPopup"); // what a crate can hold
    Press(Key::Return);   // whoever goes on and on buys nothing
    // Enough matches for further news, and yet it stays quiet. So it is the date set below that
    // brings SeasonEndingMessage, not the count.
    matches += 3;
    ExpectQuiet();

    Game::SeasonConfig::Instance().seasonEndDate = Meta::ServerTime::UtcNowTimestamp() + 86'400;
    Await("SeasonEndingMessage"); // not months before
    const auto cornerOf = [](const char* part, std::size_t corner) {
        const auto* popup = Game::UIManager::Instance()->PopupMessages().VisiblePopup();
        return popup->GetTransform().Find(part)->GetComponent<Engine::RectTransform>()->WorldCorners()[corner].y;
    };
    // Corner 1 of the title is its upper edge and corner 0 of the cross its lower one, so the
    // title has to lie wholly below the cross.
    EXPECT_LT(cornerOf("Body/Title", 1), cornerOf("Body/Close", 0)) << "the cross would cover the end of a long title";
    Advance(86'400);
    EXPECT_NE(Popup(), "SeasonEndingMessage") << "the next one has only begun";
}

TEST_F(MenuPopupsTest, AnOfferIsEnoughUntilTheNextMatches) {
    Game::MetaOffersConfig::Instance().showsUnasked = true;
    Served().matchesCount = 20;
    Served().secondsUntilDailyReward = 86'400; // he has today's
    Served().offers.push_back({.offerId = Data::OfferId(3), .timeout = 86'400});
    Tell();
    LetPopupsCome();
    Await("MarathonPopup");
    Click("MarathonPopup/Close");
    Click("Loadout");
    Click("Operator");
    // Raised while another screen is open, so nothing can come before the player is back at the
    // start. There the offer comes in place of the news that these matches would have brought, and
    // the news must wait for the next ones.
    Game::ClientManager::Instance()->FinishedMatchesCount += 3;
    Click("Navigation/Home");
    Click("Navigation/Home");
    Await("OfferPopup");
    Press(Key::Escape);
    ExpectQuiet();
}

TEST_F(MenuPopupsTest, WhoHasFoundAnEventIsNotWelcomedToIt) {
    Served().matchesCount = 20;
    Tell();
    Open<Game::UI::EventScreen>();
    Click("Tabs/Leaderboard");
    Click("Home");
    LetPopupsCome();
    TakeDailyReward();
    Await("MarathonPopup");
    Click("MarathonPopup/Close");
    Game::ClientManager::Instance()->FinishedMatchesCount += 3;
    // In the usual order LanternNightWelcome and CompetitionPopup would come first. Having opened
    // the event and its leaderboard, the player is spared both.
    Await("ZombieWelcomePopup");
}

TEST_F(MenuPopupsTest, WhoWasWithTheZombiesIsWelcomedOnlyForTheirAvatar) {
    using Game::ZombieModeConfig;
    Open<Game::UI::ZombieModeScreen>();
    // A visit alone doesn't end the welcome while the avatar is still to be had; only with the
    // avatar given below does it stop.
    EXPECT_TRUE(ZombieModeConfig::ShouldShowWelcomeMessage());
    server.Give(*player,
                {{.type = Meta::KitRewardType::Avatar, .avatarId = ZombieModeConfig::Instance().freeAvatarId}});
    Tell();
    EXPECT_FALSE(ZombieModeConfig::ShouldShowWelcomeMessage());
}

TEST_F(MenuPopupsTest, AFrameThatIsFullyGrownPromisesNoFurtherStep) {
    const Data::AvatarFrameDataId frame = Game::ZombieModeConfig::Instance().leaderBoardRewardAvatarFrameId;
    server.Give(*player,
                {{.type = Meta::KitRewardType::Avatar, .avatarId = Game::ZombieModeConfig::Instance().freeAvatarId}});
    Served().avatarFrames = {{.id = frame, .level = 20, .grade = 5}};
    // He owns the avatar but hasn't visited the mode, so he is still welcomed. Only both together
    // end it, as the test before this one shows.
    ASSERT_TRUE(AwaitPopup("ZombieWelcomePopup"));
    const auto* popup = Game::UIManager::Instance()->PopupMessages().VisiblePopup();
    EXPECT_EQ(popup->GetSceneObject().GetComponentsInChildren<Game::UI::AvatarView>().size(), 1U);
    // One second past the end of the mode. The popup has to close by itself, as nothing is
    // pressed.
    Advance(Game::ZombieModeConfig::EndTimestamp() - server.Now() + 1);
    EXPECT_TRUE(RunUntil([] { return Popup() != "ZombieWelcomePopup"; })) << "it greets those who are here";
}

// A server may add records before it has sent their looks.
TEST_F(MenuPopupsTest, CompetitionsWithoutLooksDoNoHarm) {
    // Takes the looks from every competition. The cast to a reference throws on a record of
    // another type, so such a record would fail the test and not be passed over.
    for (const auto& record : Game::CompetitionDataCollection::Instance().elements)
        dynamic_cast<Game::AbstractCompetitionData&>(*record).uiSettings = nullptr;
    // Points give the event's competition something to show, so the popups and tables below really
    // come upon a record without looks.
    server.AddCompetitionPoints(server.Player(), Meta::CompetitionType::Event, 150);
    Served().matchesCount = 20;
    Tell();
    LetPopupsCome();
    TakeDailyReward();
    Await("MarathonPopup");
    Click("MarathonPopup/Close");
    Open<Game::UI::RatingTablesScreen>();
    for (const char* tab : {"Tabs/Players", "Tabs/Clans", "Tabs/Fame"})
        Click(tab);
    EXPECT_EQ(Screen(), "RatingTablesScreen");
}

TEST(DailyRewardMessageTest, TheCurrentDayStandsInTheMiddle) {
    const auto start = [](int claimed) {
        return DailyRewardMessage::FindStart(claimed, 7, 28);
    };
    // With 2 claimed the third day is current, but the row can't begin before day 1. With 10
    // claimed the 11th is current and stands in the middle of 8 to 14. With 26 claimed the row
    // would begin at 24 and run to 30, so it stops at 22, the last start that leaves seven days of
    // 28.
    EXPECT_EQ(start(2), 1);
    EXPECT_EQ(start(10), 8);
    EXPECT_EQ(start(26), 22);
}

} // namespace
