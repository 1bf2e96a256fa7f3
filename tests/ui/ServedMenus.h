#pragma once

#include "meta/server/AccountServer.h"
#include "ui/Menus.h"

// The game from its real start on, logged in to a meta server that keeps the account and knows the prices. Unless the
// server was told otherwise, the new player has some money.
struct ServedMenus : ShippedMenu {
    ServedMenus();
    explicit ServedMenus(std::function<void(AccountServer&)> prepare);

    // The account as the server has it. Change it, then Tell.
    Meta::Account& Served() { return server.Player().account; }
    void Tell();
    // The server's time goes on, and the client is told.
    void Advance(double seconds);

    AccountServer server;
};
