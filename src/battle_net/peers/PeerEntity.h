#pragma once

#include "battle_net/Message.h"
#include "engine/base/Event.h"
#include "engine/net/UdpHost.h"

#include <memory>
#include <span>
#include <vector>

namespace Vexnet {

struct NetworkErrorData {
    int connectionId;
    Engine::NetworkError errorCode;
    std::string_view operation;
};

// What client and server have in common: the way to the UDP transport.
class PeerEntity {
public:
    virtual ~PeerEntity() = default;

    virtual void Init();
    virtual void Shutdown();
    virtual void Update();
    virtual void FixedUpdate();

    // Port 0 leaves the choice to the system.
    void InitHost(int port, int maxConnectionsNumber);
    bool IsHostInited() const { return _host != nullptr; }
    int Port() const { return _host ? _host->Port() : 0; }

    // Takes what has arrived. Handlers run inside.
    void ReceiveData();
    // The connection that fails here is dealt with in the next pass of ReceiveData.
    void SendData(int connectionId, std::span<const std::uint8_t> data, UDPSendType sendType);

    bool IsActive() const { return _isActive; }

protected:
    virtual bool AcceptsConnections() const = 0;
    virtual void OnConnect(int connectionId) = 0;
    virtual void OnDisconnect(int connectionId) = 0;
    virtual void OnNetworkError(int connectionId, Engine::NetworkError error, std::string_view operation) = 0;
    virtual void OnDataReceived(int connectionId, std::span<const std::uint8_t> data) = 0;

    // False for no error; otherwise logs and reports it.
    bool LogNetworkError(Engine::NetworkError error, int connectionId, std::string_view operation);
    void HandleReceivedPacket(int connectionId, std::span<const std::uint8_t> data);

    std::unique_ptr<Engine::UdpHost> _host;
    BinaryStream _receiveStream;

private:
    struct DelayedPacket {
        float delay; // in seconds
        int connectionId;
        std::vector<std::uint8_t> data;
    };
    struct FailedSend {
        int connectionId;
        Engine::NetworkError error;
    };

    void DeliverDelayedPackets();

    bool _isActive = false;
    std::vector<DelayedPacket> _delayedPackets;
    std::vector<FailedSend> _failedSends;
};

} // namespace Vexnet
