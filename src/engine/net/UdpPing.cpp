#include "engine/net/UdpPing.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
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
    // A connected socket hears nobody else.
    if (::connect(socket, reinterpret_cast<const sockaddr*>(&other), sizeof other) != 0 ||
        ::send(socket, question.data(), question.size(), 0) < 0)
        return fail();
    constexpr std::int64_t lookEvery = 50; // milliseconds, whether anybody still waits
    pollfd heard{.fd = socket, .events = POLLIN, .revents = 0};
    int count = 0;
    std::int64_t left = timeoutMs;
    while (count == 0 && left > 0 && !isCanceled) {
        count = ::poll(&heard, 1, static_cast<int>(std::min(left, lookEvery)));
        left = timeoutMs - std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count();
    }
    if (count == 0 || (count > 0 && left <= 0))
        return finish(ETIMEDOUT, std::strerror(ETIMEDOUT));
    char buffer[64];
    const ssize_t size = count < 0 ? -1 : ::recv(socket, buffer, sizeof buffer, 0);
    if (size < 0)
        return fail();
    return finish(0, std::string_view(buffer, static_cast<std::size_t>(size)) == answer ? "" : "Unexpected response");
}

} // namespace Engine
