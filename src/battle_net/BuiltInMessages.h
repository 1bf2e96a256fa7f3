#pragma once

#include "battle_net/Message.h"

#include <string>

namespace Vexnet {

// Who the player says to be. The server's owner verifies it.
class PlayerAuthMessage : public Message<PlayerAuthMessage> {
public:
    static int Number() { return static_cast<int>(MessageType::PlayerAuth); }
    std::string playerId;
    std::string playerSessionId;
    BinaryStream playerData{1024};
    int playerDataLength = 0; // in bits, once received

protected:
    void Fields(Wire& wire) override;
};

// The client has loaded the level.
class PlayerLoadedMessage : public Message<PlayerLoadedMessage> {
public:
    static int Number() { return static_cast<int>(MessageType::PlayerLoaded); }

protected:
    void Fields(Wire& wire) override {}
};

// Sent by the client with its own time, and answered by the server with both times.
class LatencyInfoMessage : public Message<LatencyInfoMessage> {
public:
    static int Number() { return static_cast<int>(MessageType::LatencyInfo); }
    int clientTime = 0;
    int serverTime = 0;

protected:
    void Fields(Wire& wire) override;
};

// The client has read the whole packet.
class PacketConfirmationMessage : public Message<PacketConfirmationMessage> {
public:
    static int Number() { return static_cast<int>(MessageType::PacketConfirmation); }
    int packetId = 0;
    int packetTime = 0;

protected:
    void Fields(Wire& wire) override;
};

// One part of a byte array that is too large for a packet.
class PartialBinaryArrayMessage : public Message<PartialBinaryArrayMessage> {
public:
    static int Number() { return static_cast<int>(MessageType::PartialBinaryArray); }
    static constexpr std::size_t MAX_PART_SIZE = 400;

    // Empty, with an error logged, for more than 255 parts.
    static std::vector<MessageRef<PartialBinaryArrayMessage>> PackData(const std::vector<std::uint8_t>& data);
    static std::vector<std::uint8_t> UnpackData(const std::vector<std::vector<std::uint8_t>>& partialData);

    std::uint8_t msgId = 0; // the same for all parts of an array
    std::uint8_t totalParts = 0;
    std::uint8_t partIndex = 0;
    std::vector<std::uint8_t> data;

protected:
    void Fields(Wire& wire) override;
};

// Collects the parts of one array, in any order.
class PartialBinaryArrayReceiver {
public:
    explicit PartialBinaryArrayReceiver(const PartialBinaryArrayMessage& firstMessage);

    std::uint8_t MsgId() const { return _id; }
    void ApplyMessage(const PartialBinaryArrayMessage& msg);
    bool DataReady() const { return !_partialData.empty() && _recievedMessages == _partialData.size(); }
    // Empty until every part is there.
    const std::vector<std::uint8_t>& CompiledData();

private:
    std::uint8_t _id;
    std::vector<std::vector<std::uint8_t>> _partialData;
    std::size_t _recievedMessages = 0;
    std::vector<std::uint8_t> _compiledData;
};

} // namespace Vexnet
