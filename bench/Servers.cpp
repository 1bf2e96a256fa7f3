// What the servers of ./play cost beside the game: a core's share while a match is played, and how much longer a
// request takes because what it changed is kept.

#include "CpuClock.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "engine/base/Bytes.h"
#include "engine/net/WebSocket.h"
#include "engine/world/Time.h"
#include "meta/Wire.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/SessionMessages.h"
#include "servers/LocalServers.h"
#include "servers/meta/Inhabitants.h"
#include "servers/meta/Ledger.h"
#include "servers/meta/operations/Matches.h"
#include "session/OnlineMatch.h"

#include <benchmark/benchmark.h>

#include <atomic>
#include <thread>

namespace {

// With one player, and bots in all other places.
void Match(benchmark::State& state) {
    const Data::LevelId level(static_cast<int>(state.range(0)));
    OnlineMatch match(level);
    match.Join("Kim");
    if (!match.Start())
        return state.SkipWithError("the match doesn't begin");
    // Set before the loop, which calls the server's step itself and times it apart from the
    // client's.
    match.isServerSilent = true;
    // The time that is played in the whole loop, as each iteration is one step. Were a step 0.02 s
    // long and took it 0.001 s to compute, the share would be 0.05 of a core.
    const double length = static_cast<double>(state.max_iterations) * Engine::World::FixedDeltaTime;
    double seconds = 0;
    for (auto _ : state) {
        const auto start = CpuClock::now();
        match.server->Step();
        const double step = std::chrono::duration<double>(CpuClock::now() - start).count();
        // With UseManualTime the benchmark reports what it is handed here, so the client's step,
        // which comes after, stays out of the result.
        state.SetIterationTime(step);
        seconds += step;
        match.Step(); // the client's part
    }
    state.counters["share_of_a_core"] = seconds / length;
    const Engine::World::Scope scope(match.server->world);
    state.SetLabel(Game::LevelIdExtensions::GetData(level)->sceneName);
}
BENCHMARK(Match)->Arg(1)->Arg(3)->Arg(37)->Arg(38)->Iterations(4'000)->UseManualTime()->Unit(benchmark::kMicrosecond);

// A match is opened in parts: how long nobody is answered at the most.
void Open(benchmark::State& state) {
    TestWorld world;
    AccountServer server;
    AddInhabitants(server);
    // AddInhabitants has to come before this, because front() needs a list that isn't empty.
    ServedPlayer& first = server.Players().front();
    const Game::LevelData& level = *Game::LevelIdExtensions::GetData(Data::LevelId(static_cast<int>(state.range(0))));
    double whole = 0;
    for (auto _ : state) {
        // Made anew in each iteration, so that StepNext() doesn't go on with a battle that an
        // earlier iteration opened.
        Battles battles(server);
        const Meta::MatchInfo match = Matches::Make(server, level, Meta::MatchType::Rating, "", {&first});
        double longest = 0;
        // Times one part by itself and keeps two figures: the longest part of this iteration, and
        // the sum over all iterations. Parts of 3, 8 and 2 ms make a longest of 8 and add 13 to
        // the whole.
        const auto measure = [&](auto act) {
            const auto start = CpuClock::now();
            act();
            const double seconds = std::chrono::duration<double>(CpuClock::now() - start).count();
            longest = std::max(longest, seconds);
            whole += seconds;
        };
        // This call is timed as a part too, since whoever asks meanwhile waits for it just as for
        // the steps that follow.
        measure([&] { server.openBattle(match); });
        for (int i = 0; i < 10; ++i)
            measure([&] { battles.StepNext(); });
        state.SetIterationTime(longest);
    }
    // The sum of seconds over all iterations becomes the mean of one opening in milliseconds,
    // while the time of the benchmark itself is the mean of the longest parts.
    state.counters["whole_ms"] = 1'000 * whole / static_cast<double>(state.max_iterations);
    state.SetLabel(level.sceneName);
}
BENCHMARK(Open)->Arg(1)->Arg(3)->Arg(7)->Arg(37)->Arg(38)->Iterations(10)->UseManualTime()->Unit(
    benchmark::kMillisecond);

// One player's account has changed, among those of all whom the server knows.
void Keep(benchmark::State& state) {
    TestWorld world;
    AccountServer server;
    AddInhabitants(server);
    Ledger ledger(server);
    // The id is copied and the player is looked up by it in each iteration, so the lookup is a
    // part of what is measured.
    const std::string id = server.AddPlayer("Ilka").account.playerId;
    for (auto _ : state) {
        // Without a change in each iteration there would be nothing new to keep.
        ++server.Find(id)->account.softCurrency;
        if (!ledger.Keep())
            return state.SkipWithError("the data folder can't be written");
    }
}
BENCHMARK(Keep)->Unit(benchmark::kMicrosecond);

// A request with its answer, and what it changed being kept: for a newcomer, and for who has played for years and
// deletes nothing.
void Answer(benchmark::State& state) {
    TestWorld world;
    AccountServer server;
    server.isForTests = true;
    AddInhabitants(server);
    // A connection that drops its answers. Its number tells Receive who is asking.
    const int line = server.Open({.send = [](const auto&) {},
                                  .close =
                                      [](int, const auto&) {
                                      }});
    // Packs a request as it comes over the net: two bytes for its type, four bytes that hold 1,
    // then its fields. It is handled before Receive returns, which the code after the login relies
    // on.
    const auto ask = [&](const Meta::AbstractRequest& request) {
        Engine::ByteWriter writer;
        writer.Write(static_cast<std::uint16_t>(request.Type()));
        writer.Write(std::uint32_t{1});
        Meta::Wire::Write(writer, request);
        server.Receive(line, writer.Bytes());
    };
    Meta::AuthRequest login;
    login.deviceId = "device";
    ask(login);
    // The login has just added the newcomer at the end of the list, so nothing may add another
    // player between the two.
    ServedPlayer& player = server.Players().back();
    if (state.range(0) > 0) {
        Meta::UseCheatRequest cheat;
        for (const auto type : {Meta::CheatType::UpgradeAll, Meta::CheatType::GiveAllQuests}) {
            cheat.type = type;
            ask(cheat);
        }
        // The argument is also the number of mails: 900 of them, with 100 of the currency each,
        // stay in the account while it is measured.
        for (std::int64_t i = 0; i < state.range(0); ++i)
            server.SendMail(
                player, Meta::InboxType::Event,
                {.rewards = {{.type = Meta::KitRewardType::SoftCurrency, .amount = 100}}, .bindings = {"Regatta"}});
    }
    Ledger ledger(server);
    Meta::UpdateCountryCodeRequest request;
    for (auto _ : state) {
        // Goes from DE to FR and back, so each request differs from the one before and there is a
        // change to keep.
        request.countryCode = request.countryCode == "DE" ? "FR" : "DE";
        ask(request);
        if (!ledger.Keep())
            return state.SkipWithError("the data folder can't be written");
    }
}
BENCHMARK(Answer)->Arg(0)->Arg(900)->Unit(benchmark::kMicrosecond);

// People who have played for months ask and get mail in turn while a week ends, and half of all are away: the longest
// of all steps, in which the battles wait, and what it was spent on.
void Crowded(benchmark::State& state) {
    constexpr double step = 0.05, midnight = 1'796'601'600; // seconds; of a Sunday
    // The clock begins a minute before midnight. 2400 steps of 0.05 s are 120 s, so the week ends
    // about halfway through the loop.
    TestWorld world(midnight - 60);
    AccountServer server;
    server.isForTests = true;
    AddInhabitants(server);
    std::vector<int> lines;
    const auto ask = [&](int line, const Meta::AbstractRequest& request) {
        Engine::ByteWriter writer;
        writer.Write(static_cast<std::uint16_t>(request.Type()));
        writer.Write(std::uint32_t{1});
        Meta::Wire::Write(writer, request);
        server.Receive(line, writer.Bytes());
    };
    std::vector<std::string> ids;
    for (std::int64_t i = 0; i < state.range(0); ++i) {
        lines.push_back(server.Open({.send = [](const auto&) {},
                                     .close =
                                         [](int, const auto&) {
                                         }}));
        Meta::AuthRequest login;
        login.deviceId = "device" + std::to_string(i);
        ask(lines.back(), login);
        Meta::UseCheatRequest cheat;
        for (const auto type : {Meta::CheatType::UpgradeAll, Meta::CheatType::GiveAllQuests}) {
            cheat.type = type;
            ask(lines.back(), cheat);
        }
        // The id is kept instead of a reference, and the player is found by it later, however many
        // have joined since.
        ids.push_back(std::as_const(server).Players().back().account.playerId);
        for (int mail = 0; mail < 100; ++mail)
            server.SendMail(
                *server.Find(ids.back()), Meta::InboxType::Event,
                {.rewards = {{.type = Meta::KitRewardType::SoftCurrency, .amount = 100}}, .bindings = {"Regatta"}});
    }
    // Lines are closed from the end, so lines[i] still belongs to ids[i] for those that remain. Of
    // 100 players 50 stay connected, and all 100 ids remain.
    while (lines.size() > ids.size() / 2) {
        server.Closed(lines.back());
        lines.pop_back();
    }
    Ledger ledger(server);
    // Called once outside of measure, so that what is due right after the preparation doesn't
    // count as the longest step.
    server.Live();
    double longest = 0, longestLife = 0, longestKeeping = 0;
    // Raises the maximum in milliseconds but returns seconds, as SetIterationTime wants them:
    // 0.012 s lifts it to at least 12 and returns 0.012.
    const auto measure = [](double& most, auto act) {
        const auto start = CpuClock::now();
        act();
        const double seconds = std::chrono::duration<double>(CpuClock::now() - start).count();
        most = std::max(most, 1'000 * seconds);
        return seconds;
    };
    std::size_t turn = 0;
    Meta::UpdateCountryCodeRequest request;
    for (auto _ : state) {
        world.Step(step);
        // Takes those who are connected in turn: with 50 lines, each asks 48 times in 2400 steps.
        const std::size_t who = turn++ % lines.size();
        request.countryCode = request.countryCode == "DE" ? "FR" : "DE";
        bool isKept = false;
        // The inner measurements lie within the outer one, so the longest step contains both. Each
        // maximum is kept by itself, and the three may come from different steps.
        const double seconds = measure(longest, [&] {
            measure(longestLife, [&] { server.Live(); });
            ask(lines[who], request);
            server.SendMail(*server.Find(ids[who]), Meta::InboxType::Note, {.id = "full-disk"});
            measure(longestKeeping, [&] { isKept = ledger.KeepPart(std::chrono::milliseconds(10)); });
        });
        // What didn't fit into the first part is kept now, each part counted as a step of its own.
        // So the next iteration begins with nothing left over, and the time of this one holds the
        // first part alone.
        while (!isKept)
            measure(longest,
                    [&] { measure(longestKeeping, [&] { isKept = ledger.KeepPart(std::chrono::milliseconds(10)); }); });
        state.SetIterationTime(seconds);
    }
    state.counters["longest_ms"] = longest;
    state.counters["of_time_passing_ms"] = longestLife;
    state.counters["of_keeping_ms"] = longestKeeping;
}
BENCHMARK(Crowded)->Arg(2)->Arg(100)->Arg(200)->Iterations(2'400)->UseManualTime()->Unit(benchmark::kMillisecond);

// Servers on a thread of their own, with so many matches that go on.
class BusyServers {
public:
    // Returns once Run has set _isReady, so whoever has made the object can read the address at
    // once.
    explicit BusyServers(std::int64_t matches) : _thread([this, matches] { Run(matches); }) { _isReady.wait(false); }
    // The thread must be joined before its std::thread is destroyed, or the program is terminated.
    // Run looks at _isOver between two steps, so this waits for the step under way.
    ~BusyServers() {
        _isOver = true;
        _thread.join();
    }

    // Written by the thread before it sets _isReady and not changed later, which is why it needs
    // no lock.
    std::string address;
    std::atomic<double> played = 0; // seconds, of the last match

private:
    void Run(std::int64_t matches) {
        const TestWorld world;
        WebSocketServer sockets;
        LocalServers servers(sockets, LocalServers::Accounts::Forgotten);
        ServedPlayer& first = *servers.meta.Find(servers.meta.Players().front().account.playerId);
        const Game::LevelData& level = *Game::LevelIdExtensions::GetData(Data::LevelId(1));
        for (std::int64_t i = 0; i < matches; ++i) {
            servers.meta.openBattle(Matches::Make(servers.meta, level, Meta::MatchType::Rating, "", {&first}));
            // Newest() is the battle that the line before has opened, so the two calls belong
            // together.
            servers.battles.Newest().Begin();
        }
        address = sockets.Address();
        _isReady = true;
        _isReady.notify_all();
        while (!_isOver) {
            servers.Step();
            // Without a match there is no newest battle to ask. Then played stays 0, and so does
            // the speed that Crowd reports.
            if (matches > 0)
                played = servers.battles.Newest().On([](auto*) { return Engine::Time::Now(); });
        }
    }

    std::atomic<bool> _isReady = false, _isOver = false;
    // Declared last, because members are initialized in this order: the thread starts at once and
    // uses all those above.
    std::thread _thread;
};

// One client asks as fast as he is answered: how long he waits, and how fast the battles run meanwhile. 1 is the speed
// at which they are played.
void Crowd(benchmark::State& state) {
    using Clock = Engine::WallClock;
    // Wall time is needed here, as the client sleeps while he waits and the work is done on
    // another thread.
    const auto secondsSince = [](Clock::time_point start) {
        return std::chrono::duration<double>(Clock::now() - start).count();
    };
    BusyServers servers(state.range(0));
    const TestWorld world;
    Engine::WebSocket client(servers.address);
    client.Connect();
    // Takes events until one fits and drops the others. It sleeps only if there was none, so an
    // answer may be noticed some 50 microseconds late.
    const auto await = [&](auto isIt) {
        for (Engine::WebSocket::Event event; !isIt(event = client.Receive());)
            if (event.kind == Engine::WebSocket::Event::Kind::Nothing)
                std::this_thread::sleep_for(std::chrono::microseconds(50));
    };
    await([](const auto& event) { return event.kind == Engine::WebSocket::Event::Kind::Opened; });
    const auto ask = [&](const Meta::AbstractRequest& request) {
        Engine::ByteWriter writer;
        writer.Write(static_cast<std::uint16_t>(request.Type()));
        writer.Write(std::uint32_t{1});
        Meta::Wire::Write(writer, request);
        // Started after the request is packed, so what is measured is the sending and the waiting.
        const auto start = Clock::now();
        client.Send(writer.Take());
        // An answer begins with the type of its request, by which it is told from other messages.
        await([&](const Engine::WebSocket::Event& event) {
            return Engine::ByteReader(event.message).Read<std::uint16_t>() == static_cast<int>(request.Type());
        });
        return secondsSince(start);
    };
    Meta::AuthRequest login;
    login.deviceId = "device";
    ask(login);
    // Read together with the clock and after the login, so that the speed covers the same span in
    // both: 60 s played in 30 s would be 2.
    const double before = servers.played;
    const auto start = Clock::now();
    double longest = 0;
    Meta::UpdateCountryCodeRequest request;
    for (auto _ : state) {
        request.countryCode = request.countryCode == "DE" ? "FR" : "DE";
        const double seconds = ask(request);
        state.SetIterationTime(seconds);
        longest = std::max(longest, seconds);
    }
    state.counters["longest_ms"] = 1'000 * longest;
    state.counters["speed"] = (servers.played - before) / secondsSince(start);
}
BENCHMARK(Crowd)->Arg(0)->Arg(5)->Arg(50)->Iterations(1'000)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
