#pragma once

#include <string>

namespace Game {

// Opens a page in the player's browser, or tells him its address where that can't be done.
void OpenWebPage(const std::string& address);

} // namespace Game
