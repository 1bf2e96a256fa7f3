#pragma once

#include "meta/ServerConnectionMain.h"
#include "meta/server/AccountServer.h"
#include "ui/Menus.h"

// The shipped menu, logged in to a meta server that keeps accounts and knows the prices. The new player has some money.
struct ServedMenus : ShippedMenu {
    ServedMenus();
    // A fixture that has the server do something before the first login derives from this and calls it by itself.
    explicit ServedMenus(std::function<void(AccountServer&)> prepare);
    ~ServedMenus() override;

    // Of the server's record. Change it, then Tell.
    Meta::Account& Served() { return server.Player().account; }
    void Tell();
    // The time of both, server and client.
    void Advance(double seconds);

    AccountServer server;
    Meta::ServerConnectionMain* connection = nullptr;
};
