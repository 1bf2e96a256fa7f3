/*
 * Tests the parts of the client that keep groups, friends, clans and the inbox, mostly against a
 * server that the test plays by hand. A typical case calls the client, takes its request with
 * Receive, fills in a response, sends it with Answer and runs until the client has changed. Other
 * cases pass records straight to the client to see which of several versions it keeps. The last
 * two leave the server out and check the numbers of the clan missions.
 */
#include "account/Account.h"
#include "content/heroes/HeroData.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/reflect/Reflect.h"
#include "guide/Alerts.h"
#include "meta/MetaServer.h"
#include "meta/ServerTime.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/SocialMessages.h"
#include "social/FriendRequests.h"
#include "social/GroupRequests.h"
#include "social/InboxMessageStorage.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClanSaleData.h"
#include "social/clan/ClansConfig.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;

namespace {

// A player who is logged in.
struct SocialTest : testing::Test {
    // The order matters: a connection has to be there before the player can log in on it.
    SocialTest() {
        server.Connect();
        server.LogIn();
    }

    // Led by "lead", with the local player and perhaps others.
    Meta::GroupInfo Party(const char* id, std::uint32_t version, std::initializer_list<const char*> others = {}) const {
        // The leader is kept apart from the members, so "lead" isn't among them and the local
        // player is member 0. Tests use that index.
        Meta::GroupInfo group;
        group.groupId = id;
        group.version = version;
        group.leader.accountInfo.playerId = "lead";
        group.members.emplace_back().accountInfo.playerId = Account::Instance().PlayerId();
        for (const char* other : others)
            group.members.emplace_back().accountInfo.playerId = other;
        return group;
    }
    // Gives id and version in one word, such as "a5", so that a list of changes can be compared at
    // a glance.
    std::string Current() const {
        return group.Info() ? group.Info()->groupId + std::to_string(group.Info()->version) : "none";
    }
    template <class Request>
    Request Receive(MetaServer::Frame& frame) {
        Request request;
        // Requests of other types are thrown away, without an answer. A frame of type 0 ends the
        // loop as well, and the check below then fails. The frame stays with the caller, who needs
        // it for Answer.
        do // what the client asks by itself may come in between
            frame = server.NextRequest();
        while (frame.type != 0 && frame.type != static_cast<int>(request.Type()));
        Engine::ByteReader reader(frame.body);
        Meta::Wire::Read(reader, request);
        EXPECT_EQ(frame.type, static_cast<int>(request.Type()));
        return request;
    }

    // Declared first, so it exists before the singletons below are asked for.
    MetaServer server;
    GroupRequests& group = GroupRequests::Instance();
    FriendRequests& friends = FriendRequests::Instance();
    ClanRequests& clan = ClanRequests::Instance();
    MetaServer::Frame frame;
};

} // namespace

TEST_F(SocialTest, TheNewestRecordOfAGroupCounts) {
    std::vector<std::string> changes;
    // Notes each change that the client announces; a record that is ignored leaves no trace in the
    // list.
    group.onChanged.Add([&](const auto&) { changes.push_back(Current()); });
    group.UpdateInfo(Party("a", 5), true, false); // the first one always counts
    group.UpdateInfo(Party("a", 4), true, false);
    // Version 9 doesn't help here: versions are compared within one group, and with these flags
    // another group's record is dropped. With false as the second argument b is taken below, even
    // at version 1.
    group.UpdateInfo(Party("b", 9), true, false);
    group.UpdateInfo(Party("a", 6), true, false);
    group.UpdateInfo(Party("b", 1), false, false);
    // The same version once more is announced again, hence the second "b1".
    group.UpdateInfo(Party("b", 1), true, true);
    // Has no effect, as the current group is b by now.
    group.KickGroup("a");
    group.KickGroup("b");
    EXPECT_THAT(changes, ElementsAre("a5", "a6", "b1", "b1", "none"));
    EXPECT_EQ(group.LeaderId(), "");
    EXPECT_TRUE(server.world.Errors().empty());

    group.UpdateInfo(Party("c", 1, {"x"}), false, false);
    // Same group and version but another member: one version can't have two contents, so this is
    // logged as an error, and just once.
    group.UpdateInfo(Party("c", 1, {"y"}), false, false);
    EXPECT_THAT(server.world.Errors(), ElementsAre(testing::HasSubstr("(4)")));
}

TEST_F(SocialTest, WhoIsOnlineFollowsFirstIntoASmallerSquad) {
    Meta::GroupInfo squad = Party("a", 1, {"away", "ann", "ben", "cat"});
    // Index 1 is "away", as long as the local player is still member 0; so this comes before the
    // erase.
    squad.members[1].accountInfo.playerStatus = Meta::AccountInfo::PlayerStatus::Offline;
    // After the swap "lead" is the first member, and the next line removes him. Left are the
    // player as leader and away, ann, ben and cat.
    std::swap(squad.leader, squad.members.front()); // the player leads
    squad.members.erase(squad.members.begin());
    group.UpdateInfo(squad, false, false);
    const auto follow = [this](Meta::GroupType next) {
        std::string names;
        for (const Meta::AccountInfo& mate : group.Followers(next))
            names += mate.playerId + " ";
        return names;
    };
    // There is room for two followers here, and those online come first in their order. With room
    // for all four, "away" still comes last although he was first among the members.
    EXPECT_EQ(follow(Meta::GroupType::Zombie), "ann ben ");
    EXPECT_EQ(follow(Meta::GroupType::Default), "ann ben cat away ");
}

TEST_F(SocialTest, TheServerTellsOfChangesAndAnswersRequests) {
    // Must come before the push, or nobody would listen for the event.
    group.RegisterMetaServerEventHandlers();
    Meta::GroupChangedEvent event;
    event.group = Party("a", 1);
    server.Push(event);
    EXPECT_TRUE(server.RunUntil([&] { return group.IsGroupActive(); }));
    EXPECT_EQ(group.LeaderId(), "lead");
    EXPECT_FALSE(group.LocalPlayerInfo().isReady);

    // Were the second press carried out, the player would end up not ready; the single change to
    // true below shows that it was dropped.
    group.SwitchLocalPlayerIsReadyStatus();
    group.SwitchLocalPlayerIsReadyStatus(); // waits for the first one's answer
    const auto ready = Receive<Meta::ChangeGroupReadyStatusRequest>(frame);
    EXPECT_EQ(ready.groupId, "a");
    EXPECT_TRUE(ready.isReady);
    Meta::ChangeGroupReadyStatusRequest::Response changed;
    changed.group = Party("a", 2);
    // The client takes its state from the group in the answer, so the answer has to carry the new
    // status and a higher version.
    changed.group->members[0].isReady = true;
    server.Answer(frame, changed);
    EXPECT_TRUE(server.RunUntil([&] { return !group.IsChangeReadyStatusRequestSent(); }));
    EXPECT_TRUE(group.LocalPlayerInfo().isReady);

    group.KickGroupMember("lead");
    EXPECT_EQ(Receive<Meta::KickGroupMemberRequest>(frame).memberId, "lead");
    Meta::KickGroupMemberRequest::Response refused;
    // A refusal changes nothing: the group is still "a2" below.
    refused.result = Meta::KickGroupMemberRequest::ResponseType::NotPermitted;
    server.Answer(frame, refused);
    bool hasLeft = false;
    group.LeaveGroup([&] { hasLeft = true; });
    Receive<Meta::LeaveGroupRequest>(frame);
    // The group is left when the server confirms it, not when the request goes out.
    EXPECT_EQ(Current(), "a2");
    server.Answer(frame, Meta::LeaveGroupRequest::Response());
    EXPECT_TRUE(server.RunUntil([&] { return hasLeft; }));
    EXPECT_EQ(Current(), "none");
}

TEST_F(SocialTest, FriendsAreThoseOfTheLastAnswer) {
    // Before the first answer the number isn't known, which is something else than having no
    // friends.
    EXPECT_EQ(friends.FriendsCount(), std::nullopt);
    bool isAsked = false;
    friends.SendFriendInvite("kim", [&](auto) { isAsked = true; });
    EXPECT_EQ(Receive<Meta::SendFriendInviteRequest>(frame).inviteeId, "kim");
    server.Answer(frame, Meta::SendFriendInviteRequest::Response());
    EXPECT_TRUE(server.RunUntil([&] { return isAsked; }));
    friends.ListFriends();
    Receive<Meta::ListFriendsRequest>(frame);
    Meta::ListFriendsRequest::Response list;
    list.info.friends.resize(2);
    list.info.friends[1].playerId = "kim";
    list.info.inviters.resize(1);
    server.Answer(frame, list);
    EXPECT_TRUE(server.RunUntil([&] { return friends.FriendsCount().has_value(); }));
    EXPECT_TRUE(friends.HasNewFriendInvites());
    EXPECT_TRUE(friends.IsAlreadyFriend("kim"));

    friends.RemoveFriend("kim");
    EXPECT_EQ(Receive<Meta::RemoveFriendRequest>(frame).friendId, "kim");
    Meta::RemoveFriendRequest::Response rest;
    // The answer holds all friends who remain and replaces the list. The inviters aren't part of
    // it and keep their number.
    rest.friends.resize(1);
    server.Answer(frame, rest);
    EXPECT_TRUE(server.RunUntil([&] { return friends.FriendsCount() == 1; }));
    EXPECT_EQ(friends.InvitersCount(), 1);

    friends.RegisterMetaServerEventHandlers();
    server.Push(Meta::FriendInviteEvent());
    EXPECT_TRUE(server.RunUntil([&] { return friends.HasNewFriendInvites(); }));
    // Back to not known, as before the first answer.
    friends.Clear();
    EXPECT_EQ(friends.FriendsCount(), std::nullopt);
}

TEST_F(SocialTest, TheNewestRecordOfAClanCounts) {
    const auto record = [](const char* id, std::uint64_t version) {
        Meta::Clan record;
        record.clanInfo.clanId = id;
        record.version = version;
        return record;
    };
    std::vector<std::string> changes;
    clan.onChanged.Add(
        [&] { changes.push_back(clan.IsEmpty() ? "none" : clan.ClanInfo().clanId + std::to_string(clan.Version())); });
    clan.Init(record("a", 5), 6, true);
    // The second argument orders memberships and goes before the version: 9 is newer than 5, but
    // membership 5 is older than 6.
    clan.Init(record("a", 9), 5, true); // an earlier membership
    clan.Init(record("a", 4), 6, true);
    // An equal version isn't an older one, so it is taken and announced again. That gives the
    // second "a5".
    clan.Init(record("a", 5), 6, true);
    clan.Init(record("b", 1), 7, true); // another clan counts from the start
    clan.Init(std::nullopt, 7, true);
    // After no clan there is nothing to compare with, so even version 0 counts.
    clan.Init(record("b", 0), 7, true);
    EXPECT_THAT(changes, ElementsAre("a5", "a5", "b1", "none", "b0"));
}

TEST_F(SocialTest, WhatTheClanBuysIsNewsUntilItWasSeen) {
    Meta::Clan record;
    record.clanInfo.clanId = "a";
    // These are ids of shop items and not of what they hold: item 2 is the clan icon 3. Items 3
    // and 1 below bring icon 4 and avatar 3.
    record.itemIds = {2}; // an icon
    clan.Init(record, 1, true);
    EXPECT_TRUE(clan.HasItem(3, ClanShopItemData::Type::ClanIcon));
    // What the clan had in the first record isn't news, or a device would mark all of it at once.
    EXPECT_FALSE(clan.IsNewClanIcon(Data::ClanIconId(3))); // the device meets the clan

    record.itemIds = {2, 3, 1}; // another icon and an avatar
    clan.Init(record, 1, true);
    EXPECT_FALSE(clan.IsNewClanIcon(Data::ClanIconId(3)));
    EXPECT_TRUE(clan.IsNewClanIcon(Data::ClanIconId(4)));
    EXPECT_TRUE(UI::AlertManager::HasAlert<UI::AvatarAlert>(Data::AvatarId(3)));

    clan.SetClanIconIsNotNew(Data::ClanIconId(4));
    UI::AlertManager::DeactivateAlerts<UI::AvatarAlert>(Data::AvatarId(3));
    // The same record again must not bring back the marks that were just taken away.
    clan.Init(record, 1, true);
    EXPECT_FALSE(clan.IsNewClanIcon(Data::ClanIconId(4)));
    EXPECT_FALSE(UI::AlertManager::HasAlert<UI::AvatarAlert>(Data::AvatarId(3)));
}

TEST_F(SocialTest, PlayersJoinClansAndBuyForThem) {
    std::string told;
    const auto answer = [&](auto response) {
        // Cleared first, so the wait ends only when a callback has written something new. The
        // request has to be in frame already.
        told.clear();
        server.Answer(frame, response);
        EXPECT_TRUE(server.RunUntil([&] { return !told.empty(); }));
        return told;
    };
    const auto joined = [&] {
        told = "joined";
    };
    const auto refused = [&](auto reason, std::uint32_t seconds) {
        // Joins the reason and the seconds into one word, as in "ClanJoiningTimeout30".
        told = (reason ? std::string(Engine::EnumName(*reason)) : "no answer") + std::to_string(seconds);
    };
    clan.JoinClan("a", joined, refused);
    EXPECT_EQ(Receive<Meta::JoinClanRequest>(frame).clanId, "a");
    Meta::JoinClanRequest::Response response;
    response.result = Meta::JoinClanRequest::ResponseType::ClanJoiningTimeout;
    response.remainingSeconds = 30;
    EXPECT_EQ(answer(response), "ClanJoiningTimeout30");
    EXPECT_TRUE(clan.IsEmpty());

    clan.JoinClan("a", joined, refused);
    Receive<Meta::JoinClanRequest>(frame);
    // Drops the refusal and its 30 seconds; the default result counts as success.
    response = {};
    response.clan.emplace();
    response.clan->clanInfo.clanId = "a";
    response.clan->clanInfo.tag = "<b>";
    response.clan->clanInfo.members.resize(1);
    response.clan->clanInfo.members[0].info.playerId = Account::Instance().PlayerId();
    response.clan->shopCapacityLevel = 2;
    response.clan->itemIds = {2};
    EXPECT_EQ(answer(response), "joined");
    EXPECT_EQ(clan.Role(), Meta::ClanMemberRole::Leader);
    EXPECT_TRUE(clan.IsNewClanIcon(Data::ClanIconId(3))); // to a new member
    // An invisible space after the "<" keeps a tag typed by players from being read as markup of
    // the text.
    EXPECT_THAT(ClansConfig::FormatName("kim", clan.ClanInfo().tag), "[<\u200Bb>]kim");

    clan.BuyClanCapacityIncrease(50, 1000, [&] { told = "bought"; });
    // The request names the level that is wanted, one above the current 2. The level itself
    // changes with the clan record in the answer.
    EXPECT_EQ(Receive<Meta::BuyClanCapacityIncreaseRequest>(frame).shopCapacityLevel, 3);
    Meta::BuyClanCapacityIncreaseRequest::Response bought;
    bought.clan = response.clan;
    bought.clan->shopCapacityLevel = 3;
    EXPECT_EQ(answer(bought), "bought");
    EXPECT_EQ(clan.ShopCapacityLevel(), 3);
}

TEST_F(SocialTest, AClanSaleGetsBetterWithItsBuyers) {
    const ClanSaleData& sale = *ClanSaleDataCollection::Instance().GetItem(Data::ClanSaleId(1));
    // Each entry has the buyers, then the ids of the milestone reached and of the next one, with 0
    // for none. The first is reached with two buyers, a third changes nothing, and with four the
    // second is reached and none is left.
    for (const auto& [buyers, reached, next] : {std::tuple(1, 0, 1), {2, 1, 2}, {3, 1, 2}, {4, 2, 0}}) {
        Meta::ClanSaleState state;
        state.activeClanStatus.finishedSalesCount = 3;
        Meta::ClanSaleState::ClanSale running;
        running.clanSaleId = Data::ClanSaleId(1);
        running.participantCount = static_cast<std::uint8_t>(buyers);
        // Set from the server's clock and a minute ahead, so the sale is still running when it is
        // asked about.
        running.endTime = static_cast<std::uint32_t>(Meta::ServerTime::UtcNowTimestamp() + 60);
        state.activeClanSale = running;
        clan.InitClanSale(state);
        const auto settings = sale.GetMilestoneSettings(Data::PPID(6));
        EXPECT_EQ(settings.reached ? settings.reached->id : 0, reached) << buyers;
        EXPECT_EQ(settings.next ? settings.next->id : 0, next) << buyers;
    }
    EXPECT_TRUE(sale.IsActive());
    // Three sales are finished and this is the last, so none is left while it is still active.
    EXPECT_EQ(sale.SalesLeft(), 0);
    clan.InitClanSale(std::nullopt);
    EXPECT_FALSE(sale.IsActive());
}

TEST_F(SocialTest, AnInboxGrowsPageByPage) {
    auto& inbox = *Engine::Resources::Load<InboxMessageStorage>("Inbox/Event");
    const auto message = [](const char* id, const char* time = "86400") {
        Meta::InboxMessage message;
        message.id = id;
        message.type = Meta::InboxMessage::Type::EventEnd;
        // The time of a message is given nowhere but in its sort key, after the colon.
        message.sortKey = std::string(id) + ":" + time;
        return message;
    };
    const auto ids = [&] {
        std::string all;
        for (const InboxMessage& held : inbox.Messages())
            all += held.id;
        return all;
    };
    const auto answerWith = [&](std::vector<Meta::InboxMessage> messages, const std::string& expected) {
        Meta::GetInboxMessagesRequest::Response page;
        page.messages = std::move(messages);
        server.Answer(frame, page);
        // Waits for the exact order of messages; if it never comes, the ids that are there are
        // printed.
        EXPECT_TRUE(server.RunUntil([&] { return ids() == expected; })) << ids();
    };
    LaunchParamsData& online = *Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData();
    // Done before the inbox starts, as it is to ask the server.
    online.Data().withoutMeta = false;
    LaunchParams::Init(online);
    TextsManager::CurrentLanguage(); // the texts are there before the inbox
    inbox.Init();
    EXPECT_EQ(Receive<Meta::GetInboxMessagesRequest>(frame).lastMessageId, "");
    answerWith({message("a"), message("b")}, "ab");
    // 86400 seconds are one day after the start of 1970, written with the day first.
    EXPECT_EQ(inbox.Messages()[0].DateText(), "02/01/1970");
    EXPECT_EQ(inbox.Messages()[0].HeaderKey(), "inbox_named_header");

    inbox.Remove("a");
    inbox.GetInboxMessages();
    EXPECT_EQ(Receive<Meta::GetInboxMessagesRequest>(frame).lastSortKey, "b:86400");
    // The page overlaps with what is known: "a" was removed and stays away, "b" isn't added twice,
    // and only "c" is new.
    answerWith({message("a"), message("b"), message("c")}, "bc");

    // What comes by itself is newer than all pages, and the last of it stands first.
    Meta::NewInboxMessageEvent event;
    event.messages = {message("n", "90000"), message("o", "90000")};
    server.Push(event);
    ASSERT_TRUE(server.RunUntil([&] { return ids() == "onbc"; })) << ids();
    inbox.GetInboxMessages();
    // Pages go on after "c". The pushed messages stand in front and don't move that place, or
    // older messages would be skipped.
    EXPECT_EQ(Receive<Meta::GetInboxMessagesRequest>(frame).lastSortKey, "c:86400");
    answerWith({message("d")}, "onbcd");
}

TEST(ClanMissionTest, LevelsRaiseWhatHeroesBring) {
    TestWorld world;
    const ClanMissionData& mission = *ClanMissionsPoolsDataCollection::Instance().GetClanMission(1);
    const HeroData& hero = *HeroesDataCollection::Instance().GetItem(Data::HeroId(1));
    // The expected power holds for level 2 only, so another start level should stop the test here.
    ASSERT_EQ(hero.ActualAccountData().level, 2);
    EXPECT_NEAR(mission.GetHeroProgressPower(hero), 139.4, 0.1);
    EXPECT_NEAR(mission.GetHeroProgressPower(hero, 1, {}), mission.GetHeroOvm(hero.HeroId()), 0.1)
        << "that is what players read of the first level";
}

// They have a day. Who sends his heroes some hours after it began still gets what the mission promises.
TEST(ClanMissionTest, AFounderFinishesTheFirstMissionAlone) {
    TestWorld world;
    // Three quarters of a day are 18 hours, so he may start 6 hours late.
    constexpr float daysLeft = 0.75F;
    for (const ClanMissionData& mission :
         ClanMissionsPoolsDataCollection::Instance().PoolLevels().front()->ClanMissions()) {
        float perDay = 0;
        for (const HeroData* hero : Account::Instance().GetAllUnlockedHeroes())
            perDay += mission.GetHeroProgressPower(*hero);
        // The power of a hero is what he brings in a day, and all unlocked heroes are added up. A
        // mission of 750 points thus needs at least 1000 a day.
        EXPECT_LE(static_cast<float>(mission.ProgressPointsToComplete()), perDay * daysLeft) << mission.Id();
    }
}
