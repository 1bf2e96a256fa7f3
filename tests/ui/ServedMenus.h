#pragma once

#include "servers/meta/AccountServer.h"
#include "ui/Menus.h"

// The game from its real start on, logged in to a meta server that keeps the account and knows the prices. Unless the
// server was told otherwise, the new player has some money.
struct ServedMenus : ShippedMenu {
    ServedMenus();
    explicit ServedMenus(const std::function<void(AccountServer&)>& prepare);

    // The account as the server has it. Change it, then Tell.
    Meta::Account& Served() { return player->account; }
    void Tell();
    // Until this popup opens by itself. He is done with whatever else there is to tell, and plays in between.
    bool AwaitPopup(std::string_view name);
    // The server's time goes on, and the client is told.
    void Advance(double seconds);

protected:
    explicit ServedMenus(AccountServer& server);

private:
    void LogIn();

    std::unique_ptr<AccountServer> _ownServer;

public:
    AccountServer& server;
    ServedPlayer* player = nullptr; // as the server keeps him
};

// For so long that the game gives up waiting.
void LoseConnection(ServedMenus& menus);

// The game once more on the same device, in a world of its own.
struct LaterStart : ShippedMenu {
    LaterStart(AccountServer& server, const std::string& folder);
    void TestBody() override {}
};

// Another player on the same server, in a world of his own:
//     ServedGuest guest(*this);
//     guest.On([&] { guest.Click("Join"); });
struct ServedGuest : ServedMenus {
    explicit ServedGuest(ServedMenus& host) : ServedMenus(host.server), _host(host.world.world) {}

    template <class Call>
    auto On(Call call) {
        Engine::World::Scope scope(world.world);
        return call();
    }
    // By the other's invitation, in whose world the test is.
    void JoinSquadOf(ServedMenus& host);

private:
    void TestBody() override {}

    Engine::World::Scope _host; // is the current world again
};
