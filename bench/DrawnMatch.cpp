// Matches at 1280 x 720 on the lowest quality, drawn in a hidden window: the usual frame and the slowest of a hundred.
// scripts/compare frames COMMIT tells how much faster or slower they are drawn than at that commit. Without a graphics
// card the processor draws it on all its cores, which others may be using: their time counts apart.

#include "../tests/battle/TestMatch.h"
#include "characters/visual/GameCamera.h"
#include "core/settings/GraphicsQualityManager.h"
#include "engine/device/Device.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Profiler.h"
#include "engine/graphics/SceneView.h"
#include "engine/graphics/Window.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "ui/battle/GameScreen.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <ctime>

namespace {

constexpr int Width = 1280, Height = 720;

double At(std::vector<double>& times, double share) {
    std::ranges::sort(times);
    return times[static_cast<std::size_t>(share * static_cast<double>(times.size() - 1))];
}

void DrawnMatch(benchmark::State& state, const char* level, bool hasFineShapes = false) {
    using Clock = std::chrono::steady_clock;
    TestMatch match(1, true, level);
    const auto window = Engine::Window::OpenHidden(Width, Height);
    if (!window)
        return state.SkipWithError("nothing can be drawn here");
    Engine::Device::Info().graphicsName = "llvmpipe"; // a window that is seen tells it, too
    Game::GraphicsQualityManager::Instance().ApplyQualitySettings(Game::GraphicsQualityManager::Preset::Low);
    Engine::Display::Current().hasFineShapes = hasFineShapes; // as on the other qualities
    match.Start();
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/previews/Previews"));
    Game::UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    Engine::Picture picture;
    std::vector<double> times, allCores; // milliseconds
    std::int64_t triangles = 0;
    for (auto _ : state) {
        const auto start = Clock::now();
        const std::clock_t startOnCores = std::clock();
        match.world.Step(1 / 60.0);
        picture.Clear();
        picture.hasShadows = false;
        Game::UI::GameScreen::Instance()->GameCamera()->Camera()->Draw(picture, float{Width} / Height);
        Engine::Canvas::DrawAll(picture);
        window->Draw(picture);
        benchmark::DoNotOptimize(window->Read()); // the card, or who does its work, is done
        times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - start).count());
        allCores.push_back(1000.0 * static_cast<double>(std::clock() - startOnCores) / CLOCKS_PER_SEC);
        triangles += Engine::RenderStatistics::Last().triangles;
    }
    state.counters["median_ms"] = At(times, 0.5);
    state.counters["slowest_of_100_ms"] = At(times, 0.99);
    state.counters["all_cores_median_ms"] = At(allCores, 0.5);
    state.counters["all_cores_slowest_of_100_ms"] = At(allCores, 0.99);
    state.counters["triangles"] = static_cast<double>(triangles) / static_cast<double>(state.iterations());
}
#define LEVEL(name, ...)                                                                                               \
    BENCHMARK_CAPTURE(DrawnMatch, name, __VA_ARGS__)->Iterations(400)->Unit(benchmark::kMillisecond)
LEVEL(Yard, "Yard");
LEVEL(FineYard, "Yard", true);
LEVEL(HarborCase, "HarborCase");
LEVEL(Terminal, "Terminal");
LEVEL(Lighthouse, "Lighthouse");
LEVEL(IslandRoyale, "IslandRoyale");

} // namespace
