#pragma once

#include "servers/meta/operations/Farewell.h"

#include <cstdint>
#include <vector>

// Whatever has an end: passes, events, competitions, days of quests and so on. What a player has of such a run leaves
// his account with it, and what he had earned and not fetched is given to him. Where a wrong clock has ended a run, it
// goes on as it was once the clock is right.
namespace Ends {

// Runs of days, weeks and seasons are told apart by these instead of an entry.
enum : std::uint32_t { QuestsOfDay = 0xFFFFFFF0, QuestsOfWeek, RatingSeason };

// All that is on, in the order in which it ends when several end at once.
std::vector<Run> FindRunning();
// Ends what is over for him, and begins what has begun. True when something has changed. Before the tables of
// competitions are written, only what may still bring points ends.
enum class Until { Tables, All };
bool Turn(ServedPlayer& player, const std::vector<Run>& running, Until until = Until::All);
// Whoever leaves his clan begins the clan pass anew, and is given what he had reached in it.
void LeaveClanPass(ServedPlayer& player);
// What everybody has of what is on.
void Equip(ServedPlayer& player, const std::vector<Run>& running);

} // namespace Ends
