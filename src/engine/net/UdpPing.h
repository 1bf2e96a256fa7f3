#pragma once

#include <atomic>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Engine {

// How long a single packet takes there and back. The call waits, so it is for a thread of its own.
struct UdpPing {
    // Each ping has a port of its own, and only the one who was asked is heard: neither a late nor a foreign answer
    // counts.
    static UdpPing Send(const std::string& address, std::uint16_t port, std::string_view question,
                        std::string_view answer, int timeoutMs, const std::atomic<bool>& isCanceled);

    std::optional<std::int64_t> milliseconds; // none when it failed
    std::int64_t waited = 0;                  // milliseconds in any case
    int errorCode = 0;                        // of the system; 0 for a wrong answer
    std::string error;
};

} // namespace Engine
