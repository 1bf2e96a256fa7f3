#pragma once

#include <string>
#include <string_view>

namespace Names {

// To compare what people type: the same for capitals and small letters, also for the Turkish ones.
std::string Fold(std::string_view text);
// Whether others can read it and nobody takes it for something of the game: no letters without a picture, none of the
// game's own signs, no blanks around it, and not what its makers are called.
bool IsReadable(std::string_view text);
// Friends type the same code with other capitals, or a blank behind it.
std::string CodeOf(std::string_view typed);
// What a newcomer is called until he chooses a name himself. Neighbouring numbers have nothing in common.
std::string ForNewcomer(unsigned number);

} // namespace Names
