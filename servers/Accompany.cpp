#include "servers/Accompany.h"

#include "engine/base/Log.h"
#include "engine/device/Ports.h"
#include "engine/device/Storage.h"
#include "engine/world/World.h"
#include "servers/LocalServers.h"
#include "servers/Seat.h"

#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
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

// Who opens the game twice has two clients at the first one's servers. Gives the port of these once they have ended; 0
// when there were none.
int WaitAsGuest(Seat& seat) {
    int port = 0;
    while (!seat.Take()) {
        if (!port && (port = seat.Port()))
            TellAddress(port);
        std::this_thread::sleep_for(std::chrono::milliseconds(port ? 100 : 5));
    }
    return port;
}

int Serve(const Seat& seat, int port, bool tellsAddress, pid_t parent) {
    std::signal(SIGHUP, [](int) { isAlone = 1; });
    FollowInto(parent);
    WebSocketServer sockets(port);
    if (tellsAddress)
        TellAddress(port); // the client starts while accounts and configuration are read
    LocalServers servers(sockets, LocalServers::Accounts::Kept);
    while (!isAlone || seat.HasGuests())
        servers.Step();
    return 0;
}

} // namespace

int Accompany(pid_t client) {
    std::signal(SIGINT, SIG_IGN); // Ctrl+C reaches the client, too, and he needs the servers to the end
    std::signal(SIGHUP, SIG_DFL); // which tells of the client's end, and may come ignored, as by nohup
    FollowInto(client);
    Seat seat(DataFolder());
    const int known = WaitAsGuest(seat), port = known ? known : Engine::FreePort();
    seat.TellPort(port);
    const pid_t self = ::getpid();
    int shortLives = 0;
    for (bool isFirst = true;; isFirst = false) {
        const auto start = std::chrono::steady_clock::now();
        const pid_t servers = ::fork();
        if (servers == 0)
            return Serve(seat, port, isFirst && !known, self);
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
