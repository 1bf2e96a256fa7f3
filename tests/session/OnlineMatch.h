#pragma once

#include "engine/graphics/Picture.h"
#include "meta/TestMetaConnection.h"
#include "session/BattleServer.h"
#include "session/ClientManager.h"
#include "session/ISessionScreens.h"

// A match that a battle server decides, with clients in worlds of their own. Whoever isn't there is a bot.
class OnlineMatch {
public:
    // A device in the match. What it does comes from the test.
    struct Client : Game::IInputHandler, Game::ISessionScreens {
        Client(OnlineMatch& match, std::string playerId, bool isSpectator);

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

        const std::string name;
        TestWorld test;
        bool hasScreen = false; // the battle's, which is then drawn now and then
        Game::PlayerInput input;
        Game::PlayerActionInput action;
        std::vector<std::string> told;
        Engine::Picture picture;
    };

    // Of the document's places the first ones are for the players.
    explicit OnlineMatch(Data::LevelId level, std::vector<std::string> players = {"Kim"});
    ~OnlineMatch();

    Client& Join(const std::string& playerId, bool isSpectator = false);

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

    MemoryNetwork network{5};
    Game::MatchInfo document;
    std::optional<BattleServer> server;
    std::vector<std::unique_ptr<Client>> clients;
    bool isServerSilent = false;
    std::vector<std::string> complaints; // warnings and errors, with who made them

private:
    int _listener;
    int _steps = 0;
};
