/*
 * Runs the client's single connection to the server, from login to clock correction.
 * ConnectToServer needs a host from InitHost and keeps the login data, which OnConnect sends once
 * the transport reports the link. OnDataReceived splits a packet into messages, HandleMessage
 * passes each to the library, a component or the game, and a packet read to its end is confirmed.
 * Update flushes stored messages and counts the packets ahead of the local clock. Latency messages
 * and those counts decide how CorrectClock moves that clock.
 */
#include "battle_net/peers/ClientEntity.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/NetworkInfo.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/AbstractSyncComponent.h"
#include "battle_net/sync/AbstractTriggerComponent.h"
#include "battle_net/sync/WorldState.h"
#include "engine/base/Log.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <cmath>

namespace Vexnet {

void ClientEntity::Init() {
    if (IsActive())
        Engine::Log::Error("Call Shutdown() before Init()");
    else
        PeerEntity::Init();
}

void ClientEntity::Shutdown() {
    if (!IsActive()) {
        Engine::Log::Error("Call Init() before Shutdown()");
        return;
    }
    if (_serverConnection.IsActive())
        _serverConnection.Shutdown();
    // Has to come before PeerEntity::Shutdown, which destroys the host. This also ends an attempt
    // that has an id but has not yet reached OnConnect.
    if (_host && _serverConnectionId != 0)
        _host->Disconnect(_serverConnectionId);
    _serverConnectionId = 0;
    onConnect.Clear();
    onDisconnect.Clear();
    onAuthMessageSent.Clear();
    onMessageReceived = nullptr;
    onNetworkError.Clear();
    onPartialBinaryArrayReceived.Clear();
    _partialReceiver.reset();
    _packetTimings.clear();
    _timeRewindDelay = 0;
    PeerEntity::Shutdown();
}

void ClientEntity::ConnectToServer(std::string_view playerId, std::string_view playerSessionId,
                                   ISerializable* playerAuthData, std::string_view ip, int port) {
    if (!IsActive()) {
        Engine::Log::Error("Call Init() before ConnectToServer()");
        return;
    }
    Engine::Log::Info("Connecting to {0}:{1}", ip, port);
    // Stands as the result when there is no host, so that case takes the same failure path as a
    // refused connect.
    auto error = Engine::NetworkError::WrongHost;
    const int connectionId = _host ? _host->Connect(ip, port, error) : 0;
    // An id counts only together with Ok; 0 means no connection here and in Shutdown.
    _serverConnectionId = error == Engine::NetworkError::Ok ? connectionId : 0;
    if (_serverConnectionId == 0) {
        Engine::Log::Error("Something went wrong during connection to {0}:{1}", ip, port);
        // Last, for whoever hears it leaves the match, and the texts go with it.
        LogNetworkError(error, connectionId, "Connect");
        return;
    }
    // The two texts are copied, but the auth data stays a bare pointer that OnConnect reads later,
    // so its owner must keep it alive until then. OnConnect is called from ReceiveData, so storing
    // these after Connect is early enough.
    _playerId = playerId;
    _playerSessionId = playerSessionId;
    _playerAuthData = playerAuthData;
}

// Without an active connection the message is dropped silently.
void ClientEntity::SendMessage(MessageRef<> msg, UDPSendType sendType) {
    if (_serverConnection.IsActive())
        _serverConnection.SendMessage(std::move(msg), sendType);
}

void ClientEntity::SendLoadingFinishedMessage() {
    _serverConnection.SendMessage(GetMessage<PlayerLoadedMessage>(), UDPSendType::Reliable);
}

void ClientEntity::OnConnect(int connectionId) {
    // Only the connection asked for in ConnectToServer is taken, and only once; another id is
    // turned away at the host.
    if (_serverConnection.IsActive() || connectionId != _serverConnectionId) {
        Engine::Log::Warning("Unknown connectionId = {0} connected", connectionId);
        _host->Disconnect(connectionId);
        return;
    }
    Engine::Log::Info("Server connectionId = {0}", connectionId);
    onConnect.Raise();
    // A listener of onConnect may have shut the client down, and then nothing may be sent.
    if (!IsActive())
        return;
    _serverConnection.Init(*this, connectionId);
    MessageRef<PlayerAuthMessage> auth = GetMessage<PlayerAuthMessage>();
    auth->playerId = _playerId;
    auth->playerSessionId = _playerSessionId;
    auth->playerData.Reset();
    auth->playerData.SetLimits(NetworkEnviroment::Limits());
    if (_playerAuthData && !_playerAuthData->Serialize(auth->playerData))
        Engine::Log::Error("Too small PlayerAuthData buffer!");
    _serverConnection.SendMessage(std::move(auth), UDPSendType::Reliable);
    onAuthMessageSent.Raise();
}

void ClientEntity::OnDisconnect(int connectionId) {
    if (!_serverConnection.IsActive() || _serverConnection.Id != connectionId) {
        Engine::Log::Warning("Unknown connectionId = {0} disconnected", connectionId);
        return;
    }
    // Closed before the event is raised, so listeners already find the connection inactive. The
    // cleared id keeps a later Shutdown from disconnecting it again.
    _serverConnection.Shutdown();
    _serverConnectionId = 0;
    onDisconnect.Raise();
}

void ClientEntity::OnNetworkError(int connectionId, Engine::NetworkError error, std::string_view operation) {
    if (!_serverConnection.IsActive() || _serverConnection.Id != connectionId)
        Engine::Log::Warning("Unknown connectionId = {0} generated error = {1}", connectionId, Engine::EnumName(error));
    // Raised for unknown connections as well: a failed ConnectToServer reports through here before
    // any connection is active.
    onNetworkError.Raise({connectionId, error, operation});
}

// A packet is a 7-bit id, its game time and then messages up to the end mark. Messages take effect
// one by one as they are read, so those ahead of a broken one stay applied although the packet is
// not confirmed.
void ClientEntity::OnDataReceived(int connectionId, std::span<const std::uint8_t> data) {
    if (!_serverConnection.IsActive() || _serverConnection.Id != connectionId) {
        Engine::Log::Warning("Received data from unknown connectionId = {0}", connectionId);
        return;
    }
    _receiveStream.Init(data.data(), data.size());
    _receiveStream.SetLimits(NetworkEnviroment::Limits());
    const int packetId = static_cast<int>(_receiveStream.ReadBits(7));
    const int packetTime = _receiveStream.ReadGameTime();
    // Each time is kept once, so packets with equal times count as one in the statistics that
    // Update gathers.
    if (!_receiveStream.HasFailed() &&
        std::find(_packetTimings.begin(), _packetTimings.end(), packetTime) == _packetTimings.end())
        _packetTimings.push_back(packetTime);

    int lastType = -1, type = 0;
    while (_receiveStream.ReadMessageType(lastType, type) && type != static_cast<int>(MessageType::None)) {
        // True means the message was not understood. Its length is then unknown too, so the rest
        // of the packet cannot be read.
        const bool hasFailed = HandleMessage({type, lastType, packetTime, _receiveStream});
        // A handler may have left the match.
        if (!_serverConnection.IsActive())
            return;
        if (hasFailed || _receiveStream.HasFailed())
            break;
        lastType = type;
        // Cleared once the message is handled, so a break leaves the failed message's number for
        // the check behind the loop.
        type = 0;
    }
    if (type != 0 || _receiveStream.HasFailed()) {
        Engine::Log::Error("Something goes wrong and the packet was droped. PacketId = {0}. PacketTime = {1}", packetId,
                           packetTime);
        return;
    }
    // Reached only when the whole packet was read. The id has just 128 values, and the packet's
    // time goes back with it.
    MessageRef<PacketConfirmationMessage> confirmation = GetMessage<PacketConfirmationMessage>();
    confirmation->packetId = packetId;
    confirmation->packetTime = packetTime;
    SendMessage(std::move(confirmation), UDPSendType::Reliable);
}

// Tries the library's own messages first, then sync components, then triggers, and last the game's
// callback. A number known to an earlier stage does not reach a later one.
bool ClientEntity::HandleMessage(const MessageReceivedData& data) {
    if (data.msgType == LatencyInfoMessage::Number()) {
        const MessageRef<LatencyInfoMessage> msg = ReadMessage<LatencyInfoMessage>(data.stream, data.packetTime);
        if (!data.stream.HasFailed())
            HandleLatencyInfo(*msg);
        // A failed read also gives false, because OnDataReceived checks the stream itself.
        return false;
    }
    if (data.msgType == PartialBinaryArrayMessage::Number()) {
        const MessageRef<PartialBinaryArrayMessage> msg =
            ReadMessage<PartialBinaryArrayMessage>(data.stream, data.packetTime);
        if (!data.stream.HasFailed())
            HandlePartialByteArrayMessage(*msg);
        return false;
    }
    // A component's message is known by the components, whatever its number.
    if (const WorldState& world = NetworkEnviroment::World(); world.IsActive()) {
        if (world.GetSyncMappingLength(data.msgType) > 0)
            return HandleSyncMessage(data.stream, data.msgType, data.packetTime);
        if (world.GetTriggerMappingLength(data.msgType) > 0)
            return HandleTriggerMessage(data.stream, data.msgType, data.packetTime);
    }
    // With no callback set, the message counts as unknown and the packet is dropped.
    return !onMessageReceived || onMessageReceived(data);
}

bool ClientEntity::HandleSyncMessage(BinaryStream& stream, int msgType, int time) {
    if (!IsActive()) {
        Engine::Log::Error("Call Init() before HandleSyncMessage()");
        return true;
    }
    WorldState& world = NetworkEnviroment::World();
    const int syncObjectId = stream.ReadInt(0, world.GetSyncMappingLength(msgType));
    AbstractSyncComponent* component = world.GetSyncComponent(msgType, syncObjectId);
    if (!component) {
        Engine::Log::Error("Can't find synccomponent! msgType = {0} syncObjectId = {1}", msgType, syncObjectId);
        // The component would have done the reading, so without it the message cannot be skipped
        // and the packet has to be given up.
        return true;
    }
    // Asked before Deserialize: a component that already holds messages was listed with the first
    // of them and must not be listed twice.
    if (component->SyncMsgsCount() == 0)
        world.AddSyncComponentToUpdate(*component);
    component->Deserialize(stream, time, syncObjectId);
    return false;
}

bool ClientEntity::HandleTriggerMessage(BinaryStream& stream, int msgType, int time) {
    if (!IsActive()) {
        Engine::Log::Error("Call Init() before HandleTriggerMessage()");
        return true;
    }
    WorldState& world = NetworkEnviroment::World();
    const int triggerObjectId = stream.ReadInt(0, world.GetTriggerMappingLength(msgType));
    AbstractTriggerComponent* component = world.GetTriggerComponent(msgType, triggerObjectId);
    if (!component) {
        Engine::Log::Error("Can't find triggercomponent!");
        return true;
    }
    // As with sync components, only one without waiting triggers is put on the update list.
    if (component->TriggersCount() == 0)
        world.AddTriggerComponentToUpdate(*component);
    component->Deserialize(stream, time, triggerObjectId);
    return false;
}

void ClientEntity::HandleLatencyInfo(const LatencyInfoMessage& msg) {
    NetworkInfo& info = NetworkEnviroment::Info();
    const int now = NetworkEnviroment::Now().InMilliseconds();
    // With now 1000, clientTime 900 and serverTime 1150, latency is 100 and delay 150. A positive
    // delay means that the server's clock is ahead.
    const int latency = now - msg.clientTime, delay = msg.serverTime - now;
    info.Latency().Add(latency);
    info.Delay().Add(delay);
    onLatencyUpdate.Raise(latency, delay);

    const NetworkConfig& settings = NetworkEnviroment::Settings();
    if (settings.useNewClientInterpolationDelayAlgorithm)
        return;
    // The local clock belongs three sync intervals behind the server's.
    const int median = info.Delay().Median(), interval = settings.SyncUpdateIniterval();
    // For an interval of 50 the target is 150, and medians from 100 to 200 are left alone so that
    // the clock does not swing around it.
    if (median >= 2 * interval && median <= 4 * interval)
        return;
    int correction = median - 3 * interval;
    // Small errors are worked off one fixed step at a time, large ones at once. For an interval of
    // 50, a median of 230 is off by 80 and moves the clock by one step, while 400 is off by 250
    // and moves it by the full 250.
    if (correction != 0 && std::abs(correction) < 2 * interval)
        correction = correction > 0 ? settings.MsInFixedUpdate() : -settings.MsInFixedUpdate();
    CorrectClock(correction);
}

// The stored statistics move along with the clock. Latency is now minus a time and changes by
// delta; delay is a time minus now and changes by the opposite. Otherwise old samples would ask
// for the same correction again.
void ClientEntity::CorrectClock(int delta) {
    NetworkEnviroment::TimeManager().CurrentTime += delta;
    NetworkEnviroment::Info().Latency().Modify(delta);
    NetworkEnviroment::Info().Delay().Modify(-delta);
}

void ClientEntity::Update() {
    if (!IsActive()) {
        Engine::Log::Error("Call Init() before Update()");
        return;
    }
    if (_serverConnection.IsActive())
        _serverConnection.SendStoredData();
    // What remains are packets whose time the local clock has not yet passed. This must come
    // before the count is added, and the count before SteerClock, which judges by it.
    std::erase_if(_packetTimings, [now = NetworkEnviroment::Now().InMilliseconds()](int time) { return time < now; });
    NetworkEnviroment::Info().PacketsCount().Add(static_cast<int>(_packetTimings.size()));
    // The other way of correcting lives in HandleLatencyInfo, which returns early under this
    // setting, so only one of them moves the clock.
    if (NetworkEnviroment::Settings().useNewClientInterpolationDelayAlgorithm)
        SteerClock();
}

// Steps the clock back while too few packets wait for it, and ahead while too many do.
void ClientEntity::SteerClock() {
    const NetworkConfig& config = NetworkEnviroment::Settings();
    const auto& settings = config.interpolationDelaySettings;
    NetworkInfo& info = NetworkEnviroment::Info();
    _timeRewindDelay -= Engine::Time::DeltaTime();
    const int median = info.Delay().Median();
    // Too far off for single steps: the clock jumps by the whole median, without waiting for the
    // pause below and without restarting it.
    if (std::abs(median) > settings.medianValueForImmediateRewind) {
        CorrectClock(median);
        return;
    }
    // After a step the clock rests for rewindDelay, so that the effect can show in the counts
    // before the next one.
    if (_timeRewindDelay > 0)
        return;
    // Turns the spread of the latency into a number of packets: coefficient 2, deviation 25 and
    // interval 50 give 1.
    const float jitter = settings.deviationCoeff * static_cast<float>(info.Latency().Deviation()) /
                         static_cast<float>(config.SyncUpdateIniterval());
    const auto waiting = static_cast<float>(info.PacketsCount().First20());
    int correction = 0;
    // With jitter 1, minimum 1 and maximum 3, fewer than 2 waiting packets step the clock back and
    // more than 4 step it ahead; 2 to 4 leave it alone. Going back puts more of the received
    // packets ahead of the clock.
    if (jitter + static_cast<float>(settings.minAcceptablePacketsCount) > waiting)
        correction = -config.MsInFixedUpdate();
    else if (jitter + static_cast<float>(settings.maxAcceptablePacketsCount) < waiting)
        correction = config.MsInFixedUpdate();
    else
        return;
    _timeRewindDelay = settings.rewindDelay;
    CorrectClock(correction);
}

void ClientEntity::HandlePartialByteArrayMessage(const PartialBinaryArrayMessage& msg) {
    Engine::Log::Info("Got partial data! Parts: {0} Index: {1}", int{msg.totalParts}, int{msg.partIndex});
    // Only one array is gathered at a time. A part with another msgId replaces the receiver, and
    // what the old one had collected is lost.
    if (_partialReceiver && _partialReceiver->MsgId() == msg.msgId)
        _partialReceiver->ApplyMessage(msg);
    else
        _partialReceiver.emplace(msg);
    if (_partialReceiver->DataReady())
        onPartialBinaryArrayReceived.Raise(_partialReceiver->CompiledData());
}

} // namespace Vexnet
