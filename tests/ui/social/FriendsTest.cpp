/*
 * Plays friendships, squads, clan invitations and private matches through the menus, with one
 * server and up to four players in the same process. The fixture's own player uses the menus
 * directly, while a further one is a ServedGuest whose calls run inside On(), where the singletons
 * are his. Players without menus act through server.Answer(), as if their device had sent the
 * request, or through changes to their record. After such a step the world of whoever should
 * notice it has to run before his texts are read. The test of a whole match also drives a
 * simulated network and the battles, which move on only as the test steps them.
 */
#include "social/Friends.h"
#include "account/AccountActions.h"
#include "account/PlayerPrefs.h"
#include "battle/BattlePlayer.h"
#include "battle_net/MemoryNetwork.h"
#include "characters/Character.h"
#include "core/settings/LocalSettings.h"
#include "core/text/StringUtils.h"
#include "engine/input/Input.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/teasers/TeasersConfig.h"
#include "servers/battle/Battles.h"
#include "servers/meta/data/Names.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/operations/SquadLife.h"
#include "servers/meta/operations/Squads.h"
#include "session/ClientManager.h"
#include "session/MatchInfoExtensions.h"
#include "social/FriendRequests.h"
#include "social/GroupRequests.h"
#include "social/NotificationManager.h"
#include "social/clan/ClanRequests.h"
#include "ui/ServedMenus.h"
#include "ui/menu/KelmStartScreen.h"
#include "ui/social/FriendsScreen.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>
#include <set>
#include <utility>

using namespace Game;
using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

// Outlives the worlds that are connected by it.
struct WithNetwork {
    MemoryNetwork network{7};
};

// The order of the bases matters: they are built from left to right and destroyed the other way
// round, so the network is there before the menus and goes after them.
struct FriendsTest : WithNetwork, ServedMenus {
    // Gives the player a fixed name, because several tests look for Ilka on the screens of others.
    FriendsTest() { Name(*this, "Ilka"); }

    // Built after both bases, whose server and network it takes.
    Battles battles{server, network.Choice()};

    static void Name(ServedMenus& menus, const std::string& name) {
        menus.player->account.name = name;
        menus.Tell();
    }
    // Needs the friends screen to be open. The step between typing and Return lets the dialog take
    // the text in before it is confirmed.
    void Search(const std::string& name) {
        Click("FindPlayers");
        Click("Search");
        Engine::Input::TellText(name);
        world.Step();
        Press(Engine::Key::Return); // as good as OK
    }
    // Some questions are followed by a message and others by none, so OK is pressed only if a
    // dialog is left open.
    void Confirm() {
        Click("Confirm");
        if (!Dialog().empty())
            Click("OK");
    }
};

TEST_F(FriendsTest, NewcomersAreToldApart) {
    // Enough newcomers for a repeated name to show up: the set keeps equal names once, so it ends
    // smaller than this number if two are alike.
    constexpr std::size_t many = 500;
    std::set<std::string> names;
    Data::AvatarId last;
    for (std::size_t i = 0; i < many; ++i) {
        const Meta::Account& newcomer = server.AddPlayer({}).account;
        EXPECT_TRUE(Names::IsReadable(newcomer.name)) << newcomer.name;
        EXPECT_LE(Utils::StringUtils::CountLetters(newcomer.name), 13u) << newcomer.name;
        // exchange() hands back the avatar of the newcomer before and stores this one for the next
        // round. So neighbours are compared, and avatars may well repeat further apart.
        EXPECT_NE(newcomer.avatarId, std::exchange(last, newcomer.avatarId));
        names.insert(newcomer.name);
    }
    EXPECT_EQ(names.size(), many);
}

TEST_F(FriendsTest, WhoInvitesSomebodyThatHasAskedHimReadsThatTheyAreFriends) {
    const std::string& asker = server.AddPlayer("Sam").account.playerId;
    // Written into the record behind the client's back, so the list is fetched before he invites
    // the asker. The invitation then has to work as an acceptance.
    player->inviters.push_back(asker);
    FriendRequests::Instance().ListFriends();
    Settle();
    Friends::Instance().AddFriend("Sam", asker);
    Settle();
    EXPECT_TRUE(Friends::Instance().IsAlreadyFriend(asker));
    EXPECT_THAT(Dialog(), HasSubstr("Sam</color> is your friend now"));
}

TEST_F(FriendsTest, WhoIsAcceptedAsAFriendHasDoneHisQuest) {
    constexpr int makeAFriend = 106;
    Served().quests = {{.id = makeAFriend}};
    Tell();
    ServedPlayer& sam = server.AddPlayer("Sam");
    FriendRequests::Instance().SendFriendInvite(sam.account.playerId);
    Settle();
    // Having asked is not enough; the quest waits for the answer.
    EXPECT_FALSE(Account::Instance().IsReadyQuest(makeAFriend));
    Meta::RespondToFriendInviteRequest accept;
    // Seen from Sam, who answers: the inviter is the test's own player.
    accept.inviterId = player->account.playerId;
    accept.accept = true;
    server.Answer(sam, accept);
    Settle();
    EXPECT_TRUE(Account::Instance().IsReadyQuest(makeAFriend));
}

// Takes two players from the first search through friendship, squad, matchmaking and a battle back
// to the menu. Each part builds on the state the one before has left, so the steps can't be
// swapped.
TEST_F(FriendsTest, TwoPlayersFindEachOtherAndPlayTogether) {
    ServedGuest guest(*this);
    // The name holds something that looks like a markup tag, so each place that shows it has to
    // keep it from being read as one.
    guest.On([&] { Name(guest, "Barn<b>"); });
    network.Use();
    guest.On([&] { network.Use(); });
    // Hides the fixture's function of the same name, because here the network, the battles and
    // both worlds have to move together. It gives up after 4000 steps of 15, which is 60'000 in
    // the network's time. The condition is asked once more at the end, so one that counts its
    // calls gets an extra call.
    const auto RunUntil = [&](auto condition) {
        for (int i = 0; i < 4000 && !condition(); ++i) {
            network.Advance(15);
            battles.Step();
            world.Step();
            guest.On([&] { guest.world.Step(); });
        }
        return condition();
    };
    // Holds back two answers, so that the page is seen while it doesn't know the friends yet. It
    // must not claim that there are none.
    for (int i = 0; i < 2; ++i)
        server.Stall<Meta::ListFriendsRequest>();
    UIManager::Instance()->ActivateFriendsScreen(0);
    world.Run(1);
    EXPECT_THAT(Texts(), Not(Contains(HasSubstr("no friends")))) << "they are still on their way";
    server.StopInterfering();
    Settle();
    EXPECT_THAT(Texts("List"), Contains(HasSubstr("Ilka")));
    EXPECT_THAT(Texts("Empty"), Contains(HasSubstr("no friends")));
    Click("FindPlayers");
    Click("Search");
    Press(Engine::Key::Escape); // changes his mind
    EXPECT_EQ(Dialog(), "");
    Search(guest.player->publicId);
    // A zero-width space after the < breaks up the tag: the name looks the same to a reader, but
    // is not taken for markup.
    EXPECT_THAT(Texts("Screens"), Contains("Barn<\u200Bb>"));
    Click("Befriend");
    EXPECT_THAT(Dialog(), HasSubstr("Barn"));
    Confirm();
    EXPECT_THAT(Texts("List"), Contains("Asked")) << "in the place of the button";

    // The other one answers where the request stands.
    guest.On([&] {
        guest.world.Run(1);
        EXPECT_THAT(Texts("FriendInvite"), Contains(HasSubstr("Ilka")));
        guest.Click("FriendInvite/Accept");
        EXPECT_EQ(Friends::Instance().FriendsCount(), 1);
    });

    // Which offers to take him into the squad.
    world.Run(1);
    Click("FriendAccepted/Accept");
    EXPECT_EQ(Dialog(), "Your invitation is on its way.");
    world.Run(3);
    EXPECT_EQ(Dialog(), "") << "nobody has to press anything";
    Click("Tabs/Friends");
    EXPECT_THAT(Texts("Player"), Contains("Invited"));
    // Adds up to the five places of a squad: Ilka herself, the invited one, one free place, and
    // two more drawn as a single entry.
    EXPECT_THAT(Texts("Squad"), AllOf(Contains("Invited"), Contains("One more place"), Contains("2 × One more place")));
    guest.On([&] {
        guest.world.Run(1);
        EXPECT_THAT(Texts("GroupInvite"), Contains("Ilka"));
        guest.Click("GroupInvite/Accept");
        EXPECT_TRUE(Group::Instance().IsGroupActive());
        EXPECT_EQ(Dialog(), "");
    });
    Settle();
    EXPECT_THAT(Texts("Squad"), Contains("Squad: 2, up to 5"));
    for (const TeasersConfig::TeaserData* teaser : TeasersConfig::Instance().GetAvailableTeasers())
        EXPECT_NE(teaser->relatedFeature, TeasersConfig::Feature::Squad) << "he knows that";

    // Ready is who presses Play. The search begins with the last one.
    Click("FindPlayers");
    Click("Home");
    Click("PlayButton");
    // In a squad, Play just marks the player as ready. The client stays idle until the other one
    // is ready too.
    EXPECT_TRUE(Group::Instance().LocalPlayerInfo().isReady);
    EXPECT_EQ(ClientManager::Instance()->State(), ClientManager::ClientState::Idle);
    EXPECT_THAT(Texts("PlayButton"), Contains("Waiting for Barn<\u200Bb>"));
    Click("PlayButton/Squad");
    EXPECT_EQ(UIManager::Instance()->CurrentScreen()->OpenTab()->GetSceneObject().name, "Friends");
    Click("Squad/Leave");
    EXPECT_THAT(Dialog(), HasSubstr("squad?"));
    Click("Cancel");
    Click("Home");
    Click("Balances/Shop"); // where he is fetched from
    EXPECT_EQ(Screen(), "ShopScreen") << Dialog();
    Click("LanternCrate/Buy");
    EXPECT_NE(Popup(), "");
    // The last one to get ready. The search must now reach the first player although he is in the
    // shop with a popup open, and the popup has to close.
    guest.On([&] { guest.Click("PlayButton"); });
    using State = ClientManager::ClientState;
    const auto isPlaying = [] {
        return ClientManager::Instance()->State() == State::Playing;
    };
    EXPECT_TRUE(RunUntil(isPlaying)) << Dialog();
    EXPECT_EQ(Popup(), "");
    guest.On([&] { EXPECT_TRUE(isPlaying()) << Dialog(); });
    // One battle for the two of them, so they have come into the same match.
    EXPECT_EQ(battles.Running(), 1u);

    // Both have chosen the same hero.
    const auto isToldOfHero = [] {
        return testing::Value(Texts("GameScreen"), Contains(HasSubstr("Castor is in your team already: you play ")));
    };
    // True when exactly one of the two reads it: one keeps the hero and the other has to take a
    // different one. Which of them it is may vary, so the test finds out below.
    EXPECT_TRUE(RunUntil([&] { return isToldOfHero() != guest.On(isToldOfHero); }));
    const auto comeBack = [] {
        ClientManager::Instance()->LeaveMatch();
        ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Rating, {});
    };
    // Kept in a constant because the player then leaves the match, and his message with it.
    const bool isGuestTold = guest.On(isToldOfHero);
    // Runs a call in the world of the one who had to change his hero, be it the guest's or the
    // test's own.
    const auto onHis = [&](const auto& call) {
        return isGuestTold ? guest.On(call) : call();
    };
    onHis(comeBack);
    ASSERT_TRUE(RunUntil([&] { return onHis(isPlaying); }));
    int stepsLeft = 500;
    // Here the expected thing is that nothing happens, so the countdown ends the wait: it drops
    // below zero at the 501st question, after 500 steps. The result is left aside, and the line
    // below looks for itself.
    RunUntil([&] { return --stepsLeft < 0 || onHis(isToldOfHero); });
    EXPECT_FALSE(onHis(isToldOfHero)) << "he knows it by now";
    // Puts the mate 4 units in front of the player, so that his name comes into view. Both have to
    // be among the battle's players, since the search result is used without a check.
    const auto meet = [&](BattleManager* battle) { // wherever each has come back
        const auto avatarOf = [&](const ServedPlayer* who) {
            return (*std::ranges::find(battle->GetPlayers(), who->account.playerId, &BattleManager::Player::id))
                ->ActiveAvatar();
        };
        const Engine::Transform& own = avatarOf(player)->GetTransform();
        avatarOf(guest.player)->GetTransform().SetPosition(own.Position() + own.Forward() * 4);
    };
    const auto marked = Contains(testing::MatchesRegex("<color=.*BARN.*"));
    // The two are brought together again before each look, as either may have moved on since the
    // last step.
    EXPECT_TRUE(RunUntil([&] {
        battles.Newest().On(meet);
        return testing::Value(Texts("Icons"), marked);
    })) << "stands out among the allies";
    guest.On([] { ClientManager::Instance()->LeaveMatch(); });
    const auto isBackInMenu = [&] {
        return Group::Instance().GetGroupMember(guest.player->account.playerId)->accountInfo.playerStatus ==
               Meta::AccountInfo::PlayerStatus::Online;
    };
    stepsLeft = 300;
    RunUntil([&] { return --stepsLeft < 0 || isBackInMenu(); });
    EXPECT_TRUE(isBackInMenu()) << "a bot plays for him from now on";
    guest.player->busyUntil = server.Now() + 60;
    // Setting the time changes just the record; this tells the squad about it.
    Squads::TellMates(*guest.player);
    stepsLeft = 20;
    // Gives the news 20 steps to arrive. Without them the check below would pass on the old
    // status.
    RunUntil([&] { return --stepsLeft < 0; });
    EXPECT_TRUE(isBackInMenu()) << "also while he plays against bots";

    const auto experienceOfMate = [&] {
        return Group::Instance().GetGroupMember(guest.player->account.playerId)->accountInfo.experience;
    };
    // The mate has left for the menu by now, yet the finished battle has to raise his experience,
    // and the squad has to hear of it.
    const auto before = experienceOfMate();
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    EXPECT_TRUE(RunUntil([&] { return experienceOfMate() > before; }));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
    EXPECT_THAT(guest.world.Errors(), testing::IsEmpty());
}

// Goes through what a leader can do with one mate, then through the requests tab. The mate has no
// menus: as an inhabitant he takes the invitation by himself.
TEST_F(FriendsTest, TheSquadIsLedAndRequestsAreAnswered) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    sam.isInhabitant = true; // he comes at once
    // Friends and inviters are set before the screen opens, so its first list already has them,
    // and each must appear under the right tab.
    player->friends = {sam.account.playerId};
    player->inviters = {server.AddPlayer("Tinker").account.playerId};
    Open<UI::FriendsScreen>();
    EXPECT_THAT(Texts("List"), AllOf(Contains("Sam"), Not(Contains("Tinker"))));
    Click("Sam");
    EXPECT_THAT(Texts("PlayerCard"), AllOf(Contains("Sam"), Contains("Invite to the squad")));
    Click("PlayerCard/Gift");
    EXPECT_EQ(Screen(), "ShopScreen");
    Click("LanternGifts/Buy");
    Click("400 cash/Buy");
    Click("AddresseesPopup/Body/Send");
    Click("Body/Confirm");
    EXPECT_EQ(sam.Inbox(Meta::InboxType::Gift).size(), 1) << "he needn't be chosen again";
    EXPECT_EQ(Dialog(), "Your gift is on its way!");
    Press(Engine::Key::Return);
    Open<UI::FriendsScreen>();
    Click("Add to squad");
    Confirm();
    EXPECT_THAT(Texts("Squad"), AllOf(Contains("Squad: 2, up to 5"), Contains("Sam")));
    // He is shown in his own squad too, so a new name has to arrive there without the screen being
    // opened again.
    AccountActions::Instance().ChangeName("Heron");
    Settle();
    EXPECT_THAT(Texts("Squad"), Contains("Heron"));
    sam.isInhabitant = false; // they don't lead for long
    Click("Squad/First");     // makes him the leader
    Confirm();
    EXPECT_EQ(Group::Instance().LeaderId(), sam.account.playerId);
    Click("Play against friends");
    EXPECT_THAT(Dialog(), HasSubstr("<color=#FFCC40FF>A squad stays in one team.")) << "not against each other";
    Click("Cancel");
    Click("Squad/Leave");
    Confirm();
    EXPECT_THAT(Texts("Squad"), AllOf(Contains("Squad: 1, up to 5"), Not(Contains("Sam"))));

    Click("Requests");
    EXPECT_THAT(Texts("List"), Contains("Tinker"));
    Click("Accept");
    Click("Confirm");
    EXPECT_THAT(Dialog(), HasSubstr("Tinker</color> is your friend now"));
    Click("OK");
    // Sam from the beginning, and Tinker who has just been accepted.
    EXPECT_EQ(player->friends.size(), 2u);
    EXPECT_THAT(Texts("Empty"), Contains("Nobody has asked to be your friend."));
    Meta::FriendInviteEvent event;
    // Lark is not among the player's inviters at the server, so the entry can come from the pushed
    // event alone and not from a newly fetched list.
    event.accountInfo = {server.AddPlayer("Lark").Info()};
    server.Push(*player, event);
    world.Run(1);
    EXPECT_THAT(Texts("List"), Contains("Lark")) << "as soon as it comes";
    Click("Play against friends");
    // Confirms without having typed a code. The complaint must lead back to the question instead
    // of closing it.
    Click("Confirm");
    EXPECT_THAT(Dialog(), HasSubstr("enter a text"));
    Click("OK");
    EXPECT_THAT(Dialog(), HasSubstr("code of the match")) << "once more";
    Click("Cancel");
    Click("Heron");
    EXPECT_EQ(Screen(), "ProfileScreen");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

// Keeps the friends page and the Play button in view while others change clan, squad, match or
// connection, and checks that both follow.
TEST_F(FriendsTest, TheFriendsPageFollowsWhatFriendsDo) {
    ServedGuest guest(*this);
    Name(guest, "Barn");
    server.AddClan(*player, "Owls", "OWL");
    ServedPlayer& alba = server.AddPlayer("Alba");
    server.AddClan(alba, "Tides", "TID");
    // Friendship is kept in the record of either side, so Barn gets his half below. Alba's is left
    // out, as she just has to appear in the list.
    player->friends = {guest.player->account.playerId, alba.account.playerId};
    guest.player->friends = {player->account.playerId};
    UIManager::Instance()->ActivateClanScreen();
    Settle();
    Click("Clan/Invite");
    ASSERT_EQ(Screen(), "FriendsScreen") << Dialog();
    EXPECT_THAT(Texts("List"), AllOf(Contains(HasSubstr("[TID]</color>Alba")), Contains("In another clan")));
    // Raised above Barn's rating, which makes him unfit for the clan. The change is made in the
    // record, so TellClan() has to carry it to the menus.
    player->clan->clan.clanInfo.minRating = 300;
    server.TellClan(*player);
    Settle();
    Click("Invite to clan"); // only who has none
    EXPECT_EQ(Dialog(), "This player’s rating is too low for your clan.") << "and nobody is asked before";
    Click("Ok");
    player->clan->clan.clanInfo.minRating = 0;
    server.TellClan(*player);
    Settle();
    // The same press as before, now with the limit gone: the page must use the new value and not
    // remember the refusal.
    Click("Invite to clan");
    Confirm();
    EXPECT_THAT(Texts("List"), AllOf(Contains("Invited"), Not(Contains("Invite to clan"))));
    guest.On([&] {
        ClanRequests::Instance().RespondToClanInvite(player->clan->clan.clanInfo.clanId, true);
        guest.Settle();
    });
    world.Run(1);
    EXPECT_THAT(Texts("List"), AllOf(Contains("In your clan"), Not(Contains("Invite to clan"))));
    Click("Home");
    Click("Clan/Invite");
    // Read again after the screen was left and reopened, so it is not just the old entry that has
    // been updated.
    EXPECT_THAT(Texts("List"), AllOf(Contains("In your clan"), Not(Contains("Invite to clan"))));

    // Who is ready may look around, but not prepare himself anew.
    Open<UI::KelmStartScreen>();
    guest.On([&] {
        GroupRequests::Instance().SendGroupInvite(player->account.playerId, "Ilka");
        guest.Settle();
    });
    world.Run(1);
    Click("GroupInvite/Accept");
    Click("PlayButton");
    EXPECT_THAT(Texts("PlayButton"), Contains("Waiting for Barn"));
    // These screens stay open to someone who is ready, since they don't change what he takes into
    // the match. The loadout does, so it is refused below until he presses Play again.
    for (const char* way : {"StartScreen/Quests", "StartScreen/BattlePass"}) {
        Click(way);
        EXPECT_NE(Screen(), "StartScreen") << way << ": " << Dialog();
        if (!Popup().empty()) // what the pass offers
            Press(Engine::Key::Escape);
        Click("Home");
    }
    Click("StartScreen/Loadout");
    EXPECT_THAT(Dialog(), HasSubstr("Take that back first."));
    EXPECT_EQ(Screen(), "StartScreen");
    Press(Engine::Key::Escape);
    Click("PlayButton");
    Click("StartScreen/Loadout");
    EXPECT_EQ(Screen(), "EquipmentScreen");
    Click("Home");
    // Holds the answer to his readiness back. His own press has to lock the loadout right away, or
    // he could change it in the meantime.
    server.Stall<Meta::ChangeGroupReadyStatusRequest>();
    Click("PlayButton");
    Click("StartScreen/Loadout");
    EXPECT_EQ(Screen(), "StartScreen") << "he has said so, and the server has yet to answer";
    Press(Engine::Key::Escape);
    server.Release();
    Settle();

    // A match put in by hand with Barn among its players. That is enough for the server to report
    // him as busy, and no battle has to run.
    Meta::MatchInfo& match = server.Matches().emplace_back().info;
    match.players.emplace_back().playerId = guest.player->account.playerId;
    Squads::TellMates(*guest.player);
    world.Run(1);
    EXPECT_THAT(Texts("PlayButton"), Contains("Waiting for Barn (busy)"));
    // Ends Barn's match, so that he is next shown as offline and not as busy. The reference above
    // points into this list and must not be used from here on.
    server.Matches().clear();

    server.Disconnect(*guest.player);
    world.Run(1);
    EXPECT_THAT(Texts("PlayButton"), Contains("Waiting for Barn (offline)"));
    Click("PlayButton/Squad");
    EXPECT_THAT(Texts("Squad"), Contains("Offline"));
}

// With the mark of the finished training deleted, Play brings up the offer first. He counts as
// ready only after his answer, and needs no second press on Play for it.
TEST_F(FriendsTest, ANewcomerIsOfferedTheTrainingAlsoInASquad) {
    PlayerPrefs::DeleteKey(LocalSettings::PREF_TUTORIAL_PASSED);
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    Click("PlayButton");
    EXPECT_THAT(Dialog(), HasSubstr("The training shows")) << "his squad can wait";
    EXPECT_FALSE(Group::Instance().LocalPlayerInfo().isReady);
    Click("Body/Ok");
    EXPECT_TRUE(Group::Instance().LocalPlayerInfo().isReady);
}

TEST_F(FriendsTest, WhoLosesHisSquadWhileHeIsAskedDoesNotGoAlone) {
    PlayerPrefs::DeleteKey(LocalSettings::PREF_TUTORIAL_PASSED);
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    Click("PlayButton");
    // Breaks up the squad between the question and the answer. What he confirmed was a match with
    // his mate, so the answer must not start a search for him alone.
    guest.On([&] {
        GroupRequests::Instance().LeaveGroup();
        guest.Settle();
    });
    Click("Body/Ok");
    EXPECT_EQ(Screen(), "StartScreen");
}

TEST_F(FriendsTest, TheSquadIsShownFromItsLeaderOn) {
    // More invitations than fit on the screen, so that the list can be scrolled away from its
    // first entry.
    for (int i = 0; i < 6; ++i)
        GroupRequests::Instance().SendGroupInvite(server.AddPlayer("Lark" + std::to_string(i)).account.playerId,
                                                  Meta::GroupType::Default);
    Open<UI::FriendsScreen>();
    const auto lists =
        UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentsInChildren<UI::InfiniteScrollContent>();
    // Nothing but its length tells the squad's list from the others: this player has no friends,
    // so the longest one is it. The first star follows the iterator, the second the pointer.
    UI::InfiniteScrollContent& squad =
        **std::ranges::max_element(lists, {}, [](const auto* list) { return list->Data().size(); });
    squad.ScrollTo(squad.DataCount() - 1, true);
    Click("Home");
    Open<UI::FriendsScreen>();
    // The reference was taken before the screen was left. It is the same list after reopening, and
    // its position must be back at the top.
    EXPECT_TRUE(squad.IsSeen(0));
}

// Scrolls to the end before each new search and expects the first result in view. The second
// search starts from the results of the first, which is a different way in.
TEST_F(FriendsTest, WhoIsFoundIsShownFromTheFirst) {
    for (int i = 0; i < 20; ++i) {
        player->friends.push_back(server.AddPlayer("Lark" + std::to_string(i)).account.playerId);
        // Twenty of each name, so entry 19 exists in the friends list as well as in both results.
        // A list that got shorter might jump back by itself and prove nothing.
        server.AddPlayer("Wren" + std::to_string(i));
    }
    Open<UI::FriendsScreen>();
    const auto lists =
        UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentsInChildren<UI::InfiniteScrollContent>();
    // Taken before the search, while the twenty friends mark it out. The results then appear in
    // the same list.
    const auto players = std::ranges::find_if(lists, [](const auto* list) { return list->Data().size() == 20; });
    ASSERT_NE(players, lists.end());
    (*players)->ScrollTo(19, true);
    Search("wren");
    EXPECT_TRUE((*players)->IsSeen(0));
    (*players)->ScrollTo(19, true);
    // The results are already open, so this goes on from there and doesn't press FindPlayers as
    // Search() would.
    Click("Search");
    Engine::Input::TellText("lark");
    world.Step();
    Press(Engine::Key::Return);
    EXPECT_TRUE((*players)->IsSeen(0));
}

TEST_F(FriendsTest, WhoPlaysNextSeesNobodyWhomTheOneBeforeHasLookedFor) {
    server.AddPlayer("Wren");
    Open<UI::FriendsScreen>();
    Search("wren");
    EXPECT_THAT(Texts("List"), Contains("Wren"));
    Click("Home");
    // Without a device in his record he isn't recognized at the next login, and the client comes
    // back as somebody new.
    player->devices.clear(); // it was deleted
    Meta::ServerConnection::Instance()->Reconnect();
    // A copy, as the account's own id changes while the loop below waits for just that.
    const std::string before = Account::Instance().PlayerId();
    EXPECT_TRUE(RunUntil([&] { return Account::Instance().PlayerId() != before; }, 20));
    Open<UI::FriendsScreen>();
    Click("FindPlayers");
    EXPECT_THAT(Texts("List"), Not(Contains("Wren")));
    EXPECT_THAT(Texts("FriendsScreen"), Contains(testing::StartsWith("Enter a name")));
}

// The same free place is pressed three times. It offers Anna, then Bert because Anna is already
// invited, and with no friend left it leads to the search.
TEST_F(FriendsTest, AFreePlaceIsOfferedToTheNextFriend) {
    for (const char* name : {"Anna", "Bert"})
        player->friends.push_back(server.AddPlayer(name).account.playerId);
    Open<UI::FriendsScreen>();
    const auto lists =
        UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentsInChildren<UI::InfiniteScrollContent>();
    // The squad shows three entries while he is alone, one more than the two friends, so the
    // length tells the lists apart.
    const auto squad = std::ranges::find_if(lists, [](const auto* list) { return list->Data().size() == 3; });
    ASSERT_NE(squad, lists.end());
    for (const char* name : {"Anna", "Bert"}) {
        (*squad)->onClick.Raise(1, 1);
        Settle();
        EXPECT_THAT(Dialog(), HasSubstr(name));
        Confirm();
    }
    (*squad)->onClick.Raise(1, 1);
    Settle();
    EXPECT_THAT(Texts("FriendsScreen"), Contains(HasSubstr("a part of it"))) << "looks for others";
}

// Sends the same news of a friendship twice. While there is room it brings the offer of a place;
// once four mates have joined, 1 + 4 makes the full 5 and it must bring none.
TEST_F(FriendsTest, NobodyIsOfferedAPlaceInAFullSquad) {
    player->friends.push_back(server.AddPlayer("Finn").account.playerId);
    Meta::FriendInviteAcceptedEvent friendship;
    friendship.inviteeAccountInfo = server.AddPlayer("Gus").Info();
    server.Push(*player, friendship);
    world.Run(2);
    EXPECT_THAT(Texts("FriendAccepted"), Contains(HasSubstr("Gus")));
    for (const char* name : {"Anna", "Bert", "Cleo", "Dora"}) {
        ServedPlayer& mate = server.AddPlayer(name);
        mate.isInhabitant = true; // he comes at once
        GroupRequests::Instance().SendGroupInvite(mate.account.playerId, Meta::GroupType::Default);
    }
    Settle();
    server.Push(*player, friendship);
    world.Run(2);
    EXPECT_THAT(Texts("FriendAccepted"), testing::IsEmpty());
    Open<UI::FriendsScreen>();
    Click("Add to squad");
    // Finn is a friend without a place. The button in the list and his card both have to give the
    // reason.
    EXPECT_EQ(Dialog(), "Your squad is full.");
    Click("OK");
    Click("Finn");
    EXPECT_THAT(Texts("PlayerCard"), Contains("Your squad is full."));
}

TEST_F(FriendsTest, WhoHasRefusedCanBeAskedAgain) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    Friends::Instance().AddFriend("Sam", sam.account.playerId);
    Settle();
    EXPECT_TRUE(Friends::Instance().IsInvited(sam.account.playerId));
    // A refusal leaves no trace but the cleared entry at the server. When Sam then asks by
    // himself, the client must see that its own invitation is no longer open.
    sam.inviters.clear(); // he refuses
    Meta::SendFriendInviteRequest request;
    request.inviteeId = player->account.playerId;
    server.Answer(sam, request);
    Settle();
    EXPECT_FALSE(Friends::Instance().IsInvited(sam.account.playerId));

    const std::string& tinker = server.AddPlayer("Tinker").account.playerId;
    Friends::Instance().AddFriend("Tinker", tinker);
    Settle();
    EXPECT_TRUE(Friends::Instance().IsInvited(tinker));
    // Tinker sends nothing at all, so here the mark has to go by time alone, and the player can
    // ask again.
    world.Run(61);
    EXPECT_FALSE(Friends::Instance().IsInvited(tinker)) << "nobody tells whether he has refused";
}

TEST_F(FriendsTest, WhoIsInvitedIsAsBusyAmongTheFriendsAsBesideTheSquad) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    // Lets Sam count as connected without menus or a line of his own. Otherwise he would be shown
    // as offline and not as busy.
    sam.connection = -1; // he is there
    player->friends = {sam.account.playerId};
    Open<UI::FriendsScreen>();
    Click("Add to squad");
    Confirm();
    // Tells the squad first and then looks at both lists, which must agree on the status.
    const auto expectBusy = [&] {
        Squads::TellMates(sam);
        world.Run(0.1);
        EXPECT_THAT(Texts("Squad"), Contains("Busy"));
        EXPECT_THAT(Texts("List"), Contains("Busy"));
    };
    sam.busyUntil = server.Now() + 60;
    expectBusy();
    // Taken back so that the second check rests on the private search alone.
    sam.busyUntil = 0;
    sam.search = {server.Now(), Meta::MatchType::Custom, "owls"}; // where he sees no invitation
    expectBusy();
}

// The player is ready and then starts a match against bots. When his mate gets ready as well, the
// squad looks complete unless the first step has taken his readiness back.
TEST_F(FriendsTest, WhoGoesToPlayAgainstBotsIsNotReadyAnyMore) {
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus();
    Settle();
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
    Settle();
    guest.On([&] { guest.Click("PlayButton"); });
    // Time for the server to begin a search, if it were still to count him as ready.
    server.Advance(5);
    EXPECT_FALSE(player->search);
    EXPECT_TRUE(server.Matches().empty()) << "his friend's match would take him out of his own";
}

TEST_F(FriendsTest, WhoPressesTwiceIsReady) {
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    guest.On([&] {
        // Two quick presses count as one. If each of them counted, the second would take back what
        // the first has done, and he would not be ready.
        guest.Click("PlayButton/Main", 2);
        EXPECT_TRUE(Group::Instance().LocalPlayerInfo().isReady);
        guest.Click("PlayButton/Main");
        EXPECT_FALSE(Group::Instance().LocalPlayerInfo().isReady);
        guest.Click("PlayButton/Main");
        EXPECT_FALSE(Engine::EventSystem::IgnoresPresses()) << "he goes on to something else";
        EXPECT_TRUE(Engine::EventSystem::IsYetToRead());
    });
}

TEST_F(FriendsTest, PlayersAreLookedForOnceAndFriendsWithEachList) {
    server.AddPlayer("Sam");
    Open<UI::FriendsScreen>();
    Search("Sam");
    // Taken after the search is over, so the waiting time below has to add nothing to it.
    const int before = server.Count<Meta::ListFriendsRequest>();
    world.Run(12);
    EXPECT_EQ(server.Count<Meta::SearchPlayersRequest>(), 1);
    EXPECT_EQ(server.Count<Meta::ListFriendsRequest>(), before);
    // Opening another list is a reason to ask again, and exactly once.
    Click("Tabs/Requests");
    EXPECT_EQ(server.Count<Meta::ListFriendsRequest>(), before + 1);
    Press(Engine::Key::Escape);
    // Held back like in the test of the first visit, but now the old list can be shown meanwhile,
    // so no waiting message may cover it.
    for (int i = 0; i < 2; ++i)
        server.Stall<Meta::ListFriendsRequest>();
    UIManager::Instance()->ActivateFriendsScreen(0);
    world.Run(1);
    EXPECT_EQ(Dialog(), "") << "his friends are known";
}

TEST_F(FriendsTest, WhoIsAwaitedForAPrivateMatchReadsSoBeforeHeIsReady) {
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    // Answers with a session at a place that leads nowhere. The private match can then be opened
    // and waited in without a battle behind it.
    server.openBattle = [](const Meta::MatchInfo&) {
        return Meta::MatchSession{.host = "nowhere"};
    };
    guest.On([&] {
        ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "owls");
        guest.Settle();
    });
    world.Run(0.1);
    // Seen by the one who hasn't entered yet: his button has to say that the mate is busy before
    // he presses anything.
    EXPECT_THAT(Texts("PlayButton"), Contains(HasSubstr("(busy)")));
    guest.On(
        [&] { EXPECT_THAT(Texts("SearchingFor/Word"), Contains(HasSubstr("Waiting for " + player->account.name))); });
}

// Three mates open private matches with their own codes. "Owls " and "owls" count as the same,
// with capitals and outer blanks ignored, so Ilka and Barn meet, while "harbour" leaves Cleo
// alone.
TEST_F(FriendsTest, MatesWithDifferentCodesReadThatTheyWontMeet) {
    server.openBattle = [](const Meta::MatchInfo&) {
        return Meta::MatchSession{.host = "nowhere"};
    };
    ServedGuest barn(*this), cleo(*this);
    Name(barn, "Barn");
    Name(cleo, "Cleo");
    for (auto [mate, code] : {std::pair(&barn, "Owls "), std::pair(&cleo, "harbour")}) {
        mate->JoinSquadOf(*this);
        mate->On([&] {
            ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, code);
            mate->Settle();
        });
    }
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "owls");
    world.Run(1);
    // Barn is not named because his code fits. From Cleo's side neither code does, so she reads
    // both names.
    EXPECT_THAT(Texts("SearchingFor/Word"), Contains(HasSubstr("Waiting for Cleo (busy)")));
    cleo.On([&] {
        cleo.Settle();
        EXPECT_THAT(cleo.Texts("SearchingFor/Word"), Contains(HasSubstr("Ilka (busy), Barn (busy)")));
    });
}

TEST_F(FriendsTest, WhoWaitsForAMateInAPrivateMatchHearsThatHeHasLeftTheSquad) {
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    server.openBattle = [](const Meta::MatchInfo&) {
        return Meta::MatchSession{.host = "nowhere"};
    };
    ClientManager::Instance()->EnterOnlineMatch(Meta::MatchType::Custom, "owls");
    world.Run(1);
    ASSERT_THAT(Texts("SearchingFor/Word"), Contains(HasSubstr("Waiting for")));
    guest.On([&] {
        GroupRequests::Instance().LeaveGroup();
        guest.Settle();
    });
    world.Run(2);
    // He keeps waiting in his match; the news comes as a notification and must not throw him out.
    EXPECT_EQ(Screen(), "MatchmakingScreen");
    EXPECT_THAT(Texts("Notifications"), Contains(HasSubstr("has left the squad")));
    EXPECT_TRUE(RunUntil([] { return !NotificationManager::ShownMessage(); }, 30)) << "he has read it";
}

// He may have gone to invite them to something else, or was the one they waited for.
TEST_F(FriendsTest, WhoseMateLeavesDecideAnewWhetherTheyAreReady) {
    ServedGuest barn(*this), cleo(*this), dora(*this);
    for (ServedGuest* mate : {&barn, &cleo, &dora})
        mate->JoinSquadOf(*this);
    // Switches the readiness and doesn't set it. The second call makes the two ready again only if
    // it was taken from them when Dora left.
    const auto getReady = [&] {
        for (ServedGuest* mate : {&barn, &cleo})
            mate->On([&] {
                GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus();
                mate->Settle();
            });
    };
    getReady();
    GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus();
    Settle();
    // The other three are ready and she is not. Without a new decision her leaving would complete
    // the squad and start the search.
    dora.On([&] {
        GroupRequests::Instance().LeaveGroup();
        dora.Settle();
    });
    // Has the server go through the squads now, which is where a search for a complete one would
    // begin.
    Squads::LookAfterGroups(server);
    EXPECT_FALSE(player->search) << "they waited for her";
    getReady();
    // This time one leaves who was ready himself, and the two who stay must be asked again as
    // well.
    GroupRequests::Instance().LeaveGroup();
    Settle();
    Squads::LookAfterGroups(server);
    EXPECT_FALSE(barn.player->search);
    barn.On([&] {
        barn.Settle();
        EXPECT_THAT(barn.Texts("PlayButton"), Contains("READY"));
    });
}

TEST_F(FriendsTest, WhoAskEachOtherAreFriendsAtOnce) {
    ServedGuest guest(*this);
    // Fetched outside On(), so it stays the test player's own. Inside, Instance() is called anew
    // because it must give the guest's.
    FriendRequests& friends = FriendRequests::Instance();
    friends.ListFriends();
    guest.On([&] {
        FriendRequests::Instance().ListFriends();
        FriendRequests::Instance().SendFriendInvite(player->account.playerId);
        guest.Settle();
    });
    Settle();
    EXPECT_EQ(friends.InvitersCount(), 1);
    // An invitation and not an acceptance, though the other one is waiting already. The server has
    // to join the two, and the open request must vanish on both the client and the server.
    friends.SendFriendInvite(guest.player->account.playerId);
    Settle();
    EXPECT_EQ(friends.InvitersCount(), 0);
    EXPECT_EQ(friends.FriendsCount(), 1);
    EXPECT_THAT(player->inviters, testing::IsEmpty());
    guest.On([&] {
        guest.Settle();
        EXPECT_EQ(Friends::Instance().FriendsCount(), 1);
    });
}

// After a friendship is made, the new friend is offered for the squad. The offer has to go when
// the player removes him, when he removes the player, and when he is invited by the squad's
// leader.
TEST_F(FriendsTest, WhoWasRemovedOrHasComeIsNotOfferedForTheSquad) {
    ServedPlayer &sam = server.AddPlayer("Sam"), &tinker = server.AddPlayer("Tinker");
    const auto isOffered = [] {
        return !Texts("FriendAccepted").empty();
    };
    // Starts each part from a fresh offer. The first two parts end the friendship, which is why it
    // can be made again.
    const auto befriend = [&] {
        FriendRequests::Instance().SendFriendInvite(sam.account.playerId);
        Settle();
        Meta::RespondToFriendInviteRequest answer;
        answer.inviterId = player->account.playerId;
        answer.accept = true;
        server.Answer(sam, answer);
        EXPECT_TRUE(RunUntil(isOffered, 5));
    };
    befriend();
    FriendRequests::Instance().RemoveFriend(sam.account.playerId);
    EXPECT_TRUE(RunUntil([&] { return !isOffered(); }, 5));

    befriend();
    Meta::RemoveFriendRequest removal;
    removal.friendId = player->account.playerId;
    server.Answer(sam, removal);
    // Fetches the list without Sam, from which the client can tell that the offer no longer holds.
    FriendRequests::Instance().ListFriends();
    EXPECT_TRUE(RunUntil([&] { return !isOffered(); }, 5)) << "Sam has removed him";

    befriend();
    Meta::SendGroupInviteRequest invite;
    invite.inviteeId = player->account.playerId;
    server.Answer(tinker, invite);
    // Tinker's group comes about with his invitation, so its id is read after the answer and not
    // before.
    GroupRequests::Instance().RespondToGroupInvite(tinker.groupId, true);
    Settle();
    // Joining a squad alone doesn't take the offer away, as Sam has no invitation yet.
    EXPECT_TRUE(isOffered());
    invite.inviteeId = sam.account.playerId;
    server.Answer(tinker, invite);
    EXPECT_TRUE(RunUntil([&] { return !isOffered(); }, 5)) << "somebody else has invited him";
}

TEST_F(FriendsTest, WhoWasRemovedCanAskAgainWhereHeMeetsTheOther) {
    ServedGuest guest(*this);
    player->friends = {guest.player->account.playerId};
    guest.player->friends = {player->account.playerId};
    // Refreshes before it looks, so that the answer follows the server's list and not what the
    // client remembers.
    const auto isFriend = [&] {
        Friends::Instance().RefreshFriends();
        Settle();
        return Friends::Instance().IsAlreadyFriend(guest.player->account.playerId);
    };
    EXPECT_TRUE(isFriend());
    guest.On([&] {
        FriendRequests::Instance().RemoveFriend(player->account.playerId);
        guest.Settle();
    });
    // Lets time pass after the removal, so that the refresh in isFriend() is due again.
    world.Run(31);
    EXPECT_FALSE(isFriend());
}

TEST_F(FriendsTest, WhoComesLaterHearsWhoWantsToBeHisFriend) {
    player->inviters = {server.AddPlayer("Sam").account.playerId};
    // Comes back twice with the same request waiting. It has to be announced each time but counted
    // once.
    for (int i = 0; i < 2; ++i) {
        server.Disconnect(*player);
        ASSERT_TRUE(RunUntil([&] { return player->IsOnline(); }, 30));
        world.Run(1);
        EXPECT_TRUE(Friends::Instance().HasNewFriendInvites());
        EXPECT_EQ(Friends::Instance().InvitersCount(), 1);
    }
    // A hundred entries fill the list, and the same id in each of them will do. Accepting Sam must
    // then fail with a message.
    player->friends.assign(100, server.AddPlayer("Ann").account.playerId);
    server.Stall<Meta::RespondToFriendInviteRequest>();
    Click("FriendInvite/Accept");
    EXPECT_EQ(Dialog(), "One moment…") << "or the answer would come over what he opens next";
    server.Release();
    Settle();
    EXPECT_EQ(Dialog(), "Your list of friends is full.");
}

TEST_F(FriendsTest, WhoHasAskedIsCalledByHisNewName) {
    ServedGuest guest(*this);
    const std::string id = player->account.playerId;
    guest.On([&] {
        FriendRequests::Instance().SendFriendInvite(id);
        guest.Settle();
    });
    Settle();
    ASSERT_THAT(Texts("FriendInvite"), Contains(HasSubstr("wants to be your friend")));
    guest.On([&] {
        // The request is already on the other player's screen, so the new name has to reach an
        // open popup and not just the next one.
        AccountActions::Instance().ChangeName("Benedict");
        guest.Settle();
    });
    Settle();
    EXPECT_THAT(Texts("FriendInvite"), Contains(HasSubstr("Benedict")));
}

TEST_F(FriendsTest, WhoHasHisAnswerFromAnotherDeviceIsNotShownAnyMore) {
    ServedGuest guest(*this);
    guest.On([&] {
        FriendRequests::Instance().SendFriendInvite(player->account.playerId);
        guest.Settle();
    });
    world.Run(1);
    EXPECT_THAT(Texts("FriendInvite"), Not(testing::IsEmpty()));
    // Stands for the answer given on the other device: the request is gone and the friendship
    // made, without this client having done either. The fetched list must then close the popup.
    player->inviters.clear();
    player->friends = {guest.player->account.playerId};
    FriendRequests::Instance().ListFriends();
    world.Run(1);
    EXPECT_THAT(Texts("FriendInvite"), testing::IsEmpty());
}

TEST_F(FriendsTest, WhoRefusesWhomAnotherDeviceHasAcceptedReadsThatTheyAreFriends) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    player->inviters = {sam.account.playerId};
    Open<UI::FriendsScreen>();
    Click("Tabs/Requests");
    Click("Player/Third");
    // Falls between the refusal and its confirmation, when the question is already open. The
    // confirmation must not end the new friendship.
    player->inviters.clear();
    player->friends = {sam.account.playerId};
    Click("Body/Confirm");
    EXPECT_THAT(Dialog(), HasSubstr("is your friend now"));
}

TEST_F(FriendsTest, WhoOpensTheGameWhereSeveralPlayIsNotReadyYet) {
    ServedGuest guest(*this);
    guest.JoinSquadOf(*this);
    // Two players now share the device, so the device alone doesn't tell which of them is logging
    // in.
    server.AddPlayer("Barn").devices = player->devices;
    GroupRequests::Instance().SwitchLocalPlayerIsReadyStatus();
    Settle();
    // Logs in at the server directly and reads the first of the full group. That is the player, as
    // the guest has joined his squad and he leads it.
    const auto isReadyAfterLogin = [&](const std::string& as) {
        Meta::AuthRequest login;
        login.userId = as;
        server.Answer(*player, login);
        return GroupInfoExtensions::GetFullGroup(*Squads::GroupOf(*player)).front().isReady;
    };
    EXPECT_TRUE(isReadyAfterLogin(player->account.playerId)) << "his line broke";
    EXPECT_FALSE(isReadyAfterLogin({})) << "it may be Barn";
}

TEST_F(FriendsTest, WhoIsRefusedWasNotRemovedFromHisSquad) {
    ServedGuest guest(*this);
    player->friends = {guest.player->account.playerId};
    Open<UI::FriendsScreen>();
    Click("Add to squad");
    Confirm();
    guest.On([&] {
        guest.world.Run(1);
        // Closing the popup is no answer: the invitation stays open and can be reached through the
        // sign among the notifications.
        guest.Press(Engine::Key::Escape); // not yet
        guest.world.Run(1);
        EXPECT_EQ(guest.Dialog(), "");
        guest.Click("Notifications/Sign");
        guest.world.Run(1);
        guest.Click("GroupInvite/Refuse");
    });
    Settle();
    // The one who invited gets no message that sounds like a removal; just the mark beside the
    // free place goes away.
    EXPECT_EQ(Dialog(), "");
    EXPECT_THAT(Texts("Squad"), Not(Contains("Invited")));
}

TEST_F(FriendsTest, WhoComesLaterHearsOfTheSquadThatWaitsForHim) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    // A line whose ends do nothing. It makes Sam count as connected, though he has no menus to
    // receive what is sent.
    sam.connection = server.Open({.send = [](const auto&) {},
                                  .close =
                                      [](int, const auto&) {
                                      }});
    // Cut before the invitation is made, so the player can't have received it when it was sent and
    // has to be told at his return.
    server.Disconnect(*player);
    Meta::SendGroupInviteRequest invite;
    invite.inviteeId = player->account.playerId;
    server.Answer(sam, invite);
    ASSERT_TRUE(RunUntil([&] { return player->IsOnline(); }, 30));
    world.Run(1);
    EXPECT_THAT(Texts("GroupInvite"), Contains("Sam"));
}

TEST_F(FriendsTest, WhoInviteEachOtherAtOnceAreAskedOnce) {
    ServedGuest guest(*this);
    const auto invite = [](const std::string& id) {
        GroupRequests::Instance().SendGroupInvite(id, Meta::GroupType::Default, [](auto...) {}, [] {});
    };
    Open<UI::FriendsScreen>();
    invite(guest.player->account.playerId);
    // Sent before either world has run, so neither player knows of the other's invitation yet.
    guest.On([&] { invite(player->account.playerId); });
    world.Run(1);
    EXPECT_THAT(Texts("GroupInvite"), Not(testing::IsEmpty()));
    guest.On([&] {
        guest.world.Run(1);
        guest.Click("GroupInvite/Accept");
    });
    world.Run(1);
    EXPECT_TRUE(Group::Instance().IsAlreadyMember(guest.player->account.playerId));
    EXPECT_THAT(Texts("GroupInvite"), testing::IsEmpty()) << "he is there already";

    // Both may press at once.
    Meta::GroupInviteEvent crossed;
    crossed.inviter = crossed.group.leader.accountInfo = guest.player->Info();
    crossed.group.groupId = "left";
    crossed.ttl = 60;
    server.Push(*player, crossed);
    world.Run(1);
    Click("GroupInvite/Accept");
    // The guest's acceptance above and this one. The second comes too late to change anything, and
    // has to end without a complaint.
    EXPECT_EQ(server.Count<Meta::RespondToGroupInviteRequest>(), 2);
    EXPECT_EQ(Dialog(), "");
}

// Uses the fixture without a server. The entries can still be pressed, but each has to explain
// itself in a dialog and leave the player on the start screen.
TEST_F(OfflineMenus, FriendsAndClansNeedAServer) {
    for (const char* way : {"Buttons/Friends", "Buttons/Inbox", "Buttons/Clan"}) {
        Click("Navigation/Menu/Open");
        world.Run(1);
        Click(way);
        Settle();
        EXPECT_EQ(Screen(), "StartScreen") << way;
        EXPECT_THAT(Dialog(), HasSubstr("needs a connection")) << way;
        Click("OK");
        Settle();
    }
    EXPECT_THAT(Texts("StartScreen"), AllOf(Contains("LOADOUT"), Not(Contains("CLAN"))));
}

} // namespace
