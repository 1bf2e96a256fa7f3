#pragma once

#include "battle_net/GameTime.h"
#include "battle_net/NetworkConfig.h"

namespace Vexnet {

class ClientEntity;
class NetworkIdentity;
class NetworkInfo;
class ServerEntity;
class TimeManager;
class WorldState;

enum class NetworkType {
    Offline = 0, // the match runs on this device alone
    Client = 1,
    Server = 2
};

// The way to everything that the battle network shares, and to the question of who runs here. One for each world.
class NetworkEnviroment {
public:
    static void Init(NetworkType type, NetworkConfig& settings);
    static void Shutdown();
    static bool IsActive();

    static NetworkType Type();
    // What this process will be, before it takes part in a match.
    static void SetType(NetworkType type);
    static bool IsServer() { return Type() == NetworkType::Server; }
    static bool IsClient() { return Type() == NetworkType::Client; }
    static bool IsOffline() { return Type() == NetworkType::Offline; }
    // This process decides what happens in the match.
    static bool IsHost() { return !IsClient(); }

    // The same for an object that may be played from a recording, or recorded.
    static bool IsClientBehaviour(const NetworkIdentity* identity);
    static bool IsServerBehaviour(const NetworkIdentity* identity);

    // Plain defaults until the first Init.
    static const NetworkConfig& Settings();
    static const WireLimits& Limits();
    static ServerEntity& Server();
    static ClientEntity& Client();
    static WorldState& World();
    static Vexnet::TimeManager& TimeManager();
    static NetworkInfo& Info();

    // The game time of this step.
    static GameTime Now();
    // The length of a step.
    static GameTime Step() { return GameTime::Milliseconds(Settings().MsInFixedUpdate()); }
};

// More than so many seconds have gone by since then, or since the battle began.
inline bool HasPassed(GameTime since, float seconds) {
    return NetworkEnviroment::Now() - since > GameTime::Seconds(seconds);
}
inline bool HasPassed(float seconds) {
    return HasPassed({}, seconds);
}

} // namespace Vexnet

namespace Game {
using Vexnet::HasPassed;
} // namespace Game
