#include "engine/net/UdpHost.h"

#include "engine/world/World.h"

#include <enet/enet.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <cstddef>
#include <cstring>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

namespace Engine {

namespace {

constinit const WorldLocal<UdpHost::Opener> ownHostOpener;

// Enough for the seconds in which a main thread loads a scene.
constexpr std::size_t queuedPerConnection = 1024, queuedAtLeast = 4096;
constexpr enet_uint8 reliableChannel = 0, unreliableChannel = 1;
// Bytes. Some lines lose whatever is larger.
constexpr enet_uint32 largestDatagram = 1200;

bool StartLibrary() {
    static const bool isStarted = enet_initialize() == 0;
    return isStarted;
}

// A player's address changes when his device goes from one network to another. Only he knows the number with which the
// sum of a datagram begins, so whoever uses it is followed to where he now is.
int ENET_CALLBACK FollowPeer(ENetHost* host, ENetEvent*) {
    ENetProtocolHeader header{};
    const std::size_t length = host->receivedDataLength;
    if (length < sizeof header + sizeof(enet_uint32))
        return 0;
    std::memcpy(&header, host->receivedData, sizeof header);
    const unsigned flags = ENET_NET_TO_HOST_16(header.peerID);
    const std::size_t number = flags & ENET_PROTOCOL_MAXIMUM_PEER_ID;
    if (number >= host->peerCount)
        return 0;
    ENetPeer& peer = host->peers[number];
    const ENetAddress& sender = host->receivedAddress;
    if (peer.state != ENET_PEER_STATE_CONNECTED ||
        (peer.address.host == sender.host && peer.address.port == sender.port))
        return 0;
    enet_uint8* const place =
        host->receivedData +
        (flags & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? sizeof header : offsetof(ENetProtocolHeader, sentTime));
    enet_uint32 told = 0;
    std::memcpy(&told, place, sizeof told);
    std::memcpy(place, &peer.connectID, sizeof told);
    const ENetBuffer datagram{.data = host->receivedData, .dataLength = length};
    if (host->checksum(&datagram, 1) == told)
        peer.address = sender;
    std::memcpy(place, &told, sizeof told);
    return 0;
}

// The library runs on a thread of its own, so that a connection outlives a main thread that is busy for seconds. The
// two sides exchange work through a queue each way.
class EnetHost : public UdpHost {
public:
    explicit EnetHost(const UdpSettings& settings) : _settings(settings), _states(Slots()) {
        ENetAddress address{};
        address.port = static_cast<enet_uint16>(settings.port);
        if (settings.accepts && enet_address_set_host_ip(&address, settings.address.c_str()) != 0)
            return;
        // More places than connections, so that a surplus client gets an answer.
        _host = enet_host_create(&address, Slots() + 4, 2, 0, 0);
        if (!_host)
            return;
        _host->checksum = enet_crc32;
        if (settings.accepts)
            _host->intercept = FollowPeer;
        _host->mtu = largestDatagram;
        for (ENetPeer& peer : std::span(_host->peers, _host->peerCount))
            peer.mtu = largestDatagram;
        ENetAddress bound{};
        if (enet_socket_get_address(_host->socket, &bound) == 0)
            _port = bound.port;
        _thread = std::thread([this] { Run(); });
    }

    ~EnetHost() override {
        if (!_host)
            return;
        {
            std::lock_guard lock(_mutex);
            _isStopping = true;
        }
        _thread.join();
        _received.insert(_received.end(), _taken.begin() + static_cast<std::ptrdiff_t>(_next), _taken.end());
        for (Incoming& incoming : _received)
            Free(incoming.packet);
        Free(_shown);
        enet_host_destroy(_host);
    }

    bool IsOpen() const { return _host != nullptr; }

    int Port() const override { return _port; }

    int Connect(std::string_view address, int port, NetworkError& error) override {
        ENetAddress target{};
        target.port = static_cast<enet_uint16>(port);
        const std::string name(address);
        if (enet_address_set_host(&target, name.c_str()) != 0) {
            error = NetworkError::DNSFailure;
            return 0;
        }
        std::lock_guard lock(_mutex);
        const int connection = FreeSlot();
        if (connection == 0) {
            error = NetworkError::NoResources;
            return 0;
        }
        State(connection) = SlotState::Connecting;
        _orders.push_back({Order::Kind::Connect, connection, target, nullptr});
        error = NetworkError::Ok;
        return connection;
    }

    NetworkError Disconnect(int connection) override {
        std::lock_guard lock(_mutex);
        if (!IsTaken(connection))
            return NetworkError::WrongConnection;
        State(connection) = SlotState::Closing;
        DropQueued(_received, 0, connection);
        DropQueued(_taken, _next, connection);
        _orders.push_back({Order::Kind::Disconnect, connection, {}, nullptr});
        return NetworkError::Ok;
    }

    NetworkError Send(int connection, bool isReliable, std::span<const std::uint8_t> data) override {
        if (data.size() > _settings.maxPacketSize)
            return NetworkError::MessageToLong;
        std::lock_guard lock(_mutex);
        if (!IsTaken(connection) || State(connection) == SlotState::Connecting)
            return NetworkError::WrongConnection;
        // Why the connection ended is about to be received.
        if (State(connection) == SlotState::Lost)
            return NetworkError::Ok;
        if (_orders.size() >= MaxQueued()) {
            // What may be lost is lost; a gap in the other road would break it.
            return isReliable ? NetworkError::NoResources : NetworkError::Ok;
        }
        ENetPacket* packet = enet_packet_create(data.data(), data.size(),
                                                isReliable ? ENET_PACKET_FLAG_RELIABLE : ENET_PACKET_FLAG_UNSEQUENCED);
        if (!packet)
            return NetworkError::NoResources;
        _orders.push_back({Order::Kind::Send, connection, {}, packet});
        return NetworkError::Ok;
    }

    UdpEvent Receive() override {
        Free(_shown);
        _shown = nullptr;
        if (_next == _taken.size()) {
            _taken.clear();
            _next = 0;
            std::lock_guard lock(_mutex);
            std::swap(_taken, _received);
            if (_taken.empty())
                return {};
        }
        const Incoming& incoming = _taken[_next++];
        _shown = incoming.packet;
        if (incoming.kind == UdpEvent::Kind::Disconnect) {
            std::lock_guard lock(_mutex);
            DropQueued(_orders, 0, incoming.connection);
            State(incoming.connection) = SlotState::Free;
        }
        UdpEvent event{incoming.kind, incoming.connection, incoming.error, {}};
        if (_shown)
            event.data = {_shown->data, _shown->dataLength};
        return event;
    }

private:
    // Lost: the end of the connection waits to be received.
    enum class SlotState : std::uint8_t { Free, Connecting, Open, Closing, Lost };

    struct Order {
        enum class Kind : std::uint8_t { Connect, Send, Disconnect };
        Kind kind;
        int connection;
        ENetAddress address;
        ENetPacket* packet;
    };
    struct Incoming {
        UdpEvent::Kind kind;
        int connection;
        NetworkError error;
        ENetPacket* packet;
    };
    // What the thread knows of a connection.
    struct Link {
        ENetPeer* peer = nullptr;
        bool isConnected = false;
        bool isClosing = false;
        enet_uint32 since = 0; // when it got into this state
    };

    std::size_t Slots() const { return static_cast<std::size_t>(std::max(_settings.maxConnections, 1)); }
    std::size_t MaxQueued() const { return queuedAtLeast + queuedPerConnection * Slots(); }
    SlotState& State(int connection) { return _states[connection - 1]; }
    bool IsTaken(int connection) {
        return connection >= 1 && static_cast<std::size_t>(connection) <= _states.size() &&
               State(connection) != SlotState::Free && State(connection) != SlotState::Closing;
    }
    int FreeSlot() const {
        const auto free = std::find(_states.begin(), _states.end(), SlotState::Free);
        return free == _states.end() ? 0 : static_cast<int>(free - _states.begin()) + 1;
    }
    static void Free(ENetPacket* packet) {
        if (packet)
            enet_packet_destroy(packet);
    }
    // What still waits for a connection that has ended has nothing to do with the next one of its number.
    template <class Entry>
    static void DropQueued(std::vector<Entry>& queue, std::size_t start, int connection) {
        const auto isOld = [&](const Entry& entry) {
            if (entry.connection == connection)
                Free(entry.packet);
            return entry.connection == connection;
        };
        queue.erase(std::remove_if(queue.begin() + static_cast<std::ptrdiff_t>(start), queue.end(), isOld),
                    queue.end());
    }

    void Run() {
        _links.resize(_states.size());
        bool isStopping = false;
        while (!isStopping) {
            {
                std::lock_guard lock(_mutex);
                std::swap(_orders, _carriedOut);
                isStopping = _isStopping;
            }
            for (const Order& order : _carriedOut)
                CarryOut(order);
            _carriedOut.clear();
            ENetEvent event;
            int found = enet_host_service(_host, &event, isStopping ? 0 : _settings.wakeInterval);
            for (; found > 0; found = enet_host_check_events(_host, &event))
                Handle(event);
            WatchTimes();
            KeepResending();
        }
        for (Link& link : _links)
            if (link.peer)
                enet_peer_disconnect_now(link.peer, 0);
        enet_host_flush(_host);
    }

    void CarryOut(const Order& order) {
        Link& link = _links[order.connection - 1];
        switch (order.kind) {
        case Order::Kind::Connect:
            link = {enet_host_connect(_host, &order.address, 2, 0), false, false, enet_time_get()};
            if (link.peer)
                Prepare(*link.peer, order.connection);
            else
                Lose(order.connection, NetworkError::NoResources);
            break;
        case Order::Kind::Send:
            if (!link.isConnected || link.isClosing ||
                enet_peer_send(link.peer,
                               order.packet->flags & ENET_PACKET_FLAG_RELIABLE ? reliableChannel : unreliableChannel,
                               order.packet) != 0)
                Free(order.packet);
            break;
        case Order::Kind::Disconnect:
            if (!link.peer) {
                Forget(order.connection);
                break;
            }
            link.isClosing = true;
            link.since = enet_time_get();
            if (link.isConnected)
                enet_peer_disconnect_later(link.peer, 0);
            else
                Forget(order.connection);
            break;
        }
    }

    void Prepare(ENetPeer& peer, int connection) {
        peer.data = reinterpret_cast<void*>(static_cast<std::intptr_t>(connection));
        // The time-outs are ours.
        enet_peer_ping_interval(&peer, 250);
        enet_peer_timeout(&peer, 1u << 20, 1u << 30, 1u << 30);
    }

    void Handle(const ENetEvent& event) {
        int connection = static_cast<int>(reinterpret_cast<std::intptr_t>(event.peer->data));
        switch (event.type) {
        case ENET_EVENT_TYPE_CONNECT:
            // Unreliable packets are never held back.
            event.peer->packetThrottleDeceleration = 0;
            if (connection == 0) {
                std::lock_guard lock(_mutex);
                connection = _settings.accepts ? FreeSlot() : 0;
                if (connection == 0) {
                    enet_peer_disconnect(event.peer, 0);
                    return;
                }
                State(connection) = SlotState::Open;
                Prepare(*event.peer, connection);
                _links[connection - 1] = {event.peer, true, false, enet_time_get()};
            } else {
                std::lock_guard lock(_mutex);
                if (State(connection) == SlotState::Connecting)
                    State(connection) = SlotState::Open;
                Link& link = _links[connection - 1];
                link.isConnected = true;
                link.since = enet_time_get();
            }
            Report({UdpEvent::Kind::Connect, connection, NetworkError::Ok, nullptr});
            break;
        case ENET_EVENT_TYPE_RECEIVE:
            if (connection == 0 || _links[connection - 1].isClosing ||
                event.packet->dataLength > _settings.maxPacketSize) {
                Free(event.packet);
                break;
            }
            Report({UdpEvent::Kind::Data, connection, NetworkError::Ok, event.packet});
            break;
        case ENET_EVENT_TYPE_DISCONNECT:
            if (connection != 0)
                Lose(connection, NetworkError::Ok);
            break;
        case ENET_EVENT_TYPE_NONE:
            break;
        }
    }

    // The library tests its own time-outs only when it sends something again.
    void WatchTimes() {
        const enet_uint32 now = enet_time_get();
        for (std::size_t i = 0; i < _links.size(); ++i) {
            Link& link = _links[i];
            if (!link.peer)
                continue;
            const int connection = static_cast<int>(i) + 1;
            // The peer notes the time of each answer; while it is connected, pings ask for some.
            const enet_uint32 heard = link.isConnected ? std::max(link.since, link.peer->lastReceiveTime) : link.since;
            const enet_uint32 silence = now > heard ? now - heard : 0;
            if (link.isClosing) {
                if (now - link.since > _settings.disconnectTimeout)
                    Forget(connection);
            } else if (silence > (link.isConnected ? _settings.disconnectTimeout
                                                   : _settings.connectTimeout * _settings.connectAttempts)) {
                Lose(connection, NetworkError::Timeout);
            }
        }
    }

    // The library waits twice as long after each try. Over a bad link everything behind a lost packet would stand still
    // for seconds.
    void KeepResending() {
        for (ENetPeer& peer : std::span(_host->peers, _host->peerCount)) {
            if (peer.state == ENET_PEER_STATE_DISCONNECTED)
                continue;
            const enet_uint32 wait = peer.roundTripTime + 4 * peer.roundTripTimeVariance;
            ENetList& sent = peer.sentReliableCommands;
            for (auto node = enet_list_begin(&sent); node != enet_list_end(&sent); node = enet_list_next(node)) {
                auto& command = *reinterpret_cast<ENetOutgoingCommand*>(node);
                command.roundTripTimeout = std::min(command.roundTripTimeout, wait);
            }
            peer.nextTimeout = _host->serviceTime;
        }
    }

    // The other end is gone: the slot stays taken until the main thread has heard of it.
    void Lose(int connection, NetworkError error) {
        Link& link = _links[connection - 1];
        if (link.isClosing) {
            Forget(connection);
            return;
        }
        Drop(link);
        {
            std::lock_guard lock(_mutex);
            // The order to close it is on its way, and frees the slot.
            if (State(connection) == SlotState::Closing)
                return;
            State(connection) = SlotState::Lost;
        }
        Report({UdpEvent::Kind::Disconnect, connection, error, nullptr});
    }

    void Forget(int connection) {
        Drop(_links[connection - 1]);
        std::lock_guard lock(_mutex);
        State(connection) = SlotState::Free;
    }

    static void Drop(Link& link) {
        if (link.peer) {
            link.peer->data = nullptr;
            enet_peer_reset(link.peer);
        }
        link = {};
    }

    void Report(const Incoming& incoming) {
        std::unique_lock lock(_mutex);
        if (State(incoming.connection) == SlotState::Closing) {
            Free(incoming.packet);
            return;
        }
        if (_received.size() < MaxQueued() || incoming.kind != UdpEvent::Kind::Data) {
            _received.push_back(incoming);
            return;
        }
        const bool isReliable = incoming.packet->flags & ENET_PACKET_FLAG_RELIABLE;
        lock.unlock();
        Free(incoming.packet);
        if (isReliable)
            Lose(incoming.connection, NetworkError::NoResources);
    }

    const UdpSettings _settings;
    ENetHost* _host = nullptr;
    int _port = 0;
    std::thread _thread;

    // Shared by both threads.
    std::mutex _mutex;
    std::vector<SlotState> _states;
    std::vector<Order> _orders;
    std::vector<Incoming> _received;
    bool _isStopping = false;

    // The main thread's.
    std::vector<Incoming> _taken;
    std::size_t _next = 0;
    ENetPacket* _shown = nullptr;

    // The library's thread's.
    std::vector<Order> _carriedOut;
    std::vector<Link> _links;
};

} // namespace

std::unique_ptr<UdpHost> UdpHost::Open(const UdpSettings& settings) {
    if (*ownHostOpener)
        return (*ownHostOpener)(settings);
    if (!StartLibrary())
        return nullptr;
    auto host = std::make_unique<EnetHost>(settings);
    return host->IsOpen() ? std::move(host) : nullptr;
}

void UdpHost::SetOpener(Opener opener) {
    *ownHostOpener = std::move(opener);
}

} // namespace Engine
