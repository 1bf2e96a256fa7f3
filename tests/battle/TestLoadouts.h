#pragma once

// Most tests count on who stands where and with what. So from now on players have the first six loadouts, whatever
// heroes came later, and bots of certain gear play. To be called before there is an account.
void UseTestLoadouts();
