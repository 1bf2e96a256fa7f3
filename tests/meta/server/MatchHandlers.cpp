#include "meta/server/Handlers.h"

void AddMatchHandlers(AccountServer&) {}
