#include "config/settings/ABTestConfig.h"
#include "engine/net/CertificateFiles.h"
#include "meta/MetaServer.h"
#include "meta/ServerTime.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "meta/messages/SocialMessages.h"

#include <gmock/gmock.h>
#include <netdb.h>

namespace {

using State = Meta::ServerConnection::ConnectionState;
using Happened = WebSocketServer::Happening::Kind;
using testing::ElementsAre;

struct Disconnects {
    Disconnects() {
        Meta::ServerConnection::OnDisconnect().Add([this](std::uint16_t code) { codes.push_back(code); });
    }
    std::vector<int> codes;
};

} // namespace

TEST(ServerConnectionTest, LogsInAndSendsWhatHasWaited) {
    MetaServer meta;
    meta.Connect();
    bool isAnswered = false;
    Meta::ClaimQuestRewardRequest claim;
    claim.questId = 7;
    meta.connection.Send(claim, [&](Meta::ClaimQuestRewardRequest::Response& response) {
        isAnswered = response.result == Meta::ClaimQuestRewardRequest::ResponseType::QuestNotReady;
    });
    bool hasPingFailed = false;
    meta.connection.Send(Meta::PingRequest(), {}, [&] { hasPingFailed = true; });
    EXPECT_TRUE(hasPingFailed) << "Pings never wait";

    std::string publicId;
    Meta::ServerConnectionMain::OnLogin().Add(
        [&](const Meta::AuthRequest::Response& response) { publicId = response.publicId; });
    Meta::AuthRequest::Response welcome;
    welcome.publicId = "me";
    welcome.metaTimestamp = 1000;
    const Meta::AuthRequest login = meta.LogIn(welcome);
    EXPECT_FALSE(login.deviceId.empty());
    EXPECT_EQ(publicId, "me");
    EXPECT_EQ(Meta::ServerTime::UtcNowTimestamp(), 1000);

    const MetaServer::Frame frame = meta.NextRequest();
    EXPECT_EQ(frame.type, 36);
    EXPECT_GT(frame.id, 1u);
    Meta::ClaimQuestRewardRequest::Response answer;
    answer.result = Meta::ClaimQuestRewardRequest::ResponseType::QuestNotReady;
    meta.Answer(frame, answer);
    EXPECT_TRUE(meta.RunUntil([&] { return isAnswered; }));
    EXPECT_FALSE(meta.connection.IsBusy());
    for (const std::string& line : meta.world.Logged(Engine::LogLevel::Info))
        EXPECT_THAT(line, testing::Not(testing::HasSubstr(login.deviceId)));
}

TEST(ServerConnectionTest, ALoginTellsOfTheTestsOnce) {
    struct Listener : Game::IABTest {
        void ActiveTestUpdated(Game::ABTestConfig&) override { ++calls; }
        int calls = 0;
    } listener;
    MetaServer meta;
    Game::ABTestConfig::Instance().AddListener(listener);
    meta.Connect();
    meta.LogIn();
    EXPECT_EQ(listener.calls, 1);
}

TEST(ServerConnectionTest, WhatWaitedForTheLoginGetsItsWholeTime) {
    MetaServer meta;
    Disconnects disconnects;
    bool isAnswered = false;
    meta.connection.Send(Meta::ListFriendsRequest(), [&](Meta::ListFriendsRequest::Response&) { isAnswered = true; });
    meta.world.Run(8);
    meta.Connect();
    meta.LogIn();
    const MetaServer::Frame frame = meta.NextRequest();
    meta.world.Run(4);
    meta.Answer(frame, Meta::ListFriendsRequest::Response());
    EXPECT_TRUE(meta.RunUntil([&] { return isAnswered; }));
    EXPECT_TRUE(disconnects.codes.empty());
}

TEST(ServerConnectionTest, AnswersFindTheirRequestsInAnyOrder) {
    MetaServer meta;
    meta.Connect();
    meta.LogIn();
    constexpr int count = 100;
    std::vector<std::string> answers(count);
    for (int i = 0; i < count; ++i) {
        Meta::GetTeamVoiceChatInfoRequest request;
        meta.connection.Send(request, [&, i](Meta::GetTeamVoiceChatInfoRequest::Response& response) {
            answers[i] = response.channelName;
        });
    }
    std::vector<std::string> events;
    meta.connection.RegisterEventHandler<Meta::GroupKickEvent>(
        [&](Meta::GroupKickEvent& event) { events.push_back(event.groupId); });
    std::vector<MetaServer::Frame> frames;
    while (frames.size() < count)
        frames.push_back(meta.NextRequest());
    for (auto frame = frames.rbegin(); frame != frames.rend(); ++frame) {
        Meta::GetTeamVoiceChatInfoRequest::Response response;
        response.channelName = std::to_string(frame->id - frames[0].id);
        meta.Answer(*frame, response);
        Meta::GroupKickEvent kick;
        kick.groupId = response.channelName;
        if (frame->id % 50 == 0)
            meta.Push(kick);
    }
    EXPECT_TRUE(meta.RunUntil([&] { return !meta.connection.IsBusy() && events.size() == 2; }));
    for (int i = 0; i < count; ++i)
        EXPECT_EQ(answers[i], std::to_string(i));
}

TEST(ServerConnectionTest, TheServerKnowsHowMuchOfItHasReachedTheClient) {
    MetaServer meta;
    meta.Connect();
    meta.LogIn();
    std::uint64_t reached = 0;
    for (int i = 0; i < 50 && reached == 0; ++i) { // the news of it takes a moment
        meta.connection.Send(Meta::ListFriendsRequest());
        reached = meta.Next().reached;
    }
    EXPECT_EQ(reached, 1) << "the answer to the login";
}

TEST(ServerConnectionTest, WhatCameWhileTheGameStoodStillIsHeardInItsOrder) {
    MetaServer meta;
    meta.Connect();
    meta.LogIn();
    std::string heard;
    meta.connection.RegisterEventHandler<Meta::GroupKickEvent>(
        [&](Meta::GroupKickEvent& event) { heard += event.groupId; });
    meta.connection.Send(Meta::ListFriendsRequest(), [&](Meta::ListFriendsRequest::Response&) { heard += "answer "; });
    const MetaServer::Frame frame = meta.NextRequest();
    Meta::GroupKickEvent kick;
    kick.groupId = "before ";
    meta.Push(kick);
    meta.Answer(frame, Meta::ListFriendsRequest::Response());
    kick.groupId = "after";
    meta.Push(kick);
    for (int i = 0; i < 50; ++i)
        meta.server.Receive(std::chrono::milliseconds(2));
    EXPECT_TRUE(meta.RunUntil([&] { return heard.size() > 17; }));
    EXPECT_EQ(heard, "before answer after");
}

TEST(ServerConnectionTest, EventsWaitForTheirHandler) {
    MetaServer meta;
    meta.Connect();
    meta.LogIn();
    Meta::GroupKickEvent kick;
    kick.groupId = "group";
    meta.Push(kick);
    meta.server.Send(meta.client, std::vector<std::uint8_t>{0x82, 0x7D, 9, 0}); // an event that ends too early
    meta.server.Send(meta.client, std::vector<std::uint8_t>{0xFF, 0xFF});       // an unknown one
    meta.server.Send(meta.client, std::vector<std::uint8_t>{0xFF});
    meta.RunUntil([] { return false; }, 30);
    std::vector<std::string> groups;
    meta.connection.RegisterEventHandler<Meta::GroupKickEvent>(
        [&](Meta::GroupKickEvent& event) { groups.push_back(event.groupId); });
    meta.world.Step();
    meta.world.Step();
    EXPECT_THAT(groups, ElementsAre("group"));
    EXPECT_TRUE(meta.connection.IsAuthed());
}

TEST(ServerConnectionTest, AnUnreadableAnswerFailsItsRequestAlone) {
    MetaServer meta;
    meta.Connect();
    meta.LogIn();
    int failures = 0;
    meta.connection.Send(Meta::ListFriendsRequest(), {}, [&] { ++failures; });
    const MetaServer::Frame frame = meta.NextRequest();
    const auto id = static_cast<std::uint8_t>(frame.id);
    meta.server.Send(meta.client, std::vector<std::uint8_t>{25, 0, id, 0, 0, 0, 200});
    EXPECT_TRUE(meta.RunUntil([&] { return failures == 1; }));
    EXPECT_TRUE(meta.connection.IsAuthed());
    EXPECT_FALSE(meta.connection.IsBusy());
}

TEST(ServerConnectionTest, ASilentServerIsLeftAndRequestsFail) {
    MetaServer meta;
    Disconnects disconnects;
    meta.Connect();
    meta.LogIn();
    int failures = 0;
    for (int i = 0; i < 3; ++i)
        meta.connection.Send(Meta::ListFriendsRequest(), {}, [&] { ++failures; });
    meta.world.Run(9.9);
    EXPECT_EQ(failures, 0);
    meta.world.Run(0.3);
    EXPECT_EQ(failures, 3);
    EXPECT_THAT(disconnects.codes, ElementsAre(0));
    while (meta.Next().kind == Happened::Message) {
    }
    meta.LogIn();
    EXPECT_THAT(disconnects.codes, ElementsAre(0)) << "One break is told once";
}

TEST(ServerConnectionTest, CloseCodesDecideWhetherTheClientComesBack) {
    for (const int code : {4000, 4001, 4002, 4003, 4004}) {
        SCOPED_TRACE(code);
        MetaServer meta;
        Disconnects disconnects;
        meta.Connect();
        meta.LogIn();
        meta.server.Close(meta.client, code, "because");
        EXPECT_TRUE(meta.RunUntil([&] { return !disconnects.codes.empty(); }));
        EXPECT_THAT(disconnects.codes, ElementsAre(code));
        if (code > 4001) {
            meta.LogIn();
            continue;
        }
        meta.world.Run(60);
        EXPECT_EQ(meta.connection.State(), State::Closed);
        meta.Connect();
        meta.LogIn();
    }
}

TEST(ServerConnectionTest, ADropDuringTheLoginStartsItAnew) {
    MetaServer meta;
    meta.Connect();
    EXPECT_EQ(meta.Next().kind, Happened::Opened);
    EXPECT_EQ(meta.NextRequest().type, 1);
    meta.server.Drop(meta.client);
    EXPECT_EQ(meta.Next().kind, Happened::Closed);
    meta.LogIn();
}

TEST(ServerConnectionTest, LeavesADrainingServerOnceNothingIsOnItsWay) {
    for (const bool isServerFirst : {false, true}) {
        SCOPED_TRACE(isServerFirst);
        MetaServer meta;
        Disconnects disconnects;
        meta.answersPings = false;
        meta.Connect();
        meta.LogIn();
        bool isAnswered = false;
        meta.connection.Send(Meta::ListFriendsRequest(),
                             [&](Meta::ListFriendsRequest::Response&) { isAnswered = true; });
        const MetaServer::Frame request = meta.NextRequest();
        meta.world.Run(5.1); // the next attempt may follow at once
        const auto ping = meta.Next();
        ASSERT_EQ(ping.kind, Happened::Message);
        Meta::PingRequest::Response draining;
        draining.draining = true;
        meta.Answer({.type = 2, .id = ping.data[2]}, draining);
        meta.RunUntil([] { return false; }, 30);
        EXPECT_TRUE(meta.connection.IsAuthed());
        if (isServerFirst)
            meta.server.Close(meta.client, 1001);
        else
            meta.Answer(request, Meta::ListFriendsRequest::Response());
        EXPECT_TRUE(meta.RunUntil([&] { return !disconnects.codes.empty(); }));
        EXPECT_EQ(isAnswered, !isServerFirst);
        meta.world.Run(1);
        EXPECT_THAT(disconnects.codes, ElementsAre(isServerFirst ? 1001 : 0)) << "One break is told once";
    }
}

TEST(ServerConnectionTest, ALongPauseStartsAnew) {
    MetaServer meta;
    meta.Connect();
    meta.LogIn();
    for (const auto& [seconds, isNew] : {std::pair(100.0, false), std::pair(111.0, true)}) {
        meta.world.world.Pause(true);
        meta.world.world.clock.unscaledTime += seconds;
        meta.world.world.Pause(false);
        meta.world.Step();
        EXPECT_EQ(meta.connection.State(), isNew ? State::Connecting : State::Authed) << seconds;
    }
}

TEST(ServerConnectionTest, WhatCameDuringAPauseIsHeardAlsoWhenTheLineStartsAnew) {
    for (const bool isClosed : {false, true}) {
        MetaServer meta;
        meta.Connect();
        meta.LogIn();
        std::string heard;
        meta.connection.RegisterEventHandler<Meta::GroupKickEvent>(
            [&](Meta::GroupKickEvent& event) { heard += event.groupId; });
        meta.connection.RegisterEventHandler<Meta::GroupInviteEvent>(
            [&](Meta::GroupInviteEvent&) { heard += "an invitation that has ended"; });
        meta.world.world.Pause(true);
        meta.Push(Meta::GroupInviteEvent());
        Meta::GroupKickEvent kick;
        kick.groupId = "group";
        meta.Push(kick);
        if (isClosed)
            meta.server.Close(meta.client, 1001);
        for (int i = 0; i < 50; ++i) // the line goes on by itself
            meta.server.Receive(std::chrono::milliseconds(2));
        meta.world.world.clock.unscaledTime += 111;
        meta.world.world.Pause(false);
        meta.world.Step();
        EXPECT_EQ(heard, "group") << isClosed;
        EXPECT_FALSE(meta.connection.IsAuthed());
    }
}

TEST(ServerConnectionTest, ADisconnectCanLast) {
    MetaServer meta;
    meta.Connect();
    meta.LogIn();
    meta.connection.Disconnect(false);
    while (meta.Next(100).kind != Happened::Nothing) {
    }
    meta.world.world.Pause(true);
    meta.world.Run(120);
    meta.world.world.Pause(false);
    meta.world.Run(1);
    EXPECT_EQ(meta.connection.State(), State::Closed);
}

TEST(ServerConnectionTest, TheEndOfAnEarlierConnectionLeavesTheNextAlone) {
    MetaServer meta;
    Engine::SceneObject& earlier = Engine::SceneObject::Create("Earlier");
    earlier.AddComponent<Meta::ServerConnectionMain>();
    meta.connection.SetEnabled(true);
    EXPECT_EQ(Meta::ServerConnection::Instance(), &meta.connection);
    meta.Connect();
    meta.LogIn();
    Engine::Destroy(&earlier);
    meta.world.Step();
    meta.server.Close(meta.client, 4002);
    EXPECT_TRUE(meta.RunUntil([&] { return !meta.connection.IsAuthed(); }));
    meta.LogIn();
}

TEST(ServerConnectionTest, RequestsThatWaitedInVainMakeOthersFailAtOnce) {
    MetaServer meta;
    int failures = 0;
    const auto fail = [&] {
        ++failures;
    };
    meta.connection.Send(Meta::ListFriendsRequest(), {}, fail);
    meta.world.Run(10.2);
    EXPECT_EQ(failures, 1);
    EXPECT_TRUE(meta.connection.IsUseless());
    meta.connection.Send(Meta::ListFriendsRequest(), {}, fail);
    EXPECT_EQ(failures, 2);
    meta.connection.Send(Meta::ClaimVideoAdsRewardRequest(), {}, fail);
    EXPECT_EQ(failures, 2);
}

TEST(ServerConnectionTest, AMessageWithoutEndIsNotCollected) {
    MetaServer meta;
    meta.Connect();
    meta.LogIn();
    meta.server.Send(meta.client, std::vector<std::uint8_t>(17 << 20));
    constexpr int frames = 20'000; // it is long
    auto next = meta.Next(frames);
    while (next.kind == Happened::Message)
        next = meta.Next(frames);
    EXPECT_EQ(next.kind, Happened::Closed); // its code is lost if the rest was still on its way
    meta.LogIn();
}

TEST(ServerConnectionTest, AHandshakeThatHangsIsGivenUp) {
    struct SilentLine : Engine::WebSocket::Line {
        void Send(std::vector<std::uint8_t>) override {}
        void Close() override {}
        Engine::WebSocket::Event Receive() override { return {}; }
    };
    TestWorld world;
    int attempts = 0;
    Engine::WebSocket::SetOpener([&](const std::string&) {
        ++attempts;
        return std::make_shared<SilentLine>();
    });
    auto& connection = Engine::SceneObject::Create("Connection").AddComponent<Meta::ServerConnectionMain>();
    connection.Connect(0, "ws://nobody");
    world.Run(29);
    EXPECT_EQ(attempts, 1);
    world.Run(2);
    EXPECT_EQ(attempts, 2);
}

TEST(ServerConnectionTest, TrustsOnlyKnownCertificates) {
    if (!::gethostbyname("localhost"))
        GTEST_SKIP() << "Certificates are made out to localhost, which this machine doesn't know";
    const CertificateFiles certificate;
    MetaServer meta({.certificateFile = certificate.CertificateFile(), .keyFile = certificate.KeyFile()});
    meta.Connect();
    EXPECT_TRUE(meta.RunUntil([&] { return !meta.world.Errors().empty(); }, 3000));
    ::setenv("SSL_CERT_FILE", certificate.CertificateFile().c_str(), 1);
    meta.world.Run(6);
    meta.LogIn();
    ::unsetenv("SSL_CERT_FILE");
}
