/*
 * Runs real UDP hosts over the loopback address and checks what each end tells its owner about
 * connecting, refusal, loss, silence and a change of address. Events are polled with Receive, and
 * a client's Connect event says nothing of the server's, which waits there until somebody fetches
 * it. So a test has to take the server's events in their order before it can look at a later one.
 * Two tests put a relay between both ends.
 */
#include "engine/net/UdpHost.h"

#include "battle_net/UdpRelay.h"
#include "engine/TestWorld.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>
#include <vector>

using namespace Engine;

namespace {

class UdpHostTest : public testing::Test {
protected:
    static UdpSettings Settings(bool accepts) {
        UdpSettings settings;
        settings.accepts = accepts;
        settings.maxConnections = accepts ? 2 : 1;
        // Shorter than the 1200 ms for which a test below leaves both hosts unasked, so a
        // connection survives that only if it is kept up without calls of Receive.
        settings.disconnectTimeout = 700;
        settings.connectTimeout = 50;
        return settings;
    }

    // Asks about once a millisecond and gives back the first event that isn't Nothing, or an empty
    // one when the time is over.
    static UdpEvent Next(UdpHost& host, int milliseconds = 3000) {
        for (int i = 0; i < milliseconds; ++i) {
            const UdpEvent event = host.Receive();
            if (event.kind != UdpEvent::Kind::Nothing)
                return event;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return {};
    }

    // Waits for the client's side alone. The number 1 is the client's own count, which starts anew
    // with each host.
    std::unique_ptr<UdpHost> Connected() {
        std::unique_ptr<UdpHost> client = UdpHost::Open(Settings(false));
        NetworkError error;
        EXPECT_EQ(client->Connect("127.0.0.1", server->Port(), error), 1);
        EXPECT_EQ(Next(*client).kind, UdpEvent::Kind::Connect);
        return client;
    }

    // Declared before the server, so the world is there first and goes last.
    TestWorld world;
    std::unique_ptr<UdpHost> server = UdpHost::Open(Settings(true));
};

TEST_F(UdpHostTest, SurplusClientIsRefusedAndItsPlaceUsedAgain) {
    const auto first = Connected(), second = Connected();
    EXPECT_EQ(Next(*server).connection, 1);
    EXPECT_EQ(Next(*server).connection, 2);
    // The server has room for two, yet the third client sees a Connect first and its refusal as a
    // Disconnect after that. The server's owner hears nothing of it: the next event there is the
    // first client's leaving.
    const auto third = Connected();
    EXPECT_EQ(Next(*third).kind, UdpEvent::Kind::Disconnect);
    first->Disconnect(1);
    const UdpEvent left = Next(*server);
    EXPECT_EQ(left.kind, UdpEvent::Kind::Disconnect);
    EXPECT_EQ(left.error, NetworkError::Ok);
    EXPECT_EQ(left.connection, 1);
    const auto fourth = Connected();
    EXPECT_EQ(Next(*server).connection, 1);
}

TEST_F(UdpHostTest, ConnectionOutlivesABusyMainThreadButNotADeadPeer) {
    auto client = Connected();
    ASSERT_EQ(Next(*server).kind, UdpEvent::Kind::Connect);
    std::this_thread::sleep_for(std::chrono::milliseconds(1200));
    const std::uint8_t data[] = {1, 2, 3};
    EXPECT_EQ(client->Send(1, true, data), NetworkError::Ok);
    EXPECT_EQ(Next(*server).data.size(), 3u);

    // Nobody answers at a closed port.
    const int port = server->Port();
    server.reset();
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    // The client has heard of the end by now, but its owner hasn't fetched the event, so sending
    // still gives Ok.
    EXPECT_EQ(client->Send(1, true, data), NetworkError::Ok) << "The reason of the end comes first";
    const UdpEvent end = Next(*client);
    EXPECT_EQ(end.kind, UdpEvent::Kind::Disconnect);
    EXPECT_EQ(end.error, NetworkError::Ok);
    NetworkError error;
    ASSERT_EQ(client->Connect("127.0.0.1", port, error), 1);
    // Connect itself succeeds and gives a number. The failure comes later, as an event.
    const UdpEvent event = Next(*client);
    EXPECT_EQ(event.kind, UdpEvent::Kind::Disconnect);
    EXPECT_EQ(event.error, NetworkError::Timeout);
}

TEST_F(UdpHostTest, LostPacketHoldsUpTheOthersOnlyForMoments) {
    server = UdpHost::Open({.maxConnections = 2, .accepts = true});
    UdpRelay relay(server->Port(), 0.3f);
    const auto client = UdpHost::Open({});
    NetworkError error;
    client->Connect("127.0.0.1", relay.Port(), error);
    ASSERT_EQ(Next(*client).kind, UdpEvent::Kind::Connect);
    ASSERT_EQ(Next(*server).kind, UdpEvent::Kind::Connect);
    for (std::uint8_t i = 0; i < 100; ++i) {
        client->Send(1, true, {&i, 1});
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    std::uint8_t next = 0;
    // Each message holds its own number, which shows loss, doubles and wrong order alike. At most
    // 300 polls may come back without data before all 100 have arrived.
    for (int i = 0; i < 300 && next < 100; ++i)
        for (UdpEvent event = Next(*server, 1); event.kind == UdpEvent::Kind::Data; event = Next(*server, 1))
            EXPECT_EQ(event.data[0], next++);
    EXPECT_EQ(next, 100);
}

// As when a device goes from its Wi-Fi to the mobile network. No datagram is larger than what each line carries.
TEST_F(UdpHostTest, ConnectionFollowsAPlayerToANewAddress) {
    UdpRelay relay(server->Port(), 0);
    const auto client = UdpHost::Open(Settings(false));
    NetworkError error;
    client->Connect("127.0.0.1", relay.Port(), error);
    ASSERT_EQ(Next(*client).kind, UdpEvent::Kind::Connect);
    ASSERT_EQ(Next(*server).kind, UdpEvent::Kind::Connect);
    const std::vector<std::uint8_t> data(UdpSettings().maxPacketSize);
    for (int i = 0; i < 3; ++i) {
        for (int packet = 0; packet < 5; ++packet) {
            client->Send(1, true, data);
            server->Send(1, true, data);
        }
        for (int packet = 0; packet < 5; ++packet) {
            ASSERT_EQ(Next(*server).data.size(), data.size());
            ASSERT_EQ(Next(*client).data.size(), data.size());
        }
        // The first round passes at the old address, the other two after a move.
        relay.movesClients = true;
    }
    EXPECT_LE(relay.largest, 1200u);
}

} // namespace
