#pragma once

#include "engine/world/WallClock.h"
#include "engine/world/World.h"
#include "servers/WebSocketServer.h"
#include "servers/battle/Battles.h"
#include "servers/meta/AccountServer.h"
#include "servers/meta/Ledger.h"
#include "servers/trial/Trial.h"

#include <chrono>
#include <cstddef>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// A meta server and battle servers behind these sockets, in a world whose time is that of the machine.
class LocalServers {
public:
    // When they end. Servers that forget are there to test, and obey cheats.
    enum class Accounts { Forgotten, Kept };

    LocalServers(WebSocketServer& sockets, Accounts accounts);
    ~LocalServers();

    // Waits a little for something to do, and does it.
    void Step();

    // A newer configuration counts once it has been tried, while everybody plays on. The call hears what is wrong with
    // it; nothing where it counts from now on.
    void Offer(Meta::DataPatch newest, AccountServer::Texts texts,
               Engine::Function<void(const std::string& problem)> told);

private:
    using Clock = Engine::WallClock;
    struct Client {
        int connection = 0; // the meta server's number
        Clock::time_point heardAt;
    };

    void Serve();
    void PassTime();
    void Receive(std::chrono::milliseconds longest);
    void Open(int client);
    void Answer(int client, const std::vector<std::uint8_t>& request);
    void DropSilentClients();
    void EndTrial();
    void Deliver();
    void Play();

    Engine::World _world;
    Engine::World::Scope _scope;
    WebSocketServer& _sockets;
    std::map<int, Client> _clients;
    std::vector<std::function<void()>> _mail, _leaving; // what clients are told once it is kept, and is being kept
    Clock::time_point _nextStep;                        // of the battles
    Clock::time_point _steppedAt = Clock::now(), _agreedAt = _steppedAt; // with the machine's clock

public:
    AccountServer meta;
    Battles battles;

private:
    std::optional<Ledger> _ledger;
    std::unique_ptr<Trial> _trial; // of a newer configuration
    Engine::Function<void(const std::string& problem)> _onTried;
};
