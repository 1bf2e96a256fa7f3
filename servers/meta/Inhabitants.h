#pragma once

class RequestServer;
struct ServedClan;

// People of the server's own, with clans, so that nobody is alone. They fill the teams of matches, accept every
// invitation, stand in the leaderboards, and their clans do what clans do.
void AddInhabitants(RequestServer& server);

namespace Inhabitants {

// Those who hadn't bought yet when the server fell asleep have done so in time.
void BuyInOverSale(ServedClan& clan);
// All that they have done since the last call, up to that moment (Unix seconds).
void Live(RequestServer& server, double end);

} // namespace Inhabitants
