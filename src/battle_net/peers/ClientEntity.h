#pragma once

#include "battle_net/Connection.h"
#include "battle_net/peers/PeerEntity.h"

#include <memory>
#include <optional>
#include <string>

namespace Vexnet {

// The player's side of a battle connection. It also keeps the game clock so far behind the server's that enough
// received states wait to be shown.
class ClientEntity : public PeerEntity {
public:
    struct MessageReceivedData {
        int msgType;
        int lastHandledMsgType; // -1 for the first of a packet
        int packetTime;
        BinaryStream& stream; // behind the message's id
    };

    void Init() override;
    void Shutdown() override;
    // Once per frame, after its game logic.
    void Update() override;

    void ConnectToServer(std::string_view playerId, std::string_view playerSessionId, ISerializable* playerAuthData,
                         std::string_view ip, int port);
    void SendMessage(MessageRef<> msg, UDPSendType sendType);
    void SendLoadingFinishedMessage();

    Engine::Event<> onConnect;
    Engine::Event<> onDisconnect;
    Engine::Event<> onAuthMessageSent;
    // Gets every message that is neither the library's nor a component's. True when it means nothing to the game
    // either.
    Engine::Function<bool(const MessageReceivedData&)> onMessageReceived;
    Engine::Event<const NetworkErrorData&> onNetworkError;
    Engine::Event<const std::vector<std::uint8_t>&> onPartialBinaryArrayReceived;
    Engine::Event<int, int> onLatencyUpdate; // latency and delay, in ms

private:
    bool AcceptsConnections() const override { return false; }
    void OnConnect(int connectionId) override;
    void OnDisconnect(int connectionId) override;
    void OnNetworkError(int connectionId, Engine::NetworkError error, std::string_view operation) override;
    void OnDataReceived(int connectionId, std::span<const std::uint8_t> data) override;

    // From behind the message's id. True when it means nothing here.
    bool HandleMessage(const MessageReceivedData& data);
    bool HandleSyncMessage(BinaryStream& stream, int msgType, int time);
    bool HandleTriggerMessage(BinaryStream& stream, int msgType, int time);
    void HandleLatencyInfo(const LatencyInfoMessage& msg);
    void HandlePartialByteArrayMessage(const PartialBinaryArrayMessage& msg);
    void SteerClock();
    void CorrectClock(int delta);

    int _serverConnectionId = 0;
    Connection _serverConnection;
    std::string _playerId;
    std::string _playerSessionId;
    ISerializable* _playerAuthData = nullptr;
    std::optional<PartialBinaryArrayReceiver> _partialReceiver;
    std::vector<int> _packetTimings; // of packets ahead of the local clock
    float _timeRewindDelay = 0;
};

} // namespace Vexnet
