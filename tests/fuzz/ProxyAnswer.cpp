/*
 * Asks a local gateway for a proxy's port and checks the answer against the input's bytes.
 */
#include "engine/TestWorld.h"
#include "session/GameServerProxy.h"
#include "session/ProxyGateway.h"

#include <chrono>
#include <optional>
#include <thread>

using Game::GameServerProxy;

// What a proxy's gateway answers: the port's two bytes, too few or too many.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static TestWorld world;
    const ProxyGateway gateway({data, data + size});
    std::optional<int> port;
    GameServerProxy::Instance()->RetrieveProxyPort(
        "10.0.0.5", 7777, "127.0.0.1", gateway.port, [&](int answer) { port = answer; }, [&] { port = -1; });
    // Either callback fills the port, which ends the wait.
    while (!port) {
        world.Step(0.001);
        std::this_thread::sleep_for(std::chrono::microseconds(50));
    }
    // The low byte comes first: 97 and 30 give 7777. Bytes after the second don't count.
    if (*port != (size < 2 ? -1 : data[0] | data[1] << 8))
        std::abort();
    world.ForgetLog();
    return 0;
}
