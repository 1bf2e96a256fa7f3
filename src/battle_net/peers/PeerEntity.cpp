/*
 * Moves packets between the UDP host and the virtual handlers of the derived peer. Init comes
 * first, then InitHost opens the socket, and each ReceiveData polls it until nothing is left, an
 * error occurs or a connection is lost. SendData goes the other way and only notes failures, which
 * the next ReceiveData reports. With delay emulation on, received packets may first wait in a
 * list.
 */
#include "battle_net/peers/PeerEntity.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/NetworkInfo.h"
#include "engine/base/Log.h"
#include "engine/base/Random.h"
#include "engine/reflect/Reflect.h"
#include "engine/world/Time.h"

namespace Vexnet {

void PeerEntity::Init() {
    if (_isActive)
        Engine::Log::Error("Call Shutdown() before Init()");
    _isActive = true;
}

void PeerEntity::Shutdown() {
    if (!_isActive) {
        Engine::Log::Error("Call Init() before Shutdown()");
        return;
    }
    _isActive = false;
    // A missing host is also what ends the loop in ReceiveData when a handler calls Shutdown.
    _host.reset();
    _delayedPackets.clear();
    _failedSends.clear();
}

void PeerEntity::Update() {
    if (!_isActive)
        Engine::Log::Error("Call Init() before Update()");
}

void PeerEntity::FixedUpdate() {
    if (!_isActive)
        Engine::Log::Error("Call Init() before FixedUpdate()");
}

void PeerEntity::InitHost(int port, int maxConnectionsNumber) {
    if (!_isActive) {
        Engine::Log::Error("Call Init() before InitHost()");
        return;
    }
    Engine::UdpSettings settings;
    settings.port = port;
    settings.maxConnections = maxConnectionsNumber;
    settings.accepts = AcceptsConnections();
    // Null on failure: the peer stays active, but ReceiveData gets nothing and SendData notes
    // WrongHost.
    _host = Engine::UdpHost::Open(settings);
    if (_host)
        Engine::Log::Info("Host created at port = {0}", _host->Port());
    else
        Engine::Log::Error("No host could be created at port = {0}", port);
}

void PeerEntity::ReceiveData() {
    if (!_isActive) {
        Engine::Log::Error("Call Init() before ReceiveData()");
        return;
    }
    // Goes by index and asks for the size each time, because a handler may shut the peer down,
    // which empties the list, or send and add to it.
    for (std::size_t i = 0; i < _failedSends.size(); ++i)
        LogNetworkError(_failedSends[i].error, _failedSends[i].connectionId, "Send");
    _failedSends.clear();

    const NetworkConfig& settings = NetworkEnviroment::Settings();
    if (settings.EmulateDelay())
        DeliverDelayedPackets();
    // A handler may shut the peer down.
    while (_host) {
        const Engine::UdpEvent event = _host->Receive();
        // An error is reported and ends this pass; later events wait for the next call.
        if (event.kind == Engine::UdpEvent::Kind::Nothing || LogNetworkError(event.error, event.connection, "Receive"))
            return;
        switch (event.kind) {
        case Engine::UdpEvent::Kind::Connect:
            Engine::Log::Info("New connectionId = {0}", event.connection);
            OnConnect(event.connection);
            break;
        case Engine::UdpEvent::Kind::Data:
            if (settings.EmulateDelay() && !settings.EmulatedDelays().empty()) {
                const auto& delays = settings.EmulatedDelays();
                const int picked = Engine::Random::Looks().Range(0, static_cast<int>(delays.size()));
                // The bytes are copied because the packet outlives the event. Delays are
                // configured in milliseconds, so 150 becomes 0.15. Each packet draws its own, so a
                // later one may overtake an earlier one.
                _delayedPackets.push_back({static_cast<float>(delays[picked]) / 1000,
                                           event.connection,
                                           {event.data.begin(), event.data.end()}});
            } else {
                HandleReceivedPacket(event.connection, event.data);
            }
            break;
        default:
            Engine::Log::Info("ConnectionId = {0} lost", event.connection);
            OnDisconnect(event.connection);
            return;
        }
    }
}

void PeerEntity::DeliverDelayedPackets() {
    for (std::size_t i = 0; i < _delayedPackets.size();) {
        // Takes off one frame's time, so the delays are right only if ReceiveData runs once per
        // frame.
        _delayedPackets[i].delay -= Engine::Time::DeltaTime();
        if (_delayedPackets[i].delay > 0) {
            ++i;
            continue;
        }
        // Taken out of the list before it is handled, since the handler may shut the peer down and
        // clear the list. The index stays, as erasing moves the next packet into this place.
        const DelayedPacket packet = std::move(_delayedPackets[i]);
        _delayedPackets.erase(_delayedPackets.begin() + static_cast<std::ptrdiff_t>(i));
        HandleReceivedPacket(packet.connectionId, packet.data);
    }
}

void PeerEntity::SendData(int connectionId, std::span<const std::uint8_t> data, UDPSendType sendType) {
    if (!_isActive) {
        Engine::Log::Error("Call Init() before SendData()");
        return;
    }
    const Engine::NetworkError error =
        _host ? _host->Send(connectionId, sendType == UDPSendType::Reliable, data) : Engine::NetworkError::WrongHost;
    // Only packets the host accepted count as outgoing traffic.
    if (error == Engine::NetworkError::Ok) {
        NetworkEnviroment::Info().OutTraffic().AddPacketInfo(static_cast<int>(data.size()));
        return;
    }
    // One report for each connection: its further packets fail for the same reason.
    for (const FailedSend& failed : _failedSends)
        if (failed.connectionId == connectionId)
            return;
    // Kept for ReceiveData, so that no error handler runs in the middle of a send.
    _failedSends.push_back({connectionId, error});
}

void PeerEntity::HandleReceivedPacket(int connectionId, std::span<const std::uint8_t> data) {
    const int size = static_cast<int>(data.size());
    OnDataReceived(connectionId, data);
    // Counted even if the handler dropped the packet.
    NetworkEnviroment::Info().InTraffic().AddPacketInfo(size);
}

// The handler may shut the peer down, so a caller that gets true should not count on the host any
// more.
bool PeerEntity::LogNetworkError(Engine::NetworkError error, int connectionId, std::string_view operation) {
    if (error == Engine::NetworkError::Ok)
        return false;
    Engine::Log::Info("NetworkError {0} during {1} from connection {2}", Engine::EnumName(error), operation,
                      connectionId);
    OnNetworkError(connectionId, error, operation);
    return true;
}

} // namespace Vexnet
