#pragma once

#include <string>
#include <string_view>

namespace Game {

// The number as the player's language writes shares of a hundred: "-5%", "-5 %" or "-%5".
std::string Percent(std::string_view number);
// The same with a sign of another size.
std::string Percent(std::string_view number, int signSize);

} // namespace Game
