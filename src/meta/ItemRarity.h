/*
 * Numbers item rarities in one byte; with a gap at 4, Count is one past the highest value, not how
 * many there are.
 */
#pragma once

#include <cstdint>

namespace Meta {

enum class ItemRarity : std::uint8_t {
    Common = 0,
    Uncommon = 1,
    Rare = 2,
    Epic = 3,
    Clan = 5,
    Legendary = 6,
    Count = 7
};

} // namespace Meta
