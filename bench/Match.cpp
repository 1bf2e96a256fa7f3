// What a match of bots costs: how much faster than it is played, a step's usual and worst time and who spends it,
// allocations once warm, and how the cost grows with the number of players. Then the speed of whole matches beside that
// of the last release; bench_Match COMMIT only compares them with that commit's (scripts/compare).

#include "../tests/battle/TestMatch.h"
#include "Allocations.h"
#include "CpuClock.h"
#include "bots/AbstractBehaviour.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/GameplayConfig.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <unistd.h>

namespace {

using Clock = CpuClock;

// In seconds of the match's clock, not of the time it takes to compute.
constexpr double Duration = 300;

// A match that lasts its whole time, whatever the score.
struct LongMatch : TestMatch {
    // Steps until the battle exists, changes its spawners and only then starts it. The winning
    // score of 1,048,576 is set in the shared configuration, so it outlasts this match.
    explicit LongMatch(std::size_t players) : TestMatch(1) {
        Game::GameplayConfig::Instance().teamDeathmatchSettings.winScoreValue = 1 << 20;
        while (!Game::BattleManager::Instance())
            Step();
        // The level has places for ten; more players share them.
        const Engine::Field* field = Game::BattleManager::StaticType.FindField("_spawners");
        // The field is found by its name and cast without a check, so both the name and the
        // vector's type must agree with BattleManager.
        auto& spawners = *static_cast<std::vector<Game::CharacterSpawner*>*>(field->In(&Battle()));
        // With ten places and 15 players, the entries 10 to 14 repeat 0 to 4. For fewer than ten,
        // the resize below cuts the list instead.
        while (spawners.size() < players)
            spawners.push_back(spawners[spawners.size() % 10]);
        spawners.resize(players);
        Start();
        // Taken after the start, so Played leaves out the time in which the battle was set up.
        start = world.clock.time;
    }
    double Played() const { return world.clock.time - start; }
    // Changes when somebody dies or comes back; that is recorded, and records take memory.
    std::size_t Events() {
        // An entry counts double so that changes can't cancel out: a new one that is alive after a
        // dead one gives 2 - 1 = 1, where a single weight would give 0. Each player must have at
        // least one entry.
        std::size_t events = 0;
        for (const auto& player : Battle().GetPlayers())
            events += 2 * player->stats.size() + player->stats.back().IsDead;
        return events;
    }
    bool IsOver() { return Battle().IsGameFinished || Played() >= Duration; }

    double start = 0;
};

// The first 30 seconds count for the speed and the step times, but not for the allocations, which
// are to show a match that has filled its buffers.
void MatchOfBots(benchmark::State& state) {
    constexpr double warmAfter = 30; // seconds of the match
    std::vector<double> steps;       // in microseconds
    // Adding a step's time below falls within the counted allocations, so the vector must not grow
    // there.
    steps.reserve(1 << 20);
    std::size_t warmSteps = 0, warmAllocations = 0, quietAllocations = 0;
    double played = 0, spent = 0;
    std::size_t players = 0;
    for (auto _ : state) {
        LongMatch match(static_cast<std::size_t>(state.range(0)));
        while (!match.IsOver()) {
            const std::size_t events = match.Events(), before = allocations;
            const auto from = Clock::now();
            match.Step();
            steps.push_back(std::chrono::duration<double, std::micro>(Clock::now() - from).count());
            // Sums the steps alone, so building the match and counting events don't lower
            // times_real_time.
            spent += steps.back() / 1e6;
            if (match.Played() < warmAfter)
                continue;
            ++warmSteps;
            const std::size_t made = allocations - before;
            warmAllocations += made;
            // A step in which somebody died or came back adds nothing here, so what remains is
            // memory taken without such a reason.
            quietAllocations += match.Events() == events ? made : 0;
        }
        played += match.Played();
        players = match.Battle().GetPlayers().size();
    }
    std::sort(steps.begin(), steps.end());
    // The 1 avoids a division by zero when no match lasted 30 seconds.
    const auto perWarmStep = [&](std::size_t count) {
        return static_cast<double>(count) / static_cast<double>(std::max<std::size_t>(1, warmSteps));
    };
    state.counters["players"] = static_cast<double>(players);
    state.counters["times_real_time"] = played / spent;
    state.counters["step_median_us"] = steps[steps.size() / 2];
    // The value that 99 % of the steps don't exceed: of 1000 sorted times, the one at index 990.
    state.counters["step_p99_us"] = steps[steps.size() * 99 / 100];
    state.counters["allocations_per_step"] = perWarmStep(warmAllocations);
    // A sum over both iterations, unlike the average above it, so even a single allocation shows.
    state.counters["allocations_between_deaths"] = static_cast<double>(quietAllocations);
}
BENCHMARK(MatchOfBots)->Arg(2)->Arg(10)->Arg(15)->Arg(40)->Iterations(2)->Unit(benchmark::kMillisecond);

// Adds the time of its life to a sum.
struct Stopwatch {
    // The sum is held by reference and must outlive the watch. Time is added in the destructor, so
    // a watch covers the rest of its block.
    explicit Stopwatch(double& sum) : _sum(sum) {}
    ~Stopwatch() { _sum += std::chrono::duration<double>(Clock::now() - _start).count(); }

private:
    double& _sum;
    Clock::time_point _start = Clock::now();
};

// All in seconds: step is the whole, and the others are parts of it that needn't add up to it.
struct Shares {
    double step = 0, physics = 0, characters = 0, aiming = 0, bots = 0;
};

// Takes over another component's calls to measure them.
struct MeasuredCalls : Utils::FastBehaviour {
    // Takes both events away from the behaviour and signs up for them itself, so the calls arrive
    // here and are passed on under a watch. The behaviour and the sum must outlive this component.
    void Follow(Utils::FastBehaviour& behaviour, double& sum) {
        _behaviour = &behaviour;
        _sum = &sum;
        for (const EventType kind : {EventType::OnFixedUpdate, EventType::OnLateUpdate}) {
            behaviour.RemoveEvent(kind);
            AddEvent(kind);
        }
    }
    void OnFixedUpdateEvent() override {
        // The events now come to this component, so whether the other one is switched off has to
        // be asked here.
        if (!_behaviour->IsActiveAndEnabled())
            return;
        const Stopwatch watch(*_sum);
        // The time step arrives at this component, so it is handed on before the call that uses
        // it.
        _behaviour->fixedDeltaTime = fixedDeltaTime;
        _behaviour->OnFixedUpdateEvent();
    }
    void OnLateUpdateEvent() override {
        const Stopwatch watch(*_sum);
        _behaviour->deltaTime = deltaTime;
        _behaviour->OnLateUpdateEvent();
    }

private:
    Utils::FastBehaviour* _behaviour = nullptr;
    double* _sum = nullptr;
};

// Looks for targets and shoots after the character's other logics, not among them.
struct MeasuredAiming : Utils::FastBehaviour {
    // The weapon is disabled so that it isn't updated with the character, whose share would then
    // contain the aiming. OnFixedUpdateEvent calls its ServerUpdate instead.
    void Follow(Game::Character& character, double& sum) {
        _c = &character;
        _sum = &sum;
        character.weapon->SetEnabled(false);
        AddEvent(EventType::OnFixedUpdate);
    }
    void OnFixedUpdateEvent() override {
        if (_c->Health()->IsDead)
            return;
        const Stopwatch watch(*_sum);
        _c->weapon->ServerUpdate(_c->NeedFullUpdate());
    }

private:
    Game::Character* _c = nullptr;
    double* _sum = nullptr;
};

// Takes the real mind's place in the player's list and passes UpdateLogic on to it. Both pointers
// must be set before the first step.
struct MeasuredMind : Game::AI::AbstractBehaviour {
    void UpdateLogic() override {
        const Stopwatch watch(*sum);
        mind->UpdateLogic();
    }
    Game::AI::AbstractBehaviour* mind = nullptr;
    double* sum = nullptr;
};

// Needs a started match, because it goes through the players and all their avatars. The controller
// and the character add to the same sum.
void Measure(LongMatch& match, Shares& shares) {
    for (const auto& player : match.Battle().GetPlayers()) {
        for (Game::Character* avatar : player->avatars) {
            Engine::SceneObject& object = avatar->GetSceneObject();
            object.AddComponent<MeasuredCalls>().Follow(*avatar->PBController(), shares.characters);
            object.AddComponent<MeasuredCalls>().Follow(*avatar, shares.characters);
            object.AddComponent<MeasuredAiming>().Follow(*avatar, shares.aiming);
        }
        for (auto& mind : player->ai) {
            auto& measured = Engine::SceneObject::Create("Mind").AddComponent<MeasuredMind>();
            // The real mind is taken out before the reference to its slot is overwritten; the
            // other way round, the wrapper would call itself.
            measured.mind = mind.Get();
            mind = &measured;
            measured.sum = &shares.bots;
        }
    }
}

void SharesOfAStep(benchmark::State& state) {
    Shares shares;
    for (auto _ : state) {
        LongMatch match(10);
        Measure(match, shares);
        // The engine's own calls of these phases came first.
        Clock::time_point animated;
        // Notes when the animation phase is done; the call in the physics phase then takes the
        // time since as that of physics.
        match.world.AddCall(Engine::Phase::Animation, [&] { animated = Clock::now(); });
        match.world.AddCall(Engine::Phase::Physics,
                            [&] { shares.physics += std::chrono::duration<double>(Clock::now() - animated).count(); });
        while (!match.IsOver()) {
            // Lives for one turn of the loop, so the question whether the match is over isn't
            // measured.
            const Stopwatch watch(shares.step);
            match.Step();
        }
    }
    state.counters["physics_percent"] = 100 * shares.physics / shares.step;
    state.counters["characters_percent"] = 100 * shares.characters / shares.step;
    state.counters["aiming_percent"] = 100 * shares.aiming / shares.step;
    state.counters["bots_percent"] = 100 * shares.bots / shares.step;
}
BENCHMARK(SharesOfAStep)->Iterations(2)->Unit(benchmark::kMillisecond);

} // namespace

int main(int count, char** arguments) {
    // Asked before Initialize, which removes the options it knows. With only a --benchmark_filter
    // the count falls from 2 to 1, no commit remains, and the program ends after the benchmarks.
    // Without arguments the comparison follows them.
    const bool hasOptions = count > 1;
    benchmark::Initialize(&count, arguments);
    const char* const commit = count > 1 ? arguments[1] : nullptr;
    if (!commit)
        benchmark::RunSpecifiedBenchmarks();
    if (hasOptions && !commit)
        return 0;
    // execl replaces the process, and output still in the buffer would be lost.
    std::fflush(stdout);
    constexpr const char* script = "scripts/compare";
    // Returns only when it fails. Without a commit the null pointer ends the arguments after
    // "matches". The path is relative, so the working directory matters.
    execl(script, script, "matches", commit, nullptr);
    std::perror(script);
    return 1;
}
