#pragma once

#include "battle/BattlePlayer.h"
#include "battle/TestLoadouts.h"
#include "battle_net/MemoryNetwork.h"
#include "characters/input/IInputHandler.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/input/PlayerInput.h"
#include "engine/TestWorld.h"
#include "engine/graphics/Picture.h"
#include "guide/ISessionScreens.h"
#include "meta/TestMetaConnection.h"
#include "servers/battle/BattleServer.h"
#include "session/ClientManager.h"

#include <functional>

// A match that a battle server decides, with clients in worlds of their own. Whoever isn't there is a bot.
class OnlineMatch {
public:
    // A device in the match. What it does comes from the test.
    struct Client : Game::IInputHandler, Game::ISessionScreens {
        enum class Role { Player, Spectator, Alone };

        Client(OnlineMatch& match, std::string playerId, Role role);

        Game::PlayerInput GetPlayerInput() override { return input; }
        Game::PlayerActionInput GetPlayerActionInput() override { return std::exchange(action, {}); }
        void ActivateGameScreen(const Game::MatchInfo&, bool) override;
        void ActivateMainScreen() override { told.push_back("menu"); }
        void ShowDialog(const Game::SessionDialog& dialog) override { told.push_back(dialog.text); }
        void ShowDisconnectMessage() override { told.push_back("disconnected"); }

        // In its world.
        template <class Call>
        auto On(Call call) {
            Engine::World::Scope scope(test.world);
            return call(*Game::BattleManager::Instance());
        }
        void Draw();
        Game::ClientManager::ClientState State();
        bool IsPlaying() { return State() == Game::ClientManager::ClientState::Playing; }
        int Port();

        const std::string name;
        TestWorld test;
        bool hasScreen = false; // the battle's, which is then drawn now and then
        Game::PlayerInput input;
        Game::PlayerActionInput action;
        std::vector<std::string> told;
        Engine::Picture picture;
    };

    // Of the document's places the first ones are for the players. What changes the configuration does so in each
    // world.
    explicit OnlineMatch(
        Data::LevelId level, std::vector<std::string> players = {"Kim"}, std::function<void()> configure = [] {},
        Loadouts loadouts = Loadouts::Test);
    ~OnlineMatch();

    // With the document as it is now, before anybody joins.
    void Serve();
    // Who is alone plays the same match against bots on his device, and needs no server.
    Client& Join(const std::string& playerId, Client::Role role = Client::Role::Player);

    void Step();
    template <class Condition>
    bool RunUntil(Condition condition, double seconds) {
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime)
            Step();
        return condition();
    }
    void Run(double seconds) {
        RunUntil([] { return false; }, seconds);
    }
    // Until all that have joined are in the running match.
    bool Start();

    const Loadouts loadouts;
    MemoryNetwork network{5};
    std::function<void()> configure;
    Game::MatchInfo document;
    std::optional<BattleServer> server;
    std::vector<std::unique_ptr<Client>> clients;
    bool isServerSilent = false;
    std::vector<std::string> complaints; // warnings and errors, with who made them

private:
    int _listener;
    int _steps = 0;
};
