#pragma once

#include <cstdint>

namespace Game::UI {

// The tabs of the shop, by the numbers that records use.
enum class ShopTab : std::int32_t {
    None = -1,
    Sales = 0,
    HardCurrency = 1,
    SoftCurrency = 2,
    Shards = 3,
    EventKits = 4,
    EventCurrency = 5
};

} // namespace Game::UI
