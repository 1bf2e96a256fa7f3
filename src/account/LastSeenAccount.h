#pragma once

namespace Game {
class Account;
}
namespace Meta {
struct Clan;
}

// The account as the server last told it, kept on the device: without a connection the player still sees what is his.
// Nothing that it says reaches the server, whose next snapshot replaces all of it.
namespace Game::LastSeenAccount {

// Shows that of who played here last, and keeps each newer one from then on.
void Restore(Account& account);
// His clan is kept with it: it lends him some of what he wears. None: he has no clan.
void KeepClan(const Meta::Clan* clan);
void RestoreClan(); // once the account is there
// Until the first snapshot of this run.
bool IsShown();

} // namespace Game::LastSeenAccount
