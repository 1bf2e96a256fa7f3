/*
 * Lays out the fields of the built-in messages and carries byte arrays too large for one packet.
 * Fields serves both writing and reading, so one list defines the wire for both ends. PackData
 * cuts an array into numbered parts under a shared id; a PartialBinaryArrayReceiver, made from
 * whichever part comes first, files the parts by index and joins them through UnpackData once none
 * is missing.
 */
#include "battle_net/BuiltInMessages.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/base/Log.h"

#include <algorithm>

namespace Vexnet {

namespace {

constinit const Engine::WorldLocal<std::uint8_t> msgIdCounter;

} // namespace

void PlayerAuthMessage::Fields(Wire& wire) {
    wire.String(playerId, 128);
    wire.String(playerSessionId, 256);
    // Nested runs in both directions; its length is kept only when reading.
    if (const int length = wire.Nested(playerData); wire.IsReading())
        playerDataLength = length;
}

void LatencyInfoMessage::Fields(Wire& wire) {
    wire.GameTime(clientTime);
    // The server's time travels when the server writes and the client reads, so a client's request
    // carries clientTime alone.
    if (wire.IsWriting() ? NetworkEnviroment::IsServer() : NetworkEnviroment::IsClient())
        wire.GameTime(serverTime);
}

void PacketConfirmationMessage::Fields(Wire& wire) {
    // Seven bits, as many as Connection writes for the id of a packet.
    wire.Bits(packetId, 7);
    wire.GameTime(packetTime);
}

void PartialBinaryArrayMessage::Fields(Wire& wire) {
    wire.Bits(msgId, 8);
    wire.Bits(totalParts, 8);
    wire.Bits(partIndex, 8);
    wire.Elements(data, MAX_PART_SIZE, [&](std::uint8_t& byte) { wire.Bits(byte, 8); });
}

std::vector<MessageRef<PartialBinaryArrayMessage>>
PartialBinaryArrayMessage::PackData(const std::vector<std::uint8_t>& data) {
    Engine::Log::Info("Packing {0} bytes", data.size());
    // Rounds up: 1000 bytes make 3 parts of 400, 400 and 200, and an empty array makes none.
    const std::size_t count = (data.size() + MAX_PART_SIZE - 1) / MAX_PART_SIZE;
    std::vector<MessageRef<PartialBinaryArrayMessage>> parts;
    // totalParts and partIndex travel in eight bits each.
    if (count > 255) {
        Engine::Log::Error("{0} bytes are too many to be sent in parts", data.size());
        return parts;
    }
    const std::uint8_t id = (*msgIdCounter)++;
    for (std::size_t i = 0; i < count; ++i) {
        MessageRef<PartialBinaryArrayMessage> part = GetMessage<PartialBinaryArrayMessage>();
        part->msgId = id;
        part->totalParts = static_cast<std::uint8_t>(count);
        part->partIndex = static_cast<std::uint8_t>(i);
        const std::size_t start = i * MAX_PART_SIZE;
        const auto from = data.begin() + static_cast<std::ptrdiff_t>(start);
        part->data.assign(from, from + static_cast<std::ptrdiff_t>(std::min(data.size() - start, MAX_PART_SIZE)));
        parts.push_back(std::move(part));
    }
    return parts;
}

std::vector<std::uint8_t>
PartialBinaryArrayMessage::UnpackData(const std::vector<std::vector<std::uint8_t>>& partialData) {
    std::vector<std::uint8_t> data;
    for (const std::vector<std::uint8_t>& part : partialData)
        data.insert(data.end(), part.begin(), part.end());
    return data;
}

// The first message fixes the id and the number of slots. A totalParts of 0 leaves no slot, and
// such a receiver never gets ready.
PartialBinaryArrayReceiver::PartialBinaryArrayReceiver(const PartialBinaryArrayMessage& firstMessage)
    : _id(firstMessage.msgId), _partialData(firstMessage.totalParts) {
    ApplyMessage(firstMessage);
}

void PartialBinaryArrayReceiver::ApplyMessage(const PartialBinaryArrayMessage& msg) {
    const std::size_t count = _partialData.size();
    std::string reason;
    if (msg.msgId != _id)
        reason = Engine::Format("it has wrong id {0} != {1}!", int{msg.msgId}, int{_id});
    else if (msg.totalParts > count)
        reason = Engine::Format("it is defenetly has wrong data sinse it has more parts: {0} > {1}!",
                                int{msg.totalParts}, count);
    else if (msg.partIndex >= count)
        reason = Engine::Format("it has no place among {0} parts", count);
    // All but the last part are full, so that each has its known place.
    else if (msg.data.empty() ||
             (msg.partIndex + 1u < count && msg.data.size() != PartialBinaryArrayMessage::MAX_PART_SIZE))
        reason = Engine::Format("its {0} bytes are no whole part", msg.data.size());
    else if (!_partialData[msg.partIndex].empty())
        reason = "we already got this data part";
    if (!reason.empty()) {
        Engine::Log::Warning("PartialBinaryArrayMessage wasn't applied couse {0}!", reason);
        return;
    }
    // An empty slot means a part not yet received. That is why empty data is refused above, and
    // why a part can raise the count only once.
    _partialData[msg.partIndex] = msg.data;
    ++_recievedMessages;
}

const std::vector<std::uint8_t>& PartialBinaryArrayReceiver::CompiledData() {
    // No accepted part is empty, so the joined data isn't either, and emptiness is enough to tell
    // that it has not been built yet.
    if (_compiledData.empty() && DataReady())
        _compiledData = PartialBinaryArrayMessage::UnpackData(_partialData);
    return _compiledData;
}

} // namespace Vexnet
