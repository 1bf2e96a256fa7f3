/*
 * Runs a server and a client against each other over an in-memory network and injects one packet
 * per input. The Session is built on the first input that isn't empty and then kept, so each
 * packet meets the state that earlier ones left.
 */
#include "battle_net/MemoryNetwork.h"
#include "battle_net/TestMatch.h"
#include "engine/base/Log.h"

REFLECT(TestTrigger, Vexnet::AbstractTriggerComponent)

namespace {

// A server and a client in the middle of a match.
class Session {
public:
    Session() {
        Engine::Log::SetMinimumLevel(Engine::LogLevel::Error);
        {
            Engine::World::Scope scope(server.world);
            network.Use();
            server.Start();
            Vexnet::NetworkEnviroment::Server().InitHost(serverPort, 64);
        }
        {
            Engine::World::Scope scope(client.world);
            network.Use();
            client.Start();
            client.Connect(serverPort);
            clientPort = Vexnet::NetworkEnviroment::Client().Port();
        }
        for (int i = 0; i < 100; ++i)
            Step();
    }

    void Step() {
        for (TestSide* side : {&server, &client}) {
            Engine::World::Scope scope(side->world);
            side->Step();
            // Time moves on by 15 after each side, so by 30 per Step and by 3000 in the
            // constructor's 100 steps.
            network.Advance(15);
        }
    }

    static constexpr int serverPort = 7;
    MemoryNetwork network{1};
    TestSide server{Vexnet::NetworkType::Server}, client{Vexnet::NetworkType::Client};
    int clientPort = 0;
};

} // namespace

// The first byte says which end gets the packet that follows.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0)
        return 0;
    static Session session;
    // A first byte of 2 picks the server, 3 the client; an input of one byte injects an empty
    // packet.
    session.network.Inject(data[0] % 2 == 0 ? Session::serverPort : session.clientPort, {data + 1, data + size});
    session.Step();
    return 0;
}
