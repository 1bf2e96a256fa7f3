#pragma once

#include <cstddef>
#include <vector>

class AccountServer;
struct ServedClan;
struct ServedPlayer;

// People of the server's own, with clans, so that nobody is alone. They fill the teams of matches, accept every
// invitation, stand in the leaderboards, and their clans do what clans do.
void AddInhabitants(AccountServer& server);

namespace Inhabitants {

// Those who take the places that a match has left, about as good as these people.
std::vector<ServedPlayer*> FindForMatch(const std::vector<ServedPlayer*>& people, std::size_t count);
void HasPlayed(ServedPlayer& inhabitant, int kills, bool hasWon, bool isRated);
// Those who hadn't bought yet when the server fell asleep have done so in time.
void BuyInOverSale(ServedClan& clan);
// All that they have done since the last call, up to that moment (Unix seconds).
void Live(AccountServer& server, double end);

} // namespace Inhabitants
