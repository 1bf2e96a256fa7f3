// What a battle royale of 15 costs, from the first step to the last survivor: how much faster than it is played, and
// the usual and worst time of a step.

#include "../tests/battle/TestMatch.h"
#include "CpuClock.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

namespace {

using Clock = CpuClock;

void BattleRoyaleOfBots(benchmark::State& state) {
    std::vector<double> steps; // in microseconds
    double played = 0, spent = 0;
    std::size_t players = 0;
    for (auto _ : state) {
        TestMatch match(1, true, "IslandRoyale");
        match.Start();
        players = match.Battle().GetPlayers().size();
        const double start = match.world.clock.time;
        while (!match.Battle().IsGameFinished) {
            const auto from = Clock::now();
            match.Step();
            steps.push_back(std::chrono::duration<double, std::micro>(Clock::now() - from).count());
            spent += steps.back() / 1e6;
        }
        played += match.world.clock.time - start;
    }
    std::sort(steps.begin(), steps.end());
    state.counters["players"] = static_cast<double>(players);
    state.counters["times_real_time"] = played / spent;
    state.counters["step_median_us"] = steps[steps.size() / 2];
    state.counters["step_p99_us"] = steps[steps.size() * 99 / 100];
}
BENCHMARK(BattleRoyaleOfBots)->Iterations(2)->Unit(benchmark::kMillisecond);

} // namespace
