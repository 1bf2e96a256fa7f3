#pragma once

#include "engine/json/Json.h"
#include "servers/meta/AccountServer.h"

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <future>
#include <map>
#include <string>
#include <utility>
#include <vector>

// Keeps what players have earned in a file of the data folder. Each line holds those that changed together, whole, and
// a later line counts for more. So a server that is killed in the middle leaves at most a line without its end, and
// damage costs only what stood there.
class Ledger {
public:
    // Takes in what is there, so the server should be new. A damaged file is set aside.
    explicit Ledger(AccountServer& server);
    ~Ledger();

    // Adds what has changed since the last time. Called before anybody is told of it, it leaves nothing to be lost.
    // False when it can't be written; the next time tries again.
    bool Keep();
    // The same in parts, each for about so long. False while there is more to do: until then nobody hears of what was
    // done before the first part, and nobody but the battles does anything.
    bool KeepPart(std::chrono::milliseconds longest);

private:
    using Clock = std::chrono::steady_clock;
    struct Page {
        std::vector<std::uint8_t> account{}; // without what changes by itself
        std::string rest;

        bool operator==(const Page&) const = default;
    };

    void Read();
    void RestorePlayer(const Engine::Json& page, const Engine::Json* inboxes);
    void TellOfDamage();
    void TellWhetherFull(bool isFull);

    void Begin();
    void LookAt(const std::string& id);
    void LookAt(ServedPlayer& player);
    void LookAtServer();
    bool IsNews(const std::string& id, Page page);
    void Add(const std::string& id, const Engine::Json& written);
    void ForgetWhoHasGone();
    bool WriteAnew();
    bool AddChanges(Clock::time_point end);
    void Shorten();
    void TakeShort();

    AccountServer& _server;
    std::map<std::string, Page> _pages;                        // as they were written last, by id
    std::deque<std::string> _due;                              // pages that are still to be looked at
    std::vector<std::pair<std::string, std::string>> _changes; // their ids and texts
    std::string _unwritten;                                    // lines that aren't in the file yet
    std::size_t _written = 0;                                  // bytes of them that are, without their end
    std::size_t _size = 0, _added = 0;                         // bytes of the file, and of what it could do without
    bool _isBegun = false;                                     // the file is of this server
    bool _isAtWork = false;                                    // a part was kept, and there is more to do
    bool _isKept = false;                                      // the last time
    bool _isOutOfReach = false;                                // what the file holds would be lost
    bool _wasDamaged = false;                                  // and nobody has heard of it yet
    bool _isFull = false;
    Clock::time_point _restsUntil;

    std::future<std::size_t> _short; // while a shorter file is being written
    std::string _sinceShort;         // what was added meanwhile
    bool _hasGone = false;           // somebody of whom the files still tell
    bool _forgets = false;           // the shorter one is written for that
    Clock::time_point _staysLongUntil;
};
