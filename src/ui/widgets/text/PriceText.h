#pragma once

#include <string>
#include <utility>

namespace Game {
class Price;
}

namespace Game::UI {

// What something costs, in red when the player can't pay it, and whether he can.
std::pair<std::string, bool> PriceText(const Price& price);

} // namespace Game::UI
