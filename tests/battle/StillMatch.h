/*
 * Sets up a match in which characters act only when a test makes them. The fixture is itself the
 * input handler and gives empty input for the player, while the constructor takes the other
 * characters from their AI. It then sorts the avatars into gang and others, which tests use to
 * pick who is hit or killed.
 */
#pragma once

#include "battle/BattleEntity.h"
#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "characters/InputLogic.h"
#include "characters/input/IInputHandler.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/json/FieldsJson.h"

#include <gmock/gmock.h>

// A match in which nobody does anything by himself. The teams' characters are in the order of their players.
struct StillMatch : testing::Test, Game::IInputHandler {
    explicit StillMatch(std::string_view level) : match(5, false, level) {
        // Registered before the start, so the player's input is empty from the first step of the
        // battle.
        Game::ClientManager::Instance()->SetInputHandler(this);
        match.Start();
        Run(0.1);
        for (const auto& player : match.Battle().GetPlayers()) {
            Game::Character& character = *player->ActiveAvatar();
            player->aiControlled = false;
            // Replaces whatever input was applied during the first tenth of a second, while the AI
            // was still in charge.
            character.input->ApplyInput({});
            character.weapon->SetCanUseWeapon(true);
            (player->teamId == Game::TeamId::GANG ? gang : others).push_back(&character);
        }
        Run(0.5);
    }

    void Run(double seconds) {
        // The condition never holds, so the full time passes.
        match.RunUntil([] { return false; }, seconds);
    }
    // Without letting it pass.
    static void SetTime(double seconds) {
        // The clock counts whole milliseconds: 1.5 seconds become 1500. No step is made, so
        // nothing else moves on.
        Vexnet::NetworkEnviroment::TimeManager().CurrentTime = static_cast<int>(seconds * 1000);
    }
    static void Kill(Game::Character& victim, Game::Character* killer) {
        victim.Health()->SetValue(0, {killer, Game::DamageType::Pistol});
    }
    // Sets fields as a content file would.
    template <class T>
    static void Set(T& object, std::string_view fields) {
        Engine::FromJson(Engine::Json::Parse(fields), object);
    }

    Game::PlayerInput GetPlayerInput() override { return {}; }
    Game::PlayerActionInput GetPlayerActionInput() override { return {}; }

    TestMatch match;
    std::vector<Game::Character*> gang;
    std::vector<Game::Character*> others;
};
