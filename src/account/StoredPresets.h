#pragma once

#include "engine/base/Function.h"

#include <vector>

namespace Game {
class AbilityData;
class Account;
struct AccountPreset;
} // namespace Game

// The loadouts are the client's own: the device keeps them for each player.
namespace Game::StoredPresets {

void Save(const Account& account);
// Those of an earlier run, as far as the player still has what is in them.
void Restore(const Account& account);

// What is possible of the player's own loadout takes the place of what the other one has there.
void TakeOver(AccountPreset& preset, const AccountPreset& own,
              const Engine::Function<bool(const AccountPreset&)>& isPossible);

// Of those that aren't a hero's own.
std::vector<const AbilityData*> OwnedAbilities();
// Newer configuration may have given its hero another ability of his own or room for fewer, or forbidden him one.
void KeepToHero(AccountPreset& preset);

} // namespace Game::StoredPresets
