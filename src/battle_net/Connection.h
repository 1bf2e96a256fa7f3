#pragma once

#include "battle_net/BuiltInMessages.h"

#include <span>
#include <vector>

namespace Vexnet {

class PeerEntity;

// One end of a battle connection: collects messages and packs them into packets. The server's end also remembers what
// its last packets carried, until the client has confirmed them.
class Connection {
public:
    static constexpr std::size_t MAX_SEND_MSGS_COUNT = 4096;
    static constexpr std::size_t MAX_PACKETS_COUNT = 100;

    Connection();

    void Init(PeerEntity& peer, int id);
    void Shutdown();
    bool IsActive() const { return _isActive; }

    void SendMessage(MessageRef<> msg, UDPSendType sendType);
    // Sends everything that was collected.
    void SendStoredData();
    void HandlePacketConfirmation(const PacketConfirmationMessage& msg);

    // Logs how much of the wire each type of message would take, the costliest first.
    static void AnalyzeData(std::span<const MessageRef<>> msgs);

    int Id = 0;

private:
    struct Packet {
        bool isNull = true; // nothing to be confirmed
        int id = 0;
        int time = 0;
        int sentTime = 0; // as the client knows it, and confirms it
        bool isReusable = true;
        std::vector<MessageRef<>> msgs;

        void Clear();
    };
    using Queue = std::vector<MessageRef<>>;

    Queue& QueueOf(UDPSendType type) { return _sendData[static_cast<std::size_t>(type)]; }
    void SendQueue(UDPSendType sendType);
    void SortByType(Queue& queue);
    void ResetStream();
    void SendData(UDPSendType sendType);
    std::size_t ChoosePacket() const;
    void Keep(MessageRef<> message);

    PeerEntity* _peer = nullptr;
    Queue _sendData[2];
    Queue _sorted;
    std::vector<std::uint64_t> _order;
    std::vector<Packet> _packets; // on a server
    std::size_t _currentPacketIndex = 0;
    int _packetId = 0;
    BinaryStream _sendStream;
    bool _isActive = false;
};

} // namespace Vexnet
