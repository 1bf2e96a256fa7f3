#pragma once

#include "servers/meta/AccountServer.h"

#include <algorithm>
#include <vector>

// The answers to all requests, by subject.
void AddSessionHandlers(AccountServer& server);
void AddLoadoutHandlers(AccountServer& server);
void AddShopHandlers(AccountServer& server);
void AddEventShopHandlers(AccountServer& server);
void AddProgressHandlers(AccountServer& server);
void AddSocialHandlers(AccountServer& server);
void AddClanHandlers(AccountServer& server);
void AddClanMissionHandlers(AccountServer& server);
void AddClanSaleHandlers(AccountServer& server);
void AddClanTradeHandlers(AccountServer& server);
void AddCompetitionHandlers(AccountServer& server);
void AddZombieHandlers(AccountServer& server);
void AddMatchHandlers(AccountServer& server);
void AddResultHandlers(AccountServer& server);
void AddTournamentHandlers(AccountServer& server);
void AddCheatHandlers(AccountServer& server);

template <class T, class Value>
bool Contains(const std::vector<T>& list, const Value& value) {
    return std::ranges::any_of(list, [&](const T& element) { return element == value; });
}
