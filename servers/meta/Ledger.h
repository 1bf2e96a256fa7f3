#pragma once

#include "engine/json/Json.h"
#include "servers/meta/AccountServer.h"

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

// Keeps what players have earned in a file of the data folder. Each line holds those that changed together, whole, and
// a later line counts for more. So a server that is killed in the middle leaves at most a line without its end, and
// damage costs only what stood there.
class Ledger {
public:
    // Takes in what is there, so the server should be new. A damaged file is set aside.
    explicit Ledger(AccountServer& server);

    // Adds what has changed since the last time. Called before anybody is told of it, it leaves nothing to be lost.
    // False when it can't be written; the next time tries again.
    bool Keep();

private:
    struct Page {
        std::vector<std::uint8_t> account; // without what changes by itself
        std::string rest;

        bool operator==(const Page&) const = default;
    };

    void Read();
    void RestorePlayer(const Engine::Json& page, const Engine::Json* inboxes);
    void TellOfDamage();
    void TellWhetherFull(bool isFull);
    bool WriteAnew();
    bool AddChanges();
    // The pages that differ from those written last, or all.
    std::vector<Engine::Json::Member> Changes(bool isWhole);

    AccountServer& _server;
    std::map<std::string, Page> _pages; // as they were written last, by id
    std::size_t _added;                 // bytes since the file was written anew
    std::string _unwritten;             // lines for which there was no room
    bool _isOutOfReach = false;         // what the file holds would be lost
    bool _wasDamaged = false;           // and nobody has heard of it yet
    bool _hasGone = false;              // somebody of whom the older file still tells
    bool _isFull = false;
    std::chrono::steady_clock::time_point _restsUntil;
};
