#pragma once

#include "battle/BattleManager.h"
#include "battle_net/peers/ServerEntity.h"
#include "engine/world/World.h"
#include "session/MatchInfo.h"

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

// A battle server in a world of its own: the same game as the client's, run as the side that decides, with bots for
// everybody who doesn't come.
class BattleServer {
public:
    // With a secret it lets in only who brings his ticket (TicketFor) as his session. Without one there is no meta
    // server: whoever comes takes the document's first place with the loadouts that he brings, and is told the match.
    // It is reached on the loopback, unless the call, which prepares the server's world, chooses another network.
    BattleServer(Game::MatchInfo match, std::string secret, const std::function<void()>& prepare = {});
    ~BattleServer();

    // One fixed step, and a frame.
    void Step();
    // In the server's world, with its battle if there is one yet.
    template <class Call>
    auto On(Call call) {
        Engine::World::Scope scope(world);
        return call(Game::BattleManager::Instance());
    }
    int Port() const { return _port; }
    bool IsRunning() const { return _isRunning; }
    // Nobody has come for so long that nobody will.
    bool IsForsaken();
    void DropPlayers();
    // Without waiting for anybody.
    void Begin();

    Engine::World world;
    int countdown = 1;        // seconds
    bool obeysCheats = false; // only where things are tested

private:
    void BeginLevel();
    void LoadPart();
    bool HasTicket(const Vexnet::ServerEntity::AuthData& data) const;
    void OnConnect(const Vexnet::ServerEntity::ConnectData& data);
    void DropSilentLines();
    void OnAuth(const Vexnet::ServerEntity::AuthData& data);
    void OnPlayerLoaded(const Vexnet::ServerEntity::PlayerLoadedData& data);
    bool OnMessage(const Vexnet::ServerEntity::MessageReceivedData& data);
    void OnPreparation();
    void Start();
    void UpdateBattle();
    void TellResult(const std::string& playerId);

    Game::MatchInfo _match;
    std::string _secret;
    int _port = 0;
    int _partsLeft = 0; // of the level
    std::set<std::string> _visitors;          // who has loaded the match before
    std::optional<Game::GameTime> _startTime; // none before a player has loaded
    bool _isRunning = false;
    std::map<int, double> _silentUntil; // lines that haven't said who they are, and when they must have
    bool _isResultSent = false;
};
