#pragma once

// Most tests count on who stands where and with what. For them players have the first six loadouts, whatever heroes
// came later, and bots of certain gear play. Others are there for all that ships.
enum class Loadouts { Test, Shipped };

// To be called before there is an account.
void UseTestLoadouts();
