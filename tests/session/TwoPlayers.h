/*
 * Runs one server and two clients in one process over a network held in memory. Each client has a
 * world of his own, and the scope that is open decides whose managers the code gets. Call Start,
 * then set a client's input or action and move time on with Run or RunUntil; both go through Step,
 * which advances the network, the server and the clients in that order.
 */
#pragma once

#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "session/BattleServer.h"
#include "session/ClientManager.h"
#include "session/GameServerConfig.h"
#include "session/MatchInfoExtensions.h"

#include <cmath>
#include <memory>

// A level on a battle server, with two people of one team who play it on devices of their own. All others are still.
struct TwoPlayers {
    // One who plays, in his own world.
    struct Client : Game::IInputHandler {
        Client(MemoryNetwork& network, int port) {
            network.Use();
            Game::LaunchParamsData& params =
                *Engine::Resources::Load<Game::LaunchConfig>("LaunchConfig")->LaunchParamsData();
            params.Data().withoutMeta = true;
            params.Data().forcedAI = false;
            Game::LaunchParams::Init(params);
            Game::GameServerConfig::Instance()->overrideGameServerPortWithoutMeta = port;
            Game::ClientManager::Instance()->SetInputHandler(this);
            Game::ClientManager::Instance()->HandleClientTryToStartMatchmaking(Meta::MatchType::Rating, {}, {});
        }
        Game::PlayerInput GetPlayerInput() override { return input; }
        // An action is handed out once and then emptied, so one press isn't repeated at the next
        // ask; input stays until it is changed.
        Game::PlayerActionInput GetPlayerActionInput() override { return std::exchange(action, {}); }

        template <class Call>
        auto On(Call call) {
            // The scope has to be open before Instance is asked, and stays open until the call has
            // returned. As the return type is plain auto, a reference would come back as a copy.
            Engine::World::Scope scope(test.world);
            return call(*Game::BattleManager::Instance());
        }
        bool IsPlaying() {
            Engine::World::Scope scope(test.world);
            return Game::ClientManager::Instance()->State() == Game::ClientManager::ClientState::Playing;
        }
        // Where he sees one of the match's objects.
        Engine::Vector3 PlaceOf(int objectId) {
            return On([&](auto&) {
                return Vexnet::NetworkEnviroment::World().GetObject(objectId)->GetTransform().Position();
            });
        }

        TestWorld test;
        Game::PlayerInput input;
        Game::PlayerActionInput action;
    };

    explicit TwoPlayers(int levelId) {
        Game::MatchInfo info;
        {
            TestMatch match(4);
            info = Game::MatchInfo::GenerateFakeMatchInfo(
                Data::LevelId(levelId), {Game::BattleManager::Player::CreateLocalPlayer(Game::TeamId::GANG, {})});
        }
        server = std::make_unique<BattleServer>(network, std::move(info), "");
        server->humans = 2;
        for (auto& client : clients)
            client = std::make_unique<Client>(network, server->Port());
    }
    ~TwoPlayers() {
        clients[1].reset();
        clients[0].reset();
        server.reset();
    }

    void Step() {
        network.Advance(15);
        server->Step();
        for (auto& client : clients) {
            Engine::World::Scope scope(client->test.world);
            client->test.Step();
        }
    }
    template <class Condition>
    bool RunUntil(Condition condition, double seconds) {
        // The condition is asked before each step, so one that already holds costs no time, and
        // once more at the end, so it shouldn't change anything. With zero seconds or less it is
        // only asked.
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime)
            Step();
        return condition();
    }
    void Run(double seconds) {
        RunUntil([] { return false; }, seconds);
    }
    bool Start() {
        const bool isStarted = RunUntil([&] { return clients[0]->IsPlaying() && clients[1]->IsPlaying(); }, 30);
        // If 30 seconds of game time pass before both are playing, the players on the server are
        // left as they are.
        if (isStarted)
            server->On([](Game::BattleManager* battle) {
                for (const auto& player : battle->GetPlayers())
                    player->aiControlled = false;
            });
        return isStarted;
    }
    // That client's character as the server has it.
    Game::Character& There(int client) {
        // An object has the same id on both sides, so the client names it and the server's
        // characters are searched for it.
        const int id = clients[static_cast<std::size_t>(client)]->On(
            [](auto& battle) { return battle.LocalCharacter()->NetworkIdentity()->objectId; });
        return *server->On([&](Game::BattleManager* battle) -> Game::Character* {
            for (Game::Character* character : battle->Characters())
                if (character->NetworkIdentity()->objectId == id)
                    return character;
            throw std::runtime_error("he is not there");
        });
    }

    // Declared before the server and the clients, which are made with it, so that it outlives
    // them.
    MemoryNetwork network{5};
    std::unique_ptr<BattleServer> server;
    std::unique_ptr<Client> clients[2];
};
