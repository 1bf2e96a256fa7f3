#include "battle_net/MemoryNetwork.h"
#include "battle_net/TestMatch.h"
#include "battle_net/UdpRelay.h"
#include "engine/TestWorld.h"
#include "engine/reflect/Reflect.h"

#include <gmock/gmock.h>

#include <numeric>

REFLECT(TestTrigger, Vexnet::AbstractTriggerComponent)

using namespace Vexnet;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ReplicationTest : public testing::Test {
protected:
    // What both roads have in common: each step lets 15 ms pass on the wire.
    template <class Wait>
    void Run(int steps, Wait wait) {
        for (int i = 0; i < steps; ++i) {
            On(server, [&] { server.Step(); });
            wait();
            On(client, [&] { client.Step(); });
        }
    }

    template <class Call>
    static void On(TestSide& side, Call call) {
        Engine::World::Scope scope(side.world);
        call();
    }

    // Moves, counts and fires on the server while time passes.
    template <class Wait>
    void PlayAWhile(int steps, Wait wait) {
        for (int i = 0; i < steps; ++i) {
            On(server, [&] {
                server.boxes[0]->GetTransform().SetPosition({0.1f * static_cast<float>(i), 2, -3});
                server.boxes[1]->GetTransform().SetRotation(Engine::Quaternion::Euler(0, static_cast<float>(i), 0));
                server.Get<SyncIntVarComponent>(2).SetValue(0, i);
                if (i % 3 == 0)
                    server.Get<TestTrigger>(i % 2).Trigger();
            });
            Run(1, wait);
        }
    }

    template <class Wait>
    void PlaySession(int serverPort, Wait wait) {
        On(client, [&] {
            client.Start();
            client.Connect(serverPort);
        });
        PlayAWhile(100, wait);
        Run(150, wait);
        for (int i = 0; i < 3; ++i) {
            const auto& there = server.boxes[static_cast<std::size_t>(i)]->GetTransform();
            const auto& here = client.boxes[static_cast<std::size_t>(i)]->GetTransform();
            EXPECT_NEAR((there.Position() - here.Position()).Magnitude(), 0, 0.02f) << i;
            EXPECT_GT(Engine::Quaternion::Dot(there.Rotation(), here.Rotation()), 0.9999f) << i;
            EXPECT_EQ(client.Get<SyncIntVarComponent>(i).GetValue(0), server.Get<SyncIntVarComponent>(i).GetValue(0));
        }
        for (int i = 0; i < 2; ++i) {
            const std::vector<int>& played = client.Get<TestTrigger>(i).played;
            ASSERT_FALSE(played.empty());
            std::vector<int> inOrder(played.size());
            std::iota(inOrder.begin(), inOrder.end(), played.front());
            EXPECT_EQ(played, inOrder);
            EXPECT_EQ(played.back(), server.Get<TestTrigger>(i).next - 1);
        }
    }

    template <class Wait>
    void PlayAndComeBack(int serverPort, Wait wait) {
        PlaySession(serverPort, wait);
        On(client, [&] { client.Stop(); });
        Run(5, wait);
        PlaySession(serverPort, wait);
        On(client, [&] { client.Stop(); });
        Run(5, wait);
        On(server, [&] { server.Stop(); });
        for (TestSide* side : {&server, &client})
            On(*side, [] { EXPECT_EQ(MessagePools::InUse(), 0u); });
        EXPECT_THAT(log.Errors(), IsEmpty());
    }

    TestWorld log;
    void TearDownX() {
        for (auto& l : log.Logged(Engine::LogLevel::Info))
            puts(l.c_str());
        for (auto& l : log.Warnings())
            puts(l.c_str());
        for (auto& l : log.Errors())
            puts(l.c_str());
    }
    TestSide server{NetworkType::Server};
    TestSide client{NetworkType::Client};
};

TEST_F(ReplicationTest, BothSidesAgreeOverABadLink) {
    MemoryNetwork network(1, 0.3f, 0.1f, 60);
    On(client, [&] { network.Use(); });
    On(server, [&] {
        network.Use();
        server.Start();
        NetworkEnviroment::Server().InitHost(7, 64);
    });
    PlayAndComeBack(7, [&] { network.Advance(15); });
}

TEST_F(ReplicationTest, BothSidesAgreeOverUdp) {
    int port = 0;
    On(server, [&] {
        server.Start();
        NetworkEnviroment::Server().InitHost(0, 64);
        port = NetworkEnviroment::Server().Port();
    });
    UdpRelay relay(port, 0.1f);
    PlayAndComeBack(relay.Port(), [] { std::this_thread::sleep_for(std::chrono::milliseconds(3)); });
}

class SeededReplicationTest : public ReplicationTest, public testing::WithParamInterface<int> {};

TEST_P(SeededReplicationTest, AgreeWhateverIsLost) {
    MemoryNetwork network(static_cast<std::uint64_t>(GetParam()), 0.3f, 0.2f, 90);
    On(client, [&] { network.Use(); });
    On(server, [&] {
        network.Use();
        server.Start();
        NetworkEnviroment::Server().InitHost(7, 64);
    });
    PlaySession(7, [&] { network.Advance(15); });
}

INSTANTIATE_TEST_SUITE_P(Seeds, SeededReplicationTest, testing::Range(2, 22));

TEST_F(ReplicationTest, NothingIsSentWhileNothingHappens) {
    MemoryNetwork network(1);
    On(client, [&] { network.Use(); });
    On(server, [&] {
        network.Use();
        server.Start();
        NetworkEnviroment::Server().InitHost(7, 64);
    });
    const auto wait = [&] {
        network.Advance(15);
    };
    PlaySession(7, wait);
    client.sendsProbes = false;
    Run(20, wait);
    const std::size_t packets = network.packets;
    Run(100, wait);
    EXPECT_EQ(network.packets, packets);
}

TEST_F(ReplicationTest, StatesOfADestroyedObjectDontStopTheOthers) {
    MemoryNetwork network(1);
    On(client, [&] { network.Use(); });
    On(server, [&] {
        network.Use();
        server.Start();
        NetworkEnviroment::Server().InitHost(7, 64);
    });
    const auto wait = [&] {
        network.Advance(15);
    };
    PlaySession(7, wait);
    On(client, [&] { Engine::Destroy(client.boxes[0]); });
    PlayAWhile(50, wait);
    Run(20, wait);
    EXPECT_THAT(log.Errors(), IsEmpty());
    EXPECT_EQ(client.Get<SyncIntVarComponent>(2).GetValue(0), 49);
}

TEST_F(ReplicationTest, SpoiledPacketsHarmNothing) {
    MemoryNetwork network(1);
    On(client, [&] { network.Use(); });
    On(server, [&] {
        network.Use();
        server.Start();
        NetworkEnviroment::Server().InitHost(7, 64);
    });
    const auto wait = [&] {
        network.Advance(15);
    };
    PlaySession(7, wait);
    Engine::Random random(5);
    std::vector<std::uint8_t> bytes;
    for (int i = 0; i < 20000; ++i) {
        bytes.resize(static_cast<std::size_t>(random.Range(0, 60)));
        for (std::uint8_t& byte : bytes)
            byte = static_cast<std::uint8_t>(random.Next());
        // Some begin like good ones.
        if (bytes.size() > 4 && i % 2 == 0)
            bytes[3] = static_cast<std::uint8_t>(random.Range(1, 20) << 1);
        int clientPort = 0;
        On(client, [&] { clientPort = NetworkEnviroment::Client().Port(); });
        network.Inject(i % 4 < 2 ? 7 : clientPort, bytes);
        if (i % 100 == 0)
            Run(1, wait);
    }
    log.ForgetLog();
    PlayAWhile(20, wait);
    Run(60, wait);
    EXPECT_EQ(client.Get<SyncIntVarComponent>(2).GetValue(0), 19);
}

} // namespace
