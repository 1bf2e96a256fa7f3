/*
 * Lets three clients on one server invite each other into squads and a clan, and checks what a
 * player then reads, is asked or finds under his mouse. A test acts through clicks, keys or direct
 * requests, runs time so that the news reaches the others, and then looks at dialogs, texts and
 * the current screen. What is done inside a guest's On happens in that guest's client, so the same
 * Instance() calls answer for somebody else there. Changes made straight at the server stand for
 * what a mate does on his own.
 */
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/ui/EventSystem.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/SocialMessages.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/operations/Squads.h"
#include "session/ClientManager.h"
#include "social/FriendRequests.h"
#include "social/GroupRequests.h"
#include "social/clan/ClanRequests.h"
#include "ui/ServedMenus.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/social/FriendsScreen.h"
#include "ui/social/NotificationView.h"

using namespace Game;
using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// Ilka invites Barn and Cleo, her friends.
struct InvitationsTest : ServedMenus {
    InvitationsTest() {
        Name(*this, "Ilka");
        Name(barn, "Barn");
        Name(cleo, "Cleo");
        // Both sides get an entry because each account keeps its own list of friends. Erasing one
        // of them, as a later test does, leaves the other in place.
        for (const ServedGuest* guest : {&barn, &cleo}) {
            player->friends.push_back(guest->player->account.playerId);
            guest->player->friends.push_back(player->account.playerId);
        }
    }
    // The name is written into the account at the server, and Tell then passes it on to the
    // client. The argument decides whose account it is, while the server is the one they share.
    void Name(ServedMenus& menus, const std::string& name) {
        menus.player->account.name = name;
        server.Tell(*menus.player);
    }
    // Moves the three clients on side by side in slices of 0.3 s, so that an answer from one can
    // reach another within the same call. A started slice is run to its end: All(1) takes four of
    // them, as 1, 0.7, 0.4 and 0.1 are still above zero. A guest made inside a test isn't moved
    // here.
    void All(double seconds) {
        for (double left = seconds; left > 0; left -= 0.3) {
            world.Run(0.3f);
            for (ServedGuest* guest : {&barn, &cleo})
                guest->On([&] { guest->world.Run(0.3f); });
        }
    }
    // Needs a squad beforehand, because the second click answers the question that going to the
    // zombies raises for a leader with mates. The three seconds at the end bring the call to the
    // guests.
    void CallToZombies() {
        Click("Zombies");
        Click("Confirm");
        Click("OperationInfo/Body/Done");
        All(3);
    }
    // Where the mouse rests, before he can have seen what has just changed there.
    void PressAtOnce() {
        // The short runs keep the press close to the change that came before it; a longer wait
        // would make it an ordinary press. The pointer isn't moved, so the test has to have
        // clicked on the right spot earlier.
        world.Run(0.1f);
        for (const bool isDown : {true, false}) {
            Engine::Input::TellMouseButton(0, isDown);
            world.Run(0.05f);
        }
        Settle();
    }
    // What the button beside somebody on the open page of friends says.
    std::string Offer(const std::string& name) {
        // The texts of the list come in one flat row, so the caption is the first known one after
        // the name. With "Barn", "Invited", "Cleo", "Add to squad" the answer for Barn is
        // "Invited". A name that isn't there leaves nothing to walk through and gives an empty
        // string.
        const std::vector<std::string> texts = Texts("List");
        const auto found = std::ranges::find(texts, name);
        for (auto text = found; text != texts.end(); ++text)
            if (*text == "Add to squad" || *text == "Invite to clan" || *text == "Invited")
                return *text;
        return {};
    }

    // These are built after the ServedMenus base and before the constructor's body, so they find a
    // finished host and can be named there. They are also destroyed before the base they refer to.
    ServedGuest barn{*this}, cleo{*this};
};

// The same open invitation is met from both ends: Barn is asked before he plays without Ilka, and
// Ilka before she starts without Barn. Cancel has to leave her where she is, and only Confirm may
// lead on.
TEST_F(InvitationsTest, NobodyIsLeftBehindByAccident) {
    GroupRequests::Instance().SendGroupInvite(barn.player->account.playerId, Meta::GroupType::Default);
    All(3);
    barn.On([&] {
        barn.Click("PlayButton"); // right below what he is asked
        EXPECT_THAT(Dialog(), HasSubstr("Ilka wants you"));
        barn.Click("Cancel");
    });
    EXPECT_THAT(Texts("PlayButton"), Contains("Invited: Barn"));
    Click("PlayButton");
    EXPECT_THAT(Dialog(), HasSubstr("unanswered: Barn"));
    Click("Cancel");
    EXPECT_EQ(Screen(), "StartScreen");
    Click("PlayButton");
    Click("Body/Confirm");
    EXPECT_NE(Screen(), "StartScreen");
}

// Four times a question is opened whose words rest on the present squad, then the squad changes
// from the other side. The question has to go without an answer, since a yes would now agree to
// something else.
TEST_F(InvitationsTest, WhatIsAskedAboutTheSquadIsOverOnceItHasChanged) {
    GroupRequests::Instance().SendGroupInvite(barn.player->account.playerId, Meta::GroupType::Default);
    All(3);
    Click("PlayButton");
    EXPECT_THAT(Dialog(), HasSubstr("unanswered: Barn"));
    barn.On([&] {
        barn.Click("PlayButton");
        barn.Click("Body/Buttons/Ok"); // rather than alone
    });
    All(1);
    EXPECT_EQ(Dialog(), "");
    EXPECT_EQ(Screen(), "StartScreen");

    // Barn is a member by now, which is why a match against bots raises a question at all.
    Click("Alone against bots");
    Click("IntelScreen/Play");
    EXPECT_THAT(Dialog(), HasSubstr("stay in your squad"));
    Squads::LeaveGroup(*barn.player);
    All(1);
    EXPECT_EQ(Dialog(), "");

    ServedGuest dora{*this}; // for whom there is no room
    for (ServedGuest* guest : {&barn, &cleo, &dora})
        guest->JoinSquadOf(*this);
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    Click("Zombies");
    EXPECT_THAT(Dialog(), HasSubstr("Invited there: Barn, Cleo"));
    // The squad goes on without Cleo, but the open question has named her, so even this smaller
    // change has to close it.
    Squads::LeaveGroup(*cleo.player);
    All(1);
    EXPECT_EQ(Dialog(), "");

    // Barn and Dora are still members here and Cleo is merely invited, so the question is about
    // starting without her.
    GroupRequests::Instance().SendGroupInvite(cleo.player->account.playerId, Meta::GroupType::Default);
    All(1);
    Click("PlayButton");
    EXPECT_THAT(Dialog(), HasSubstr("unanswered: Cleo"));
    for (const ServedGuest* mate : {&barn, &dora})
        Squads::LeaveGroup(*mate->player);
    All(1);
    EXPECT_EQ(Dialog(), "") << "he wouldn't go alone";
}

// Here the press isn't forgotten when the question closes. Cleo's yes removes the one obstacle
// Ilka was asked about, so she has to end up ready without a second click.
TEST_F(InvitationsTest, WhoIsReadyIsSoAlsoWhenHisGuestComesBeforeHeHasAnswered) {
    barn.JoinSquadOf(*this);
    GroupRequests::Instance().SendGroupInvite(cleo.player->account.playerId, Meta::GroupType::Default);
    All(1);
    Click("PlayButton");
    EXPECT_THAT(Dialog(), HasSubstr("unanswered: Cleo"));
    // The lambda runs in Cleo's client, but the captured player is Ilka's, so the id is that of
    // the squad Cleo is invited into.
    cleo.On([this] { GroupRequests::Instance().RespondToGroupInvite(player->groupId, true); });
    All(1);
    EXPECT_EQ(Dialog(), "");
    EXPECT_TRUE(Group::Instance().LocalPlayerInfo().isReady);
}

// Which only changes the note on the button.
TEST_F(InvitationsTest, WhoPressesJustAfterHisMateIsReadyToo) {
    barn.JoinSquadOf(*this);
    for (int i = 0; i < 2; ++i) { // he takes it back, and his mouse stays there
        Click("PlayButton");
        All(2);
    }
    // Barn's readiness reaches Ilka's client during the next short run, just before the press.
    // Since the button still means the same, that press has to count.
    barn.On([&] { barn.Click("PlayButton"); });
    PressAtOnce();
    // The server counts requests from both players: two from Ilka's clicks in the loop, one from
    // Barn and one from the press at the end. A swallowed press would leave it at 3.
    EXPECT_EQ(server.Count<Meta::ChangeGroupReadyStatusRequest>(), 4);
}

TEST_F(InvitationsTest, NobodyIsHeldInAMatchAgainstBotsByAnAnswerThatDoesNotCome) {
    StandaloneInputManager::Instance(); // he has a mouse
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    // Loading takes its time, hence the limit of 20 s. The assertion ends the test if the match
    // never starts, as what follows makes sense only while playing.
    ASSERT_TRUE(RunUntil([] { return ClientManager::Instance()->State() == ClientManager::ClientState::Playing; }, 20));
    barn.On([this] { GroupRequests::Instance().SendGroupInvite(player->account.playerId, Meta::GroupType::Default); });
    All(2);
    // The server loses the answer, so no reply will ever close the dialog that Accept opens. The
    // client has to give up waiting by itself within the 20 s below.
    server.Drop<Meta::RespondToGroupInviteRequest>();
    Press(Engine::Key::V);
    world.Run(1);
    Click("GroupInvite/Accept");
    EXPECT_FALSE(Dialog().empty()) << "the match waits behind it";
    world.Run(20);
    EXPECT_EQ(Dialog(), "");
}

// Two places change under a resting mouse: a button that gets another meaning, and a list that
// moves up by one row. In both cases the quick press must not do what the new occupant would do.
TEST_F(InvitationsTest, WhoeverPressesAsSomebodyLeavesStillMeansWhatWasThere) {
    barn.JoinSquadOf(*this);
    for (int i = 0; i < 2; ++i) { // he is ready, and takes it back
        Click("PlayButton");
        All(2);
    }
    Squads::LeaveGroup(*barn.player);
    // RunUntil ends as soon as the caption says PLAY, which puts the press right behind the
    // change. A fixed wait could miss that moment.
    ASSERT_TRUE(RunUntil([] { return testing::Matches(Contains("PLAY"))(Texts("PlayButton")); }));
    PressAtOnce();
    EXPECT_EQ(Screen(), "StartScreen") << "he doesn't go alone";

    Open<UI::FriendsScreen>();
    const std::vector<std::string> names = Texts("List");
    // The page decides the order of its rows, so the test looks it up. It has to remove the upper
    // friend, because only then does the lower one slide under the mouse.
    const bool isBarnFirst = std::ranges::find(names, "Barn") < std::ranges::find(names, "Cleo");
    const std::string first = isBarnFirst ? "Barn" : "Cleo";
    // This click matters for its place: it leaves the mouse on the row. The card it opens is
    // closed again before the list changes.
    Click(first);
    ASSERT_NE(Popup(), "");
    Press(Engine::Key::Escape);
    All(2);
    // The friend is taken out of Ilka's list at the server, and ListFriends makes her client fetch
    // the shorter one.
    std::erase(player->friends, (isBarnFirst ? barn : cleo).player->account.playerId);
    FriendRequests::Instance().ListFriends();
    ASSERT_TRUE(RunUntil([&] { return testing::Matches(Not(Contains(first)))(Texts("List")); }, 12));
    PressAtOnce();
    EXPECT_EQ(Popup(), "") << "it would be the next one's";
}

// The same rule as on the start screen holds for the button of the zombie menu, which says READY
// in a squad and PLAY once she is alone.
TEST_F(InvitationsTest, NorDoesHeGoToTheZombiesAlone) {
    GroupRequests::Instance().SendGroupInvite(barn.player->account.playerId, Meta::GroupType::Zombie);
    All(1);
    barn.On([this] { GroupRequests::Instance().RespondToGroupInvite(player->groupId, true); });
    All(1);
    Click("Zombies");
    Click("OperationInfo/Body/Done");
    for (int i = 0; i < 2; ++i) {
        Click("Passes/Play");
        All(2);
    }
    ASSERT_THAT(Texts("Passes/Play"), Contains("READY"));
    Squads::LeaveGroup(*barn.player);
    ASSERT_TRUE(RunUntil([] { return testing::Matches(Contains("PLAY"))(Texts("Passes/Play")); }));
    PressAtOnce();
    EXPECT_EQ(Screen(), "ZombieModeScreen");
}

// The same button is pressed twice, with a lost connection as the difference. The first press
// shows that the promise is normally made, so its absence afterwards means something.
TEST_F(InvitationsTest, WithoutALineNobodyIsPromisedHisSquad) {
    barn.JoinSquadOf(*this);
    Click("Alone against bots");
    Click("IntelScreen/Play");
    EXPECT_THAT(Dialog(), HasSubstr("stay in your squad"));
    Click("Cancel");
    LoseConnection(*this);
    Click("IntelScreen/Play");
    EXPECT_EQ(Dialog(), "");
}

TEST_F(InvitationsTest, WhoseLeaderHasGoneAheadIsAskedBeforeHePlaysWithoutHimAndNotWhenHeFollows) {
    for (ServedGuest* guest : {&barn, &cleo})
        guest->JoinSquadOf(*this);
    CallToZombies();
    barn.On([&] {
        // The leader has gone ahead, yet the two who stayed still count as mates of each other.
        EXPECT_TRUE(Group::Instance().IsAlreadyMember(cleo.player->account.playerId));
        barn.Click("PlayButton");
        EXPECT_THAT(Dialog(), HasSubstr("Ilka wants you"));
        // Cancel leaves the invitation standing, so it can be accepted next. Accepting leads
        // straight to the zombies, with no question about leaving anybody behind.
        barn.Click("Cancel");
        barn.Click("GroupInvite/Accept");
        EXPECT_EQ(Screen(), "ZombieModeScreen");
    });
}

TEST_F(InvitationsTest, WhoWantsNoZombiesIsInTheSquadAgainOnceItsLeaderIsHome) {
    barn.JoinSquadOf(*this);
    CallToZombies();
    barn.On([&] { barn.Click("GroupInvite/Refuse"); });
    All(1);
    Click("Navigation/Home");
    All(2);
    // This is asked in Ilka's client after she has gone home. Barn is back without a new
    // invitation, although he refused the one for zombies.
    EXPECT_TRUE(Group::Instance().IsAlreadyMember(barn.player->account.playerId));
}

TEST_F(InvitationsTest, WhoWasReadyIsAskedBeforeHePlaysWithoutTheMateWhoLeft) {
    barn.JoinSquadOf(*this);
    // Barn has to be ready before the call goes out, as this test is about a readiness that was
    // given for a squad which then changed.
    barn.On([&] { barn.Click("PlayButton"); });
    All(1);
    CallToZombies();
    barn.On([&] {
        barn.Click("GroupInvite/Refuse");
        barn.Click("PlayButton");
        EXPECT_THAT(Dialog(), AllOf(HasSubstr("Ilka"), HasSubstr("has left the squad")));
        barn.Click("Cancel");
        EXPECT_EQ(Screen(), "StartScreen");
        // A cancelled question doesn't count as answered, so the next press raises it again and it
        // takes Confirm to leave the start screen.
        barn.Click("PlayButton");
        barn.Click("Body/Confirm");
        EXPECT_NE(Screen(), "StartScreen");
    });
}

TEST_F(InvitationsTest, WhoIsRemovedWhileHeWritesHearsItAfterwards) {
    barn.JoinSquadOf(*this);
    barn.On([&] {
        barn.Click("Player/Name");
        Engine::Input::TellText("Heron");
    });
    // Sent outside On, so it is Ilka, the leader, who removes him while his entry field is open.
    // What he has typed must survive, and the news waits until Escape has closed the field.
    GroupRequests::Instance().KickGroupMember(barn.player->account.playerId);
    All(1);
    barn.On([&] {
        EXPECT_THAT(Texts("Entry"), Contains("Heron"));
        barn.Press(Engine::Key::Escape);
        barn.world.Run(2);
        EXPECT_THAT(Texts("PassingNews"), Contains(HasSubstr("no longer in the squad")));
    });
    GroupRequests::Instance().SendGroupInvite(barn.player->account.playerId, Meta::GroupType::Default);
    All(2);
    barn.On([&] { EXPECT_THAT(Texts("GroupInvite"), Contains("Ilka")) << "it was a mistake"; });
}

// Follows invitations through each way they can end: refused, run out, accepted, or stopped by a
// full squad. After a refusal or a timeout the friends page has to offer the button again.
TEST_F(InvitationsTest, IntoASquadEndForBothAndCanBeSentAgain) {
    Open<UI::FriendsScreen>();
    const auto invite = [this](const ServedGuest& guest) {
        GroupRequests::Instance().SendGroupInvite(guest.player->account.playerId, Meta::GroupType::Default);
        All(1);
    };
    invite(barn);
    invite(cleo);
    EXPECT_EQ(Offer("Barn"), "Invited");
    barn.On([&] { barn.Click("GroupInvite/Refuse"); });
    All(1);
    EXPECT_THAT(Texts("PassingNews"), Contains(HasSubstr("Barn</color> isn’t joining")));
    EXPECT_EQ(Offer("Barn"), "Add to squad");
    cleo.On([&] { EXPECT_THAT(Texts("GroupInvite"), Contains("Ilka")); });
    // Moves the server's time on by 700 s, beyond the life of Cleo's unanswered invitation. It has
    // to vanish at both ends, from Ilka's button and from Cleo's message.
    server.Advance(700);
    All(2);
    EXPECT_EQ(Offer("Cleo"), "Add to squad");
    cleo.On([&] { EXPECT_THAT(Texts("GroupInvite"), IsEmpty()); });

    // The last place goes to whom it is given first; the other one can come once it is free again.
    invite(barn);
    invite(cleo);
    ServedGroup& squad = *server.FindGroup(player->groupId);
    // The three come at once, as inhabitants do. With Ilka that makes four, so one place is left
    // for the two guests.
    for (const char* name : {"Sam", "Tinker", "Lark"}) {
        ServedPlayer& mate = server.AddPlayer(name);
        mate.isInhabitant = true;
        // Each repeat goes out before the next mate is invited, so the last one is sent without
        // Lark in the squad. Barn's message names Lark all the same, hence it has to follow the
        // squad as it grows.
        invite(barn); // once more
        GroupRequests::Instance().SendGroupInvite(mate.account.playerId, Meta::GroupType::Default);
        All(0.5);
    }
    barn.On([&] { EXPECT_THAT(Texts("GroupInvite"), testing::IsSupersetOf({"Ilka", "Sam", "Tinker", "Lark"})); });
    barn.On([&] { barn.Click("GroupInvite/Accept"); });
    cleo.On([&] {
        cleo.Click("GroupInvite/Accept");
        EXPECT_THAT(Dialog(), HasSubstr("The squad is full"));
        cleo.Click("OK");
    });
    // Ilka, Sam, Tinker, Lark and Barn fill the squad, which is why Cleo was turned away.
    ASSERT_EQ(squad.members.size(), 5u);
    Squads::LeaveGroup(*player);
    All(1);
    cleo.On([&] {
        // Ilka's leaving frees a place but also takes away the one who invited. Cleo's message has
        // to stand and name Barn instead, and accepting it must work now.
        EXPECT_THAT(Texts("GroupInvite"), AllOf(Contains(HasSubstr("Barn</color> wants you")), Not(Contains("Ilka"))));
        cleo.Click("GroupInvite/Accept");
        EXPECT_TRUE(Group::Instance().IsGroupActive());
    });
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(InvitationsTest, IntoAnotherSquadLeadOnlyWhoWantsToLeaveHis) {
    // Doesn't say who invites: that is whoever's client it runs in, first Ilka and later Cleo. It
    // runs no time, so All has to follow.
    const auto invite = [&] {
        GroupRequests::Instance().SendGroupInvite(barn.player->account.playerId, Meta::GroupType::Default);
    };
    cleo.player->account.name = "<b>Cleo";
    const std::string shown = "<\u200Bb>Cleo"; // as she wrote it, not in bold
    invite();
    All(1);
    barn.On([&] { barn.Click("GroupInvite/Accept"); });
    const std::string question = "Leave your squad and join " + shown + "?";
    cleo.On(invite);
    All(3);
    barn.On([&] {
        barn.Click("GroupInvite/Accept");
        EXPECT_EQ(Dialog(), question);
    });
    // Has to run in Cleo's client, as she is the one who withdraws. The ids are read at the moment
    // of the call.
    const auto cancel = [&] {
        GroupRequests::Instance().CancelGroupInvite(cleo.player->groupId, barn.player->account.playerId);
    };
    cleo.On(cancel);
    All(1);
    barn.On([&] { EXPECT_EQ(Dialog(), "") << "there is no squad to join any more"; });
    // Shared by reference with press below and filled once the button has been found, so press
    // mustn't run earlier.
    Engine::Vector2 place;
    // Presses and releases in two single steps, as fast as a client can notice, then takes the
    // mouse away so that it doesn't rest on the message. It expects no effect, and has to run in
    // Barn's client.
    const auto press = [&] {
        Engine::Input::TellMouse(place);
        for (const bool isDown : {true, false}) {
            Engine::Input::TellMouseButton(0, isDown);
            barn.world.Step();
        }
        Engine::Input::TellMouse({});
        barn.Settle();
        EXPECT_EQ(Dialog(), "");
        EXPECT_EQ(Screen(), "StartScreen");
    };
    cleo.On(invite);
    barn.On([&] {
        const auto& message = Engine::Scenes::FindObject<UI::NotificationView>()->GetTransform();
        const Engine::Transform& accept = *message.Find("GroupInvite/Accept");
        // Waits for the very step in which Accept appears. Pressing then has to count for what lay
        // there before, not for an invitation Barn can't have read.
        ASSERT_TRUE(barn.RunUntil([&] { return accept.GetSceneObject().IsActiveInHierarchy(); }));
        place = {accept.WorldPosition().x, accept.WorldPosition().y};
        press(); // what was there before
    });
    All(3);
    cleo.On(cancel);
    // One slice is enough for the message to go, and the mouse comes down where it has just been.
    // Now the press was meant for Accept and mustn't hit what has come to light below.
    All(0.3);
    barn.On(press); // what was there before, too
    cleo.On(invite);
    All(3);
    barn.On([&] {
        EXPECT_THAT(Texts("GroupInvite"), Contains(shown));
        barn.Click("GroupInvite/Accept");
        EXPECT_EQ(Dialog(), question);
        // Opening the question changes nothing yet: Barn belongs to Ilka's squad until he
        // confirms.
        EXPECT_TRUE(Group::Instance().IsAlreadyMember(player->account.playerId));
        barn.Click("Body/Confirm");
        EXPECT_TRUE(Group::Instance().IsAlreadyMember(cleo.player->account.playerId));
    });
}

TEST_F(InvitationsTest, IntoAClanCanBeSentAgainAndWaitForWhoComesTooEarly) {
    server.AddClan(*player, "Owls", "OWL");
    Clan::Instance().GetMyClan(true);
    Open<UI::FriendsScreen>();
    const std::string clanId = player->clan->clan.clanInfo.clanId;
    for (const ServedGuest* guest : {&barn, &cleo})
        ClanRequests::Instance().SendClanInvite(guest->player->account.playerId);
    // He left a clan one hour ago, which is too recent to join another. The day added further down
    // makes it 3600 + 86400 = 90000 s, or 25 hours, and then he may.
    barn.player->leftClanAt = server.Now() - 3600;
    All(1);
    cleo.On([&] {
        ClanRequests::Instance().RespondToClanInvite(clanId, false);
        cleo.Settle();
    });
    // Ilka's client isn't told of the refusal, so it goes on treating Cleo as invited. The button
    // comes back by time alone.
    EXPECT_TRUE(Clan::Instance().IsInvited(cleo.player->account.playerId));
    // Sets Ilka's clock ahead without running her client, then the page is opened anew to draw its
    // buttons for the later time.
    world.world.clock.utcAtStart += 61;
    UIManager::Instance()->Open<UI::FriendsScreen>(true);
    Settle();
    EXPECT_THAT(Texts("List"), Contains("Invite again")) << "nobody tells whether she has refused";

    player->clan->clan.clanInfo.name = "Herons";
    // The clan has got another name at the server. Barn's client learns it by logging in again,
    // which is why the invitation is looked for under Herons.
    server.Disconnect(*barn.player);
    barn.On([&] {
        barn.world.Run(5);
        barn.Click("StartScreen/Clan");
        barn.Click("Invites/Herons");
        barn.Click("Accept");
        barn.Click("Body/Confirm");
        EXPECT_THAT(Dialog(), HasSubstr("in 1 day.")) << "when he may";
        barn.Click("OK");
        // Being turned away mustn't use up the invitation, as he needs it again once his waiting
        // time is over.
        EXPECT_EQ(Clan::Instance().Invites().size(), 1u);
    });
    server.Advance(86'400);
    barn.On([&] {
        ClanRequests::Instance().RespondToClanInvite(clanId, true);
        barn.Settle();
        EXPECT_FALSE(Clan::Instance().IsEmpty());
        barn.world.Run(2);
        EXPECT_EQ(barn.Screen(), "ClanScreen") << "nobody has to leave the page by himself";
    });
    EXPECT_THAT(world.Errors(), IsEmpty());
}

} // namespace
