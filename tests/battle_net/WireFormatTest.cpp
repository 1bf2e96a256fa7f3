/*
 * Pins down the exact bytes that server and client exchange, so that a change of the format fails
 * here. The fixture joins two sides through a network in memory that logs the packets, and steps
 * them in turn on one thread. One test compares the whole packets of a connection, the others
 * serialise single messages into streams of their own.
 */
#include "battle_net/MemoryNetwork.h"
#include "battle_net/TestMatch.h"
#include "engine/TestWorld.h"

#include <gmock/gmock.h>

using namespace Vexnet;
using testing::ElementsAreArray;

namespace {

using Bytes = std::vector<std::uint8_t>;

constexpr int serverPort = 7;

// Peers of other builds must understand these bytes.
class WireFormatTest : public testing::Test {
protected:
    template <class Call>
    static void On(TestSide& side, Call call) {
        Engine::World::Scope scope(side.world);
        call();
    }

    void SetUp() override {
        // Done inside each side's world and before the server starts.
        for (TestSide* side : {&server, &client})
            On(*side, [&] { network.Use(); });
        On(server, [&] {
            server.Start();
            NetworkEnviroment::Server().InitHost(serverPort, 64);
        });
        // A probe in every step would add packets to the log and spoil the count of three.
        client.sendsProbes = false;
        network.log = &packets;
    }

    void Run(int steps) {
        for (int i = 0; i < steps; ++i) {
            // The client steps last, so the server can answer it in the next round at the
            // earliest.
            On(server, [&] { server.Step(); });
            network.Advance(15);
            On(client, [&] { client.Step(); });
        }
    }

    TestWorld log;
    // Declared before the sides and so destroyed after them, since their destructors still shut
    // down the network environment.
    MemoryNetwork network{1};
    TestSide server{NetworkType::Server, 1};
    TestSide client{NetworkType::Client, 1};
    std::vector<Bytes> packets;
};

TEST_F(WireFormatTest, WholePackets) {
    On(server, [&] {
        // Set before the client connects, so that the first state it gets holds these values. 513
        // is 512 + 1: it needs ten bits with the first and the last one set, so a number cut short
        // would show.
        server.boxes[0]->GetTransform().SetPosition({1, -2, 300});
        server.Get<SyncIntVarComponent>(0).SetValue(0, 513);
    });
    On(client, [&] {
        client.Start();
        client.Connect(serverPort);
    });
    Run(20);
    // Twenty rounds leave time for more, so the count also shows that an unchanged state is not
    // sent again. It is asserted because the checks below index the list.
    ASSERT_EQ(packets.size(), 3u);
    // Who the client is, with no data of the game's own, and that it has loaded.
    EXPECT_THAT(packets[0], ElementsAreArray({0x00, 0x01, 0x00, 0x00, 0x19, 0xE0, 0x00, 0x6C, 0x00, 0xC2, 0x00, 0x78,
                                              0x01, 0xCA, 0x00, 0x72, 0x00, 0x1C, 0xCC, 0x01, 0x94, 0x01, 0xCC, 0x01,
                                              0xCC, 0x01, 0xA4, 0x01, 0xBC, 0x01, 0xB8, 0x01, 0x00, 0x00, 0x01, 0x00}));
    // The whole pose and the number.
    EXPECT_THAT(packets[1], ElementsAreArray({0x00, 0x04, 0x00, 0x04, 0xD1, 0x06, 0x28, 0x7F, 0x8B, 0xFF,
                                              0xFF, 0x86, 0x00, 0x00, 0x01, 0x08, 0x4A, 0x80, 0x00, 0x00}));
    // That they arrived.
    EXPECT_THAT(packets[2], ElementsAreArray({0x00, 0x05, 0x00, 0x04, 0x00, 0x08, 0x00, 0x00, 0x00}));
}

TEST_F(WireFormatTest, Messages) {
    // Needs the scope of a started side, whose limits it takes. A lastType of -1 means that no
    // message came before. After one of the same type the message gets shorter, as the latency
    // message shows with five bytes instead of six.
    const auto bytesOf = [](AbstractMessage& message, int lastType) {
        BinaryStream stream(64);
        stream.SetLimits(NetworkEnviroment::Limits());
        EXPECT_TRUE(message.Serialize(stream, lastType));
        return Bytes(stream.Buffer(), stream.Buffer() + stream.UsedBytes());
    };
    On(server, [&] {
        const auto latency = GetMessage<LatencyInfoMessage>();
        latency->clientTime = 3000;
        latency->serverTime = 3045;
        EXPECT_THAT(bytesOf(*latency, -1), ElementsAreArray({0x06, 0x20, 0x03, 0x00, 0xCB, 0x00}));
        EXPECT_THAT(bytesOf(*latency, LatencyInfoMessage::Number()), ElementsAreArray({0x21, 0x03, 0xC8, 0x00, 0x03}));
        const auto part = GetMessage<PartialBinaryArrayMessage>();
        part->msgId = 5;
        part->totalParts = 3;
        part->partIndex = 2;
        part->data = {0xAB, 0xCD, 0xEF};
        EXPECT_THAT(bytesOf(*part, -1), ElementsAreArray({0x24, 0x0A, 0x06, 0x02, 0x06, 0xAC, 0x36, 0xEF, 0x03}));
    });
}

TEST_F(WireFormatTest, MessageWithoutPayloadIsReadWhereverItStands) {
    On(server, [&] {
        const auto loaded = GetMessage<PlayerLoadedMessage>();
        for (unsigned room = 8; room < 20; ++room) {
            BinaryStream stream(8);
            // Fills the eight bytes until only room bits are left, 52 zeros for a room of 12. The
            // reader below skips the same number in two reads, 32 + 20.
            stream.WriteBits(0, 64 - room);
            // Rooms of 8 and 9 bits must be refused, those of 10 to 19 accepted.
            const bool isWritten = loaded->Serialize(stream, -1);
            // With its last bit the packet would seem to have ended before it.
            EXPECT_EQ(isWritten, room > 9) << room;
            stream.WriteMessageType(0, -1);
            BinaryStream received(stream.Buffer(), stream.UsedBytes());
            received.ReadBits(32);
            received.ReadBits(32 - room);
            int type = 0;
            EXPECT_EQ(received.ReadMessageType(-1, type) && type == PlayerLoadedMessage::Number(), isWritten) << room;
        }
    });
}

} // namespace
