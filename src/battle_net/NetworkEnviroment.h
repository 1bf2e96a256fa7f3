#pragma once

#include <cstdint>

namespace Vexnet {

enum class NetworkType : std::int32_t { Offline, Client, Server };

// Tells whether the code runs as a client, as the authoritative server or offline.
class NetworkEnviroment {
public:
    static NetworkType& Type();

    static bool IsServer() { return Type() == NetworkType::Server; }
    static bool IsClient() { return Type() == NetworkType::Client; }
    static bool IsOffline() { return Type() == NetworkType::Offline; }
    // This process simulates the match.
    static bool IsHost() { return !IsClient(); }
};

} // namespace Vexnet
