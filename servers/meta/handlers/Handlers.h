#pragma once

class RequestServer;

// The answers to all requests, by subject.
void AddSessionHandlers(RequestServer& server);
void AddLoadoutHandlers(RequestServer& server);
void AddShopHandlers(RequestServer& server);
void AddEventShopHandlers(RequestServer& server);
void AddProgressHandlers(RequestServer& server);
void AddSocialHandlers(RequestServer& server);
void AddClanHandlers(RequestServer& server);
void AddClanMissionHandlers(RequestServer& server);
void AddClanSaleHandlers(RequestServer& server);
void AddClanTradeHandlers(RequestServer& server);
void AddCompetitionHandlers(RequestServer& server);
void AddZombieHandlers(RequestServer& server);
void AddMatchHandlers(RequestServer& server);
void AddTournamentHandlers(RequestServer& server);
void AddCheatHandlers(RequestServer& server);
