// What a frame of the shipped menu costs while the player looks through a list of cards, and what its picture adds.

#include "content/cosmetics/HatData.h"
#include "content/heroes/HeroData.h"
#include "engine/graphics/Picture.h"
#include "engine/ui/Canvas.h"
#include "ui/Menus.h"

#include <benchmark/benchmark.h>

namespace {

struct MenuWithHats : OfflineMenus {
    // The hats go into the shared collection, whose cache is reset before the screen opens, so
    // that the screen finds the new ones. The mouse is placed last, over the settled screen, for
    // the wheel to act there.
    explicit MenuWithHats(int count) {
        auto& hats = Game::HatsDataCollection::Instance();
        for (int i = 0; i < count; ++i) {
            auto& hat = Engine::ConfigAsset::Create<Game::HatData>();
            hat.id = 1000 + i;
            hat.name = "hat_helmet_name";
            hats.elements.push_back(&hat);
        }
        hats.ResetCache();
        Game::UIManager::Instance()->ActivateHatsScreen(
            *Game::HeroesDataCollection::Instance().GetItem(Data::HeroId(1)));
        Settle();
        Engine::Input::TellMouse({870, 400});
    }
    void TestBody() override {}
    // There and back with the wheel.
    void Frame() {
        // The direction changes every 60 frames, so the list stays near its start however long the
        // measurement runs.
        Engine::Input::TellScroll({0, ++_step / 60 % 2 == 0 ? 1.0f : -1.0f});
        world.Step();
    }
    // The same frame with drawing added, so the difference between both benchmarks is the cost of
    // the picture.
    void FrameAndPicture() {
        Frame();
        _picture.Clear();
        Engine::Canvas::DrawAll(_picture);
    }

private:
    Engine::Picture _picture;
    int _step = 0;
};

template <void (MenuWithHats::*Step)()>
void Measure(benchmark::State& state) {
    MenuWithHats menu(static_cast<int>(state.range(0)));
    // 120 unmeasured frames are one full way there and back, 60 in each direction.
    for (int i = 0; i < 120; ++i)
        (menu.*Step)();
    for (auto _ : state)
        (menu.*Step)();
}
BENCHMARK(Measure<&MenuWithHats::Frame>)->Name("Menu")->ArgName("cards")->Arg(10)->Arg(1000);
BENCHMARK(Measure<&MenuWithHats::FrameAndPicture>)->Name("MenuWithPicture")->ArgName("cards")->Arg(10)->Arg(1000);

} // namespace
