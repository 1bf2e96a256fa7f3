#pragma once

namespace Game {

// Tells the menus of all that is new for the player: looks, heroes, rewards and goods to fetch. After every change of
// the account.
void GenerateAccountAlerts();

} // namespace Game
