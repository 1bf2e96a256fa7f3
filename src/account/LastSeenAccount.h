#pragma once

namespace Game {
class Account;
}

// The account as the server last told it, kept on the device: without a connection the player still sees what is his.
// Nothing that it says reaches the server, whose next snapshot replaces all of it.
namespace Game::LastSeenAccount {

// Shows that of who played here last, and keeps each newer one from then on.
void Restore(Account& account);
// Until the first snapshot of this run.
bool IsShown();

} // namespace Game::LastSeenAccount
