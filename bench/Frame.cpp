// What a frame costs: the dispatcher against a plain loop, waiting routines, an idle world.

#include "Allocations.h"
#include "core/frame/FastBehaviour.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace {

// Objects per world. The item counts multiply by it, so the rates are per object and not per
// frame.
constexpr int Count = 10000;

// Signs up for updates when it wakes. Adding up the time gives each call a little work that leaves
// a trace.
struct Counter : Utils::FastBehaviour {
    float sum = 0;
    void Awake() override { AddEvent(EventType::OnUpdate); }
    void OnUpdateEvent() override { sum += deltaTime; }
};

// Neither routine ever ends. Wait's condition stays false while the component is enabled, so it is
// only asked, whereas Turn is resumed in every frame.
struct Waiter : Component {
    Routine Wait() {
        while (true)
            co_await Until([this] { return !IsEnabled(); });
    }
    Routine Turn() {
        while (true)
            co_await NextFrame();
    }
};

// The count has to be read just before the timed loop, or the setup would be included: 500 more
// after 250 iterations are reported as 2.
void ReportAllocations(benchmark::State& state, std::size_t before) {
    state.counters["allocations_per_frame"] =
        static_cast<double>(allocations - before) / static_cast<double>(state.iterations());
}

// The yardstick for DispatchedFrame: the same work without the dispatcher.
void PlainVirtualCalls(benchmark::State& state) {
    World world;
    World::Scope scope(world);
    std::vector<Counter*> counters;
    for (int i = 0; i < Count; ++i)
        counters.push_back(&SceneObject::Create("C").AddComponent<Counter>());
    for (auto _ : state)
        for (Counter* counter : counters) {
            // The world isn't stepped here, so the loop provides the time itself.
            counter->deltaTime = 0.015f;
            // Called through the base class, as a dispatcher that doesn't know the type has to do
            // it.
            static_cast<Utils::FastBehaviour*>(counter)->OnUpdateEvent();
        }
    state.SetItemsProcessed(state.iterations() * Count);
}
BENCHMARK(PlainVirtualCalls);

void DispatchedFrame(benchmark::State& state) {
    World world;
    World::Scope scope(world);
    for (int i = 0; i < Count; ++i)
        SceneObject::Create("C").AddComponent<Counter>();
    // The first frames may wake the components and make room for them. They run before the count
    // is read, so that only the usual frame is measured.
    world.Step(0.001);
    world.Step(0.001);
    const std::size_t before = allocations;
    for (auto _ : state)
        world.Step(0.001);
    ReportAllocations(state, before);
    state.SetItemsProcessed(state.iterations() * Count);
}
BENCHMARK(DispatchedFrame);

// Argument 0 measures routines whose condition is checked in vain, argument 1 those that go on in
// each frame.
void WaitingRoutines(benchmark::State& state) {
    World world;
    World::Scope scope(world);
    for (int i = 0; i < Count; ++i) {
        auto& waiter = SceneObject::Create("W").AddComponent<Waiter>();
        waiter.StartRoutine(state.range(0) ? waiter.Turn() : waiter.Wait());
    }
    world.Step(0.001);
    const std::size_t before = allocations;
    for (auto _ : state)
        world.Step(0.001);
    ReportAllocations(state, before);
    state.SetItemsProcessed(state.iterations() * Count);
}
BENCHMARK(WaitingRoutines)->ArgName("resumed")->Arg(0)->Arg(1);

// What a step costs with no objects at all. This share is in the figures of the other worlds, too.
void IdleFrame(benchmark::State& state) {
    World world;
    World::Scope scope(world);
    world.Step(0.001);
    const std::size_t before = allocations;
    for (auto _ : state)
        world.Step(0.001);
    ReportAllocations(state, before);
}
BENCHMARK(IdleFrame);

} // namespace
