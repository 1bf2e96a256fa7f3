#pragma once

#include "servers/meta/data/ServedTown.h"

#include <vector>

namespace Game {
class RouletteData;
}

namespace Goods {

// What a player's wheels turn to, with the prizes that he gets for it. An extra turn takes no energy.
std::vector<Meta::RouletteResult> SpinRoulette(ServedPlayer& player, const Game::RouletteData& roulette, bool hasWon,
                                               bool isExtra = false);

} // namespace Goods
