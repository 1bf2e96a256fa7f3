#pragma once

#include <cstddef>
#include <vector>

struct ServedPlayer;

namespace Inhabitants {

// Those who take the places that a match has left, about as good as these people.
std::vector<ServedPlayer*> FindForMatch(const std::vector<ServedPlayer*>& people, std::size_t count);
void HasPlayed(ServedPlayer& inhabitant, int kills, bool hasWon, bool isRated);

} // namespace Inhabitants
