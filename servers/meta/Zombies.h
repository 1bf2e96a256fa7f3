#pragma once

#include "meta/messages/MatchResults.h"
#include "servers/meta/AccountServer.h"

#include <set>
#include <string>
#include <string_view>
#include <vector>

// Passes, floors and their rewards.
namespace Zombies {

// Everybody needs a pass; a free one comes from time to time.
bool HasPass(const ServedPlayer& player);
// With the free one, once it is due.
std::uint8_t CountPasses(const Meta::Account& account);
void UsePass(ServedPlayer& player);
// Of all who play this match, if it is against the zombies, once each. Whoever leaves before they come pays when he
// comes back.
void UsePasses(AccountServer& server, std::string_view matchId, std::set<std::string>& hadPass);
Meta::ZombieMatchResults ReadResults(const Engine::Json& match);
// His squad is among the best, and he hasn't had his frame for it.
bool IsFrameDue(const ServedPlayer& player);
Meta::KitReward Frame();
// Once a period is over, all floors bring their rewards again. True when that is now.
bool RenewRewards(ServedPlayer& player);
// The rewards of the floors that he reached for the first time in this period.
std::vector<Meta::KitReward> Pay(ServedPlayer& player, const Meta::ZombieMatchResults& results);

} // namespace Zombies
