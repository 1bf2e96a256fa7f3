#pragma once

#include "progression/quests/QuestCounter.h"
#include "servers/meta/AccountServer.h"

// Quests, passes and events of a player, as the schedule and his own time have them.
namespace Progress {

// Gives him what has begun and takes away what is over.
void Refresh(ServedPlayer& player);
// Something that quests count. What a counter asks besides (a hero, a mode) is left out of account.
void Count(ServedPlayer& player, Game::QuestCounter::Type type, int times = 1);
// For the quests that ask for one kind of weapon, which Count leaves out.
void CountKillBy(ServedPlayer& player, Game::DamageType weapon);
// A match; some quests count only those that were won.
void CountMatch(ServedPlayer& player, bool hasWon);
// Money that some competitions count as points.
void CountEarned(ServedPlayer& player, Meta::Currency currency, std::uint32_t amount);

} // namespace Progress
