#include "engine/net/UdpPing.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstring>

namespace Engine {

UdpPing UdpPing::Send(const std::string& address, std::uint16_t port, std::string_view question,
                      std::string_view answer, int timeoutMs, const std::atomic<bool>& isCanceled) {
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    UdpPing ping;
    const auto finish = [&](int errorCode, std::string error) {
        ping.waited = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count();
        ping.errorCode = errorCode;
        ping.error = std::move(error);
        if (ping.error.empty())
            ping.milliseconds = ping.waited;
        return ping;
    };
    const auto fail = [&] {
        const int code = errno;
        return finish(code, std::strerror(code));
    };
    sockaddr_in other{};
    other.sin_family = AF_INET;
    other.sin_port = htons(port);
    if (inet_pton(AF_INET, address.c_str(), &other.sin_addr) != 1)
        return finish(EINVAL, "Not an address");
    const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (socket < 0)
        return fail();
    const struct Closer {
        ~Closer() { ::close(socket); }
        int socket;
    } closer{socket};
    constexpr timeval time{0, 50'000}; // after which it looks whether anybody still waits
    setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &time, sizeof time);
    // A connected socket hears nobody else.
    if (::connect(socket, reinterpret_cast<const sockaddr*>(&other), sizeof other) != 0 ||
        ::send(socket, question.data(), question.size(), 0) < 0)
        return fail();
    char buffer[64];
    ssize_t size = -1;
    do
        size = ::recv(socket, buffer, sizeof buffer, 0);
    while (size < 0 && errno == EAGAIN && !isCanceled && Clock::now() - start < std::chrono::milliseconds(timeoutMs));
    if (size < 0)
        return fail();
    return finish(0, std::string_view(buffer, static_cast<std::size_t>(size)) == answer ? "" : "Unexpected response");
}

} // namespace Engine
