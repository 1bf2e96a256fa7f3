/*
 * Keeps a fixed table of player slots and turns bare connections into authenticated, then loaded
 * players. A connection takes a slot in OnConnect, a packet runs through OnDataReceived into
 * HandleMessage, and the messages not handled there go on to onMessageReceived. Init() has to come
 * before sending, updating or Shutdown(). Event handlers may disconnect anybody while a packet is
 * being read, so slots are looked up again by connection id after such calls.
 */
#include "battle_net/peers/ServerEntity.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Vexnet {

// Leaves the connection itself alone: callers shut it down before this, or initialise it right
// after.
void ServerEntity::PlayerConnection::Clear() {
    playerId.clear();
    playerSessionId.clear();
    isAuthed = false;
    isLoaded = false;
}

void ServerEntity::Init() {
    if (IsActive()) {
        Engine::Log::Error("Call Shutdown() before Init()");
        return;
    }
    // The table is made once and outlives Shutdown(), so a changed limit has no effect on a later
    // Init(). Nothing here resizes it afterwards, which keeps slot pointers good while handlers
    // run.
    if (_connections.empty())
        _connections = std::vector<PlayerConnection>(
            static_cast<std::size_t>(NetworkEnviroment::Settings().MaxServerConnectionsCount()));
    PeerEntity::Init();
}

void ServerEntity::Shutdown() {
    if (!IsActive()) {
        Engine::Log::Error("Call Init() before Shutdown()");
        return;
    }
    // Slots are closed before the base class shuts down, and without raising onDisconnect.
    for (PlayerConnection& slot : _connections)
        CloseConnection(slot);
    onConnect.Clear();
    onDisconnect.Clear();
    onNetworkError.Clear();
    onMessageReceived = nullptr;
    onAuth.Clear();
    onPlayerLoaded.Clear();
    PeerEntity::Shutdown();
}

void ServerEntity::FixedUpdate() {
    if (!IsActive()) {
        Engine::Log::Error("Call Init() before FixedUpdate()");
        return;
    }
    // Stored data leaves once per network update, however often the engine calls this.
    if (!NetworkEnviroment::TimeManager().IsNewUpdate())
        return;
    for (PlayerConnection& slot : _connections)
        if (slot.connection.IsActive())
            slot.connection.SendStoredData();
}

void ServerEntity::SendMessage(MessageRef<> msg, int connectionId, UDPSendType sendType) {
    if (!IsActive()) {
        Engine::Log::Error("Call Init() before SendMessage()");
        return;
    }
    // Reaches a connection that has not authenticated yet too. An unknown id drops the message
    // silently.
    if (PlayerConnection* slot = GetConnection(connectionId))
        slot->connection.SendMessage(std::move(msg), sendType);
}

void ServerEntity::SendMessage(MessageRef<> msg, std::string_view playerId, UDPSendType sendType) {
    if (!IsActive()) {
        Engine::Log::Error("SendMessage(messageType: {0} ({1}), playerId: {2}, sendType: {3}) failed: call Init()first",
                           MessageTypeName(msg->Type()), msg->Type(), playerId, Engine::EnumName(sendType));
        return;
    }
    // This lookup finds authenticated players only, so nothing can be sent by player id before
    // HandlePlayerAuth has filled the slot.
    if (PlayerConnection* slot = GetConnection(playerId))
        slot->connection.SendMessage(std::move(msg), sendType);
}

void ServerEntity::Disconnect(int connectionId) {
    if (_host)
        _host->Disconnect(connectionId);
    // The slot is freed and the event raised at once, also when there is no host.
    OnDisconnect(connectionId);
}

void ServerEntity::CloseConnection(PlayerConnection& playerConnection) {
    if (playerConnection.connection.IsActive()) {
        playerConnection.connection.Shutdown();
        if (_host)
            _host->Disconnect(playerConnection.connection.Id);
    }
    playerConnection.Clear();
}

void ServerEntity::CloseConnection(std::string_view playerId) {
    const auto found = std::find_if(_connections.begin(), _connections.end(),
                                    [&](const PlayerConnection& slot) { return slot.playerId == playerId; });
    if (found != _connections.end())
        CloseConnection(*found);
}

ServerEntity::PlayerConnection* ServerEntity::GetConnection(int connectionId) {
    // A connection takes the slot of its number whenever that is free.
    const auto guess = static_cast<std::size_t>(connectionId - 1);
    // Id 3 is tried at index 2; id 0 wraps to a huge index and fails the bounds check. The id is
    // compared as well, because slots are reused: with 1 and 2 connected, if 1 leaves and 3 joins,
    // 3 sits at index 0 and the loop below finds it.
    if (guess < _connections.size() && _connections[guess].connection.IsActive() &&
        _connections[guess].connection.Id == connectionId)
        return &_connections[guess];
    for (PlayerConnection& slot : _connections)
        if (slot.connection.IsActive() && slot.connection.Id == connectionId)
            return &slot;
    return nullptr;
}

ServerEntity::PlayerConnection* ServerEntity::GetConnection(std::string_view playerId) {
    for (PlayerConnection& slot : _connections)
        if (slot.connection.IsActive() && slot.isAuthed && slot.playerId == playerId)
            return &slot;
    return nullptr;
}

std::string ServerEntity::GetPlayerId(int connectionId) {
    const PlayerConnection* slot = GetConnection(connectionId);
    return slot ? slot->playerId : std::string();
}

std::string ServerEntity::GetPlayerSessionId(int connectionId) {
    const PlayerConnection* slot = GetConnection(connectionId);
    return slot ? slot->playerSessionId : std::string();
}

std::vector<std::pair<int, std::string>> ServerEntity::GetLoadingPlayers() const {
    std::vector<std::pair<int, std::string>> players;
    for (const PlayerConnection& slot : _connections)
        if (slot.IsActiveAuthedAndNotLoaded())
            players.emplace_back(slot.connection.Id, slot.playerId);
    return players;
}

bool ServerEntity::IsAllPlayersLoaded() const {
    // Connections that have not authenticated don't count, so an active server without players
    // answers true.
    return IsActive() && std::none_of(_connections.begin(), _connections.end(),
                                      [](const PlayerConnection& slot) { return slot.IsActiveAuthedAndNotLoaded(); });
}

void ServerEntity::OnConnect(int connectionId) {
    Engine::Log::Info("New connection with id = {0} established", connectionId);
    const auto free = std::find_if(_connections.begin(), _connections.end(),
                                   [](const PlayerConnection& slot) { return !slot.connection.IsActive(); });
    if (free == _connections.end()) {
        Engine::Log::Warning("Out of free connections!");
        // Goes to the host directly: onConnect was not raised for this connection, so onDisconnect
        // must not be either.
        LogNetworkError(_host->Disconnect(connectionId), connectionId, "Disconnect");
        return;
    }
    free->Clear();
    // From here on the slot counts as taken and can be found by its connection id.
    free->connection.Init(*this, connectionId);
    onConnect.Raise({connectionId});
}

void ServerEntity::OnDisconnect(int connectionId) {
    Engine::Log::Info("Connection with id = {0} lost", connectionId);
    // Raised before the slot is cleared, while the player's ids can still be read from it. A
    // connection without a slot is reported with empty ids.
    onDisconnect.Raise({connectionId, GetPlayerId(connectionId), GetPlayerSessionId(connectionId)});
    // Looked up after the event, since a handler may have closed the slot already.
    if (PlayerConnection* slot = GetConnection(connectionId)) {
        slot->connection.Shutdown();
        slot->Clear();
    }
}

void ServerEntity::OnNetworkError(int connectionId, Engine::NetworkError error, std::string_view operation) {
    // Handlers hear of the error first, then of the disconnect that it causes.
    onNetworkError.Raise({connectionId, error, operation});
    Disconnect(connectionId);
}

void ServerEntity::OnDataReceived(int connectionId, std::span<const std::uint8_t> data) {
    _receiveStream.Init(data.data(), data.size());
    _receiveStream.SetLimits(NetworkEnviroment::Limits());
    // The packet's header: a 7-bit id, 0 to 127, used here just for the log, and the time that all
    // messages in the packet share.
    const int packetId = static_cast<int>(_receiveStream.ReadBits(7));
    const int packetTime = _receiveStream.ReadGameTime();
    int lastType = -1, type = 0;
    while (_receiveStream.ReadMessageType(lastType, type) && type != static_cast<int>(MessageType::None)) {
        // Looked up anew for each message: the one before may have ended this connection, and then
        // the rest of the packet is dropped.
        PlayerConnection* slot = GetConnection(connectionId);
        // Before it has said who it is, a client is heard on nothing else.
        if (!slot || (!slot->isAuthed && type != PlayerAuthMessage::Number()))
            return;
        // Nothing here can skip a message that was not read to its end, so one failure costs the
        // remainder of the packet. Messages handled before it keep their effect.
        if (!HandleMessage(*slot, type, lastType, packetTime) || _receiveStream.HasFailed()) {
            Engine::Log::Error("Something goes wrong and the packet was droped. PacketId = {0}. PacketTime = {1}",
                               packetId, packetTime);
            return;
        }
        lastType = type;
    }
}

bool ServerEntity::HandleMessage(PlayerConnection& slot, int type, int lastType, int packetTime) {
    BinaryStream& stream = _receiveStream;
    switch (static_cast<MessageType>(type)) {
    case MessageType::PlayerAuth: {
        const auto msg = ReadMessage<PlayerAuthMessage>(stream, packetTime);
        if (!stream.HasFailed())
            HandlePlayerAuth(*msg, slot.connection.Id);
        // True even after a failed read: OnDataReceived checks the stream itself.
        return true;
    }
    case MessageType::PlayerLoaded:
        // The message has no fields to read. A repeated one is accepted, but raises no second
        // event.
        if (!slot.isLoaded) {
            slot.isLoaded = true;
            onPlayerLoaded.Raise({std::string(slot.playerId)});
        }
        return true;
    case MessageType::LatencyInfo: {
        const auto msg = ReadMessage<LatencyInfoMessage>(stream, packetTime);
        if (!stream.HasFailed())
            HandleLatencyInfo(*msg, slot);
        return true;
    }
    case MessageType::PacketConfirmation: {
        const auto msg = ReadMessage<PacketConfirmationMessage>(stream, packetTime);
        if (!stream.HasFailed())
            slot.connection.HandlePacketConfirmation(*msg);
        return true;
    }
    default:
        // The id is passed as a copy, because a handler that disconnects the player clears the
        // string in the slot. Without a handler the result is false and the packet is dropped.
        return onMessageReceived && onMessageReceived({std::string(slot.playerId), type, lastType, packetTime, stream});
    }
}

void ServerEntity::HandlePlayerAuth(PlayerAuthMessage& msg, int connectionId) {
    // A connection belongs to one player for its whole life.
    if (msg.playerId.empty() || GetConnection(connectionId)->isAuthed)
        return;
    // Who comes back with the same session replaces the old connection.
    for (PlayerConnection& slot : _connections)
        if (slot.connection.IsActive() && slot.isAuthed && slot.playerId == msg.playerId &&
            slot.playerSessionId == msg.playerSessionId)
            Disconnect(slot.connection.Id);
    // Searched again, since a handler of onDisconnect may have closed this connection too.
    PlayerConnection* slot = GetConnection(connectionId);
    if (!slot)
        return;
    slot->playerId = msg.playerId;
    slot->playerSessionId = msg.playerSessionId;
    // Set before onAuth is raised, so that its handlers can already reach the player by id. They
    // get the strings of the message, which stay intact if they disconnect him.
    slot->isAuthed = true;
    onAuth.Raise({connectionId, msg.playerId, msg.playerSessionId, msg.playerDataLength, msg.playerData});
}

void ServerEntity::HandleLatencyInfo(const LatencyInfoMessage& msg, PlayerConnection& slot) {
    MessageRef<LatencyInfoMessage> echo = GetMessage<LatencyInfoMessage>();
    // The client's own time goes back unchanged, so the round trip can be measured on one clock:
    // sent at 1000 and back at 1080 makes 80. A late answer would spoil that, hence no reliable
    // sending.
    echo->clientTime = msg.clientTime;
    echo->serverTime = NetworkEnviroment::Now().InMilliseconds();
    slot.connection.SendMessage(std::move(echo), UDPSendType::Unreliable);
}

} // namespace Vexnet
