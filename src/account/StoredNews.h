#pragma once

#include <vector>

namespace Game {
class Account;
}

// What is new for the player is known by the client alone: the device keeps it for him until he has seen it.
namespace Game::StoredNews {

void Save(const Account& account);
// What he hadn't seen in an earlier run and still has.
void Restore(const Account& account, std::vector<int>& ratingRewardIndexes);

} // namespace Game::StoredNews
