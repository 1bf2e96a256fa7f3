#pragma once

namespace Game {
class AccountActions;
}

// The loadouts are the client's own: the device keeps them for each player.
namespace Game::StoredPresets {

void Save(const Account& account);
// Those of an earlier run, as far as the player still has what is in them.
void Restore(AccountActions& account);

} // namespace Game::StoredPresets
