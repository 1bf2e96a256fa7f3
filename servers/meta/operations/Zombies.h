#pragma once

#include "engine/json/Json.h"
#include "meta/messages/MatchResults.h"
#include "servers/meta/data/ServedTown.h"

#include <set>
#include <string>
#include <string_view>
#include <vector>

// Passes, floors and their rewards.
namespace Zombies {

void UsePass(ServedPlayer& player);
// Of all who play this match, if it is against the zombies, once each. Whoever leaves before they come pays when he
// comes back.
void UsePasses(ServedTown& server, std::string_view matchId, std::set<std::string>& hadPass);
Meta::ZombieMatchResults ReadResults(const Engine::Json& match);
// His squad is among the best, and he hasn't had his frame for it.
bool IsFrameDue(const ServedPlayer& player);
Meta::KitReward Frame();
// Once a period is over, all floors bring their rewards again. True when that is now.
bool RenewRewards(ServedPlayer& player);
// The rewards of the floors that he reached for the first time in this period.
std::vector<Meta::KitReward> Pay(ServedPlayer& player, const Meta::ZombieMatchResults& results);

} // namespace Zombies
