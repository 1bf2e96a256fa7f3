#include "servers/LocalServers.h"

#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/world/Time.h"
#include "servers/meta/Inhabitants.h"

#include <algorithm>
#include <cmath>
#include <exception>
#include <random>
#include <utility>

LocalServers::LocalServers(WebSocketServer& sockets, Accounts accounts)
    : _scope(_world), _sockets(sockets), battles(meta) {
    meta.random.Seed(std::random_device()());
    Engine::Random::Rules().Seed(meta.random.Next()); // for what is drawn before a match
    meta.isForTests = accounts == Accounts::Forgotten;
    meta.hasRoom = [this] {
        constexpr std::chrono::milliseconds usual(100);
        return battles.Running() == 0 || Clock::now() - _nextStep < usual;
    };
    battles.givesTimeToRead = true;
    if (accounts == Accounts::Kept)
        _ledger.emplace(meta);
    if (meta.Players().empty())
        AddInhabitants(meta);
}

LocalServers::~LocalServers() {
    for (const auto& [number, client] : _clients)
        meta.Closed(client.connection); // so that rewards wait in the inbox
    battles.EndZombies();
    if (_ledger)
        _ledger->Keep();
}

void LocalServers::Step() {
    if (_leaving.empty())
        Serve();
    if (!_leaving.empty() || !_mail.empty())
        Deliver();
    Play();
}

void LocalServers::Serve() {
    constexpr std::chrono::milliseconds longestSleep(100);
    using std::chrono::ceil, std::chrono::milliseconds;
    Receive(!_mail.empty()      ? milliseconds(0)
            : battles.IsEmpty() ? longestSleep
                                : ceil<milliseconds>(_nextStep - Clock::now()));
    PassTime();
    DropSilentClients();
    if (_trial)
        EndTrial();
}

// The battles go on as far as a turn has time for it, so that nobody waits for an answer. Where that is too little for
// all of them, they run slower.
void LocalServers::Play() {
    constexpr std::chrono::milliseconds battleStep(15), turn(10);
    const Clock::time_point now = Clock::now();
    _nextStep = std::max(_nextStep, now - std::chrono::seconds(1));
    while (_nextStep <= Clock::now() && Clock::now() < now + turn)
        if (battles.StepNext())
            _nextStep += battleStep;
}

void LocalServers::Offer(Meta::DataPatch newest, AccountServer::Texts texts,
                         Engine::Function<void(const std::string& problem)> told) {
    if (const auto before = std::exchange(_onTried, std::move(told)))
        before("another one was offered meanwhile");
    _trial = nullptr;
    _trial = std::make_unique<Trial>(meta, std::move(newest), std::move(texts));
}

void LocalServers::EndTrial() {
    std::optional<std::string> problem = _trial->Outcome();
    if (!problem)
        return;
    if (problem->empty() && !meta.Configure(_trial->Newest(), _trial->NewestTexts()))
        problem = "it can't be read";
    _trial = nullptr;
    std::exchange(_onTried, {})(*problem);
}

// The time goes on by itself when somebody moves the machine's clock. Where that stays for a while, it follows.
void LocalServers::PassTime() {
    using Seconds = std::chrono::duration<double>;
    constexpr std::chrono::minutes patience(1);
    const Clock::time_point now = Clock::now();
    _world.Step(Seconds(now - std::exchange(_steppedAt, now)).count());
    const double ahead = Seconds(std::chrono::system_clock::now().time_since_epoch()).count() - Engine::Time::UtcNow();
    if (std::abs(ahead) < 1)
        _agreedAt = now;
    if (now - _agreedAt < patience)
        return meta.Live();
    meta.FollowClock(ahead);
}

// Takes in what the clients did. Waits so long for the first; whoever asks without end leaves time for the battles.
void LocalServers::Receive(std::chrono::milliseconds longest) {
    using enum WebSocketServer::Happening::Kind;
    constexpr std::chrono::milliseconds turn(8);
    for (const auto end = Clock::now() + std::max(longest, {}) + turn; Clock::now() < end; longest = {}) {
        const WebSocketServer::Happening next = _sockets.Receive(longest);
        switch (next.kind) {
        case Nothing:
            return;
        case Opened:
            Open(next.client);
            break;
        case Message:
            meta.Reached(_clients[next.client].connection, next.reached);
            Answer(next.client, next.data);
            break;
        case Closed:
            meta.Reached(_clients[next.client].connection, next.reached);
            meta.Closed(_clients[next.client].connection);
            _clients.erase(next.client);
            break;
        }
    }
}

void LocalServers::Open(int client) {
    const auto send = [this, client](std::vector<std::uint8_t> frame) {
        _mail.push_back([this, client, frame = std::move(frame)] { _sockets.Send(client, frame); });
    };
    const auto close = [this, client](int code, const std::string& reason) {
        _mail.push_back([this, client, code, reason] { _sockets.Close(client, code, reason); });
    };
    _clients[client] = {.connection = meta.Open({.send = send, .close = close}), .heardAt = Clock::now()};
}

// One client's mistake ends his connection, not the others'.
void LocalServers::Answer(int client, const std::vector<std::uint8_t>& request) {
    _clients[client].heardAt = Clock::now();
    try {
        meta.Receive(_clients[client].connection, request);
    } catch (const std::exception& fault) {
        Engine::Log::Error("A client's connection is closed: {0}", fault.what());
        _sockets.Close(client, 1002, fault.what());
    }
}

// A client says something each second. One that was stopped keeps its player from coming back with another.
void LocalServers::DropSilentClients() {
    constexpr std::chrono::seconds patience(30);
    for (const auto& [number, client] : _clients)
        if (Clock::now() - client.heardAt > patience)
            _sockets.Drop(number);
}

// Where many have changed at once, as with a new day, the battles go on before all of them are kept.
void LocalServers::Deliver() {
    constexpr std::chrono::milliseconds turn(10);
    if (_leaving.empty())
        _leaving = std::exchange(_mail, {});
    if (_ledger && !_ledger->KeepPart(turn))
        return;
    for (const auto& send : std::exchange(_leaving, {}))
        send();
}
