// What a battle server spends on each send tick, with 64 clients that confirm everything and 500 replicated objects of
// which every tenth moves.

#include "../tests/battle_net/TestMatch.h"
#include "Allocations.h"
#include "engine/reflect/Reflect.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <chrono>

REFLECT(TestTrigger, Vexnet::AbstractTriggerComponent)

using namespace Vexnet;

namespace {

constexpr int Clients = 64, Objects = 500;

// Plays the clients: they log in at once and confirm each packet before the next step.
class ConfirmingClients : public Engine::UdpHost {
public:
    // Room for 65536 answers from the start, which clear() keeps, so that the growth of this queue
    // doesn't show among the server's allocations.
    ConfirmingClients() { _answers.reserve(1 << 16); }

    int Port() const override { return 1; }
    int Connect(std::string_view, int, Engine::NetworkError&) override { return 0; }
    Engine::NetworkError Disconnect(int) override { return Engine::NetworkError::Ok; }

    // Reads just the head of the packet, 7 bits of id and then the time, which is all that a
    // confirmation needs. The answer waits in the queue until Receive gives it out.
    Engine::NetworkError Send(int connection, bool, std::span<const std::uint8_t> data) override {
        sentBytes += data.size();
        _packet.Init(data.data(), data.size());
        const int id = static_cast<int>(_packet.ReadBits(7));
        _answers.push_back({connection, id, _packet.ReadGameTime()});
        return Engine::NetworkError::Ok;
    }

    // Gives one event a call. The first 128 calls are the logins, two for each client; after them
    // come the queued answers, and an empty event once the queue is used up.
    Engine::UdpEvent Receive() override {
        if (_joined < 2 * Clients) {
            const int connection = _joined / 2 + 1;
            // The connection is worked out before the count goes up: with _joined at 6 and 7,
            // connection 4 first connects and then sends its login.
            if (_joined++ % 2 == 0)
                return {Engine::UdpEvent::Kind::Connect, connection, Engine::NetworkError::Ok, {}};
            const auto auth = GetMessage<PlayerAuthMessage>();
            auth->playerId = "player " + std::to_string(connection);
            auth->playerData.Reset();
            return Packet(connection, {auth.Get(), GetMessage<PlayerLoadedMessage>().Get()});
        }
        // Answers are read by index and dropped together. The index must go back with them, or it
        // would point past the next ones.
        if (_next == _answers.size()) {
            _answers.clear();
            _next = 0;
            return {};
        }
        const Answer& answer = _answers[_next++];
        const auto confirmation = GetMessage<PacketConfirmationMessage>();
        confirmation->packetId = answer.id;
        confirmation->packetTime = answer.time;
        return Packet(answer.connection, {confirmation.Get()});
    }

    std::size_t sentBytes = 0;

private:
    struct Answer {
        int connection, id, time;
    };

    // Writes the same head that Send reads, then the messages. Each call refills the one buffer,
    // so a packet's bytes last only until the next is made.
    Engine::UdpEvent Packet(int connection, std::initializer_list<AbstractMessage*> messages) {
        _answer.Reset();
        _answer.WriteBits(0, 7);
        _answer.WriteGameTime(NetworkEnviroment::Now().InMilliseconds());
        for (AbstractMessage* message : messages)
            message->Serialize(_answer, -1);
        _answer.WriteMessageType(0, -1);
        return {Engine::UdpEvent::Kind::Data,
                connection,
                Engine::NetworkError::Ok,
                {_answer.Buffer(), _answer.UsedBytes()}};
    }

    int _joined = 0;
    std::vector<Answer> _answers;
    std::size_t _next = 0;
    BinaryStream _packet{450}, _answer{450};
};

void ServerTick(benchmark::State& state) {
    TestSide server{NetworkType::Server, Objects};
    Engine::World::Scope scope(server.world);
    ConfirmingClients* clients = nullptr;
    // Must be set before the server opens its host. Ownership goes to who opens it, and the plain
    // pointer stays behind to read sentBytes.
    Engine::UdpHost::SetOpener([&](const Engine::UdpSettings&) {
        auto host = std::make_unique<ConfirmingClients>();
        clients = host.get();
        return std::unique_ptr<Engine::UdpHost>(std::move(host));
    });
    server.Start();
    NetworkEnviroment::Server().InitHost(1, Clients);

    int step = 0;
    // Moves 50 of the 500 boxes, and x differs from that of the step before each time: 0.1 after
    // step 1, 99.9 after step 999, then 0 again.
    const auto stepOnce = [&] {
        ++step;
        for (int i = 0; i < Objects; i += 10)
            server.boxes[i]->GetTransform().SetPosition(
                {0.1f * static_cast<float>(step % 1000), 0, static_cast<float>(i % 100)});
        server.Step();
    };
    // These 1000 steps also take in the logins, so the measured ticks begin with everybody
    // connected. Memory in use grows by what the clients need: 6553600 bytes more would be 100 KB
    // for each of 64.
    const std::size_t before = mallinfo2().uordblks;
    for (int i = 0; i < 1000; ++i)
        stepOnce();
    state.counters["KB_per_connection"] =
        static_cast<double>(mallinfo2().uordblks - before) / 1024 / static_cast<double>(Clients);

    const std::size_t bytes = clients->sentBytes, made = allocations;
    std::size_t ticks = 0;
    for (auto _ : state) {
        stepOnce(); // every second step sends
        stepOnce();
        ++ticks;
    }
    const auto perTick = [&](std::size_t count) {
        return static_cast<double>(count) / static_cast<double>(ticks);
    };
    // A tick of two steps counts as 0.03 s: 1920 bytes a tick are 64000 a second, or 1000 for each
    // client.
    state.counters["bytes_per_client_and_s"] = perTick(clients->sentBytes - bytes) / 0.03 / Clients;
    state.counters["allocations_per_tick"] = perTick(allocations - made);
}
BENCHMARK(ServerTick)->Unit(benchmark::kMicrosecond);

} // namespace
