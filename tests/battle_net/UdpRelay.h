/*
 * Forwards UDP packets on the loopback interface between clients and one server port, and drops a
 * random share of them. A thread of its own polls the front socket, to which clients send, and one
 * back socket for each client port, so the server can tell clients apart and its answers find
 * their way back. Tests steer and observe it through the public atomics, while the map of sockets
 * and the random numbers belong to the thread until it has been joined.
 */
#pragma once

#include "engine/base/Random.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <thread>
#include <vector>

// Stands between clients and a server on this machine and loses some of their packets.
class UdpRelay {
public:
    UdpRelay(int serverPort, float loss) : _serverPort(serverPort), _loss(loss), _front(Open()) {
        // Started in the body, when all members exist, because Run reads some that are declared
        // after _front.
        _thread = std::thread([this] { Run(); });
    }
    ~UdpRelay() {
        // Run looks at the flag at least after each poll, which waits 5 ms at most. The sockets
        // may be closed only after the join, or the thread could still use them.
        _isStopping = true;
        _thread.join();
        ::close(_front);
        for (const auto& [port, socket] : _backs)
            ::close(socket);
    }

    int Port() const { return PortOf(_front); }
    std::atomic<bool> isCut = false;        // nothing passes
    std::atomic<bool> movesClients = false; // the server sees the next packets come from other ports
    std::atomic<std::size_t> largest = 0;   // packet that came here, in bytes

private:
    static sockaddr_in Local(int port) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        return address;
    }
    static int Open() {
        const int socket = ::socket(AF_INET, SOCK_DGRAM, 0);
        // Port 0 lets the system choose a free one, which PortOf reads back.
        const sockaddr_in address = Local(0);
        ::bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address);
        return socket;
    }
    static int PortOf(int socket) {
        sockaddr_in address{};
        socklen_t size = sizeof address;
        ::getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
        return ntohs(address.sin_port);
    }

    void Pass(int from, int to, int port, const char* data, ssize_t size) {
        // Both directions come through here, so a request and its answer each run the risk of
        // being lost.
        if (isCut || _random.Value() < _loss)
            return;
        const sockaddr_in address = Local(port);
        ::sendto(to, data, static_cast<std::size_t>(size), 0, reinterpret_cast<const sockaddr*>(&address),
                 sizeof address);
    }

    void Run() {
        char data[2048];
        while (!_isStopping) {
            // The exchange reads and clears the flag at once, so one request moves the clients
            // once. New sockets are opened when the clients next send.
            if (movesClients.exchange(false)) {
                for (const auto& [port, socket] : _backs)
                    ::close(socket);
                _backs.clear();
            }
            std::vector<pollfd> sockets{{_front, POLLIN, 0}};
            // Runs parallel to sockets. The 0 stands beside the front socket and is not read.
            std::vector<int> clients{0};
            for (const auto& [port, socket] : _backs) {
                sockets.push_back({socket, POLLIN, 0});
                clients.push_back(port);
            }
            ::poll(sockets.data(), sockets.size(), 5);
            for (std::size_t i = 0; i < sockets.size(); ++i) {
                if (!(sockets[i].revents & POLLIN))
                    continue;
                sockaddr_in sender{};
                socklen_t length = sizeof sender;
                const ssize_t size =
                    ::recvfrom(sockets[i].fd, data, sizeof data, 0, reinterpret_cast<sockaddr*>(&sender), &length);
                if (size <= 0)
                    continue;
                // Counted before Pass decides, so lost packets count too, in both directions.
                largest = std::max<std::size_t>(largest, static_cast<std::size_t>(size));
                if (i > 0) {
                    Pass(sockets[i].fd, _front, clients[i], data, size);
                    continue;
                }
                // A port not seen before gets 0 from the map, which here means that it has no
                // socket yet. A new socket is first polled in the next round.
                int& back = _backs[ntohs(sender.sin_port)];
                if (back == 0)
                    back = Open();
                Pass(_front, back, _serverPort, data, size);
            }
        }
    }

    int _serverPort;
    float _loss;
    int _front;
    std::map<int, int> _backs; // a socket towards the server for each client's port
    Engine::Random _random{3};
    std::atomic<bool> _isStopping = false;
    std::thread _thread;
};
