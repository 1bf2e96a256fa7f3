#pragma once

#include "meta/Currency.h"

#include <cstdint>

namespace Game {

// What the player has of it; -1 for what nobody can hold.
std::int64_t HeldCurrency(Meta::Currency currency);

} // namespace Game
