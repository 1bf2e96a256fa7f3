#pragma once

class AccountServer;

// People of the server's own, with clans, so that leaderboards, searches and lists have something to show. They accept
// every invitation.
void AddInhabitants(AccountServer& server);
