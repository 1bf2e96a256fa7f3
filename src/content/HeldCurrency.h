#pragma once

#include "meta/Currency.h"

#include <cstdint>

namespace Game {

// What the player has of it; of a clan's, what his clan has.
std::int64_t HeldCurrency(Meta::Currency currency);

} // namespace Game
