// What the battle's screen costs: its share of a frame, and what it allocates when nothing has changed since it last
// looked.

#include "../tests/battle/TestMatch.h"
#include "Allocations.h"
#include "CpuClock.h"
#include "content/battle/GameplayConfig.h"
#include "engine/ui/EventSystem.h"
#include "ui/battle/GameScreen.h"

#include <benchmark/benchmark.h>

#include <chrono>

namespace {

using Clock = CpuClock;

// The match first runs up to its limit of 20, so that the measurement begins in the midst of a
// battle. Each iteration then times one step of the match and the screen's update after it.
void BattleScreen(benchmark::State& state, std::string_view level) {
    TestMatch match(1, true, level);
    Game::GameplayConfig::Instance().teamDeathmatchSettings.winScoreValue = 1 << 20; // it doesn't end meanwhile
    match.Start();
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    Game::UI::GameScreen& screen = Game::UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 20);
    double frames = 0, screens = 0;
    std::size_t made = 0;
    for (auto _ : state) {
        const auto start = Clock::now();
        match.Step();
        const auto middle = Clock::now();
        screen.LateUpdateScreen();
        frames += std::chrono::duration<double>(middle - start).count();
        screens += std::chrono::duration<double>(Clock::now() - middle).count();
        // No step lies between this update and the one before, so whatever it allocates is spent
        // on an unchanged battle. It runs after the clock was last read and adds nothing to either
        // time.
        const std::size_t before = allocations;
        screen.LateUpdateScreen();
        made += allocations - before;
    }
    // The screen's time is set against that of the match step alone: 1 ms beside a step of 4 ms
    // gives 0.25.
    state.counters["share_of_a_frame"] = screens / frames;
    state.counters["allocations_when_still"] = static_cast<double>(made) / static_cast<double>(state.iterations());
}
// Since the count is fixed, the library doesn't choose one itself, and each run covers the same
// length of battle.
BENCHMARK_CAPTURE(BattleScreen, TeamDeathmatch, "Yard")->Iterations(4000);
BENCHMARK_CAPTURE(BattleScreen, Control, "HarborControl")->Iterations(2000);
BENCHMARK_CAPTURE(BattleScreen, PointControlScoring, "HarborPoint")->Iterations(2000);
BENCHMARK_CAPTURE(BattleScreen, Deathmatch, "HarborCase")->Iterations(2000);
BENCHMARK_CAPTURE(BattleScreen, ZombieMode, "Lighthouse")->Iterations(2000);
BENCHMARK_CAPTURE(BattleScreen, BattleRoyale, "IslandRoyale")->Iterations(2000);

} // namespace
