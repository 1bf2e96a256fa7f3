/*
 * Queues outgoing messages, packs them into packets and, on the server, remembers which messages a
 * packet carried. SendMessage fills a reliable or an unreliable queue; SendStoredData empties both
 * through SendQueue, which starts packets with ResetStream, closes them with SendData and hands
 * the messages to Keep. HandlePacketConfirmation finds a packet by id and time and informs its
 * messages. Init must come first, and again after Shutdown.
 */
#include "battle_net/Connection.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/peers/PeerEntity.h"
#include "battle_net/sync/AbstractSyncComponent.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Vexnet {

namespace {

constexpr std::size_t analyzedBytes = 100000;

struct MsgStats {
    int type = 0;
    int totalSize = 0; // in bits
    int count = 0;
    std::string owners; // of sync messages, each with its size
};

} // namespace

void Connection::Packet::Clear() {
    msgs.clear();
    isNull = true;
    isReusable = true;
}

Connection::Connection() = default;

void Connection::Init(PeerEntity& peer, int id) {
    if (_isActive) {
        Engine::Log::Error("Call Shutdown() before Init()");
        return;
    }
    _peer = &peer;
    Id = id;
    _isActive = true;
    _sendStream.Init(nullptr, static_cast<std::size_t>(NetworkEnviroment::Settings().packetSize));
    _sendStream.SetLimits(NetworkEnviroment::Limits());
    // Only the server records packets. Elsewhere _packets stays empty, which turns off Keep, the
    // record in ResetStream and the search for a confirmation.
    if (NetworkEnviroment::IsServer())
        _packets.resize(MAX_PACKETS_COUNT);
}

void Connection::Shutdown() {
    if (!_isActive) {
        Engine::Log::Error("Call Init() before Shutdown()");
        return;
    }
    for (Queue& queue : _sendData)
        queue.clear();
    for (Packet& packet : _packets)
        packet.Clear();
    _isActive = false;
}

void Connection::SendMessage(MessageRef<> msg, UDPSendType sendType) {
    if (!_isActive) {
        Engine::Log::Error("Call Init() before SendMessage()");
        return;
    }
    Queue& queue = QueueOf(sendType);
    if (queue.size() == MAX_SEND_MSGS_COUNT) {
        // A full unreliable queue is dropped along with the new message. A full reliable one is
        // sent at once, together with the unreliable queue, and then takes the message.
        if (sendType == UDPSendType::Unreliable) {
            queue.clear();
            return;
        }
        Engine::Log::Error("Send buffer too small! Buffer size = {0}", queue.size());
        SendStoredData();
    }
    queue.push_back(std::move(msg));
}

void Connection::SendStoredData() {
    if (!_isActive) {
        Engine::Log::Error("Call Init() before SendStoredData()");
        return;
    }
    // Ids count from 0 in each call, so a packet is known only by its id together with its time.
    _packetId = 0;
    SendQueue(UDPSendType::Reliable);
    SendQueue(UDPSendType::Unreliable);
}

void Connection::SendQueue(UDPSendType sendType) {
    Queue& queue = QueueOf(sendType);
    if (queue.empty())
        return;
    if (sendType == UDPSendType::Unreliable)
        SortByType(queue);
    ResetStream();
    int lastType = -1;
    for (MessageRef<>& message : queue) {
        // A message that can't serialize takes no bits but is still kept with the packet, so that
        // a confirmation reaches it too.
        if (message->CanSerialize()) {
            bool isWritten = message->Serialize(_sendStream, lastType);
            if (!isWritten) {
                // The packet goes out and the message gets a second try in a new one. There -1
                // makes it name its type in full, as no packet may depend on the one before.
                SendData(sendType);
                ResetStream();
                isWritten = message->Serialize(_sendStream, -1);
            }
            if (!isWritten) {
                Engine::Log::Warning("Can't serialize message to send. Type = {0}", message->Type());
                lastType = -1;
                continue;
            }
            lastType = message->Type();
        }
        // Kept only after writing, because a second try moves on to another packet.
        Keep(std::move(message));
    }
    SendData(sendType);
    queue.clear();
}

// Messages of one type side by side need only one bit for it. Among them the order stays.
void Connection::SortByType(Queue& queue) {
    _order.clear();
    // The type fills the high half and the place in the queue the low half, so a plain sort keeps
    // the order within a type: types 5, 3, 5 give places 1, 0, 2.
    for (std::size_t i = 0; i < queue.size(); ++i)
        _order.push_back(static_cast<std::uint64_t>(queue[i]->Type()) << 32 | i);
    if (std::is_sorted(_order.begin(), _order.end()))
        return;
    std::sort(_order.begin(), _order.end());
    _sorted.clear();
    for (const std::uint64_t entry : _order)
        _sorted.push_back(std::move(queue[entry & 0xFFFFFFFF]));
    std::swap(queue, _sorted);
}

void Connection::Keep(MessageRef<> message) {
    if (_packets.empty())
        return;
    Packet& packet = _packets[_currentPacketIndex];
    // One such message is enough to hold the whole packet until Clear frees it.
    if (message->holdPacketUntilConfirmation)
        packet.isReusable = false;
    packet.msgs.push_back(std::move(message));
}

void Connection::ResetStream() {
    _sendStream.Reset();
    _sendStream.WriteBits(static_cast<std::uint32_t>(_packetId), 7);
    _sendStream.WriteGameTime(NetworkEnviroment::Now().InMilliseconds());
    if (!_packets.empty()) {
        _currentPacketIndex = ChoosePacket();
        Packet& packet = _packets[_currentPacketIndex];
        // Forgets the messages recorded here before; a late confirmation of their packet no longer
        // reaches them.
        packet.Clear();
        packet.isNull = false;
        packet.id = _packetId & 127;
        packet.time = NetworkEnviroment::Now().InMilliseconds();
        // The time as the client reads it and sends it back: in steps of 15 ms, 1000 is recorded
        // as 990. The exact time would find no match.
        packet.sentTime = _sendStream.GameTimeOnWire(packet.time);
    }
    ++_packetId;
}

// One without anything to confirm, or the oldest that no message holds; failing both, the one before.
std::size_t Connection::ChoosePacket() const {
    std::size_t chosen = _currentPacketIndex;
    for (std::size_t i = 0; i < _packets.size(); ++i) {
        if (!_packets[i].isReusable)
            continue;
        if (_packets[i].isNull)
            return i;
        if (_packets[i].time < _packets[chosen].time)
            chosen = i;
    }
    return chosen;
}

void Connection::SendData(UDPSendType sendType) {
    // None closes the list of messages. The result can be ignored: without room for it,
    // ReadMessageType stops at the end of the data.
    _sendStream.WriteMessageType(static_cast<int>(MessageType::None), -1);
    _peer->SendData(Id, {_sendStream.Buffer(), _sendStream.UsedBytes()}, sendType);
}

void Connection::HandlePacketConfirmation(const PacketConfirmationMessage& msg) {
    const auto found = std::find_if(_packets.begin(), _packets.end(), [&](const Packet& packet) {
        return !packet.isNull && packet.sentTime == msg.packetTime && packet.id == msg.packetId;
    });
    if (found == _packets.end())
        return;
    // Must run before Clear, which drops the messages and makes the packet null, so that a
    // repeated confirmation no longer finds it.
    for (MessageRef<>& message : found->msgs)
        message->HandleConfirmation(Id);
    found->Clear();
}

// Writes the messages to a scratch stream and takes each size from how far the cursor moves, so
// that the saving for repeated types counts as it does in a packet.
void Connection::AnalyzeData(std::span<const MessageRef<>> msgs) {
    if (msgs.empty())
        return;
    BinaryStream stream(analyzedBytes);
    stream.SetLimits(NetworkEnviroment::Limits());
    std::vector<MsgStats> stats;
    int lastType = -1;
    for (const MessageRef<>& msg : msgs) {
        const std::uint32_t start = stream.Offset();
        msg->Serialize(stream, lastType);
        lastType = msg->Type();
        const int size = static_cast<int>(stream.Offset() - start);
        auto entry = std::find_if(stats.begin(), stats.end(), [&](const MsgStats& s) { return s.type == lastType; });
        if (entry == stats.end())
            entry = stats.insert(entry, {.type = lastType});
        entry->totalSize += size;
        ++entry->count;
        if (const auto* sync = dynamic_cast<const AbstractSyncMessage*>(msg.Get()); sync && sync->owner)
            entry->owners +=
                Engine::Format("{0}:{1:0.0} | ", sync->owner->GetSceneObject().name, static_cast<float>(size) * 0.125f);
    }
    std::sort(stats.begin(), stats.end(), [](const MsgStats& a, const MsgStats& b) {
        return a.totalSize != b.totalSize ? a.totalSize > b.totalSize : a.type < b.type;
    });
    const std::uint32_t total = stream.Offset();
    std::string text = Engine::Format("Total messages: {0}. Bytes: {1}\n", msgs.size(), total / 8);
    // totalSize is in bits: 300 of 1200 show as 25% and 37 bytes. The lower bound of 1 prevents a
    // division by zero when nothing was written.
    for (const MsgStats& entry : stats)
        text += Engine::Format("{0}: {1:0.00}% — {2} | {3}\n", MessageTypeName(entry.type),
                               static_cast<float>(entry.totalSize) * 100 / static_cast<float>(std::max(total, 1u)),
                               entry.count, entry.totalSize / 8) +
                entry.owners + "\n\n";
    Engine::Log::Info("{0}", text);
}

} // namespace Vexnet
