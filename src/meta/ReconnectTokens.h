#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Meta {

// What servers have given this device so that its players come back to their accounts.
class ReconnectTokens {
public:
    struct Pass {
        std::string playerId, token; // no token: the server knows the device alone
    };

    // Of this player at this address; without one, of who played there last.
    static Pass Find(std::string_view address, const std::optional<std::string>& playerId);
    static void Keep(std::string_view address, const Pass& pass);
    // The server takes it no longer.
    static void Forget(std::string_view address, std::string_view playerId);
};

} // namespace Meta
