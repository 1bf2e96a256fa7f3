// What a live preview of 512 x 512 costs: taking the picture, and drawing it in software as well.

#include "Allocations.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Window.h"
#include "engine/scene/Scene.h"
#include "engine/world/World.h"
#include "ui/preview/RenderCaptureWrapper.h"

#include <benchmark/benchmark.h>

namespace {

using namespace Game::UI;

// Measures how long one request for the live picture of a single hero takes. With argument 1 each
// pass also draws that picture into a hidden window and reads it back, so the gap between the two
// rows is the cost of drawing. World, scene and wrapper are made before the timed loop.
void Preview(benchmark::State& state) {
    Engine::World world;
    Engine::World::Scope scope(world);
    Engine::Scenes::Load("Menu");
    // The capture manager has to exist before the wrapper is made, and only stepping the world
    // brings it about.
    while (!RenderCaptureManager::HasInstance())
        world.Step(0.015);
    RenderCharacterDisplayData hero;
    hero.character.heroSkinId = Data::HeroSkinId(1);
    hero.character.weaponId = Data::WeaponId(1);
    hero.options.animation = RenderCharacterDisplayOptions::AnimationDisplayInfo::DynamicIdle();
    DynamicCharactersRenderCaptureWrapper wrapper(nullptr);
    wrapper.PrepareDynamicScene(ERenderSceneType::Dynamic_SingleCharacterDefaultFullBody, {hero}, 512, 512);
    world.Step(0.015);

    const auto window = state.range(0) ? Engine::Window::OpenHidden(16, 16) : nullptr;
    Engine::Picture picture;
    picture.hasShadows = false;
    picture.sheets.push_back({.texture = wrapper.Texture()});
    // Taken after the setup, so the counter holds only what the loop allocates, divided by its
    // passes.
    const std::size_t before = allocations;
    for (auto _ : state) {
        wrapper.RequestDynamicRender();
        if (window) {
            window->Draw(picture);
            benchmark::DoNotOptimize(window->Read());
        }
    }
    state.counters["allocations"] = static_cast<double>(allocations - before) / static_cast<double>(state.iterations());
}
BENCHMARK(Preview)->ArgName("drawn")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

} // namespace
