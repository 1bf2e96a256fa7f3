#pragma once

namespace Game {
class Account;
}

// The loadouts are the client's own: the device keeps them for each player.
namespace Game::StoredPresets {

void Save(const Account& account);
// Those of an earlier run, as far as the player still has what is in them.
void Restore(const Account& account);

} // namespace Game::StoredPresets
