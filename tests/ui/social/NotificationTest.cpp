/*
 * Checks when messages to the player open, fold to a small sign, wait, return or vanish. Events
 * are pushed by the server, or squad data is handed straight to Group, and then time is run, since
 * folding and returning depend on it. Shown but not open means that the sign or a narrow line is
 * left of a message. Further tests use a gamepad to check whether the frame around the selected
 * button stays, moves to a message or goes to a list. A popup, a search, a match or a lost line
 * changes what may be shown.
 */
#include "engine/input/Cursor.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/world/Time.h"
#include "meta/ServerConnection.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/MatchResults.h"
#include "meta/messages/SocialMessages.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/operations/Squads.h"
#include "session/ClientManager.h"
#include "social/Friends.h"
#include "social/GroupRequests.h"
#include "social/clan/Clan.h"
#include "ui/ServedMenus.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/loadout/EquipmentScreen.h"
#include "ui/loadout/WeaponsScreen.h"
#include "ui/options/OptionsScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/QuestsScreen.h"
#include "ui/progress/RatingTablesScreen.h"
#include "ui/progress/ZombieModeScreen.h"
#include "ui/social/FriendsScreen.h"
#include "ui/social/NotificationView.h"

using namespace Game;
using testing::Contains;
using testing::HasSubstr;

namespace {

struct NotificationTest : ServedMenus {
    // Puts the names into a single event, as if they had asked together. Each name makes a new
    // player at the server, whom a test can look up later by that name.
    void Invite(const std::vector<const char*>& names) {
        Meta::FriendInviteEvent event;
        for (const char* name : names)
            event.accountInfo.push_back(server.AddPlayer(name).Info());
        server.Push(*player, event);
        world.Run(1);
    }
    // The invitation goes out from the player's own client, so he leads the squad. It waits until
    // that client knows the mate, and the two further seconds let what follows from his coming
    // settle.
    void TakeIntoSquad(ServedPlayer& mate, Meta::GroupType type = Meta::GroupType::Default) {
        mate.isInhabitant = true; // he comes at once
        GroupRequests::Instance().SendGroupInvite(mate.account.playerId, type);
        EXPECT_TRUE(RunUntil([&] { return Group::Instance().IsAlreadyMember(mate.account.playerId); }));
        world.Run(2);
    }
    // Tells about the canvas as a whole, so it is also true when a message has folded and just its
    // sign is left.
    static bool IsShown() {
        return UIManager::Instance()->GetTransform().Find("Notifications")->GetComponent<Engine::Canvas>()->IsEnabled();
    }
    // Judges by the Accept button, which is in sight only while the message is unfolded. The name
    // has to be that of a message below Notifications, since what is found is used at once.
    static bool IsOpen(const char* message) {
        const auto* notifications = UIManager::Instance()->GetTransform().Find("Notifications");
        return notifications->Find(message)->Find("Accept")->IsActiveInHierarchy();
    }
};

TEST_F(NotificationTest, InvitationsComeOneAfterTheOtherAndCanBeLeftForLater) {
    Invite({"Sam", "Tinker"});
    EXPECT_THAT(Texts("FriendInvite"), Contains(HasSubstr("Sam")));
    Click("FriendInvite/Later");
    // Later is no refusal: Sam still counts as somebody who has asked, beside Tinker.
    EXPECT_EQ(Friends::Instance().InvitersCount(), 2);
    world.Run(2);
    EXPECT_THAT(Texts("FriendInvite"), Contains(HasSubstr("Tinker")));
    // Long enough for a message nobody touches to fold. The sign that remains must be reachable,
    // or the invitation would be lost to a player without a mouse.
    world.Run(25);
    EXPECT_FALSE(IsOpen("FriendInvite")) << "it is out of the way";
    EXPECT_TRUE(Engine::EventSystem::IsInReach(
        UIManager::Instance()->GetTransform().Find("Notifications/Sign")->GetSceneObject()))
        << "also of a gamepad";
    // A weapon the player hasn't seen gives the list something new to point to. The arrow for it
    // lies near the sign, so the click below proves that the two don't overlap.
    Served().primaryWeapons.push_back({.id = Data::WeaponId(12), .level = 1});
    Tell();
    Open<UI::WeaponsScreen>();
    Press(Engine::GamepadButton::RightShoulder);
    Click("WeaponsScreen/List/NewsAfter"); // the sign leaves it free
    Click("Notifications/Sign");
    // The same 25 s as before, but this time the player has opened the message himself, and then
    // it mustn't fold.
    world.Run(25);
    EXPECT_TRUE(IsOpen("FriendInvite")) << "he reads it";
    // A newcomer doesn't push away what is being read. Wren's turn comes after Escape, and Tinker,
    // closed but not answered, returns after her.
    Invite({"Wren"});
    EXPECT_THAT(Texts("FriendInvite"), Contains(HasSubstr("Tinker")));
    Press(Engine::Key::Escape);
    world.Run(2);
    EXPECT_THAT(Texts("FriendInvite"), Contains(HasSubstr("Wren"))) << "what he hasn't answered keeps nothing away";
    Click("FriendInvite/Later");
    world.Run(2);
    EXPECT_THAT(Texts("FriendInvite"), Contains(HasSubstr("Tinker")));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(NotificationTest, AWaitingSquadComesBeforeWhoAsksToBeAFriend) {
    Invite({"Sam", "Tinker", "Wren"});
    Meta::GroupInviteEvent squad;
    // Inviter and leader are set to the same player, the Sam already made by Invite.
    squad.inviter = squad.group.leader.accountInfo = server.Player("Sam").Info();
    squad.group.groupId = "squad";
    squad.ttl = 500;
    server.Push(*player, squad);
    NotificationManager::Instance()->TellInPassing("gift", "friends_gift_came", "Finn");
    // Three requests from friends came first, yet the squad has to open within 25 s. Its ttl of
    // 500 is far longer, so it can't run out during the wait.
    EXPECT_TRUE(RunUntil([] { return IsOpen("GroupInvite"); }, 25));
    Click("GroupInvite/Refuse");
    world.Run(2);
    EXPECT_THAT(Texts("Notifications"), Contains(HasSubstr("Finn"))) << "news don't pass unseen meanwhile";
}

TEST_F(NotificationTest, WhatIsBehindAPopupIsReadAfterIt) {
    UI::PopupMessages().ShowDialogMessage("Wait a moment");
    Invite({"Sam"});
    // More time than an open message needs to fold. Behind a popup it mustn't count, as the player
    // can't read it there.
    world.Run(25);
    UI::PopupMessages().HideDialogMessage();
    world.Run(2);
    EXPECT_TRUE(IsOpen("FriendInvite"));
    // The message was free for about two seconds between the popups. That isn't enough to have
    // read it, so it has to be open again after the second one too.
    UI::PopupMessages().ShowDialogMessage("Once more");
    world.Run(25);
    UI::PopupMessages().HideDialogMessage();
    world.Run(2);
    EXPECT_TRUE(IsOpen("FriendInvite")) << "he had no time to read it";
}

TEST_F(NotificationTest, WhoAsksForTheMenuMeanwhileGetsIt) {
    Invite({"Sam"});
    ASSERT_TRUE(IsOpen("FriendInvite"));
    // From here on the player holds a gamepad, and Start calls for the menu. The message has to
    // give way, and the frame has to land on the menu's first choice instead of on Accept.
    Engine::Input::TellGamepad(1, "Pad");
    Press(Engine::GamepadButton::Start);
    world.Run(1);
    EXPECT_FALSE(IsOpen("FriendInvite"));
    EXPECT_TRUE(RunUntil([] { return Engine::EventSystem::Current()->Selected(); }));
    EXPECT_EQ(Engine::EventSystem::Current()->Selected()->name, "Home");
}

TEST_F(NotificationTest, WhoeverLooksForAMatchIsLeftInPeace) {
    // The search outlasts the test, so the state stays SearchingMatch until the player gives up.
    server.searchSeconds = 1000;
    server.openBattle = [](const Meta::MatchInfo&) {
        return Meta::MatchSession();
    };
    Invite({"Sam"});
    ClientManager& session = *ClientManager::Instance();
    // The message is closed before the search begins. That is why it comes back afterwards as a
    // sign and doesn't open by itself.
    Press(Engine::Key::Escape);
    world.Run(1);
    Click("PlayButton/Main");
    ASSERT_EQ(session.State(), ClientManager::ClientState::SearchingMatch);
    EXPECT_TRUE(RunUntil([] { return !IsShown(); }));
    // Leaving a search raises a question first, which the click on Confirm answers.
    session.TryLeaveMatch();
    world.Run(1);
    Click("Confirm");
    EXPECT_TRUE(RunUntil(&IsShown)) << "it comes again";
    world.Run(1);
    EXPECT_FALSE(IsOpen("FriendInvite")) << "he has closed it";
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(NotificationTest, ASquadInvitesOnceNoMatchIsLookedFor) {
    server.searchSeconds = 1000;
    server.openBattle = [](const Meta::MatchInfo&) {
        return Meta::MatchSession();
    };
    // A real second client sends the invitation, so accepting it at the end runs through the
    // server and makes a true squad.
    ServedGuest guest(*this);
    ClientManager& session = *ClientManager::Instance();
    session.EnterOnlineMatch(Meta::MatchType::Custom, "harbour");
    world.Run(1);
    ASSERT_EQ(session.State(), ClientManager::ClientState::SearchingMatch);
    guest.On([&] {
        GroupRequests::Instance().SendGroupInvite(player->account.playerId, Meta::GroupType::Zombie);
        guest.Settle();
    });
    // The invitation has arrived but is held back, not dropped: it opens as soon as the search has
    // ended.
    world.Run(3);
    EXPECT_FALSE(IsShown());
    session.TryLeaveMatch();
    world.Run(1);
    Click("Confirm");
    // It opens by itself, unlike a message the player had already closed before his search.
    ASSERT_TRUE(RunUntil([] { return IsOpen("GroupInvite"); }));
    Click("GroupInvite/Accept");
    EXPECT_EQ(Screen(), "ZombieModeScreen");
    EXPECT_TRUE(Group::Instance().IsAlreadyMember(guest.player->account.playerId));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(NotificationTest, AnInvitationThatEndsWhileItWaitsIsNotShown) {
    UI::PopupMessages().ShowDialogMessage("Wait a moment");
    Meta::GroupInviteEvent squad;
    squad.inviter = squad.group.leader.accountInfo = server.AddPlayer("Sam").Info();
    squad.group.groupId = "squad";
    // Lives for 5 s and is left behind the popup for 6. Its time runs on although nobody sees it,
    // so nothing may come up afterwards.
    squad.ttl = 5;
    server.Push(*player, squad);
    world.Run(6);
    UI::PopupMessages().HideDialogMessage();
    world.Run(2);
    EXPECT_FALSE(IsShown());
}

TEST_F(NotificationTest, AMatchAgainstBotsIsOnlyInterruptedForASquad) {
    ClientManager& session = *ClientManager::Instance();
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    ASSERT_TRUE(RunUntil([&] { return session.State() == ClientManager::ClientState::Playing; }, 20));
    ServedPlayer& leader = server.AddPlayer("Sam");
    // Requests from a friend and from a clan can wait until the match is over. They are pushed
    // first to show that the squad alone gets through.
    Invite({"Tinker"});
    Meta::ClanInvitesEvent event;
    event.invites = {{leader.Info(), server.AddClan(leader, "Owls", "OWL").Preview()}};
    server.Push(*player, event);
    world.Run(2);
    EXPECT_FALSE(IsShown());
    Meta::GroupInviteEvent squad;
    squad.inviter = squad.group.leader.accountInfo = leader.Info();
    squad.group.groupId = "squad";
    squad.ttl = 60;
    // With game time standing still the line must appear all the same, so its waiting can't depend
    // on scaled time. The scale is set back before the test goes on.
    Engine::Time::SetTimeScale(0); // as in the training, while it waits for him
    server.Push(*player, squad);
    world.Run(2);
    Engine::Time::SetTimeScale(1);
    const auto& notifications = *UIManager::Instance()->GetTransform().Find("Notifications");
    // In battle the message is offered as a narrow line with a button that can be used, while the
    // large form stays folded.
    EXPECT_TRUE(notifications.GetComponent<UI::NotificationView>()->IsNotificationButtonInteractable());
    EXPECT_FALSE(IsOpen("GroupInvite")) << "it would hide the enemies";
    EXPECT_THAT(Texts("SquadInviteInBattle"), Contains(HasSubstr("Sam")));
    session.LeaveMatch();
    EXPECT_TRUE(RunUntil([] { return IsOpen("GroupInvite"); })) << "he hasn't read it";
    // Once the large message is open the line from the battle has to be gone, or the same words
    // would stand there twice.
    EXPECT_THAT(Texts(), Contains(HasSubstr("in the squad")).Times(1)) << "no more beside it";
}

TEST_F(NotificationTest, AnInvitationFoldsOnceAMatchAgainstBotsBegins) {
    Meta::GroupInviteEvent squad;
    squad.inviter = squad.group.leader.accountInfo = server.AddPlayer("Sam").Info();
    squad.group.groupId = "squad";
    squad.group.groupType = Meta::GroupType::Zombie;
    squad.ttl = 500;
    server.Push(*player, squad);
    // The message must be open before the match begins, since the folding at the start is what is
    // being looked at.
    ASSERT_TRUE(RunUntil([] { return IsOpen("GroupInvite"); }));
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    const auto isPlaying = [] {
        return ClientManager::Instance()->State() == ClientManager::ClientState::Playing;
    };
    ASSERT_TRUE(RunUntil(isPlaying, 20));
    world.Run(3);
    EXPECT_FALSE(IsOpen("GroupInvite"));
    EXPECT_TRUE(IsShown());
    // Accepting from within a match doesn't end it at once. A question comes first, and the match
    // goes on behind it.
    Click("Notifications/Sign");
    Click("GroupInvite/Accept");
    EXPECT_THAT(Dialog(), HasSubstr("ends here"));
    EXPECT_TRUE(isPlaying()) << "until he has agreed";
}

TEST_F(NotificationTest, WhoeverIsInvitedIntoAClanOnceMoreHearsIt) {
    ServedPlayer& leader = server.AddPlayer("Sam");
    Meta::ClanInvitesEvent event;
    event.invites = {{leader.Info(), server.AddClan(leader, "Owls", "OWL").Preview()}};
    // The very same event is sent twice. A refusal closes only the invitation it answers, so the
    // second one has to open like the first.
    for (const char* time : {"at first", "again"}) {
        server.Push(*player, event);
        world.Run(2);
        ASSERT_TRUE(IsOpen("ClanInvite")) << time;
        Click("ClanInvite/Refuse");
        EXPECT_TRUE(RunUntil([] { return !IsShown(); }));
    }
    // Now the invitation stands in the account at the server, and the player gets it by logging in
    // again instead of by an event. That isn't news, so nothing may be shown.
    player->clanInvites = event.invites;
    server.Disconnect(*player); // and he comes back
    world.Run(5);
    EXPECT_TRUE(player->IsOnline());
    EXPECT_FALSE(IsShown()) << "he has put it off";
    // Kim makes two members with the leader. The client has to take over the new number without
    // taking the changed invitation for a new one.
    server.JoinClan(server.AddPlayer("Kim"), *leader.clan);
    world.Run(2);
    EXPECT_EQ(Clan::Instance().Invites().front().clan.membersCount, 2);
    EXPECT_FALSE(IsShown()) << "nobody has invited him again";
}

TEST_F(NotificationTest, ANewFriendHidesNobodyInTheTableAfterAMatch) {
    Meta::MatchDoneEvent match;
    match.ratingMatchResults.levelId = Data::LevelId(1);
    UIManager::Instance()->ActivateGameResultScreen(match);
    Settle();
    Meta::FriendInviteAcceptedEvent event;
    event.inviteeAccountInfo = server.AddPlayer("Sam").Info();
    server.Push(*player, event);
    world.Run(2);
    EXPECT_TRUE(IsShown());
    // Over the table only the sign may appear. The message isn't lost, as it opens on the start
    // screen.
    EXPECT_FALSE(IsOpen("FriendAccepted"));
    UIManager::Instance()->ActivateStartScreen();
    world.Run(3);
    EXPECT_TRUE(IsOpen("FriendAccepted"));
    // Sam's message is still open here. Good news needs no answer, so Tom's may take its place at
    // once.
    event.inviteeAccountInfo = server.AddPlayer("Tom").Info();
    server.Push(*player, event);
    world.Run(3);
    EXPECT_TRUE(IsOpen("FriendAccepted"));
    EXPECT_THAT(Texts("FriendAccepted"), Contains(HasSubstr("Tom"))) << "the next one doesn't wait";
}

TEST_F(NotificationTest, ARowKeepsTheFrameBesideAnInvitation) {
    using enum Engine::GamepadButton;
    // Six clans with points give the table enough rows to reach below the place where the message
    // will lie.
    for (const std::string name : {"Ada", "Bea", "Cid", "Dan", "Eve", "Fay"}) {
        ServedPlayer& leader = server.AddPlayer(name);
        server.AddClan(leader, name + "s", name);
        server.AddCompetitionPoints(leader, Meta::CompetitionType::Clan, 100);
    }
    // A press on the gamepad turns on its way of moving about, so that there is a frame to follow.
    Press(DpadUp);
    const auto& ratings = Open<UI::RatingTablesScreen>();
    Click("Tabs/Clans");
    const auto selected = [] {
        return Engine::EventSystem::Current()->Selected();
    };
    const auto& message = *UIManager::Instance()->GetTransform().Find("Notifications/FriendAccepted");
    for (const Engine::GamepadButton button : {DpadDown, DpadLeft, DpadDown})
        Press(button);
    // Kept as a pointer to the object, so the check at the end notices a move to another row as
    // well as one to the message.
    const Engine::SceneObject* row = selected();
    Meta::FriendInviteAcceptedEvent event;
    event.inviteeAccountInfo = server.AddPlayer("Sam").Info();
    server.Push(*player, event);
    ASSERT_TRUE(RunUntil([] { return IsOpen("FriendAccepted"); }));
    Settle();
    // Makes sure that the message really lies over the frame. Were it elsewhere, the row would
    // keep the frame for no reason worth testing.
    ASSERT_TRUE(Engine::EventSystem::IsFrameCoveredBy(*message.GetComponent<Engine::RectTransform>()));
    EXPECT_TRUE(selected() == row && Engine::EventSystem::IsFramedIn(ratings.GetTransform()));
}

TEST_F(NotificationTest, AListThatOpensGetsTheFrameRatherThanTheSignBesideIt) {
    Press(Engine::GamepadButton::DpadUp);
    const Engine::Transform& ratings = Open<UI::RatingTablesScreen>().GetTransform();
    Meta::FriendInviteAcceptedEvent event;
    event.inviteeAccountInfo = server.AddPlayer("Sam").Info();
    server.Push(*player, event);
    ASSERT_TRUE(RunUntil([] { return IsOpen("FriendAccepted"); }));
    // The message folds by itself after a while, and what the test needs is the sign left behind.
    ASSERT_TRUE(RunUntil([] { return !IsOpen("FriendAccepted"); }, 20));
    Settle();
    const auto select = [](const Engine::Transform& place) {
        Engine::EventSystem::Current()->SetSelected(&place.GetSceneObject());
    };
    select(*ratings.Find("Tabs/Fame"));
    Press(Engine::GamepadButton::South);
    // The frame rests on the sign for a moment before it returns to the button that opens the
    // list. When the list takes over, the frame must go into it and not back to the sign.
    select(*UIManager::Instance()->GetTransform().Find("Notifications/Sign"));
    select(*ratings.Find("Fame/Change"));
    Press(Engine::GamepadButton::South);
    EXPECT_TRUE(Engine::EventSystem::IsFramedIn(*ratings.Find("Fame/Competitions")));
}

TEST_F(NotificationTest, WhatHidesTheFramedButtonGetsTheFrame) {
    const auto find = [](std::string_view button) {
        return UIManager::Instance()->CurrentScreen()->GetTransform().Find(button);
    };
    // Works on the current screen with a button that the message will cover. It puts the frame
    // there, lets the message come and expects the frame inside it. The button's name goes into
    // the failure text, as the lambda is used for several places.
    const auto expectFrame = [&](std::string_view button) {
        // There can be more than one popup, and any of them would hold the frame, so they are
        // closed one by one.
        while (!Popup().empty())
            Press(Engine::GamepadButton::East);
        Press(Engine::GamepadButton::DpadUp);
        Engine::EventSystem::Current()->SetSelected(&find(button)->GetSceneObject());
        Meta::FriendInviteAcceptedEvent event;
        event.inviteeAccountInfo = server.AddPlayer("Sam").Info();
        server.Push(*player, event);
        ASSERT_TRUE(RunUntil([] { return IsOpen("FriendAccepted"); }));
        Settle();
        EXPECT_TRUE(Engine::EventSystem::IsFramedIn(
            *UIManager::Instance()->GetTransform().Find("Notifications")->Find("FriendAccepted")))
            << button;
        // Presses the framed button of the message. It has to be gone before the next call, which
        // waits for a fresh one to open.
        Press(Engine::GamepadButton::South);
        ASSERT_TRUE(RunUntil([] { return !IsShown(); }));
    };
    expectFrame("Chosen/Abilities/Tabs/Weapon"); // all of it, and PLAY stands free
    Open<UI::ZombieModeScreen>();
    // Switched off by hand, so that the frame sits on a button that can't be used any more.
    find("Side/Quests")->GetComponent<Engine::Selectable>()->SetInteractable(false);
    expectFrame("Side/Quests"); // where a press does nothing any more
    auto& place = *find("Seats/3/Invite")->GetComponent<Engine::RectTransform>();
    // Moves the seat up by 60, under the message.
    place.SetAnchoredPosition(place.AnchoredPosition() + Engine::Vector2(0, 60)); // otherwise it stands free
    expectFrame("Seats/3/Invite");
}

TEST_F(NotificationTest, WhatIsBackFromBehindACrateLeavesTheFrameToTheNextReward) {
    // With finished quests there are rewards to collect, and collecting one leads to another
    // screen and back.
    for (Meta::Account::Quest& quest : Served().quests)
        quest.ready = true;
    Tell();
    Meta::FriendInviteAcceptedEvent event;
    event.inviteeAccountInfo = server.AddPlayer("Sam").Info();
    server.Push(*player, event);
    // A failed assertion here leaves just the lambda, not the test. Settle lets the frame come to
    // rest before it is judged.
    const auto readIt = [this] {
        ASSERT_TRUE(RunUntil([] { return IsOpen("FriendAccepted"); }));
        Settle();
    };
    using enum Engine::GamepadButton;
    Press(DpadUp);
    const auto& quests = Open<UI::QuestsScreen>();
    readIt();
    for (const Engine::GamepadButton button : {DpadRight, DpadRight, DpadUp, DpadUp, DpadDown})
        Press(button); // to a card that reaches below the message
    Press(South);
    ASSERT_EQ(Screen(), "KitOpeningScreen");
    // How many presses the opening takes isn't fixed, so it goes on until the quests are back.
    while (Screen() != "QuestsScreen")
        Press(South);
    readIt();
    // The message is open again after the crate, but it is the player's earlier frame that counts.
    // It has to stay among the quests so that the next press takes the next reward.
    EXPECT_TRUE(Engine::EventSystem::IsFramedIn(quests.GetTransform()));
}

TEST_F(NotificationTest, NobodyIsAskedWhileNobodyWouldHearTheAnswer) {
    Invite({"Sam"});
    ASSERT_TRUE(IsShown());
    // An answer couldn't reach the server now, so the open message has to go by itself.
    LoseConnection(*this);
    EXPECT_TRUE(RunUntil([] { return !IsShown(); }));
}

TEST_F(NotificationTest, WhoIsInAnotherMenuHearsThatHisSquadWaits) {
    TakeIntoSquad(server.AddPlayer("Sam"));
    // A copy that the test changes and hands to the client as if the server had sent it. The
    // server isn't asked, so its own squad stays as it was.
    Meta::GroupInfo group = *Group::Instance().Info();
    const auto setReady = [&](bool isReady) {
        group.members[0].isReady = isReady;
        Group::Instance().UpdateInfo(group, false, true);
        world.Run(2);
    };
    setReady(true);
    EXPECT_FALSE(IsShown()) << "the button says it";
    Open<UI::EquipmentScreen>();
    // Refers into the list of members, so it mustn't be used after the push_back further down,
    // which may move them.
    auto& status = group.members[0].accountInfo.playerStatus;
    status = Meta::AccountInfo::PlayerStatus::WatchingAd;
    // Sam was away and comes back ready. That isn't a decision he has just made, so the player
    // isn't told.
    setReady(false);
    status = Meta::AccountInfo::PlayerStatus::Online;
    setReady(true);
    EXPECT_FALSE(IsShown()) << "his match has only ended";
    // Now Sam is online the whole time and goes from not ready to ready, and this change is worth
    // a message.
    setReady(false);
    setReady(true);
    world.Run(2);
    EXPECT_TRUE(IsShown());
    EXPECT_FALSE(IsOpen("MatesReady")) << "it would hide what he reads";
    Invite({"Tinker"});
    world.Run(2);
    EXPECT_THAT(Texts("ReadyMates"), Contains(HasSubstr("Sam"))) << "who asks to be a friend can wait";
    // Takes back Tinker's request so that only the squad's message is left for the steps that
    // follow.
    NotificationManager::Instance()->Withdraw(server.Player("Tinker").account.playerId);
    Open<UI::OptionsScreen>();
    const auto* line = UIManager::Instance()->GetTransform().Find("Notifications")->Find("ReadyMates");
    EXPECT_FALSE(line->IsActiveInHierarchy()) << "it would lie on the lowest row";
    Open<UI::EquipmentScreen>();
    EXPECT_THAT(Texts("ReadyMates"), Contains(HasSubstr("Sam")));
    // Leaves the message waiting while a page is open that shows the squad's state itself. On the
    // equipment page it is there again.
    UIManager::Instance()->ActivateCompetitionScreen(Data::CompetitionDataId(1));
    Settle();
    EXPECT_FALSE(IsShown()) << "its button says it";
    Open<UI::EquipmentScreen>();
    world.Run(2);
    Click("Notifications/Sign");
    EXPECT_THAT(Texts("MatesReady"), Contains(HasSubstr("Sam")));
    EXPECT_THAT(Texts("ReadyMates"), testing::IsEmpty()) << "which says the same";
    // A second mate who is ready. The open message has to add his name, and drop it again once he
    // isn't ready any more.
    group.members.push_back({true, server.AddPlayer("Tinker").Info()});
    group.members[1].accountInfo.playerStatus = Meta::AccountInfo::PlayerStatus::Online;
    setReady(true);
    EXPECT_THAT(Texts("MatesReady"), Contains(HasSubstr("Sam, Tinker")));
    group.members[1].isReady = false;
    setReady(true);
    EXPECT_THAT(Texts("MatesReady"), testing::Not(Contains(HasSubstr("Tinker")))) << "he has changed his mind";
    // After a refusal the same state, sent once more, must not bring the message back.
    Click("MatesReady/Refuse");
    world.Run(2);
    setReady(true);
    EXPECT_FALSE(IsShown()) << "once is enough";
    ClientManager& session = *ClientManager::Instance();
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    ASSERT_TRUE(RunUntil([&] { return session.State() == ClientManager::ClientState::Playing; }, 20));
    // Sam takes his readiness back during the match. When he is ready later on, that is a new
    // change, and the refusal from before no longer holds.
    setReady(false);
    session.LeaveMatch();
    ASSERT_TRUE(RunUntil([&] { return session.IsIdle() && Screen() == "StartScreen"; }));
    world.Run(1);
    UIManager::Instance()->ActivateUINode(Data::UINavigationNodeId(2102)); // the way home leads through all settings
    Settle();
    setReady(true);
    Click("Notifications/Sign");
    // Accepting does two things: it makes the player ready and brings him to the start screen,
    // where the squad's button is.
    Click("MatesReady/Accept");
    EXPECT_TRUE(RunUntil([] { return Group::Instance().LocalPlayerInfo().isReady; }));
    EXPECT_EQ(Screen(), "StartScreen");
}

TEST_F(NotificationTest, ASquadForZombiesIsJoinedFromOtherMenusToo) {
    Served().zombieMode.passes = 1;
    Tell();
    UIManager::Instance()->ActivateZombieModeScreen(false);
    Settle();
    UIManager::Instance()->PopupMessages().CloseAll(true);
    TakeIntoSquad(server.AddPlayer("Sam"), Meta::GroupType::Zombie);
    Meta::GroupInfo group = *Group::Instance().Info();
    // He has to be not ready at first, so that his readiness is a change that happens while
    // another page is open.
    group.members[0].isReady = false;
    Group::Instance().UpdateInfo(group, false, true);
    Open<UI::FriendsScreen>();
    group.members[0].isReady = true;
    Group::Instance().UpdateInfo(group, false, true);
    world.Run(2);
    Click("Notifications/Sign");
    Click("MatesReady/Accept");
    EXPECT_TRUE(RunUntil([] { return Group::Instance().LocalPlayerInfo().isReady; }));
    // For a squad of this type Accept leads to the zombie menu, and not to the start screen as for
    // others.
    EXPECT_EQ(Screen(), "ZombieModeScreen");
    Open<UI::FriendsScreen>();
    Click("Menu/Open");
    // The button for home follows the squad: from the friends page it leads to the zombies, and
    // from there to the start screen.
    EXPECT_THAT(Texts("Menu/Buttons/Home"), testing::ElementsAre("Zombies")) << "their home";
    Click("Menu/Buttons/Home");
    EXPECT_EQ(Screen(), "ZombieModeScreen");
    Click("Menu/Open");
    EXPECT_THAT(Texts("Menu/Buttons/Home"), testing::ElementsAre("Start")) << "from there it leads on";
}

TEST_F(NotificationTest, WhoseMatesForZombiesAreGoneStaysWhereHeIsWhenTheLineBreaks) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    // Goes to the start screen, cuts the line and tells where the player finds himself after
    // logging in again. The start screen comes first so that ending up with the zombies can only
    // be the login's doing.
    const auto logInAnew = [this] {
        UIManager::Instance()->ActivateStartScreen();
        Settle();
        server.Disconnect(*player);
        const auto isAuthed = [] {
            return Meta::ServerConnection::Instance()->IsAuthed();
        };
        // First waits until the old login is gone, and only then for the new one. Without the
        // first half the second would be true at once, and nothing would have been tested.
        EXPECT_TRUE(RunUntil([&] { return !isAuthed(); }) && RunUntil(isAuthed, 30));
        Settle();
        return Screen();
    };
    TakeIntoSquad(sam, Meta::GroupType::Zombie);
    EXPECT_EQ(logInAnew(), "ZombieModeScreen");
    // The second login differs from the first only in that Sam has left, so it is the mate and not
    // the earlier visit that leads to the zombies.
    Squads::LeaveGroup(sam);
    EXPECT_EQ(logInAnew(), "StartScreen");
}

TEST_F(NotificationTest, WhoPlaysAgainstBotsHearsThatHisSquadWaits) {
    TakeIntoSquad(server.AddPlayer("Sam"));
    Meta::GroupInfo group = *Group::Instance().Info();
    // Starts from not ready, so that the change during the match is the one that is told.
    group.members[0].isReady = false;
    Group::Instance().UpdateInfo(group, false, true);
    const ClientManager& session = *ClientManager::Instance();
    StandaloneInputManager::Instance(); // he has a mouse
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    ASSERT_TRUE(RunUntil([&] { return session.State() == ClientManager::ClientState::Playing; }, 20));
    EXPECT_FALSE(IsShown());
    group.members[0].isReady = true;
    Group::Instance().UpdateInfo(group, false, true);
    ASSERT_TRUE(RunUntil(&IsShown));
    EXPECT_FALSE(IsOpen("MatesReady")) << "it would hide the enemies";
    EXPECT_THAT(Texts("ReadyMatesInBattle"), Contains(HasSubstr("Sam")));
    // The hint names the key for whoever plays with a keyboard. The gamepad further down opens the
    // same message with another button.
    EXPECT_THAT(Texts("ReadyMatesInBattle/Hint"), testing::ElementsAre("V"));
    world.Run(2);
    Engine::Input::TellGamepad(1, "Pad");
    Press(Engine::GamepadButton::DpadDown);
    world.Run(1);
    EXPECT_TRUE(IsOpen("MatesReady"));
    // The line and the open message take turns: it goes when the message opens and returns when
    // East has closed it.
    const auto& line = *UIManager::Instance()->GetTransform().Find("Notifications/ReadyMatesInBattle");
    EXPECT_FALSE(line.IsActiveInHierarchy()) << "the open message covers a part of it";
    Press(Engine::GamepadButton::East);
    world.Run(1);
    EXPECT_FALSE(IsOpen("MatesReady"));
    EXPECT_TRUE(line.IsActiveInHierarchy());
    // Closing the message gives the mouse back to the fight. Opening it with V has to bring the
    // cursor, or nobody could click on Accept.
    EXPECT_FALSE(Engine::Cursor::Visible());
    Press(Engine::Key::V);
    world.Run(1);
    EXPECT_TRUE(Engine::Cursor::Visible()) << "until he has answered";
    EXPECT_THAT(Texts("MatesReady"), Contains(HasSubstr("This match ends")));
    // The request is lost and the line is cut right after it. The readiness must still arrive, so
    // the client has to remember the answer and send it again after logging in.
    server.Drop<Meta::ChangeGroupReadyStatusRequest>();
    Click("MatesReady/Accept");
    server.Disconnect(*player);
    bool isDisturbed = false;
    EXPECT_TRUE(RunUntil(
        [&] {
            // Looked at in each step of the wait, because a popup that came and went would be
            // missed by a check at the end.
            isDisturbed |= !Popup().empty();
            return Group::Instance().LocalPlayerInfo().isReady;
        },
        30))
        << "once the line is back";
    EXPECT_FALSE(isDisturbed) << "he fights";
    EXPECT_EQ(session.State(), ClientManager::ClientState::Playing) << "he goes on until the squad's match begins";
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(NotificationTest, WhoHasLeftTheSquadIsNamedAlsoWhenTheLineHasBrokenSince) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    TakeIntoSquad(sam);
    UI::PopupMessages().ShowDialogMessage("Wait a moment");
    // Sam leaves while a popup covers the news, and then the line breaks. What the client has
    // learned before must outlive the new login.
    Squads::LeaveGroup(sam);
    world.Run(1);
    server.Disconnect(*player); // and he comes back
    world.Run(5);
    UI::PopupMessages().HideDialogMessage();
    world.Run(2);
    EXPECT_THAT(Texts("PassingNews"), Contains(HasSubstr("has left the squad")));

    TakeIntoSquad(sam);
    // The other way round: the line is cut first, so the player can't be told that Sam is leaving.
    // After the login he just finds himself without a squad.
    server.Disconnect(*player);
    Squads::LeaveGroup(sam);
    world.Run(5);
    EXPECT_EQ(Dialog(), "You are no longer in the squad.") << "there is none any more";
}

TEST_F(NotificationTest, WhoeverLeavesTheSquadIsNamedToTheOthersOnce) {
    ServedPlayer &sam = server.AddPlayer("Sam"), &tinker = server.AddPlayer("Tinker");
    TakeIntoSquad(sam);
    TakeIntoSquad(tinker);
    UI::PopupMessages().ShowDialogMessage("Wait a moment");
    Squads::LeaveGroup(sam);
    // The time behind the popup mustn't use up the news, which would long have passed otherwise.
    world.Run(25);
    UI::PopupMessages().HideDialogMessage();
    world.Run(2);
    EXPECT_THAT(Texts("PassingNews"), Contains(HasSubstr("Sam</color> has left the squad")))
        << "once nothing covers it";
    // After 17 s in the open it is still there, and 9 s later it must be gone.
    world.Run(15);
    EXPECT_TRUE(IsShown());
    world.Run(7);
    // Sends the state of the squad once more. Nothing has changed in it since, so Sam's leaving
    // mustn't be told a second time.
    Squads::TellMates(tinker);
    world.Run(2);
    EXPECT_FALSE(IsShown());
    GroupRequests::Instance().KickGroupMember(tinker.account.playerId);
    world.Run(2);
    EXPECT_FALSE(IsShown()) << "he did it himself";

    TakeIntoSquad(sam);
    TakeIntoSquad(tinker);
    ClientManager& session = *ClientManager::Instance();
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    ASSERT_TRUE(RunUntil([&] { return session.State() == ClientManager::ClientState::Playing; }, 20));
    // Both leave during a match, where nothing is shown. The news is kept for afterwards.
    Squads::LeaveGroup(sam);
    Squads::LeaveGroup(tinker);
    world.Run(10);
    EXPECT_FALSE(IsShown());
    // Sam returns before the match is over, so there is no longer any reason to name him. Tinker
    // stays away and has to be named.
    TakeIntoSquad(sam);
    session.LeaveMatch();
    EXPECT_TRUE(RunUntil(&IsShown));
    world.Run(2);
    EXPECT_THAT(Texts("PassingNews"), Contains(HasSubstr("Tinker"))) << "the other one is back";
    world.Run(3);
    // Goes through another match to see whether the news that has been read comes back with the
    // menus. It mustn't.
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    ASSERT_TRUE(RunUntil([&] { return session.State() == ClientManager::ClientState::Playing; }, 20));
    session.LeaveMatch();
    world.Run(5);
    EXPECT_FALSE(IsShown()) << "he has read it";
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(NotificationTest, WhoeverIsMadeLeaderHearsIt) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    TakeIntoSquad(sam);
    // Sam is still an inhabitant, so the lead comes back to the player, and this is what he is
    // told.
    GroupRequests::Instance().ChangeGroupLeader(sam.account.playerId);
    EXPECT_TRUE(RunUntil(&IsShown)) << "people of the town would lead nobody anywhere";
    world.Run(2);
    EXPECT_THAT(Texts("PassingNews"), Contains("You lead the squad now"));

    Open<UI::FriendsScreen>();
    // As an ordinary player Sam keeps the lead that is given to him now, until he has been gone
    // for long enough.
    sam.isInhabitant = false;
    GroupRequests::Instance().ChangeGroupLeader(sam.account.playerId);
    world.Run(2);
    // Makes him look as if he had left 30 s ago, without waiting for it. The server then passes
    // the lead on, and the news says why.
    sam.goneAt = server.Now() - 30;
    EXPECT_TRUE(RunUntil(&IsShown));
    world.Run(2);
    EXPECT_THAT(Texts("PassingNews"), Contains(HasSubstr("Sam</color> went offline. You lead")));
    sam.connection = -1;
    // Tells the squad anew while the news is still in sight. Its words have to change, as it would
    // otherwise go on calling Sam offline.
    Squads::TellMates(sam);
    world.Run(1);
    EXPECT_THAT(Texts("PassingNews"), Contains("You lead the squad now")) << "he is back";
    // Escape would first close a dialog if there were one. Reaching the start screen with a single
    // press shows that the news came in passing.
    Press(Engine::Key::Escape);
    EXPECT_EQ(Screen(), "StartScreen") << "nothing was asked";
}

} // namespace
