#pragma once

namespace Meta {

struct Account;

// Which accounts the running games of this device play with. Servers that begin anew would otherwise give them to
// whoever comes first.
class PlayedAccounts {
public:
    // This game, until it ends or plays with another one.
    static void Play(const Account& account);
    // By another game, or in another world.
    static bool IsPlayed(const Account& account);
};

} // namespace Meta
