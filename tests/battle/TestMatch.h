/*
 * Starts a real match in a test world and steps it by hand. The constructor prepares loadouts,
 * chance and launch parameters and loads the level last; the battle itself appears only while
 * steps are made, so Start or RunUntil comes before Battle. Warnings and errors gather in
 * complaints, and the result arrives through an event of the client manager.
 */
#pragma once

#include "account/Account.h"
#include "battle/BattlePlayer.h"
#include "battle/MatchResultHelper.h"
#include "battle/TestLoadouts.h"
#include "battle/rules/AbstractGameLogic.h"
#include "characters/Character.h"
#include "config/MovedConfiguration.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/LaunchParams.h"
#include "engine/TestWorld.h"
#include "engine/assets/Assets.h"
#include "engine/base/Random.h"
#include "engine/scene/Scene.h"
#include "session/ClientManager.h"

#include <string>
#include <vector>

// A match on a shipped level, as a player starts it, with all that was logged as a warning or an error.
class TestMatch {
public:
    explicit TestMatch(std::uint64_t seed, bool isPlayerBot = true, std::string_view level = "Yard",
                       Loadouts loadouts = Loadouts::Test) {
        // Added before all else, so complaints about loading the level are caught too.
        _listener = Engine::Log::AddListener([this](Engine::LogLevel level, std::string_view text) {
            if (level != Engine::LogLevel::Info)
                complaints.emplace_back(text);
        });
        if (loadouts == Loadouts::Test)
            UseTestLoadouts();
        // Seeded before the level is loaded, so that draws made while loading follow the seed as
        // well.
        Engine::Random::Rules().Seed(seed);
        Game::LaunchParamsData& params =
            *Engine::Resources::Load<Game::LaunchConfig>("LaunchConfig")->LaunchParamsData();
        params.Data().forcedAI = isPlayerBot;
        Game::LaunchParams::Init(params);
        Game::ClientManager::Instance()->OnTrainingFinished.Add(
            [this](const Game::MatchResultsData& data) { result = data; });
        KeepConfigurationMoving();
        // Comes last, because the level is to start with the parameters set above.
        Engine::Scenes::Load(level);
    }
    // The listener writes into complaints, which is destroyed before the world is. Without this, a
    // warning during the teardown would reach a dead vector.
    ~TestMatch() { Engine::Log::RemoveListener(_listener); }

    void Step() { world.Step(Engine::World::FixedDeltaTime); }
    // False when it did not come to that in time.
    template <class Condition>
    bool RunUntil(Condition condition, double seconds) {
        const double end = world.clock.time + seconds;
        // The condition is asked before the first step, so one that already holds costs no time.
        // It is asked once more at the end, so it may be called twice without a step between. The
        // time is that of the game's clock.
        while (!condition() && world.clock.time < end)
            Step();
        return condition();
    }
    bool Start() {
        return RunUntil(
            [] { return Game::BattleManager::Instance() && Game::BattleManager::Instance()->IsGameStarted; }, 5);
    }
    // Only to be called once there is a battle, as the instance is not checked.
    Game::BattleManager& Battle() { return *Game::BattleManager::Instance(); }

    // Must stay above world, which refers into it.
    TestWorld test;
    Engine::World& world = test.world;
    std::vector<std::string> complaints;
    std::optional<Game::MatchResultsData> result;

private:
    int _listener;
};
