// A meta server and battle servers on the loopback: for whoever plays on this machine, and for trying everything online
// by hand.
#include "engine/assets/Assets.h"
#include "engine/assets/ContentFolder.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"
#include "engine/world/World.h"
#include "meta/MessageTypes.h"
#include "servers/WebSocketServer.h"
#include "servers/battle/Battles.h"
#include "servers/meta/Inhabitants.h"
#ifndef RELEASE_VERSION
#include "devtools/meta_mock/Mocks.h"
#endif

#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <fstream>
#include <iostream>
#include <random>
#include <sstream>

namespace {

constexpr const char* usage = "usage: servers [--with PROCESS]\n"
                              "Runs a meta server and battle servers on this device until Ctrl+C.\n"
                              "  --with PROCESS   end with the one that started them, and print the address alone\n";
constexpr const char* help = "Type a line to interfere, with a request's name from the protocol, such as BuyHat:\n"
                             "  refuse REQUEST RESULT   the next one is refused with that number\n"
                             "  stall REQUEST           its answer waits for \"release\"\n"
                             "  drop REQUEST            it gets no answer\n"
                             "  advance SECONDS         the server's clock goes on\n"
                             "  money AMOUNT            for everybody who is online, of each currency\n"
                             "  rating NUMBER           everybody who is online then has that\n"
                             "  experience NUMBER       the same; 100000 is enough for all goods\n"
                             "  level NUMBER            the next matches are played there; 0: each in its turn\n"
                             "  push EVENT              of content/devtools/mocks/, to everybody who is online\n"
                             "  configuration FILE      a data patch for whoever logs in from now on\n";

volatile std::sig_atomic_t stopRequested = 0;

std::optional<Meta::RequestType> RequestOf(const std::string& name) {
    const auto value = Engine::TypeOf<Meta::RequestType>::value->EnumValue(name);
    return value ? std::optional(static_cast<Meta::RequestType>(*value)) : std::nullopt;
}

template <class Call>
void ChangeEverybody(AccountServer& server, Call change) {
    for (ServedPlayer& player : server.Players())
        if (player.IsOnline()) {
            change(player.account);
            server.Tell(player);
        }
}

void GiveMoney(Meta::Account& account, std::int64_t amount) {
    account.softCurrency += amount;
    account.hardCurrency += amount;
    account.eventCurrency += amount;
    account.totalEventCurrency += amount;
}

// False for an unknown event, and in release builds.
bool Push(AccountServer& server, const std::string& name) {
#ifndef RELEASE_VERSION
    if (const auto* event = Engine::Assets::Load<Meta::Mock::AbstractEventContainer>("devtools/mocks/" + name)) {
        server.PushToAll(*static_cast<const Meta::AbstractEvent*>(event->GetData().Get()));
        return true;
    }
#endif
    return false;
}

// False without such a file.
bool Offer(AccountServer& server, const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    if (text.empty())
        return false;
    server.configuration = {.sha1 = std::to_string(std::hash<std::string>()(text)), .data = {text.begin(), text.end()}};
    return true;
}

std::uint32_t Natural(const std::string& number) {
    return static_cast<std::uint32_t>(std::max(0, std::atoi(number.c_str())));
}

// False for a line that can't be understood.
bool Obey(AccountServer& server, const std::string& line) {
    std::istringstream words(line);
    std::string order, object;
    int number = 0;
    words >> order >> object >> number;
    const auto request = RequestOf(object);
    if (order == "refuse" && request)
        server.Interfere(*request, {.result = number});
    else if (order == "stall" && request)
        server.Interfere(*request, {.isStalled = true});
    else if (order == "drop" && request)
        server.Interfere(*request, {.isDropped = true});
    else if (order == "release")
        server.Release();
    else if (order == "advance")
        server.Advance(std::atof(object.c_str()));
    else if (order == "money")
        ChangeEverybody(server, [&](Meta::Account& account) { GiveMoney(account, std::atoll(object.c_str())); });
    else if (order == "rating")
        ChangeEverybody(server, [&](Meta::Account& account) { account.rating = Natural(object); });
    else if (order == "experience")
        ChangeEverybody(server, [&](Meta::Account& account) { account.experience = Natural(object); });
    else if (order == "level")
        server.nextLevel = Data::LevelId(std::atoi(object.c_str()));
    else
        return (order == "push" && Push(server, object)) || (order == "configuration" && Offer(server, object));
    return true;
}

std::optional<std::string> TypedLine() {
    pollfd input{.fd = STDIN_FILENO, .events = POLLIN};
    std::string line;
    return ::poll(&input, 1, 0) > 0 && (input.revents & POLLIN) && std::getline(std::cin, line) ? std::optional(line)
                                                                                                : std::nullopt;
}

// Carries the bytes between the clients' lines and the server.
class Post {
public:
    Post(AccountServer& server, WebSocketServer& sockets) : _server(server), _sockets(sockets) {}

    // Waits so long for the first that comes.
    void Carry(std::chrono::milliseconds longest) {
        using Kind = WebSocketServer::Happening::Kind;
        for (;; longest = {}) {
            const WebSocketServer::Happening next = _sockets.Receive(longest);
            switch (next.kind) {
            case Kind::Nothing:
                return;
            case Kind::Opened:
                _connections[next.client] = _server.Open(
                    {.send = [this, client = next.client](const auto& frame) { _sockets.Send(client, frame); },
                     .close =
                         [this, client = next.client](int code, const auto& reason) {
                             _sockets.Close(client, code, reason);
                         }});
                break;
            case Kind::Message:
                Receive(next);
                break;
            case Kind::Closed:
                _server.Closed(_connections[next.client]);
                _connections.erase(next.client);
                break;
            }
        }
    }

private:
    // One client's mistake ends his connection, not the others'.
    void Receive(const WebSocketServer::Happening& message) {
        try {
            _server.Receive(_connections[message.client], message.data);
        } catch (const std::exception& fault) {
            std::fprintf(stderr, "error: %s\n", fault.what());
            _sockets.Close(message.client, 1002, fault.what());
        }
    }

    AccountServer& _server;
    WebSocketServer& _sockets;
    std::map<int, int> _connections; // the server's number of each client
};

void PrintLine(Engine::LogLevel level, std::string_view text) {
    if (level != Engine::LogLevel::Info)
        std::fprintf(stderr, "%s: %.*s\n", level == Engine::LogLevel::Error ? "error" : "warning",
                     static_cast<int>(text.size()), text.data());
}

// As outside, also after the machine has slept.
void KeepTime(Engine::World& world) {
    const std::chrono::duration<double> now = std::chrono::system_clock::now().time_since_epoch();
    world.Step(std::max(0.0, now.count() - Engine::Time::UtcNow()));
}

int Run(pid_t client) {
    Engine::World world;
    Engine::World::Scope scope(world);
    WebSocketServer sockets;
    if (client)
        std::puts(sockets.Address().c_str()); // he starts meanwhile
    AccountServer server;
    server.random.Seed(std::random_device()());
    AddInhabitants(server);
    Battles battles(server);
    Post post(server, sockets);
    if (!client)
        std::printf("The servers are running. Start as many clients as you like with\n\n    ./play --meta %s\n\n%s",
                    sockets.Address().c_str(), help);

    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds step(15), longestSleep(100);
    Clock::time_point next;
    std::size_t matches = 0;
    // ./play starts the servers and becomes the client itself: however that ends, they lose their parent.
    while (!stopRequested && (!client || ::getppid() == client)) {
        post.Carry(battles.IsEmpty() ? longestSleep
                                     : std::chrono::ceil<std::chrono::milliseconds>(next - Clock::now()));
        KeepTime(world);
        server.Live();
        next = std::max(next, Clock::now() - std::chrono::seconds(1)); // after a level was loaded
        for (; Clock::now() >= next; next += step)
            battles.Step();
        if (client)
            continue;
        if (const std::size_t now = battles.Running(); now != std::exchange(matches, now))
            std::printf("Matches that are being played: %zu\n", now);
        if (const auto line = TypedLine(); line && !Obey(server, *line))
            std::fputs(help, stdout);
    }
    return 0;
}

} // namespace

int main(int count, char** words) {
    const bool hasClient = count == 3 && words[1] == std::string_view("--with");
    if (count > 1 && !hasClient) {
        const bool isAsked = words[1] == std::string_view("--help");
        std::fprintf(isAsked ? stdout : stderr, "%s%s", usage, help);
        return isAsked ? 0 : 2;
    }
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const auto stop = [](int) {
        stopRequested = 1;
    };
    std::signal(SIGTERM, stop);
    std::signal(SIGINT, hasClient ? SIG_IGN : +stop); // Ctrl+C reaches the client, too, and he needs them to the end
    Engine::Log::AddListener(PrintLine);
    if (const std::string problem = Engine::ContentFolderProblem(); !problem.empty()) {
        std::fprintf(stderr, "%s\n", problem.c_str());
        return 2;
    }
    return Run(hasClient ? std::atoi(words[2]) : 0);
}
