/*
 * Takes one side of an online match to the point where the battle runs. MakeDocument() makes the
 * match info in a world of its own, which is gone when it returns; the constructor then loads that
 * info into this side's match. The order in the constructor matters: network, level, world state,
 * battle objects, start.
 */
#pragma once

#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "engine/device/Device.h"
#include "session/WorldStateExtensions.h"

// One side of an online match, from the level to the start.
struct OnlineSide : TestMatch {
    static constexpr const char* player = "5ca1ab1e0ddba11c0ffee5ca1ab1e0dd"; // who sits at the device

    static Game::MatchInfo MakeDocument() {
        TestMatch match(4);
        Engine::Device::Info().uniqueId = player;
        Game::MatchInfo info = Game::MatchInfo::GenerateFakeMatchInfo(
            Data::LevelId(1), {Game::BattleManager::Player::CreateLocalPlayer(Game::TeamId::SWAT, {})});
        info.Players[0].Name = "Kim";
        info.Players[0].Tag = "AB";
        info.Players.pop_back(); // one place is left to a bot
        return info;
    }

    OnlineSide(Vexnet::NetworkType type, const Game::MatchInfo& info) : TestMatch(9, false) {
        Engine::Device::Info().uniqueId = player;
        Vexnet::NetworkEnviroment::Init(type, Vexnet::NetworkConfig::Instance());
        // The battle manager must exist before Battle() is used; it gets a second to appear.
        RunUntil([] { return Game::BattleManager::Instance() != nullptr; }, 1);
        Game::BattleManager& battle = Battle();
        battle.SetLevelId(Data::LevelId(info.LevelId));
        battle.ProcessMapLoaded(info);
        Vexnet::WorldState& world = Vexnet::NetworkEnviroment::World();
        world.Init(false);
        // A client spawns from the document alone, while the other side also passes the players
        // taken from it.
        if (Vexnet::NetworkEnviroment::IsClient())
            battle.ClientSpawnBattleObjects(info);
        else
            battle.SpawnBattleObjects(info.BattlePlayers(), info);
        world.SetCountdownUntilPreparation(0);
        Game::WorldStateExtensions::PrepareComponents(world);
        battle.StartBattle();
        RunUntil([] { return false; }, 0.1);
    }
};
