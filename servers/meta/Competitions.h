#pragma once

#include "servers/meta/AccountServer.h"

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
// How it has ended, for the hall of fame and the prizes. An empty one leaves the table of the run before.
void WriteTable(AccountServer& server, const Game::AbstractCompetitionData& data);
// By that table, and for milestones that he hadn't fetched.
void Pay(ServedPlayer& player, const Game::AbstractCompetitionData& data, Ends::Farewell& farewell);

} // namespace Competitions
