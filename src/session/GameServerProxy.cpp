/*
 * Finds out, without holding up the main thread, through which port of a proxy a battle server is
 * reached. RetrieveProxyPort packs the server's address into six bytes and starts a detached
 * thread, which asks the gateway and leaves a port or an error in the shared Exchange. Update
 * polls the queries and calls one callback for each, on the thread that runs Update. The Exchange
 * is shared because a query may be given up while its thread still works on it.
 */
#include "session/GameServerProxy.h"

#include "engine/base/Log.h"
#include "engine/net/TcpClient.h"
#include "engine/world/Time.h"

#include <atomic>
#include <charconv>
#include <string>
#include <thread>

namespace Game {

REFLECT(GameServerProxy, Engine::Component)

// Shared by the main thread and the one that asks, either of which may be the last to need it.
struct GameServerProxy::Exchange {
    std::array<std::uint8_t, 6> request;
    std::string proxyIp;
    int proxyGatewayPort;
    Engine::TcpClient client{3000};
    // The thread's results, to be read once it has finished.
    std::optional<int> port;
    std::string error;
    // Set last by the thread; until it is seen as true, the main thread must not touch port or
    // error.
    std::atomic<bool> isFinished = false;
};

struct GameServerProxy::Query {
    Engine::Function<void(int)> success;
    Engine::Function<void()> failure;
    std::shared_ptr<Exchange> exchange; // none when there was nothing to ask
    float timer = 0;
};

// Shared with the threads, which may still hold the mutex after this object is gone.
GameServerProxy::GameServerProxy() : _lock(std::make_shared<std::mutex>()) {}

GameServerProxy::~GameServerProxy() {
    // The threads aren't joined; each keeps its own share of the exchange. Callbacks of queries
    // still open are not called.
    for (const auto& query : _queries)
        if (query->exchange)
            query->exchange->client.Abort();
}

std::optional<std::array<std::uint8_t, 6>> GameServerProxy::ConvertToBytes(std::string_view ip, int port) {
    std::array<std::uint8_t, 6> bytes{};
    const char* at = ip.data();
    const char* const end = at + ip.size();
    for (std::size_t i = 0; i < 4; ++i) {
        if (i > 0 && (at == end || *at++ != '.'))
            return std::nullopt;
        const auto [next, error] = std::from_chars(at, end, bytes[i]);
        if (error != std::errc())
            return std::nullopt;
        at = next;
    }
    if (at != end)
        return std::nullopt;
    // Low byte first: 8080 is 0x1F90 and becomes 0x90, 0x1F. The answer's port is put together in
    // the same order.
    bytes[4] = static_cast<std::uint8_t>(port);
    bytes[5] = static_cast<std::uint8_t>(port >> 8);
    return bytes;
}

void GameServerProxy::RetrieveProxyPort(std::string_view gameServerIp, int gameServerPort, std::string_view proxyIp,
                                        int proxyGatewayPort, Engine::Function<void(int)> success,
                                        Engine::Function<void()> failure) {
    Engine::Log::Info("Retrieving proxy port...");
    auto query = std::make_unique<Query>(std::move(success), std::move(failure));
    if (const auto request = ConvertToBytes(gameServerIp, gameServerPort)) {
        query->exchange = std::make_shared<Exchange>(*request, std::string(proxyIp), proxyGatewayPort);
        // Captures shares instead of this, so the thread never reaches into the component.
        std::thread([exchange = query->exchange, lock = _lock] { HandleQuery(*exchange, *lock); }).detach();
    } else {
        Engine::Log::Error("A proxy can't lead to the battle server at {0}", gameServerIp);
    }
    // A refused address is queued too, without an exchange, so its failure callback comes from
    // Update and not from inside this call.
    _queries.push_back(std::move(query));
}

void GameServerProxy::HandleQuery(Exchange& exchange, std::mutex& lock) {
    // Held until the answer is in, while the query's timer already runs during the wait for a
    // turn.
    std::lock_guard turn(lock);
    std::array<std::uint8_t, 2> answer{};
    if (!exchange.client.Connect(exchange.proxyIp, exchange.proxyGatewayPort) ||
        !exchange.client.Send(exchange.request))
        exchange.error = "The proxy's gateway can't be reached";
    else if (exchange.client.Receive(answer) != answer.size())
        exchange.error = "Failed to read 2-byted proxy port";
    else
        exchange.port = answer[0] | answer[1] << 8;
    // The release pairs with the acquire in Update and makes the port or error written above
    // visible there.
    exchange.isFinished.store(true, std::memory_order_release);
}

void GameServerProxy::Update() {
    constexpr float patience = 5;
    // A callback may ask anew.
    for (std::size_t i = 0; i < _queries.size();) {
        Query& query = *_queries[i];
        query.timer += Engine::Time::DeltaTime();
        const bool isFinished = !query.exchange || query.exchange->isFinished.load(std::memory_order_acquire);
        if (!isFinished && query.timer <= patience) {
            ++i;
            continue;
        }
        // Taken out before its callback runs, as that may append to the vector. The index stays,
        // because the next query has moved into this place.
        const std::unique_ptr<Query> done = std::move(_queries[i]);
        _queries.erase(_queries.begin() + static_cast<std::ptrdiff_t>(i));
        if (isFinished && done->exchange && done->exchange->port) {
            Engine::Log::Info("Proxy port retrieved: {0}", *done->exchange->port);
            done->success(*done->exchange->port);
            continue;
        }
        if (!isFinished)
            done->exchange->client.Abort();
        else if (done->exchange)
            Engine::Log::Error("{0}", done->exchange->error);
        done->failure();
    }
}

} // namespace Game
