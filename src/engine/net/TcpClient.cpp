#include "engine/net/TcpClient.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <optional>

namespace Engine {

namespace {

std::optional<sockaddr_in> Lookup(std::string_view host) {
    addrinfo wanted{};
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(std::string(host).c_str(), nullptr, &wanted, &found) != 0 || !found)
        return std::nullopt;
    const sockaddr_in address = *reinterpret_cast<const sockaddr_in*>(found->ai_addr);
    freeaddrinfo(found);
    return address;
}

} // namespace

std::string TcpClient::Resolve(std::string_view host) {
    char text[INET_ADDRSTRLEN] = {};
    const std::optional<sockaddr_in> address = Lookup(host);
    return address && inet_ntop(AF_INET, &address->sin_addr, text, sizeof text) ? text : std::string();
}

TcpClient::~TcpClient() {
    if (_socket >= 0)
        close(_socket);
}

bool TcpClient::Connect(std::string_view host, int port) {
    std::optional<sockaddr_in> address = Lookup(host);
    if (!address)
        return false;
    address->sin_port = htons(static_cast<std::uint16_t>(port));
    {
        std::lock_guard lock(_mutex);
        if (_isAborted || _socket >= 0)
            return false;
        _socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    }
    // The time to send counts for connecting, too.
    const timeval time{_timeoutMs / 1000, _timeoutMs % 1000 * 1000};
    setsockopt(_socket, SOL_SOCKET, SO_SNDTIMEO, &time, sizeof time);
    setsockopt(_socket, SOL_SOCKET, SO_RCVTIMEO, &time, sizeof time);
    return connect(_socket, reinterpret_cast<const sockaddr*>(&*address), sizeof *address) == 0;
}

bool TcpClient::Send(std::span<const std::uint8_t> data) {
    while (!data.empty()) {
        const ssize_t sent = send(_socket, data.data(), data.size(), MSG_NOSIGNAL);
        if (sent <= 0)
            return false;
        data = data.subspan(static_cast<std::size_t>(sent));
    }
    return true;
}

std::size_t TcpClient::Receive(std::span<std::uint8_t> buffer) {
    const ssize_t received = recv(_socket, buffer.data(), buffer.size(), 0);
    return received > 0 ? static_cast<std::size_t>(received) : 0;
}

void TcpClient::Abort() {
    std::lock_guard lock(_mutex);
    _isAborted = true;
    if (_socket >= 0)
        shutdown(_socket, SHUT_RDWR);
}

} // namespace Engine
