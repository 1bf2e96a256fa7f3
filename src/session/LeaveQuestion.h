#pragma once

#include <string>

namespace Game {

// Says what becomes of the player's match without him.
std::string LeaveQuestion();

} // namespace Game
