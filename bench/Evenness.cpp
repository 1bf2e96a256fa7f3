// How evenly a match moves: how far the camera and the hero whom it follows come from picture to picture while he runs
// straight ahead, at several rates of pictures, alone and online. "uneven" is how much the longest and the shortest way
// differ, as a share of the usual one. Without "between" everything stands still from one fixed step to the next.

#include "../tests/battle/TestMatch.h"
#include "characters/input/IInputHandler.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/input/PlayerInput.h"
#include "characters/visual/GameCamera.h"
#include "engine/graphics/SceneView.h"
#include "engine/physics/SeenMovement.h"
#include "engine/ui/EventSystem.h"
#include "session/OnlineMatch.h"
#include "ui/battle/GameScreen.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <utility>

namespace {

struct Runner : Game::IInputHandler {
    Game::PlayerInput GetPlayerInput() override { return {.speed = 1, .direction = 0}; }
    Game::PlayerActionInput GetPlayerActionInput() override { return {}; }
};

struct Way {
    void GoOn(const Engine::Vector3& now) {
        const float length = Engine::Vector3::Distance(std::exchange(before, now), now);
        sum += length;
        shortest = std::min(shortest, length);
        longest = std::max(longest, length);
    }

    Engine::Vector3 before;
    float sum = 0, shortest = 1000, longest = 0; // metres
};

// What he sees for a second, once he has run for one.
template <class Frame>
void Measure(benchmark::State& state, const Game::Character& hero, double frame, Frame run) {
    const Engine::Camera& eye = *Game::UI::GameScreen::Instance()->GameCamera()->Camera();
    const int pictures = static_cast<int>(1 / frame);
    for (int i = 0; i < pictures; ++i)
        run();
    Way camera{eye.WorldPosition()}, person{hero.WorldPosition()};
    for (int i = 0; i < pictures; ++i) {
        run();
        camera.GoOn(eye.WorldPosition());
        person.GoOn(hero.WorldPosition());
    }
    const auto uneven = [&](const Way& way) {
        return (way.longest - way.shortest) * static_cast<float>(pictures) / way.sum;
    };
    state.counters["usual_mm"] = 1000 * camera.sum / static_cast<float>(pictures);
    state.counters["camera_uneven"] = uneven(camera);
    state.counters["hero_uneven"] = uneven(person);
}

constexpr Engine::Vector3 start{-28, 0, -18}; // in Yard, with room ahead

void Alone(benchmark::State& state) {
    const double frame = 1.0 / static_cast<double>(state.range(0));
    for (auto _ : state) {
        TestMatch match(5, false);
        Runner runner;
        Game::ClientManager::Instance()->SetInputHandler(&runner);
        Engine::SeenMovement::Current().isOn = state.range(1) != 0;
        match.Start();
        Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
        Game::UI::GameScreen::OpenAlone("templates/hud/GameScreen");
        const Game::Character& hero = *match.Battle().LocalCharacter();
        hero.GetTransform().SetPosition(start);
        Measure(state, hero, frame, [&] { match.world.Step(frame); });
    }
}
BENCHMARK(Alone)->ArgNames({"hertz", "between"})->ArgsProduct({{60, 75, 144, 240}, {0, 1}})->Iterations(1);

void Online(benchmark::State& state) {
    const double frame = 1.0 / static_cast<double>(state.range(0));
    for (auto _ : state) {
        OnlineMatch match{Data::LevelId(1)};
        OnlineMatch::Client& client = match.Join("Kim");
        client.hasScreen = true;
        client.input = {.speed = 1, .direction = 0};
        if (!match.Start())
            return state.SkipWithError("the match doesn't begin");
        match.Run(1);
        match.server->On([](Game::BattleManager* battle) {
            for (const auto& player : battle->GetPlayers())
                if (!player->aiControlled)
                    player->ActiveAvatar()->GetTransform().SetPosition(start);
        });
        const Engine::World::Scope scope(client.test.world);
        Engine::SeenMovement::Current().isOn = true;
        double late = 0; // seconds by which the server is behind
        Measure(state, *Game::BattleManager::Instance()->LocalCharacter(), frame, [&] {
            for (late += frame; late >= Engine::World::FixedDeltaTime; late -= Engine::World::FixedDeltaTime) {
                match.network.Advance(15);
                match.server->Step();
            }
            client.test.world.Step(frame);
        });
    }
}
BENCHMARK(Online)->ArgName("hertz")->Arg(60)->Arg(75)->Arg(144)->Arg(240)->Iterations(1);

} // namespace
