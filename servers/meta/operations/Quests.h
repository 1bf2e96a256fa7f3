#pragma once

#include "servers/meta/operations/QuestCounts.h"

#include <cstdint>
#include <functional>
#include <optional>

namespace Game {
class QuestsPoolData;
}

namespace Quests {

// One that the player hasn't got yet.
std::optional<std::uint16_t> Next(Meta::Account& account, const Game::QuestsPoolData& pool);
// As many of each open pool as may be active.
void Fill(ServedPlayer& player);
// Those of a week belong to the club pass.
bool MayClaim(const ServedPlayer& player, const Game::QuestsPoolData& pool);
// What he has done for it is his when the pass ends.
void PayWeek(ServedPlayer& player);
// What he had earned in such pools and not fetched. From now on it counts as fetched.
Dues TakeLeft(ServedPlayer& player, const std::function<bool(const Game::QuestsPoolData&)>& isOfPool);
Dues RewardsOf(const ServedPlayer& player, std::uint16_t questId);
// To be called once newer configuration is there: he is given what he had earned with quests that it lacks.
std::function<void()> KeepRewards(ServedPlayer& player);
void Complete(ServedPlayer& player, std::uint16_t questId);

} // namespace Quests
