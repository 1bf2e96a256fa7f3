/*
 * Plays the clan menus against a server object that the test holds itself, so both ends of a
 * conversation can be read and changed. A test usually sets up clans and members on the served
 * side, lets the client catch up with Settle, clicks through the screens by object path or label,
 * and then compares texts and dialogs with what server and client hold. What happens on another
 * device is written straight into the served data and must be told or fetched before the client
 * can know of it. A second client, ServedGuest, plays other people: what runs inside its On call
 * sees the guest's singletons and screens instead of the player's.
 */
#include "account/Account.h"
#include "core/settings/LocalSettings.h"
#include "engine/device/Device.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/UIText.h"
#include "guide/NavigationGraph.h"
#include "meta/MessageTypes.h"
#include "meta/ServerConnection.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/MatchResults.h"
#include "servers/meta/Inhabitants.h"
#include "servers/meta/data/ServedClan.h"
#include "social/FriendRequests.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClansConfig.h"
#include "ui/ServedMenus.h"
#include "ui/clan/ClanActions.h"
#include "ui/clan/ClanScreen.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/FoldoutActionListDialog.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

using namespace Game;
using Meta::ClanMemberRole;
using testing::AllOf, testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::Not;

namespace {

struct ClanTest : ServedMenus {
    // Goes to whichever text field is open, so a click on that field has to come first. The single
    // step hands the text over; confirming it is left to the caller.
    void Enter(const std::string& text) {
        Engine::Input::TellText(text);
        world.Step();
    }
    // Skips the settings screen: the clan is made on the server with the player as its first
    // member, and the forced GetMyClan then brings it to the client. The tag is OWL whatever the
    // name.
    void Found(const std::string& name) {
        server.AddClan(*player, name, "OWL");
        Clan::Instance().GetMyClan(true);
        Settle();
    }
    // Into a clan of somebody else.
    ServedClan& BeInvited() {
        // The clan has to exist before the invitation is sent. The request is answered in Lark's
        // name and carries just the invitee, so the clan is that of the sender. The player stays
        // outside it, and the returned reference lets a test change the clan behind his back.
        ServedPlayer& lark = server.AddPlayer("Lark");
        ServedClan& owls = server.AddClan(lark, "Owls", "OWL");
        Meta::SendClanInviteRequest invite;
        invite.inviteeId = player->account.playerId;
        server.Answer(lark, invite);
        Settle();
        return owls;
    }
    void OpenMyClan() {
        UIManager::Instance()->ActivateClanScreen();
        Settle();
    }

    // Runs wholly inside On, so that inbox, clicks and texts are the member's. The first Settle
    // lets the letter arrive, the second lets the inbox open. The texts come back by value and can
    // be checked outside On. Letters under another tab than News need that tab named, as the one
    // about an exclusion does.
    static std::vector<std::string> LetterOf(ServedGuest& member, std::string_view title,
                                             std::string_view tab = "Tabs/News") {
        return member.On([&] {
            member.Settle();
            UIManager::Instance()->ActivateInboxMessagesScreen();
            member.Settle();
            member.Click(tab);
            member.Click(title);
            return Texts("Message");
        });
    }

    // Bound when the fixture is built, hence to the player's own client. Inside On a test asks
    // Clan::Instance() again, since this reference would still show the player's clan and not the
    // guest's.
    const Clan& clan = Clan::Instance();
};

TEST_F(ClanTest, AClanIsFoundedWithItsNameTagAndRules) {
    Click("StartScreen/Clan");
    ASSERT_EQ(Screen(), "EmptyClanScreen") << Dialog();
    Click("Create/Button");
    ASSERT_EQ(Screen(), "ClanSettingsScreen") << Dialog();

    EXPECT_THAT(Texts("ClanSettingsScreen"), Contains(HasSubstr("only after 1 day"))) << "as whoever joins one hears";
    // Nothing is entered yet, so the refusal has to name both fields that are missing.
    Click("ClanSettingsScreen/Create");
    EXPECT_THAT(Dialog(), HasSubstr("Name, Tag"));
    Click("Body/Ok");
    Click("Sets/Name");
    // The name holds an opening tag that is never closed. It has to reach the clan unaltered,
    // neither stripped nor escaped, which the check of founded.name shows.
    Enter("Night <b>Shift");
    Click("Body/Confirm");
    Click("Sets/Tag");
    // The tag is put into capitals. Common rules turn ß into SS, which would make five letters of
    // four; here it becomes the single capital ẞ.
    Enter("spaß");
    Click("Body/Confirm");
    Click("Sets/Flag");
    Click("Choice2");
    Press(Engine::Key::Escape);
    ASSERT_EQ(Screen(), "ClanSettingsScreen") << "only the choices close, and he keeps what he has entered";
    Click("Sets/EntryPolicy");
    Click("Choice1");
    Click("ClanSettingsScreen/Create");

    ASSERT_EQ(Screen(), "ClanScreen") << Dialog();
    const Meta::ClanInfo& founded = clan.ClanInfo();
    EXPECT_EQ(founded.name, "Night <b>Shift");
    EXPECT_EQ(founded.tag, "SPAẞ") << "as many letters as he entered";
    EXPECT_EQ(founded.entryPolicy, Meta::ClanEntryPolicy::Private);
    EXPECT_EQ(founded.flagId.Value(), 3202);
    EXPECT_EQ(clan.Role(), ClanMemberRole::Leader);
}

TEST_F(ClanTest, AClanIsFoundJoinedAndLeft) {
    AddInhabitants(server);
    Click("StartScreen/Clan");
    Click("Choice/Worldwide");
    EXPECT_THAT(Texts("Clans"), Contains(HasSubstr("Night Owls")));
    Click("Clans/Search");
    Enter("harbor"); // as people type
    Click("Body/Ok");
    // Lower-case harbor has to find Harbor Watch, so the search ignores case, while Night Owls,
    // listed before, drops out.
    EXPECT_THAT(Texts("Clans/Content"), Not(Contains(HasSubstr("Night Owls"))));
    Click("Harbor Watch");
    ASSERT_EQ(Screen(), "ClanScreen") << Dialog();
    Click("OtherClan/Join");
    EXPECT_THAT(Dialog(), HasSubstr("If you leave it, you can join a clan again only after 1 day"));
    Click("Body/Confirm");
    ASSERT_FALSE(clan.IsEmpty()) << Dialog();
    EXPECT_EQ(clan.ClanInfo().name, "Harbor Watch");
    Click("Body/Ok");

    Click("MyClan/Leave");
    Click("Body/Confirm");
    EXPECT_TRUE(clan.IsEmpty());
    EXPECT_EQ(Screen(), "EmptyClanScreen");

    Click("Body/Ok");
    // Leaving has already led from the clan's page to the EmptyClanScreen. One step back must
    // therefore reach the start screen and not the EmptyClanScreen a second time.
    Press(Engine::Key::Escape);
    EXPECT_EQ(Screen(), "StartScreen") << "not where he is already";
    Click("StartScreen/Clan");
    Click("Harbor Watch");
    Click("OtherClan/Join"); // which is dark
    EXPECT_THAT(Dialog(), HasSubstr("You can join one again in 1 day.")) << "and he isn't asked before";
    Click("Body/Ok");
    // 86,400 seconds are the one day that the dialog named. After them the same button asks for
    // confirmation again instead of refusing.
    Advance(86'400);
    Click("OtherClan/Join");
    Click("Body/Confirm");
    EXPECT_FALSE(clan.IsEmpty()) << Dialog();
}

// Whatever the configuration of this device says.
TEST_F(ClanTest, TheServerKnowsHowManyDaysHeHasToWait) {
    AddInhabitants(server);
    Click("StartScreen/Clan");
    // The hours are what is left of the wait, and they are rounded up to days: 36 hours make 2
    // days, 12 hours make 1.
    for (const auto& [hours, days] : {std::pair{36, "2 days"}, {12, "1 day"}}) {
        // With a wait of 24 hours counted from leftClanAt, 36 hours left means a moment 12 hours
        // ahead of now, which is 43,200 seconds, and 12 hours left means one 12 hours ago.
        player->leftClanAt = server.Now() + (hours - 24) * 3600; // a day is usual
        // Clears the wait that the client knows of, so that it asks and sends the request.
        // Otherwise it could refuse by itself and the server's own count would not be tested.
        Clan::SetJoiningTimeout(0);
        Click("Harbor Watch");
        Click("OtherClan/Join");
        Click("Body/Confirm");
        EXPECT_THAT(Dialog(), HasSubstr(std::string("You can join one again in ") + days));
        Click("Body/Ok");
        Press(Engine::Key::Escape);
    }
}

TEST_F(ClanTest, TheLastMemberIsWarnedAlsoWhenHeConfirmsTwice) {
    Found("Owls");
    OpenMyClan();
    Click("MyClan/Leave");
    // The first click answers the question about leaving and brings up the warning. The second
    // must not count as an answer to that warning, or the clan would be gone before he has read
    // it.
    Click("Body/Confirm", 2);
    EXPECT_THAT(Dialog(), HasSubstr("You are the last member"));
    EXPECT_FALSE(clan.IsEmpty());
}

TEST_F(ClanTest, NobodyLeavesAnotherClanThanHeWasAskedAbout) {
    Found("Owls");
    OpenMyClan();
    Click("MyClan/Leave");
    ASSERT_THAT(Dialog(), HasSubstr("Leave"));
    Meta::LeaveClanRequest leave; // on another device, while this one was cut off
    // He is the sole member, so without this the server would hold the leaving back with the
    // last-member warning.
    leave.ignoreLastMember = true;
    server.Answer(*player, leave);
    server.AddClan(*player, "Terns", "TRN");
    server.TellClan(*player);
    Settle();
    // The open question was about Owls. If it stayed, confirming it now would take him out of
    // Terns.
    EXPECT_THAT(Dialog(), testing::Not(HasSubstr("Leave")));
}

TEST_F(ClanTest, WhatIsFoundIsShownFromTheBest) {
    for (const char* name : {"Ada", "Bea", "Cid", "Dag", "Eli", "Fay", "Gil", "Hal", "Ivo"})
        server.AddClan(server.AddPlayer(name), std::string("Clan of ") + name, "");
    Click("StartScreen/Clan");
    const auto lists =
        UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentsInChildren<UI::InfiniteScrollContent>();
    // The screen has several scrolling lists, and the one with the nine clans is told by its size.
    // The result is an iterator into lists, so lists has to live as long as it is used.
    const auto clans = std::ranges::find_if(lists, [](const auto* list) { return list->Data().size() == 9; });
    ASSERT_NE(clans, lists.end());
    (*clans)->ScrollRect().SetNormalizedPosition(0, Engine::Axis::Vertical);
    Settle();
    // Makes sure that the list has really moved; otherwise the zero after the search would prove
    // nothing.
    ASSERT_GT((*clans)->GetRectTransform().AnchoredPosition().y, 0);
    Click("Clans/Search");
    // Matches all nine names, so the content stays equally long and the return to the top can't
    // come from a shorter list.
    Enter("clan");
    Click("Body/Ok");
    EXPECT_EQ((*clans)->GetRectTransform().AnchoredPosition().y, 0);
    Click("Clans/Search");
    Enter("zzz");
    Click("Body/Ok");
    EXPECT_THAT(Texts("EmptyClanScreen"), Contains("No clan found."));
}

TEST_F(ClanTest, ClansOfHisCountryAreThoseOfThePresentOne) {
    for (const char* country : {"AL", "FR"}) {
        // The country changes on the served side, and Tell brings it to the client. The second
        // pass opens the screen after it has already shown Albania, so a label kept from the first
        // visit would be caught.
        Served().countryCode = country;
        Tell();
        Click("StartScreen/Clan");
        EXPECT_THAT(Texts("EmptyClanScreen"), Contains(country == std::string("AL") ? "Albania" : "France"));
        Press(Engine::Key::Escape);
    }
}

TEST_F(ClanTest, ACountryWithoutClansSaysSoToWhoeverChoseIt) {
    server.AddClan(server.AddPlayer("Ada"), "Aces", "");
    Served().countryCode = "FR";
    Tell();
    Click("StartScreen/Clan");
    // Used for both ways of choosing a country. The message alone isn't enough: rows of the list
    // shown before must be gone too.
    const auto says = AllOf(Contains("No clans here. Look in another country."), Not(Contains("Aces")));
    // Before a country is chosen the clan is listed, which gives its absence afterwards a meaning.
    EXPECT_THAT(Texts("EmptyClanScreen"), Contains("Aces"));
    Click("France"); // his own, by its tab
    EXPECT_THAT(Texts("EmptyClanScreen"), says);
    Click("Choice/Country");
    Click("ALBANIA");
    EXPECT_THAT(Texts("EmptyClanScreen"), says);
}

TEST_F(ClanTest, AnotherClanIsShownFromItsLeader) {
    // Both clans get the same number of members, so the list can't return to its top merely
    // because the second clan is smaller.
    for (const std::string name : {"Aces", "Bats"}) {
        ServedClan& other = server.AddClan(server.AddPlayer(name + " leader"), name, "");
        for (int i = 0; i < 12; ++i)
            server.JoinClan(server.AddPlayer(name + std::to_string(i)), other);
    }
    Click("StartScreen/Clan");
    Click("Aces");
    const auto lists =
        UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentsInChildren<UI::InfiniteScrollContent>();
    // The leader and the twelve who joined make 13 rows, numbered 0 to 12.
    const auto members = std::ranges::find_if(lists, [](const auto* list) { return list->Data().size() == 13; });
    ASSERT_NE(members, lists.end());
    (*members)->ScrollTo(12, true);
    Press(Engine::Key::Escape);
    Click("Bats");
    // The same list object now shows Bats. Had it kept its position from Aces, row 0, where the
    // leader stands, would be out of sight.
    EXPECT_TRUE((*members)->IsSeen(0));
}

TEST_F(ClanTest, WhoLooksAtHisOwnClanComesBackToThePlaceInTheList) {
    for (int i = 0; i < 20; ++i)
        server.AddClan(server.AddPlayer("Leader" + std::to_string(i)), "Clan" + std::to_string(i), "")
            .clan.clanInfo.clanPoints = 100;
    Found("Owls");
    // Twice the points of the other twenty put his clan at the far end from row 20. Coming back to
    // his own row instead of to the place he left would therefore show.
    player->clan->clan.clanInfo.clanPoints = 200;
    OpenMyClan();
    Click("Tabs/AllClans");
    const auto lists =
        UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentsInChildren<UI::InfiniteScrollContent>();
    // Twenty clans and his own make 21 rows, the last of them being row 20.
    const auto clans = std::ranges::find_if(lists, [](const auto* list) { return list->Data().size() == 21; });
    ASSERT_NE(clans, lists.end());
    (*clans)->ScrollTo(20, true);
    Settle();
    Click("Owls"); // which stays at the edge
    Press(Engine::Key::Escape);
    EXPECT_TRUE((*clans)->IsSeen(20));
}

TEST_F(ClanTest, WhoCannotJoinAClanReadsWhyBeforeHeIsAsked) {
    ServedClan& owls = server.AddClan(server.AddPlayer("Lark"), "Owls", "OWL");
    // Opens the clan afresh, tries to join and hands back what the dialog said. The text is copied
    // before Escape closes the dialog, so the next call starts without one.
    const auto join = [&] {
        UI::ClanActions::ViewClan(owls.clan.clanInfo.clanId, false);
        Settle();
        Click("OtherClan/Join");
        const std::string said = Dialog();
        Press(Engine::Key::Escape);
        return said;
    };
    EXPECT_THAT(join(), HasSubstr("Join"));
    owls.clan.clanInfo.minRating = 300;
    EXPECT_EQ(join(), "Your rating is too low for this clan.");
    // One member fills a capacity of 1. The rating is still too low as well, so this also settles
    // the order: a full clan is named before a rating that doesn't suffice.
    owls.clan.clanInfo.capacity = 1;
    EXPECT_EQ(join(), "The clan has no place left.");
    // A clan that can't be joined now keeps its button, which tells the reason when clicked. The
    // button goes away once he has a clan himself.
    EXPECT_THAT(Texts("OtherClan"), Contains("JOIN"));
    server.AddClan(*player, "Terns", "TRN"); // on another device
    server.TellClan(*player);
    Settle();
    EXPECT_THAT(Texts("OtherClan"), Not(Contains("JOIN")));
}

TEST_F(ClanTest, WhoMayJoinAgainSeesItAtOnce) {
    ServedClan& owls = server.AddClan(server.AddPlayer("Lark"), "Owls", "OWL");
    Clan::SetJoiningTimeout(60);
    UI::ClanActions::ViewClan(owls.clan.clanInfo.clanId, false);
    Settle();
    // Refers to the component on the open screen and is read again after the change, so the screen
    // has to stay open. The path must match the layout, as nothing here checks what Find returns.
    const auto& join = *Engine::Scenes::FindObject<UI::ClanScreen>()
                            ->GetTransform()
                            .Find("Pages/OtherClan/Clan/Join")
                            ->GetComponent<Engine::CanvasGroup>();
    EXPECT_LT(join.alpha, 1);
    // Nothing comes from the server here. One step has to be enough for the open page to notice
    // that the wait is over.
    Clan::SetJoiningTimeout(0);
    world.Step();
    EXPECT_EQ(join.alpha, 1);
}

TEST_F(ClanTest, AnInvitationIsAcceptedWhereItStands) {
    Found("Owls");
    ServedGuest guest(*this);
    // The guest's account already exists, so it is renamed on the served side before the
    // invitation is sent.
    server.Player(guest.player->account.playerId).account.name = "Lark";
    for (int i = 0; i < 2; ++i)
        ClanRequests::Instance().SendClanInvite(guest.player->account.playerId);
    Settle();
    guest.On([&] {
        guest.Settle();
        // Two invitations to the same clan were sent; they must leave one entry, not two.
        EXPECT_EQ(Clan::Instance().Invites().size(), 1u);
        guest.Click("StartScreen/Quests");
        guest.Click("Tabs/NoClan"); // missions need a clan
        guest.Click("Body/Confirm");
        guest.Click("Invites/Owls");
        guest.Click("Accept");
        guest.Click("Body/Confirm");
        EXPECT_EQ(Clan::Instance().ClanInfo().name, "Owls") << guest.Dialog();
        EXPECT_EQ(guest.Screen(), "ClanScreen");
    });
    // The guest joined through his own client. The player's client has to catch up before it can
    // count both the founder and the guest.
    Settle();
    EXPECT_EQ(clan.ClanInfo().members.size(), 2u);
}

TEST_F(ClanTest, WhoeverIsInvitedWhileHeLooksAtThePrivateClanMayJoinIt) {
    Found("Owls");
    player->clan->clan.clanInfo.entryPolicy = Meta::ClanEntryPolicy::Private;
    ServedGuest guest(*this);
    guest.On([&] {
        UI::ClanActions::ViewClan(player->clan->clan.clanInfo.clanId, false);
        guest.Settle();
        guest.Click("OtherClan/Join"); // which is dark
        EXPECT_EQ(guest.Dialog(), "Only invited players may join this clan.");
        guest.Click("Ok");
    });
    // Outside On, so it is the founder who invites. The guest's page stays open meanwhile and has
    // to take in the invitation at his next Settle, without being opened anew.
    ClanRequests::Instance().SendClanInvite(guest.player->account.playerId);
    Settle();
    guest.On([&] {
        guest.Settle();
        guest.Click("OtherClan/Join");
        guest.Click("Body/Confirm");
    });
    EXPECT_EQ(player->clan->clan.clanInfo.members.size(), 2u);
}

TEST_F(ClanTest, WhoeverIsInvitedHearsOfItAndLooksFirst) {
    ServedGuest guest(*this);
    ServedPlayer& lark = *guest.player;
    lark.account.name = "Lark";
    Found("Owls");
    OpenMyClan();
    Click("MyClan/Invite");
    EXPECT_EQ(Screen(), "FriendsScreen");
    EXPECT_THAT(Texts("Empty"), Contains(HasSubstr("friends into your clan"))) << "why he is here";
    // Written into the served data after the empty list was shown, so the second visit has to
    // fetch the friends again to offer Lark.
    player->friends = {lark.account.playerId};
    Click("Home");
    Click("MyClan/Invite");
    Click("Invite to clan");
    EXPECT_THAT(Dialog(), HasSubstr("Lark"));
    Click("Confirm");
    EXPECT_EQ(Dialog(), "Your invitation is on its way.");
    guest.On([&] {
        guest.world.Run(1);
        EXPECT_THAT(Texts("ClanInvite"), Contains(HasSubstr("wants you in the clan")));
        // Accepting the passing invitation doesn't join yet. It leads to the clan's page, where he
        // still has to press Join and confirm.
        guest.Click("ClanInvite/Accept");
        guest.Click("OtherClan/Join");
        EXPECT_THAT(guest.Dialog(), HasSubstr("Owls"));
        guest.Click("Body/Confirm");
        EXPECT_THAT(guest.Dialog(), HasSubstr("Welcome to "));
    });
    EXPECT_EQ(player->clan->clan.clanInfo.members.size(), 2u);
}

TEST_F(ClanTest, TheInvitationOfAClanThatIsFullShowsIt) {
    ServedClan& owls = BeInvited();
    Click("StartScreen/Clan");
    // The screen already shows the invitation with fewer members. Lark is in, so nineteen more
    // fill the 20 places; the equal names don't matter, since each call adds another player. The
    // loop ends because JoinClan makes the member list grow.
    while (owls.clan.clanInfo.members.size() < owls.clan.clanInfo.capacity)
        server.JoinClan(server.AddPlayer("Sam"), owls);
    Click("Invites/Owls");
    Click("Accept");
    Click("Confirm");
    EXPECT_EQ(Dialog(), "The clan has no place left.");
    // The refusal must also renew the row, which was drawn before the places were taken.
    EXPECT_THAT(Texts("Invites/Owls"), Contains("20 / 20"));
}

TEST_F(ClanTest, WhoeverHasGotIntoAnotherClanIsLedThereFromThisOne) {
    BeInvited();
    Click("ClanInvite/Accept");
    server.AddClan(*player, "Terns", "TRN"); // on another device, while this one was cut off
    server.TellClan(*player);
    Settle();
    // The page open at this moment is that of Owls, yet the welcome has to name the clan he is
    // really in.
    EXPECT_THAT(Dialog(), AllOf(HasSubstr("Welcome to "), HasSubstr("Terns")));
}

TEST_F(ClanTest, WhoeverJoinsByInvitationWhileTheLineBreaksIsWelcomedOnceItIsBack) {
    BeInvited();
    Click("ClanInvite/Accept");
    // Has to be in place before he confirms, so that the line breaks while the answer is still
    // outstanding.
    server.Stall<Meta::RespondToClanInviteRequest>();
    Click("OtherClan/Join");
    Click("Body/Confirm");
    LoseConnection(*this);
    server.StopInterfering();
    // testing::Value turns the matcher into a plain yes or no, so it can be asked again and again
    // while the client reconnects. An EXPECT_THAT in its place would fail on the first look.
    EXPECT_TRUE(RunUntil([] { return testing::Value(Dialog(), HasSubstr("Welcome to ")); }, 30));
    Click("OK");
    EXPECT_THAT(Texts("MyClan"), Contains(HasSubstr("Owls")));
}

TEST_F(ClanTest, AQuestionStaysWhenItsInvitationEnds) {
    BeInvited();
    Click("StartScreen/Clan");
    Click("Invites/Owls");
    Click("Accept");
    // Lark is the sole member, so the clan ends with his leaving, and the invitation with it. The
    // player has the question open at that moment; it must stay until he answers, and then the
    // reason is told.
    Meta::LeaveClanRequest leave;
    leave.ignoreLastMember = true;
    server.Answer(server.Player("Lark"), leave);
    Settle();
    Click("Confirm");
    EXPECT_EQ(Dialog(), "This invitation has expired.");
}

TEST_F(ClanTest, ANewAccountHasNothingOfTheOldOne) {
    // Leaves traces in several places before the account changes: a search, a half-entered name, a
    // friend, a clan and a way back through the screens.
    Click("StartScreen/Clan");
    Click("Clans/Search");
    Enter("harbor");
    Click("Body/Ok");
    Click("Create/Button");
    Click("Sets/Name");
    Enter("Foxes");
    Click("Body/Confirm");
    EXPECT_THAT(Texts("ClanSettingsScreen"), Contains("Foxes"));
    Click("Navigation/Home");
    player->friends = {server.AddPlayer("Lark").account.playerId};
    Found("Owls");
    FriendRequests::Instance().ListFriends();
    Settle();
    EXPECT_EQ(Friends::Instance().FriendsCount(), 1);
    // Puts the results behind the options, so that going back from the options would lead to them
    // if the old history survived.
    UIManager::Instance()->ActivateGameResultScreen(Meta::MatchDoneEvent());
    Settle();
    UIManager::Instance()->ActivateOptionsScreen();
    Settle();
    // Without a device the account can't be found again when the client reconnects, and it ends up
    // with a new one.
    player->devices.clear(); // it was deleted
    Meta::ServerConnection::Instance()->Reconnect();
    // Copied while the world stands still after Reconnect, so it is still the old id that the loop
    // compares with.
    const std::string before = Account::Instance().PlayerId();
    EXPECT_TRUE(RunUntil([&] { return Account::Instance().PlayerId() != before; }, 20));
    Settle();
    EXPECT_TRUE(clan.IsEmpty());
    // Stands for a list that isn't known yet, which differs from a count of 0.
    EXPECT_EQ(Friends::Instance().FriendsCount(), std::nullopt);
    UIManager::Instance()->GoBack();
    Settle();
    EXPECT_EQ(Screen(), "StartScreen") << "not to the other one's results";
    Click("StartScreen/Clan");
    EXPECT_THAT(Texts("Clans"), Not(Contains("harbor")));
    Click("Create/Button");
    EXPECT_THAT(Texts("ClanSettingsScreen"), Not(Contains("Foxes")));
}

TEST_F(ClanTest, WhoeverHasAClanIsNoLongerInvited) {
    ServedPlayer& lark = server.AddPlayer("Lark");
    server.AddClan(lark, "Owls", "OWL");
    Meta::ClanInvitesEvent event;
    // One invitation, made of who invites and a preview of the clan. It is pushed as an event,
    // without a request from Lark.
    event.invites = {{lark.Info(), lark.clan->Preview()}};
    server.Push(*player, event);
    Settle();
    EXPECT_EQ(clan.Invites().size(), 1u);
    Found("Crows");
    EXPECT_EQ(clan.Invites().size(), 0u);
    // Gives the passing invitation time to appear. Looking at once could find nothing merely
    // because it was too early.
    world.Run(1);
    EXPECT_THAT(Texts("ClanInvite"), testing::IsEmpty());
}

TEST_F(ClanTest, TheLeaderPromotesAndExcludesMembers) {
    Found("Owls");
    ServedGuest guest(*this);
    ServedPlayer& member = *guest.player;
    member.account.name = "Pelikan";
    server.JoinClan(member, *player->clan);
    // Lets the guest's client learn that he is a member before his role changes.
    guest.On([&] { guest.Settle(); });
    OpenMyClan();
    EXPECT_THAT(Texts("MyClan/Members"), Contains(HasSubstr("Pelikan")));
    Click("Members/Pelikan");
    Click("Promote");
    EXPECT_THAT(Dialog(), testing::AllOf(HasSubstr("Pelikan"), HasSubstr("can now exclude members")));
    Click("Body/Ok");
    // Promoting happens without a question: the dialog just closed was the report, and the role is
    // already changed. Excluding, below, waits for a confirmation.
    EXPECT_EQ(clan.GetClanMember(member.account.playerId)->role, ClanMemberRole::Advanced);
    EXPECT_THAT(LetterOf(guest, "You were promoted in the clan"), Contains(HasSubstr("You can now exclude members")));
    Click("Members/Pelikan");
    Click("Exclude");
    EXPECT_THAT(Dialog(), HasSubstr("Pelikan"));
    Click("Body/Confirm");
    EXPECT_FALSE(clan.IsClanMember(member.account.playerId));
    EXPECT_THAT(LetterOf(guest, "You are out of the clan", "Tabs/Events"), Not(testing::IsEmpty()));
}

TEST_F(ClanTest, WhoPlaysLeadsTheClanWhoseLeaderHasLeft) {
    Found("Owls");
    ServedPlayer& inhabitant = server.AddPlayer("Edda");
    inhabitant.isInhabitant = true;
    ServedGuest guest(*this);
    ServedPlayer& mate = *guest.player;
    // The inhabitant joins before the mate, so the lead can't simply go to whoever has been in the
    // clan longest.
    for (ServedPlayer* member : {&inhabitant, &mate})
        server.JoinClan(*member, *player->clan);
    ClanRequests::Instance().LeaveClan(false);
    Settle();
    EXPECT_EQ(mate.clan->Member(mate.account.playerId)->role, ClanMemberRole::Leader);
    guest.On([&] {
        guest.world.Run(2);
        EXPECT_THAT(Texts("PassingNews"), Contains("You lead the clan now"));
    });
    EXPECT_THAT(LetterOf(guest, "You lead the clan now"), Contains(HasSubstr("You can now exclude members")));
    // Now the new leader leaves as well. The inhabitant remains, so he isn't the last member, and
    // the news of his leading must no longer be shown to him.
    guest.On([&] {
        ClanRequests::Instance().LeaveClan(false);
        guest.world.Run(2);
        EXPECT_THAT(Texts("PassingNews"), Not(Contains("You lead the clan now")));
    });
}

TEST_F(ClanTest, WhatCanBeDoneWithAMemberGoesByTheRolesThatTheyHaveNow) {
    Found("Owls");
    ServedPlayer& member = server.AddPlayer("Pelikan");
    server.JoinClan(member, *player->clan);
    OpenMyClan();
    Click("Members/Pelikan");
    ASSERT_THAT(Texts("FoldoutActionListDialog"), Contains("Exclude"));
    // The two swap ranks on the server while the list of actions is open. Changed passes it on,
    // and the list has to close, because it still offers Exclude to somebody who may no longer do
    // it.
    player->clan->Member(player->account.playerId)->role = ClanMemberRole::Rookie;
    player->clan->Member(member.account.playerId)->role = ClanMemberRole::Leader;
    player->clan->Changed();
    Settle();
    EXPECT_EQ(Popup(), "");
    Click("Members/Pelikan");
    EXPECT_THAT(Texts("FoldoutActionListDialog"), Not(Contains("Exclude")));
}

TEST_F(ClanTest, ALongNameStandsInOneLineAboveWhatCanBeDone) {
    // Thirteen full-width characters, with a tag of four more, take far more room than the same
    // number of Latin letters.
    const std::string name = "漢字漢字漢字漢字漢字漢字漢";
    Found("Owls");
    player->clan->clan.clanInfo.tag = "漢字漢字";
    server.JoinClan(server.AddPlayer(name), *player->clan);
    OpenMyClan();
    Click("Members/" + name);
    const auto* list = Engine::Scenes::FindObject<UI::FoldoutActionListDialog>();
    const auto* header = list->GetTransform().Find("Body/Header")->GetComponent<Engine::UIText>();
    // Both checks are needed: the line count alone could be met by cutting the name short, and the
    // whole name alone by breaking the line.
    EXPECT_THAT(header->GetText(), HasSubstr(name));
    EXPECT_EQ(header->CachedTextGenerator().LineCount(), 1);
}

TEST_F(ClanTest, TheListShowsWhoIsThereNow) {
    Found("Owls");
    ServedGuest guest(*this);
    server.JoinClan(*guest.player, *player->clan);
    Settle();
    // Looks the member up at each call, so both checks read what the client holds at that moment.
    const auto status = [&] {
        return clan.GetClanMember(guest.player->account.playerId)->info.playerStatus;
    };
    EXPECT_EQ(status(), Meta::AccountInfo::PlayerStatus::Online);
    // No request follows, so the news that he is gone has to reach the clan's other members by
    // itself.
    server.Disconnect(*guest.player);
    Settle();
    EXPECT_EQ(status(), Meta::AccountInfo::PlayerStatus::Offline);
}

TEST_F(ClanTest, ByGamepadWhatOneCanDoWithAMemberUnfoldsAtHisRow) {
    Found("Owls");
    server.JoinClan(server.AddPlayer("Pelikan"), *player->clan);
    OpenMyClan();
    Press(Engine::GamepadButton::DpadUp); // shows where he is
    Press(Engine::GamepadButton::DpadUp);
    const Engine::SceneObject* row = Engine::EventSystem::Current()->Selected();
    Press(Engine::GamepadButton::South);
    Settle();
    const auto* action = Engine::Scenes::FindObject<UI::FoldoutActionListDialogButton>();
    ASSERT_TRUE(row && action);
    EXPECT_TRUE(Engine::EventSystem::IsFramedIn(action->GetTransform())) << "begins with the first";
    // The list stays open while the width changes, so its place must follow the row and not stay
    // where it was when it unfolded.
    for (const int width : {1280, 2560}) { // also once the window gets wider
        Engine::Device::Info().screenWidth = width;
        Settle();
        EXPECT_NEAR(action->WorldPosition().x, row->GetTransform().Position().x, 200) << width;
    }
}

TEST_F(ClanTest, ByFingerItUnfoldsWhereHeIsTouched) {
    Found("Owls");
    server.JoinClan(server.AddPlayer("Pelikan"), *player->clan);
    OpenMyClan();
    // The gamepad merely serves to find the member's row; the touch that follows is what unfolds
    // the list.
    Press(Engine::GamepadButton::DpadUp);
    Press(Engine::GamepadButton::DpadUp);
    const auto* row = Engine::EventSystem::Current()->Selected()->GetComponent<Engine::RectTransform>();
    // Corners 0 and 2 lie opposite each other, so half their sum is the centre of the row.
    const Engine::Vector3 middle = (row->WorldCorners()[0] + row->WorldCorners()[2]) / 2;
    const Engine::Vector2 finger(middle.x, middle.y);
    // Touch down and touch up get a step each, so that the client sees a finger arrive and then
    // leave, which makes a tap.
    for (const auto phase : {Engine::TouchPhase::Began, Engine::TouchPhase::Ended}) {
        Engine::Input::TellTouch(1, finger, phase);
        world.Step();
    }
    Settle();
    const auto* action = Engine::Scenes::FindObject<UI::FoldoutActionListDialogButton>();
    ASSERT_TRUE(action);
    EXPECT_NEAR(action->WorldPosition().x, finger.x, 200);
    EXPECT_NEAR(action->WorldPosition().y, finger.y, 200);
}

TEST_F(ClanTest, EachChangeOfTheSettingsCountsAtOnce) {
    Found("Owls");
    OpenMyClan();
    Click("MyClan/Settings");
    Click("Sets/Icon");
    Click("Choice3");
    // Server and client agree on the icon without a button for saving, and the count below shows
    // that one request did it.
    EXPECT_EQ(player->clan->clan.clanInfo.iconId, clan.ClanInfo().iconId);
    EXPECT_EQ(server.Count<Meta::UpdateClanRequest>(), 1);

    // Makes the server refuse the next name, to see that what was typed is offered again after the
    // dialog.
    server.Interfere(Meta::RequestType::UpdateClan,
                     {.result = static_cast<int>(Meta::UpdateClanRequest::ResponseType::BannedClanName)});
    Click("Sets/Name");
    Enter("Night Owls");
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "This name is taken or can’t be used. Please choose another one.");
    Click("Body/Ok");
    EXPECT_THAT(Texts("Entry"), Contains("Night Owls")) << "he goes on with it";
    Click("Body/Cancel");

    const int sent = server.Count<Meta::UpdateClanRequest>();
    Click("Sets/MinRating");
    Click("Body/Confirm");
    Click("Sets/Name");
    Click("Body/Confirm");
    // Confirming the rating and the name unchanged sends a request for each of them, hence two
    // more than before.
    EXPECT_EQ(server.Count<Meta::UpdateClanRequest>(), sent + 2) << "also what stays as it was";

    player->clan->clan.itemIds.push_back(4); // a flag, which comes after those of all clans
    player->clan->Changed();
    Settle();
    // Tells whether the choice with index 8 is in view. A row may have no view, hence the null
    // test, and a view may be switched off, hence CanvasEnabled. The lists are gathered at each
    // call, since the choices change with what was clicked.
    const auto isSeen = [] {
        const auto lists = UIManager::Instance()
                               ->CurrentScreen()
                               ->GetSceneObject()
                               .GetComponentsInChildren<UI::InfiniteScrollContent>();
        return std::ranges::any_of(lists, [](const UI::InfiniteScrollContent* list) {
            const UI::AbstractInfiniteScrollItemView* last = list->GetViewByDataIndex(8);
            return last && last->CanvasEnabled();
        });
    };
    Click("Sets/Flag");
    EXPECT_TRUE(isSeen()) << "it is new";
    Click("Choice8");
    // Opening the icons in between makes the flags be laid out anew, so they have to move to the
    // chosen one by themselves.
    Click("Sets/Icon");
    Click("Sets/Flag");
    EXPECT_TRUE(isSeen()) << "it is in use";

    // Owls has four letters and is now too long. Changing the icon alone must not bring up a
    // complaint about the name.
    ClansConfig::Instance().clanNameCharsLimit = 3; // by newer configuration
    Click("Sets/Icon");
    Click("Choice2");
    EXPECT_EQ(Dialog(), "") << "the clan keeps its name";
}

TEST_F(ClanTest, WhoeverLosesTheAnswerOverFoundingAClanIsWelcomedThere) {
    UIManager::Instance()->ActivateClanSettingsScreen();
    Settle();
    EXPECT_THAT(Texts("ClanSettingsScreen"), Contains("CREATE"));
    // The clan comes into being on the server while the form still offers to create one, just as
    // if the answer had been lost. Learning of it has to close the form.
    Found("Owls");
    EXPECT_EQ(Screen(), "ClanScreen");
    EXPECT_THAT(Dialog(), HasSubstr("Welcome to "));
}

TEST_F(ClanTest, TheWayBackLeadsThroughTheClanAsLongAsHeHasOne) {
    Found("Owls");
    UIManager::Instance()->ActivateProfileScreen();
    Settle();
    OpenMyClan();
    Click("MyClan/Settings");
    Click("Home");
    EXPECT_EQ(Screen(), "ClanScreen");
    Click("Home");
    EXPECT_EQ(Screen(), "ProfileScreen");

    OpenMyClan();
    UIManager::Instance()->ActivateFriendsScreen();
    Settle();
    // He is the last member, so the warning has to be passed over here. The clan's page lies
    // behind the friends in the history and must be skipped on the way back.
    ClanRequests::Instance().LeaveClan(true);
    Settle();
    Click("Home");
    EXPECT_EQ(Screen(), "ProfileScreen") << "not to a clan that he has left";
}

TEST_F(ClanTest, WhatIsSuggestedToAFounderFollowsHisLanguage) {
    // Goes by way of the start screen, so that the form is opened afresh and fills in its
    // suggestions again.
    const auto open = [this] {
        UIManager::Instance()->ActivateStartScreen();
        Settle();
        UIManager::Instance()->ActivateClanSettingsScreen();
        Settle();
        return Texts("ClanSettingsScreen");
    };
    EXPECT_THAT(open(), Contains("Welcome aboard!"));
    LocalSettings::Instance().SetLanguage(Meta::Language::German);
    EXPECT_THAT(open(), AllOf(Contains("Willkommen an Bord!"), Not(Contains("Welcome aboard!"))));
}

TEST_F(ClanTest, WhoeverMayChangeNothingLeavesTheSettings) {
    Found("Owls");
    OpenMyClan();
    Click("MyClan/Settings");
    EXPECT_EQ(Screen(), "ClanSettingsScreen");
    // Changes the role in the served data. The founder is the sole member and so the front one. As
    // the role is written directly, the version is raised by hand, and the forced GetMyClan
    // fetches the result.
    const auto become = [this](ClanMemberRole role) {
        player->clan->clan.clanInfo.members.front().role = role;
        ++player->clan->clan.version;
        Clan::Instance().GetMyClan(true);
        Settle();
    };
    Click("Sets/EntryPolicy");
    EXPECT_THAT(Texts(), Contains("By invitation"));
    become(ClanMemberRole::Advanced);
    EXPECT_THAT(Texts(), Not(Contains("By invitation"))) << "he may change only the message";
    become(ClanMemberRole::Rookie);
    EXPECT_EQ(Screen(), "ClanScreen");
    EXPECT_EQ(Dialog(), "Your role in the clan doesn’t allow that.");
    // Opening the settings directly, without the button on the clan's page, must lead a member
    // without rights back there too.
    UIManager::Instance()->ActivateClanSettingsScreen();
    Settle();
    EXPECT_EQ(Screen(), "ClanScreen");
}

TEST_F(ClanTest, AllClansComeOnceTheLineIsBack) {
    Found("Owls");
    OpenMyClan();
    LoseConnection(*this);
    Click("Tabs/AllClans");
    Press(Engine::Key::Escape); // he was told why
    // The text counts members and places: one of twenty for Owls. Its absence shows that the list
    // couldn't be fetched.
    EXPECT_THAT(Texts("AllClans"), Not(Contains("1 / 20")));
    server.StopInterfering();
    // Nobody clicks anything meanwhile, so the open tab has to ask for the list again by itself.
    EXPECT_TRUE(RunUntil([&] { return testing::Value(Texts("AllClans"), Contains("1 / 20")); }, 90));
    LoseConnection(*this);
    Click("Clans/Search");
    Engine::Input::TellText("Gulls");
    world.Step();
    Click("OK");
    Press(Engine::Key::Escape);
    EXPECT_THAT(Texts("AllClans"), Not(Contains("1 / 20"))) << "it isn’t called so";
}

TEST_F(ClanTest, AmongAllClansOnesOwnIsSeenAsItNowIs) {
    Found("Owls");
    OpenMyClan();
    Click("Tabs/AllClans");
    ASSERT_THAT(Texts("Clans/Content"), Contains("1 / 20"));
    server.JoinClan(server.AddPlayer("Dana"), *player->clan);
    player->clan->clan.clanInfo.name = "Herons";
    // Told once, after both the new member and the new name are in. The list isn't opened again,
    // so its row has to take over the count of 2 and the name from the player's own clan.
    player->clan->Changed();
    Settle();
    EXPECT_THAT(Texts("Clans/Content"), AllOf(Contains("2 / 20"), Contains(HasSubstr("Herons"))));
}

} // namespace
