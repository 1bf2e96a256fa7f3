/*
 * Numbers the currencies that an amount can be in, each value fitting in one byte.
 */
#pragma once

#include <cstdint>

namespace Meta {

enum class Currency : std::uint8_t {
    None = 0,
    Soft = 1,
    Hard = 2,
    Event = 3,
    Real = 4,
    CommonIntel = 5,
    UncommonIntel = 6,
    RareIntel = 7,
    EpicIntel = 8,
    LegendaryIntel = 9,
    Vip = 10,
    Clan = 11
};

} // namespace Meta
