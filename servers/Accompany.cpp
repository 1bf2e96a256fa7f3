#include "servers/Accompany.h"

#include "engine/base/Log.h"
#include "engine/device/Ports.h"
#include "engine/device/Storage.h"
#include "engine/net/WebSocket.h"
#include "engine/world/World.h"
#include "meta/messages/SessionMessages.h"
#include "servers/LocalServers.h"
#include "servers/Seat.h"

#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <functional>
#include <string>
#include <thread>

namespace {

volatile std::sig_atomic_t isAlone = 0;

// The system sends the signal when the parent ends, however that comes.
void FollowInto(pid_t parent) {
    ::prctl(PR_SET_PDEATHSIG, SIGHUP);
    if (::getppid() != parent)
        std::raise(SIGHUP);
}

std::string DataFolder() {
    Engine::World world;
    const Engine::World::Scope scope(world);
    return Engine::Storage::Folder();
}

void TellAddress(int port) {
    std::printf("ws://127.0.0.1:%d\n", port);
    std::fflush(stdout);
}

bool HearFrom(int port) {
    constexpr std::chrono::seconds patience(8); // they may be at the loading of a level
    Engine::World world;
    const Engine::World::Scope scope(world);
    Engine::WebSocket line("ws://127.0.0.1:" + std::to_string(port) + "/");
    for (const auto end = std::chrono::steady_clock::now() + patience; std::chrono::steady_clock::now() < end;) {
        if (line.State() == Engine::WebSocket::ReadyState::Closed)
            line.Connect();
        const Engine::WebSocket::Event event = line.Receive();
        if (event.kind == Engine::WebSocket::Event::Kind::Message)
            return true;
        if (event.kind == Engine::WebSocket::Event::Kind::Opened) {
            Meta::PingRequest ping;
            ping.id = 1;
            line.Send(ping.Serialize());
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return false;
}

// In a process of its own, as the question takes threads and this one is yet to divide.
bool DoServersAnswer(int port) {
    const pid_t asker = ::fork();
    if (asker == 0)
        ::_exit(HearFrom(port) ? 0 : 1);
    int end = 0;
    return ::waitpid(asker, &end, 0) == asker && WIFEXITED(end) && WEXITSTATUS(end) == 0;
}

// The same for each start where it is free, so that games whose servers were killed find the next ones.
int UsualPort(const std::string& folder) {
    constexpr int first = 20'000, count = 10'000; // which the system gives to nobody by itself
    return Engine::FreePort(first + static_cast<int>(std::hash<std::string>()(folder) % count));
}

// Who opens the game twice has two clients at the first one's servers, unless these hang: they are ended then. Gives
// the port of those that were there, with which the clients of all others go on; 0 when there were none.
int WaitAsGuest(Seat& seat, bool& isAddressTold) {
    int known = 0;
    while (!seat.Take()) {
        if (const int port = isAddressTold ? 0 : seat.Port()) {
            known = port;
            isAddressTold = DoServersAnswer(port);
            if (isAddressTold)
                TellAddress(port);
            else if (const int processes = seat.Processes())
                ::kill(-processes, SIGKILL);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(isAddressTold ? 100 : 5));
    }
    return known;
}

int Serve(const Seat& seat, int port, bool tellsAddress, pid_t parent) {
    constexpr unsigned longestStep = 30; // seconds
    std::signal(SIGHUP, [](int) {
        isAlone = 1;
        ::alarm(longestStep); // ends them where they hang
    });
    FollowInto(parent);
    WebSocketServer sockets(port);
    if (tellsAddress)
        TellAddress(port); // the client starts while accounts and configuration are read
    LocalServers servers(sockets, LocalServers::Accounts::Kept);
    while (!isAlone || seat.HasGuests()) {
        if (isAlone)
            ::alarm(longestStep);
        servers.Step();
    }
    return 0;
}

} // namespace

int Accompany(pid_t client) {
    ::setpgid(0, 0);              // Ctrl+C and Ctrl+Z are for the client, who needs the servers to the end
    std::signal(SIGHUP, SIG_DFL); // which tells of the client's end, and may come ignored, as by nohup
    FollowInto(client);
    const std::string folder = DataFolder();
    Seat seat(folder);
    bool isAddressTold = false;
    const int known = WaitAsGuest(seat, isAddressTold), port = known ? known : UsualPort(folder);
    const pid_t self = ::getpid();
    seat.TellOwner(port, self);
    int shortLives = 0;
    for (bool isFirst = true;; isFirst = false) {
        const auto start = std::chrono::steady_clock::now();
        const pid_t servers = ::fork();
        if (servers == 0)
            return Serve(seat, port, isFirst && !isAddressTold, self);
        int end = 0;
        if (::waitpid(servers, &end, 0) != servers || !WIFSIGNALED(end))
            return 0;
        shortLives = std::chrono::steady_clock::now() - start < std::chrono::seconds(10) ? shortLives + 1 : 0;
        if (shortLives == 3) {
            Engine::Log::Error("The servers crash again and again: ./play --offline opens the game without them");
            return 1;
        }
        Engine::Log::Warning("The servers have crashed and begin anew");
    }
}
