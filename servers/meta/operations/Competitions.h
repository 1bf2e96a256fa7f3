#pragma once

#include "config/ids/Ids.h"
#include "servers/meta/data/ServedTown.h"

#include <functional>

namespace Game {
class AbstractCompetitionData;
}
namespace Ends {
class Farewell;
}

// What it brings to stand somewhere.
namespace Competitions {

// By that table, and for milestones that he hadn't fetched.
void Pay(ServedPlayer& player, const Game::AbstractCompetitionData& data, Ends::Farewell& farewell);
// To be called once newer configuration is there: prizes that he hasn't fetched, of competitions that it lacks, come to
// his inbox.
std::function<void()> KeepPrizes(ServedPlayer& player);
// Everybody hears of his place and may claim its reward.
void Finish(ServedTown& server, Data::CompetitionDataId id);

} // namespace Competitions
