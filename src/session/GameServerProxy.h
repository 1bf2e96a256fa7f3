#pragma once

#include "core/frame/Singletons.h"
#include "engine/base/Function.h"

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string_view>
#include <vector>

namespace Game {

// Asks a proxy's gateway for the port that leads to a battle server. The gateway is asked on a thread of its own; one
// of the callbacks follows, within five seconds, on the main thread.
class GameServerProxy : public Utils::SingletonCrossSceneAutoCreate<GameServerProxy> {
    REFLECTED(GameServerProxy)

public:
    GameServerProxy();
    ~GameServerProxy() override;

    void RetrieveProxyPort(std::string_view gameServerIp, int gameServerPort, std::string_view proxyIp,
                           int proxyGatewayPort, Engine::Function<void(int)> success, Engine::Function<void()> failure);

    // The question as the gateway reads it. None when the address is not IPv4 text.
    static std::optional<std::array<std::uint8_t, 6>> ConvertToBytes(std::string_view ip, int port);

    void Update() override;

private:
    struct Exchange;
    struct Query;

    static void HandleQuery(Exchange& exchange, std::mutex& lock);

    std::vector<std::unique_ptr<Query>> _queries;
    std::shared_ptr<std::mutex> _lock; // held while a gateway is asked: one at a time
};

} // namespace Game
