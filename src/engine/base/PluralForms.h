#pragma once

#include <cstddef>

namespace Engine {

// Which form of a word follows the number, from 0, as the language ("pt_PT") counts: for one, two, few, many and any
// others, as far as it tells them apart, and the one for none last. Russian has "день|дня|дней", English "day|days".
std::size_t PluralFormOf(const char* language, double number);

} // namespace Engine
