#pragma once

#include "servers/battle/BattleServer.h"
#include "servers/meta/AccountServer.h"

#include <deque>
#include <functional>
#include <memory>
#include <set>
#include <string>

// Battle servers for the matches that a meta server arranges: each match is played in a world of its own, and its
// result goes back to the meta server.
class Battles {
public:
    // The call is that of BattleServer.
    explicit Battles(AccountServer& server, std::function<void()> useNetwork = {});
    ~Battles();

    // One fixed step of each.
    void Step();
    // That of the next one alone. True once each has had its turn.
    bool StepNext();
    bool IsEmpty() const { return _battles.empty(); }
    // That nobody has won yet.
    std::size_t Running() const;
    // Before the servers end: nobody can come back to the zombies then, so the floors behind him count.
    void EndZombies();
    // The one that began last.
    BattleServer& Newest() { return *_battles.back().server; }

    // Before a match players read what it is about and choose a hero. Otherwise it begins at once.
    bool givesTimeToRead = false;

private:
    struct Battle {
        std::unique_ptr<BattleServer> server;
        std::string matchId;
        bool isOver = false;
        double endsIn = 20;            // seconds from then until the server goes; the clients still show the end
        std::set<std::string> gone;    // players who were told their place on the island
        std::set<std::string> hadPass; // against zombies
    };

    void Step(Battle& battle);
    Meta::MatchSession Open(const Meta::MatchInfo& match);

    AccountServer& _server;
    std::function<void()> _useNetwork;
    std::deque<Battle> _battles;
    std::size_t _next = 0; // whose turn it is
};
