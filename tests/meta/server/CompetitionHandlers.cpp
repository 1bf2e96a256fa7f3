#include "meta/server/Handlers.h"

using namespace Meta;

void AccountServer::AddCompetitionPoints(ServedPlayer&, CompetitionType, std::uint32_t) {}

void AddCompetitionHandlers(AccountServer&) {}
