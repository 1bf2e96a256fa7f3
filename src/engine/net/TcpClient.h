#pragma once

#include <cstddef>
#include <cstdint>
#include <mutex>
#include <span>
#include <string>
#include <string_view>

namespace Engine {

// A connection over TCP whose calls wait, for a thread that has nothing else to do.
class TcpClient {
public:
    // Each call gives up after so long.
    explicit TcpClient(int timeoutMs) : _timeoutMs(timeoutMs) {}
    ~TcpClient();
    TcpClient(const TcpClient&) = delete;
    TcpClient& operator=(const TcpClient&) = delete;

    bool Connect(std::string_view host, int port);
    bool Send(std::span<const std::uint8_t> data);
    // A single read. Gives the number of bytes, 0 at the end and after a failure.
    std::size_t Receive(std::span<std::uint8_t> buffer);
    // From any thread: the call that waits, and every later one, fails at once.
    void Abort();

    // The first address of the host, as text. Empty when nobody knows it.
    static std::string Resolve(std::string_view host);

private:
    std::mutex _mutex; // guards the socket's end against an abort
    int _socket = -1;
    bool _isAborted = false;
    int _timeoutMs;
};

} // namespace Engine
