/*
 * Tests how the proxy client asks a gateway for the port that stands for a battle server, and how
 * it reports failure. The first two tests talk to a gateway over real sockets, so Ask() moves the
 * world's clock and sleeps in turn until an answer comes. The last one opens a bare socket that
 * says nothing, to measure how long the client waits.
 */
#include "session/GameServerProxy.h"

#include "engine/TestWorld.h"
#include "session/ProxyGateway.h"

#include <gmock/gmock.h>

#include <chrono>

using Game::GameServerProxy;
using testing::ElementsAre;

namespace {

// The port, or -1 for a failure.
std::vector<int> Ask(TestWorld& world, const ProxyGateway& gateway, std::string_view server) {
    // Collects the calls of both callbacks in one list, so that a test can see a second answer as
    // well as a wrong one.
    std::vector<int> answers;
    GameServerProxy::Instance()->RetrieveProxyPort(
        server, 7777, "127.0.0.1", gateway.port, [&](int port) { answers.push_back(port); },
        [&] { answers.push_back(-1); });
    // Ends at the first answer, or after 20'000 sleeps of a millisecond, at least twenty real
    // seconds.
    for (int i = 0; i < 20'000 && answers.empty(); ++i) {
        world.Step(0.001);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // Six seconds are longer than the wait of about five after which a request is given up, so a
    // late second answer would still be caught.
    world.Run(6);
    return answers;
}

} // namespace

TEST(GameServerProxy, TheGatewayNamesThePort) {
    TestWorld world;
    // The low byte comes first: 0x1F90 is 8080.
    const ProxyGateway gateway({0x90, 0x1F});
    EXPECT_THAT(Ask(world, gateway, "10.0.0.5"), ElementsAre(8080));
    // The four bytes of the address, then the port, low byte first: 0x1E61 is 7777.
    EXPECT_THAT(gateway.request, ElementsAre(0x0A, 0, 0, 5, 0x61, 0x1E));
}

TEST(GameServerProxy, OneAnswerForEachFailure) {
    TestWorld world;
    // One byte is half a port, so reading the second one must fail.
    const ProxyGateway silent({0x90});
    EXPECT_THAT(Ask(world, silent, "10.0.0.5"), ElementsAre(-1));
    EXPECT_THAT(world.Errors(), ElementsAre("Failed to read 2-byted proxy port"));
    // None of these is an address of four numbers from 0 to 255.
    for (const char* name : {"battle.example", "::1", "1.2.3", "1.2.3.256", "1.2.3.4.5", ""})
        EXPECT_THAT(Ask(world, silent, name), ElementsAre(-1)) << name;
}

TEST(GameServerProxy, AGatewayThatKeepsSilentIsGivenUp) {
    TestWorld world;
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    // The port stays zero, so the system picks a free one, which getsockname() then tells.
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(listener, reinterpret_cast<sockaddr*>(&address), size);
    listen(listener, 1);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    int failures = 0;
    for (int i = 0; i < 2; ++i)
        GameServerProxy::Instance()->RetrieveProxyPort("10.0.0.5", 1, "127.0.0.1", ntohs(address.sin_port), {},
                                                       [&] { ++failures; });
    // Both requests start together and must fail between 4.9 and 5.1 seconds, so neither waits for
    // the other to end.
    world.Run(4.9);
    EXPECT_EQ(failures, 0);
    world.Run(0.2);
    EXPECT_EQ(failures, 2);
    close(listener);
}
