// What the largest crowd of zombies costs that the shipped content sends: how much faster than it is played, and the
// usual and worst time of a step.

#include "../tests/battle/TestMatch.h"
#include "CpuClock.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "battle_net/CheatCommand.h"
#include "bots/AbstractBehaviour.h"
#include "characters/weapon/WeaponLogic.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

namespace {

using Clock = CpuClock;

constexpr int LargestWave = 7;
constexpr double Duration = 60; // seconds of the match, once all are there

// The players neither fight nor fall, so that nobody leaves.
void LargestWaveOfZombies(benchmark::State& state) {
    std::vector<double> steps; // in microseconds
    double played = 0, spent = 0;
    std::size_t zombies = 0;
    for (auto _ : state) {
        TestMatch match(1, true, "Lighthouse");
        match.Start();
        auto& rules = static_cast<Game::ZombieModeGameLogic&>(*match.Battle().GameLogic());
        while (rules.Wave() < LargestWave) {
            match.Battle().HandleCheatMessage(Game::CheatCommand::EndZombieWave, nullptr);
            match.Step();
        }
        for (const auto& player : match.Battle().GetPlayers()) {
            player->ai[0] = nullptr;
            player->ActiveAvatar()->Health()->SetMultiplier(600);
            player->ActiveAvatar()->Health()->ForceSetValue(Game::Health::MAX_VALUE, {});
            player->ActiveAvatar()->weapon->SetEnabled(false);
        }
        match.RunUntil([&] { return rules.AliveZombiesCount() >= 20; }, 120);
        zombies = static_cast<std::size_t>(rules.AliveZombiesCount());
        for (const double end = match.world.clock.time + Duration; match.world.clock.time < end;) {
            const auto from = Clock::now();
            match.Step();
            steps.push_back(std::chrono::duration<double, std::micro>(Clock::now() - from).count());
            spent += steps.back() / 1e6;
        }
        played += Duration;
    }
    std::sort(steps.begin(), steps.end());
    state.counters["zombies"] = static_cast<double>(zombies);
    state.counters["times_real_time"] = played / spent;
    state.counters["step_median_us"] = steps[steps.size() / 2];
    state.counters["step_p99_us"] = steps[steps.size() * 99 / 100];
}
BENCHMARK(LargestWaveOfZombies)->Iterations(2)->Unit(benchmark::kMillisecond);

} // namespace
