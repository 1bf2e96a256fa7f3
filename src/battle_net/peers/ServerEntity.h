#pragma once

#include "battle_net/Connection.h"
#include "battle_net/peers/PeerEntity.h"

#include <string>
#include <utility>

namespace Vexnet {

// The side that decides what happens in the match. It gives each client a player slot.
class ServerEntity : public PeerEntity {
public:
    struct PlayerConnection {
        std::string playerId; // empty until authenticated
        std::string playerSessionId;
        Connection connection;
        bool isAuthed = false;
        bool isLoaded = false;

        bool IsActiveAuthedAndLoaded() const { return connection.IsActive() && isAuthed && isLoaded; }
        bool IsActiveAuthedAndNotLoaded() const { return connection.IsActive() && isAuthed && !isLoaded; }
        void Clear();
    };

    struct ConnectData {
        int connectionId;
    };
    struct DisconnectData {
        int connectionId;
        std::string playerId; // empty when it was never authenticated
        std::string playerSessionId;
    };
    struct MessageReceivedData {
        const std::string& playerId;
        int msgType;
        int lastHandledMsgType; // -1 for the first of a packet
        int packetTime;
        BinaryStream& stream; // behind the message's id
    };
    struct AuthData {
        int connectionId;
        const std::string& playerId;
        const std::string& playerSessionId;
        int playerDataLength; // in bits
        BinaryStream& playerData;
    };
    struct PlayerLoadedData {
        const std::string& playerId;
    };

    void Init() override;
    void Shutdown() override;
    void FixedUpdate() override;

    void SendMessage(MessageRef<> msg, int connectionId, UDPSendType sendType);
    void SendMessage(MessageRef<> msg, std::string_view playerId, UDPSendType sendType);

    void Disconnect(int connectionId);
    // Without an event.
    void CloseConnection(PlayerConnection& playerConnection);
    void CloseConnection(std::string_view playerId);

    std::vector<PlayerConnection>& Connections() { return _connections; }
    PlayerConnection* GetConnection(int connectionId);
    PlayerConnection* GetConnection(std::string_view playerId);
    std::string GetPlayerId(int connectionId);
    std::string GetPlayerSessionId(int connectionId);
    // Connection and player ids.
    std::vector<std::pair<int, std::string>> GetLoadingPlayers() const;
    bool IsAllPlayersLoaded() const;

    Engine::Event<const ConnectData&> onConnect;
    Engine::Event<const DisconnectData&> onDisconnect;
    Engine::Event<const NetworkErrorData&> onNetworkError;
    // Gets every message that the library doesn't know. True when it was handled.
    Engine::Function<bool(const MessageReceivedData&)> onMessageReceived;
    // The library only notes who the client says to be: the handler verifies it.
    Engine::Event<const AuthData&> onAuth;
    Engine::Event<const PlayerLoadedData&> onPlayerLoaded;

private:
    bool AcceptsConnections() const override { return true; }
    void OnConnect(int connectionId) override;
    void OnDisconnect(int connectionId) override;
    void OnNetworkError(int connectionId, Engine::NetworkError error, std::string_view operation) override;
    void OnDataReceived(int connectionId, std::span<const std::uint8_t> data) override;

    bool HandleMessage(PlayerConnection& slot, int type, int lastType, int packetTime);
    void HandlePlayerAuth(PlayerAuthMessage& msg, int connectionId);
    void HandleLatencyInfo(const LatencyInfoMessage& msg, PlayerConnection& slot);

    std::vector<PlayerConnection> _connections;
};

} // namespace Vexnet
