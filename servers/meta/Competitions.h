#pragma once

#include "servers/meta/AccountServer.h"

#include <cstdint>
#include <functional>
#include <vector>

namespace Game {
class AbstractCompetitionData;
}
namespace Ends {
class Farewell;
}

// Where everybody stands, and what it brings him.
namespace Competitions {

// Those whose points count now. The last rewards of quests still do when a competition is over.
std::vector<const Game::AbstractCompetitionData*> Running(const AccountServer& server);
// Everybody begins in those that weren't among these runs. Whoever asked a moment too early knows none, or how the last
// one ended.
void TellOfNew(AccountServer& server, const ServedRuns& known);
// How it has ended, for the hall of fame and the prizes. An empty one leaves the table of the run before.
void WriteTable(AccountServer& server, const Game::AbstractCompetitionData& data);
// By that table, and for milestones that he hadn't fetched.
void Pay(ServedPlayer& player, const Game::AbstractCompetitionData& data, Ends::Farewell& farewell);
// To be called once newer configuration is there: prizes that he hasn't fetched, of competitions that it lacks, come to
// his inbox.
std::function<void()> KeepPrizes(ServedPlayer& player);

// Whose standings change meanwhile is told at the end, whoever is passed by others too. Else somebody would seem to
// rise from a place that he never had.
class AtOnce {
public:
    explicit AtOnce(AccountServer& server);
    ~AtOnce();
    AtOnce(const AtOnce&) = delete;

private:
    struct Standing {
        const ServedPlayer& player;
        const Game::AbstractCompetitionData* competition = nullptr;
        std::uint32_t points = 0, place = 0;
    };

    AccountServer& _server;
    const bool _isWithinAnother;
    std::vector<Standing> _before;
};

} // namespace Competitions
