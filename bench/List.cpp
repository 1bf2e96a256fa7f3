// What a frame costs in which a recycling list scrolls. It depends on what is seen, not on how much there is.

#include "Allocations.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/ListFixture.h"

#include <benchmark/benchmark.h>

namespace {

struct ScrolledList : ListFixture {
    explicit ScrolledList(int count) {
        auto& label = Engine::SceneObject::Create("Label", &itemTemplate.GetTransform());
        label.AddComponent<Engine::UIText>();
        WakeList(false);
        list.onNewItemsAdded.Add([this] {
            for (auto* item : list.Items())
                item->OnDataSetEvent.Add([item] { ShowNumber(static_cast<EntryView&>(*item)); });
        });
        list.SetData(Entries(count, 100));
        world.Step();
    }
    void TestBody() override {}
    // There and back, by a good part of a record each time.
    void Scroll() { ScrollBy(++_step / 40 % 2 == 0 ? 70.0f : -70.0f); }
    void Frame() {
        Scroll();
        world.Step();
    }

private:
    static void ShowNumber(EntryView& view) {
        view.GetSceneObject().GetComponentInChildren<Engine::UIText>()->SetText(std::to_string(view.Data()->number));
    }

    int _step = 0;
};

template <void (ScrolledList::*Step)()>
void Measure(benchmark::State& state) {
    ScrolledList list(static_cast<int>(state.range(0)));
    for (int i = 0; i < 200; ++i)
        (list.*Step)();
    const std::size_t before = allocations;
    for (auto _ : state)
        (list.*Step)();
    state.counters["allocations_per_frame"] =
        static_cast<double>(allocations - before) / static_cast<double>(state.iterations());
}
BENCHMARK(Measure<&ScrolledList::Scroll>)->Name("List")->ArgName("records")->Arg(100)->Arg(10000);
BENCHMARK(Measure<&ScrolledList::Frame>)->Name("WholeFrame")->ArgName("records")->Arg(100)->Arg(10000);

} // namespace
