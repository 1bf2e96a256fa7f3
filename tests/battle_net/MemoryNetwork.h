/*
 * Stands in for UDP in tests: every host it opens keeps a queue of packets sorted by arrival time,
 * and Send puts packets straight into the queue of the other end. Nothing moves by itself. Advance
 * sets the clock forward, and Receive then hands out one due event per call. All hosts share the
 * clock and one random generator, so a seed repeats a run as long as the calls come in the same
 * order. Hosts refer to the network and to each other, so the network must outlive them.
 */
#pragma once

#include "engine/base/Random.h"
#include "engine/net/UdpHost.h"

#include <algorithm>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <vector>

// A network in memory whose time the test sets. Unreliable packets get lost, doubled and overtake each other; lost
// reliable ones come late and hold up those behind them.
class MemoryNetwork {
public:
    // loss and doubled are chances per packet, jitter is the greatest extra delay. Keep loss
    // clearly below 1, because a reliable packet is thrown again until it gets through.
    explicit MemoryNetwork(std::uint64_t seed, float loss = 0, float doubled = 0, int jitter = 0)
        : loss(loss), doubled(doubled), jitter(jitter), _random(seed) {}

    // Makes it the network of the current world.
    void Use() {
        // The opener keeps a pointer to this network, so no host may be opened through it once the
        // network is gone.
        Engine::UdpHost::SetOpener([this](const Engine::UdpSettings& settings) {
            return std::unique_ptr<Engine::UdpHost>(std::make_unique<Host>(*this, settings));
        });
    }

    // The same, for servers that are told their network.
    std::function<void()> Choice() {
        return [this] {
            Use();
        };
    }

    void Advance(int ms) { _now += ms; }

    // Nothing arrives that is sent within this time.
    void FallSilent(int ms) { _silentUntil = std::max(_silentUntil, _now + ms); }

    // As if the other end of the host's first connection had sent it.
    void Inject(int port, const std::vector<std::uint8_t>& data) {
        // Skips delay, loss and the packet count: the data is due at once, behind whatever else is
        // due by now. The port must belong to a living host, otherwise at() throws.
        _hosts.at(port)->Put({_now, Engine::UdpEvent::Kind::Data, 1, data});
    }

    // Both ends of the host's first connection are told that it is lost.
    void Cut(int port) {
        // Disconnect tells only the other end and clears this end's queue for the connection. The
        // event for this end must therefore be put in afterwards, or it would be wiped out with
        // the rest.
        _hosts.at(port)->Disconnect(1);
        _hosts.at(port)->Put({_now, Engine::UdpEvent::Kind::Disconnect, 1, {}});
    }

    int delay = 20; // ms, each way
    float loss, doubled;
    int jitter;                                            // ms
    // Counts calls of Send on a living connection: lost packets are included, doubled ones count
    // once, and connection events and injected data not at all.
    std::size_t packets = 0;                               // ever sent
    std::vector<std::vector<std::uint8_t>>* log = nullptr; // takes a copy of each
    int loggedPort = 0;                                    // whose packets those are; 0: everybody's

private:
    struct Packet {
        // The network time from which Receive may hand it out.
        int at;
        Engine::UdpEvent::Kind kind;
        // The number by which the receiver, not the sender, knows the connection.
        int connection;
        std::vector<std::uint8_t> data;
    };

    class Host : public Engine::UdpHost {
    public:
        // Port 0 asks for a free one, and these are numbered from 1001 upwards.
        Host(MemoryNetwork& network, const Engine::UdpSettings& settings)
            : _network(network), _port(settings.port ? settings.port : ++network._lastPort), _lastAwake(network._now),
              _patience(static_cast<int>(settings.disconnectTimeout)) {
            network._hosts[_port] = this;
        }
        ~Host() override {
            // Each Disconnect removes a link, so the loop ends. It also removes the link at the
            // other end, which would otherwise keep a pointer to a dead host.
            while (!_links.empty())
                Disconnect(_links.begin()->first);
            _network._hosts.erase(_port);
        }

        int Port() const override { return _port; }

        // The address is ignored and the port alone finds the host. Connection numbers start at 1,
        // so 0 can mean failure.
        int Connect(std::string_view, int port, Engine::NetworkError& error) override {
            const auto target = _network._hosts.find(port);
            if (target == _network._hosts.end()) {
                error = Engine::NetworkError::WrongHost;
                return 0;
            }
            error = Engine::NetworkError::Ok;
            Host& other = *target->second;
            const int mine = FreeNumber(), theirs = other.FreeNumber();
            _links[mine] = {&other, theirs, 0};
            other._links[theirs] = {this, mine, 0};
            // Both links exist at once, but each end learns of it by an event. These take 1 and 2
            // ms whatever the delay, and are never lost.
            other.Put({_network._now + 1, Engine::UdpEvent::Kind::Connect, theirs, {}});
            Put({_network._now + 2, Engine::UdpEvent::Kind::Connect, mine, {}});
            return mine;
        }

        Engine::NetworkError Disconnect(int connection) override {
            // Done before the link is looked up, since events may still be queued for a connection
            // that the other end has already closed.
            std::erase_if(_packets, [&](const Packet& packet) { return packet.connection == connection; });
            const auto found = _links.find(connection);
            if (found == _links.end())
                return Engine::NetworkError::WrongConnection;
            // A copy, because erasing the entry destroys the link that is needed below.
            const Link link = found->second;
            _links.erase(found);
            link.host->_links.erase(link.connection);
            // The goodbye comes after every reliable packet already on its way: with one due at
            // 120 and the clock at 100, it arrives at 121.
            link.host->Put({std::max(link.lastReliable, _network._now) + 1,
                            Engine::UdpEvent::Kind::Disconnect,
                            link.connection,
                            {}});
            return Engine::NetworkError::Ok;
        }

        Engine::NetworkError Send(int connection, bool isReliable, std::span<const std::uint8_t> data) override {
            const auto found = _links.find(connection);
            if (found == _links.end())
                return Engine::NetworkError::WrongConnection;
            Link& link = found->second;
            ++_network.packets;
            if (_network.log && (_network.loggedPort == 0 || _network.loggedPort == _port))
                _network.log->emplace_back(data.begin(), data.end());
            Packet packet{
                _network.Arrival(), Engine::UdpEvent::Kind::Data, link.connection, {data.begin(), data.end()}};
            if (isReliable) {
                packet.at += std::max(0, _network._silentUntil - _network._now);
                // Each lost attempt costs 50 ms, so two losses in a row make the packet 100 ms
                // late.
                while (_network._random.Value() < _network.loss)
                    packet.at += 50;
                // Never earlier than the reliable packet before it. If that one is due at 170 and
                // this one at 125, both are due at 170, and Put keeps them in the order of
                // sending.
                packet.at = link.lastReliable = std::max(packet.at, link.lastReliable);
                link.host->Put(packet);
                return Engine::NetworkError::Ok;
            }
            for (int copies = _network._random.Value() < _network.doubled ? 2 : 1; copies > 0; --copies) {
                // Every copy draws its own arrival and its own loss, so of a doubled packet both,
                // one or none may arrive.
                packet.at = _network.Arrival();
                if (_network._random.Value() >= _network.loss && _network._now >= _network._silentUntil)
                    link.host->Put(packet);
            }
            return Engine::NetworkError::Ok;
        }

        Engine::UdpEvent Receive() override {
            _lastAwake = _network._now;
            for (const auto& [number, link] : _links)
                if (_network._now - link.host->_lastAwake > _patience) {
                    // number is a reference into the map entry that is about to be erased, so its
                    // value is saved first. Returning at once also keeps the loop from going on
                    // with an invalid iterator.
                    const int lost = number;
                    link.host->_links.erase(link.connection);
                    _links.erase(lost);
                    return {Engine::UdpEvent::Kind::Disconnect, lost, Engine::NetworkError::Timeout, {}};
                }
            if (_packets.empty() || _packets.front().at > _network._now)
                return {};
            // Kept in the host until the next event is taken, so the bytes outlive this call even
            // where the event only refers to them.
            _shown = std::move(_packets.front());
            _packets.pop_front();
            return {_shown.kind, _shown.connection, Engine::NetworkError::Ok, _shown.data};
        }

        // upper_bound places a packet behind those due at the same time. The order of reliable
        // packets rests on this.
        void Put(Packet packet) {
            const auto place = std::upper_bound(_packets.begin(), _packets.end(), packet.at,
                                                [](int at, const Packet& queued) { return at < queued.at; });
            _packets.insert(place, std::move(packet));
        }

    private:
        // One end of a connection. The other host holds the mirror image, and the two are made and
        // erased together.
        struct Link {
            Host* host;
            int connection; // its number there
            // When the latest reliable packet sent from this end arrives; later ones and the
            // goodbye may not overtake it.
            int lastReliable;
        };

        // A number is also taken while packets for it are still queued. Otherwise the late
        // Disconnect of an old connection would end a new one.
        int FreeNumber() const {
            int number = 1;
            const auto isPending = [&](const Packet& packet) {
                return packet.connection == number;
            };
            while (_links.contains(number) || std::any_of(_packets.begin(), _packets.end(), isPending))
                ++number;
            return number;
        }

        MemoryNetwork& _network;
        int _port;
        int _lastAwake; // when its owner looked last; a host that is asleep answers nobody
        int _patience;
        std::map<int, Link> _links;
        std::deque<Packet> _packets;
        Packet _shown;
    };

    // With a delay of 20 and a jitter of 60, a packet arrives 20 to 80 ms from now.
    int Arrival() { return _now + delay + (jitter > 0 ? _random.Range(0, jitter) : 0); }

    Engine::Random _random;
    int _now = 0, _silentUntil = 0;
    int _lastPort = 1000;
    std::map<int, Host*> _hosts;
};
