#include "account/Account.h"
#include "meta/MetaServer.h"
#include "social/Friends.h"
#include "social/Group.h"

#include <gmock/gmock.h>

using namespace Game;
using testing::ElementsAre;

namespace {

// A player who is logged in.
struct SocialTest : testing::Test {
    SocialTest() {
        server.Connect();
        server.LogIn();
    }

    // Led by "lead", with the local player and perhaps others.
    Meta::GroupInfo Party(const char* id, std::uint32_t version, std::initializer_list<const char*> others = {}) const {
        Meta::GroupInfo group;
        group.groupId = id;
        group.version = version;
        group.leader.accountInfo.playerId = "lead";
        group.members.emplace_back().accountInfo.playerId = Account::Instance().PlayerId();
        for (const char* other : others)
            group.members.emplace_back().accountInfo.playerId = other;
        return group;
    }
    std::string Current() const {
        return group.Info() ? group.Info()->groupId + std::to_string(group.Info()->version) : "none";
    }
    template <class Request>
    Request Receive(MetaServer::Frame& frame) {
        frame = server.NextRequest();
        Request request;
        Engine::ByteReader reader(frame.body);
        Meta::Wire::Read(reader, request);
        EXPECT_EQ(frame.type, static_cast<int>(request.Type()));
        return request;
    }

    MetaServer server;
    Group& group = Group::Instance();
    Friends& friends = Friends::Instance();
    MetaServer::Frame frame;
};

} // namespace

TEST_F(SocialTest, TheNewestRecordOfAGroupCounts) {
    std::vector<std::string> changes;
    group.onChanged.Add([&](const auto&) { changes.push_back(Current()); });
    group.UpdateInfo(Party("a", 5), true, false); // the first one always counts
    group.UpdateInfo(Party("a", 4), true, false);
    group.UpdateInfo(Party("b", 9), true, false);
    group.UpdateInfo(Party("a", 6), true, false);
    group.UpdateInfo(Party("b", 1), false, false);
    group.UpdateInfo(Party("b", 1), true, true);
    group.KickGroup("a");
    group.KickGroup("b");
    EXPECT_THAT(changes, ElementsAre("a5", "a6", "b1", "b1", "none"));
    EXPECT_EQ(group.LeaderId(), "");
    EXPECT_TRUE(server.world.Errors().empty());

    group.UpdateInfo(Party("c", 1, {"x"}), false, false);
    group.UpdateInfo(Party("c", 1, {"y"}), false, false);
    EXPECT_THAT(server.world.Errors(), ElementsAre(testing::HasSubstr("(4)")));
}

TEST_F(SocialTest, TheServerTellsOfChangesAndAnswersRequests) {
    group.RegisterMetaServerEventHandlers();
    Meta::GroupChangedEvent event;
    event.group = Party("a", 1);
    server.Push(event);
    EXPECT_TRUE(server.RunUntil([&] { return group.IsGroupActive(); }));
    EXPECT_EQ(group.LeaderId(), "lead");
    EXPECT_FALSE(group.LocalPlayerInfo().isReady);

    group.SwitchLocalPlayerIsReadyStatus();
    group.SwitchLocalPlayerIsReadyStatus(); // waits for the first one's answer
    const auto ready = Receive<Meta::ChangeGroupReadyStatusRequest>(frame);
    EXPECT_EQ(ready.groupId, "a");
    EXPECT_TRUE(ready.isReady);
    Meta::ChangeGroupReadyStatusRequest::Response changed;
    changed.group = Party("a", 2);
    changed.group->members[0].isReady = true;
    server.Answer(frame, changed);
    EXPECT_TRUE(server.RunUntil([&] { return !group.IsChangeReadyStatusRequestSent(); }));
    EXPECT_TRUE(group.LocalPlayerInfo().isReady);

    group.KickGroupMember("lead");
    EXPECT_EQ(Receive<Meta::KickGroupMemberRequest>(frame).memberId, "lead");
    Meta::KickGroupMemberRequest::Response refused;
    refused.result = Meta::KickGroupMemberRequest::ResponseType::NotPermitted;
    server.Answer(frame, refused);
    bool hasLeft = false;
    group.LeaveGroup([&] { hasLeft = true; });
    Receive<Meta::LeaveGroupRequest>(frame);
    EXPECT_EQ(Current(), "a2");
    server.Answer(frame, Meta::LeaveGroupRequest::Response());
    EXPECT_TRUE(server.RunUntil([&] { return hasLeft; }));
    EXPECT_EQ(Current(), "none");
}

TEST_F(SocialTest, FriendsAreThoseOfTheLastAnswer) {
    EXPECT_EQ(friends.FriendsCount(), std::nullopt);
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
    rest.friends.resize(1);
    server.Answer(frame, rest);
    EXPECT_TRUE(server.RunUntil([&] { return friends.FriendsCount() == 1; }));
    EXPECT_EQ(friends.InvitersCount(), 1);

    friends.RegisterMetaServerEventHandlers();
    server.Push(Meta::FriendInviteEvent());
    EXPECT_TRUE(server.RunUntil([&] { return friends.HasNewFriendInvites(); }));
    friends.Clear();
    EXPECT_EQ(friends.FriendsCount(), std::nullopt);
}
