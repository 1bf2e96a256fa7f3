#pragma once

#include <string>
#include <string_view>

namespace Game {

// A name before its value, with the colon of the player's language: "Sounds: on" has a blank before it in French, and a
// wide one in Chinese. Without a value, what follows stands in the next line.
std::string Named(std::string_view name, std::string_view value = {});

} // namespace Game
