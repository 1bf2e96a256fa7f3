#pragma once

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cstdint>
#include <thread>
#include <vector>

// A proxy's gateway on the loopback that gives everybody the same answer, as long as it stands.
class ProxyGateway {
public:
    explicit ProxyGateway(std::vector<std::uint8_t> answer) : _listener(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(_listener, reinterpret_cast<sockaddr*>(&address), size);
        listen(_listener, 8);
        getsockname(_listener, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        _thread = std::thread([this, answer = std::move(answer)] {
            for (int client; (client = accept(_listener, nullptr, nullptr)) >= 0; close(client)) {
                if (recv(client, request.data(), request.size(), MSG_WAITALL) == 6)
                    send(client, answer.data(), answer.size(), MSG_NOSIGNAL);
            }
        });
    }
    ~ProxyGateway() {
        shutdown(_listener, SHUT_RDWR);
        _thread.join();
        close(_listener);
    }

    int port = 0;
    std::array<std::uint8_t, 6> request{}; // the last one; to be read once it was answered

private:
    int _listener;
    std::thread _thread;
};
