/*
 * Runs a server and a client in one process and checks that positions, rotations, variables and
 * triggers of the server turn up at the client. Each side has its own world, and On makes that
 * world current before anything of the side is touched. Run alternates the two and calls a wait
 * function in between, which is all that differs between the network in memory and real UDP. Most
 * tests first play a whole session, which connects, changes things and compares, and then disturb
 * one thing.
 */
#include "battle_net/MemoryNetwork.h"
#include "battle_net/TestMatch.h"
#include "battle_net/UdpRelay.h"
#include "battle_net/sync/components/SyncObjectComponents.h"
#include "engine/TestWorld.h"
#include "engine/animation/AnimatorController.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/reflect/Reflect.h"

#include <gmock/gmock.h>

#include <numeric>
#include <optional>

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
        // With the default delay of 20 ms, what the server sends in one step is due at the
        // client's step in the next round: 15 ms have passed at the first, 30 at the second.
        for (int i = 0; i < steps; ++i) {
            On(server, [&] { server.Step(); });
            wait();
            On(client, [&] { client.Step(); });
        }
    }

    // The calls of NetworkEnviroment name no side, so they have to run within the scope of the
    // right world.
    template <class Call>
    static void On(TestSide& side, Call call) {
        Engine::World::Scope scope(side.world);
        call();
    }

    // Moves, counts and fires on the server while time passes.
    template <class Wait>
    void PlayAWhile(int steps, Wait wait) {
        // After 100 steps the variable stands at 99 and each of the two triggers has fired 17
        // times, in turns at every third step.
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

    // Whether the server counts the player as present and loaded.
    bool HasPlayer() {
        bool result = false;
        On(server, [&] {
            // There is no slot before the player has connected, nor after the server has dropped
            // it.
            const auto* slot = NetworkEnviroment::Server().GetConnection("player");
            result = slot && slot->IsActiveAuthedAndLoaded();
        });
        return result;
    }

    template <class Wait>
    void PlaySession(int serverPort, Wait wait) {
        On(client, [&] {
            client.Start();
            client.Connect(serverPort);
        });
        // Waits up to 2000 steps, which are 30 s of game time, because lost packets can drag out
        // the login. If it fails, the comparisons below tell.
        for (int i = 0; i < 2000 && !HasPlayer(); ++i)
            Run(1, wait);
        PlayAWhile(100, wait);
        // Nothing changes any more, so the last states have time to be repeated and to arrive
        // before the sides are compared.
        Run(150, wait);
        for (int i = 0; i < 3; ++i) {
            const auto& there = server.boxes[i]->GetTransform();
            const auto& here = client.boxes[i]->GetTransform();
            EXPECT_NEAR((there.Position() - here.Position()).Magnitude(), 0, 0.02f) << i;
            EXPECT_GT(Engine::Quaternion::Dot(there.Rotation(), here.Rotation()), 0.9999f) << i;
            EXPECT_EQ(client.Get<SyncIntVarComponent>(i).GetValue(0), server.Get<SyncIntVarComponent>(i).GetValue(0));
        }
        for (int i = 0; i < 2; ++i) {
            const std::vector<int>& played = client.Get<TestTrigger>(i).played;
            // An ASSERT leaves only this function, so the calling test goes on after it.
            ASSERT_FALSE(played.empty());
            // A client that joins late need not start at trigger 0. From its first one on, though,
            // the numbers must rise by one, without gaps or repeats, up to the last the server
            // fired.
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
        // The goodbye may get lost; the server then notices the silence.
        for (int i = 0; i < 2000 && HasPlayer(); ++i)
            Run(1, wait);
        // A player still present here would make the next session's wait for the login end at
        // once, before the new connection stands.
        ASSERT_FALSE(HasPlayer());
        PlaySession(serverPort, wait);
        On(client, [&] { client.Stop(); });
        Run(5, wait);
        On(server, [&] { server.Stop(); });
        // Asked only after both sides have stopped: a message still in use now was never given
        // back to its pool.
        for (TestSide* side : {&server, &client})
            On(*side, [] { EXPECT_EQ(MessagePools::InUse(), 0u); });
        EXPECT_THAT(log.Errors(), IsEmpty());
    }

    // Any port but 0 will do, since 0 asks for a free one. Hosts without a port of their own are
    // numbered from 1001, so they don't collide with it.
    static constexpr int memoryPort = 7;

    void UseMemory(std::uint64_t seed, float loss = 0, float doubled = 0, int jitter = 0) {
        // Must come before either side opens a host, as the opener set by Use belongs to one world
        // and is needed there first.
        network.emplace(seed, loss, doubled, jitter);
        On(client, [&] { network->Use(); });
        On(server, [&] {
            network->Use();
            server.Start();
            NetworkEnviroment::Server().InitHost(memoryPort, 64);
        });
    }
    auto MemoryTime() {
        // The network is looked up when the wait runs, not here, so UseMemory must have been
        // called by then. 15 ms match one fixed step.
        return [this] {
            network->Advance(15);
        };
    }

    TestWorld log;
    // Declared before the sides and so destroyed after them, because hosts still sign off from the
    // network when they close.
    std::optional<MemoryNetwork> network;
    TestSide server{NetworkType::Server};
    TestSide client{NetworkType::Client};
};

TEST_F(ReplicationTest, BothSidesAgreeOverABadLink) {
    // Arrivals spread over 20 to 80 ms while a step takes 15, so packets overtake each other by
    // several steps.
    UseMemory(1, 0.3f, 0.1f, 60);
    PlayAndComeBack(memoryPort, MemoryTime());
}

TEST_F(ReplicationTest, BothSidesAgreeOverUdp) {
    int port = 0;
    On(server, [&] {
        server.Start();
        // Port 0 lets the system choose, and the relay is then told which port it was.
        NetworkEnviroment::Server().InitHost(0, 64);
        port = NetworkEnviroment::Server().Port();
    });
    UdpRelay relay(port, 0.05f);
    // Real sockets need real time, so each round sleeps instead of moving a clock.
    PlayAndComeBack(relay.Port(), [] { std::this_thread::sleep_for(std::chrono::milliseconds(3)); });
}

class SeededReplicationTest : public ReplicationTest, public testing::WithParamInterface<int> {};

TEST_P(SeededReplicationTest, AgreeWhateverIsLost) {
    UseMemory(static_cast<std::uint64_t>(GetParam()), 0.3f, 0.2f, 90);
    PlaySession(memoryPort, MemoryTime());
}

// The end is not included: seeds 2 to 21, twenty runs.
INSTANTIATE_TEST_SUITE_P(Seeds, SeededReplicationTest, testing::Range(2, 22));

TEST_F(ReplicationTest, NothingIsSentWhileNothingHappens) {
    UseMemory(1);
    const auto wait = MemoryTime();
    PlaySession(memoryPort, wait);
    // Probes would go on for ever and hide other traffic. The 20 steps after this let what is
    // under way come to rest before the count is taken.
    client.sendsProbes = false;
    Run(20, wait);
    const std::size_t packets = network->packets;
    Run(100, wait);
    EXPECT_EQ(network->packets, packets);
}

TEST_F(ReplicationTest, ConfirmationsCountBeyondTheLongestTimeOnTheWire) {
    for (TestSide* side : {&server, &client})
        side->config._maxGameTime = 1500;
    UseMemory(1);
    const auto wait = MemoryTime();
    On(client, [&] {
        client.Start();
        client.Connect(memoryPort);
    });
    // 200 steps are 3000 ms, twice the limit set above, so the clock is well beyond it when the
    // variable changes.
    Run(200, wait);
    client.sendsProbes = false;
    On(server, [&] { server.Get<SyncIntVarComponent>(2).SetValue(0, 7); });
    Run(50, wait);
    const std::size_t packets = network->packets;
    Run(100, wait);
    EXPECT_EQ(network->packets, packets) << "What was confirmed is not sent again";
}

TEST_F(ReplicationTest, AfterAFrameOfTwoSecondsADeviceIsSoonInThePresentAgain) {
    UseMemory(1);
    PlaySession(memoryPort, MemoryTime());
    float x = 0;
    for (int frame = 0; frame < 100; ++frame) {
        // 134 steps of 15 ms are 2.01 s. The server lives through them one by one while the client
        // does nothing, and then gets them all in a single frame.
        const int stepsPerFrame = frame == 0 ? 134 : 1;
        for (int i = 0; i < stepsPerFrame; ++i) {
            network->Advance(15);
            On(server, [&] {
                server.boxes[0]->GetTransform().SetPosition({x += 0.1f, 0, 0});
                server.Step();
            });
        }
        On(client, [&] { client.Step(stepsPerFrame * Engine::World::FixedDeltaTime); });
    }
    // The box moves 0.1 a step, so the client may lag by fewer than ten steps after 99 normal
    // frames.
    EXPECT_GT(client.boxes[0]->WorldPosition().x, x - 1);
}

TEST_F(ReplicationTest, StatesOfADestroyedObjectDontStopTheOthers) {
    UseMemory(1);
    const auto wait = MemoryTime();
    PlaySession(memoryPort, wait);
    // Only the client loses the box. The server keeps moving it and firing its trigger, so states
    // for it keep coming.
    On(client, [&] { Engine::Destroy(client.boxes[0].Get()); });
    PlayAWhile(50, wait);
    Run(20, wait);
    EXPECT_THAT(log.Errors(), IsEmpty());
    EXPECT_EQ(client.Get<SyncIntVarComponent>(2).GetValue(0), 49);
}

TEST_F(ReplicationTest, WhoComesAfterAClosedConnectionGetsEverything) {
    UseMemory(1);
    PlaySession(memoryPort, MemoryTime());
    On(server, [] { NetworkEnviroment::Server().CloseConnection("player"); });
    On(client, [&] { client.Stop(); });
    PlaySession(memoryPort, MemoryTime());
}

// Going from 10 back to 0.03 is a new start, not a movement: blending halfway would show the door
// at 5.015. Between 0.03 and 0.06 the time is blended as usual, which gives 0.045.
TEST_F(ReplicationTest, ADoorThatOpensAgainStartsClosed) {
    Engine::SceneObject& door = Engine::SceneObject::Create("Door");
    auto& clip = door.AddComponent<Engine::ClipPlayer>();
    clip.clip = &Engine::ConfigAsset::Create<Engine::AnimationClip>();
    clip.clip->length = 10;
    clip.clip->isLooping = false;
    clip.SetTime(10);
    auto& sync = door.AddComponent<SyncAnimationComponent>();
    sync._resettable = true;
    AnimationSyncState closed{10, false}, opening{0.03f, true}, later{0.06f, true};
    sync.Apply(closed, opening, 0.5f);
    EXPECT_FLOAT_EQ(clip.GetTime(), 0.03f);
    sync.Apply(opening, later, 0.5f);
    EXPECT_FLOAT_EQ(clip.GetTime(), 0.045f);
}

TEST_F(ReplicationTest, SpoiledPacketsHarmNothing) {
    UseMemory(1);
    const auto wait = MemoryTime();
    PlaySession(memoryPort, wait);
    // A fixed seed, so that a failure comes back in the next run.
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
        // Rounds 0 and 1 of every four go to the server, 2 and 3 to the client, so both get bytes
        // with and without the prepared beginning.
        network->Inject(i % 4 < 2 ? memoryPort : clientPort, bytes);
        // A step only every 100 packets, so they pile up and are handed over in bursts.
        if (i % 100 == 0)
            Run(1, wait);
    }
    // Complaints about the spoiled packets are expected. What counts is that the session still
    // works: after 20 more steps the variable has to arrive as 19.
    log.ForgetLog();
    PlayAWhile(20, wait);
    Run(60, wait);
    EXPECT_EQ(client.Get<SyncIntVarComponent>(2).GetValue(0), 19);
}

} // namespace
