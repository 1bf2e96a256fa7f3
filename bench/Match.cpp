// What a match of bots costs: how much faster than it is played, a step's usual and worst time, allocations once warm.

#include "../tests/battle/TestMatch.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <new>

static std::atomic<std::size_t> allocations{0};

void* operator new(std::size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}

namespace {

using Clock = std::chrono::steady_clock;

void MatchOfBots(benchmark::State& state) {
    constexpr double warmAfter = 30; // seconds of the match
    std::vector<double> steps;       // in microseconds
    std::size_t warmSteps = 0, allocatingSteps = 0, characters = 0;
    double played = 0, spent = 0;
    for (auto _ : state) {
        TestMatch match(1);
        match.Start();
        characters = match.Battle().Characters().size();
        const double start = match.world.clock.time;
        while (!match.result && match.world.clock.time < start + 300) {
            const std::size_t before = allocations;
            const auto from = Clock::now();
            match.Step();
            steps.push_back(std::chrono::duration<double, std::micro>(Clock::now() - from).count());
            spent += steps.back() / 1e6;
            if (match.world.clock.time < start + warmAfter)
                continue;
            ++warmSteps;
            allocatingSteps += allocations != before;
        }
        played += match.world.clock.time - start;
    }
    std::sort(steps.begin(), steps.end());
    state.counters["characters"] = static_cast<double>(characters);
    state.counters["times_real_time"] = played / spent;
    state.counters["step_median_us"] = steps[steps.size() / 2];
    state.counters["step_p99_us"] = steps[steps.size() * 99 / 100];
    state.counters["allocating_steps_percent"] =
        100 * static_cast<double>(allocatingSteps) / static_cast<double>(std::max<std::size_t>(1, warmSteps));
}
BENCHMARK(MatchOfBots)->Iterations(5)->Unit(benchmark::kMillisecond);

} // namespace
